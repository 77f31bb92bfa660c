#include "lobby/chat/chat_tabs.h"

#include "engine/text/strings.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"
#include "session/chat/game_chat_session.h"
#include "session/ov/ov.h"

#include <array>

namespace {

using Chat = GameChatSession;

std::string Hint(const char* key, bool canSend, const std::string& status)
{
    return canSend || Trim(status).empty() ? Lan::Get(key) : status;
}

std::string WhisperHint()
{
    const std::string partner = Chat::SelectedWhisperTargetNickname_Game();
    if (Trim(partner).empty())
        return Lan::Get("Str_ChatWhisperChooseUser");
    return Format(
        Hint("Str_ChatWhisperInputPlaceholder", Chat::CanSendSelectedWhisper_Game(), Chat::WhisperStatusText_Game()),
        partner);
}

std::function<bool()> GlobalContext()
{
    return [generation = Chat::GlobalSendContextGeneration_Game(), user = OV::UserId()] {
        return Chat::IsCurrentGlobalSendContext_Game(generation, user);
    };
}

std::function<bool()> GuildContext()
{
    return [generation = Chat::GuildSendContextGeneration_Game(), user = OV::UserId()] {
        return Chat::IsCurrentGuildSendContext_Game(generation, user);
    };
}

std::function<bool()> WhisperContext()
{
    return [generation = Chat::WhisperSendContextGeneration_Game(),
            selection = Chat::WhisperSendContextSelectionVersion_Game(), user = OV::UserId(),
            partner = Chat::SelectedWhisperTargetUid_Game()] {
        return Chat::IsCurrentWhisperSendContext_Game(generation, selection, user, partner);
    };
}

// During a battle for two without a chat, the first tab shows the battle's notices alone.
const std::array kTabs{
    ChatTab{
        .category = "전체_Category",
        .label = [] { return Lan::Get(Chat::IsBattleNoticeReadOnly_Game() ? "Str_ChatCoopNotice" : "Str_ChatGlobal"); },
        .title =
            [] { return Lan::Get(Chat::IsBattleNoticeReadOnly_Game() ? "Str_ChatCoopNotice" : "Str_ChatGlobalTitle"); },
        .placeholder =
            [] {
                return Lan::Get(Chat::IsBattleNoticeReadOnly_Game() ? "Str_ChatCoopNoticeReadOnly"
                                                                    : "Str_ChatInputPlaceholder");
            },
        .status = &Chat::StatusText,
        .empty =
            [] {
                return Chat::HasBattleNoticeContext_Game() ? Lan::Get("Str_ChatCoopNoticeEmpty") : Chat::StatusText();
            },
        .messages = &Chat::GetGlobalDisplayMessages_Game,
        .canSend = [] { return !Chat::IsBattleNoticeReadOnly_Game(); },
        .send = &Chat::SendGlobalAsync,
        .sendFailed = "Str_ChatSendFailed",
        .sendContext = &GlobalContext},
    ChatTab{.category = "길드_Category",
            .label = [] { return Lan::Get("Str_ChatGuild"); },
            .title = [] { return Lan::Get("Str_ChatGuildTitle"); },
            .placeholder =
                [] {
                    return Hint("Str_ChatGuildInputPlaceholder", Chat::CanSendGuild_Game(),
                                Chat::GuildStatusText_Game());
                },
            .status = &Chat::GuildStatusText_Game,
            .empty = &Chat::GuildStatusText_Game,
            .messages = &Chat::GetGuildMessages_Game,
            .canSend = &Chat::CanSendGuild_Game,
            .send = &Chat::SendGuildAsync_Game,
            .sendFailed = "Str_ChatGuildSendFailed",
            .sendContext = &GuildContext},
    ChatTab{.category = "귓속말_Category",
            .label = [] { return Lan::Get("Str_ChatWhisper"); },
            .title = [] { return Lan::Get("Str_ChatWhisper"); },
            .placeholder = &WhisperHint,
            .status = &Chat::WhisperStatusText_Game,
            .empty = &Chat::WhisperStatusText_Game,
            .messages = &Chat::GetSelectedWhisperMessages_Game,
            .canSend = &Chat::CanSendSelectedWhisper_Game,
            .send = [](std::string text) { return Chat::SendWhisperAsync_Game(std::move(text), true); },
            .sendFailed = "Str_ChatWhisperSendFailed",
            .sendContext = &WhisperContext},
    ChatTab{.category = "Coop_Category",
            .label = [] { return Lan::Get("Str_ChatCoopRecruitment"); },
            .title = [] { return Lan::Get("Str_ChatCoopRecruitment"); },
            .placeholder = [] { return Lan::Get("Str_ChatCoopPlaceholder"); },
            .status = &Chat::CoopStatusText_Game,
            .empty = &Chat::CoopStatusText_Game,
            .messages = &Chat::GetCoopMessages_Game,
            .canSend = &Chat::IsEnabled,
            .send = [](std::string text) { return Chat::SendCoopAsync_Game(std::move(text)); },
            .sendFailed = "Str_ChatSendFailed",
            .sendContext = &GlobalContext},
};

} // namespace

ChatReaders ReadersOf(VisibleChannel channel)
{
    switch (channel) {
    case VisibleChannel::Guild:
        return {channel, OV::GuildId()};
    case VisibleChannel::Whisper:
        return {channel, Chat::SelectedWhisperTargetUid_Game(), Chat::SelectedWhisperTargetNickname_Game()};
    default:
        return {channel};
    }
}

const ChatTab& TabOf(VisibleChannel channel)
{
    return kTabs[static_cast<size_t>(channel)];
}
