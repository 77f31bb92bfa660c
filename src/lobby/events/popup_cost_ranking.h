// Popup_CostRanking: who spends most of the week's currency, and the shop for the coins that this brings.
#pragma once

#include "core/popups/ui_popup.h"
#include "core/shop/prices.h"
#include "core/shop/ui_reward_element.h"
#include "lobby/boards/ui_ranking_element.h"
#include "rules/save/weekly_rank.h"
#include "session/api/weekly_rank.h"

// One good of the coin shop. It doesn't buy by itself: SetUi gives it a row and a callback, and a
// click hands that row back to the popup.
class UiCostRankingShopElement final : public Component
{
public:
    static void Describe(TypeBuilder<UiCostRankingShopElement>& type);

    void SetUi(int newParserID, const Quests::WeeklyRank& record, std::function<void(int)> newOnBuy);
    // onBuy is empty until SetUi has run, and calling an empty std::function throws, so a row must
    // be filled before it can be clicked.
    void OnClick_Buy() { onBuy(parserID); }

private:
    Ref<UiRewardElement> uiRewardElement;
    Ref<UiPrice> price;
    Ref<Object> btnBuy, oSoldOut;
    int parserID = 0; // row of the shop's chart
    std::function<void(int)> onBuy;
};

// Keeps the loaded ranking from one showing to the next, while coins and shop are read from the
// save each time.
class Popup_CostRanking final : public UIPopUp
{
public:
    static void Describe(TypeBuilder<Popup_CostRanking>& type);

    void OnCreated() override;
    void OnShown() override;
    void OnFrame() override { UpdateRefreshLeftTime(); }

    void OnClick_Refresh();
    void OnClick_Info();
    void OnClick_RankingReward();

private:
    void UpdateLocalUi();
    void UpdateShop();
    Task<> LoadRankData();
    bool HasValidRankCache() const;
    void ShowRankCache();
    void UpdateRefreshLeftTime();
    void OnClick_Buy(int row);
    Task<> Buy(int row, std::vector<Reward> resolved);

    Ref<Label> tCoinCount, tTargetCurrency, tLeftTime, tRefreshLeftTime;
    Ref<Image> imgTargetCurrency;
    Ref<UiTimeFlow> uiTimeFlow;
    std::vector<Ref<UiRankingElement>> rankElements;
    Ref<UiRankingElement> uiRankElement_me;
    std::vector<Ref<UiCostRankingShopElement>> shopElements;
    Ref<Object> oRankEmpty;
    Ref<Button> btnRefresh;

    std::optional<Shared::LeaderboardResult> rankCache; // as last loaded, of one week
    std::string cachedWeekKey;
    // The click time starts at -5 so that the first click passes the 5 second check even at time
    // 0: 0 - (-5) is 5, which isn't less than 5.
    double lastRefreshTime = 0, lastRefreshClickTime = -5; // real seconds
    int myRank = 0;                                        // 0 without an entry
    // The latest load; the refresh button stays off until it is done.
    Task<> loading;
};
