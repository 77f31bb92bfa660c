/*
 * Shows the week's ranking of spenders and sells goods for the coins that it brings. Each showing
 * first draws what the last load left, then submits the player's score, fetches the list and draws
 * again; a new day in the lobby and the refresh button start the same load. The fetched list is
 * kept with the key of its week, so that it is no longer drawn once that key has changed. A
 * purchase goes from the row's button through the price check, the choice of rewards and a
 * confirmation to the service, after which coins, timer and shop are redrawn.
 */
#include "lobby/events/popup_cost_ranking.h"

#include "core/account/account.h"
#include "core/assets/atlas_loader.h"
#include "core/platform/server_clock.h"
#include "core/popups/popup_common.h"
#include "core/popups/popup_manager.h"
#include "core/popups/toast_manager.h"
#include "core/shop/popup_select_reward.h"
#include "core/shop/shop_helper.h"
#include "core/widgets/show_rows.h"
#include "engine/json/json.h"
#include "engine/lists.h"
#include "engine/templates/type_builder.h"
#include "lobby/boards/popup_ranking_reward.h"
#include "lobby/frame/ask.h"
#include "lobby/frame/lobby.h"
#include "rules/charts/chart_manager.h"
#include "rules/main_ui_helper.h"
#include "rules/quests/quest_helper.h"
#include "rules/save/server_data.h"
#include "rules/text/lan.h"

namespace {

constexpr double RefreshIntervalSeconds = 60;
constexpr double RefreshClickIntervalSeconds = 5;

const AtStart costRanking{[] { Types::Add<Popup_CostRanking, UiCostRankingShopElement>(); }};

const Quests::WeeklyRank& Record()
{
    return QuestData::info().weeklyRank;
}

const ChartRow& Good(int row)
{
    return ChartManager::GetChart(Chart::Chart_WeeklyRankShop).Row(row);
}

std::string NameOf(RewardType currency)
{
    return Reward{.t = currency, .c = 1}.GetName();
}

bool IsUseless(const Reward& reward) // its event is over, or the tables lack it
{
    const DateTime now = ServerClock::Now();
    return reward.IsGone() ||
           (reward.t == RewardType::BingoTicket && QuestHelper::IsEventEnd(MonthlyEventType::Bingo, now)) ||
           (reward.t == RewardType::BoardDice && QuestHelper::IsEventEnd(MonthlyEventType::Board, now));
}

} // namespace

// ---- The coin shop

void UiCostRankingShopElement::Describe(TypeBuilder<UiCostRankingShopElement>& type)
{
    FIELDS(type, uiRewardElement, price, btnBuy, oSoldOut);
    OPERATIONS(type, OnClick_Buy);
}

void UiCostRankingShopElement::SetUi(int newParserID, const Quests::WeeklyRank& record,
                                     std::function<void(int)> newOnBuy)
{
    parserID = newParserID;
    onBuy = std::move(newOnBuy);
    const ChartRow& good = Good(parserID);
    const Reward reward = Reward::GetReward(good.Text("Reward"));
    // Sold out means that the player has it already or has reached the good's limit. A Max below 1
    // sets no limit; with a Max of 3, the third purchase closes the row.
    const bool isSoldOut = HeroData::info().HasAll(reward) ||
                           (good.Int("Max") >= 1 && record.shop.GetBuyCount(parserID) >= good.Int("Max"));
    uiRewardElement->SetReward(reward);
    price->SetPrice(RewardType::WeeklyRankCoin, good.Int("Price"));
    btnBuy->SetActive(!isSoldOut);
    oSoldOut->SetActive(isSoldOut);
}

// Passes on the chart's row ids, not positions in the list: with goods 1, 2 and 3 and good 2 left
// out, the second element still buys 3.
void Popup_CostRanking::UpdateShop()
{
    std::vector<int> goods;
    for (const ChartRow& row : ChartManager::GetChart(Chart::Chart_WeeklyRankShop))
        if (!IsUseless(Reward::GetReward(row.Text("Reward"))))
            goods.push_back(row.id);
    ShowRows(shopElements, goods, [this](UiCostRankingShopElement& element, int row) {
        element.SetUi(row, Record(), [this](int chosen) { OnClick_Buy(chosen); });
    });
}

void Popup_CostRanking::OnClick_Buy(int row)
{
    const int price = Good(row).Int("Price");
    if (!ShopHelper::CanPay(RewardType::WeeklyRankCoin, price))
        return;
    const Reward reward = Reward::GetReward(Good(row).Text("Reward"));
    const std::string question = reward.GetName() + "\n\n<color=#FFD700>" +
                                 Format(Lan::Get("Str_WeeklyRank_UseCoin"), NameOf(RewardType::WeeklyRankCoin), price) +
                                 "</color>\n\n<color=#FF4444>" + Lan::Get("Str_WeeklyRank_Irreversible") + "</color>";
    // Both callbacks go through IfAlive because they use this, and the popup may be gone by the
    // time the player answers. Row and question are copied, as they must outlast this method.
    const auto ask = IfAlive(this, [this, row, question](const std::vector<Reward>& resolved) {
        Popup_Common::Ask(question, IfAlive(this, [this, row, resolved] { Run(Buy(row, resolved), Alive); }));
    });
    Popup_SelectReward::ResolveSelectRewards({reward}, ask);
}

Task<> Popup_CostRanking::Buy(int row, std::vector<Reward> resolved)
{
    co_await Ask::ForRewards(API::WeeklyRankShopBuy(row, std::move(resolved)));
    // Redraws after a failure too: ForRewards has told of it by then, and the redraw reads only
    // the save and the clock.
    UpdateLocalUi();
}

// ---- The ranking

void Popup_CostRanking::Describe(TypeBuilder<Popup_CostRanking>& type)
{
    FIELDS(type, tCoinCount, tTargetCurrency, tLeftTime, tRefreshLeftTime, imgTargetCurrency, uiTimeFlow, rankElements,
           uiRankElement_me, shopElements, oRankEmpty, btnRefresh);
    OPERATIONS(type, OnClick_Refresh, OnClick_Info, OnClick_RankingReward);
}

void Popup_CostRanking::OnCreated()
{
    Lobby::DayBegan.Add(this, [this] { // a new week, with another currency, may have begun
        // A hidden popup needs no load here, since OnShown starts one each time.
        if (IsActive())
            loading = Run(LoadRankData(), Alive);
    });
}

void Popup_CostRanking::OnShown()
{
    ShowRankCache();
    UpdateLocalUi();
    loading = Run(LoadRankData(), Alive);
    const bool isGuest = API::IsWeeklyRankGuestBlocked();
    oRankEmpty->FindBelow("text")->Get<Label>()->text = Lan::Get(isGuest ? "Str_RankEmptyGuest" : "Str_RankEmpty");
    if (isGuest) // before he spends for a place that he can't have
        Toast("Str_WeeklyRank_Info_4");
}

// Draws what comes from the save and the clock, not the ranking itself. Runs after each load and
// purchase, and the timer gets it as a callback.
void Popup_CostRanking::UpdateLocalUi()
{
    tCoinCount->text = Format("{0:N0}", CostData::info().GetReward(RewardType::WeeklyRankCoin));
    const RewardType currency = Record().tc;
    // Without a target currency the icon is hidden and the name stays blank; OnClick_Info then
    // gives its general line.
    const bool isAny = currency > RewardType::Exp;
    imgTargetCurrency->object->SetActive(isAny);
    imgTargetCurrency->sprite = AtlasLoader::GetSprite(ShopHelper::GetRewardIcon(currency));
    tTargetCurrency->text = isAny ? NameOf(currency) : "";

    const TimeSpan left = Record().GetRecordingLeftTime(ServerClock::Now());
    const auto show = [this](TimeSpan time) { tLeftTime->text = MainUiHelper::GetLeftDate(time); };
    const auto refresh = [this] { UpdateLocalUi(); };
    // This text stands when no time is left, since no timer is started then.
    tLeftTime->text = "00:00";
    if (left > TimeSpan{}) // a second more: the given end still belongs to the old week
        uiTimeFlow->SetTimer(left + TimeSpan{TimeSpan::kSecond}, show, refresh, refresh);
    UpdateShop();
}

// Serves the countdown only; neither OnShown nor a click skips a load because of it.
bool Popup_CostRanking::HasValidRankCache() const
{
    return rankCache && cachedWeekKey == Record().last && Time::RealNow() - lastRefreshTime < RefreshIntervalSeconds;
}

Task<> Popup_CostRanking::LoadRankData()
{
    std::optional<Shared::LeaderboardResult> board;
    {
        // The score goes first, so that the list can already hold the player's latest spending.
        // The wait covers both calls and ends with this block, before an error or the new list is
        // shown.
        const NetworkWait wait;
        co_await API::TrySubmitWeeklyRankScore(true);
        board = co_await API::GetWeeklyRank();
    }
    if (!board) {
        ShopHelper::NetworkError();
        co_return; // what it showed so far stays
    }
    // These three belong together and must be set before the drawing below: with the old key,
    // ShowRankCache would take the new list for another week's and show it empty.
    rankCache = std::move(board);
    cachedWeekKey = Record().last;
    lastRefreshTime = Time::RealNow();
    UpdateLocalUi();
    ShowRankCache();
}

void Popup_CostRanking::ShowRankCache()
{
    // With another week's list, or none yet, the rows are drawn from an empty list, which also
    // resets the player's own place.
    const bool isThisWeek = rankCache && cachedWeekKey == Record().last;
    const std::vector<Shared::LeaderboardRank> entries =
        isThisWeek ? rankCache->Ranks : std::vector<Shared::LeaderboardRank>();
    const auto fill = [](UiRankingElement& row, const Shared::LeaderboardRank& entry) {
        const std::string& name = entry.Name.empty() ? entry.Id : entry.Name;
        // If the extra data can't be parsed, the row makes do with place, name and score.
        // Otherwise the score, id and name of the list replace those in the record.
        const std::optional<RankData::Lite> lite = Json::Parse<RankData::Lite>(entry.ExtraData);
        if (!lite) {
            row.SetLeaderboardUi(entry.Rank, name, entry.Score, entry.Id);
            return;
        }
        RankData data = RankData::From(*lite);
        data.r = entry.Score;
        data.uid = entry.Id;
        data.n = name; // the player may have changed it since
        row.SetUi(entry.Rank, data, entry.Id);
    };
    ShowRows(rankElements, entries, fill);
    oRankEmpty->SetActive(entries.empty());

    const std::string& own = Orvane::Account->UserId;
    // Points into entries, and is null when the player isn't listed. His own row is then built
    // from the local entry with place 0.
    const auto* place = FindEntry(entries, own, &Shared::LeaderboardRank::Id);
    myRank = place ? place->Rank : 0;
    if (myRank > 0)
        fill(*uiRankElement_me, *place);
    else
        uiRankElement_me->SetUi(0, API::GetWeeklyRankEntry(), own);
}

// Shows for how long the list still counts as new.
void Popup_CostRanking::UpdateRefreshLeftTime()
{
    const double left = HasValidRankCache() ? lastRefreshTime + RefreshIntervalSeconds - Time::RealNow() : 0;
    // Rounded up, so that 00:00 appears only when the time is over: 45.2 seconds left give 46,
    // shown as 00:46, and a full 60 give 01:00.
    const int seconds = static_cast<int>(std::ceil(left));
    tRefreshLeftTime->text = Format("{0:00}:{1:00}", seconds / 60, seconds % 60);
    btnRefresh->interactable = loading.IsDone();
}

void Popup_CostRanking::OnClick_Refresh()
{
    // A refused click doesn't move lastRefreshClickTime, so impatient tapping doesn't prolong the
    // 5 seconds.
    if (!loading.IsDone() || Time::RealNow() - lastRefreshClickTime < RefreshClickIntervalSeconds) {
        Toast("Str_RefreshSoon");
        return;
    }
    lastRefreshClickTime = Time::RealNow();
    loading = Run(LoadRankData(), Alive);
}

void Popup_CostRanking::OnClick_Info()
{
    const RewardType currency = Record().tc;
    std::vector<std::string> lines{currency > RewardType::Exp
                                       ? Format(Lan::Get("Str_WeeklyRank_TargetOnly"), NameOf(currency))
                                       : Lan::Get("Str_WeeklyRank_Info_1")};
    for (int line = 2; line <= 6; ++line)
        lines.push_back(Lan::Get(Format("Str_WeeklyRank_Info_{0}", line)));
    Popup_Info::Tell("Str_WeeklyRank", lines);
}

void Popup_CostRanking::OnClick_RankingReward()
{
    PopUpManager::ShowPopUp<Popup_RankingReward>()->SetUi(RankType::WeeklyConsumption, myRank);
}
