/*
 * Switches the shop page between its tabs and sets the tickers that call the player to it. A click
 * on a tab and UpdateUi both end in GoSort, which replaces a tab that can't be shown by Box, keeps
 * the result in `sort`, then shows that tab's content and hides the rest. CheckTicker stands
 * apart: it is static and reads only saved data, so it needs no open page.
 */
#include "lobby/shop/page_shop.h"

#include "core/analytics/analytics_manager.h"
#include "core/badges/ui_ticker.h"
#include "core/popups/toast_manager.h"
#include "engine/templates/type_builder.h"
#include "engine/time/tween.h"
#include "lobby/frame/lobby.h"
#include "lobby/frame/unlocks.h"
#include "rules/save/server_data.h"

#include <algorithm>

const AtStart pageShop{[] {
    Types::Add<Page_Shop>();
    Lobby::CheckTickers.Add(Page_Shop::CheckTicker);
}};

void UiShopSub::Show()
{
    object->SetActive(false);
    object->SetActive(true);
    UpdateUi();
}

void Page_Shop::Describe(TypeBuilder<Page_Shop>& type)
{
    FIELDS(type, listSubs, listOnOffs, _scrollRect);
    OPERATIONS(type, OnClick_Sort);
}

void Page_Shop::GoSort(int newSort, float scrollPosition)
{
    const int battles = Unlocks::GetNeedPlay(TutoType::Shop_DailyShop);
    if (static_cast<ShopSub>(newSort) == ShopSub::DailyShop && battles > 0) { // missions lead here earlier
        Toast("Str_NeedMorePlay", battles);
        newSort = static_cast<int>(ShopSub::Box);
    }
    // A tab without content, such as Skin, would leave the whole page hidden, so Box takes its
    // place.
    if (std::ranges::none_of(listSubs,
                             [newSort](const auto& sub) { return sub->Sub() == static_cast<ShopSub>(newSort); }))
        newSort = static_cast<int>(ShopSub::Box);
    sort = newSort;
    for (size_t i = 0; i < listSubs.size(); ++i) {
        const bool isShown = listSubs[i]->Sub() == static_cast<ShopSub>(sort);
        if (isShown)
            listSubs[i]->Show();
        else
            listSubs[i]->Hide();
        // Both lists go by the same index, so they must have the same order and length.
        listOnOffs[i]->Set(isShown);
    }
    // A negative position means that the scroll stays where it is.
    if (scrollPosition >= 0)
        Tween::Value(object, _scrollRect->Vertical(), scrollPosition, 0.2f,
                     [this](float y) { _scrollRect->SetVertical(y); });
}

void Page_Shop::OnClick_Sort(int newSort)
{
    // Compared before GoSort, which overwrites `sort`.
    const bool isOther = newSort != sort;
    GoSort(newSort, kSameScroll);
    if (isOther)
        _scrollRect->SetVertical(1); // each tab begins at its top
}

void Page_Shop::ShowPage(int newSort, float scrollPosition)
{
    // Positions 0 and 2 are fixed here, so another order of the tabs would hide the wrong ones.
    listOnOffs[0]->object->SetActive(Unlocks::IsOpen(TutoType::Shop_DailyShop));
    listOnOffs[2]->object->SetActive(Unlocks::IsOpen(TutoType::KelmirPack));
    LobbyPage::ShowPage(newSort, scrollPosition);
    AnalyticsManager::SendAirbridgeEvent(
        "ShopOpen", {{"sub", NameOrNumber(static_cast<ShopSub>(sort))}, {"accountLv", QuestData::info().p}});
}

void Page_Shop::CheckTicker(DateTime serverTime)
{
    const bool isOpen = Unlocks::IsOpen(PageType::Shop);
    const CostData& goods = CostData::info();
    UiTicker::SetTicker(TickerType::Shop_Tower_Key, isOpen && goods.GetReward(RewardType::HeroUnitKeyA) > 0);
    UiTicker::SetTicker(TickerType::Shop_Item_Key, isOpen && goods.GetReward(RewardType::ItemKeyA) > 0);
    // Goes by the daily shop's own unlock, not by `isOpen` as the two above.
    UiTicker::SetTicker(TickerType::Shop_DailyShop,
                        Unlocks::IsOpen(TutoType::Shop_DailyShop) &&
                            (goods.IsDailyShopTicker() || goods.dailyShop.CheckReset(serverTime)));
}
