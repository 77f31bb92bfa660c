// A player from the very first start on, with his finger.
#pragma once

#include "lobby/lobby_player.h"
#include "lobby/start/team_logo.h"

class NewPlayer : public LobbyPlayer
{
protected:
    static Object& OnScreen(std::string_view name)
    {
        Object* found = World::SceneRoot().FindBelow(name);
        if (!found)
            throw std::runtime_error("no object " + std::string(name));
        return *found;
    }
    static void WaitFor(eSceneType scene)
    {
        const std::string name = SceneManager::GetSceneName(scene);
        LobbyPlayer::WaitFor([&name] { return Scene::Current() == name; });
        Loop::Step();
    }
    static void WaitForButton(std::string_view name)
    {
        LobbyPlayer::WaitFor([name] {
            const Object* button = World::SceneRoot().FindBelow(name);
            return button && button->ActiveInHierarchy();
        });
    }
    // Starts the game as the main function does, after closing the last run.
    static void StartProgram()
    {
        PopUpManager::Release_Resource();
        Scene::Load(TeamLogo::kScene);
        WaitFor(eSceneType::Title);
    }
    static void SignInAsGuest()
    {
        WaitForButton("btGuest");
        Tap(OnScreen("btGuest"));
        Agree();
    }
    static void PressStart()
    {
        WaitForButton("oStart");
        Tap(OnScreen("oStart"));
    }
    // The service refuses battles that were longer than the time since their start, and in tests minutes pass in
    // seconds.
    void AgeBattle()
    {
        Change([](ServerData& save) { save.GameStartTicks -= TimeSpan::FromMinutes(20).ticks; });
    }
};
