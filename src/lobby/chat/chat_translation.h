// Translations of other players' lines, asked for by a button beside each.
#pragma once

#include "engine/time/event.h"
#include "rules/shared/chat_records.h"

#include <optional>
#include <string>

struct ChatTranslation
{
    enum class State
    {
        Offered,
        Running,
        Done
    };
    State state{};
    std::string text; // when it is done

    std::string Caption() const; // of the button

    // None for lines that aren't translated: the player's own, the system's, those of blocked players; and for all
    // while there is no translator. `key` is that of the line's row.
    static std::optional<ChatTranslation> Of(const ChatMessage& message, const std::string& key);
    static void Begin(const ChatMessage& message, const std::string& key);
    static inline Event<> Changed;
};
