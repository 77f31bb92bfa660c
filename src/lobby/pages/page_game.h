// Page_Game: where battles begin. The next stage waits here, everything else that can be played stands behind the
// button of the modes, and what runs for a while has its buttons at the sides.
#pragma once

#include "core/widgets/ui_parts.h"
#include "lobby/frame/lobby_page.h"
#include "rules/text/date_time.h"

class UIPopUp;
class UiEventTap;
class UiGuideQuest;

class Page_Game final : public LobbyPage
{
public:
    static void Describe(TypeBuilder<Page_Game>& type);

    static void CheckTicker(DateTime serverTime); // the badges of all that this page leads to
    // Shows above the button's caption how much time is left for what it leads to, once that is little.
    static void SetDaysLeft(Object* btn, TimeSpan left);

    void ShowPage(int newSort, float scrollPosition) override; // quests also name modes' tabs and popups
    void UpdateUi() override;
    bool GoBack() override;                    // closes the choice of events
    void OnFrame() override { ShowTickets(); } // tickets come back with time
    void OnCreated() override;

    UIPopUp* GameStart(); // the choice of modes, or the tutorial that is to be finished first

    void OnClick_Start(); // the stage that the page shows
    void OnClick_GameStart() { GameStart(); }
    void OnClick_Hero();
    void OnClick_Event();
    void OnClick_Guild();
    void OnClick_Friends();
    void OnClick_EventShop2();

private:
    void OnPopup();
    void ShowStage();
    void ShowLand(int newLook);
    void ShowFeatures();
    void ShowTickets();

    Ref<Label> tStage, tName, tEnterCost, tTicket, tTicketTime;
    Ref<Image> hero;
    Ref<Object> around, land; // `land` is the scenery around the hero, in the stage's look
    int look = 0;
    Ref<Object> btStart, btModes;
    Ref<Object> modeReward; // badge of btModes: a reward waits there
    Ref<Object> way;        // what tutorials point at, on the button that leads on
    std::vector<Ref<UiSimple>> monsters;
    Ref<UiGuideQuest> _uiGuideQuest;
    Ref<UiEventTap> oUiEventTap;
    Ref<Object> oSeasonPass, oInviteFriend, oEvent, oBtnAttendance, oBtnFirstPurchase, oBtnGuild, oBtnEventShop,
        oBtnEventPass, oBtnHeroPass, oBtnEventApology, oBtnQuest, oBtnFriends;
};
