/*
 * Fetches the player's save from the service and makes it the one the game reads. GetUserData puts
 * a fresh User in place, whose EnsureOrvaneUserData asks for the save while holding CloudManager's
 * turn and hands the text to ApplyServerData. That reads it into a new object, swaps it in, brings
 * the local settings and "new" marks into line, and only then tells listeners. A failure ends as a
 * text in LastError and a logged warning. The User can be replaced during a wait, so the request
 * checks after each one that it is still the current User.
 */
#include "session/user/user.h"

#include "core/diagnostics/level_up_diagnostics.h"
#include "core/events/event_manager.h"
#include "core/local/local_saving.h"
#include "engine/device/application.h"
#include "engine/device/device.h"
#include "engine/device/log.h"
#include "engine/json/json.h"
#include "engine/text/strings.h"
#include "engine/text/type_name.h"
#include "session/api/api.h"
#include "session/backend/backend.h"
#include "session/backend/orvane_config.h"
#include "session/cloud/cloud_manager.h"
#include "session/guild/pending_proofs.h"

#include <algorithm>
#include <set>

namespace {

constexpr const char* kArea = "CloudSave";
constexpr const char* EnsureUserDataPath = "/user/ensureuserdata";
// 409 is the service's answer when another device has signed in. 500 is also used as the code for
// a save that came but could not be applied here.
constexpr int kConflict = 409, kFault = 500;

// Marks each element of `now` whose key isn't in `before`.
template <class T, class Key, class Mark>
void MarkNew(const std::vector<T>& before, const std::vector<T>& now, Key T::*key, Mark mark)
{
    // Only additions count: with 1 and 2 before and 2 and 3 now, 3 is marked, and the loss of 1 is
    // ignored.
    std::set<Key> known;
    for (const T& element : before)
        known.insert(element.*key);
    for (const T& element : now)
        if (!known.contains(element.*key))
            mark(element.*key);
}

void SyncBrandNew(const ServerData& previous, const ServerData& current)
{
    // Items and kelmirs are compared by their ids, units and heroes by their type, so a second
    // unit of a type already owned isn't marked.
    BrandNew& marks = LocalSaving::GetBrandNew();
    MarkNew(previous.ItemData.l_items2, current.ItemData.l_items2, &ItemData::Item::id,
            [&](int64_t id) { marks.AddItem(id); });
    MarkNew(previous.UnitData.units, current.UnitData.units, &UnitData::Unit::t, [&](UnitType t) { marks.AddUnit(t); });
    MarkNew(previous.HeroData.l_h, current.HeroData.l_h, &HeroData::Hero::t, [&](UnitType t) { marks.AddHero(t); });
    MarkNew(previous.KelmirData.l_h3, current.KelmirData.l_h3, &KelmirData::Kelmir::id,
            [&](int64_t id) { marks.AddKelmir(id); });
}

// A part of a support code: up to 32 letters and digits of the text.
std::string CodePart(std::string_view text)
{
    std::string part;
    // Other characters are left out, not replaced: "Empty-result 1" becomes "EMPTYRESULT1". The
    // casts are needed because the character functions are undefined for negative values, which
    // bytes beyond ASCII can have.
    for (const char c : text)
        if (std::isalnum(static_cast<unsigned char>(c)) && part.size() < 32)
            part += static_cast<char>(std::toupper(static_cast<unsigned char>(c)));
    return part.empty() ? "UNKNOWN" : part;
}

std::string_view NetworkName()
{
    std::string domain;
    OrvaneConfig::TryGetDomain(domain);
    switch (Device::NetworkTo(domain)) {
    case Device::Network::Carrier:
        return "ReachableViaCarrierDataNetwork";
    case Device::Network::Local:
        return "ReachableViaLocalAreaNetwork";
    case Device::Network::None:
        break;
    }
    return "NotReachable";
}

} // namespace

// The current save is a plain pointer into this object's data, so it has to be cleared before the
// data goes. A User that never got a save leaves it alone.
User::~User()
{
    if (data)
        ServerData::SetCurrent(nullptr);
}

void User::ApplyServerData(std::string_view json, DateTime serverTime, bool isSignIn)
{
    LevelUpDiagnostics::Log(kArea, "ApplyServerData start serverTime={0:o} {1} previous={2}", serverTime,
                            LevelUpDiagnostics::PayloadSummary(json), LevelUpDiagnostics::ServerDataSummary(Data()));
    // Read into an object of its own, so that a bad text throws before anything has changed.
    auto next = std::make_unique<ServerData>();
    std::string fault;
    if (Json::Read(json, *next, &fault) != JsonRead::Done)
        throw JsonError(fault);
    // The old save is kept until the method ends: it is needed for the comparison below, and the
    // current pointer moves to the new one before the old is freed.
    const std::unique_ptr<ServerData> previous = std::exchange(data, std::move(next));
    ServerData::SetCurrent(data.get());

    // Options that are marked as changed on this device are kept; the service's copy would undo
    // the change.
    if (data->UserOption && !LocalSaving::IsOptionDirty())
        LocalSaving::OverwriteFromServer(*data->UserOption);
    if (data->UserEquipped)
        LocalSaving::OverwriteEquippedFromServer(*data->UserEquipped, isSignIn);
    data->Check(serverTime);
    // Comes after the presets were taken over, so that it also covers those that just arrived.
    LocalSaving::SanitizeEquippedForServerData(*data);
    // The first save has nothing to be compared with; without this check there would be no old
    // save to read.
    if (previous)
        SyncBrandNew(*previous, *data);
    // Raised once the save, options, presets and marks all fit together, as listeners may read any
    // of them.
    UserChanged.Raise();
    EventManager::Invoke_Event(UEventType::ServerDataChanged);
    API::DrainPendingBackndProofs();
    LevelUpDiagnostics::Log(kArea, "ApplyServerData complete current={0}",
                            LevelUpDiagnostics::ServerDataSummary(Data()));
}

Task<bool> User::EnsureOrvaneUserData(DateTime serverTime)
{
    LastError.clear();
    LevelUpDiagnostics::LogRuntime(kArea);
    LevelUpDiagnostics::Log(kArea, "EnsureOrvaneUserData start serverTime={0:o} {1}", serverTime,
                            LevelUpDiagnostics::AccountSummary());
    // No action may run meanwhile: it would bring a newer save, which this older one would then replace.
    const AsyncLock::Guard turn = co_await CloudManager::Turn();
    // Waiting for the turn may have outlasted this object. The test compares only the pointer, so
    // it touches no member; the same goes for the one after the request.
    if (Orvane::User.get() != this) // the player has signed out, and this object is gone
        co_return false;
    const BrandNew& marks = LocalSaving::GetBrandNew();
    const JsonObject body{{"lockedItems", API::ToJson(marks.l_lockItem)},
                          {"lockedParts", API::ToJson(marks.l_lockKelmir)}};
    const auto reply = co_await CloudManager::OrvanePost<Shared::UserBlobResult>(EnsureUserDataPath, body);
    if (Orvane::User.get() != this)
        co_return false;
    const auto orNone = [](const std::string& text) { return text.empty() ? "none" : LevelUpDiagnostics::Clean(text); };
    LevelUpDiagnostics::Log(kArea, "EnsureOrvaneUserData result code={0} errorName={1} detail={2} dataLength={3}",
                            Http::StatusName(reply.status), orNone(reply.errorName), orNone(reply.detail),
                            reply.result ? Length16(reply.result->Data) : 0);
    // The text for the warning at the end, where {0} becomes LastError. Each kind of failure below
    // sets both.
    const char* fault = "EnsureOrvaneUserData failed {0}";
    if (reply.result && !reply.result->Data.empty()) {
        try {
            // A User without a save is signing in, so the last argument is true for its first save
            // and false for later ones.
            ApplyServerData(reply.result->Data, serverTime, !data);
            LevelUpDiagnostics::Log(kArea, "EnsureOrvaneUserData complete success=true");
            co_return true;
        } catch (const std::exception& failure) {
            fault = "EnsureOrvaneUserData ApplyServerData failed {0}";
            // Both flags are false because a result with data did come; the reason names the
            // exception's type.
            LastError = BuildSupportError(kFault, "ApplyServerData_" + TypeName(typeid(failure)),
                                          CloudManager::DescribeException(failure), false, false);
        }
    } else if (reply.status == kConflict) {
        fault = "EnsureOrvaneUserData conflict duplicated login";
        LastError = "DuplicatedLogin";
        Backend::Troubled.Raise(Backend::Trouble::OtherDevice);
    } else {
        // Used only if the service named no error: it tells a result with empty data from no
        // result at all.
        const std::string otherwise = reply.result ? "EmptyUserData" : "EmptyResult";
        LastError = BuildSupportError(reply.status, reply.errorName.empty() ? otherwise : reply.errorName, reply.detail,
                                      !reply.result, true);
    }
    LevelUpDiagnostics::Warning(kArea, fault, LastError);
    co_return false;
}

std::string User::BuildSupportError(int status, const std::string& reason, std::string_view detail, bool resultNull,
                                    bool dataEmpty)
{
    // Line breaks become blanks so that the detail stays on one line of the text. It is trimmed
    // before the cut, so that blanks at the start don't use up the 160.
    std::string line(Trim(ReplaceAll(ReplaceAll(detail, "\r", " "), "\n", " ")));
    line = Cut16(line, 160);
    // With status 500 and reason "EmptyResult" the first line reads "Support:
    // OV-USER-500-EMPTYRESULT"; the reason's own spelling follows further down.
    return Format("Support: OV-USER-{0}-{1}\nPath: {2} | HTTP: {0} {3}\nReason: {4}\n", status, CodePart(reason),
                  EnsureUserDataPath, Http::StatusName(status), reason) +
           (line.empty() ? "" : "Detail: " + line + "\n") +
           Format("Net: {0} | App: {1}/{2}\nUTC: {3:yyyy-MM-ddTHH:mm:ssZ} | Null: {4}/{5}", NetworkName(),
                  Application::kVersion, Application::kPlatform, DateTime::UtcNow(), resultNull, dataEmpty);
}

Task<bool> Orvane::GetUserData(DateTime serverTime)
{
    // Destroys the previous User, which clears the current save. A request of his still waiting
    // then finds another User in place and returns false.
    User = std::make_unique<::User>();
    co_return co_await User->EnsureOrvaneUserData(serverTime);
}
