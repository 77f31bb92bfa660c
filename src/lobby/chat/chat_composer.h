// The field in which the player types his lines, and the button that sends them. Whatever he types belongs to those for
// whom he typed it: while he writes to somebody whose conversation may not open, it waits.
//
// A line that he has ended leaves the field and goes out as soon as those before it have. If that fails, it comes back
// with all that wait behind it for the same readers.
#pragma once

#include "engine/time/task.h"
#include "engine/widgets/text_input.h"
#include "lobby/chat/chat_tabs.h"

#include <deque>

class ChatPopupController;

class ChatComposer final : public Component
{
public:
    void OnCreated() override;

    void Refresh();      // for whom the player writes now, and whether he can
    void ForgetDrafts(); // he has left those for whom he typed them
    void SendCurrentText();
    void TakeLinesBack(const ChatReaders& from); // those that haven't gone out to them

    bool IsSending() const { return !lines.empty(); }
    bool IsFocused() const { return input->IsFocused(); }
    void Focus(); // not where a keyboard would come up over the chat
    void Unfocus() { input->Deactivate(); }

private:
    void OnSendButton();
    Task<> SendLines();
    Task<> FocusNextFrame();

    struct Letter
    {
        ChatReaders readers;
        std::string text;
    };
    ChatReaders readers;        // of what is in the field; nobody while the partner can't be written to
    std::vector<Letter> drafts; // for others
    std::deque<Letter> lines;   // that were ended; the first one is on its way
    Task<> sending;

    Ref<ChatPopupController> chat;
    Ref<TextInput> input;
    Ref<Label> placeholder, sendLabel;
    Ref<Button> sendButton;
};
