/*
 * Keeps each player's game state as one JSON text in the database, with a digest beside it. A
 * request opens the save of the player named in its Call, works on the parsed object, and its
 * changes last only if it calls Write. Opening also puts right what the clock has made stale, such
 * as a week that is over. After the commit the written object moves into a small store in memory,
 * from which the next opening takes it. Apart from this, Mend finds rows that no longer fit their
 * digest and replaces them from the daily copy or the last purchase.
 */
#include "service/saves.h"

#include "engine/crypto/crypto.h"
#include "engine/device/application.h"
#include "engine/device/log.h"
#include "engine/storage/user_folder.h"
#include "rules/main_ui_helper.h"
#include "rules/maps/map_helper.h"
#include "rules/save/counter_types.h"
#include "rules/text/version_number.h"
#include "service/account/accounts.h"

#include <map>

using Shared::UserBlobResult;

namespace {

// The trigger notices a change of data that leaves the digest as it was and empties it, after
// which IsSound asks only for valid JSON. Its own UPDATE touches sum and not data, so it does not
// set itself off.
const Schema schema{"saves",
                    R"(
    CREATE TABLE IF NOT EXISTS save (
        user TEXT PRIMARY KEY REFERENCES account (id) ON DELETE CASCADE,
        data TEXT NOT NULL
    ))",
                    "ALTER TABLE save ADD COLUMN action TEXT NOT NULL DEFAULT '';" // the last one's id
                    "ALTER TABLE save ADD COLUMN answer TEXT NOT NULL DEFAULT ''",
                    "ALTER TABLE save ADD COLUMN hero INTEGER", // none until it is asked for or written
                    R"(
    ALTER TABLE save ADD COLUMN sum TEXT NOT NULL DEFAULT ''; -- digest of its data, by which damage shows
    CREATE TRIGGER save_changed AFTER UPDATE OF data ON save WHEN new.sum = old.sum BEGIN -- by hand
        UPDATE save SET sum = '' WHERE user = new.user;
    END;
    CREATE TABLE damaged_save ( -- for whoever can still make something of it
        user TEXT PRIMARY KEY REFERENCES account (id) ON DELETE CASCADE,
        data TEXT NOT NULL
    ))",
                    R"(
    CREATE TABLE paid_save ( -- as it was after the player's last purchase
        user TEXT PRIMARY KEY REFERENCES account (id) ON DELETE CASCADE,
        day TEXT NOT NULL DEFAULT (date('now', 'localtime')),
        data TEXT NOT NULL
    ))"};

// In bytes of JSON text, 4 MiB.
constexpr size_t kLargestSave = 4 << 20;

// Reading a long save takes longer than all else about an action, so those of the last few players stay here, as they
// were committed. They count until another program writes to the file.
namespace Lately {

struct Kept
{
    // What FileVersion said when the save was written; any other value later means that the kept
    // object may be out of date.
    int64_t fileVersion;
    std::shared_ptr<ServerData> data;
    Saves::Open::LastAction lastAction;
};
constexpr size_t kMost = 8;
std::map<std::string, Kept> saves;

int64_t FileVersion(Database& database)
{
    // SQLite changes this number when another connection commits, but not for commits of the
    // asking one. So our own writes leave the kept saves valid, and values compare only within one
    // connection.
    return *database.Get<int64_t>("PRAGMA data_version");
}

std::optional<Kept> Take(Call& call)
{
    // The entry is taken out, not copied. If the request changes the object and then fails, the
    // half-changed object is gone and the next opening reads the database again. Only a committed
    // Write puts it back.
    auto kept = saves.extract(call.userId);
    if (!kept || kept.mapped().fileVersion != FileVersion(call.database))
        return std::nullopt;
    return std::move(kept.mapped());
}

void Keep(const std::string& userId, Kept kept)
{
    // The ninth save empties the store instead of pushing out the oldest. This costs no more than
    // reading those saves again.
    if (saves.size() >= kMost)
        saves.clear();
    saves[userId] = std::move(kept);
}

} // namespace Lately

// Stamps from a time when the clock was ahead count as of now, or what they close would stay closed until then.
void ForgetFuture(ServerData& save, DateTime now)
{
    constexpr double kSlack = 1; // minutes
    // Sets a stamp back only if it is more than a minute past the latest time allowed: at 12:00, a
    // stamp of 12:01 stays and one of 12:05 becomes 12:00. Some stamps rightly lie ahead, by
    // daysAhead at most.
    const auto mend = [now](std::string& stamp, int daysAhead = 0) {
        const DateTime latest = now.AddDays(daysAhead);
        if (!stamp.empty() && MainUiHelper::StringToDateTime(stamp) > latest.AddMinutes(kSlack))
            stamp = MainUiHelper::DateTimeToString(latest);
    };
    CostData& goods = save.CostData;
    for (CostData::Timer& timer : goods.l_timer)
        mend(timer.l, timer.t == TimerType::NickChange ? Accounts::kRenameDays : 0); // which tells when the next is due
    for (CostData::ShopTimer& period : goods.l_period)
        mend(period.l);
    mend(goods.dailyShop.l);
    mend(goods.piggy.l_p, 1);
    QuestData& quests = save.QuestData;
    // Goes through the sorts by number up to EventPass, so a sort added behind it would not be
    // mended. A sort without a list is skipped.
    for (int sort = 0; sort <= static_cast<int>(QuestSort::EventPass); ++sort)
        if (QuestData::Quest* list = quests.GetQuest(static_cast<QuestSort>(sort)))
            mend(list->l);
    mend(quests._n.l);
    mend(quests._c.l);
}

// Without a digest, valid JSON is enough; with one, the data must match it exactly. The player
// must have a row, as the result is dereferenced unchecked.
bool IsSound(Database& database, const std::string& userId)
{
    const auto [data, sum, isSound] = *database.First<std::string, std::string, bool>(
        "SELECT data, sum, sum <> '' OR json_valid(data) FROM save WHERE user = ?", userId);
    return isSound && (sum.empty() || sum == Crypto::Sha256(data));
}

// 0 stands for no hero, also where nothing is equipped.
int HeroOf(const std::optional<UserEquipped>& equipped)
{
    const UserEquipped::Preset* preset = equipped ? equipped->FindPreset() : nullptr;
    return preset ? static_cast<int>(preset->heroType) : 0;
}

// ---- Calls

// The key in the headers has told who signs in; what the body says must not differ.
Shared::BackndSignInResult SignInBacknd(Call& call, const std::string& userId, const std::string& language)
{
    if (userId != call.userId)
        throw Unauthorised();
    // An unknown language is passed over without an error, and the condition in the UPDATE spares
    // a write when nothing changes.
    if (FindSystemLanguage(language))
        call.database.Do("UPDATE account SET language = ?1 WHERE id = ?2 AND language <> ?1", language, userId);
    return {};
}
const Route signIn{"/user/signinbacknd", &SignInBacknd, "userId", "language"};

// A game that has kept locks on its device until now hands them over.
UserBlobResult EnsureUserData(Call& call, const std::vector<int64_t>& lockedItems,
                              const std::vector<int64_t>& lockedParts)
{
    Saves::Open save(call);
    // Asked before Create, after which the save is no longer empty.
    const bool isNew = !save;
    if (isNew)
        save.Create();
    const std::string version = call.Header("Version");
    // Only a higher version is taken over, so signing in with an older game does not set the save
    // back.
    const bool isUpdated = VersionNumber::Parse(save->Version) < VersionNumber::Parse(version);
    if (isUpdated)
        save->Version = version;
    const bool bringsLocks = !lockedItems.empty() || !lockedParts.empty();
    save->SetLocks(lockedItems, lockedParts, true);
    // Write raises updateCount, so it has to run before the count is read for the answer. If
    // nothing has changed, the save goes out without being written or counted.
    std::string text = isNew || isUpdated || bringsLocks ? save.Write() : Json::Write(*save);
    return {.UpdateCount = save->updateCount, .Data = std::move(text), .IsNewUser = isNew};
}
const Route ensure{"/user/ensureuserdata", &EnsureUserData, "lockedItems", "lockedParts"};

UserBlobResult Load(Call& call)
{
    const Saves::Open save(call);
    // Nothing is created here; that is left to EnsureUserData.
    if (!save)
        return {.UpdateCount = 0, .Data = {}, .IsNewUser = true};
    return {.UpdateCount = save->updateCount, .Data = Json::Write(*save), .IsNewUser = false};
}
const Route load{"/user/load", &Load};

void LogLogin(Call& call, const std::string& version)
{
    Log::Info("{} signed in with version {}", call.userId, version);
}
const Route logLogin{"/user/loglogin", &LogLogin, "Version"};

void SyncProfile(Call&) {} // the account knows the nickname already
const Route syncProfile{"/user/syncbackndprofile", &SyncProfile};

} // namespace

// Drops only the object in memory. It is needed where this program changes a save's row by other
// means than Write, since FileVersion does not show changes made over its own connection.
void Saves::Forget(const std::string& userId)
{
    Lately::saves.erase(userId);
}

void Saves::KeepPaid(const Call& call, const ServerData& save)
{
    // The day is left out, so that replacing the row sets it anew from the column's default.
    call.database.Do("INSERT OR REPLACE INTO paid_save (user, data) VALUES (?, ?)", call.userId, Json::Write(save));
}

// No rule is touched here, as the daily copy is made on a thread of its own.
std::string Saves::Mend(Database& database, const std::filesystem::path& copy, const std::string& copyDay)
{
    std::vector<std::string> damaged;
    for (const auto& [userId] : database.All<std::string>("SELECT user FROM save"))
        if (!IsSound(database, userId))
            damaged.push_back(userId);
    std::string mended;
    bool isCopyDamaged = false;
    for (const std::string& userId : damaged) {
        std::string day = copyDay;
        std::optional<std::string> last;
        // If the copy cannot be read, the paid save may still help, so the loop goes on. A full
        // disk ends the whole run instead; players mended before it stay mended, as each has a
        // transaction of his own.
        try {
            if (!copyDay.empty())
                last = Database(copy, Database::AsItIs)
                           .Get<std::string>("SELECT data FROM save WHERE user = ? AND json_valid(data)", userId);
        } catch (const DatabaseError&) {
            if (IsDiskFull()) // it may work later
                throw;
            isCopyDamaged = true;
        }
        // From his last purchase, unless the copy is newer.
        if (auto paid = database.First<std::string, std::string>(
                "SELECT day, data FROM paid_save WHERE user = ?1 AND "
                "iif(json_valid(data), data ->> '$.updateCount', -1) >= ifnull(?2 ->> '$.updateCount', 0)",
                userId, last.value_or("{}")))
            std::tie(day, last) = std::move(*paid);
        Log::Error("The save of {} is damaged, and {}", userId, last ? "its copy takes its place" : "has no copy");
        if (!last && database.Has("SELECT 1 FROM save WHERE user = ? AND json_valid(data)", userId))
            continue; // better than nothing
        // Setting the damaged data aside and replacing it belong together, or a failure in between
        // could lose it.
        Database::Transaction transaction(database);
        database.Do("INSERT OR REPLACE INTO damaged_save SELECT user, data FROM save WHERE user = ?", userId);
        // The columns not named fall back to their defaults, so the hero is unknown again and
        // GetHero works it out from the restored data.
        if (last)
            database.Do("INSERT OR REPLACE INTO save (user, data, sum) VALUES (?, ?, ?)", userId, *last,
                        Crypto::Sha256(*last));
        else // he begins anew, or he could never play again
            database.Do("DELETE FROM save WHERE user = ?", userId);
        transaction.Commit();
        mended = last ? day : "none";
    }
    // Only after the loop, as each damaged save looks into the copy again.
    if (isCopyDamaged)
        Database::SetAside(copy);
    return mended;
}

int Saves::GetHero(Database& database, const std::string& userId)
{
    // The column answers without any JSON being read. If it is empty, the hero is taken from the
    // data once and stored, 0 included, so the next call ends here.
    if (const auto known = database.Get<int>("SELECT hero FROM save WHERE user = ? AND hero IS NOT NULL", userId))
        return *known;
    const auto row =
        database.Get<std::string>("SELECT json_extract(data, '$.UserEquipped') FROM save WHERE user = ?", userId);
    const int hero = row ? HeroOf(Json::Parse<UserEquipped>(*row)) : 0;
    database.Do("UPDATE save SET hero = ? WHERE user = ?", hero, userId);
    return hero;
}

bool Saves::HasWonStage(Database& database, const std::string& userId)
{
    const auto row =
        database.Get<std::string>("SELECT json_extract(data, '$.MapData') FROM save WHERE user = ?", userId);
    const auto progress = row ? Json::Parse<MapData>(*row) : std::nullopt;
    return progress && std::ranges::any_of(progress->l_maps, [](const MapData::Map& played) {
               // A map counts if it was won at least once, is still known to the rules and is a
               // normal one.
               const MapHelper::Data* map = played.w > 0 ? MapHelper::FindData(played.id) : nullptr;
               return map && map->Type == MapType::Normal;
           });
}

// Without a row, data stays empty and no save becomes the current one; callers test for this or
// call Create. What is put right below stays in memory until Write.
Saves::Open::Open(Call& newCall) : call(newCall)
{
    if (std::optional<Lately::Kept> kept = Lately::Take(call)) {
        data = std::move(kept->data);
        lastAction = std::move(kept->lastAction);
    } else {
        const auto row = call.database.First<std::string, std::string, std::string>(
            "SELECT data, action, answer FROM save WHERE user = ?", call.userId);
        if (!row)
            return;
        const auto& [text, action, answer] = *row;
        data = std::make_shared<ServerData>();
        std::string error;
        if (Json::Read(text, *data, &error) != JsonRead::Done) {
            Log::Error("The save of {} cannot be read: {}", call.userId, error);
            throw Refusal{Shared::OVErrors::InvalidUserData};
        }
        lastAction = {action, answer};
    }
    ServerData::SetCurrent(data.get());
    // Comes before the checks on week and timers, so that they already see the mended stamps.
    ForgetFuture(*data, call.now);
    data->Check(call.now);
    Quests::WeeklyRank& week = data->QuestData.weeklyRank;
    const double daysLeft = week.GetLeftTime(call.now).TotalDays();
    // A week has from 0 up to 7 days left: 3 is fine, while -0.1 or 7.5 starts it anew.
    if (daysLeft < 0 || daysLeft >= 7) // over, or begun by a clock that was ahead
        week.ResetWeek(call.now);
    if (data->CostData.GetTimerCount(TimerType::Arena_Score, call.now) == 0) // it ends with the week, too
        data->MapData.arena.score = 0;
}

Saves::Open::~Open()
{
    // There is one current save for the whole program, so a second Open that ends while the first
    // is in use leaves the first without it.
    ServerData::SetCurrent(nullptr);
}

void Saves::Open::Create()
{
    data = std::make_shared<ServerData>();
    ServerData::SetCurrent(data.get());
    // The account must exist already, as its language is read unchecked. The new save itself is in
    // memory only until Write.
    const std::string language =
        *call.database.Get<std::string>("SELECT language FROM account WHERE id = ?", call.userId);
    if (const std::optional<SystemLanguage> known = FindSystemLanguage(language))
        data->SetLan(*known);
    data->InitializeNewAccount(call.now, Application::kVersion); // his game's word would choose his league
}

std::string Saves::Open::Write()
{
    ++data->updateCount;
    std::string text = Json::Write(*data);
    // Thrown before the database is touched, so the last written save stays in force. The raised
    // count goes away with this object.
    if (text.size() > kLargestSave)
        throw Refusal{Shared::OVErrors::UserDataTooLarge};
    // Data, digest, hero and last action go into one row together, so they cannot drift apart.
    // Replacing the row is not an UPDATE, so the trigger on data stays out of it.
    call.database.Do("INSERT OR REPLACE INTO save (user, data, action, answer, hero, sum) VALUES (?, ?, ?, ?, ?, ?)",
                     call.userId, text, lastAction.id, lastAction.answer, HeroOf(data->UserEquipped),
                     Crypto::Sha256(text));
    // Waits for the commit, so that a transaction rolled back leaves nothing in memory. The object
    // is shared, not copied: whatever is changed in it after Write would be kept in memory without
    // standing in the database.
    call.OnCommit([userId = call.userId, kept = Lately::Kept{Lately::FileVersion(call.database), data, lastAction}] {
        Lately::Keep(userId, kept);
    });
    return text;
}
