// SessionRunner: this player's end of a session in which a few players meet. The service passes on what they tell each
// other; no player's game is the host of the others.
//
// - Values belong to the player who sets them, and everybody can read them. One that is set several times in a frame is
//   sent once, and players who join later get all values. Calls reach the others once each, in order.
// - A broken connection is mended without anybody noticing. After 15 s it is given up: OnShutdown.
// - A session runs on while the window is minimised.
// A runner serves one session; the next one needs a new runner.
#pragma once

#include "engine/json/json_value.h"
#include "engine/objects/component.h"
#include "engine/time/task.h"
#include "rules/match/match_wire.h"

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

class MatchClient;

struct PlayerRef // none outside a session
{
    int PlayerId = 0; // from 1, the lowest that is free
    explicit operator bool() const { return PlayerId != 0; }
    bool operator==(const PlayerRef&) const = default;
};

enum class GameMode
{
    Shared,
    Single // alone, without the service
};

struct StartGameArgs
{
    GameMode mode = GameMode::Shared;
    int playerCount = 0;
    std::string sessionName{}; // empty: any open one with the same properties, or else a new one
    std::string region{};      // empty: the service's own
    std::optional<bool> enableClientSessionCreation{}; // whether to begin a new one; false only joins. A new one of a
                                                       // name that is taken is refused
    std::map<std::string, std::string> properties{};
};

struct StartGameResult
{
    ShutdownReason shutdownReason = ShutdownReason::Ok;
    std::string errorMessage{};
    bool Ok() const { return shutdownReason == ShutdownReason::Ok; }
};

class SessionRunner final : public Component
{
public:
    static std::string AppVersion(); // players of different ones don't meet

    Task<StartGameResult> StartGame(StartGameArgs args); // Ok: this player is in, others may yet come
    Task<StartGameResult> JoinSessionLobby(std::string lobby, std::string region);
    Task<> Shutdown(ShutdownReason reason = ShutdownReason::Ok); // leaves, and says so to the service

    bool IsRunning() const; // in a lobby or a session
    bool IsSinglePlayer() const { return session && !client; }
    const SessionInfo* GetSessionInfo() const;           // none outside a session
    PlayerRef LocalPlayer() const;                       // none outside a session
    const std::vector<PlayerRef>& ActivePlayers() const; // all in the session, this player too, by id
    double GetPlayerRtt() const;                         // seconds
    bool IsSceneAuthority() const;                       // has the lowest id: loads the scenes for all, each once

    void SetValue(const std::string& name, JsonValue value); // a text or a number
    void Call(RPCType type, const std::string& text);        // to all others
    void LoadScene(const std::string& name);                 // for all; only with scene authority
    void CloseSession();                                     // nobody else can join

    // On the main thread, once a frame.
    std::function<void(PlayerRef)> OnPlayerJoined, OnPlayerLeft; // first this player, then those already there
    std::function<void(PlayerRef, const std::string& name, const JsonValue& value)> OnValue; // of others
    std::function<void(PlayerRef, RPCType type, const std::string& text)> OnCall;            // of others
    std::function<void(const std::vector<SessionInfo>&)> OnSessionListUpdated;
    std::function<void(ShutdownReason)> OnShutdown; // once, however the session ends

    void OnQuit() override;
    void OnRemoved() override; // leaves, without calling the functions above

private:
    Task<StartGameResult> Connect();
    void Begin(SessionInfo info, PlayerRef player);
    std::shared_ptr<MatchClient> End();
    void Lose();
    void Hear(const MatchMessage& message);
    void Say(MatchMessage message);

    std::shared_ptr<MatchClient> client; // none when the player is alone
    std::optional<SessionInfo> session;
    PlayerRef local;
    std::vector<PlayerRef> players;
};
