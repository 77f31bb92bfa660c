#include "engine/templates/type.h"
#include "lobby/frame/lobby.h"
#include "lobby/lobby_types.h"
#include "lobby/shop/box_odds.h"
#include "lobby/shop/currencies.h"
#include "lobby/shop/daily_shop.h"
#include "lobby/shop/draw_boxes.h"
#include "lobby/shop/popup_item_list.h"

void RegisterShop()
{
    Types::Add<Page_Shop>("Page_Shop");
    Types::Add<Popup_BoxHeroUnitPer>("Popup_BoxHeroUnitPer");
    Types::Add<Popup_BoxItemPer>("Popup_BoxItemPer");
    Types::Add<Popup_ItemList>("Popup_ItemList");
    Types::Add<UiBoxPurchaseBtn>("UiBoxPurchaseBtn");
    Types::Add<UiDailyShopElement>("UiDailyShopElement");
    Types::Add<UiShopAutoPack>("UiShopAutoPack");
    Types::Add<UiShopBoxHeroUnit>("UiShopBoxHeroUnit");
    Types::Add<UiShopBoxItem>("UiShopBoxItem");
    Types::Add<UiShopCost_Dia>("UiShopCost_Dia");
    Types::Add<UiShopCost_Meat>("UiShopCost_Meat");
    Types::Add<UiShopCost_Ticket>("UiShopCost_Ticket");
    Types::Add<UiShopDisplayPackage>("UiShopDisplayPackage");
    Types::Add<UiShopElement>("UiShopElement");
    Types::Add<UiShopPack_Hero>("UiShopPack_Hero");
    Types::Add<UiShopPack_Map>("UiShopPack_Map");
    Types::Add<UiShopPack_NewHero>("UiShopPack_NewHero");
    Types::Add<UiShopPack_Unit>("UiShopPack_Unit");
    Types::Add<UiShopPackage_Cube>("UiShopPackage_Cube");
    Types::Add<UiShopPackage_Item>("UiShopPackage_Item");
    Types::Add<UiShopPackage_Kelmir>("UiShopPackage_Kelmir");
    Types::Add<UiShopRandomSkin>("UiShopRandomSkin");
    Types::Add<UiShopSub_Box>("UiShopSub_Box");
    Types::Add<UiShopSub_DailyShop>("UiShopSub_DailyShop");
    Types::Add<UiShopSub_Etc>("UiShopSub_Etc");
    Types::Add<UiShopSub_Package>("UiShopSub_Package");
    Lobby::CheckTickers.Add(Page_Shop::CheckTicker);
    Lobby::AddEntryStep(Page_Shop::FinishPurchases);
}
