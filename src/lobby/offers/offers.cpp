#include "engine/templates/type.h"
#include "lobby/frame/lobby.h"
#include "lobby/lobby_types.h"
#include "lobby/offers/offer_buttons.h"
#include "lobby/offers/offer_popups.h"

void RegisterOffers()
{
    Types::Add<Popup_FirstBuy>("Popup_FirstBuy");
    Types::Add<Popup_HotDeal>("Popup_HotDeal");
    Types::Add<Popup_NewPackage>("Popup_NewPackage");
    Types::Add<Popup_PiggyBank>("Popup_PiggyBank");
    Types::Add<UiHotDeal>("UiHotDeal");
    Types::Add<UiPiggyBank>("UiPiggyBank");
    Lobby::CheckTickers.Add(Popup_FirstBuy::CheckTicker);
    Lobby::CheckTickers.Add(Popup_PiggyBank::CheckTicker);
}
