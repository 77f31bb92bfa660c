// Page_Growth: what the player's account gives to every battle: learned abilities, and the union of heroes.
#pragma once

#include "core/widgets/tab_group.h"
#include "lobby/frame/lobby_page.h"
#include "lobby/growth/ability_growth.h"
#include "lobby/growth/ability_union.h"
#include "rules/text/date_time.h"

class Page_Growth final : public LobbyPage
{
public:
    static void Describe(TypeBuilder<Page_Growth>& type);
    static void CheckTicker(DateTime now);

    void ShowPage(int newSort, float scrollPosition) override;

    void OnClick_Menu(int menu);

private:
    void Apply();

    Ref<Ability_Growth> growth;
    Ref<Ability_Union> unionPage;
    Ref<OnOff> tabGrowth, tabUnion;
};
