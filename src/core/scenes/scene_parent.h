// SceneParent: the root component of every scene. It gives each of them the same back key.
#pragma once

#include "engine/objects/component.h"

class SceneParent : public Component
{
public:
    // The back key while no popup is open: asks whether to leave the game.
    virtual void EscPopup();

    void OnFrame() override;
};
