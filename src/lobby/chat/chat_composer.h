// The field in which the player types a line, and the button that sends it. The text stays until it has been sent, and
// goes only to those for whom it was typed.
#pragma once

#include "engine/time/task.h"
#include "engine/widgets/text_input.h"

class ChatPopupController;

class ChatComposer final : public Component
{
public:
    void OnCreated() override;

    void Refresh(); // as the open tab allows
    void Clear();   // the player writes to somebody else from now on
    void SendCurrentText();

    bool IsSending() const { return isSending; }
    bool IsFocused() const { return input->IsFocused(); }
    void Focus(); // in the next frame; not where a keyboard would come up over the chat
    void Unfocus() { input->Deactivate(); }

private:
    bool CanSend() const;
    void OnSendButton();
    Task<> Send(std::string text);
    Task<> FocusNextFrame();

    Ref<ChatPopupController> chat;
    Ref<TextInput> input;
    Ref<Label> placeholder, sendLabel;
    Ref<Button> sendButton;
    bool isSending = false;
    int letter = 0; // counts the texts begun: a sent one clears only itself
};
