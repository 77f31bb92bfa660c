/*
 * Shows one owned piece and runs what the player does with it. SetUi copies the piece and draws it
 * together with what the save knows of it, such as the slot's level and the lock. An action that
 * goes through the API runs as a task: it waits for the answer, then Refresh fetches the piece by
 * its id and draws it again, even after a failure. Rerolls and the awakening panel report back
 * through callbacks that lead to Refresh too.
 */
#include "lobby/items/popup_item_info.h"

#include "core/analytics/analytics_manager.h"
#include "core/assets/atlas_loader.h"
#include "core/local/local_saving.h"
#include "core/popups/popup_common.h"
#include "core/popups/popup_manager.h"
#include "core/popups/toast_manager.h"
#include "core/shop/item_previews.h"
#include "core/shop/popup_acquired_item.h"
#include "core/shop/prices.h"
#include "core/shop/shop_helper.h"
#include "core/sound/sound_manager.h"
#include "core/widgets/show_rows.h"
#include "engine/templates/type_builder.h"
#include "engine/time/tween.h"
#include "lobby/frame/ask.h"
#include "lobby/growth/rerolls.h"
#include "lobby/quests/ui_guide_quest.h"
#include "rules/items/item_helper.h"
#include "rules/main_ui_helper.h"
#include "rules/quests/acts.h"
#include "rules/save/server_data.h"
#include "rules/shared/weapon_awakening.h"
#include "rules/stats/stat_helper.h"
#include "rules/text/lan.h"
#include "session/api/growth_actions.h"

const AtStart popupItemInfo{[] { Types::Add<Popup_ItemInfo>(); }};

namespace {

void SetCost(Label& label, int64_t have, int64_t need)
{
    label.text = Format("{0:N0}", need);
    label.color = UiPrice::ColorOf(have, need);
}

} // namespace

void Popup_ItemInfo::Describe(TypeBuilder<Popup_ItemInfo>& type)
{
    FIELDS(type, icon, grade, scrollIcon, scrollIcon5x, tName, tLv, tGrade, tSort, tMainOption, tSubOption,
           tUpgradeCost, tScrollCost, tUpgrade5xCost, tUpgrade5xScrollCost, tUpgrade5xText, tAwaken);
    FIELDS(type, oEquip, btEquip, btUnEquip, btSell, btUpgrade, btUpgrade5x, btAwaken, oMaxLv, oReroll_9, oReroll_10,
           oLock, oLvUpEf, listAbilities, l_life, awakening);
    OPERATIONS(type, OnClick_Equip, OnClick_Lock, OnClick_Sell, OnClick_Upgrade, OnClick_Upgrade5x, OnClick_RollBack,
               OnClick_Awaken, OnClick_Reroll_9, OnClick_Reroll_10);
}

void Popup_ItemInfo::OnCreated()
{
    // Refresh comes first so that item already holds the awakened piece when the effect is shown
    // with it.
    awakening->Done.Add(this, [this](bool isAwake) {
        Refresh();
        if (isAwake)
            oLvUpEf->Show(item);
    });
}

void Popup_ItemInfo::ShowExample()
{
    ItemData::Item example{.id = 1, .t = ItemType::Axe, .g = ItemGrade::Legendary, .l = 1, .awakening = 0, .e = {}};
    example.MakeExtraAbilities();
    SetUi(example);
}

void Popup_ItemInfo::HideUI()
{
    // While the awakening panel is busy the popup stays open, also for callers inside this class
    // such as Refresh and OnClick_Equip.
    if (awakening->IsBusy())
        return;
    awakening->Close();
    UIPopUp::HideUI();
}

void Popup_ItemInfo::CloseByBackKey()
{
    // The back key closes one layer at a time: first the panel, and only the next press the popup.
    if (awakening->IsOpen())
        awakening->Close();
    else
        HideUI();
}

void Popup_ItemInfo::Refresh()
{
    // item is a copy, so a change in the save stays unseen here until this method looks the piece
    // up again by its id.
    if (const ItemData::Item* now = ItemData::info().GetItem(item.id))
        SetUi(*now);
    else
        HideUI(); // the item was sold or merged, perhaps on another device
}

// ---- What is shown

void Popup_ItemInfo::SetUi(const ItemData::Item& newItem)
{
    item = newItem;
    awakening->Close();
    const ItemSort sort = ItemHelper::GetItemSort(item.t);
    // The slot may be ahead of the piece: with the slot at level 60 and a grade that ends at 40,
    // 40 is shown and goes into the main option.
    const int lv = std::min(ItemData::info().GetSortLv(sort), ItemHelper::GetMaxLv(item.g));
    tName->text = ItemHelper::GetName(item.t, item.g);
    tLv->text = Format(Lan::Get("Str_Lv"), lv) + (item.awakening > 0 ? Format("  ★{0}", item.awakening) : "");
    tGrade->text = ItemHelper::GetItemGradeNameWithColor(item.g);
    tSort->text = ItemHelper::GetSortString(sort);
    icon->sprite = AtlasLoader::GetSprite(ItemHelper::GetIcon(item.t));
    grade->sprite = AtlasLoader::GetSprite(ItemHelper::GetGradeIcon(item.g));

    const bool isWorn = LocalSaving::GetEquipped().IsItemEquipped(item.id);
    oEquip->SetActive(isWorn);
    btUnEquip->SetActive(isWorn);
    btEquip->SetActive(!isWorn);
    // OnClick_Sell refuses an awakened piece as well, so the two conditions must stay alike.
    btSell->SetActive(item.awakening == 0);
    oLock->Set(ItemData::info().IsLocked(item.id));

    tMainOption->text = DescribeMainOption(item, lv);
    ShowRows(l_life, std::views::iota(0, ItemHelper::GetLife(item.t)), [](Image&, int) {});
    tSubOption->text = ItemHelper::GetExplain(item.t, item.g, item.awakening);
    tSubOption->object->Parent()->SetActive(!tSubOption->text.empty());
    ShowAbilities();
    ShowUpgrade();
}

// Rows beyond the piece's abilities name the grade that would bring them: with two abilities, the
// third row has i = 2 and names the grade with the value 3.
void Popup_ItemInfo::ShowAbilities()
{
    const std::vector<Stat> abilities = item.GetExtraAbilities();
    for (size_t i = 0; i < listAbilities.size(); ++i) // each grade brings one more
        listAbilities[i]->SetText(
            i < abilities.size()
                ? MainUiHelper::ConvertDigitToColor(StatHelper::GetStatExplain(abilities[i]))
                : Format(Lan::Get("Str_AbilityAtGrade"), ItemHelper::GetItemGradeName(static_cast<ItemGrade>(i + 1))));
    const auto canReroll = [&abilities](RewardType cube) {
        return !abilities.empty() && CostData::info().IsCost(cube, 1);
    };
    // An offer found for this piece keeps the button up even without a cube to pay for a new one.
    oReroll_9->SetActive(Popup_AbilitySelect::FindItemOffer(item.id) || canReroll(RewardType::ItemCubeSelect));
    oReroll_10->SetActive(canReroll(RewardType::ItemCubeRandom));
}

void Popup_ItemInfo::ShowUpgrade()
{
    const ItemSort sort = ItemHelper::GetItemSort(item.t);
    const int sortLv = ItemData::info().GetSortLv(sort);
    const bool isMax = sortLv >= ItemHelper::GetMaxLv(item.g);
    const bool awakes = AwakeningPanel::CanShow(item);
    const int levels = MaxAffordable();
    btUpgrade->SetActive(!isMax);
    // This button does not stand for a fixed five levels: it takes as many as MaxAffordable gives,
    // and hides below two, where the single upgrade is enough.
    btUpgrade5x->SetActive(levels > 1);
    oMaxLv->SetActive(isMax && !awakes);
    btAwaken->SetActive(awakes);
    tAwaken->text =
        Lan::Get("Awaken_Title") + Format("  ★{0}/{1}", item.awakening, Shared::WeaponAwakeningRule::MaxLevel);

    const int64_t gold = CostData::info().GetReward(RewardType::Gold);
    const int scrolls = ItemData::info().GetItemScrollCount(sort);
    scrollIcon->sprite = scrollIcon5x->sprite = AtlasLoader::GetSprite(ItemHelper::GetScrollIcon(sort));
    SetCost(*tUpgradeCost, gold, ItemHelper::GetNeedGold(sortLv));
    SetCost(*tScrollCost, scrolls, ItemHelper::GetScrollNeedCount(sortLv));
    // From slot level 10 with 3 levels to go, the range passed is 10 to 13. It has to cost the
    // same as the levels 10, 11 and 12 that MaxAffordable adds up.
    SetCost(*tUpgrade5xCost, gold, ItemHelper::GetNeedGold(sortLv, sortLv + levels));
    SetCost(*tUpgrade5xScrollCost, scrolls, ItemHelper::GetScrollNeedCount(sortLv, sortLv + levels));
    tUpgrade5xText->text = Format(Lan::Get("Str_Enhancement_Num"), levels);
}

// Pays level by level from a copy of what the player has. With 250 gold, 100 per level and enough
// scrolls, 150 and 50 remain, the third step falls to -50, and the loop breaks before counting it:
// 2. If the slot is already past the grade's highest level, most is negative and the result is 0.
int Popup_ItemInfo::MaxAffordable() const
{
    const ItemSort sort = ItemHelper::GetItemSort(item.t);
    const int from = ItemData::info().GetSortLv(sort), most = ItemHelper::GetMaxLv(item.g) - from;
    int64_t gold = CostData::info().GetReward(RewardType::Gold), scrolls = ItemData::info().GetItemScrollCount(sort);
    int levels = 0;
    for (; levels < most; ++levels) {
        gold -= ItemHelper::GetNeedGold(from + levels);
        scrolls -= ItemHelper::GetScrollNeedCount(from + levels);
        if (gold < 0 || scrolls < 0)
            break;
    }
    return levels;
}

// ---- What the player does

void Popup_ItemInfo::Upgrade(int levels)
{
    // The button for several levels passes 0 when not even one is affordable. max turns that into
    // a check for one level, which fails on the gold or the scrolls that are short, so LevelUp
    // does not start with 0.
    if (ItemData::info().GetSortLv(ItemHelper::GetItemSort(item.t)) >= ItemHelper::GetMaxLv(item.g))
        Toast("Warning_MaxLv");
    else if (CanPayLevels(std::max(levels, 1)))
        Run(LevelUp(levels), Alive);
}

// Gold is checked first, so when both are short the method returns before it looks at the scrolls;
// their shortage is reported only once the gold suffices.
bool Popup_ItemInfo::CanPayLevels(int levels) const
{
    const ItemSort sort = ItemHelper::GetItemSort(item.t);
    const int from = ItemData::info().GetSortLv(sort);
    if (!ShopHelper::CanPay(RewardType::Gold, ItemHelper::GetNeedGold(from, from + levels)))
        return false;
    const bool hasScrolls =
        ItemData::info().GetItemScrollCount(sort) >= ItemHelper::GetScrollNeedCount(from, from + levels);
    if (!hasScrolls)
        ShopHelper::NoCost({.t = RewardType::ItemScroll, .id = static_cast<int>(sort)});
    return hasScrolls;
}

Task<> Popup_ItemInfo::LevelUp(int levels)
{
    const ItemSort sort = ItemHelper::GetItemSort(item.t);
    const ApiCallBack done = co_await Waiting(API::LvUpSort(sort, levels));
    Refresh();
    if (API::TellFailure(done))
        co_return;
    Sound_Manager::Play_Sound("UpgradeSuccess");
    Tween::PunchScale(icon->object, {0.2f, 0.2f}, 0.4f, 4).RealTime();
    if (levels > 1) // single levels would flood the reports
        AnalyticsManager::SendAirbridgeEvent("ItemEnhance", {{"itemType", NameOrNumber(item.t)},
                                                             {"itemGrade", std::string(EnumName(item.g))},
                                                             {"sort", std::string(EnumName(sort))},
                                                             {"level", ItemData::info().GetSortLv(sort)},
                                                             {"enhanceCount", levels},
                                                             {"accountLv", QuestData::info().p}});
}

void Popup_ItemInfo::OnClick_RollBack()
{
    const int lv = ItemData::info().GetSortLv(ItemHelper::GetItemSort(item.t));
    // The fee is fixed when the question is put, so the amount tested after the answer is the one
    // the player has read.
    const int fee = ItemHelper::GetRollBackNeedGold(lv);
    const std::string text = Format(Lan::Get("Str_RollBack_Item"), Format("{0:N0}", ItemHelper::GetNeedGold(1, lv)),
                                    ItemHelper::GetScrollNeedCount(1, lv), Format("{0:N0}", fee));
    Popup_Common::Ask(MainUiHelper::ConvertDigitToColor(text), IfAlive(this, [this, fee] {
                          if (ShopHelper::CanPay(RewardType::Gold, fee))
                              Run(RollBack(), Alive);
                      }));
}

// The request names the slot and not the piece, so the other pieces of this slot are affected as
// well.
Task<> Popup_ItemInfo::RollBack()
{
    co_await Ask::ForRewards(API::RollBackSort(ItemHelper::GetItemSort(item.t)));
    Refresh();
}

void Popup_ItemInfo::OnClick_Equip()
{
    const bool isWorn = LocalSaving::GetEquipped().IsItemEquipped(item.id);
    // -1 stands for no item: for a worn piece this empties the slot.
    LocalSaving::GetEquipped().EquipItem(ItemHelper::GetItemSort(item.t), isWorn ? -1 : item.id);
    HideUI();
    UiGuideQuest::AchieveSilent(Act::EquipItem);
}

void Popup_ItemInfo::OnClick_Lock()
{
    Run(Lock(!ItemData::info().IsLocked(item.id)), Alive);
}

Task<> Popup_ItemInfo::Lock(bool isLocked)
{
    const ApiCallBack done = co_await Waiting(API::LockItem(item.id, isLocked));
    Refresh();
    if (!API::TellFailure(done))
        UiGuideQuest::AchieveSilent(Act::LockItem);
}

void Popup_ItemInfo::OnClick_Sell()
{
    // The first reason that applies is the one named. A piece worn only in another preset is
    // refused too, although SetUi shows it as not worn.
    const char* refusal = item.awakening > 0                                            ? "Awaken_Protected"
                          : ItemData::info().IsLocked(item.id)                          ? "Warning_Lock"
                          : LocalSaving::GetEquipped().IsItemEquippedAnyPreset(item.id) ? "Warning_Sell_Equip"
                                                                                        : nullptr;
    if (refusal)
        return Toast(refusal);
    const Reward gold{.t = RewardType::Gold};
    const Reward scrolls{.t = RewardType::ItemScroll, .id = static_cast<int>(ItemHelper::GetItemSort(item.t))};
    const std::string pay = Format("{0} +{1:N0}\n{2} +{3}", gold.GetName(), ItemHelper::GetSellGold(item.g),
                                   scrolls.GetName(), ItemHelper::GetSellScrolls(item.g));
    Popup_Common::Ask(Format(Lan::Get("Warning_Sell"), pay), IfAlive(this, [this] { Run(Sell(), Alive); }));
}

Task<> Popup_ItemInfo::Sell()
{
    const std::vector<int64_t> ids{item.id};
    const ApiCallBack sold = co_await Waiting(API::SellItem(ids));
    // A sold piece is gone from the save, so this closes the popup; the rewards lie in the local
    // sold and can still be shown afterwards. If the piece is still there after a failure, the
    // popup stays.
    Refresh();
    if (!API::TellFailure(sold))
        ShopHelper::ShowRewardPopup(sold.listRewards);
}

void Popup_ItemInfo::OnClick_Awaken()
{
    // The outcome comes back through Done, which OnCreated has subscribed to.
    awakening->Open(item);
}

void Popup_ItemInfo::OnClick_Reroll_9()
{
    PopUpManager::ShowPopUp<Popup_AbilitySelect>()->SetItem(item.id)->AddCallBack(IfAlive(this, [this] { Refresh(); }));
}

void Popup_ItemInfo::OnClick_Reroll_10()
{
    PopUpManager::ShowPopUp<Popup_AbilityChange>()->SetItem(item.id)->AddCallBack(IfAlive(this, [this] { Refresh(); }));
}
