// MatchMaking: how two players come into one session, and from there to the choice of heroes and into battle.
//
//     MatchMaking::instance().StartGame(…)     both are in: each shows who he is (FusionNetwork)
//     FusionManager                            has heard both: ToLoading, the choice of heroes for both
//     Loading_PvP                              both have chosen: ToPvP, the battle for both
//
// Each session has a MatchMaking object of its own. Any scene outside the match ends the session and its object, and
// the next instance() is a new one. What happens in a session comes over the event bus: OnPlayerJoin, OnPlayerLeft,
// OnSessionListUpdated, OnMatchShutdown, Ping. Each scene decides what to do about it.
#pragma once

#include "engine/time/timer.h"
#include "session/match/session_runner.h"

class FusionNetwork;
enum class eSceneType : int32_t;

class MatchMaking final : public Component
{
public:
    static constexpr const char* CustomLobbyName = "MyCustomLobby";

    static MatchMaking& instance();
    static SessionRunner* GetRunner() { return instance().Runner; }
    static PlayerRef GetLocalPlayer() { return GetRunner()->LocalPlayer(); }
    static bool IsMe(int playerId) { return playerId == GetLocalPlayer().PlayerId; }
    static PlayerRef GetOtherPlayer(); // none when alone
    static bool IsMatching();          // somebody else is there

    // Without a code it joins any open session of the room type. `enableClientSessionCreation`: session_runner.h.
    Task<StartGameResult> StartGame(GameMode mode, int playerCount, std::string roomCode, std::string roomType,
                                    std::string region = {}, std::optional<bool> enableClientSessionCreation = {});
    Task<StartGameResult> JoinLobby(std::string region); // raises OnSessionListUpdated when it is in
    void ShutDown();                                     // a start that follows waits for it

    // Change the scene for all players; nothing without scene authority.
    void ToLoading();
    void ToPvP();

    void OnCreated() override;

private:
    Task<bool> PrepareReusableRunner(); // true: this object is gone, use the next instance()
    Task<> ShutdownRunner();
    void Discard();

    void SceneChanged(eSceneType scene);
    void PlayerJoined(PlayerRef player);
    void PlayerLeft(PlayerRef player);
    void ValueChanged(PlayerRef player, const std::string& name, const JsonValue& value);

    static inline Ref<MatchMaking> current;

    Ref<SessionRunner> Runner;
    Task<> _shutdownTask;
    bool _isShuttingDown = false;
    bool _runnerStartRequested = false;
    Timer ping;
};
