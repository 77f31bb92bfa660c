#include "lobby/chat/chat_composer.h"

#include "core/popups/toast_manager.h"
#include "engine/device/device.h"
#include "engine/device/log.h"
#include "engine/text/strings.h"
#include "engine/widgets/parts.h"
#include "lobby/chat/chat_popup_controller.h"
#include "rules/text/as_seen.h"
#include "rules/text/lan.h"
#include "session/chat/game_chat_session.h"

namespace {

const AtStart composer{[] { Types::Add<ChatComposer>(); }};

// Lines are shown without markup and line breaks, so they look like that while they are typed, too.
char32_t AsShown(const std::string&, size_t, char32_t character)
{
    std::string letter;
    AppendCharacter(letter, character);
    std::string shown = GameChatSession::GetSafeDisplayText(letter);
    std::string_view rest = shown;
    return TakeCharacter(rest);
}

} // namespace

void ChatComposer::OnCreated()
{
    chat = object->GetAbove<ChatPopupController>();
    input = object->Get<TextInput>();
    placeholder = object->FindBelow("Placeholder")->Get<Label>();
    if (Object* button = object->FindBelow("SendButton")) {
        sendButton = button->Get<Button>();
        sendButton->AddAction([this] { OnSendButton(); });
        sendLabel = button->GetBelow<Label>();
    }
    input->AddFilter(AsShown);
    input->Changed.Add(this, [this](const std::string&) { Refresh(); });
    input->Composed.Add(this, [this] { Refresh(); });
    input->Submitted.Add(this, [this](const std::string&) { SendCurrentText(); });
}

bool ChatComposer::CanSend() const
{
    return TabOf(chat->Channel()).canSend() && !isSending && !chat->IsChoosing() &&
           !GameChatSession::IsSwitchingGlobalChannel();
}

void ChatComposer::Refresh()
{
    const ChatTab& tab = TabOf(chat->Channel());
    input->interactable = tab.canSend();
    if (!input->interactable)
        input->Deactivate();
    SetText(placeholder, tab.placeholder());
    SetText(sendLabel, Lan::Get("Str_ChatSend"));
    if (sendButton)
        sendButton->interactable = CanSend() && (input->IsComposing() || !IsBlank(input->Text()));
}

void ChatComposer::Clear()
{
    ++letter;
    input->Deactivate(); // first: an input method adds its unfinished letter
    input->SetSilently("");
    Refresh();
}

// ---- Sending

void ChatComposer::OnSendButton()
{
    // An input method adds its unfinished letter when editing ends, and needs a frame before editing begins again.
    const bool wasFocused = IsFocused();
    if (input->IsComposing())
        input->Deactivate();
    SendCurrentText();
    if (wasFocused || !Device::HasScreenKeyboard())
        Run(FocusNextFrame());
}

void ChatComposer::SendCurrentText()
{
    const std::string text(Trim(input->Text()));
    if (CanSend() && !IsBlank(text))
        Run(Send(text), Alive);
}

Task<> ChatComposer::Send(std::string text)
{
    const Ref<ChatComposer> self(this);
    const ChatTab& tab = TabOf(chat->Channel());
    const std::function<bool()> isLookedAt = chat->StillOpen(), isSamePartner = tab.sendContext();
    const std::string typed = input->Text();
    const int sentLetter = letter;

    isSending = true;
    chat->CloseChannelPicker();
    chat->Refresh();
    bool isSent = false;
    try {
        isSent = co_await tab.send(text);
    } catch (const std::exception& failure) {
        Log::Error("[Chat] a line was not sent: {}", failure.what());
    }
    if (!self)
        co_return;
    isSending = false;

    const bool concernsPlayer = isLookedAt() && isSamePartner();
    if (!isSent) {
        const std::string reason = tab.status();
        if (concernsPlayer)
            ToastManager::SetText(Trim(reason).empty() ? Lan::Get(tab.sendFailed) : reason);
    } else {
        // What the player has typed meanwhile stays.
        if (letter == sentLetter && input->Text().starts_with(typed))
            input->SetSilently(input->Text().substr(typed.size()));
        if (concernsPlayer)
            chat->ScrollToBottom();
    }
    chat->Refresh();
}

// ---- Focus

Task<> ChatComposer::FocusNextFrame()
{
    const std::function<bool()> isLookedAt = chat->StillOpen();
    co_await NextFrame();
    if (isLookedAt())
        input->Activate(); // does nothing in a tab that can't be written in
}

void ChatComposer::Focus()
{
    if (!Device::HasScreenKeyboard())
        Run(FocusNextFrame());
}
