/*
 * Reads the ranking boards and writes the player's records to them. A ranking and its tier are
 * turned into a board's name by the chart, and RowsOf parses the rows that come back. A record is
 * checked first, then GetRowIndata finds or makes the player's row, and only then is that row
 * updated. UploadPendingRank sends the records that were put aside down the same path.
 */
#include "session/api/leaderboards.h"

#include "core/account/account.h"
#include "core/local/pending_ranks.h"
#include "core/popups/toast_manager.h"
#include "engine/device/log.h"
#include "engine/json/json.h"
#include "engine/lists.h"
#include "engine/text/strings.h"
#include "rules/charts/chart_manager.h"
#include "rules/save/server_data.h"
#include "session/api/api.h"
#include "session/backend/backend.h"

#include <algorithm>

using Shared::BoardRequest;
using Shared::BoardRow;

namespace {

// The last two are also set by this code itself: kUnreadable for a reply that succeeded but can't
// be parsed, kInvalid for a record that was never sent. Being negative, kInvalid can't be mistaken
// for an HTTP status.
constexpr int kTaken = 204, kRefused = 400, kUnreadable = 500, kInvalid = -2;
constexpr int64_t kMostRooms = 36; // of a run for two
constexpr size_t kTopCount = 10;

// A board's id is the name of the ranking's table, and the tier.
std::string TableOf(const std::string& board)
{
    // Cuts at the last underscore: a board "a_b_2" gives the table "a_b". A name without one is
    // returned whole.
    return board.substr(0, board.rfind('_'));
}

// None means that the board couldn't be read, an empty list that it has no rows. One bad row makes
// the whole reply unreadable.
template <class Row>
std::optional<std::vector<Row>> RowsOf(const Backend::Reply& reply)
{
    if (!reply.IsSuccess())
        return std::nullopt;
    std::vector<Row> rows;
    try {
        ReadValue(reply.json["rows"], rows);
    } catch (const JsonError& fault) {
        Log::Warning("A leaderboard can't be read: {}", fault.what());
        return std::nullopt;
    }
    return rows;
}

// An empty inDate means that there is no row to write to, and status then tells why.
struct RowKey
{
    int status = kTaken; // of the reply, when there is no row
    std::string inDate{};
};
Task<RowKey> GetRowIndata(std::string table)
{
    const JsonValue request = API::ToJson(BoardRow{.table = table, .board = {}, .inDate = {}, .extraData = {}});
    const Backend::Reply found = co_await Backend::Call(BoardRow::kRead, request);
    const auto rows = RowsOf<BoardRow>(found);
    // The reply's own status would say success here, and UpdateRank would hand it on although
    // nothing was written.
    if (!rows)
        co_return RowKey{found.IsSuccess() ? kUnreadable : found.statusCode};
    if (!rows->empty())
        co_return RowKey{kTaken, rows->front().inDate};
    const Backend::Reply made = co_await Backend::Call(BoardRow::kInsert, request);
    co_return RowKey{made.statusCode, made.json["inDate"].ToText()};
}

} // namespace

std::string API::GetTableName(RankType ranking, RankTier tier)
{
    // The column is named after the number of the tier, so the tier with the value 2 is read from
    // Tier_2. Renumbering RankTier would pick other boards.
    return std::string(
        ChartManager::GetData(Chart::Chart_Rank, ranking, "Tier_" + std::to_string(static_cast<int>(tier))));
}

// ---- Reading

Task<std::optional<std::vector<API::RankEntry>>> API::GetRank(RankType ranking, RankTier tier, int start, int end)
{
    // end is exclusive: 10 to 30 asks for 20 rows after the first 10.
    const BoardRequest request{.board = GetTableName(ranking, tier), .count = end - start, .offset = start};
    auto entries = RowsOf<RankEntry>(co_await Backend::Call(BoardRequest::kPage, ToJson(request)));
    // The own row is added at the end only for a signed-in player who isn't on the page already.
    if (!entries || !Orvane::Account || Contains(*entries, Orvane::Account->Indate, &RankEntry::gamerInDate))
        co_return entries;
    const std::vector<RankEntry> own = co_await GetMyRank(ranking, tier);
    entries->insert(entries->end(), own.begin(), own.end());
    co_return entries;
}

// A failed call gives an empty list as well, so callers can't tell it from having no rank.
Task<std::vector<API::RankEntry>> API::GetMyRank(RankType ranking, RankTier tier)
{
    const BoardRequest request{.board = GetTableName(ranking, tier)};
    co_return RowsOf<RankEntry>(co_await Backend::Call(BoardRequest::kOwn, ToJson(request)))
        .value_or(std::vector<RankEntry>());
}

Task<int64_t> API::GetTop10MinScore(RankType ranking, RankTier tier)
{
    const BoardRequest request{.board = GetTableName(ranking, tier), .count = kTopCount};
    const auto entries = RowsOf<RankEntry>(co_await Backend::Call(BoardRequest::kPage, ToJson(request)));
    // With fewer than ten rows there is no tenth place to beat, so the result is 0, as after a
    // failed call.
    if (!entries || entries->size() < kTopCount)
        co_return 0;
    std::optional<int64_t> least;
    // Scores that aren't numbers or aren't valid are passed over. For Rank_Multi, 40, 30 and 12
    // give 12, and the 40 is ignored because it exceeds 36.
    for (const RankEntry& entry : *entries)
        if (const auto score = ParseLong(entry.score); score && IsValidRankScore(ranking, *score))
            least = std::min(*score, least.value_or(*score));
    co_return least.value_or(0);
}

Task<std::optional<std::vector<API::RankReward>>> API::GetRankReward(RankType ranking)
{
    const BoardRequest request{.board = GetTableName(ranking, RankTier::Challenger)};
    co_return RowsOf<RankReward>(co_await Backend::Call(BoardRequest::kRewards, ToJson(request)));
}

// ---- Writing

bool API::IsValidRankScore(RankType ranking, int64_t score)
{
    return ranking != RankType::Rank_Multi || (score >= 1 && score <= kMostRooms);
}

bool API::IsValidRankData(RankType ranking, const RankData& data)
{
    // A record for two must also come from the Multi map; other rankings pass with any score and
    // map.
    return IsValidRankScore(ranking, data.r) && (ranking != RankType::Rank_Multi || data.t == MapType::Multi);
}

Task<int> API::UpdateRank(RankType ranking, RankTier tier, RankData data)
{
    if (!IsValidRankData(ranking, data)) {
        Log::Warning("UpdateRank blocked invalid rank data: {} record={} map={}", static_cast<int>(ranking), data.r,
                     EnumName(data.t));
        co_return kInvalid;
    }
    // data is a copy, so the caller's record stays as it was. HasCurrent is asked first, so
    // CostData isn't read without a current save.
    data.ho = ServerData::HasCurrent() && CostData::info().GetReward(RewardType::Title) > 0;
    const std::string board = GetTableName(ranking, tier);
    const RowKey row = co_await GetRowIndata(TableOf(board));
    if (row.inDate.empty())
        co_return row.status;
    const BoardRow entry{.table = TableOf(board),
                         .board = board,
                         .inDate = row.inDate,
                         .score = data.r,
                         .extraData = SimpleJson::Write(data.ToLite())};
    co_return (co_await Backend::Call(BoardRow::kUpdate, ToJson(entry))).statusCode;
}

Task<> API::UploadPendingRank()
{
    if (!Orvane::Account)
        co_return;
    // Kept for the whole loop, so that records are deleted for the user they were read for, even
    // if the account changes during a wait.
    const std::string user = Orvane::Account->UserId;
    bool isUploaded = false;
    for (const RankDataSave& record : PendingRanks::Of(user)) {
        const int status = co_await UpdateRank(record.t, record.tier, record.data);
        // These answers are final, and sending the record again would change nothing. After any
        // other status it stays and is tried at the next upload.
        if (status == kTaken || status == kInvalid || status == kRefused) // as when its season is over
            PendingRanks::Delete(user, record.t);
        // One success is enough for the message, which is shown once after the loop.
        isUploaded |= status == kTaken;
    }
    if (isUploaded)
        Toast("Str_RankGuestUploaded");
}
