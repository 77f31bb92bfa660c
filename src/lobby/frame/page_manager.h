// PageManager: shows one page of the lobby at a time, as the bar at the bottom or anybody else asks for it.
//
//     PageManager::GoTo(PageType::Unit, 2);      // to its tab 2, also when it is open already
#pragma once

#include "core/widgets/ui_button.h"
#include "core/widgets/ui_parts.h"
#include "lobby/frame/lobby_page.h"
#include "rules/units/unit_types.h"

#include <map>

// A button of the bar. While its page doesn't exist it is hidden, while the page is locked it tells when it opens.
class LobbyBtn final : public Component
{
public:
    static void Describe(TypeBuilder<LobbyBtn>& type);

    void SetBtnType(PageType type);
    void Choose(bool isCurrent) { current->Set(isCurrent); }
    PageType Page() const { return pageType; }

    void OnClick_Btn();

private:
    PageType pageType{};
    Ref<OnOff> lock;    // on: open
    Ref<OnOff> current; // on: this page is shown
    Ref<Label> label;
};

class PageManager final : public Component
{
public:
    static inline SceneInstance<PageManager> instance;
    static PageType Current() { return pageType; } // Max without one
    static UnitType heroType();                    // of the current preset

    static void Describe(TypeBuilder<PageManager>& type);

    static void GoTo(PageType page, int sort);
    static LobbyPage* GetPage(PageType page); // none when it hasn't been shown or doesn't exist

    void OnCreated() override;
    void OnFirstFrame() override;

private:
    void OnPageBtn(PageType next, int sort, bool isForced);
    void RefreshButtons();
    LobbyPage* Make(PageType page);

    static inline PageType pageType = PageType::Max;
    Ref<Object> pages; // their parent
    std::vector<Ref<LobbyBtn>> buttons;
    std::map<PageType, Ref<LobbyPage>> shown;
};
