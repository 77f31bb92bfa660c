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
    return readers == chat->Readers() && TabOf(chat->Channel()).canSend() &&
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

void ChatComposer::WriteTo(const ChatReaders& newReaders)
{
    const bool areSame = std::exchange(readers, newReaders) == newReaders;
    if (areSame)
        return Refresh();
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
    const std::string text = input->Text();
    if (IsBlank(text))
        return;
    if (!CanSend()) { // yet: what is typed next stays apart from this line
        if (!text.ends_with(' ')) {
            input->SetSilently(text + " ");
            input->SetCaret(text.size() + 1);
        }
        return;
    }
    const bool isFirst = lines.empty();
    const ChatTab& tab = TabOf(chat->Channel());
    for (std::string_view rest = Trim(text); !rest.empty();) { // what has come back may be too long for one line
        std::string_view line = Cut16(rest, GameChatSession::MaxMessageTextLength);
        if (line.size() < rest.size())
            line = line.substr(0, line.rfind(' '));
        lines.push_back({std::string(line), &tab, letter, chat->StillOpen(), tab.sendContext()});
        rest = Trim(rest.substr(line.size()));
    }
    input->SetSilently("");
    chat->CloseChannelPicker();
    chat->Refresh();
    if (isFirst)
        Run(SendLines(), Alive);
}

Task<> ChatComposer::SendLines()
{
    while (!lines.empty()) {
        const Line line = lines.front();
        const bool wasLeft = !line.isLookedAt();
        bool isSent = false;
        try {
            if (line.isSamePartner())
                isSent = co_await line.tab->send(line.text);
        } catch (const std::exception& failure) {
            Log::Error("[Chat] a line was not sent: {}", failure.what());
        }
        if (isSent || line.letter != letter)
            lines.pop_front();
        else
            TakeLinesBack();
        const bool isHere = line.isLookedAt() && line.isSamePartner();
        if (isSent && isHere)
            chat->ScrollToBottom();
        else if (!isSent && (isHere || wasLeft)) { // what was on its way when he left fails in silence
            const std::string reason = isHere ? line.tab->status() : "";
            ToastManager::SetText(IsBlank(reason) ? Lan::Get(line.tab->sendFailed) : reason);
        }
        chat->Refresh();
    }
}

// They stand before what has been typed since, and apart from what will be.
void ChatComposer::TakeLinesBack()
{
    std::string text;
    for (const Line& line : std::exchange(lines, {}))
        text += line.text + " ";
    const size_t caret = text.size() + input->Caret();
    input->SetSilently(text + input->Text());
    input->SetCaret(caret);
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
