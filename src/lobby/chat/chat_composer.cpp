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

// What was written for a player is for him, whatever he is called now; for a name, for who has it, or if nobody does,
// for whom he names next.
bool IsFor(const ChatReaders& readers, const ChatReaders& written)
{
    const bool isSame = written == readers && (written.id.empty() || written.id == readers.id);
    return isSame || (written.isNobody && readers.IsName());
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
    const bool areOthers = !IsFor(now, readers);
    input->interactable = tab.canWrite(now);
    if (areOthers || !input->interactable)
        input->Deactivate(); // first: an input method adds its unfinished letter
    if (areOthers) {
        drafts.push_back({readers, input->Text()});
        Fill("");
    }
    readers = now;
    TakeDrafts();
    SetText(placeholder, tab.placeholder(now));
    SetText(sendLabel, Lan::Get("Str_ChatSend"));
    if (sendButton)
        sendButton->interactable = input->interactable && (input->IsComposing() || !IsBlank(input->Text()));
}

// What has waited for them comes before what has been typed since.
void ChatComposer::TakeDrafts()
{
    const auto isForThem = [this](const Letter& draft) { return IsFor(readers, draft.readers); };
    if (std::ranges::none_of(drafts, isForThem))
        return;
    const size_t behindCaret = input->Text().size() - input->Caret();
    drafts.push_back({readers, input->Text()});
    std::string text;
    for (const Letter& draft : drafts)
        if (isForThem(draft) && !draft.text.empty())
            text += (text.empty() || text.back() == ' ' ? "" : " ") + draft.text;
    std::erase_if(drafts, isForThem);
    Fill(text);
    input->SetCaret(text.size() - behindCaret);
}

void ChatComposer::Fill(const std::string& text)
{
    input->SetSilently(text);
    input->limit = static_cast<int>(Length16(text)) + GameChatSession::MaxMessageTextLength; // he goes on with a line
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
    Fill("");
    chat->CloseChannelPicker();
    Refresh();
    if (sending.IsDone())
        sending = Run(SendLines(), Alive);
}

Task<> ChatComposer::SendLines()
{
    while (!lines.empty()) {
        const auto [to, text] = lines.front();
        std::string failure = Lan::Get("Str_ChatSendFailed");
        try {
            failure = co_await TabOf(to.channel).send(to, text);
        } catch (const std::exception& thrown) {
            Log::Error("[Chat] a line was not sent: {}", thrown.what());
        }
        if (!failure.empty()) {
            TakeLinesBack(to);
            ToastManager::SetText(failure);
            continue;
        }
        lines.pop_front();
        if (to == readers)
            chat->ScrollToBottom();
    }
}

void ChatComposer::TakeLinesBack(const ChatReaders& from)
{
    std::string text;
    for (const auto& [to, line] : lines)
        if (to == from)
            text += line + " "; // apart from what he types next
    std::erase_if(lines, [&from](const Letter& line) { return line.readers == from; });
    drafts.insert(drafts.begin(), {from, text});
    Refresh();
}

// ---- Focus

Task<> ChatComposer::FocusNextFrame()
{
    const ChatReaders before = readers;
    co_await NextFrame();
    if (before == readers)
        input->Activate(); // does nothing in a tab that can't be written in
}

void ChatComposer::Focus()
{
    if (!Device::HasScreenKeyboard())
        input->Activate();
}
