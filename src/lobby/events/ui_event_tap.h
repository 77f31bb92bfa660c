// UiEventTap: the menu of the events that are running, over the game page.
#pragma once

#include "engine/widgets/image.h"

class UiEventTap final : public Component
{
public:
    static void Describe(TypeBuilder<UiEventTap>& type);

    static bool IsAny(); // something to show in it

    void Show();
    void Hide();

    void OnClick_Board();
    void OnClick_MiniGame() { OnClick_Board(); }
    void OnClick_Bingo();
    void OnClick_EventShop();
    void OnClick_EventShop2();
    void OnClick_NewHero();

private:
    Ref<Object> board, bingo, eventShop, eventShop2, newHero;
    Ref<Image> newHeroFace;
};
