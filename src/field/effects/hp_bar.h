// HpBar: the bar above a fighter, and the ring at its feet, which is red under enemies. The white bar shows what was
// just lost; it is a child of the coloured one, whose scale it has to undo.
#pragma once

#include "engine/drawing/tinted.h"
#include "engine/objects/component.h"
#include "engine/time/tween.h"
#include "field/records/team.h"

class HpBar final : public Component
{
public:
    static void Describe(TypeBuilder<HpBar>& type);

    void SetHp(float ratio); // 0 to 1
    void SetTeam(Team newTeam);
    void SetPoisoned(bool isPoisoned);
    void SetShield(bool show);
    void Show(bool show);
    void ShowOnlyWhenHurt(bool only); // the full bars of two armies would cover the fight

    void OnCreated() override;
    void OnEnabled() override;

private:
    void ApplyTeamColor();
    void Update();

    // From the template
    Ref<Object> oImage;  // the whole bar
    Ref<Object> oShield; // beside the bar, for the whole fight
    Ref<Object> oRing;   // at the fighter's feet, if its template has one
    Ref<Object> trBar, whiteBar;
    Ref<Tinted> spr;
    float delay = 0.5f; // until the white bar shrinks …
    float speed = 1;    // … and the seconds that it takes to shrink

    Tween shrinking;
    float before = 1; // the ratio shown
    float init = 1;   // the coloured bar's full scale
    Color ownRing;
    Team team = Team::A;
    bool poisoned = false;
    bool isShown = true, onlyWhenHurt = false, hasShield = false;
};
