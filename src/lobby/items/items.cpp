/*
 * Registers the panel, page, popups and widgets for items at the start, and adds the inventory's
 * check for new items to the lobby's tickers.
 */
#include "engine/templates/type.h"
#include "lobby/frame/lobby.h"
#include "lobby/items/awakening_panel.h"
#include "lobby/items/page_inventory.h"
#include "lobby/items/popup_blacksmith.h"
#include "lobby/items/popup_collection_item.h"
#include "lobby/items/popup_item_info.h"

const AtStart items{[] {
    Types::Add<AwakeningMaterial, AwakeningPanel, Page_Inventory, Popup_Blacksmith, Popup_CollectionItem,
               Popup_ItemInfo, UiBlackSmithElement, UiItemElement, UiItemEquippedElement>();
    Lobby::CheckTickers.Add(Page_Inventory::CheckTicker);
}};
