// OV's connection to the channels.
#include "core/sdk/identity_sdk.h"
#include "engine/device/log.h"
#include "rules/shared/guild_marks.h"
#include "session/backend/orvane_config.h"
#include "session/chat/chat_client.h"
#include "session/chat/whisper_client.h"
#include "session/cloud/cloud_manager.h"
#include "session/ov/ov.h"

namespace {

std::string blockedSession; // the session in which the hubs refused him: no use asking again in it

// Run anew for each request the hub access makes. The player's id is read after the first wait, as
// that may change who is signed in; without an id no token is asked for.
Task<ChatAuthRequest> MakeRequest(std::string sourceLanguage)
{
    co_await CloudManager::EnsureChatIdentity_Game(); // a service that was started anew may have another address
    ChatAuthRequest request;
    request.ProjectId = OrvaneConfig::Instance().FirebaseProject;
    request.PlayerId = OV::UserId();
    request.SourceLanguage = std::move(sourceLanguage);
    if (!request.PlayerId.empty())
        request.IdToken = co_await Sdk::identity->Token(false);
    co_return request;
}

// News that came during a break is lost, so each kind is raised once, and the listeners look for themselves.
void TellOfMissedNews()
{
    // The first two go out without a text, the channel alone being the news. The guild's needs the
    // refresh mark as its text.
    ChatMessage word;
    for (const char* channel : {ChatRules::kFriendNews, ChatRules::kMailNews}) {
        word.Channel = channel;
        OV::OnChatMessage.Raise(word);
    }
    word.Channel = ChatRules::kGuild;
    word.Text = GuildMarks::kRefresh;
    OV::OnChatMessage.Raise(word);
}

} // namespace

// Does its work in the destructor of `end`, which runs when the waiting task is destroyed. Each
// pointer is cleared before Dispose, so whatever Dispose sets off finds no connection.
Task<> OV::EndWithGame()
{
    struct End
    {
        ~End()
        {
            if (const auto client = std::exchange(chatClient, nullptr))
                client->Dispose();
            if (const auto client = std::exchange(whisperClient_Game, nullptr))
                client->Dispose();
        }
    } end;
    const Completion<> never;
    co_await never; // the main loop ends this task last of all
}

HubAccess OV::MakeHubAccess(std::string sourceLanguage)
{
    // One task for the whole program, however many accesses are made.
    static Task<> lifetime;
    if (lifetime.IsDone())
        lifetime = EndWithGame();
    // Static, so that it subscribes once and not with each connect.
    static const Subscription endsWithSession = CloudManager::SessionCleared.Add([] {
        ChatDisconnect();
        WhisperDisconnect_Game();
    });
    // A function and not a text: an address that the service tells later counts from the next
    // attempt.
    const auto address = [] {
        const std::string& fixed = OrvaneConfig::Instance().ChatEndpoint;
        return fixed.empty() ? ChatEndpoint : fixed;
    };
    return {.address = address,
            .request = [sourceLanguage = std::move(sourceLanguage)] { return MakeRequest(sourceLanguage); }};
}

// Nothing clears `blockedSession`; a new access key ends the block by itself. The first test keeps
// "nobody refused" from matching an access key that is empty too.
bool OV::IsBlocked()
{
    return !blockedSession.empty() && blockedSession == CloudManager::AccessKey();
}

// Other errors leave no trace, so a later connect may simply try again.
void OV::TakeRefusal(int error)
{
    if (error == ChatAuthError::kBadToken)
        Sdk::identity->SignOut(); // the next attempt gets a new token
    else if (error == ChatAuthError::kBlocked)
        blockedSession = CloudManager::AccessKey();
}

// Drops the old connection first, even if the player is blocked and gets no new one. The new
// client is stored before the wait, so that a disconnect or a second connect during it can be
// noticed afterwards.
Task<bool> OV::ChatConnect(std::string sourceLanguage)
{
    ChatDisconnect();
    if (IsBlocked())
        co_return false;
    const auto client = std::make_shared<ChatClient>(MakeHubAccess(std::move(sourceLanguage)));
    chatClient = client;
    ++chatConnectionCount;
    client->OnMessage = [](const ChatMessage& message) { OnChatMessage.Raise(message); };
    client->OnConnectionChanged = [](bool isConnected) {
        // When the connection is lost, or the hub has him in another guild than the game does, the
        // profile is fetched anew.
        if (!isConnected || ChatGuildId_Game() != guildId)
            CloudManager::RefreshChatProfile_Game();
        OnChatConnectionChanged.Raise(isConnected);
    };
    client->OnChannelRejoined = [](const std::string& channel, const std::vector<ChatMessage>& lines) {
        OnChatChannelRejoined.Raise(channel, lines);
    };
    client->OnGlobalChannelRejoined = [](const ChatGlobalJoinResult& result) {
        OnChatGlobalChannelRejoined.Raise(result);
        TellOfMissedNews();
    };
    client->OnGivenUp = [](int error) {
        // The order matters: the old client is gone and the refusal noted before listeners hear of
        // it, so one that calls ChatConnect at once neither loses its new client nor passes over a
        // block.
        ChatDisconnect();
        TakeRefusal(error);
        OnChatGivenUp.Raise();
    };

    ChatAuthResult result;
    try {
        result = co_await client->ConnectAsync();
    } catch (const std::exception& failure) {
        Log::Warning("[Chat] 접속 오류: {}", failure.what());
        result.Error = ChatAuthError::kNoAnswer;
    }
    if (client != chatClient)
        co_return false; // another connect or a disconnect has replaced this one
    if (!result.Ok) {
        Log::Error("[Chat] 접속 실패: error={}", result.Error);
        ChatDisconnect();
        TakeRefusal(result.Error);
        co_return false;
    }
    // A failure here doesn't end the connection. The refresh stays pending and PrepareSend repeats
    // it before the next line.
    if (result.Nickname != nickname) {
        const bool isRefreshed = co_await ChatRefreshNicknameForClient_Game(client);
        if (!isRefreshed)
            Log::Warning("[Chat] 접속 후 닉네임 동기화에 실패했습니다.");
    }
    // The refresh was another wait, in which the client may have been replaced.
    co_return client == chatClient;
}

void OV::ChatDisconnect()
{
    // The pending refresh belonged to the connection that ends here; a new one signs in with the
    // present name.
    chatNicknameRefreshPending = false;
    if (const auto client = std::exchange(chatClient, nullptr))
        client->Dispose();
}

bool OV::ChatConnected()
{
    return chatClient && chatClient->Connected();
}

std::string OV::ChatGuildId_Game()
{
    return chatClient && chatClient->Auth() ? chatClient->Auth()->GuildId : "";
}

// The count is never set back, so no two connects share a number: the first gives 1, a disconnect
// 0, the next connect 2. Failed attempts use up a number too.
int OV::ChatConnectionIdentity_Game()
{
    return chatClient ? chatConnectionCount : 0;
}

// ---- The player's name

void OV::ApplyChatIdentity_Game(std::string newNickname, std::string newGuildId)
{
    // Both are set before the event. The hub isn't told here; PrepareSend notices the new name.
    nickname = std::move(newNickname);
    guildId = std::move(newGuildId);
    OnUserChanged.Raise();
}

Task<bool> OV::ChatRefreshNickname()
{
    return ChatRefreshNicknameForClient_Game(chatClient);
}

Task<bool> OV::ChatRefreshNicknameForClient_Game(std::shared_ptr<ChatClient> client)
{
    if (!client || !client->Connected())
        co_return true; // the next sign-in brings the present name
    // Set before the wait, so that a line sent meanwhile doesn't go out under the old name but
    // asks for a refresh itself.
    chatNicknameRefreshPending = true;
    std::string problem;
    try {
        const ChatAuthResult result = co_await client->RefreshNicknameAsync();
        if (!result.Ok)
            problem = fmt::format("닉네임 갱신 실패: error={}", result.Error);
    } catch (const std::exception& failure) {
        problem = fmt::format("닉네임 갱신 오류: {}", failure.what());
    }
    // Leaves the flag alone, as it now belongs to another connection or to none.
    if (client != chatClient)
        co_return false;
    chatNicknameRefreshPending = !problem.empty();
    if (!problem.empty())
        Log::Warning("[Chat] {}", problem);
    co_return problem.empty();
}
