/*
 * Shows a fighter's model as a picture in the UI. SetUnit stores the kind and skin and passes the
 * current scene's items to EquipItem, which shows the model, equips it if it is a hero, and puts
 * Unit_On_Preview in place of the fighting component.
 */
#include "battle/recording/unit_preview.h"

#include "battle/fighters/unit.h"
#include "battle/heroes/hero.h"
#include "battle/session/game_manager.h"
#include "core/local/local_saving.h"
#include "core/scenes/scene_manager.h"
#include "rules/items/item_helper.h"
#include "rules/units/unit_helper.h"

#include <algorithm>

namespace {

// In a battle these are the items of its data, in the lobby those equipped in the local save;
// other scenes give an empty list.
UnitPreview::Items ItemsOfScene()
{
    if (SceneManager::Current() == eSceneType::InGame)
        return GameManager::outData().l_items;
    UnitPreview::Items items;
    if (SceneManager::Current() == eSceneType::Lobby)
        for (const ItemData::Item* item : ItemHelper::GetEquippedItems(LocalSaving::GetEquipped()))
            items.push_back(*item);
    return items;
}

// The first item of the sort wins; without one the result is a default ItemType.
ItemType FirstOf(const UnitPreview::Items& items, ItemSort sort)
{
    const auto item = std::ranges::find(items, sort, [](const auto& one) { return ItemHelper::GetItemSort(one.t); });
    return item == items.end() ? ItemType{} : item->t;
}

} // namespace

void UnitPreview::Describe(TypeBuilder<UnitPreview>& type)
{
    FIELDS(type, tr);
    OPERATIONS(type, OnClick_Unit);
}

void UnitPreview::OnClick_Unit()
{
    if (onClicked)
        onClicked();
}

Unit_On_Preview* UnitPreview::SetUnit(UnitType newUnitType, int newSkinID)
{
    unitType = newUnitType;
    skinID = newSkinID;
    return EquipItem(ItemsOfScene());
}

// Relies on the kind and skin stored by SetUnit, which therefore has to come first.
Unit_On_Preview* UnitPreview::EquipItem(const Items& items)
{
    const Ref<Object> model = tr->Show(UnitHelper::GetResourceName(unitType, skinID));
    if (!model)
        return nullptr;
    if (Unit* unit = model->Get<Unit>())
        unit->SetPreview();
    if (Hero* hero = model->Get<Hero>()) {
        hero->SetPreview();
        hero->EquipPreview(FirstOf(items, ItemSort::MainWeapon), FirstOf(items, ItemSort::SubWeapon),
                           FirstOf(items, ItemSort::Etc));
    }
    // The fighter is removed only now, after the preview calls above have done their work on the
    // model.
    Remove(model->Get<BattleEntity>());
    return &model->Add<Unit_On_Preview>();
}
