/*
 * Shows the products of the day and handles buying, drawing anew and unlocking slots. UpdateUi
 * draws the cells from the save data or, when a new day's products are due, empties the list and
 * asks for them. A cell reports a tap by its index, and Buy then chooses between an ad and a
 * payment. Watch and ResetDailyShop share isAsking, so only one ad or one request for products
 * runs at a time.
 */
#include "lobby/shop/daily_shop.h"

#include "core/assets/atlas_loader.h"
#include "core/platform/server_clock.h"
#include "core/popups/popup_manager.h"
#include "core/shop/prices.h"
#include "core/shop/shop_helper.h"
#include "core/widgets/show_rows.h"
#include "engine/templates/type_builder.h"
#include "lobby/frame/ask.h"
#include "rules/charts/chart_manager.h"
#include "rules/save/server_data.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"
#include "session/api/shop_actions.h"

const AtStart dailyShop{[] { Types::Add<UiDailyShopElement, UiShopSub_DailyShop>(); }};

namespace {

std::string CaptionOf(const Reward& reward)
{
    switch (reward.t) {
    case RewardType::Item:
        return Lan::Get("Str_Item");
    case RewardType::Unit:
        return Lan::Get("Str_Unit");
    case RewardType::Hero:
        return Format(Lan::Get("Str_Count2"), Lan::Get("Str_Hero"), reward.c);
    case RewardType::Kelmir:
        return Format(Lan::Get("Str_Count2"), Lan::Get("Str_Kelmir"), reward.c);
    default:
        return Format(Lan::Get("Str_Count"), Format("{0:N0}", reward.c));
    }
}

} // namespace

void UiDailyShopElement::Describe(TypeBuilder<UiDailyShopElement>& type)
{
    FIELDS(type, _uiRewardElement, tPrice, tInAppPrice, priceIcon, oPrice, oAD, oLock, oComplete, oBtnUnLock);
    OPERATIONS(type, OnClick_Buy, OnClick_AD, OnClick_UnLock);
}

void UiDailyShopElement::SetUi(const CostData::DailyShop::Product& product, int newIdx,
                               std::function<void(int)> newOnClickBuy)
{
    idx = newIdx;
    onClickBuy = std::move(newOnClickBuy);
    const Reward reward = product.GetReward();
    _uiRewardElement->SetGood(reward);
    _uiRewardElement->SetText(CaptionOf(reward));

    const bool isBought = product.b == 1;
    const bool isFree = product.GetPrice() == 0;
    priceIcon->sprite = AtlasLoader::GetSprite(ShopHelper::GetRewardIcon(product.GetPriceType()));
    tPrice->text = Format("{0:N0}", product.GetPrice());
    tPrice->color = UiPrice::ColorOf(product.GetPriceType(), product.GetPrice());
    // Exactly one of price, ad and complete is active: a bought product shows only complete, an
    // unbought one the ad if its price is 0 and the price otherwise. The click methods read this
    // state back, so these objects decide what a tap may do.
    oPrice->SetActive(!isFree && !isBought);
    oAD->SetActive(isFree && !isBought);
    oComplete->SetActive(isBought);

    const CostData& goods = CostData::info();
    oLock->SetActive(goods.IsDailyShopLocked(idx));
    if (goods.IsDailyShopLocked(idx)) {
        tInAppPrice->text = ShopHelper::GetInAppPrice(CostData::GetDailyShopUnlock(idx));
        // With slot 6 open and slots 7 and 8 locked, 7 offers its button and 8 does not until 7 is
        // unlocked.
        oBtnUnLock->SetActive(!goods.IsDailyShopLocked(idx - 1)); // slots are unlocked in their order
    }
}

void UiDailyShopElement::OnClick_Buy()
{
    // A free product is left out here, so its ad starts only through OnClick_AD.
    if (!oComplete->ActiveSelf() && !oLock->ActiveSelf() && !oAD->ActiveSelf())
        onClickBuy(idx);
}

void UiDailyShopElement::OnClick_AD()
{
    // No test for a bought product is needed: SetUi turns the ad object off for it.
    if (oAD->ActiveSelf() && !oLock->ActiveSelf())
        onClickBuy(idx);
}

void UiDailyShopElement::OnClick_UnLock()
{
    Page_Shop::BuyInApp(CostData::GetDailyShopUnlock(idx), 0);
}

void UiShopSub_DailyShop::Describe(TypeBuilder<UiShopSub_DailyShop>& type)
{
    FIELDS(type, listElements, _uiTimeFlow, tAdCount);
    OPERATIONS(type, OnClick_Reset);
}

void UiShopSub_DailyShop::UpdateUi()
{
    const CostData::DailyShop& shop = CostData::info().dailyShop;
    const DateTime now = ServerClock::Now();
    if (shop.IsDue(now)) {
        // While an ad or a request is running the cells stay as they are and no second request
        // starts. Watch calls UpdateUi again when its ad was not earned.
        if (isAsking)
            return;
        // Takes away the products of the day before, so they cannot be tapped while the new ones
        // are on their way.
        ShowRows(listElements, std::vector<int>(), [](UiDailyShopElement&, int) {});
        tAdCount->text = std::string(1, '-');
        ResetDailyShop(false);
        return;
    }
    // The index counts up with each cell and is later used by Buy to look into the same list, so
    // cells and products must keep one order.
    ShowRows(listElements, shop.l_p,
             [this, idx = 0](UiDailyShopElement& cell, const CostData::DailyShop::Product& product) mutable {
                 cell.SetUi(product, idx++, [this](int chosen) { Buy(chosen); });
             });
    // When the time has run out, UpdateUi finds the shop due and asks for the next products.
    _uiTimeFlow->ShowLeft(shop.GetLeftTime(now), [this] { UpdateUi(); });
    // Shows the draws that are left: 1 used of 2 reads "1 / 2".
    tAdCount->text = Format("{0} / {1}", shop.GetRerollMax() - shop.r_c, shop.GetRerollMax());
}

void UiShopSub_DailyShop::Buy(int idx)
{
    const CostData::DailyShop& shop = CostData::info().dailyShop;
    const CostData::DailyShop::Product& product = shop.l_p.at(static_cast<size_t>(idx));
    // Captures values only: shop and product refer into the save data, which may change before the
    // ad or the payment is through.
    const auto buy = [idx, drawn = shop.i] { Ask::ForRewards(API::BuyDailyShop(idx, drawn)); };
    if (product.IsFree())
        Watch(AdType::BuyDailyShop, buy);
    else
        ShopHelper::Pay(product.GetPriceType(), product.GetPrice(), buy); // `drawn`: new goods may come meanwhile
}

// Asks for no new day's products until the ad has brought what it was watched for.
Task<> UiShopSub_DailyShop::Watch(AdType ad, std::function<void()> earned)
{
    // Tests and sets the flag in one step, so a second tap during the ad returns without starting
    // another.
    if (std::exchange(isAsking, true))
        co_return;
    // The tab may be gone after the wait; the Ref tells, and is tested before each use of a
    // member.
    const Ref<UiShopSub_DailyShop> self = this;
    const bool isEarned = co_await Page_Shop::ShowRewarded(ad);
    // Must be cleared before earned() runs: for a new draw that is ResetDailyShop, which returns
    // at once while the flag is set.
    if (self)
        isAsking = false;
    // Runs even if the tab is gone, so a product watched for is still asked for; the callback for
    // a new draw guards itself with IfAlive. Without a reward, UpdateUi catches up with a day that
    // turned during the ad.
    if (isEarned)
        earned();
    else if (self)
        UpdateUi();
}

void UiShopSub_DailyShop::OnClick_Reset()
{
    const CostData::DailyShop& shop = CostData::info().dailyShop;
    if (shop.IsDue(ServerClock::Now())) // today's products never arrived: asking again costs no ad
        ResetDailyShop(false);
    else if (shop.r_c < shop.GetRerollMax())
        Watch(AdType::ResetDailyShop, IfAlive(this, [this] { ResetDailyShop(true); }));
}

// Asks once at a time: an answer without new products must not lead to the next question.
Task<> UiShopSub_DailyShop::ResetDailyShop(bool ads)
{
    if (isAsking)
        co_return;
    isAsking = true;
    const Ref<UiShopSub_DailyShop> self = this;
    const ApiCallBack done = co_await Waiting(API::ResetDailyShop(ads));
    if (self) {
        // Cleared after a failure as well, or the tab could never ask again.
        isAsking = false;
        PopUpManager::LetRead(*object); // other goods, with other prices
    }
    // Outside the test above, so a failure is reported even when the tab has been closed
    // meanwhile.
    API::TellFailure(done);
}
