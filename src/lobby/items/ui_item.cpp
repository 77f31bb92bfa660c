/*
 * Draws owned equipment in two forms, an inventory cell and a slot of the preset. Both get their
 * item from outside through SetData and add what the save knows, such as the lock for a cell or
 * the level for a slot. A press is passed on to the callback that the owner has set.
 */
#include "lobby/items/ui_item.h"

#include "core/assets/atlas_loader.h"
#include "core/local/local_saving.h"
#include "engine/call.h"
#include "engine/templates/type_builder.h"
#include "rules/items/item_helper.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"

const AtStart uiItem{[] { Types::Add<UiItemElement, UiItemEquippedElement>(); }};

// ---- A cell

void UiItemElement::Describe(TypeBuilder<UiItemElement>& type)
{
    FIELDS(type, tLv, icon, grade, oLv, oEquip, oNew, oLock, oSelect);
    OPERATIONS(type, OnClick_Element);
}

// The label shows awakening stars and not a level. The selection mark is left as it was, so a cell
// that gets another item needs its own SetSelect.
void UiItemElement::SetData(const ItemData::Item& newItem)
{
    item = newItem;
    oLv->SetActive(item.awakening > 0);
    tLv->text = item.awakening > 0 ? Format("★{0}", item.awakening) : "";
    icon->sprite = AtlasLoader::GetSprite(ItemHelper::GetIcon(item.t));
    grade->sprite = AtlasLoader::GetSprite(ItemHelper::GetGradeIcon(item.g));
    oEquip->SetActive(LocalSaving::GetEquipped().IsItemEquipped(item.id));
    oNew->SetActive(LocalSaving::GetBrandNew().IsItemNew(item.id));
    oLock->SetActive(ItemData::info().IsLocked(item.id));
}

void UiItemElement::OnClick_Element()
{
    const Clicked action = onClicked; // copies, as the action may fill this cell anew
    const ItemData::Item clicked = item;
    Call(action, clicked);
}

// ---- A slot

void UiItemEquippedElement::Describe(TypeBuilder<UiItemEquippedElement>& type)
{
    type.Field("sort", &UiItemEquippedElement::itemSort);
    FIELDS(type, tLv, tScrolls, icon, grade, scroll, filled, free);
    OPERATIONS(type, OnClick_Element);
}

void UiItemEquippedElement::SetData(const ItemData::Item* newItem)
{
    filled->SetActive(newItem);
    free->SetActive(!newItem);
    if (!newItem)
        return;
    // The level belongs to the slot, so a slot at 60 holding a piece whose grade ends at 40 shows
    // 40.
    const int level = std::min(ItemData::info().GetSortLv(itemSort), ItemHelper::GetMaxLv(newItem->g));
    tLv->text = Format(Lan::Get("Str_Lv"), level);
    icon->sprite = AtlasLoader::GetSprite(ItemHelper::GetIcon(newItem->t));
    grade->sprite = AtlasLoader::GetSprite(ItemHelper::GetGradeIcon(newItem->g));
}

// Needs no item: the scroll's picture depends on the slot alone, so this can be called for a free
// slot too.
void UiItemEquippedElement::SetScrolls(int count)
{
    scroll->sprite = AtlasLoader::GetSprite(ItemHelper::GetScrollIcon(itemSort));
    tScrolls->text = Format("{0:N0}", count);
}
