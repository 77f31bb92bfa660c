/*
 * Registers the account popup and the two language pickers at start.
 */
#include "lobby/account/country_pickers.h"
#include "lobby/account/popup_account.h"

const AtStart account{[] { Types::Add<Popup_Account, Popup_Country, Popup_CountryText>(); }};
