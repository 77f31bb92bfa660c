// Page_Kelmir: the player's Kelmir village. One tab draws new parts, with the village behind it; the others hold what
// he owns: bodies, companions, and pipes once he has one.
#pragma once

#include "engine/widgets/control.h"
#include "lobby/frame/lobby_page.h"
#include "lobby/kelmir/kelmir_collection.h"
#include "lobby/kelmir/kelmir_draw.h"
#include "lobby/kelmir/kelmir_world.h"
#include "rules/text/date_time.h"

class Page_Kelmir final : public LobbyPage
{
public:
    enum Page
    {
        Main,
        Kelmir,
        Creature,
        Pipe
    };

    static void Describe(TypeBuilder<Page_Kelmir>& type);
    static void CheckTicker(DateTime now);

    // For tutorials, which point at these.
    const OnOff* GetTickerTab() const; // the tab with a new part, or null
    const UiKelmirSub_Pipe& GetCollection() const { return *sub_collection; }

    void GoSort(int newSort, float scrollPosition) override;
    void ShowPage(int newSort, float scrollPosition) override;
    void UpdateUi() override;
    void HidePage() override;

    void OnClick_Page(int page);
    void OnSliderValueChanged();
    void OnClick_ZoomIn() { Zoom(-1); }
    void OnClick_ZoomOut() { Zoom(1); }

private:
    void Zoom(int steps);
    void ResetCamera();

    Ref<UiKelmirSub_Gatch> sub_main;
    Ref<UiKelmirSub_Pipe> sub_collection;
    Ref<Kelmir_World> world;
    Ref<Slider> slider;
    std::vector<Ref<OnOff>> tabs; // by page
};
