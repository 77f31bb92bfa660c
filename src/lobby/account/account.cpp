#include "lobby/account/country_pickers.h"
#include "lobby/account/popup_account.h"
#include "lobby/lobby_types.h"

void RegisterAccount()
{
    Types::Add<Popup_Account>("Popup_Account");
    Types::Add<Popup_Country>("Popup_Country");
    Types::Add<Popup_CountryText>("Popup_CountryText");
}
