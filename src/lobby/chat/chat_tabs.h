// For whom the player writes in the chat window, and what its tabs differ in.
#pragma once

#include "engine/time/task.h"
#include "rules/shared/chat_records.h"

enum class VisibleChannel
{
    Global,
    Guild,
    Whisper,
    Coop
};

// Who reads a line: all in a channel, the player's guild, or one partner, who is known by his name alone until he was
// found.
struct ChatReaders
{
    VisibleChannel channel{};
    std::string id{}, nickname{};
    bool isNobody = false; // no player has that name

    bool IsName() const { return id.empty() && !nickname.empty(); } // of a partner who wasn't found yet
    bool operator==(const ChatReaders& other) const
    {
        const bool isByName = channel == VisibleChannel::Whisper && (id.empty() || other.id.empty());
        return channel == other.channel && (isByName ? nickname == other.nickname : id == other.id);
    }
};

bool IsSelected(const ChatReaders& partner); // his conversation is the selected one

struct FoundPartner
{
    std::string id;
    const char* trouble = nullptr; // key of the text that tells why there is none
    bool isNobody = false;
};
Task<FoundPartner> FindPartner(std::string nickname);

struct ChatTab
{
    const char* category; // its object in the window

    std::string (*label)();
    std::string (*title)();
    bool (*canWrite)(const ChatReaders& readers);
    std::string (*placeholder)(const ChatReaders& readers);
    std::string (*empty)(const ChatReaders& readers); // in place of lines
    std::vector<ChatMessage> (*messages)(const ChatReaders& readers);
    Task<std::string> (*send)(ChatReaders readers, std::string text); // gives why it didn't go out; empty: it did
};

const ChatTab& TabOf(VisibleChannel channel);
