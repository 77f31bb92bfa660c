// Ef_Damaged: a number or a short text that pops up over a fighter, rises and fades. It stands where it began, above
// all fighters and as large as any other, waits while the game is paused, and outlasts its fighter. Those that come at
// the same moment make room for each other; where none is left, a new number takes the place of an old one.
#pragma once

#include "field/effects/effect_base.h"

class Label;

class Ef_Damaged final : public EffectBase
{
public:
    static void Describe(TypeBuilder<Ef_Damaged>& type);

    void SetText(const std::string& content, bool execution);
    void SetCri(bool isCri); // has the last word about the look of a damage number
    void SetColor(Color color);

    void Show(Ef_Type newType, Object* parent) override;
    void Kill() override { Finished(); }
    void OnEnabled() override { all.push_back(this); }
    void OnDisabled() override { std::erase(all, this); }

private:
    bool Covers(const Ef_Damaged& other, Vec2 step) const; // after this step aside
    Vec2 FindRoom() const;                                 // the step with which it covers the fewest others
    void ReplaceCovered();

    static inline int sortingOrder = 0;         // later ones stand above earlier ones
    static inline std::vector<Ef_Damaged*> all; // that are to be seen

    float width = 0; // about, in units
    Ref<Label> text;
};
