// Leaderboards. Most start empty every week, so an entry counts only in the season that it was made in.
#include "rules/shared/boards.h"

#include "rules/charts/chart_manager.h"
#include "rules/main_ui_helper.h"
#include "rules/maps/map_helper.h"
#include "rules/quests/quest_types.h"
#include "rules/shared/rank_data.h"
#include "service/account/accounts.h"
#include "service/boards/boards.h"
#include "service/mail/posts.h"
#include "service/saves.h"

using Shared::AccountReply;
using Shared::BoardEntry;
using Shared::BoardRequest;
using Shared::BoardReward;
using Shared::BoardRow;

namespace {

const Schema schema{"boards", R"(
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
    CREATE INDEX IF NOT EXISTS board_order ON board (ranking, tier, season, score DESC, id);)"};

constexpr int kLongestPage = 100;
constexpr size_t kLongestExtra = 4096;

struct Ranking
{
    RankType type;
    const char* table;
    enum Season : uint8_t
    {
        Forever,
        Day,
        Week
    } season;
};
constexpr Ranking kRankings[] = {
    {RankType::Stage_Normal_1, "Stage_Normal_1", Ranking::Forever},
    {RankType::Rank_Infinity, "Rank_Infinity", Ranking::Week},
    {RankType::Rank_BossDeal, "Rank_BossDeal", Ranking::Week},
    {RankType::Rank_Pigeon, "Rank_Pigeon", Ranking::Week},
    {RankType::Rank_Arena, "Rank_Arena", Ranking::Week},
    {RankType::Rank_Multi, "Rank_Multi", Ranking::Week},
    {RankType::Rank_Crocodile, "Rank_Crocodile", Ranking::Week},
    {RankType::Rank_PillBug, "Rank_PillBug", Ranking::Week},
    {RankType::Rank_Ghost, "Rank_Ghost", Ranking::Week},
    {RankType::Rank_Defense, "Rank_Defense", Ranking::Week},
    {RankType::Stage_All, "Stage_All", Ranking::Forever},
    {RankType::Daily, "Daily", Ranking::Day},
    {RankType::Multi_1, "Multi_1", Ranking::Week},
    {RankType::Guild, "Guild", Ranking::Forever},
    {RankType::GuildDungeon, "GuildDungeon", Ranking::Week},
};

std::string SeasonOf(const Ranking& ranking, DateTime now)
{
    return ranking.season == Ranking::Forever ? "all"
           : ranking.season == Ranking::Day   ? now.ToText("yyyy-MM-dd")
                                              : MainUiHelper::GetSundayNight(now).ToText("yyyy-MM-dd");
}

struct Board
{
    const Ranking& ranking;
    int tier;
};

[[noreturn]] void RefuseUnknown()
{
    throw AccountFailure(404, "NotFoundException", "no such board or table");
}

Board FindBoard(std::string_view id)
{
    for (const Ranking& ranking : kRankings)
        if (const ChartRow* row = ChartManager::GetChart(Chart::Chart_Rank).Find(static_cast<int>(ranking.type)))
            for (int tier = 1; tier < static_cast<int>(RankTier::Max); ++tier)
                if (!id.empty() && row->Text("Tier_" + std::to_string(tier)) == id)
                    return {ranking, tier};
    RefuseUnknown();
}

const Ranking& FindRanking(std::string_view table)
{
    const auto found = std::ranges::find(kRankings, table, [](const Ranking& r) { return std::string_view(r.table); });
    if (found == std::end(kRankings))
        RefuseUnknown();
    return *found;
}

template <class Row>
AccountReply Rows(const std::vector<Row>& rows)
{
    JsonValue list;
    Json::Read(Json::Write(rows), list);
    return {.json = JsonObject{{"rows", list}}};
}

template <class Body>
Body Read(const JsonValue& json)
try {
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
    Boards::CloseSeasons(call);
    const int offset = std::max(request.offset, 0);
    std::vector<BoardEntry> entries;
    for (auto& [created, nickname, score, extra] :
         call.database.All<std::string, std::string, std::string, std::string>(
             "SELECT created, nickname, score, extra FROM board JOIN account ON account.id = user WHERE ranking = ? "
             "AND tier = ? AND season = ? ORDER BY score DESC, board.id LIMIT ? OFFSET ?",
             ranking.type, tier, SeasonOf(ranking, call.now), std::clamp(request.count, 1, kLongestPage), offset)) {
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
    for (auto& [created, nickname, score, extra, above] :
         call.database.All<std::string, std::string, std::string, std::string, int>(
             "SELECT created, nickname, score, extra, (SELECT count(*) FROM board AS b WHERE b.ranking = board.ranking "
             "AND b.tier = board.tier AND b.season = board.season AND (b.score > board.score OR b.score = board.score "
             "AND b.id < board.id)) FROM board JOIN account ON account.id = user "
             "WHERE user = ? AND ranking = ? AND tier = ? AND season = ?",
             call.userId, ranking.type, tier, SeasonOf(ranking, call.now)))
        entries.push_back({created, nickname, score, std::to_string(above), std::to_string(above + 1), extra});
    return Rows(entries);
}
const AccountCall own{"board-own", &Own};

AccountReply Rewards(Call&, const JsonValue& json)
{
    const Board board = FindBoard(Read<BoardRequest>(json).board);
    std::vector<BoardReward> rewards;
    for (const ChartRow& row : ChartManager::GetChart(Chart::Chart_ContentsReward))
        if (row.Int("Etc1") == static_cast<int>(board.ranking.type))
            rewards.push_back({row.Int("Min"), row.Int("Max"), row.id});
    return Rows(rewards);
}
const AccountCall rewards{"board-rewards", &Rewards};

// ---- Writing

AccountReply ReadRows(Call& call, const JsonValue& json)
{
    const Ranking& ranking = FindRanking(Read<BoardRow>(json).table);
    std::vector<BoardRow> rows;
    for (const auto& [id, score, extra] : call.database.All<std::string, int64_t, std::string>(
             "SELECT id, score, extra FROM board WHERE ranking = ? AND user = ?", ranking.type, call.userId))
        rows.push_back({.table = ranking.table, .board = {}, .inDate = id, .score = score, .extraData = extra});
    return Rows(rows);
}
const AccountCall readRows{"board-rows", &ReadRows};

AccountReply InsertRow(Call& call, const JsonValue& json)
{
    const Ranking& ranking = FindRanking(Read<BoardRow>(json).table);
    call.database.Do("INSERT OR IGNORE INTO board (ranking, user) VALUES (?, ?)", ranking.type, call.userId);
    const auto [id] = *call.database.First<std::string>("SELECT id FROM board WHERE ranking = ? AND user = ?",
                                                        ranking.type, call.userId);
    return {.json = JsonObject{{"inDate", id}}};
}
const AccountCall insertRow{"board-insert", &InsertRow};

// A run is entered before its result arrives, so the record itself can't be checked; where and by whom it was made can.
bool HasFoughtFor(const ServerData& save, RankType ranking)
{
    const auto counts = [ranking](int map) {
        return MapHelper::FindData(map) && MapHelper::GetRankType(map) == ranking;
    };
    return (save.GameStartTicks != 0 && counts(save.GameStartMapId)) ||
           std::ranges::any_of(save.MapData.l_maps, [&](const MapData::Map& map) { return counts(map.id); });
}

bool IsPossible(RankType ranking, const RankData::Lite& data)
{
    constexpr int64_t kMostRooms = 36;
    return data.r >= 0 &&
           (ranking != RankType::Rank_Multi || (data.t == MapType::Multi && data.r >= 1 && data.r <= kMostRooms));
}

AccountReply UpdateRow(Call& call, const JsonValue& json)
{
    auto row = Read<BoardRow>(json);
    const auto [ranking, tier] = FindBoard(row.board);
    RankData::Lite data;
    if (row.extraData.size() > kLongestExtra || Json::Read(row.extraData, data) != JsonRead::Done)
        throw AccountFailure(400, "BadParameterException", "extraData");
    Boards::CloseSeasons(call);
    const Saves::Open save(call);
    const bool isArena = ranking.type == RankType::Rank_Arena; // its score also falls, and the save knows it
    if (isArena && save)
        row.score = save->MapData.arena.score;
    data.r = row.score;
    data.uid = call.userId;
    data.n = Accounts::GetNickname(call.database, call.userId);
    if (!save || !IsPossible(ranking.type, data) || !HasFoughtFor(*save, ranking.type) ||
        static_cast<int>(save->QuestData.GetTier(ranking.type)) != tier)
        throw AccountFailure(400, "BadParameterException", "score or tier");
    const std::string season = SeasonOf(ranking, call.now);
    const auto stored = call.database.First<std::string, int, int64_t>(
        "SELECT season, tier, score FROM board WHERE id = ? AND ranking = ? AND user = ?", row.inDate, ranking.type,
        call.userId);
    if (!stored)
        RefuseUnknown();
    const auto& [oldSeason, oldTier, oldScore] = *stored;
    if (oldSeason != season || oldTier != tier || row.score > oldScore || isArena) // else his better run stays
        call.database.Do("UPDATE board SET tier = ?, season = ?, score = ?, extra = ? WHERE id = ?", tier, season,
                         row.score, Json::Write(data), row.inDate);
    return {.statusCode = 204};
}
const AccountCall updateRow{"board-update", &UpdateRow};

} // namespace

void Boards::CloseSeasons(Call& call)
{
    for (const Ranking& ranking : kRankings) {
        const auto entries = call.database.All<int64_t, std::string, int>(
            "SELECT id, user, row_number() OVER (PARTITION BY tier, season ORDER BY score DESC, id) FROM board "
            "WHERE ranking = ? AND tier > 0 AND season <> ?",
            ranking.type, SeasonOf(ranking, call.now));
        for (const auto& [id, user, place] : entries) {
            for (const ChartRow& row : ChartManager::GetChart(Chart::Chart_ContentsReward))
                if (row.Int("Etc1") == static_cast<int>(ranking.type) && place >= row.Int("Min") &&
                    place <= row.Int("Max"))
                    Posts::SendRankReward(call.database, user, ranking.type, place, row.id);
            call.database.Do("UPDATE board SET tier = 0, season = '', score = 0, extra = '' WHERE id = ?", id);
        }
    }
}
