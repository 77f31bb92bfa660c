// SceneParent: the root component of every scene. It gives each of them the same back key, and the question before the
// window's X ends what doesn't go on without the player.
#pragma once

#include "engine/objects/component.h"

#include <functional>
#include <string>

class SceneParent : public Component
{
public:
    // The back key while no popup is open: asks whether to leave the game.
    virtual void EscPopup();

    virtual bool IsAtStake() const { return false; } // whether something is lost when the game ends now
    virtual std::string LeaveQuestion() const;       // names what is lost
    void AskToLeave(std::function<void()> leave);

    void OnFrame() override;
};
