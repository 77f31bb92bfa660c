#include "core/popups/popup_manager.h"
#include "lobby/frame/lobby.h"
#include "lobby/lobby_types.h"
#include "lobby/modes/battle_entry.h"
#include "lobby/options/popup_lobby_option.h"
#include "lobby/options/popup_notice.h"
#include "lobby/options/popup_option_category.h"
#include "lobby/options/popup_storage_chuck.h"

namespace {

Task<> ShowNotice()
{
    // To who still learns the game, nothing in it is news.
    if (BattleEntry::IsTutorialFinished() && !Popup_Notice::HasSeenCurrentUpdate())
        PopUpManager::ShowPopUp(PopUpState::Popup_Notice);
    co_return;
}

} // namespace

void RegisterOptions()
{
    Lobby::AddEntryStep(ShowNotice);
    Types::Add<Popup_LobbyOption>("Popup_LobbyOption");
    Types::Add<Popup_Notice>("Popup_Notice");
    Types::Add<Popup_OptionCategory>("Popup_OptionCategory");
    Types::Add<Popup_Simple>("Popup_Simple");
    Types::Add<Popup_StorageChuck>("Popup_StorageChuck");
    Types::Add<Popup_Update>("Popup_Update");
}
