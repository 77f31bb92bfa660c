// OV's connection for whispers.
#include "engine/device/log.h"
#include "session/chat/whisper_client.h"
#include "session/ov/ov.h"

namespace {

// Turns the caller's prepared result into a failed one. The check for SendRestriction is made at
// compile time, so results without that field can use this, too.
template <class Result>
Result Fail(Result failure, int32_t error)
{
    failure.Error = error;
    if constexpr (requires { failure.SendRestriction; })
        failure.SendRestriction = error;
    return failure;
}

// Every whisper request passes here. The client is held by value, so it lives until the answer
// comes even if WhisperDisconnect_Game drops it meanwhile. `failure` is returned, with an error
// filled in, when there is no connection or no answer; a real answer is returned as it came, with
// its own error.
template <class Result, class... Arguments>
Task<Result> Ask(std::shared_ptr<WhisperClient_Game> client, Result failure, std::string method, Arguments... arguments)
{
    if (!client || !client->Connected())
        co_return Fail(failure, WhisperError::kNoConnection);
    std::optional<Result> result = co_await client->Ask<std::optional<Result>>(method, arguments...);
    co_return result ? std::move(*result) : Fail(failure, WhisperError::kEmptyAnswer);
}

} // namespace

Task<bool> OV::WhisperConnect_Game(std::string sourceLanguage)
{
    // The old connection goes first, even if the player turns out to be blocked, so there is one
    // client at most.
    WhisperDisconnect_Game();
    if (IsBlocked())
        co_return false;
    const auto client = std::make_shared<WhisperClient_Game>(MakeHubAccess(std::move(sourceLanguage)));
    // Stored before connecting, so that a disconnect or a second connect during the wait can find
    // this client and replace it.
    whisperClient_Game = client;
    // The handlers are set before ConnectAsync, so that nothing that comes while connecting is
    // missed.
    client->OnMessage = [](const WhisperMessage_Game& message) { OnWhisperMessage_Game.Raise(message); };
    client->OnConnectionChanged = [](bool isConnected) { OnWhisperConnectionChanged_Game.Raise(isConnected); };
    client->OnGivenUp = [](int error) {
        WhisperDisconnect_Game();
        TakeRefusal(error);
    };
    ChatAuthResult result;
    try {
        result = co_await client->ConnectAsync();
    } catch (const std::exception& failure) {
        Log::Warning("[Whisper] 접속 오류: {}", failure.what());
        // An exception becomes an ordinary refusal, so both kinds of failure are cleaned up by the
        // same lines below.
        result.Error = ChatAuthError::kNoAnswer;
    }
    // If another call replaced or dropped the client during the wait, this attempt returns false
    // and leaves the newer client alone, even if its own connection worked.
    if (client != whisperClient_Game || result.Ok)
        co_return client == whisperClient_Game;
    Log::Error("[Whisper] 접속 실패: error={}", result.Error);
    WhisperDisconnect_Game();
    TakeRefusal(result.Error);
    co_return false;
}

void OV::WhisperDisconnect_Game()
{
    // Must be read before the exchange, after which there is no client to ask.
    const bool wasConnected = WhisperConnected_Game();
    // The shared pointer is emptied before Dispose, so code that runs during it already finds no
    // connection. A second call finds null and does nothing.
    if (const auto client = std::exchange(whisperClient_Game, nullptr))
        client->Dispose();
    if (wasConnected)
        OnWhisperConnectionChanged_Game.Raise(false);
}

bool OV::WhisperConnected_Game()
{
    return whisperClient_Game && whisperClient_Game->Connected();
}

Task<WhisperConversationListResult_Game> OV::WhisperGetConversations_Game()
{
    return Ask(whisperClient_Game, WhisperConversationListResult_Game(), "GetConversationsAsync");
}

Task<WhisperOpenResult_Game> OV::WhisperOpenConversation_Game(std::string targetUid, std::string targetNickname)
{
    const WhisperTargetRequest_Game request{targetUid, targetNickname};
    // Carries the target, so that a failed answer still tells whom it was about.
    const WhisperOpenResult_Game failure{.TargetUid = targetUid, .TargetNickname = targetNickname};
    return Ask(whisperClient_Game, failure, "OpenConversationAsync", request);
}

Task<WhisperSendResult_Game> OV::WhisperSend_Game(std::string targetUid, std::string targetNickname, std::string text)
{
    const WhisperSendRequest_Game request{targetUid, targetNickname, text, HeroId()};
    return Ask(whisperClient_Game, WhisperSendResult_Game(), "SendAsync", request);
}

Task<WhisperBlockResult_Game> OV::WhisperSetBlocked_Game(std::string targetUid, std::string targetNickname,
                                                         bool blocked)
{
    const WhisperBlockRequest_Game request{targetUid, targetNickname, blocked};
    // A failed result repeats the wanted value in Blocked, so Error has to be read first.
    return Ask(whisperClient_Game, WhisperBlockResult_Game{.Blocked = blocked}, "SetBlockedAsync", request);
}

Task<WhisperMarkReadResult_Game> OV::WhisperMarkRead_Game(std::string targetUid, std::string readThroughMessageId)
{
    const WhisperMarkReadRequest_Game request{targetUid, readThroughMessageId};
    return Ask(whisperClient_Game, WhisperMarkReadResult_Game(), "MarkReadAsync", request);
}
