// Popup_GuildChat: the guild's lines in a small window, those of the system among them, and a field to answer.
#pragma once

#include "core/popups/ui_popup.h"
#include "engine/text/label.h"
#include "engine/widgets/scroll_view.h"
#include "engine/widgets/text_input.h"

struct ChatMessageData;

class UiChatElement final : public Component
{
public:
    static void Describe(TypeBuilder<UiChatElement>& type);

    void SetData(const ChatMessageData& data);

private:
    Ref<Label> tContent;
};

class Popup_GuildChat final : public UIPopUp
{
public:
    static void Describe(TypeBuilder<Popup_GuildChat>& type);

    void OnCreated() override;
    void OnShown() override;
    void ShowExample() override;

    void OnClick_Send();

private:
    void Show(const std::vector<ChatMessageData>& lines);
    void ScrollToBottom();

    Ref<ScrollView> scrollRect;
    Ref<TextInput> inputField;
    std::vector<Ref<UiChatElement>> listElements;
};
