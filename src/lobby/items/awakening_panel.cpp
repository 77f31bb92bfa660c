#include "lobby/items/awakening_panel.h"

#include "core/assets/atlas_loader.h"
#include "core/local/local_saving.h"
#include "core/popups/popup_common.h"
#include "core/popups/popup_manager.h"
#include "core/popups/toast_manager.h"
#include "core/sound/sound_manager.h"
#include "engine/templates/type_builder.h"
#include "lobby/items/ui_item.h"
#include "rules/items/item_helper.h"
#include "rules/shared/weapon_awakening.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"
#include "session/api/growth_actions.h"

#include <algorithm>

using Rule = Shared::WeaponAwakeningRule;

namespace {

int Scrolls()
{
    const ItemData::ItemScroll* held = ItemData::info().GetItemScroll(ItemSort::MainWeapon);
    return held ? held->c : 0;
}

std::vector<ItemData::Item> MaterialsFor(const ItemData::Item& weapon)
{
    std::vector<ItemData::Item> materials;
    for (const ItemData::Item& item : ItemData::info().l_items2)
        if (item.id != weapon.id && item.t == weapon.t && item.g == weapon.g && item.awakening == 0 &&
            !LocalSaving::GetBrandNew().IsItemLock(item.id) &&
            !LocalSaving::GetEquipped().IsItemEquippedAnyPreset(item.id))
            materials.push_back(item);
    std::ranges::sort(materials, {}, &ItemData::Item::id);
    return materials;
}

} // namespace

void AwakeningPanel::Describe(TypeBuilder<AwakeningPanel>& type)
{
    FIELDS(type, items, icon, grade, tStars, tAttack, tMaterials, tScrolls, oChoice, oMax, oEmpty, btAwaken);
    OPERATIONS(type, Close, OnClick_Confirm, OnClick_Rules);
}

bool AwakeningPanel::CanShow(const ItemData::Item& item)
{
    return Rule::IsEligible(static_cast<int>(item.g), static_cast<int>(ItemHelper::GetItemSort(item.t))) &&
           ItemData::info().GetSortLv(ItemSort::MainWeapon) >= ItemHelper::GetMaxLv(item.g);
}

void AwakeningPanel::Open(const ItemData::Item& newWeapon)
{
    weapon = newWeapon;
    chosen.clear();
    materials = MaterialsFor(weapon);
    object->SetActive(true);
    icon->sprite = AtlasLoader::GetSprite(ItemHelper::GetIcon(weapon.t));
    grade->sprite = AtlasLoader::GetSprite(ItemHelper::GetGradeIcon(weapon.g));
    const int level = weapon.awakening;
    tStars->text.clear();
    for (int i = 0; i < Rule::MaxLevel; ++i)
        tStars->text += i < level ? "★" : "☆";
    const int lv = std::min(ItemData::info().GetSortLv(ItemSort::MainWeapon), ItemHelper::GetMaxLv(weapon.g));
    const float now = ItemHelper::GetMainWeaponAtk(weapon.t, weapon.g, lv, level);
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
    btAwaken->SetActive(Scrolls() >= cost && chosen.size() == needed);
    oEmpty->SetActive(materials.empty());
    items->Show({{"", materials.size()}}, [this](Object& cell, size_t, size_t index) {
        UiItemElement& shown = *cell.Get<UiItemElement>();
        const ItemData::Item& material = materials[index];
        shown.SetData(material);
        shown.SetSelect(std::ranges::find(chosen, material.id) != chosen.end());
        shown.SetCallBack([this](const ItemData::Item& tapped) { Toggle(tapped.id); });
    });
}

// One too many takes the place of the first.
void AwakeningPanel::Toggle(int64_t itemId)
{
    if (isBusy)
        return;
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
    for (int level = weapon.awakening; level <= std::min(weapon.awakening + 1, Rule::MaxLevel); ++level)
        if (const std::string effect = ItemHelper::GetExplain(weapon.t, weapon.g, level); !effect.empty())
            lines.push_back(Format("★{0}\n", level) + effect);
    if (auto* info = PopUpManager::ShowPopUp<Popup_Info>())
        info->SetUi(Lan::Get("Awaken_Title"), "", lines);
}

void AwakeningPanel::OnClick_Confirm()
{
    auto* dialog = isBusy ? nullptr : PopUpManager::ShowPopUp<Popup_Common>();
    if (dialog)
        dialog
            ->SetText(Format(Lan::Get("Awaken_Confirm"), chosen.size(),
                             Format("{0:N0}", Rule::ScrollCost(weapon.awakening)), weapon.awakening + 1))
            ->SetCallBack_Common([this] { Run(Awaken(), Alive); });
}

Task<> AwakeningPanel::Awaken()
{
    if (std::exchange(isBusy, true))
        co_return;
    ApiCallBack done;
    {
        const NetworkWait wait;
        done = co_await API::AwakenWeapon(weapon.id, weapon.awakening, chosen);
        if (!done.success)
            co_await API::RefreshOrvaneUserData();
    }
    isBusy = false;
    if (done.success)
        Sound_Manager::Play_Sound("UpgradeSuccess");
    ToastManager::SetText(Lan::Get(done.success ? "Awaken_Success" : "Awaken_Error"));
    Done.Raise(done.success);
}
