#include "engine/templates/type.h"
#include "lobby/frame/lobby.h"
#include "lobby/items/awakening_panel.h"
#include "lobby/items/page_inventory.h"
#include "lobby/items/popup_blacksmith.h"
#include "lobby/items/popup_collection_item.h"
#include "lobby/items/popup_item_info.h"
#include "lobby/lobby_types.h"

void RegisterItems()
{
    Types::Add<AwakeningMaterial>("AwakeningMaterial");
    Types::Add<AwakeningPanel>("AwakeningPanel");
    Types::Add<Page_Inventory>("Page_Inventory");
    Types::Add<Popup_Blacksmith>("Popup_Blacksmith");
    Types::Add<Popup_CollectionItem>("Popup_CollectionItem");
    Types::Add<Popup_ItemInfo>("Popup_ItemInfo");
    Types::Add<UiBlackSmithElement>("UiBlackSmithElement");
    Types::Add<UiItemElement>("UiItemElement");
    Types::Add<UiItemEquippedElement>("UiItemEquippedElement");
    Lobby::CheckTickers.Add(Page_Inventory::CheckTicker);
}
