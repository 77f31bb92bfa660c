/*
 * Runs the two draw boxes of the shop, one for equipment and one for mercenaries and heroes. The
 * common base shows the level, the first button and the ad; each box adds its larger buttons and
 * the countdown to a certain grade. A draw is described by DrawOf, paid in Open and sent by Send,
 * which calls the Ask of the box and shows the opening with its rewards. A draw for an ad goes
 * straight to Send. Levels, prices and limits are worked out anew from the save data and the
 * charts at each update.
 */
#include "lobby/shop/draw_boxes.h"

#include "core/assets/atlas_loader.h"
#include "core/platform/server_clock.h"
#include "core/popups/popup_manager.h"
#include "core/popups/toast_manager.h"
#include "core/shop/popup_ef_box_open.h"
#include "core/shop/popup_reward_buy.h"
#include "core/shop/shop_helper.h"
#include "engine/templates/type_builder.h"
#include "lobby/frame/ask.h"
#include "lobby/shop/box_odds.h"
#include "lobby/shop/popup_item_list.h"
#include "rules/charts/chart_manager.h"
#include "rules/items/item_helper.h"
#include "rules/main_ui_helper.h"
#include "rules/save/server_data.h"
#include "rules/shop/shop_rules.h"
#include "rules/text/lan.h"
#include "rules/units/unit_helper.h"
#include "session/api/shop_actions.h"

#include <algorithm>

const AtStart drawBoxes{[] { Types::Add<UiBoxPurchaseBtn, UiShopBoxHeroUnit, UiShopBoxItem, UiShopSub_Box>(); }};

namespace {

constexpr int kBulk = 5;          // draws of the middle button
constexpr int kAskCountFrom = 50; // draws at once
constexpr int kAdsFromPlays = 5;  // battles

// Limits before the cast, so a balance beyond the range of int cannot overflow; a negative one
// becomes 0.
int Clamp(int64_t count)
{
    return static_cast<int>(std::clamp<int64_t>(count, 0, ShopRules::kMostDraws));
}

} // namespace

void UiBoxPurchaseBtn::Describe(TypeBuilder<UiBoxPurchaseBtn>& type)
{
    FIELDS(type, tCost, tCount, costIcon);
}

void UiBoxPurchaseBtn::SetUi(ShopID shopID, RewardType costType, int newCount)
{
    count = newCount;
    // Widened before the multiplication, which could overflow in int.
    const int64_t price = int64_t{count} * ShopHelper::GetPrice(shopID);
    tCost->text = MainUiHelper::FormatNumberWithCommas(price);
    tCost->color = UiPrice::ColorOf(costType, price);
    tCount->text = Format(Lan::Get("Str_BuyAble"), count);
    costIcon->sprite = AtlasLoader::GetSprite(ShopHelper::GetRewardIcon(costType));
}

// For a player who has at least one key. The cost shows all keys owned, the count only what one
// tap opens, so the two differ above kMostDraws.
void UiBoxPurchaseBtn::SetKey(RewardType costType, int64_t keys)
{
    tCost->text = Format("{0} / 1", keys);
    tCost->color = Color{};
    tCount->text = Format(Lan::Get("Str_BuyAble"), Clamp(keys)); // as many as one tap opens
    costIcon->sprite = AtlasLoader::GetSprite(ShopHelper::GetRewardIcon(costType));
}

// ---- What both have in common

void UiShopBox::Describe(TypeBuilder<UiShopBox>& type)
{
    FIELDS(type, shopID, _btn_1, _uiShopAd, tLv, tExp, expGauge);
    OPERATIONS(type, OnClick_Per);
}

int UiShopBox::Drawn() const
{
    return CostData::info().GetShopBuyCount(shopID);
}

int UiShopBox::GetLevel() const
{
    return ShopHelper::GetBoxLv(shopID, Drawn());
}

int UiShopBox::LeftToNextLevel() const
{
    const ChartRow& row = ChartManager::GetChart(Chart::Chart_BoxPer).Row(static_cast<int>(shopID));
    // "Exp" at a level is the total number of draws that ends it: 100 with 70 drawn leaves 30. At
    // the last level, MaxLv - 1, the result is 0, which callers take as no limit.
    return GetLevel() + 1 < row.Int("MaxLv") ? std::max(0, row.Int("Exp", GetLevel()) - Drawn()) : 0;
}

void UiShopBox::UpdateUi()
{
    const int64_t keys = CostData::info().GetReward(keyType);
    // Keys go before the price, as in DrawOf, so the button shows what a tap will use.
    if (keys < 1)
        _btn_1->SetUi(shopID, CostType(), 1);
    else
        _btn_1->SetKey(keyType, keys);

    const int left = LeftToNextLevel();
    // Gives back the total that ends the level: 70 drawn and 30 left read "70/100" with the gauge
    // at 0.7. With nothing left the gauge is simply full, which also avoids dividing by 0.
    const int next = Drawn() + left;
    tLv->text = std::to_string(GetLevel() + 1);
    tExp->text = left > 0 ? Format("{0:N0}/{1:N0}", Drawn(), next) : Lan::Get("Str_Max");
    expGauge->amount = left > 0 ? static_cast<float>(Drawn()) / static_cast<float>(next) : 1;

    _uiShopAd->UpdateAD(AdTimer(), ServerClock::Now(), ChartManager::GetDataInt(Chart::Chart_Shop, shopID, "AD"));
    _uiShopAd->SetCallBack([this] { Run(OpenForAd(), Alive); });
    _uiShopAd->object->SetActive(QuestData::info().p >= kAdsFromPlays);
}

UiShopBox::Draw UiShopBox::DrawOf(int purchaseCnt) const
{
    const int64_t keys = CostData::info().GetReward(keyType);
    // A count below 1 stands for the first button: it spends all keys at once, one per draw and at
    // most kMostDraws, or buys a single draw when there is no key. A count of 5 is bought at the
    // shop price even if keys are there.
    if (purchaseCnt < 1 && keys >= 1)
        return {.costType = keyType, .count = Clamp(keys), .price = Clamp(keys)};
    const int count = std::max(purchaseCnt, 1);
    return {.costType = CostType(), .count = count, .price = int64_t{count} * ShopHelper::GetPrice(shopID)};
}

void UiShopBox::Open(const Draw& draw)
{
    // The box may be gone by the time the payment is settled, hence the guard; the draw is copied
    // for the same reason.
    ShopHelper::Pay(draw.costType, draw.price, IfAlive(this, [this, draw] { Run(Send(draw), Alive); }));
}

Task<> UiShopBox::OpenForAd()
{
    const bool isEarned = co_await Page_Shop::ShowRewarded(Ad());
    // Skips Open, since the ad has taken the place of the payment.
    if (isEarned)
        Run(Send({.costType = RewardType::AD, .isAd = true}), Alive);
}

Task<> UiShopBox::Send(Draw draw)
{
    // Ask is the box's own method here. It hides the global Ask, so the retry below has to write
    // ::Ask. That retry repeats the same draw through Send and not through Open, so it does not go
    // through Pay a second time.
    const ApiCallBack done = co_await Waiting(Ask(draw));
    if (done.success) {
        // The rewards are copied, because the effect calls this after the task has ended.
        const auto show = [rewards = done.listRewards] { ShopHelper::ShowRewardPopup(rewards); };
        PopUpManager::ShowPopUp<Popup_Ef_BoxOpen>()->ShowEf(shopID, show);
    } else
        ::Ask::Again(done, IfAlive(this, [this, draw] { Run(Send(draw), Alive); }));
}

// ---- Equipment

void UiShopBoxItem::Describe(TypeBuilder<UiShopBoxItem>& type)
{
    type.Base<UiShopBox>();
    FIELDS(type, _btn_10, _btn_max, tCeil_Elite, tCeil_Mystery);
    OPERATIONS(type, OnClick_Open_1, OnClick_Open_10, OnClick_Open_Max, OnClick_ItemList);
}

RewardType UiShopBoxItem::CostType() const
{
    return static_cast<RewardType>(ChartManager::GetDataInt(Chart::Chart_Shop, shopID, "PriceType"));
}

void UiShopBoxItem::UpdateUi()
{
    UiShopBox::UpdateUi();
    const int left = LeftToNextLevel();
    // Raised to 1 so that the button never offers 0 draws; with a full storage OpenBox refuses the
    // tap.
    const int room = std::max(ItemData::info().GetStorageLeft(), 1);
    // With 3 draws to the next level the button offers 3, with room for 2 only 2, and at the last
    // level the full 5.
    const int bulk = std::min(left > 0 ? std::min(left, kBulk) : kBulk, room); // never beyond a level: prices change
    _btn_10->SetUi(shopID, CostType(), bulk);

    const int price = ShopHelper::GetPrice(shopID);
    // A price of 0 counts as nothing affordable, which avoids the division and keeps the largest
    // button hidden.
    const int affordable = price > 0 ? Clamp(CostData::info().GetReward(CostType()) / price) : 0;
    // Takes the true storage and not the raised one, so a full storage hides the button. A balance
    // of 1000 at price 30 affords 33; with 20 draws to the next level 20 remain.
    int most = std::min(affordable, ItemData::info().GetStorageLeft());
    if (left > 0)
        most = std::min(most, left);
    _btn_max->SetUi(shopID, CostType(), most);
    _btn_max->object->SetActive(bulk < most);

    const auto showCertain = [this](Label& label, int period, ItemGrade grade) {
        // The countdown runs from period down to 1 and never shows 0: with a period of 50, 120
        // draws leave 30, and 100 draws leave 50.
        label.text = Format(Lan::Get("Str_Ceil_Item"), period - Drawn() % period, ItemHelper::GetItemGradeName(grade),
                            ItemHelper::GetItemGradeColorString(grade));
    };
    showCertain(*tCeil_Elite, ItemHelper::ITEM_ELITE_CEIL, ItemHelper::LV_CEIL_1(GetLevel()));
    showCertain(*tCeil_Mystery, ItemHelper::ITEM_MYSTERY_CEIL, ItemHelper::LV_CEIL_2(GetLevel()));
}

void UiShopBoxItem::OpenBox(int purchaseCnt)
{
    const int room = ItemData::info().GetStorageLeft();
    if (room < 1) {
        Toast("Str_InventoryFull");
        return;
    }
    Draw draw = DrawOf(purchaseCnt);
    const bool isKeys = draw.costType == RewardType::ItemKeyA;
    if (isKeys) // keys that have no room for their item are kept
        draw.price = draw.count = std::min(draw.count, room);
    // Up to 49 draws open at once. From 50 on the player is asked how many, but only for keys and
    // gold; other currencies go straight to Open.
    if (draw.count < kAskCountFrom || (!isKeys && draw.costType != RewardType::Gold)) {
        Open(draw);
        return;
    }
    const int unitPrice = isKeys ? 1 : ShopHelper::GetPrice(shopID);
    PopUpManager::ShowPopUp<Popup_RewardBuy>()
        ->SetUi(Lan::Get("Str_Itembox"), Lan::Get("Str_InputNumber"),
                AtlasLoader::GetSprite(ShopHelper::GetRewardIcon(draw.costType)))
        ->SetUi(draw.count, unitPrice, draw.count / kAskCountFrom, draw.costType,
                IfAlive(this, [this, draw, unitPrice](int count) {
                    // The price is worked out again from the chosen count, since draw.price
                    // belongs to the full one.
                    Open({.costType = draw.costType, .count = count, .price = int64_t{count} * unitPrice});
                }));
}

Task<ApiCallBack> UiShopBoxItem::Ask(Draw draw) const
{
    return API::OpenBox_Item(shopID, draw.costType, draw.isAd, draw.count);
}

void UiShopBoxItem::OnClick_Per()
{
    PopUpManager::ShowPopUp<Popup_BoxItemPer>()->SetUi(shopID, GetLevel());
}

void UiShopBoxItem::OnClick_ItemList()
{
    PopUpManager::ShowPopUp<Popup_ItemList>()->SetBox();
}

// ---- Mercenaries and heroes

void UiShopBoxHeroUnit::Describe(TypeBuilder<UiShopBoxHeroUnit>& type)
{
    type.Base<UiShopBox>();
    FIELDS(type, _btn_5, _btn_20, tCeil_Legend);
    OPERATIONS(type, OnClick_Open_1, OnClick_Open_10, OnClick_Open_20);
}

void UiShopBoxHeroUnit::UpdateUi()
{
    UiShopBox::UpdateUi();
    _btn_5->SetUi(shopID, CostType(), 5);
    _btn_20->SetUi(shopID, CostType(), 20);
    // Shown only when the player can pay for all 20; the button for 5 has no such test.
    _btn_20->object->SetActive(CostData::info().IsCost(CostType(), int64_t{20} * ShopHelper::GetPrice(shopID)));
    // Counts down as for equipment, starting again from HERO_UNIT_CEIL after each multiple of it.
    tCeil_Legend->text =
        Format(Lan::Get("Str_Ceil_Tower"), UnitHelper::HERO_UNIT_CEIL - Drawn() % UnitHelper::HERO_UNIT_CEIL,
               UnitHelper::GetUnitGradeNameWithColor(UnitGrade::Legend), "#ff5759");
}

Task<ApiCallBack> UiShopBoxHeroUnit::Ask(Draw draw) const
{
    return API::OpenBox_HeroUnit(shopID, draw.costType, draw.isAd, draw.count);
}

void UiShopBoxHeroUnit::OnClick_Per()
{
    PopUpManager::ShowPopUp<Popup_BoxHeroUnitPer>()->SetUi(shopID, GetLevel());
}

void UiShopSub_Box::Describe(TypeBuilder<UiShopSub_Box>& type)
{
    FIELDS(type, uiShopBoxItem, uiShopBoxHeroUnit);
}

void UiShopSub_Box::UpdateUi()
{
    uiShopBoxItem->UpdateUi();
    uiShopBoxHeroUnit->UpdateUi();
}
