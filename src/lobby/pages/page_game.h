// Page_Game: where battles begin. The next stage waits here; those won before can be played again.
#pragma once

#include "core/widgets/ui_parts.h"
#include "lobby/frame/lobby_page.h"

class UiEventTap;
class UiGuideQuest;

class Page_Game final : public LobbyPage
{
public:
    static void Describe(TypeBuilder<Page_Game>& type);

    void GoSort(int stage, float scrollPosition) override;
    void UpdateUi() override;
    void OnFrame() override; // tickets come back with time

    void OnClick_Previous() { Choose(chosen - 1); }
    void OnClick_Next() { Choose(chosen + 1); }
    void OnClick_Start();
    void OnClick_Events();
    void OnClick_Hero();

private:
    static int NewestStage(); // the first one that isn't won
    void Choose(int stage);
    void ShowTickets();

    int chosen = 0; // 0: the newest
    Ref<Label> tStage, tName, tCost, tTicket, tTicketTime;
    Ref<Image> hero;
    Ref<Object> btPrevious, btNext, cleared, btEvents;
    Ref<UiGuideQuest> guide;
    Ref<UiEventTap> events;
    std::vector<Ref<UiSimple>> monsters;
};
