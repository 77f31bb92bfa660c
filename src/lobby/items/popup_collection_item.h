// Popup_CollectionItem: every kind of equipment, and how much of it the player has gathered.
#pragma once

#include "core/popups/ui_popup.h"
#include "core/widgets/long_grid.h"
#include "rules/items/item_types.h"

class Popup_CollectionItem final : public UIPopUp
{
public:
    static void Describe(TypeBuilder<Popup_CollectionItem>& type);

    void OnShown() override;

private:
    std::vector<std::vector<ItemType>> kinds; // by slot
    Ref<LongGrid> items;
};
