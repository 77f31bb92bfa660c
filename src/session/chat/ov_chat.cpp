/*
 * Answers for a service without hubs: nothing here waits, and both connections report themselves
 * as absent. Connecting gives false, and calls to the hubs come back with Error 1, false, an empty
 * list or none, so that callers can treat this like a lost connection. Only ApplyChatIdentity_Game
 * changes anything: it sets the player's name and guild. The questions over HTTP give an error or
 * no result in the same way.
 */
#include "engine/device/log.h"
#include "session/chat/ov.h"

class ChatClient
{
};
class WhisperClient_Game
{
};

Task<bool> OV::ChatConnect(std::string)
{
    Log::Warning("[Chat] the service has no hubs yet");
    co_return false;
}
void OV::ChatDisconnect() {}
bool OV::ChatConnected()
{
    return false;
}
std::string OV::ChatGuildId_Game()
{
    return {};
}
int OV::ChatConnectionIdentity_Game()
{
    return 0;
}
Task<bool> OV::ChatRefreshNickname()
{
    co_return true;
}
void OV::ApplyChatIdentity_Game(std::string newNickname, std::string newGuildId)
{
    nickname = std::move(newNickname);
    guildId = std::move(newGuildId);
    // Raised after both are set, so that a listener never sees the new name with the old guild.
    OnUserChanged.Raise();
}

Task<std::vector<ChatMessage>> OV::ChatJoinGlobal()
{
    co_return std::vector<ChatMessage>();
}
Task<ChatGlobalJoinResult> OV::ChatJoinGlobalChannel(int)
{
    co_return ChatGlobalJoinResult{.Error = 1};
}
Task<ChatGlobalJoinResult> OV::ChatSwitchGlobalChannel(int)
{
    co_return ChatGlobalJoinResult{.Error = 1};
}
Task<std::vector<ChatGlobalChannelInfo>> OV::ChatGetGlobalChannels()
{
    co_return std::vector<ChatGlobalChannelInfo>();
}
Task<std::vector<ChatMessage>> OV::ChatJoinGuild()
{
    co_return std::vector<ChatMessage>();
}
Task<std::optional<std::vector<ChatMessage>>> OV::ChatJoinCoop_Game()
{
    co_return std::nullopt;
}
Task<> OV::ChatLeave(std::string)
{
    co_return;
}
Task<bool> OV::ChatSend(std::string, std::string)
{
    co_return false;
}
Task<ChatSendResult> OV::ChatSendWithResult_Game(std::string, std::string, std::function<bool()>)
{
    co_return ChatSendResult{.Error = 1};
}

// Connect in the whisper code stops at this answer, before it asks for the list of conversations.
Task<bool> OV::WhisperConnect_Game(std::string)
{
    co_return false;
}
void OV::WhisperDisconnect_Game() {}
bool OV::WhisperConnected_Game()
{
    return false;
}
Task<WhisperConversationListResult_Game> OV::WhisperGetConversations_Game()
{
    co_return WhisperConversationListResult_Game{.Error = 1};
}
Task<WhisperOpenResult_Game> OV::WhisperOpenConversation_Game(std::string uid, std::string name)
{
    // The partner comes back as he was asked for, and the restriction is not 0, which would mean
    // that he can be written to.
    co_return WhisperOpenResult_Game{.Error = 1, .TargetUid = uid, .TargetNickname = name, .SendRestriction = 1};
}
Task<WhisperSendResult_Game> OV::WhisperSend_Game(std::string, std::string, std::string)
{
    co_return WhisperSendResult_Game{.Error = 1};
}
Task<WhisperBlockResult_Game> OV::WhisperSetBlocked_Game(std::string, std::string, bool blocked)
{
    co_return WhisperBlockResult_Game{.Error = 1, .Blocked = blocked};
}
Task<WhisperMarkReadResult_Game> OV::WhisperMarkRead_Game(std::string, std::string)
{
    co_return WhisperMarkReadResult_Game{.Error = 1};
}

Task<std::pair<std::string, Shared::OVError>> OV::TranslateChat(std::string, std::string, std::string)
{
    co_return std::pair(std::string(), Shared::OVErrors::ChatTranslationUnavailable);
}
Task<std::pair<std::optional<std::vector<ChatCandidate_Game>>, Shared::OVError>> OV::SearchChatUser_Game(std::string)
{
    // No list rather than an empty one, which would say that nobody has this name.
    co_return std::pair(std::optional<std::vector<ChatCandidate_Game>>(), Shared::OVErrors::NetworkError);
}
Task<std::optional<std::map<std::string, int>>> OV::GetChatHeroIds_Game(std::vector<std::string>)
{
    co_return std::nullopt;
}
