// Opponents for the arena: whom a player may meet there, and what he may see of them. The first to look also finds a
// few made-up ones, so that nobody stands there alone.
#include "service/opponents.h"

#include "engine/assets/text_asset.h"
#include "engine/crypto/crypto.h"
#include "rules/heroes/hero_helper.h"
#include "rules/main_ui_helper.h"
#include "rules/shared/rank_data.h"
#include "rules/units/unit_helper.h"
#include "service/account/accounts.h"
#include "service/boards/boards.h"
#include "service/saves.h"

namespace {

// The last index holds every column of the table, so FindOpponents can walk it in order of score
// and then user without reading the table itself. The trigger takes a player out as soon as his
// account is banned, and the DELETE before it does the same for those banned earlier.
const Schema schema{"opponents", R"(
    CREATE TABLE IF NOT EXISTS opponent (
        user TEXT PRIMARY KEY REFERENCES account (id) ON DELETE CASCADE,
        score INTEGER NOT NULL,
        date TEXT NOT NULL -- when he was last seen there
    ) WITHOUT ROWID;
    CREATE INDEX IF NOT EXISTS opponent_score ON opponent (score);)",
                    R"(
    DROP INDEX opponent_score;
    CREATE INDEX opponent_seen ON opponent (score, user, date))",
                    R"(
    DELETE FROM opponent WHERE user IN (SELECT id FROM account WHERE banned);
    CREATE TRIGGER opponent_blocked AFTER UPDATE OF banned ON account WHEN new.banned
    BEGIN DELETE FROM opponent WHERE user = new.id; END;)"};

constexpr size_t kMostOpponents = 50;
// This limit applies before the filters on score range and date, so a narrow range may leave fewer
// than kMostOpponents although more would fit farther away.
constexpr int kLooked = 200; // so many players on each side of the caller's score
constexpr double kSeenWithinDays = 30;

// ---- Made-up players, each stronger than the one before

struct Stranger
{
    const char* name;
    int score, level;
    int normalUnits, legendUnits; // at 1 and 8 points, of which a line-up may have 15
};
// The place in this table becomes part of the account's identity and also picks units and hero, so
// new entries belong at the end. Hemlock spends 7 * 1 + 1 * 8 = 15 points, the whole allowance;
// Foxglove spends 6 + 8 = 14.
constexpr Stranger kStrangers[] = {
    {"Pebble", 0, 1, 3, 0},   {"Nettle", 4, 2, 4, 0},   {"Bramble", 10, 3, 5, 0},   {"Marigold", 20, 4, 6, 0},
    {"Thistle", 35, 6, 7, 0}, {"Juniper", 55, 8, 4, 1}, {"Foxglove", 80, 10, 6, 1}, {"Hemlock", 120, 14, 7, 1},
};

// Makes an account, a save with a defending line-up and an entry in the opponent table. The
// account has to come first, as the rows of the other two refer to it.
void Create(Call& call, const Stranger& stranger, size_t index)
{
    // A call in the stranger's name, on the same database and at the same time, so that
    // Saves::Open works on his save and not on the caller's.
    Call own{.database = call.database, .request = call.request, .now = call.now, .userId = Crypto::NewGuid()};
    const std::string identity = "stranger " + std::to_string(index); // no login has a digest like this
    if (!call.database.Do(
            "INSERT OR IGNORE INTO account (id, kind, identity, nickname, created) VALUES (?, 0, ?, ?, ?)", own.userId,
            identity, stranger.name, call.now.AddSeconds(-1.0 * index).ToJsonText()))
        return; // a player has taken the name
    Saves::Open save(own);
    save.Create();

    ArenaData team;
    const auto place = [&](UnitType type, int x, int y) {
        team.l_units.push_back({.t = type, .l = stranger.level, .x = x, .y = y});
    };
    // Lays units out in centred rows of five. For 7 units from y = 200, the first row has x from
    // -400 to 400; in the second, inRow is min(7 - 5, 5) = 2, which gives x = -200 and 0 at y =
    // 400.
    const auto placeUnits = [&](UnitGrade grade, int count, int y) {
        constexpr int kInRow = 5, kApart = 200; // on the corners of the arena's tiles
        const std::vector<UnitType> units = UnitHelper::GetGradeUnits(grade);
        for (int i = 0; i < count; ++i) {
            // Starting at the stranger's own index gives neighbours different units, and the
            // remainder wraps round at the end of the list. The list must not be empty.
            const UnitType type = units.at((index + static_cast<size_t>(i)) % units.size());
            // He must own what he places, and GetUnit is dereferenced unchecked, so the unit is
            // added before its level is set.
            save->UnitData.AddUnit(type, 1);
            save->UnitData.GetUnit(type)->l = stranger.level;
            const int inRow = std::min(count - i / kInRow * kInRow, kInRow);
            place(type, (i % kInRow - inRow / 2) * kApart, y + i / kInRow * kApart);
        }
    };
    placeUnits(UnitGrade::Normal, stranger.normalUnits, 200);
    placeUnits(UnitGrade::Legend, stranger.legendUnits, 500);
    const std::vector<UnitType> heroes = HeroHelper::GetAllHeroesBySort();
    const UnitType hero = heroes.at(index % heroes.size());
    if (!save->HeroData.IsHero(hero))
        save->HeroData.AddHero(hero, 1);
    save->HeroData.GetHero(hero)->l = stranger.level;
    // The hero goes in last, as Introduce takes the last unit of the line-up for him.
    place(hero, 200, 500);
    save->MapData.SetArenaData(std::move(team), ArenaType::Defense, 0);
    save->MapData.arena.score = stranger.score;
    save.Write();
    // The search and the board read the score from this row and not from the save, where opening
    // it may set the score to 0.
    call.database.Do("INSERT INTO opponent (user, score, date) VALUES (?, ?, ?)", own.userId, stranger.score,
                     call.now.ToJsonText());
}

// The first stranger stands for the whole group: once his account is there, this costs one lookup.
void InviteStrangers(Call& call)
{
    if (!call.database.Has("SELECT 1 FROM account WHERE kind = 0 AND identity = 'stranger 0'"))
        for (size_t i = 0; i < std::size(kStrangers); ++i)
            Create(call, kStrangers[i], i);
}

// ---- Calls

struct ScoreUser
{
    std::string userId;
    int score = 0;
    // Filled in only for those who are left after the cut in FindOpponents.
    std::string name{};
    RECORD(userId, score, name);
};

// Players whose scores are nearest to the caller's. Where many have the same score, a random part of them.
std::vector<ScoreUser> FindOpponents(Call& call, int minScore, int maxScore, bool ignoresDate)
{
    // This must come before the caller's save is opened, because each stranger's Saves::Open makes
    // his own save the current one and leaves none behind when it goes.
    InviteStrangers(call);
    const Saves::Open save(call);
    const int score = save ? save->MapData.arena.score : 0;
    // Dates are compared as text, so both sides must come from ToJsonText.
    const std::string since = ignoresDate ? "" : call.now.AddDays(-kSeenWithinDays).ToJsonText();
    std::vector<ScoreUser> users;
    // A random point among players with the same score. If 1000 players have the caller's score,
    // one query takes 200 upwards from this id and the other 200 downwards, so another call meets
    // others. As one asks for >= and the other for <, nobody is found twice.
    const std::string any = Crypto::NewGuid();
    const auto add = [&](const char* neighbours) {
        for (auto& [user, his, date] :
             call.database.All<std::string, int, std::string>(neighbours, score, any, kLooked))
            if (his >= minScore && his <= maxScore && date >= since && user != call.userId)
                users.push_back({user, his});
    };
    add("SELECT user, score, date FROM opponent WHERE (score, user) >= (?, ?) ORDER BY score, user LIMIT ?");
    add("SELECT user, score, date FROM opponent WHERE (score, user) < (?, ?) ORDER BY score DESC, user DESC LIMIT ?");
    // Being stable, the sort puts the higher score first at equal distance, as those were added
    // first: for a caller at 20, a player at 25 comes before one at 15.
    std::ranges::stable_sort(users, {}, [score](const ScoreUser& user) { return std::abs(user.score - score); });
    users.resize(std::min(users.size(), kMostOpponents));
    // The names are looked up after the cut, so there are at most 50 queries. Each entry refers to
    // an account, hence the unchecked dereference.
    for (ScoreUser& user : users)
        user.name = *call.database.Get<std::string>("SELECT nickname FROM account WHERE id = ?", user.userId);
    return users;
}
const Route findOpponents{"/score/users", &FindOpponents, "minScore", "maxScore", "ignoreDate"};

// The score is the one in his save, whatever the body says.
void Enter(Call& call)
{
    const Saves::Open save(call);
    if (!save)
        throw Refusal{Shared::OVErrors::UserNotExist};
    if (save->MapData.arena.l_def.empty()) // nobody could fight him
        return;
    // One row per player, so entering again replaces his score and also renews his date.
    call.database.Do("INSERT OR REPLACE INTO opponent (user, score, date) VALUES (?, ?, ?)", call.userId,
                     save->MapData.arena.score, call.now.ToJsonText());
}
const Route updateScore{"/score/update", &Enter};

void TouchDate(Call& call)
{
    // An UPDATE only: who has not entered with a line-up does not get in by this.
    call.database.Do("UPDATE opponent SET date = ? WHERE user = ?", call.now.ToJsonText(), call.userId);
}
const Route touchDate{"/score/date", &TouchDate};

// What an opponent may see: the line-ups, and how far he is. The rest stays as in an empty save.
std::string ReadPublic(Call& call, const std::string& userId)
{
    Call his{.database = call.database, .request = call.request, .now = call.now, .userId = userId};
    const Saves::Open save(his);
    if (!save)
        throw Refusal{Shared::OVErrors::UserNotExist};
    // Fields are copied one by one into an empty save, so whatever is added to ServerData stays
    // hidden until it is listed here.
    ServerData seen;
    seen.join = save->join;
    seen.lan = save->lan;
    seen.Version = save->Version;
    seen.Version_Join = save->Version_Join;
    seen.HeroData.exp = save->HeroData.exp;
    seen.MapData.arena = save->MapData.arena;
    return Json::Write(seen);
}
const Route readPublic{"/user/readpublic", &ReadPublic, "userId"};

struct LeaderboardNames
{
    std::string arenaLeaderboardId;
    RECORD(arenaLeaderboardId);
};

// What the board shows of a made-up player, who never enters it himself.
std::string Introduce(Call& call, const std::string& userId)
{
    Call his{.database = call.database, .request = call.request, .now = call.now, .userId = userId};
    const Saves::Open save(his);
    RankData shown;
    shown.t = MapType::Arena;
    if (save && !save->MapData.arena.l_def.empty()) {
        // The first defending line-up, whose last unit is the hero, as Create placed him.
        const ArenaData::Unit& hero = save->MapData.arena.l_def.front().l_units.back();
        shown.h = hero.t;
        shown.l = hero.l;
    }
    return Json::Write(shown);
}

// Merges two sources: the best of the running season from the board, and the strangers from the
// opponent table. Both are sorted together, cut to 100 and only then numbered.
Shared::LeaderboardResult GetRanks(Call& call, const std::string& leaderboard)
{
    constexpr int kShown = 100;
    // Read at the first call and kept, so a changed setting counts after a restart.
    static const std::string arena = ReadSettings<LeaderboardNames>("Settings").arenaLeaderboardId;
    if (leaderboard != arena)
        throw Refusal{Shared::OVErrors::LeaderboardNotFound};
    InviteStrangers(call);
    Shared::LeaderboardResult board;
    for (auto& [id, name, score, extra] : call.database.All<std::string, std::string, int64_t, std::string>(
             "SELECT account.id, nickname, score, extra FROM board JOIN account ON account.id = user "
             "WHERE ranking = ? AND tier = 1 AND season = ? ORDER BY score DESC, reached, board.id LIMIT ?",
             RankType::Rank_Arena, Boards::RunningSeason(call, RankType::Rank_Arena), kShown))
        board.Ranks.push_back({0, id, name, score, extra});
    // The space and the digits sort before '~', so this range holds each identity that Create
    // writes, from 'stranger 0' on.
    for (auto& [id, name, score] : call.database.All<std::string, std::string, int64_t>(
             "SELECT id, nickname, score FROM account JOIN opponent ON user = id "
             "WHERE kind = 0 AND identity BETWEEN 'stranger ' AND 'stranger~'"))
        board.Ranks.push_back({0, id, name, score, Introduce(call, id)});
    // At equal scores players stay ahead of strangers, as they were added first and the sort is
    // stable.
    std::ranges::stable_sort(board.Ranks, std::greater(), &Shared::LeaderboardRank::Score);
    board.Ranks.resize(std::min(board.Ranks.size(), size_t{kShown}));
    for (int rank = 0; Shared::LeaderboardRank & entry : board.Ranks)
        entry.Rank = ++rank;
    // Who stands farther behind sees his own place below them.
    const bool isShown = Contains(board.Ranks, call.userId, &Shared::LeaderboardRank::Id);
    // The count of those above him leaves the strangers out, so they are added here. With 130
    // players above and 3 strangers who have more points, he is 130 + 3 + 1 = 134th. Only a
    // strictly higher stranger counts, as in the sorted list.
    if (const auto own = isShown ? std::nullopt : Boards::FindOwn(call, RankType::Rank_Arena, 1)) {
        const auto strangers = std::ranges::count_if(Opponents::MadeUpScores(call.database),
                                                     [&own](int64_t his) { return his > own->score; });
        board.Ranks.push_back(
            {own->above + static_cast<int>(strangers) + 1, call.userId, own->nickname, own->score, own->extra});
    }
    board.EndTime = MainUiHelper::GetSundayNight(call.now);
    board.RemainingSeconds = static_cast<int64_t>((board.EndTime - call.now).TotalSeconds());
    board.SeasonHours = 7 * 24;
    return board;
}
const Route getRanks{"/user/getranks", &GetRanks, "leaderboardId"};

} // namespace

std::vector<int64_t> Opponents::MadeUpScores(Database& database)
{
    std::vector<int64_t> scores;
    // The range must fit the identities written by Create, just as in GetRanks.
    for (const auto& [score] : database.All<int64_t>("SELECT score FROM account JOIN opponent ON user = id "
                                                     "WHERE kind = 0 AND identity BETWEEN 'stranger ' AND 'stranger~'"))
        scores.push_back(score);
    return scores;
}
