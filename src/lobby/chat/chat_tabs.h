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

// Who reads what is written in a tab: a channel, the player's guild, or one partner. He is known by his name alone
// until he was found.
struct ChatReaders
{
    VisibleChannel channel{};
    std::string id{}, nickname{};

    bool operator==(const ChatReaders& other) const
    {
        const bool isSame = id.empty() || other.id.empty() ? nickname == other.nickname : id == other.id;
        return channel == other.channel && isSame;
    }
};
ChatReaders ReadersOf(VisibleChannel channel); // now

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
    // Remembers who sends to whom. The result tells later whether that still holds: else the outcome isn't shown.
    std::function<bool()> (*sendContext)();
};

const ChatTab& TabOf(VisibleChannel channel);
