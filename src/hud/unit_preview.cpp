/*
 * Shows a unit's model with its skin and equipment, scaled to the space there is. SetUnit
 * remembers unit and skin and passes the items of the current scene to EquipItem, which can be
 * called again alone for other items. The result is null if no model is found, so callers have to
 * check it.
 */
#include "hud/unit_preview.h"

#include "battle/game/game_manager.h"
#include "characters/heroes/hero.h"
#include "core/local/local_saving.h"
#include "core/scenes/scene_manager.h"
#include "engine/call.h"
#include "engine/drawing/sprite.h"
#include "engine/lists.h"
#include "engine/templates/template.h"
#include "rules/items/item_helper.h"
#include "rules/units/unit_helper.h"

#include <algorithm>

const AtStart unitPreview{[] { Types::Add<UnitPreview>(); }};

namespace {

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

// Without an item of this sort the default ItemType goes to the hero.
ItemType FirstOf(const UnitPreview::Items& items, ItemSort sort)
{
    const auto* item = FindEntry(items, sort, [](const auto& one) { return ItemHelper::GetItemSort(one.t); });
    return item ? item->t : ItemType{};
}

} // namespace

void UnitPreview::Describe(TypeBuilder<UnitPreview>& type)
{
    FIELDS(type, tr, room);
    OPERATIONS(type, OnClick_Unit);
}

void UnitPreview::OnClick_Unit()
{
    Call(onClicked);
}

Unit_On_Preview* UnitPreview::SetUnit(UnitType newUnitType, int newSkinID)
{
    unitType = newUnitType;
    skinID = newSkinID;
    return EquipItem(ItemsOfScene());
}

Unit_On_Preview* UnitPreview::EquipItem(const Items& items)
{
    const std::string name = UnitHelper::GetResourceName(unitType, skinID);
    const Ref<Object> model = tr->Show(name);
    if (!model)
        return nullptr;
    if (auto* fighter = model->Get<Walker>())
        fighter->SetPreview();
    if (Hero* hero = model->Get<Hero>())
        hero->EquipPreview(FirstOf(items, ItemSort::MainWeapon), FirstOf(items, ItemSort::SubWeapon),
                           FirstOf(items, ItemSort::Etc));
    // A room without width means no limit, and the model keeps its size.
    if (room.x > 0)
        Fit(*model, name);
    // Comes after SetPreview and EquipPreview, which still need the fighter's components. From
    // here on Unit_On_Preview moves the model.
    Remove(model->Get<BattleEntity>());
    return &model->Add<Unit_On_Preview>();
}

// Measures the template: the model itself may still be tiny, while the screen around it opens.
void UnitPreview::Fit(Object& model, std::string_view name) const
{
    const Object* look = Templates::Find(name)->Find("spr");
    const auto sprites = look ? ShownSprites(*look) : std::vector<const Sprite*>{};
    if (sprites.empty())
        return;
    const Rect bounds = BoundsOf(sprites);
    const Vec2 limit = room / tr->scale;
    // Only shrinks. With a limit of 200 by 150, sprites 400 wide and reaching up to 200 give the
    // smaller of 0.5 and 0.75. Height counts from the model's origin upwards.
    const float size = std::min({1.0f, limit.x / bounds.Size().x, limit.y / bounds.max.y});
    model.SetLocalScale(size);
    // A figure with a long weapon is moved aside, so that the weapon fits, too.
    const float mostLeft = -limit.x / 2 - bounds.min.x * size, mostRight = limit.x / 2 - bounds.max.x * size;
    // At size 0.5 and a limit of 200, sprites from -100 to 300 are moved by -50 and then span -100
    // to 100. The inner max keeps the upper bound from falling below the lower one, which clamp
    // doesn't allow.
    model.SetLocalPosition({std::clamp(0.0f, mostLeft, std::max(mostLeft, mostRight)), 0});
}
