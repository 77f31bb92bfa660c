// UiInGameDpsSetting: who of the player's side has dealt how much of its damage; the hero first, then by damage.
#pragma once

#include "core/widgets/ui_parts.h"

class UiInGameDpsSetting final : public Component
{
public:
    static void Describe(TypeBuilder<UiInGameDpsSetting>& type);

    void SetUi();

    void OnCreated() override;

private:
    Ref<UiSimple> uiDps;
    std::vector<Ref<UiSimple>> uiDpsList;
};
