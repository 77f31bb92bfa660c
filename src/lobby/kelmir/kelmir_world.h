// Kelmir_World: the village of the current preset, to be looked at: the hero in the middle, a place for each body
// around him, and the companions walking about at the places that are open.
#pragma once

#include "engine/drawing/figure_view.h"
#include "engine/text/label.h"
#include "engine/time/time.h"
#include "engine/widgets/image.h"
#include "engine/widgets/scroll_view.h"
#include "rules/kelmir/kelmir_types.h"

class Animator;

// A companion that walks about. Its object lies below the view that shows it.
class LobbyKelmir_Creature final : public Component
{
public:
    void SetBody(KelmirType type, const Rect& newGround);
    void OnFrame() override;

private:
    enum class State
    {
        Idle,
        Move
    };

    void ChangeState(State newState);

    Rect ground; // in units of the world
    Ref<Object> creature;
    Ref<Animator> animator;
    float stateTimer = 0;
    State state{};
    Vec2 targetPosition;
};

// A place of the village, with its body and companions.
class LobbyKelmir_Body final : public Component
{
public:
    static void Describe(TypeBuilder<LobbyKelmir_Body>& type);

    void SetBody(KelmirType type); // None: the place is empty
    void SetCreature(std::vector<KelmirType> types);
    void UpdateUi(int unlockLevel, bool isLocked);

private:
    Ref<Image> sprKelmir;
    Ref<FigureView> trCreature; // the companions walk inside its rectangle
    Ref<Object> oLock;
    Ref<Label> tLockLv;
    std::vector<KelmirType> creatures;
};

class Kelmir_World final : public Component
{
public:
    static void Describe(TypeBuilder<Kelmir_World>& type);

    void ResetCamera();
    void SetSize(float zoom); // 0 is the nearest, 1 the farthest

    void OnEnabled() override;
    void OnFrame() override;

private:
    void UpdateKelmir() { isNeedUpdate = true; }
    void UpdateUi();

    bool isNeedUpdate = true; // many changes in a frame are shown once
    Ref<ScrollView> view;
    Ref<Image> imgHero;
    std::vector<Ref<LobbyKelmir_Body>> listBodies; // by slot
    std::vector<Ref<Image>> roads;                 // the ways to the bodies
};
