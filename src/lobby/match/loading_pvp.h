// Loading_PvP: the scene where the two players of a match choose who and what fights. Each goes through nine phases at
// his own pace, with two offers and a few seconds for each, and sees what the other takes. The battle follows when both
// have chosen everything.
#pragma once

#include "core/scenes/scene_parent.h"
#include "engine/text/label.h"
#include "engine/time/task.h"
#include "hud/ui_room_manager.h"
#include "lobby/match/ui_selection_menu.h"
#include "lobby/match/ui_selection_user.h"

class Loading_PvP final : public SceneParent
{
public:
    static void Describe(TypeBuilder<Loading_PvP>& type);

    void EscPopup() override;
    bool IsAtStake() const override;
    std::string LeaveQuestion() const override;
    void OnCreated() override;
    void OnFirstFrame() override;
    void OnFrame() override;

private:
    static int MapId();
    Task<> GameStart();

    void SetPhase(PickPhase phase);
    void Pick(int idx); // in the current phase, and on to the next
    void SettingInGame() const;

    void FusionPickChanged();
    void OnPlayerLeft();
    void OnMatchShutdown(ShutdownReason reason);
    void GoHome(const char* why);

    Ref<Label> tTimer, tSelection;
    Ref<UiSelectionUser> _me, _other;
    Ref<UiSelectionMenu> _menu;
    std::vector<Ref<Object>> l_checkmarks; // by phase
    Ref<UiRoomManager> uiRoomManager;

    PickPhase _phase{};
    float timeLeft = 0;    // of the phase, or until the battle
    bool isFinal = false;  // both have chosen
    bool mayFight = false; // the service has allowed the battle
};
