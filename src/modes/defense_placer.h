// DefensePlacer: takes the player's place on the grid of the defense when a battle plays by itself. Each card that
// waits goes near the nexus, to where the fewest stand.
#pragma once

#include "engine/objects/component.h"

class DefensePlacer final : public Component
{
public:
    void OnFrame() override;

private:
    float second = 0; // until it looks at the cards again
};
