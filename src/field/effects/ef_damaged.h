// Ef_Damaged: a number or a short text that pops up over a fighter, rises and fades. It doesn't move with the fighter,
// outlasts it, is drawn above all fighters and waits while the game is paused. Numbers that come at the same moment
// make room for each other; where none is left, a new one takes the place of an old one.
#pragma once

#include "field/effects/effect_base.h"

class Label;

class Ef_Damaged final : public EffectBase
{
public:
    static void Describe(TypeBuilder<Ef_Damaged>& type);

    void SetText(const std::string& content, bool execution);
    void SetCri(bool isCri); // called after SetText: decides how a damage number looks
    void SetColor(Color color);

    void Show(Ef_Type newType, Object* parent) override;
    void Kill() override { Finished(); }
    void OnEnabled() override { all.push_back(this); }
    void OnDisabled() override { std::erase(all, this); }

private:
    bool Covers(const Ef_Damaged& other, Vec2 step) const; // once this one has moved by `step`
    Vec2 FindRoom() const;                                 // the step with which it covers the fewest others
    void ReplaceCovered();

    static inline int sortingOrder = 0;         // later ones stand above earlier ones
    static inline std::vector<Ef_Damaged*> all; // those shown now

    float width = 0; // roughly, in units
    Ref<Label> text;
};
