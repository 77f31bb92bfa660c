// The faces of owned equipment: a cell of the inventory, and a slot of the preset.
#pragma once

#include "core/widgets/ui_parts.h"
#include "engine/call.h"
#include "rules/save/item_data.h"

// Holds its own copy of the item, so a press and GetItem give the state of the last SetData, which
// may be older than the save.
class UiItemElement final : public Component
{
public:
    using Clicked = std::function<void(const ItemData::Item&)>;

    static void Describe(TypeBuilder<UiItemElement>& type);

    void SetData(const ItemData::Item& newItem);
    void SetSelect(bool select) { oSelect->SetActive(select); }
    void SetCallBack(Clicked action) { onClicked = std::move(action); }
    const ItemData::Item& GetItem() const { return item; }
    // Reads the mark as last drawn and not the save, so SetData has to run before the answer means
    // anything.
    bool IsTicker() const { return oNew->ActiveSelf(); }

    void OnClick_Element();

private:
    ItemData::Item item;
    Clicked onClicked;
    Ref<Label> tLv;
    Ref<Image> icon, grade;
    Ref<Object> oLv, oEquip, oNew, oLock, oSelect;
};

// Unlike a cell it keeps no item: its callback takes no argument, and the owner has to know what
// the slot holds.
class UiItemEquippedElement final : public Component
{
public:
    static void Describe(TypeBuilder<UiItemEquippedElement>& type);

    ItemSort Sort() const { return itemSort; }
    void SetData(const ItemData::Item* newItem); // null: the slot is free
    void SetScrolls(int count);                  // for upgrades of this slot
    void SetCallBack(std::function<void()> action) { onClicked = std::move(action); }

    void OnClick_Element() { Call(onClicked); }

private:
    // Filled through the registered field "sort"; no method here changes it.
    ItemSort itemSort{};
    std::function<void()> onClicked;
    Ref<Label> tLv, tScrolls;
    Ref<Image> icon, grade, scroll;
    Ref<Object> filled, free;
};
