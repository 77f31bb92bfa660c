/*
 * Registers the option popups at start and adds a step to the lobby's entry: it opens the notice,
 * unless the player is still in the tutorial or has already seen the current one.
 */
#include "core/popups/popup_manager.h"
#include "lobby/frame/lobby.h"
#include "lobby/modes/battle_entry.h"
#include "lobby/options/popup_lobby_option.h"
#include "lobby/options/popup_notice.h"
#include "lobby/options/popup_option_category.h"

namespace {

Task<> ShowNotice()
{
    // To who still learns the game, nothing in it is news.
    if (BattleEntry::IsTutorialFinished() && !Popup_Notice::HasSeenCurrentUpdate())
        PopUpManager::ShowPopUp(PopUpState::Popup_Notice);
    co_return;
}

} // namespace

const AtStart options{[] {
    Lobby::AddEntryStep(Lobby::Entry::Notices, ShowNotice);
    Types::Add<Popup_LobbyOption, Popup_Notice, Popup_OptionCategory, Popup_Update>();
}};
