// The field in which the player types his lines, and the button that sends them. A line that he has ended leaves the
// field and goes out as soon as those before it have, and only to those for whom it was typed. If that fails, it comes
// back with all that wait behind it.
#pragma once

#include "engine/time/task.h"
#include "engine/widgets/text_input.h"

#include <deque>

class ChatPopupController;
struct ChatTab;
enum class VisibleChannel;

// Who reads what is typed. In the whisper tab one partner does, who is known by his name alone until he was found.
struct ChatReaders
{
    VisibleChannel channel{};
    std::string uid{}, nickname{};

    bool operator==(const ChatReaders& other) const
    {
        const bool isSame = uid.empty() || other.uid.empty() ? nickname == other.nickname : uid == other.uid;
        return channel == other.channel && isSame;
    }
};

class ChatComposer final : public Component
{
public:
    void OnCreated() override;

    void Refresh(); // as the open tab allows
    // What the player types from now on is for them, and what he has typed for others is gone. They may not be shown
    // yet: until then nothing is sent.
    void WriteTo(const ChatReaders& newReaders);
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
    ChatReaders readers;
    int letter = 0; // counts their changes

    Ref<ChatPopupController> chat;
    Ref<TextInput> input;
    Ref<Label> placeholder, sendLabel;
    Ref<Button> sendButton;
};
