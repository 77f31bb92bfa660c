// SceneManager: the one way from scene to scene. Each change first clears what must not leak into the next scene: the
// speed of time, the subscriptions of the bus, open popups. The lobby waits for the service's configuration; until that
// is there, the old scene stays on the screen.
#pragma once

#include "engine/time/event.h"

#include <cstdint>
#include <functional>
#include <string>

enum class eSceneType : int32_t
{
    None,
    Title,
    Lobby,
    Loading,
    InGame,
    Loading_PvP
};

class SceneManager
{
public:
    static eSceneType Current() { return current; } // or on the way there
    static void ChangeScene_Sync(eSceneType target);

    // For a scene that the session of several players loads by itself.
    static void PrepareExternalSceneTransition(eSceneType target) { Init(target); }

    static std::string GetSceneName(eSceneType scene);

    // Before the change. What ends here (a popup, its close action) can't ask for yet another scene.
    static inline Event<> Leaving;

    // For a program that only plays battles: what comes in place of the lobby.
    static inline std::function<void()> insteadOfLobby;

private:
    static bool Init(eSceneType target); // false inside another change

    static inline eSceneType current{};
};
