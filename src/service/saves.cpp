#include "service/saves.h"

#include "engine/device/log.h"

#include <map>

using Shared::UserBlobResult;

namespace {

const Schema schema{"saves", R"(
    CREATE TABLE IF NOT EXISTS save (
        user TEXT PRIMARY KEY REFERENCES account (id) ON DELETE CASCADE,
        data TEXT NOT NULL
    ))"};

constexpr size_t kLargestSave = 4 << 20;

// Reading a long save takes longer than all else about an action, so those of the last few players stay here, as they
// were committed. They count until another program writes to the file.
namespace Lately {

struct Kept
{
    int64_t fileVersion;
    std::shared_ptr<ServerData> data;
};
constexpr size_t kMost = 8;
std::map<std::string, Kept> saves;

int64_t FileVersion(Database& database)
{
    return std::get<0>(*database.First<int64_t>("PRAGMA data_version"));
}

std::shared_ptr<ServerData> Take(Call& call)
{
    const auto kept = saves.extract(call.userId);
    return kept && kept.mapped().fileVersion == FileVersion(call.database) ? kept.mapped().data : nullptr;
}

void Keep(const std::string& userId, Kept kept)
{
    if (saves.size() >= kMost)
        saves.clear();
    saves[userId] = std::move(kept);
}

} // namespace Lately

// ---- Calls

struct SignIn
{
    std::string userId, accessKey;
    RECORD_ANY_CASE(userId, accessKey);
};

// The key in the headers has told who signs in; what the body says must not differ.
Shared::BackndSignInResult SignInBacknd(Call& call, const SignIn& body)
{
    if (body.userId != call.userId)
        throw Unauthorised();
    return {};
}
const Route signIn{"/user/signinbacknd", &SignInBacknd};

UserBlobResult EnsureUserData(Call& call, const NoBody&)
{
    Saves::Open save(call);
    const bool isNew = !save;
    if (isNew)
        save.Create();
    std::string text = isNew ? save.Write() : Json::Write(*save);
    return {.UpdateCount = save->updateCount, .Data = std::move(text), .IsNewUser = isNew};
}
const Route ensure{"/user/ensureuserdata", &EnsureUserData};

UserBlobResult Load(Call& call, const NoBody&)
{
    const Saves::Open save(call);
    if (!save)
        return {.UpdateCount = 0, .Data = {}, .IsNewUser = true};
    return {.UpdateCount = save->updateCount, .Data = Json::Write(*save), .IsNewUser = false};
}
const Route load{"/user/load", &Load};

struct Device
{
    std::string DeviceName, DeviceModel, Language, Version, Platform;
    RECORD_ANY_CASE(DeviceName, DeviceModel, Language, Version, Platform);
};
void LogLogin(Call& call, const Device& device)
{
    Log::Info("{} signed in with version {}", call.userId, device.Version);
}
const Route logLogin{"/user/loglogin", &LogLogin};

void SyncProfile(Call&, const NoBody&) {} // the account knows the nickname already
const Route syncProfile{"/user/syncbackndprofile", &SyncProfile};

} // namespace

void Saves::Forget(const std::string& userId)
{
    Lately::saves.erase(userId);
}

Saves::Open::Open(Call& newCall) : call(newCall)
{
    data = Lately::Take(call);
    if (!data) {
        const auto row = call.database.First<std::string>("SELECT data FROM save WHERE user = ?", call.userId);
        if (!row)
            return;
        data = std::make_shared<ServerData>();
        std::string error;
        if (Json::Read(std::get<0>(*row), *data, &error) != JsonRead::Done)
            throw std::runtime_error("The save of " + call.userId + " cannot be read: " + error);
    }
    ServerData::SetCurrent(data.get());
    data->Check(call.now);
    if (Quests::WeeklyRank& week = data->QuestData.weeklyRank; week.GetLeftTime(call.now).ticks < 0)
        week.ResetWeek(call.now);
}

Saves::Open::~Open()
{
    ServerData::SetCurrent(nullptr);
}

void Saves::Open::Create()
{
    data = std::make_shared<ServerData>();
    ServerData::SetCurrent(data.get());
    data->InitializeNewAccount(call.now, call.Header("Version"));
}

std::string Saves::Open::Write()
{
    ++data->updateCount;
    std::string text = Json::Write(*data);
    if (text.size() > kLargestSave)
        throw Refusal{Shared::OVErrors::UserDataTooLarge};
    call.database.Do("INSERT OR REPLACE INTO save (user, data) VALUES (?, ?)", call.userId, text);
    call.onCommit = [userId = call.userId, kept = Lately::Kept{Lately::FileVersion(call.database), data}] {
        Lately::Keep(userId, kept);
    };
    return text;
}
