// What the tabs of the chat window differ in.
#pragma once

#include "engine/time/task.h"
#include "rules/shared/chat_records.h"

#include <functional>

enum class VisibleChannel
{
    Global,
    Guild,
    Whisper,
    Coop
};

struct ChatTab
{
    const char* category; // its object in the window

    std::string (*label)();
    std::string (*title)();
    std::string (*placeholder)();
    std::string (*status)(); // why it can't be used now
    std::string (*empty)();  // in place of lines
    std::vector<ChatMessage> (*messages)();

    bool (*canSend)();
    Task<bool> (*send)(std::string text);
    const char* sendFailed; // text key, when the channel itself does not say why
    // Captures who sends to whom now: while it answers true, the outcome is this player's business.
    std::function<bool()> (*sendContext)();
};

const ChatTab& TabOf(VisibleChannel channel);
