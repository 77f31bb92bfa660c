// LobbyPage: the base of the lobby's pages. A page is a class, which its own file makes known, and a template of its
// name, "Page_Unit". The frame makes it when it is first shown; a hidden one costs nothing.
//
//     class Page_Unit : public LobbyPage
//     {
//         void GoSort(int newSort, float scroll) override;   // to a tab, for quests that lead there
//         void UpdateUi() override;                          // the save has changed, or the page is shown
//     };
#pragma once

#include "engine/templates/type.h"
#include "lobby/frame/page_type.h"

class LobbyPage : public Component
{
public:
    static constexpr int kSameSort = -1; // stays on its tab
    static constexpr float kSameScroll = -1;

    virtual void GoSort(int newSort, float /*scrollPosition*/) { sort = newSort; }
    virtual void UpdateUi() {}
    virtual void ShowPage(int newSort, float scrollPosition);
    virtual void HidePage() { object->SetActive(false); }
    virtual bool GoBack() { return false; } // by the back key: false when nothing lies over the page

    void OnEnabled() override;

protected:
    int sort = 0; // the present tab, kept across visits
};
