/*
 * Registers the offers' buttons and popups at start, and adds two badge checks to those of the
 * lobby.
 */
#include "engine/templates/type.h"
#include "lobby/frame/lobby.h"
#include "lobby/offers/offer_buttons.h"
#include "lobby/offers/offer_popups.h"

const AtStart offers{[] {
    Types::Add<Popup_FirstBuy, Popup_HotDeal, Popup_NewPackage, Popup_PiggyBank, UiHotDeal, UiPiggyBank>();
    Lobby::CheckTickers.Add(Popup_FirstBuy::CheckTicker);
    Lobby::CheckTickers.Add(Popup_PiggyBank::CheckTicker);
}};
