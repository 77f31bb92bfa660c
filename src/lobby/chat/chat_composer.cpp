#include "lobby/chat/chat_composer.h"

#include "core/popups/toast_manager.h"
#include "engine/device/device.h"
#include "engine/device/log.h"
#include "engine/lists.h"
#include "engine/text/strings.h"
#include "engine/widgets/parts.h"
#include "lobby/chat/chat_popup_controller.h"
#include "rules/text/as_seen.h"
#include "rules/text/format.h"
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

void ChatComposer::Refresh()
{
    const ChatReaders now = chat->Readers();
    const ChatTab& tab = TabOf(now.channel);
    // Nothing is known yet against a partner whose conversation is being opened.
    input->interactable = chat->IsOpening() || tab.canSend();
    const ChatReaders before = std::exchange(readers, input->interactable ? now : ChatReaders{now.channel});
    const bool areOthers = before != readers;
    if (areOthers || !input->interactable)
        input->Deactivate(); // first: an input method adds its unfinished letter
    if (areOthers) {
        FindOrAdd(drafts, before, &Letter::readers).text = input->Text();
        input->SetSilently(std::exchange(FindOrAdd(drafts, readers, &Letter::readers).text, ""));
        if (chat->IsOpening())
            Focus(); // he types at once
    }
    SetText(placeholder,
            chat->IsOpening() ? Format(Lan::Get("Str_ChatWhisperInputPlaceholder"), now.nickname) : tab.placeholder());
    SetText(sendLabel, Lan::Get("Str_ChatSend"));
    if (sendButton)
        sendButton->interactable = input->interactable && (input->IsComposing() || !IsBlank(input->Text()));
}

void ChatComposer::ForgetDrafts()
{
    drafts.clear();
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
    if (!input->interactable || IsBlank(text))
        return;
    for (std::string_view rest = Trim(text); !rest.empty();) { // what has come back may be too long for one line
        std::string_view line = Cut16(rest, GameChatSession::MaxMessageTextLength);
        if (line.size() < rest.size())
            line = line.substr(0, line.rfind(' '));
        lines.push_back({readers, std::string(line)});
        rest = Trim(rest.substr(line.size()));
    }
    input->SetSilently("");
    chat->Refresh();
    if (sending.IsDone())
        sending = Run(SendLines(), Alive);
}

Task<> ChatComposer::SendLines()
{
    const std::function<bool()> isChoosing = [this] { return chat->IsChoosing(); };
    co_await While(isChoosing); // and until all lines are out, nobody else can be chosen
    while (!lines.empty()) {
        const Letter line = lines.front();
        const ChatTab& tab = TabOf(line.readers.channel);
        const std::function<bool()> isCurrent = tab.sendContext();
        const auto isLookedAt = [&] {
            return chat->ActiveAndEnabled() && chat->Readers() == line.readers && isCurrent();
        };
        const bool wasLeft = !isLookedAt();
        bool isSent = false;
        try {
            if (ReadersOf(line.readers.channel) == line.readers) {
                chat->CloseChannelPicker();
                isSent = co_await tab.send(line.text);
            }
        } catch (const std::exception& failure) {
            Log::Error("[Chat] a line was not sent: {}", failure.what());
        }
        if (isSent)
            lines.pop_front();
        else
            TakeLinesBack(line.readers);
        if (isSent && isLookedAt())
            chat->ScrollToBottom();
        else if (!isSent && (isLookedAt() || wasLeft)) { // what was on its way when he left fails in silence
            const std::string reason = isLookedAt() ? tab.status() : "";
            ToastManager::SetText(IsBlank(reason) ? Lan::Get(tab.sendFailed) : reason);
        }
        chat->Refresh();
    }
}

// They stand before what has been typed since, and apart from what will be.
void ChatComposer::TakeLinesBack(const ChatReaders& from)
{
    std::string text;
    for (const auto& [to, line] : lines)
        if (to == from)
            text += line + " ";
    std::erase_if(lines, [&from](const Letter& line) { return line.readers == from; });
    if (from != readers)
        FindOrAdd(drafts, from, &Letter::readers).text.insert(0, text);
    else if (!text.empty()) {
        const size_t caret = text.size() + input->Caret();
        input->SetSilently(text + input->Text());
        input->SetCaret(caret);
    }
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
        input->Activate();
}
