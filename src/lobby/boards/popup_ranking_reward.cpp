/*
 * Shows how long a leaderboard still runs and what each range of ranks is paid. SetUi stores the
 * board and the player's rank, then UpdateUi draws everything from these two fields, and the
 * countdown calls UpdateUi again. Weekly consumption reads its ranges from the local reward table,
 * while the other boards wait for the server in Load. Both ways end in ShowRanges.
 */
#include "lobby/boards/popup_ranking_reward.h"

#include "core/platform/server_clock.h"
#include "core/popups/popup_manager.h"
#include "core/shop/shop_helper.h"
#include "core/widgets/show_rows.h"
#include "engine/templates/type_builder.h"
#include "rules/charts/chart_manager.h"
#include "rules/main_ui_helper.h"
#include "rules/maps/map_helper.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"
#include "session/api/leaderboards.h"

const AtStart popupRankingReward{[] { Types::Add<Popup_RankingReward, UiRankingRewardElement>(); }};

namespace {

std::string TitleOf(RankType type)
{
    switch (type) {
    case RankType::WeeklyConsumption:
        return Lan::Get("Str_WeeklyRank");
    case RankType::Guild:
        return Lan::Get("Str_RankGuildLv");
    case RankType::GuildDungeon:
        return Lan::Get("Str_GuildDungeon");
    default:
        return MapHelper::GetName(MapHelper::GetMapID(type));
    }
}

bool IsOf(RankType type, int rewardID)
{
    // Etc1 of a reward row holds the number of its RankType. An id without a row counts as no
    // match, so Load drops server rewards that the table doesn't know.
    const ChartRow* row = ChartManager::GetChart(Chart::Chart_ContentsReward).Find(rewardID);
    return row && row->Int("Etc1") == static_cast<int>(type);
}

} // namespace

void UiRankingRewardElement::Describe(TypeBuilder<UiRankingRewardElement>& type)
{
    FIELDS(type, tRankRange, listElements);
}

void UiRankingRewardElement::SetUi(int rewardID, int min, int max)
{
    // Ranks 4 to 10 become "4~10", and 5 to 5 just "5".
    tRankRange->text = min == max || min == 1 ? std::to_string(min) : Format("{0}~{1}", min, max);
    ShowRows(listElements, ShopHelper::GetContentsReward(rewardID), &UiRewardElement::SetReward);
}

void Popup_RankingReward::Describe(TypeBuilder<Popup_RankingReward>& type)
{
    FIELDS(type, tMapName, tMyRank, tExplain, _uiTimeFlow, listElements);
}

void Popup_RankingReward::SetUi(RankType newRankType, int newMyRank)
{
    rankType = newRankType;
    myRank = newMyRank;
    UpdateUi();
}

void Popup_RankingReward::UpdateUi()
{
    const DateTime now = ServerClock::Now();
    const bool isDaily = rankType == RankType::Daily;
    tMapName->text = TitleOf(rankType);
    tMyRank->text = myRank < 1 ? Lan::Get("Str_Nothing") : Format(Lan::Get("Str_MyRank"), myRank);
    tExplain->text = Lan::Get(isDaily ? "Str_DailyRankingRewardEx" : "Str_RankingRewardEx");
    // The end and the time left are both reckoned from the same now. The callback takes a new one,
    // so the count then runs to the next end.
    _uiTimeFlow->ShowLeft((isDaily ? MainUiHelper::GetNextDay(now) : MainUiHelper::GetSundayNight(now)) - now,
                          [this] { UpdateUi(); });
    // Empties the list first, or the rows of the board shown before would stand under the new
    // title while Load waits, and stay there if it fails.
    ShowRanges({});
    if (rankType != RankType::WeeklyConsumption) {
        Run(Load(rankType), Alive);
        return;
    }
    std::vector<Range> ranges;
    for (const ChartRow& row : ChartManager::GetChart(Chart::Chart_ContentsReward))
        if (IsOf(rankType, row.id))
            ranges.push_back({row.id, row.Int("Min"), row.Int("Max")});
    ShowRanges(ranges);
}

Task<> Popup_RankingReward::Load(RankType type)
{
    const std::optional<std::vector<API::RankReward>> rewards = co_await Waiting(API::GetRankReward(type));
    // SetUi may have chosen another board during the wait. This comes before the error check, so
    // that a late failure for the old board raises no message either.
    if (type != rankType)
        co_return;
    if (!rewards) {
        ShopHelper::NetworkError();
        co_return;
    }
    std::vector<Range> ranges;
    for (const API::RankReward& reward : *rewards)
        if (IsOf(type, reward.ParserID))
            ranges.push_back({reward.ParserID, reward.startRank, reward.endRank});
    ShowRanges(ranges);
}

void Popup_RankingReward::ShowRanges(const std::vector<Range>& ranges)
{
    ShowRows(listElements, ranges,
             [](UiRankingRewardElement& row, const Range& range) { row.SetUi(range.id, range.min, range.max); });
}
