#include "battle/recording/unit_preview.h"

#include "battle/fighters/unit.h"
#include "battle/heroes/hero.h"
#include "battle/session/game_manager.h"
#include "rules/items/item_helper.h"
#include "rules/units/unit_helper.h"

#include <algorithm>

namespace {

ItemType Brought(ItemSort sort)
{
    const std::vector<ItemData::Item>& items = GameManager::outData().l_items;
    const auto item = std::ranges::find(items, sort, [](const auto& one) { return ItemHelper::GetItemSort(one.t); });
    return item == items.end() ? ItemType{} : item->t;
}

} // namespace

void UnitPreview::Describe(TypeBuilder<UnitPreview>& type)
{
    type.Field("tr", &UnitPreview::tr);
}

Unit_On_Preview* UnitPreview::SetUnit(UnitType unitType, int skinID)
{
    const Ref<Object> model = tr->Show(UnitHelper::GetResourceName(unitType, skinID));
    if (!model)
        return nullptr;
    if (Unit* unit = model->Get<Unit>())
        unit->SetPreview();
    if (Hero* hero = model->Get<Hero>()) {
        hero->SetPreview();
        hero->EquipPreview(Brought(ItemSort::MainWeapon), Brought(ItemSort::SubWeapon));
    }
    Remove(model->Get<BattleEntity>());
    return &model->Add<Unit_On_Preview>();
}
