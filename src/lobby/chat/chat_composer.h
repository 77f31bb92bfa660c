// The field in which the player types his lines, and the button that sends them. A line that he has ended leaves the
// field and goes out as soon as those before it have, and only to those for whom it was typed. If that fails, it comes
// back with all that wait behind it.
#pragma once

#include "engine/time/task.h"
#include "engine/widgets/text_input.h"

#include <deque>

class ChatPopupController;
struct ChatTab;

class ChatComposer final : public Component
{
public:
    void OnCreated() override;

    void Refresh(); // as the open tab allows
    void Clear();   // the player writes to somebody else from now on
    void SendCurrentText();

    bool IsSending() const { return !lines.empty(); }
    bool IsFocused() const { return input->IsFocused(); }
    void Focus(); // in the next frame; not where a keyboard would come up over the chat
    void Unfocus() { input->Deactivate(); }

private:
    bool CanSend() const;
    void OnSendButton();
    Task<> SendLines();
    void TakeLinesBack();
    Task<> FocusNextFrame();

    struct Line
    {
        std::string text;
        const ChatTab* tab;
        int letter;
        std::function<bool()> isLookedAt, isSamePartner;
    };
    std::deque<Line> lines; // the first one is on its way
    int letter = 0;         // counts the changes of whom the player writes to

    Ref<ChatPopupController> chat;
    Ref<TextInput> input;
    Ref<Label> placeholder, sendLabel;
    Ref<Button> sendButton;
};
