// OakBarrel: breaks when the hero stands beside it for half a second, and scatters drops. The rubble stays until the
// next wave. The hero's automatic play asks it for a way there.
#pragma once

#include "battle/objects/map_obj.h"
#include "engine/navigation/navigation.h"
#include "engine/time/timer.h"

class Animator;
class Collider;
class NavObstacle;
class Stay2D;

class OakBarrel final : public MapObj
{
public:
    static void Describe(TypeBuilder<OakBarrel>& type);

    bool IsBroken() const { return isBroken; }
    bool IsHeroIn() const { return isHeroIn; }
    bool CanAutoInteract() const;
    bool IsInInteractionRange(const Collider* hero) const;
    void RetriggerHero(); // a hero who stands inside enters anew
    // A way to a free place beside it. Each further try begins with other places.
    bool TryGetAutoApproachPath(Vec2 origin, NavPath& path) const { return TryGetAutoApproachPath(origin, 0, path); }
    bool TryGetAutoApproachPath(Vec2 origin, int startIndex, NavPath& path) const;

    void Show(MapObjType type, const Appearance& appearance) override;
    void Hide() override;
    void OnCreated() override;
    void OnFrame() override;

private:
    void HeroIn(bool in); // also begins the breaking anew
    void SetProgress(float progress);
    void Break();
    void Drop();

    // From the template
    Ref<Object> oTimer; // shown while the hero stands beside it
    Ref<Object> timer;  // the bar in it, scaled from 0 to 1
    Ref<Animator> animator;
    Ref<Collider> boxCollider2D;
    Ref<NavObstacle> navMeshObstacle;
    Ref<Stay2D> trigger2DWithHero;

    bool isHeroIn = false;
    bool isBroken = false;
    float currentFillAmount = 0;
    Timer disableTriggerAfterBreak;
};
