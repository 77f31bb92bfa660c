/*
 * Keeps a player waiting for a partner, either in a room with a code or in open matching.
 * Popup_MultiRoom joins the lobby, starts a session under a random code and then shows that code
 * to be copied or sent to the chat. Popup_AutoMatching runs two tasks side by side, one that
 * starts the match and one that counts down. Failures of both popups meet in ShowFail, whose flag
 * lets one message through per showing and also stops the countdown. Each OnShown must therefore
 * clear that flag before any task starts.
 */
#include "lobby/match/match_waiting.h"

#include "core/account/account.h"
#include "core/popups/popup_common.h"
#include "core/popups/popup_manager.h"
#include "core/popups/toast_manager.h"
#include "engine/device/clipboard.h"
#include "engine/random/random.h"
#include "rules/main_ui_helper.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"
#include "session/chat/chat_manager.h"
#include "session/chat/game_chat_session.h"
#include "session/match/match_making.h"
#include "session/match/match_making_helper.h"

const AtStart matchWaiting{[] { Types::Add<Popup_MultiRoom, Popup_AutoMatching>(); }};

void MatchWaiting::Describe(TypeBuilder<MatchWaiting>& type)
{
    OPERATIONS(type, OnClick_Close);
}

void MatchWaiting::OnClick_Close()
{
    // With no partner there, nobody is let down and the popup closes at once. The question
    // captures the popup's state value instead of the popup itself, so the answer doesn't depend
    // on this object.
    if (!MatchMaking::IsMatching())
        HideUI();
    else
        Popup_Common::Ask(Lan::Get("Str_MatchWarning"), [popup = State()] { PopUpManager::HidePopup(popup); });
}

void MatchWaiting::SessionEnded(ShutdownReason reason)
{
    ShowFail(MatchMakingHelper::GetFailMessage(reason));
}

void MatchWaiting::PartnerLeft() // before the choice of heroes
{
    Toast("Str_OtherPlayerLeft");
}

void MatchWaiting::ShowFail(const std::string& message)
{
    // The exchange returns the old flag, so the first call goes on and later ones return. It is
    // set before ShutDown, so an end of the session reported because of that call brings no second
    // message.
    if (std::exchange(_failHandled, true))
        return;
    MatchMaking::instance().ShutDown(); // else a partner could join while the player reads the message
    MatchMakingHelper::ShowPopup(message, [popup = State()] { PopUpManager::HidePopup(popup); });
}

// ---- Popup_MultiRoom

void Popup_MultiRoom::Describe(TypeBuilder<Popup_MultiRoom>& type)
{
    type.Base<MatchWaiting>();
    FIELDS(type, tCode, btInvite);
    OPERATIONS(type, OnClick_Copy, OnClick_Invite);
}

void Popup_MultiRoom::OnShown()
{
    MatchWaiting::OnShown();
    tCode->text = "";
    btInvite->object->SetActive(false);
    btInvite->interactable = true;
}

void Popup_MultiRoom::CreateRoom(const std::string& type)
{
    // Has to follow OnShown, which would otherwise wipe the code and hide the invite button again.
    // An empty type means an ordinary room for two.
    roomType = type.empty() ? FusionManager::kMulti : type;
    Run(OpenRoom());
}

Task<> Popup_MultiRoom::OpenRoom()
{
    const StartGameResult room = co_await StartGame();
    if (!room.Ok()) {
        SessionEnded(room.shutdownReason);
        co_return;
    }
    const SessionInfo* session = MatchMaking::GetRunner()->GetSessionInfo();
    // The code carries the region as well as codeBody, because the partner's RoomEntry parses both
    // out of it and joins the lobby of that region.
    tCode->text = MatchMakingHelper::BuildRoomCode(session ? session->Region : "", codeBody);
    SendGuildRoomCreatedMessage(tCode->text);
    btInvite->object->SetActive(roomType == FusionManager::kMulti &&
                                GameChatSession::IsEnabled()); // a guild has been told of its room already
}

Task<StartGameResult> Popup_MultiRoom::StartGame()
{
    // Lives until the coroutine ends, and so spans the lobby and all the tries below.
    const NetworkWait wait;
    StartGameResult result = co_await MatchMaking::instance().JoinLobby({});
    if (!result.Ok())
        co_return result;
    FusionManager::roomType = roomType;
    int tries = 10; // until a code is free
    // Only a taken name leads to another try; any other result ends the loop. After the tenth
    // taken code tries drops from 1 to 0, and GameNameTaken goes back to OpenRoom as an ordinary
    // failure.
    do {
        codeBody = std::to_string(Random::Int(1000, 10000));
        result = co_await MatchMaking::instance().StartGame(GameMode::Shared, MatchRules::kPlayers, codeBody, roomType,
                                                            {}, true);
    } while (result.shutdownReason == ShutdownReason::GameNameTaken && --tries > 0);
    co_return result;
}

void Popup_MultiRoom::SendGuildRoomCreatedMessage(const std::string& code) const
{
    // Outside a guild room, or without a chat connection, chat is null and no message is sent.
    if (ChatManager* chat = roomType == FusionManager::kGuild ? ChatManager::Connected() : nullptr)
        chat->SendSystemMessage(Format(Lan::Get("Str_GuildDungeonRoomCreatedSys"), Orvane::Account->Nickname, code));
}

void Popup_MultiRoom::OnClick_Copy()
{
    Clipboard::Set(tCode->text);
    Toast("Str_CopyExplain");
}

Task<> Popup_MultiRoom::Invite()
{
    // Sending takes time, in which the popup may be destroyed or hidden, a new room may have
    // another code, or a partner may have come. The Ref is tested first because the other tests go
    // through it.
    const std::function<bool()> isOpen = [self = Ref(this), code = tCode->text] {
        return self && self->ActiveAndEnabled() && self->tCode->text == code && !MatchMaking::IsMatching();
    };
    // Off while the message is under way, so that a second tap can't send it twice.
    btInvite->interactable = false;
    const bool isInvited = co_await GameChatSession::SendRoomInviteAsync_Game(tCode->text, isOpen);
    // The button now belongs to another state of the popup, and the next OnShown enables it
    // anyway.
    if (!isOpen())
        co_return;
    btInvite->interactable = !isInvited; // once is enough
    const std::string reason = GameChatSession::CoopStatusText_Game();
    ToastManager::SetText(isInvited        ? Lan::Get("Str_InvitedInChat")
                          : reason.empty() ? Lan::Get("Str_ChatSendFailed")
                                           : reason);
}

// ---- Popup_AutoMatching

void Popup_AutoMatching::Describe(TypeBuilder<Popup_AutoMatching>& type)
{
    type.Base<MatchWaiting>();
    FIELDS(type, tAutoMatchingTimer, tVersion);
}

// The running CountDown isn't started anew, so the patience covers the whole wait and not each
// partner.
void Popup_AutoMatching::PartnerLeft()
{
    MatchWaiting::PartnerLeft();
    Run(StartMatch());
}

void Popup_AutoMatching::OnShown()
{
    MatchWaiting::OnShown();
    tVersion->text = "v." + SessionRunner::AppVersion();
    Run(StartMatch());
    Run(CountDown());
}

Task<> Popup_AutoMatching::StartMatch()
{
    StartGameResult match;
    {
        // The braces end the wait before a failure is told.
        const NetworkWait wait;
        FusionManager::roomType = FusionManager::kMulti;
        match = co_await MatchMaking::instance().StartGame(GameMode::Shared, MatchRules::kPlayers, {},
                                                           FusionManager::kMulti);
    }
    if (!match.Ok())
        SessionEnded(match.shutdownReason);
}

Task<> Popup_AutoMatching::CountDown()
{
    constexpr int kPatience = 99, kMeeting = 15; // seconds
    // Without a partner the wait fails when left reaches 0, after 99 seconds. With one it may go
    // on to -15, 114 seconds in all, while the label stays at zero. If that partner leaves at -5,
    // the limit is 0 again and the next tick fails unless another has come.
    for (int left = kPatience; !_failHandled; --left) {
        tAutoMatchingTimer->text = MainUiHelper::GetLeftDate2(TimeSpan::FromSeconds(std::max(left, 0)));
        if (left <= (MatchMaking::IsMatching() ? -kMeeting : 0)) // a partner who is there begins within a second
            ShowFail(Lan::Get("Str_MatchFail_NoOpponent"));
        co_await Delay(1, Clock::Real);
    }
}
