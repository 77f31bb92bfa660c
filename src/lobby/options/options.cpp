#include "lobby/lobby_types.h"
#include "lobby/options/popup_lobby_option.h"
#include "lobby/options/popup_notice.h"
#include "lobby/options/popup_option_category.h"
#include "lobby/options/popup_storage_chuck.h"

void RegisterOptions()
{
    Types::Add<Popup_LobbyOption>("Popup_LobbyOption");
    Types::Add<Popup_Notice>("Popup_Notice");
    Types::Add<Popup_OptionCategory>("Popup_OptionCategory");
    Types::Add<Popup_Simple>("Popup_Simple");
    Types::Add<Popup_StorageChuck>("Popup_StorageChuck");
    Types::Add<Popup_Update>("Popup_Update");
}
