// UiSynergyManager: a cell for each synergy that the player has a part of, with how much of it he holds.
#pragma once

#include "core/widgets/ui_parts.h"
#include "engine/time/timer.h"

class UiSynergyManager final : public Component
{
public:
    static void Describe(TypeBuilder<UiSynergyManager>& type);

    void OnCreated() override;

private:
    void SynergyChanged();
    void EndHint();

    int leftMaxCount = 8; // cells of the first row; the others go to the second
    Ref<Object> oImage, tRightContainer;
    Ref<Object> readHint; // invites to read about synergies, until the player has done so or seen it long enough
    Timer hintTime;
    Ref<UiSimple> uiElement;
    std::vector<Ref<UiSimple>> listUis;
};
