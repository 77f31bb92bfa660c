/*
 * Owns the SessionRunner of one match on an object that outlives the scenes, and turns the
 * runner's callbacks into events and FusionNetwork objects. StartGame and JoinLobby first ask
 * PrepareReusableRunner whether this object can still serve; if not, they repeat the call on a
 * fresh instance(). ShutdownRunner ends the session and discards the object, so code after a
 * co_await has to expect that its own object is gone.
 */
#include "session/match/match_making.h"

#include "core/events/event_manager.h"
#include "core/local/local_saving.h"
#include "core/scenes/scene_manager.h"
#include "engine/device/device.h"
#include "engine/device/log.h"
#include "session/backend/backend.h"
#include "session/guild/guild_cache.h"
#include "session/match/fusion_manager.h"
#include "session/match/fusion_network.h"
#include "session/match/match_making_helper.h"

namespace {

std::map<std::string, std::string> Properties(const std::string& roomType, const std::string& roomCode)
{
    std::map<std::string, std::string> properties{{"roomType", roomType}};
    if (!roomCode.empty())
        properties["code"] = roomCode;
    // The guild's id is added just for guild rooms, and is left out when no guild is known.
    if (const GuildInfo* guild = GuildCache::Get(); guild && roomType == FusionManager::kGuild)
        properties["guildId"] = guild->inDate;
    return properties;
}

} // namespace

MatchMaking& MatchMaking::instance()
{
    // `current` is empty at first and after Discard, so a new match gets an object without the
    // state of the last one.
    if (!current) {
        Object& home = NewObject("MatchMaking");
        KeepAcrossScenes(home);
        current = home.Add<MatchMaking>();
    }
    return *current;
}

PlayerRef MatchMaking::GetOtherPlayer()
{
    for (const PlayerRef player : GetRunner()->ActivePlayers())
        if (player != GetLocalPlayer())
            return player;
    return {};
}

bool MatchMaking::IsMatching()
{
    // IsRunning alone would not do, as it is true in the lobby and while connecting, too.
    return GetRunner()->IsRunning() && GetRunner()->ActivePlayers().size() > 1;
}

void MatchMaking::OnCreated()
{
    Runner = object->Add<SessionRunner>();
    Runner->OnPlayerJoined = [this](PlayerRef player) { PlayerJoined(player); };
    Runner->OnPlayerLeft = [this](PlayerRef player) { PlayerLeft(player); };
    Runner->OnValue = [this](PlayerRef player, const std::string& name, const JsonValue& value) {
        ValueChanged(player, name, value);
    };
    Runner->OnCall = [](PlayerRef player, RPCType type, const std::string& text) {
        EventManager::Invoke_Event(UEventType::RPC, type, text, player.PlayerId);
    };
    Runner->OnSessionListUpdated = [](const std::vector<SessionInfo>& sessions) {
        EventManager::Invoke_Event(UEventType::OnSessionListUpdated, sessions);
    };
    Runner->OnShutdown = [](ShutdownReason reason) {
        FusionManager::ResetMatchData();
        EventManager::Invoke_Event(UEventType::OnMatchShutdown, reason);
    };

    const auto listen = [this] { EventManager::Add_Event(UEventType::SceneChanged, this, &MatchMaking::SceneChanged); };
    listen();
    SceneManager::Leaving.Add(this, listen); // a change of scenes removes all listeners of the event bus
    Backend::Troubled.Add(this, [this](Backend::Trouble trouble) { // he can't fight any more
        // During the battle itself the runner is left alone; in other scenes the session ends at
        // once.
        if (trouble == Backend::Trouble::OtherDevice && SceneManager::Current() != eSceneType::InGame)
            ShutdownRunner();
    });
    ping = Every(this, {.period = 1, .clock = Clock::Real}, [this] {
        // The runner measures in seconds and the event carries milliseconds: 0.08 becomes 80.
        if (Runner->IsRunning())
            EventManager::Invoke_Event(UEventType::Ping, Runner->GetPlayerRtt() * 1000);
    });
}

// ---- Beginning and ending

Task<bool> MatchMaking::PrepareReusableRunner()
{
    // The object may be destroyed during the waits below. The Ref shows this, whereas `this` would
    // dangle.
    const Ref<MatchMaking> self = this;
    if (_isShuttingDown)
        co_await _shutdownTask;
    if (!self || current.Get() != self.Get())
        co_return true;
    // A start was made but nothing runs any more: it failed or its session has ended. Such an
    // object is not used twice.
    if (!Runner->IsRunning() && _runnerStartRequested) {
        Discard();
        co_return true;
    }
    // No players means no session yet. A runner that is in the lobby is kept, and its connection
    // serves the start that follows.
    if (Runner->ActivePlayers().empty())
        co_return false;
    co_await ShutdownRunner();
    co_return true;
}

Task<StartGameResult> MatchMaking::StartGame(GameMode mode, int playerCount, std::string roomCode, std::string roomType,
                                             std::string region, std::optional<bool> enableClientSessionCreation)
{
    const bool isRetired = co_await PrepareReusableRunner();
    // From here on `this` may be gone, so only the static instance() and the parameters, which the
    // coroutine holds by value, are used.
    if (isRetired)
        co_return co_await instance().StartGame(mode, playerCount, roomCode, roomType, region,
                                                enableClientSessionCreation);
    FusionManager::ResetMatchData();
    if (roomType.empty())
        roomType = FusionManager::kMulti;
    StartGameArgs args{.mode = mode,
                       .playerCount = playerCount,
                       .sessionName = roomCode.empty() ? "" : MatchMakingHelper::GetSessionName(roomType, roomCode),
                       .region = region,
                       .enableClientSessionCreation = enableClientSessionCreation,
                       .properties = Properties(roomType, roomCode)};
    // Set before the wait, so that a start that fails or is broken off still marks the object as
    // used up. JoinLobby leaves it unset, which lets a game start on the same object.
    _runnerStartRequested = true;
    const StartGameResult result = co_await Runner->StartGame(std::move(args));
    if (!result.Ok())
        Log::Error("[MatchMaking] StartGame failed. reason={}, message={}", EnumName(result.shutdownReason),
                   result.errorMessage);
    co_return result;
}

Task<StartGameResult> MatchMaking::JoinLobby(std::string region)
{
    const bool isRetired = co_await PrepareReusableRunner();
    if (isRetired)
        co_return co_await instance().JoinLobby(region);
    const StartGameResult result = co_await Runner->JoinSessionLobby(CustomLobbyName, region);
    if (!result.Ok())
        Log::Error("Failed to Start: {}", EnumName(result.shutdownReason));
    co_return result;
}

void MatchMaking::ShutDown()
{
    FusionManager::roomType = FusionManager::kMulti;
    ShutdownRunner();
}

Task<> MatchMaking::ShutdownRunner()
{
    const Ref<MatchMaking> self = this;
    // A second caller waits for the shutdown under way instead of beginning another.
    if (_isShuttingDown) {
        co_await _shutdownTask;
        co_return;
    }
    if (!Runner->IsRunning()) {
        // Runner->Shutdown would return without raising OnShutdown here, so the match data is
        // reset by hand. An object that has not tried to start a game is kept for the next one.
        FusionManager::ResetMatchData();
        if (_runnerStartRequested)
            Discard();
        co_return;
    }
    _isShuttingDown = true;
    // Kept in a member so that others, such as a StartGame that follows, can wait for the same
    // task.
    _shutdownTask = Runner->Shutdown();
    try {
        co_await _shutdownTask;
    } catch (const std::exception& failure) {
        Log::Error("[MatchMaking] Shutdown failed. {}", failure.what());
    }
    // Discards after a failed shutdown as well. `_isShuttingDown` is not set back, since the
    // object ends with it.
    if (self)
        Discard();
}

void MatchMaking::Discard()
{
    // Cleared only if it still points here, so that a late Discard does not cut off a newer
    // object.
    if (current.Get() == this)
        current = nullptr;
    Destroy(object);
}

void MatchMaking::SceneChanged(eSceneType scene)
{
    if (scene != eSceneType::Loading_PvP && scene != eSceneType::InGame)
        ShutdownRunner();
}

// ---- In a session

void MatchMaking::PlayerJoined(PlayerRef player)
{
    EventManager::Invoke_Event(UEventType::OnPlayerJoin, player);
    // Each game introduces only its own player. The partner's FusionNetwork is made in
    // ValueChanged, when his first value arrives.
    if (player == Runner->LocalPlayer())
        FusionNetwork::Spawn(*object, player).IntroduceMe();
}

void MatchMaking::PlayerLeft(PlayerRef player)
{
    if (FusionNetwork* left = FusionManager::Find(player.PlayerId))
        Destroy(left->object);
    EventManager::Invoke_Event(UEventType::OnPlayerLeft, player);
}

void MatchMaking::ValueChanged(PlayerRef player, const std::string& name, const JsonValue& value)
{
    // Values may come from a player who has no FusionNetwork yet; it is made on the spot so that
    // the first value is not lost.
    FusionNetwork* data = FusionManager::Find(player.PlayerId);
    (data ? *data : FusionNetwork::Spawn(*object, player)).Receive(name, value);
}

void MatchMaking::ToLoading()
{
    if (!Runner->IsSceneAuthority())
        return;
    // Both calls become messages that keep their order: first the scene for all, then the closing
    // of the session.
    Runner->LoadScene(SceneManager::GetSceneName(eSceneType::Loading_PvP));
    Runner->CloseSession();
    if (LocalSaving::GetOption().vibe)
        Device::Vibrate();
}

void MatchMaking::ToPvP()
{
    if (Runner->IsSceneAuthority())
        Runner->LoadScene("11.PvE");
}
