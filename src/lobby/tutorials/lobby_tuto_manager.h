// LobbyTutoManager: leads the player to what has just been opened for him. Each time the lobby begins it plays the
// tutorials whose moment has come, one after the other, each once on this device. A mode is announced first, once the
// player has brought home the win that has opened it. What the lobby interrupts by beginning anew begins anew, too.
//
// A tutorial is a task that points at something, waits until the player has done what the hand asks, and points at the
// next thing (lobby_tutorials.cpp). It takes nothing away from him: he may do anything else meanwhile, and where
// something is missing the tutorial is over.
#pragma once

#include "core/tutorials/tuto_type.h"
#include "engine/time/task.h"
#include "field/effects/touch_hands.h"
#include "lobby/frame/page_type.h"

enum class eSceneType : int32_t;
enum class PopUpState : int32_t;

class LobbyTutoManager final : public Component
{
public:
    static inline SceneInstance<LobbyTutoManager> instance;
    static inline bool IsChatTutorialActive_Game = false; // the chat keeps quiet meanwhile
    static void ResetChatTutorialState_Game() { IsChatTutorialActive_Game = false; }

    static void Describe(TypeBuilder<LobbyTutoManager>& type);

    static bool TrActive(TutoType type); // there is such a place, and it is shown
    static bool IsHidden(TutoType type); // its button is hidden, as it would lead nowhere yet

    void CheckAll() { Run(CheckTuto()); }       // after the lobby's own popups
    static void TeachMode(int wonStage);        // the next CheckAll announces the mode that this stage opens
    void ShowTuto(TutoType type);               // now, whether it was played before or not
    static std::vector<std::string> Callable(); // names of those that ShowTuto plays

    void OnCreated() override;
    void OnDisabled() override { ResetChatTutorialState_Game(); }

private:
    using Routine = Task<> (LobbyTutoManager::*)();
    struct Tutorial
    {
        TutoType type;
        Routine play;
        bool onCall = true; // may be played by ShowTuto, too
    };
    static const std::vector<Tutorial>& Tutorials();
    static const Tutorial* Find(TutoType type);

    Task<> CheckTuto();
    Task<> PlayNext();
    Task<> Play(TutoType type);
    void OnSceneChanged(eSceneType next);

    // ---- The tutorials; lobby_tutorials.cpp
    Task<> Units();
    Task<> NewUnit();
    Task<> Items();
    Task<> Boxes();
    Task<> Village();
    Task<> Heroes();
    Task<> MonthlyEvent();
    Task<> GuideMission();
    Task<> Invitation();
    Task<> SeasonPass();
    Task<> Review();
    Task<> Mode(TutoType mode);

    // ---- Their steps
    bool Point(TutoType place, const char* say = nullptr); // false when there is no such place
    bool Point(const Component* target, const char* say = nullptr);
    Task<> Button(TutoType place, PopUpState opens, const char* say);
    // Taps a part of the Kelmir village, to make use of the one just drawn. False when the player fills or frees a
    // place for such parts instead, or has sold what he drew.
    Task<bool> OpenPart(int64_t partId, int64_t drawn, const char* say = nullptr);
    // Lists reuse their cells for other things whenever they are shown anew, so `find` looks the right one up in each
    // frame.
    Task<> PointInList(std::function<const Component*()> find, std::function<bool()> isOver, const char* say = nullptr);

    Ref<Ef_TouchHand_Lobby> hand;
    TutoType playing = TutoType::None;
};
