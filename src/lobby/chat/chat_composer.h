// The field in which the player types his lines, and the button that sends them. Whatever he types belongs to those for
// whom he typed it: it waits for them while he writes to others.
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

    void Refresh(); // for whom the player writes now
    bool IsFocused() const { return input->IsFocused(); }
    void Focus(); // not where a keyboard would come up over the chat
    void Unfocus() { input->Deactivate(); }

private:
    void TakeDrafts();
    void Fill(const std::string& text);
    void OnSendButton();
    void SendCurrentText();
    Task<> SendLines();
    void TakeLinesBack(const ChatReaders& from);
    Task<> FocusNextFrame();

    struct Letter
    {
        ChatReaders readers;
        std::string text;
    };
    ChatReaders readers;        // of what is in the field
    std::vector<Letter> drafts; // for others, in the order in which they were written
    std::deque<Letter> lines;   // that were ended; the first one is on its way
    Task<> sending;

    Ref<ChatPopupController> chat;
    Ref<TextInput> input;
    Ref<Label> placeholder, sendLabel;
    Ref<Button> sendButton;
};
