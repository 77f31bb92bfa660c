// The menu that a line of the chat opens: who wrote it, to whisper to him, and to block him.
#include "core/popups/popup_common.h"
#include "core/popups/popup_manager.h"
#include "core/popups/toast_manager.h"
#include "engine/text/strings.h"
#include "lobby/chat/chat_composer.h"
#include "lobby/chat/chat_popup_controller.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"
#include "session/chat/chat_local_block.h"
#include "session/chat/game_chat_session.h"
#include "session/ov/ov.h"

// Adds nothing to Popup_Common; it is a type of its own so that ShowPopUp can ask for this menu by
// type.
class Popup_ChatUser final : public Popup_Common
{
};

namespace {

const AtStart chatUser{[] { Types::Add<Popup_ChatUser>(); }};

} // namespace

void ChatPopupController::OpenGuild()
{
    if (!GameChatSession::IsEnabled())
        return;
    // The window is opened before the channel is chosen, and left alone if it is open already.
    if (!IsActive())
        ShowUI();
    SelectChannel(VisibleChannel::Guild);
}

void ChatPopupController::OpenWhisper(std::string uid, std::string nickname)
{
    if (!IsActive())
        ShowUI();
    // Asked again because ShowUI may not have opened the window. For the player's own id the
    // window stays open, but no conversation with himself begins.
    if (!IsActive() || uid == OV::UserId())
        return;
    WriteTo({VisibleChannel::Whisper, std::move(uid), std::move(nickname)});
    composer->Focus(); // he types at once
}

void ChatPopupController::ShowChatUserInfo(const ChatMessage& message)
{
    const std::string name = NameOf(message.Nickname);
    std::string text = Lan::Get("Str_Nickname") + " : " + name;
    if (!Trim(message.GuildId).empty())
        text += "\n" + Lan::Get("Str_ChatGuildMember");
    auto* menu = PopUpManager::ShowPopUp<Popup_ChatUser>();
    menu->SetText(text);
    // For his own line the menu just shows the text: it gets no callbacks to whisper or to block.
    if (GameChatSession::IsMine(message)) {
        menu->SetBtn(true, false);
        return;
    }
    menu->SetButtonText(Lan::Get("Str_ChatWhisperStart"), Lan::Get("Str_ChatWhisperManage"));
    // The menu can outlast this controller, so the callbacks hold a Ref and test it when they run.
    // They copy the id and the name because the message is merely borrowed for this call.
    const Ref<ChatPopupController> self(this);
    const auto whisper = [self, uid = message.Uid, nickname = message.Nickname] {
        if (self)
            self->OpenWhisper(uid, nickname);
    };
    const auto manage = [self, uid = message.Uid, nickname = message.Nickname, name] {
        // Makes the callback for either answer: set(true) blocks and set(false) unblocks. Both
        // lambdas capture by value, since the locals of manage are gone by the time a button is
        // pressed.
        const auto set = [=](bool isBlocked) {
            return [=] {
                if (self)
                    self->SetBlocked(uid, nickname, isBlocked);
            };
        };
        PopUpManager::ShowPopUp<Popup_ChatUser>()
            ->SetText(Format(Lan::Get("Str_ChatWhisperManagePrompt"), name))
            ->SetButtonText(Lan::Get("Str_ChatWhisperBlockUser"), Lan::Get("Str_ChatWhisperUnblockUser"))
            ->SetCallBack_Common(set(true), set(false));
    };
    menu->SetCallBack_Common(whisper, manage);
}

Task<> ChatPopupController::SetBlocked(std::string uid, std::string nickname, bool isBlocked)
{
    // Tested after the wait, during which the controller may be destroyed.
    const Ref<ChatPopupController> self(this);
    // Noted before the wait and compared after it. If another account has signed in meanwhile, the
    // block must not land in that one's local list.
    const std::string user = OV::UserId();
    const bool isDone = co_await GameChatSession::SetWhisperBlockedAsync_Game(uid, nickname, isBlocked);
    if (isDone && user == OV::UserId())
        ChatLocalBlock_Game::Set(uid, nickname, isBlocked);
    // The toast needs the open window, but the local block above doesn't: it is set even if the
    // player has closed the chat meanwhile.
    if (self && self->ActiveAndEnabled())
        ToastManager::SetText(!isDone     ? GameChatSession::WhisperStatusText_Game()
                              : isBlocked ? Lan::Get("Str_ChatWhisperBlockSuccess")
                                          : Lan::Get("Str_ChatWhisperUnblockSuccess"));
}
