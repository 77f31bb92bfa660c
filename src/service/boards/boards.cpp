// Leaderboards. Most start empty every week, so an entry counts only in the season that it was made in.
//
// A run enters when it ends, as its result may be paid in the next season; what a changed game claims is cut as its pay
// will be. A guest's result is paid long before he has the account with which he enters the board.
#include "rules/shared/boards.h"

#include "engine/lists.h"
#include "rules/charts/chart_manager.h"
#include "rules/heroes/hero_helper.h"
#include "rules/kelmir/kelmir_helper.h"
#include "rules/main_ui_helper.h"
#include "rules/maps/map_helper.h"
#include "rules/quests/quest_types.h"
#include "rules/save/counter_types.h"
#include "rules/shared/rank_data.h"
#include "service/account/accounts.h"
#include "service/actions/reports.h"
#include "service/boards/boards.h"
#include "service/mail/posts.h"
#include "service/opponents.h"
#include "service/saves.h"

using Shared::AccountReply;
using Shared::BoardEntry;
using Shared::BoardRequest;
using Shared::BoardReward;
using Shared::BoardRow;

namespace {

// Each player has one row a ranking, holding only his latest entry, so an older season's places
// must be paid before that entry is overwritten. Beside it stands the best record paid this
// season, against which UpdateRow measures a claim. The season that `board_owed` names is still to
// be paid; its row is removed when that happens. The order index matches the sorting in Page and
// Close.
const Schema schema{"boards",
                    R"(
    CREATE TABLE IF NOT EXISTS board (
        id INTEGER PRIMARY KEY,
        ranking INTEGER NOT NULL,
        user TEXT NOT NULL REFERENCES account (id) ON DELETE CASCADE,
        tier INTEGER NOT NULL DEFAULT 0, -- 0: on no board
        season TEXT NOT NULL DEFAULT '',
        score INTEGER NOT NULL DEFAULT 0,
        extra TEXT NOT NULL DEFAULT '',
        UNIQUE (ranking, user)
    );
    CREATE INDEX IF NOT EXISTS board_order ON board (ranking, tier, season, score DESC, id);)",
                    R"(
    ALTER TABLE board ADD COLUMN paid INTEGER NOT NULL DEFAULT 0; -- the best record of this season
    ALTER TABLE board ADD COLUMN paid_season TEXT NOT NULL DEFAULT '';
    ALTER TABLE board ADD COLUMN announced TEXT NOT NULL DEFAULT ''; -- what to show beside the score that is to come
    CREATE INDEX board_season ON board (ranking, season) WHERE tier > 0;
    CREATE INDEX board_score ON board (ranking, score DESC, id) WHERE tier > 0;)",
                    R"(
    DROP INDEX board_season;
    DROP INDEX board_score;
    CREATE TABLE board_owed ( -- seasons with entries whose places are still to be paid
        ranking INTEGER NOT NULL,
        tier INTEGER NOT NULL,
        season TEXT NOT NULL,
        PRIMARY KEY (ranking, tier, season)
    ) WITHOUT ROWID;
    INSERT INTO board_owed SELECT DISTINCT ranking, tier, season FROM board WHERE tier > 0;)",
                    "CREATE INDEX board_user ON board (user)", // to find a deleted account's rows
                    "ALTER TABLE board ADD COLUMN rewarded TEXT NOT NULL DEFAULT ''", // the last season that was paid
                    R"(
    ALTER TABLE board ADD COLUMN reached INTEGER NOT NULL DEFAULT 0; -- when: of equal scores the first is the better
    DROP INDEX board_order;
    CREATE INDEX board_order ON board (ranking, tier, season, score DESC, reached, id);)",
                    R"(
    DELETE FROM board WHERE user IN (SELECT id FROM account WHERE banned); -- a blocked player leaves his place to others
    CREATE TRIGGER board_blocked AFTER UPDATE OF banned ON account WHEN new.banned
    BEGIN DELETE FROM board WHERE user = new.id; END;)"}; // services up to 1.6.7 fill `announced`

constexpr int kLongestPage = 100;
constexpr int kFarthest = 10'000; // places behind it are neither counted nor shown

// Dates written year first sort as text like the dates themselves, so `<` tells whether a season
// has ended. The three lasting rankings share one constant name, which is never less than itself,
// so their season never counts as ended.
std::string SeasonOf(RankType ranking, DateTime now) // by its last day
{
    using enum RankType;
    if (ranking == Stage_Normal_1 || ranking == Stage_All || ranking == Guild)
        return "all";
    return (ranking == Daily ? now : MainUiHelper::GetSundayNight(now)).ToText("yyyy-MM-dd");
}

struct Board
{
    RankType ranking;
    int tier;
};

// Marked noreturn so that the finders below can end with it instead of a return value.
[[noreturn]] void RefuseUnknown()
{
    throw AccountFailure(404, "NotFoundException", "no such board or table");
}

Board FindBoard(std::string_view id)
{
    for (const ChartRow& row : ChartManager::GetChart(Chart::Chart_Rank))
        for (int tier = 1; tier < static_cast<int>(RankTier::Max); ++tier)
            if (!id.empty() && row.Text("Tier_" + std::to_string(tier)) == id)
                return {static_cast<RankType>(row.id), tier};
    RefuseUnknown();
}

RankType FindRanking(std::string_view table)
{
    // A name that isn't in the enum and the name of None are refused alike, so callers get a real
    // ranking.
    const auto* found = FindEntry(kEnumNames<RankType>, table, [](const auto& entry) { return entry.first; });
    if (!found || found->second == RankType::None)
        RefuseUnknown();
    return found->second;
}

template <class Row>
AccountReply Rows(const std::vector<Row>& rows)
{
    // The rows are written to text and read back, which turns them into a value that can be nested
    // in the reply's object.
    JsonValue list;
    Json::Read(Json::Write(rows), list);
    return {.json = JsonObject{{"rows", list}}};
}

template <class Body>
Body Read(const JsonValue& json)
try {
    // Fields that don't fit the body end as a 400 with the parser's message, so handlers can use
    // the result without further checks of its form.
    Body body;
    ReadValue(json, body);
    return body;
} catch (const JsonError& fault) {
    throw AccountFailure(400, "BadParameterException", fault.what());
}

// ---- Reading

AccountReply Page(Call& call, const JsonValue& json)
{
    const auto request = Read<BoardRequest>(json);
    const auto [ranking, tier] = FindBoard(request.board);
    // Offset and count are cut to their ranges rather than refused: a count of 0 gives one row,
    // 5,000 gives 100.
    const int offset = std::clamp(request.offset, 0, kFarthest);
    std::vector<BoardEntry> entries;
    for (auto& [created, nickname, score, extra] :
         call.database.All<std::string, std::string, std::string, std::string>(
             "SELECT created, nickname, score, extra FROM board JOIN account ON account.id = user WHERE ranking = ? "
             "AND tier = ? AND season = ? ORDER BY score DESC, reached, board.id LIMIT ? OFFSET ?",
             ranking, tier, SeasonOf(ranking, call.now), std::clamp(request.count, 1, kLongestPage), offset)) {
        // Taken before the entry is added, so it counts from 0 across pages. With an offset of 20
        // the third row has index 22 and rank 23.
        const int index = offset + static_cast<int>(entries.size());
        entries.push_back({created, nickname, score, std::to_string(index), std::to_string(index + 1), extra});
    }
    return Rows(entries);
}
const AccountCall page{"board-page", &Page};

AccountReply Own(Call& call, const JsonValue& json)
{
    const auto [ranking, tier] = FindBoard(Read<BoardRequest>(json).board);
    std::vector<BoardEntry> entries;
    // Without an entry this season the reply is an empty list, not an error.
    if (const auto own = Boards::FindOwn(call, ranking, tier))
        entries.push_back({own->created, own->nickname, std::to_string(own->score), std::to_string(own->above),
                           std::to_string(own->above + 1), own->extra});
    return Rows(entries);
}
const AccountCall own{"board-own", &Own};

std::vector<BoardReward> RewardsOf(RankType ranking)
{
    std::vector<BoardReward> rewards;
    for (const ChartRow& row : ChartManager::GetChart(Chart::Chart_ContentsReward))
        if (row.Int("Etc1") == static_cast<int>(ranking))
            rewards.push_back({row.Int("Min"), row.Int("Max"), row.id});
    return rewards;
}

// Only the ranking matters here: all tiers of it have the same rewards.
AccountReply Rewards(Call&, const JsonValue& json)
{
    return Rows(RewardsOf(FindBoard(Read<BoardRequest>(json).board).ranking));
}
const AccountCall rewards{"board-rewards", &Rewards};

// ---- Writing

AccountReply ReadRows(Call& call, const JsonValue& json)
{
    const RankType ranking = FindRanking(Read<BoardRow>(json).table);
    std::vector<BoardRow> rows;
    // The row's id goes out as `inDate`, which UpdateRow expects back. The board stays empty, as
    // the row may be on none yet.
    for (const auto& [id, score, extra] : call.database.All<std::string, int64_t, std::string>(
             "SELECT id, score, extra FROM board WHERE ranking = ? AND user = ?", ranking, call.userId))
        rows.push_back(
            {.table = std::string(EnumName(ranking)), .board = {}, .inDate = id, .score = score, .extraData = extra});
    return Rows(rows);
}
const AccountCall readRows{"board-rows", &ReadRows};

AccountReply InsertRow(Call& call, const JsonValue& json)
{
    const RankType ranking = FindRanking(Read<BoardRow>(json).table);
    // A repeated request changes nothing and gets the same id. The new row has tier 0, so no board
    // shows it until a score is entered.
    call.database.Do("INSERT OR IGNORE INTO board (ranking, user) VALUES (?, ?)", ranking, call.userId);
    const std::string id =
        *call.database.Get<std::string>("SELECT id FROM board WHERE ranking = ? AND user = ?", ranking, call.userId);
    return {.json = JsonObject{{"inDate", id}}};
}
const AccountCall insertRow{"board-insert", &InsertRow};

// The guild dungeon's places are for guilds, and would pay a member a second prize.
bool IsForPlayers(RankType ranking)
{
    return ranking != RankType::None && ranking != RankType::GuildDungeon;
}

// Since a week at most: who never ended a battle would enter each week's board with it, and always in the same league.
bool IsFighting(const ServerData& save, RankType ranking, DateTime now)
{
    // FindData comes before GetRankType, so a saved map that no longer exists ends the test
    // instead of being looked up.
    return save.GameStartTicks > now.AddDays(-7).Ticks() && MapHelper::FindData(save.GameStartMapId) &&
           MapHelper::GetRankType(save.GameStartMapId) == ranking;
}

bool HasFoughtInArena(const ServerData& save, DateTime now) // this week
{
    // A player without this timer hasn't fought. Otherwise the time that it has left decides.
    const CostData::Timer* last = save.CostData.GetTimer(TimerType::Arena_Score);
    return last && last->GetLeftTimeToNextDay(now).ticks > 0;
}

// FindRow fills this by position, so the fields must keep the order of the columns in its query.
struct Row
{
    std::string id, season;
    int tier = 0;
    int64_t score = 0, paid = 0;
    std::string paidSeason, announced;
};

std::optional<Row> FindRow(Call& call, RankType ranking)
{
    const auto row = call.database.First<std::string, std::string, int, int64_t, int64_t, std::string, std::string>(
        "SELECT id, season, tier, score, paid, paid_season, announced FROM board WHERE ranking = ? AND user = ?",
        ranking, call.userId);
    return row ? std::optional(std::make_from_tuple<Row>(*row)) : std::nullopt;
}

// Pays the places of a season that has ended, each player once: a clock that goes back lets it end again. Returns the
// number of players.
int Close(Call& call, RankType ranking, int tier, const std::string& season)
{
    // Removing the debt comes first and decides whether there is anything to do. A second call for
    // the same season finds no row and pays nobody.
    if (!call.database.Do("DELETE FROM board_owed WHERE ranking = ? AND tier = ? AND season = ?", ranking, tier,
                          season))
        return 0;
    const std::vector<BoardReward> gifts = RewardsOf(ranking);
    // Also the limit of the query below, so players behind the last gift aren't read. A ranking
    // without gifts has 0 here and reads none.
    int last = 0; // place with a gift
    for (const BoardReward& gift : gifts)
        last = std::max(last, gift.endRank);
    // Made-up players take places on the arena's board, so those below them are paid for the places that they see.
    const std::vector<int64_t> madeUp =
        ranking == RankType::Rank_Arena ? Opponents::MadeUpScores(call.database) : std::vector<int64_t>();
    int players = 0;
    for (const auto& [id, user, score] : call.database.All<int64_t, std::string, int64_t>(
             "SELECT id, user, score FROM board WHERE ranking = ? AND tier = ? AND season = ? ORDER BY score DESC, "
             "reached, id LIMIT ?",
             ranking, tier, season, last)) {
        // Counts the real players so far and adds the made-up ones with a strictly higher score.
        // The third real player, with three made-up ones above him, gets place 6. The count goes
        // up before the test below, so a player who was paid already still holds his place.
        const int place =
            ++players + static_cast<int>(std::ranges::count_if(madeUp, [score](int64_t his) { return his > score; }));
        // Marks the row and tests it in one step: if it already bears this season, no row changes
        // and the player is passed over.
        if (!call.database.Do("UPDATE board SET rewarded = ?1 WHERE id = ?2 AND rewarded <> ?1", season, id))
            continue;
        for (const BoardReward& gift : gifts)
            if (place >= gift.startRank && place <= gift.endRank)
                Posts::SendRankReward(call.database, user, ranking, place, gift.ParserID);
    }
    return players;
}

// Pays the season of the player's last entry, before another one replaces it.
void CloseLast(Call& call, RankType ranking, const Row& row)
{
    // Closes the whole board of that season, not just this player's place. If his row were
    // overwritten first, he would lose his prize and everyone behind him would move up.
    if (row.season < SeasonOf(ranking, call.now))
        Close(call, ranking, row.tier, row.season);
}

// Notes that this season's places in this tier are to be paid.
void Owe(Call& call, RankType ranking, int tier, const std::string& season)
{
    // Must go with every entry that is put on a board, as Close pays only the seasons noted here.
    // Further entries on the same board find the note and change nothing.
    call.database.Do("INSERT OR IGNORE INTO board_owed (ranking, tier, season) VALUES (?, ?, ?)", ranking, tier,
                     season);
}

// Keeps the player's best run; the arena's score can also fall.
void Enter(Call& call, const ServerData& save, RankType ranking, const Row& row, int64_t score,
           const std::string& extra)
{
    const std::string season = SeasonOf(ranking, call.now);
    // Within a season a score that isn't higher is dropped, along with its extra text. The first
    // entry of a new season passes even if it is lower than the last one.
    if (row.season == season && score <= row.score && ranking != RankType::Rank_Arena)
        return;
    // Has to run before the update, which overwrites the tier and season that are still to be
    // paid.
    CloseLast(call, ranking, row);
    const int tier = static_cast<int>(save.QuestData.GetTier(ranking));
    Owe(call, ranking, tier, season);
    // The right-hand sides see the old values, so `reached` stays only if season and score are
    // both unchanged. An arena score of 1,500 sent again keeps its time; a change to 1,480 takes
    // the present one.
    call.database.Do("UPDATE board SET tier = ?1, season = ?2, score = ?3, extra = ?4, "
                     "reached = iif(season = ?2 AND score = ?3, reached, ?5) WHERE id = ?6",
                     tier, season, score, Boards::Describe(call, save, extra, score).value_or(""), call.now.Ticks(),
                     row.id);
}

AccountReply UpdateRow(Call& call, const JsonValue& json)
{
    const auto entry = Read<BoardRow>(json);
    const RankType ranking = FindBoard(entry.board).ranking; // not its tier: the player may be in another one by now
    const std::optional<Row> row = FindRow(call, ranking);
    const Saves::Open save(call);
    // The id must be the one of the player's own row in this ranking, as InsertRow or ReadRows
    // gave it.
    if (!save || !row || row->id != entry.inDate)
        RefuseUnknown();
    // Tested before anything is written, because Enter would store an empty text for details that
    // can't be read.
    if (!Boards::Describe(call, *save, entry.extraData, entry.score))
        throw AccountFailure(400, "BadParameterException", "extraData");
    // The score that was sent is ignored here: the save knows the arena's score. The reply is the
    // same whether or not it was entered.
    if (ranking == RankType::Rank_Arena) {
        if (HasFoughtInArena(*save, call.now)) // or last week's score would enter this week's board
            Enter(call, *save, ranking, *row, save->MapData.arena.score, entry.extraData);
        return {.statusCode = 204};
    }
    Player player(call, *save);
    // A record that waited on the device may be an earlier season's.
    const int64_t paid = row->paidSeason == SeasonOf(ranking, call.now) ? row->paid : 0;
    const bool isFighting = IsForPlayers(ranking) && IsFighting(*save, ranking, call.now);
    // A claim is held to the higher of two limits: the best record paid this season and what the
    // running battle can have reached by now. With 800 paid and 1,200 possible, a claim of 5,000
    // enters as 1,200. With no battle running it enters as 800.
    const int64_t highest = std::max(paid, isFighting ? GetHighestRecordYet(player) : 0);
    // With neither a paid record nor a fitting battle there is nothing to measure the claim by, so
    // it is refused instead of entered as 0.
    if (entry.score <= 0 || highest <= 0)
        throw AccountFailure(400, "BadParameterException", "score");
    Enter(call, *save, ranking, *row, std::min(entry.score, highest), entry.extraData);
    return {.statusCode = 204};
}
const AccountCall updateRow{"board-update", &UpdateRow};

} // namespace

// Turns the client's text into what others may see. Unusable values are replaced or dropped, and
// the score and the player's own details are filled in from what the service knows. Only a text
// that is too long or can't be read gives no result.
std::optional<std::string> Boards::Describe(const Call& call, const ServerData& save, const std::string& extra,
                                            int64_t score)
{
    constexpr size_t kLongest = 4096;
    RankData::Lite shown;
    if (extra.size() > kLongest || Json::Read(extra, shown) != JsonRead::Done)
        return std::nullopt;
    const std::vector<UnitType> heroes = HeroHelper::GetAllHeroes();
    // A value that isn't a known hero is replaced by one from the save, which must hold at least
    // one, as front() needs an element.
    if (!Contains(heroes, shown.h))
        shown.h = save.HeroData.l_h.front().t;
    if (!save.HeroData.IsSkin(shown.sk))
        shown.sk = 0;
    // Unknown parts go before the list is cut to length, so they can't take the room of real ones.
    // The min keeps resize from ever adding any.
    std::erase_if(shown.l_h, [](KelmirType part) { return KelmirHelper::GetSort(part) == KelmirSort::None; });
    constexpr size_t kMostParts =
        KelmirHelper::KELMIR_EQUIPPED_MAX + KelmirHelper::CREATURE_EQUIPPED_MAX + KelmirHelper::PIPE_EQUIPPED_MAX;
    shown.l_h.resize(std::min(shown.l_h.size(), kMostParts));
    if (!Accounts::FindByNickname(call.database, shown.n_2)) // the partner
        shown.n_2.clear();
    // Going through the name and back turns a number that is no language into Unknown.
    shown.la = FindSystemLanguage(SystemLanguageName(shown.la)).value_or(SystemLanguage::Unknown);
    // These come after the client's text was read, so whatever it said of level, name, id or score
    // is overwritten.
    shown.l = save.HeroData.GetAccountLv();
    shown.n = Accounts::GetNickname(call.database, call.userId);
    shown.uid = call.userId;
    shown.r = score;
    return Json::Write(shown);
}

void Boards::TakeLeague(Call& call, ServerData& save, RankType ranking)
{
    if (!IsForPlayers(ranking))
        return;
    const std::optional<Row> row = FindRow(call, ranking);
    // Last season's places are paid before the tier can change. The tier itself is read only after
    // TakeTier, which gets the save to work on.
    if (row)
        CloseLast(call, ranking, *row);
    Posts::TakeTier(call, save, ranking);
    // A run that was begun last week and ended in this one stands where he was before. Nobody there could beat it.
    const std::string season = SeasonOf(ranking, call.now);
    const int tier = static_cast<int>(save.QuestData.GetTier(ranking));
    // An entry already made this season moves along, so that the player is found on the board of
    // his new tier. That board needs its own note in `board_owed`, or its places would never be
    // paid if nobody else enters it.
    if (row && row->season == season && row->tier != tier) {
        Owe(call, ranking, tier, season);
        call.database.Do("UPDATE board SET tier = ? WHERE id = ?", tier, row->id);
    }
}

void Boards::TakePaid(Call& call, const ServerData& save, RankType ranking, int64_t record)
{
    if (!IsForPlayers(ranking) || record <= 0)
        return;
    const std::string season = SeasonOf(ranking, call.now);
    // Makes sure that there is a row, so the result of FindRow can be dereferenced below.
    call.database.Do("INSERT OR IGNORE INTO board (ranking, user) VALUES (?, ?)", ranking, call.userId);
    const Row row = *FindRow(call, ranking);
    // The best of the season. With 800 paid this season, a record of 600 leaves 800; if the 800 is
    // from an earlier season, 600 replaces it.
    const int64_t best = row.paidSeason == season ? std::max(row.paid, record) : record;
    call.database.Do("UPDATE board SET paid = ?, paid_season = ?, announced = '' WHERE id = ?", best, season, row.id);
    // The update above has cleared the column, but this copy was read before and still holds the
    // text. Clearing it there makes sure that it is used once.
    if (!row.announced.empty()) // by a service up to 1.6.7, which left the score to the result
        Enter(call, save, ranking, row, record, row.announced);
}

std::optional<Boards::Entry> Boards::FindOwn(const Call& call, RankType ranking, int tier)
{
    const std::string season = SeasonOf(ranking, call.now);
    Database& database = call.database;
    const auto entry = database.First<int64_t, int64_t, std::string, std::string, int64_t, std::string>(
        "SELECT board.id, reached, created, nickname, score, extra FROM board JOIN account ON account.id = user "
        "WHERE user = ? AND ranking = ? AND tier = ? AND season = ?",
        call.userId, ranking, tier, season);
    if (!entry)
        return std::nullopt;
    const auto& [id, reached, created, nickname, score, extra] = *entry;
    // Better scores and earlier equals are counted apart, each up to the limit. With 4 better and
    // 2 earlier there are 6 above, which Own shows as rank 7.
    const int better = *database.Get<int>("SELECT count(*) FROM (SELECT 1 FROM board WHERE ranking = ? AND tier = "
                                          "? AND season = ? AND score > ? LIMIT ?)",
                                          ranking, tier, season, score, kFarthest);
    // Compares time and then id, just as Page sorts, so the own place agrees with the one in the
    // list.
    const int earlier = *database.Get<int>(
        "SELECT count(*) FROM (SELECT 1 FROM board WHERE ranking = ? AND tier = ? AND season = ? AND score = ? "
        "AND (reached, id) < (?, ?) LIMIT ?)",
        ranking, tier, season, score, reached, id, kFarthest);
    return Entry{std::min(better + earlier, kFarthest), created, nickname, score, extra};
}

std::string Boards::RunningSeason(const Call& call, RankType ranking)
{
    return SeasonOf(ranking, call.now);
}

void Boards::PaySeasons(Call& call)
{
    constexpr int kEnough = 500; // places at once, or all others would wait; whoever looks next goes on
    int paid = 0;
    // The limit is tested before each board, and a board is always paid whole. After 480 places
    // another 300 are still paid, and only then does it stop. Boards that are passed over keep
    // their note for the next call.
    for (const auto& [ranking, tier, season] :
         call.database.All<RankType, int, std::string>("SELECT ranking, tier, season FROM board_owed"))
        if (paid < kEnough && season < SeasonOf(ranking, call.now))
            paid += Close(call, ranking, tier, season);
}
