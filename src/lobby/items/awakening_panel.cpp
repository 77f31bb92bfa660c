/*
 * Raises the awakening level of a main weapon by using up equal weapons and scrolls. Open copies
 * the weapon and collects what could be used up, Toggle keeps the choice, and OnClick_Confirm
 * checks it and asks before Awaken calls the service. While the call runs, isBusy blocks changes
 * to the choice and closing. Afterwards the save decides whether it worked, and Done tells the
 * listeners.
 */
#include "lobby/items/awakening_panel.h"

#include "core/assets/atlas_loader.h"
#include "core/local/local_saving.h"
#include "core/popups/popup_common.h"
#include "core/popups/popup_manager.h"
#include "core/popups/toast_manager.h"
#include "core/shop/shop_helper.h"
#include "core/sound/sound_manager.h"
#include "engine/lists.h"
#include "engine/templates/type_builder.h"
#include "rules/items/item_helper.h"
#include "rules/main_ui_helper.h"
#include "rules/shared/weapon_awakening.h"
#include "rules/stats/stat_helper.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"
#include "session/api/growth_actions.h"

#include <algorithm>

const AtStart awakeningPanel{[] { Types::Add<AwakeningMaterial, AwakeningPanel>(); }};

using Rule = Shared::WeaponAwakeningRule;

namespace {

constexpr Color kReady{0.35f, 0.8f, 0.3f}, kNotYet{0.44f, 0.38f, 0.6f}; // of the button

int Scrolls()
{
    return ItemData::info().GetItemScrollCount(ItemSort::MainWeapon);
}

// Equal means the same type and grade. The weapon itself, awakened or locked ones and those worn
// in any preset are left out. The result holds copies, so it doesn't point into the save.
std::vector<ItemData::Item> MaterialsFor(const ItemData::Item& weapon)
{
    std::vector<ItemData::Item> materials;
    for (const ItemData::Item& item : ItemData::info().l_items2)
        if (item.id != weapon.id && item.t == weapon.t && item.g == weapon.g && item.awakening == 0 &&
            !ItemData::info().IsLocked(item.id) && !LocalSaving::GetEquipped().IsItemEquippedAnyPreset(item.id))
            materials.push_back(item);
    // Sorting by id keeps the order independent of how the save lists its items.
    std::ranges::sort(materials, {}, &ItemData::Item::id);
    return materials;
}

} // namespace

// ---- A material

void AwakeningMaterial::Describe(TypeBuilder<AwakeningMaterial>& type)
{
    FIELDS(type, item);
    OPERATIONS(type, OnClick_Details);
}

void AwakeningMaterial::SetUi(const ItemData::Item& material, bool isChosen, UiItemElement::Clicked clicked)
{
    item->SetData(material);
    item->SetSelect(isChosen);
    item->SetCallBack(std::move(clicked));
}

void AwakeningMaterial::OnClick_Details()
{
    const ItemData::Item& material = item->GetItem();
    // The name comes first, then one line for each extra ability, so the player sees what would be
    // lost.
    std::string text = ItemHelper::GetName(material.t, material.g);
    for (const Stat& ability : material.GetExtraAbilities())
        text += "\n" + MainUiHelper::ConvertDigitToColor(StatHelper::GetStatExplain(ability));
    Popup_Common::Tell(text);
}

// ---- The panel

void AwakeningPanel::Describe(TypeBuilder<AwakeningPanel>& type)
{
    FIELDS(type, items, icon, grade, tStars, tAttack, tMaterials, tScrolls, oChoice, oMax, oEmpty, btAwaken);
    OPERATIONS(type, Close, OnClick_Confirm, OnClick_Rules);
}

bool AwakeningPanel::CanShow(const ItemData::Item& item)
{
    // The level belongs to the main weapon slot, not to the single weapon, and must have reached
    // the limit of this weapon's grade.
    return Rule::IsEligible(static_cast<int>(item.g), static_cast<int>(ItemHelper::GetItemSort(item.t))) &&
           ItemData::info().GetSortLv(ItemSort::MainWeapon) >= ItemHelper::GetMaxLv(item.g);
}

void AwakeningPanel::Open(const ItemData::Item& newWeapon)
{
    // This copy keeps the level from before the awakening, which Awaken compares with the save
    // afterwards.
    weapon = newWeapon;
    // Ids chosen for an earlier weapon mustn't count for this one.
    chosen.clear();
    materials = MaterialsFor(weapon);
    object->SetActive(true);
    icon->sprite = AtlasLoader::GetSprite(ItemHelper::GetIcon(weapon.t));
    grade->sprite = AtlasLoader::GetSprite(ItemHelper::GetGradeIcon(weapon.g));
    const int level = weapon.awakening;
    tStars->text.clear();
    for (int i = 0; i < Rule::MaxLevel; ++i)
        tStars->text += i < level ? "★" : "☆";
    // The slot's level can exceed what the grade allows: with a slot at 120 and a limit of 100,
    // the attack is worked out for 100.
    const int lv = std::min(ItemData::info().GetSortLv(ItemSort::MainWeapon), ItemHelper::GetMaxLv(weapon.g));
    const float now = ItemHelper::GetMainWeaponAtk(weapon.t, weapon.g, lv, level);
    // At the highest level there is no next attack to show, and the choice of materials gives way
    // to the notice for the maximum.
    const bool advances = Rule::CanAdvance(level);
    tAttack->text = advances ? Format(Lan::Get("Awaken_Attack"), now,
                                      ItemHelper::GetMainWeaponAtk(weapon.t, weapon.g, lv, level + 1))
                             : Format(Lan::Get("Str_Atk_Value"), now);
    oChoice->SetActive(advances);
    oMax->SetActive(!advances);
    if (advances)
        ShowMaterials();
}

void AwakeningPanel::Close()
{
    // Stays open during the call, so that the choice and the result belong to the same weapon.
    if (!isBusy)
        object->SetActive(false);
}

void AwakeningPanel::ShowMaterials()
{
    const auto needed = static_cast<size_t>(Rule::MaterialCount(weapon.awakening));
    const int cost = Rule::ScrollCost(weapon.awakening);
    tMaterials->text = Format(Lan::Get("Awaken_MaterialCount"), chosen.size(), needed);
    tScrolls->text = Format(Lan::Get("Awaken_ScrollCount"), Format("{0:N0}", Scrolls()), Format("{0:N0}", cost));
    tScrolls->color = Scrolls() < cost ? Color{1, 0.45f, 0.32f, 1} : Color{1, 1, 1, 1};
    // Only the colour tells that something is missing; the button still takes taps, and
    // OnClick_Confirm then says what is lacking.
    btAwaken->color = Scrolls() >= cost && chosen.size() == needed ? kReady : kNotYet;
    oEmpty->SetActive(materials.empty());
    // The callback reads `materials` by index when it is called, so the list may change only
    // together with a new Show.
    items->Show({{"", materials.size()}}, [this](Object& cell, size_t, size_t index) {
        const ItemData::Item& material = materials[index];
        cell.Get<AwakeningMaterial>()->SetUi(material, Contains(chosen, material.id),
                                             [this](const ItemData::Item& tapped) { Toggle(tapped.id); });
    });
}

// Chooses a weapon or gives it back. One more than needed takes the place of the first.
void AwakeningPanel::Toggle(int64_t itemId)
{
    if (isBusy)
        return;
    // erase returns how many ids it removed; 0 means that the weapon wasn't chosen yet. With two
    // needed and 7, 9 chosen, a tap on 12 leaves 9, 12, while a tap on 9 leaves just 7.
    if (std::erase(chosen, itemId) == 0) {
        if (chosen.size() == static_cast<size_t>(Rule::MaterialCount(weapon.awakening)))
            chosen.erase(chosen.begin());
        chosen.push_back(itemId);
    }
    ShowMaterials();
}

void AwakeningPanel::OnClick_Rules()
{
    std::vector<std::string> lines{Lan::Get("Awaken_Rule")};
    // Explains the present level and the next one, or the present one alone at the maximum. Levels
    // without a text are skipped.
    for (int level = weapon.awakening; level <= std::min(weapon.awakening + 1, Rule::MaxLevel); ++level)
        if (const std::string effect = ItemHelper::GetExplain(weapon.t, weapon.g, level); !effect.empty())
            lines.push_back(Format("★{0}\n", level) + effect);
    Popup_Info::Tell("Awaken_Title", lines);
}

void AwakeningPanel::OnClick_Confirm()
{
    if (isBusy)
        return;
    // Missing weapons are reported before missing scrolls, and the question comes only when both
    // suffice.
    if (chosen.size() != static_cast<size_t>(Rule::MaterialCount(weapon.awakening)))
        ToastManager::SetText(Lan::Get("Awaken_Choose") + "\n" + tMaterials->text);
    else if (Scrolls() < Rule::ScrollCost(weapon.awakening))
        ShopHelper::NoCost({.t = RewardType::ItemScroll, .id = static_cast<int>(ItemSort::MainWeapon)});
    else
        Popup_Common::Ask(Format(Lan::Get("Awaken_Confirm"), chosen.size(),
                                 Format("{0:N0}", Rule::ScrollCost(weapon.awakening)), weapon.awakening + 1),
                          IfAlive(this, [this] { Run(Awaken(), Alive); }));
}

Task<> AwakeningPanel::Awaken()
{
    // Tests and sets the flag in one step, so a second confirmation returns without another call.
    if (std::exchange(isBusy, true))
        co_return;
    {
        // The block ends the waiting before the sound and the message of the result.
        const NetworkWait wait;
        const ApiCallBack done = co_await API::AwakenWeapon(weapon.id, weapon.awakening, chosen);
        // A failed call leaves open whether the service did the work, so the user data is loaded
        // again before the result is judged.
        if (!done.success)
            co_await API::RefreshOrvaneUserData();
    }
    // Must be reset before Done is raised, because Close does nothing while the panel is busy and
    // a listener may want to close it.
    isBusy = false;
    // Looked up by id after the waiting, since the save may have been replaced. Going from level 1
    // to 2 counts as success; a weapon that is gone counts as failure.
    const ItemData::Item* now = ItemData::info().GetItem(weapon.id);
    const bool isAwake = now && now->awakening > weapon.awakening; // the save tells it even when the answer was lost
    if (isAwake)
        Sound_Manager::Play_Sound("UpgradeSuccess");
    Toast(isAwake ? "Awaken_Success" : "Awaken_Error");
    Done.Raise(isAwake);
}
