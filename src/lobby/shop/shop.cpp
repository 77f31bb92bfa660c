/*
 * Registers the shop's page, popups and cards as types when the program starts, and hooks the
 * page's ticker check and its handling of purchases into the lobby.
 */
#include "engine/templates/type.h"
#include "lobby/frame/lobby.h"
#include "lobby/shop/box_odds.h"
#include "lobby/shop/currencies.h"
#include "lobby/shop/daily_shop.h"
#include "lobby/shop/draw_boxes.h"
#include "lobby/shop/popup_item_list.h"

const AtStart shop{[] {
    Types::Add<Page_Shop, Popup_BoxHeroUnitPer, Popup_BoxItemPer, Popup_ItemList, UiBoxPurchaseBtn, UiDailyShopElement,
               UiShopAutoPack, UiShopBoxHeroUnit, UiShopBoxItem, UiShopCost_Dia, UiShopCost_Meat, UiShopCost_Ticket,
               UiShopDisplayPackage, UiShopElement, UiShopPack_Hero, UiShopPack_Map, UiShopPack_NewHero,
               UiShopPack_Unit, UiShopPackage_Cube, UiShopPackage_Item, UiShopPackage_Kelmir, UiShopRandomSkin,
               UiShopSub_Box, UiShopSub_DailyShop, UiShopSub_Etc, UiShopSub_Package>();
    Lobby::CheckTickers.Add(Page_Shop::CheckTicker);
    // Hands over the function without calling it: the lobby runs it when it comes to its Purchases
    // step.
    Lobby::AddEntryStep(Lobby::Entry::Purchases, Page_Shop::FinishPurchases);
}};
