/*
 * Runs the session of this player, over a MatchClient or, in single mode, without one. Connect
 * brings up the client, StartGame or JoinSessionLobby asks the relay, and Begin opens the session.
 * From then on Hear applies each message to the players or the scene, or passes it to a listener.
 * `client` may change during a wait, so the steps after one compare it with the client they asked.
 * End clears the state and leaves the client to its caller.
 */
#include "session/match/session_runner.h"

#include "core/config/server_chart_loader.h"
#include "core/scenes/scene_manager.h"
#include "engine/device/application.h"
#include "engine/device/log.h"
#include "engine/objects/world.h"
#include "engine/time/timer.h"
#include "rules/charts/chart_manager.h"
#include "session/match/match_client.h"
#include "session/ov/ov.h"

namespace {

using Kind = MatchMessage::Kind;

constexpr float kLeaving = 2; // seconds after which his own game goes on, even without the service's answer

ShutdownReason ReasonOf(int authError)
{
    switch (authError) {
    case ChatAuthError::kBadToken:
        return ShutdownReason::InvalidAuthentication;
    case ChatAuthError::kBlocked:
        return ShutdownReason::CustomAuthenticationFailed;
    // Every other error of signing in counts as a refused connection.
    default:
        return ShutdownReason::ConnectionRefused;
    }
}

StartGameResult Explain(const std::exception& failure)
{
    // A cast to a pointer gives null instead of throwing if the type does not fit. Whatever is
    // neither a timeout nor an RpcFailure becomes Error.
    const bool isLate = dynamic_cast<const TaskTimedOut*>(&failure);
    const bool isLost = dynamic_cast<const RpcFailure*>(&failure);
    return {isLate   ? ShutdownReason::OperationTimeout
            : isLost ? ShutdownReason::ConnectionRefused
                     : ShutdownReason::Error,
            failure.what()};
}

// Sends his last messages before he leaves, as they may end the partner's battle.
Task<> SayGoodbye(std::shared_ptr<MatchClient> client)
{
    // The coroutine holds the client by its shared_ptr, so the goodbye can go on after the runner
    // has let go of it or is gone.
    co_await client->Leave();
    client->Dispose();
}

} // namespace

std::string SessionRunner::AppVersion()
{
    return Application::kVersion;
}

// ---- In and out

Task<StartGameResult> SessionRunner::Connect()
{
    // The connection made for the lobby is used again for the game.
    if (client && client->Connected())
        co_return StartGameResult();
    if (const auto broken = End())
        broken->Dispose();
    const Ref<SessionRunner> self = this;
    const auto attempt = MatchClient::Begin(OV::MakeHubAccess(OV::Language()));
    attempt->OnMessage = [this](const MatchMessage& message) { Hear(message); };
    attempt->OnLost = [this] { Lose(); };
    // Set before the wait, so that IsRunning is true while connecting and Shutdown can break the
    // attempt off.
    client = attempt;
    StartGameResult result;
    try {
        const ChatAuthResult auth = co_await attempt->ConnectAsync();
        if (!auth.Ok)
            result = {ReasonOf(auth.Error), "not signed in"};
    } catch (const std::exception& failure) {
        result = Explain(failure);
    }
    // If the client was exchanged during the wait, whoever did so has taken care of this attempt,
    // and End would hit the newer one.
    if (self && client == attempt && !result.Ok())
        End()->Dispose();
    co_return result;
}

Task<StartGameResult> SessionRunner::StartGame(StartGameArgs args)
{
    SessionInfo wanted{args.sessionName, args.region, args.properties, args.playerCount};
    // Without a client he is player 1 and alone, so he has scene authority, and LoadScene works
    // without the relay.
    if (args.mode == GameMode::Single) {
        Begin(std::move(wanted), {1});
        co_return StartGameResult();
    }
    const Ref<SessionRunner> self = this;
    StartGameResult result = co_await Connect();
    if (!result.Ok())
        co_return result;
    const auto asked = client;
    MatchEntry entry;
    try {
        const MatchStart start{std::move(wanted), args.enableClientSessionCreation, AppVersion(),
                               ChartManager::Fingerprint(), ServerChartLoader::Shown()};
        entry = co_await asked->Start(start);
        // A refusal by the relay comes as a reason in its answer; exceptions stand for calls that
        // failed.
        result.shutdownReason = entry.reason;
    } catch (const std::exception& failure) {
        result = Explain(failure);
    }
    // Tested before Begin and End, which would otherwise touch a destroyed runner or the session
    // of a later start.
    if (!self || client != asked) // the player has left meanwhile
        co_return StartGameResult{ShutdownReason::GameClosed, "ended while it began"};
    if (result.Ok())
        Begin(entry.session, {entry.player});
    else
        End()->Dispose();
    co_return result;
}

Task<StartGameResult> SessionRunner::JoinSessionLobby(std::string, std::string region)
{
    const Ref<SessionRunner> self = this;
    StartGameResult result = co_await Connect();
    if (!result.Ok())
        co_return result;
    const auto asked = client;
    MatchList list;
    try {
        list = co_await asked->List(region);
        result.shutdownReason = list.reason;
    } catch (const std::exception& failure) {
        result = Explain(failure);
    }
    if (!self || client != asked)
        co_return StartGameResult{ShutdownReason::GameClosed, "ended while it began"};
    if (!result.Ok())
        End()->Dispose();
    else
        NextFrame(this, 1, [this, asked, sessions = std::move(list.sessions)] {
            // The list is given out one frame after the answer, and by then the lobby may have
            // been left or the client replaced.
            if (client == asked && OnSessionListUpdated)
                OnSessionListUpdated(sessions);
        });
    co_return result;
}

void SessionRunner::Begin(SessionInfo info, PlayerRef player)
{
    // The session and the local player must be set before Hear: it drops messages without a
    // session, and listeners compare the new player with LocalPlayer.
    session = std::move(info);
    local = player;
    Loop::SetRunInBackground(client != nullptr); // else the others would wait for him
    Hear({.kind = Kind::Joined, .player = player.PlayerId});
}

std::shared_ptr<MatchClient> SessionRunner::End()
{
    if (session)
        Loop::SetRunInBackground(false);
    session.reset();
    local = {};
    players.clear();
    // The caller now owns the client and must dispose of it or say goodbye. It is null in single
    // mode.
    return std::exchange(client, nullptr);
}

Task<> SessionRunner::Shutdown(ShutdownReason reason)
{
    if (!IsRunning())
        co_return;
    RunToEnd();
    const Ref<SessionRunner> self = this;
    // End comes before the goodbye, so IsRunning is false at once and a second Shutdown returns
    // without doing anything.
    if (const auto left = End()) {
        try {
            co_await WithTimeout(SayGoodbye(left), kLeaving);
        } catch (const TaskTimedOut&) { // SayGoodbye runs on by itself
        }
    }
    // The runner may have been destroyed while the goodbye was on its way.
    if (self && OnShutdown)
        OnShutdown(reason);
}

void SessionRunner::Lose()
{
    // No goodbye here: MatchClient has emptied its session before it raises OnLost, and Leave
    // would return at once.
    End()->Dispose();
    if (OnShutdown)
        OnShutdown(ShutdownReason::ServiceTimeout);
}

void SessionRunner::OnQuit()
{
    Loop::AwaitAtQuit(Shutdown());
}

void SessionRunner::OnRemoved()
{
    // Does nothing after an orderly Shutdown; it counts when the object is removed in the middle
    // of a session.
    Shutdown();
}

// ---- The state of the session

bool SessionRunner::IsRunning() const
{
    // Also true in the lobby and while connecting, when there is a client but no session.
    return session || client;
}

const SessionInfo* SessionRunner::GetSessionInfo() const
{
    return session ? &*session : nullptr;
}

PlayerRef SessionRunner::LocalPlayer() const
{
    return local;
}

const std::vector<PlayerRef>& SessionRunner::ActivePlayers() const
{
    return players;
}

double SessionRunner::GetPlayerRtt() const
{
    return client ? client->Rtt() : 0;
}

bool SessionRunner::IsSceneAuthority() const
{
    // Hear keeps the players sorted by number, so the lowest has the authority. If player 1
    // leaves, it passes to player 2.
    return !players.empty() && players.front() == local;
}

// ---- Messages to and from the others

void SessionRunner::Say(MatchMessage message)
{
    // Without a client or a session the message is dropped, so callers need not ask whether they
    // play alone.
    if (session && client)
        client->Say(std::move(message));
}

void SessionRunner::SetValue(const std::string& name, JsonValue value)
{
    Say({.kind = Kind::Value, .text = name, .value = std::move(value)});
}

void SessionRunner::Call(RPCType type, const std::string& text)
{
    // The type travels as a number in the value, and Hear turns it back.
    Say({.kind = Kind::Call, .text = text, .value = static_cast<int>(type)});
}

void SessionRunner::LoadScene(const std::string& name)
{
    if (!IsSceneAuthority())
        return;
    // Nothing is loaded here yet: the scene changes when Hear gets a Load message. Without a
    // client this one is heard a frame later.
    MatchMessage load{.kind = Kind::Load, .text = name};
    if (client)
        client->Say(std::move(load));
    else
        NextFrame(this, 1, [this, load] { Hear(load); });
}

void SessionRunner::CloseSession()
{
    Say({.kind = Kind::Close});
}

void SessionRunner::Hear(const MatchMessage& message)
{
    if (!session)
        return;
    const PlayerRef player{message.player};
    // A listener that is not set is passed over.
    const auto tell = [](const auto& listener, const auto&... arguments) {
        if (listener)
            listener(arguments...);
    };
    switch (message.kind) {
    case Kind::Joined:
        // Inserted by number: 2 goes between 1 and 3. The list is changed before the listener is
        // told, so ActivePlayers already fits the event.
        players.insert(std::ranges::lower_bound(players, player.PlayerId, {}, &PlayerRef::PlayerId), player);
        return tell(OnPlayerJoined, player);
    case Kind::Left:
        std::erase(players, player);
        return tell(OnPlayerLeft, player);
    case Kind::Value:
        return tell(OnValue, player, message.text, message.value);
    case Kind::Call:
        return tell(OnCall, player, static_cast<RPCType>(message.value.ToInt()), message.text);
    case Kind::Load:
        // The first of kScenes is taken as Loading_PvP and any other name as InGame, so a further
        // scene would need a case of its own.
        SceneManager::PrepareExternalSceneTransition(message.text == MatchRules::kScenes[0] ? eSceneType::Loading_PvP
                                                                                            : eSceneType::InGame);
        return Scene::Load(message.text);
    case Kind::Close:
        return;
    }
}
