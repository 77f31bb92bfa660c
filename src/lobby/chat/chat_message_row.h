// A line of the chat: who wrote it and when, his hero, and the text in a bubble that is as large as it has to be.
#pragma once

#include "engine/text/label.h"
#include "engine/widgets/control.h"
#include "rules/shared/chat_records.h"

#include <optional>

class ChatMessageRow final : public Component
{
public:
    void OnCreated() override;

    void Show(ChatMessage newMessage, std::string newKey);
    void ShowTranslation(); // updates the text and the button that translates it

    const ChatMessage& Message() const { return message; }
    const std::string& Key() const { return key; } // rows with the same one show the same

private:
    void ShowAvatar(bool isSystem);
    void Fit(const std::string& text);

    ChatMessage message;
    std::string key, shownText;

    Ref<Label> metadata, body;
    Ref<Object> avatar, tail;
    Ref<RectTransform> bubble;
    Ref<Button> translate;
    Vec2 roomInBubble, largestBubble; // of the template, for a line of text
    float lowest = 0;
};
