/*
 * Shows one part and lets the player enhance, level, wear, lock, sell or reroll it. The popup
 * works on a copy of the part: SetUi fills the view from it, and Refresh fetches it again by its
 * id. Actions on the server share one path: the click checks what can be checked here, a task
 * waits for the answer, Refresh redraws or closes, and then a failure is told or a success shown.
 * Wearing goes through the local save instead and closes the popup. Rerolls have popups of their
 * own, which call Refresh back.
 */
#include "lobby/kelmir/popup_info_kelmir.h"

#include "core/analytics/analytics_manager.h"
#include "core/assets/atlas_loader.h"
#include "core/local/local_saving.h"
#include "core/popups/popup_common.h"
#include "core/popups/popup_manager.h"
#include "core/popups/toast_manager.h"
#include "core/shop/popup_acquired_item.h"
#include "core/shop/popup_reward_buy.h"
#include "core/shop/prices.h"
#include "core/shop/shop_helper.h"
#include "core/sound/sound_manager.h"
#include "engine/templates/type_builder.h"
#include "engine/time/tween.h"
#include "lobby/frame/page_manager.h"
#include "lobby/growth/rerolls.h"
#include "rules/kelmir/kelmir_helper.h"
#include "rules/main_ui_helper.h"
#include "rules/save/server_data.h"
#include "rules/stats/stat_helper.h"
#include "rules/text/lan.h"
#include "session/api/growth_actions.h"

#include <cmath>

const AtStart popupInfoKelmir{[] { Types::Add<Popup_InfoKelmir>(); }};

namespace {

constexpr int kAsksFrom = 5;  // levels; fewer are raised one by one
constexpr int kShopGoods = 4; // the shop's tab with growth stones
constexpr float kLvSize = 70; // of "Lv." beside its number, in percent

// 12.3456 is shown as 12.35; the part keeps its exact value.
std::string Explain(StatType stat, float value)
{
    value = std::round(value * 100) / 100; // hides rounding errors
    return MainUiHelper::ConvertDigitToColor(StatHelper::GetStatExplain(stat, {&value, 1}, {}));
}

int64_t Owned(RewardType type)
{
    return CostData::info().GetReward(type);
}

} // namespace

void Popup_InfoKelmir::Describe(TypeBuilder<Popup_InfoKelmir>& type)
{
    FIELDS(type, icon, grade, tName, tLv, tGrade, tMainOption, tSubOption, tUpgradeCost, tUpgradeLeftCount,
           tAccountLvUpCost);
    FIELDS(type, oEquip, btn_Equip, btn_UnEquip, oUpgradeLock, oBtnAccountLvUp, oLevelLock, oReroll_9, oReroll_10,
           oLvUpEf, oLock, listAbilities);
    OPERATIONS(type, OnClick_Equip, OnClick_Lock, OnClick_Sell, OnClick_Upgrade, OnClick_LvAccountUp, OnClick_Reroll_9,
               OnClick_Reroll_10);
}

void Popup_InfoKelmir::ShowExample()
{
    KelmirData::Kelmir example;
    example.t = static_cast<KelmirType>(113);
    example.g = KelmirGrade::Legendary;
    example.l = 3;
    example.Check(42);
    SetUi(example);
}

KelmirSort Popup_InfoKelmir::Sort() const
{
    return KelmirHelper::GetSort(kelmir.t);
}

// Looked up by id each time, because an answer may have changed the save since the copy was made.
void Popup_InfoKelmir::Refresh()
{
    if (const KelmirData::Kelmir* now = KelmirData::info().GetKelmir(kelmir.id))
        SetUi(*now);
    else
        HideUI(); // the part was sold, perhaps on another device
}

// ---- What is shown

void Popup_InfoKelmir::SetUi(const KelmirData::Kelmir& part)
{
    // Compared before the copy is replaced: the effect of one part must not play on over another,
    // while a redraw of the same part lets it run.
    if (part.id != kelmir.id)
        oLvUpEf->SetActive(false);
    kelmir = part;
    // Two levels are shown: the enhancement behind the name, as in "(+3)", and the part's own
    // level a_l in tLv.
    const int lv = KelmirHelper::GetCappedLevel(kelmir);
    const std::string name = KelmirHelper::GetName(kelmir.t);
    tName->text = lv > 0 ? Format("{0}(+{1})", name, lv) : name;
    tLv->text = MainUiHelper::GetLvString(kelmir.a_l, kLvSize);
    tGrade->text = KelmirHelper::GetGradeName(kelmir.g);
    icon->sprite = AtlasLoader::GetSprite(KelmirHelper::GetIcon(kelmir.t));
    grade->sprite = AtlasLoader::GetSprite(KelmirHelper::GetGradeIcon(kelmir.g));
    const bool hasMainStat = kelmir.GetMainStatValue() > 0; // pipes have none, and so no use for a level
    tLv->object->SetActive(hasMainStat);
    tMainOption->object->SetActive(hasMainStat);
    oBtnAccountLvUp->SetActive(hasMainStat);
    tMainOption->text = Explain(kelmir.m, kelmir.GetMainStatValue());
    tSubOption->text = KelmirHelper::GetExplain(kelmir.t, kelmir.r);
    if (KelmirHelper::IsNotDuplicate(kelmir.t))
        tSubOption->text += "\n<color=#FF6A6A>" + Lan::Get("Str_NotDuplicate") + "</color>";

    const bool isWorn = LocalSaving::GetEquipped().IsKelmirEquipped(Sort(), kelmir.id);
    oEquip->SetActive(isWorn);
    btn_UnEquip->SetActive(isWorn);
    btn_Equip->SetActive(!isWorn);
    oLock->Set(KelmirData::info().IsLocked(kelmir.id));
    ShowAbilities();
    ShowCosts();
}

void Popup_InfoKelmir::ShowAbilities()
{
    const auto abilities = KelmirHelper::GetCappedExtraAbilities(kelmir);
    // Goes by the rows, not the abilities: a row without an ability shows the hint instead. Levels
    // are stored from 0, so a stored 2 reads as 3.
    for (size_t i = 0; i < listAbilities.size(); ++i) {
        const bool isOpen = i < abilities.size();
        listAbilities[i]->SetText(isOpen ? Explain(abilities[i].m, abilities[i].GetValue())
                                         : Lan::Get("Str_AbilityAtGrowth"));
        listAbilities[i]->SetText2(isOpen ? std::to_string(abilities[i].l + 1) : "");
    }
    oReroll_9->SetActive(!abilities.empty()); // without abilities a cube would be wasted
    oReroll_10->SetActive(!abilities.empty());
}

void Popup_InfoKelmir::ShowCosts()
{
    // With a cap of 5 and level 3, two steps are left. The cost is that of the step from lv to the
    // next. It is asked for at the cap too, so the helper has to accept that level.
    const int lv = KelmirHelper::GetCappedLevel(kelmir), cap = KelmirHelper::GetEnhanceCountByGrade(kelmir.g);
    oUpgradeLock->SetActive(lv >= cap);
    tUpgradeLeftCount->text = Format(Lan::Get("Str_AbleToLv"), cap - lv);
    const int cost = KelmirHelper::GetEnhanceCostByGrade(Sort(), lv);
    tUpgradeCost->text = MainUiHelper::FormatNumberWithCommas(cost);
    tUpgradeCost->color = UiPrice::ColorOf(RewardType::Gold, cost);
    oLevelLock->SetActive(LevelsLeft() < 1);
    const int64_t stones = Owned(RewardType::Kelmir_LvUp);
    // One stone raises one level, so seven stones read "7/1".
    tAccountLvUpCost->text = Format("{0}/1", stones);
    tAccountLvUpCost->color = UiPrice::ColorOf(stones, 1);
}

void Popup_InfoKelmir::Celebrate()
{
    Sound_Manager::Play_Sound("UpgradeSuccess");
    Tween::PunchScale(icon->object, {0.2f, 0.2f}, 0.4f, 4).RealTime();
}

// ---- Enhancement

void Popup_InfoKelmir::OnClick_Upgrade()
{
    // The cap is checked before the gold, so a finished part is reported as such even when the
    // player is short of gold. The gold is checked here but not taken.
    const int lv = KelmirHelper::GetCappedLevel(kelmir);
    if (lv >= KelmirHelper::GetEnhanceCountByGrade(kelmir.g))
        Toast("Warning_MaxLv");
    else if (ShopHelper::CanPay(RewardType::Gold, KelmirHelper::GetEnhanceCostByGrade(Sort(), lv)))
        Run(Upgrade(), Alive);
}

Task<> Popup_InfoKelmir::Upgrade()
{
    // Refresh overwrites kelmir, and the event is to carry the level from before: raising 3 to 4
    // reports 3.
    const KelmirData::Kelmir before = kelmir;
    const ApiCallBack done = co_await Waiting(API::LvUpKelmir(before.id));
    // Comes before the check for failure, as in the other tasks here, so the view follows the save
    // after a refused request too.
    Refresh();
    if (API::TellFailure(done))
        co_return;
    AnalyticsManager::SendAirbridgeEvent("KelmirEnhance", {{"kelmirType", NameOrNumber(before.t)},
                                                           {"grade", std::string(EnumName(before.g))},
                                                           {"level", before.l},
                                                           {"accountLv", QuestData::info().p}});
    Celebrate();
}

// ---- Its own level

int Popup_InfoKelmir::LevelsLeft() const
{
    // A part may not pass the account's level: account 20 and part 17 leave 3. Below 1 means that
    // there is no room.
    return HeroData::info().GetAccountLv() - kelmir.a_l;
}

void Popup_InfoKelmir::OnClick_LvAccountUp()
{
    const int64_t stones = Owned(RewardType::Kelmir_LvUp);
    // Asked before the stones, so that nobody is sent to the shop for stones that this part could
    // not use.
    if (LevelsLeft() < 1) {
        Toast("Str_Kelmir_LevelLimit");
        return;
    }
    if (!ShopHelper::CanPay(RewardType::Kelmir_LvUp, 1)) {
        // Without a stone the popup makes way for the shop.
        HideUI();
        PageManager::GoTo(PageType::Shop, kShopGoods);
        return;
    }
    // Twelve stones and seven levels left give 7. The smaller one is taken in 64 bits, so a huge
    // stock is not cut off before the comparison.
    const int most = static_cast<int>(std::min<int64_t>(stones, LevelsLeft()));
    // Below kAsksFrom a tap raises one level at once, even if four are possible; from there on a
    // popup asks how many.
    if (most < kAsksFrom) {
        Run(LvAccountUp(1), Alive);
        return;
    }
    const Reward stone{.t = RewardType::Kelmir_LvUp, .c = 1};
    // The first SetUi gives the looks of the stone, the second the limit and what to do with the
    // chosen number. IfAlive guards the callback, as this popup may be gone by then.
    PopUpManager::ShowPopUp<Popup_RewardBuy>()
        ->SetUi(stone.GetName(), stone.GetExplain(), AtlasLoader::GetSprite(stone.GetIcon()))
        ->SetUi(most, 1, 1, stone.t, IfAlive(this, [this](int up) { Run(LvAccountUp(up), Alive); }));
}

Task<> Popup_InfoKelmir::LvAccountUp(int up)
{
    // The id is read before the wait, so the request is for the part shown at that moment.
    const ApiCallBack done = co_await Waiting(API::LvAccountUpKelmir(kelmir.id, up));
    Refresh();
    if (API::TellFailure(done))
        co_return;
    Celebrate();
    oLvUpEf->SetActive(false); // from the start again
    oLvUpEf->SetActive(true);
}

// ---- Places, locks, farewell

bool Popup_InfoKelmir::HasFreePlace(KelmirSort sort)
{
    // The number of places grows out of the account's level and the sort, so it is asked for anew
    // and not stored.
    return LocalSaving::GetEquipped().GetEquippedCount(sort) <
           KelmirHelper::GetEquipAbleCount(sort, HeroData::info().GetAccountLv());
}

void Popup_InfoKelmir::OnClick_Equip()
{
    UserEquipped& equipped = LocalSaving::GetEquipped();
    const KelmirSort sort = Sort();
    // Both buttons can share this handler: a worn part is taken off, which needs no free place and
    // is therefore checked first. When all places are full the popup stays open, so the player
    // still sees the part.
    if (equipped.IsKelmirEquipped(sort, kelmir.id))
        equipped.UnEquipKelmir(sort, kelmir.id);
    else if (!HasFreePlace(sort)) {
        Toast("Warning_MaxEquip");
        return;
    } else
        equipped.EquipKelmir(sort, kelmir.id);
    HideUI();
}

void Popup_InfoKelmir::OnClick_Lock()
{
    // Sends the wanted state, not a request to switch, so sending it twice would ask for the same
    // thing.
    Run(Lock(!KelmirData::info().IsLocked(kelmir.id)), Alive);
}

Task<> Popup_InfoKelmir::Lock(bool isLocked)
{
    const ApiCallBack done = co_await Waiting(API::LockKelmir(kelmir.id, isLocked));
    Refresh();
    // The result is not needed, since nothing follows: a failure is told, and a success already
    // shows in the lock.
    API::TellFailure(done);
}

void Popup_InfoKelmir::OnClick_Sell()
{
    // The first reason that holds is told, so a part both locked and worn reports the lock. Being
    // worn in any preset counts, not just in the one on view. With two parts one may go; the last
    // one stays.
    const char* refusal = KelmirData::info().IsLocked(kelmir.id)                            ? "Warning_Lock"
                          : LocalSaving::GetEquipped().IsKelmirEquippedAnyPreset(kelmir.id) ? "Warning_Sell_Equip"
                          : KelmirData::info().l_h3.size() < 2                              ? "Warning_LastKelmir"
                                                                                            : nullptr;
    if (refusal)
        return Toast(refusal);
    // The price depends on the grade alone: levels and enhancement add nothing to it.
    const std::string pay =
        Format("{0} +{1:N0}", Reward{.t = RewardType::Gold}.GetName(), KelmirHelper::GetSellPrice(kelmir.g));
    Popup_Common::Ask(Format(Lan::Get("Warning_Sell"), pay) + "\n" + Lan::Get("Warning_SellSpent"),
                      IfAlive(this, [this] { Run(Sell(), Alive); }));
}

Task<> Popup_InfoKelmir::Sell()
{
    // A named list, so that it lives on in the task while the request is under way.
    const std::vector<int64_t> ids{kelmir.id};
    const ApiCallBack sold = co_await Waiting(API::SellKelmir(ids));
    // After a sale the part is no longer found, so this closes the popup before the rewards are
    // shown.
    Refresh();
    if (!API::TellFailure(sold))
        ShopHelper::ShowRewardPopup(std::move(sold.listRewards));
}

// ---- New abilities

void Popup_InfoKelmir::OnClick_Reroll_9()
{
    // If an offer for this part is still waiting, the popup opens without asking for a cube. The
    // order matters: CanPay is not even called then, so a player without cubes can still reach the
    // offer.
    if (!Popup_AbilitySelect::FindKelmirOffer(kelmir.id) && !ShopHelper::CanPay(RewardType::KelmirCubeSelect, 1))
        return;
    // The popup changes the part in the save but not the copy here, hence the callback.
    PopUpManager::ShowPopUp<Popup_AbilitySelect>()->SetKelmir(kelmir.id)->AddCallBack(
        IfAlive(this, [this] { Refresh(); }));
}

void Popup_InfoKelmir::OnClick_Reroll_10()
{
    // No waiting offer is looked for here, so without a cube the popup does not open.
    if (!ShopHelper::CanPay(RewardType::KelmirCubeRandom, 1))
        return;
    PopUpManager::ShowPopUp<Popup_AbilityChange>()->SetKelmir(kelmir.id)->AddCallBack(
        IfAlive(this, [this] { Refresh(); }));
}
