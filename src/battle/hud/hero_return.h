// HeroReturn: counts the seconds until a fallen hero is back.
#pragma once

#include "engine/text/label.h"

class HeroReturn final : public Component
{
public:
    static void Describe(TypeBuilder<HeroReturn>& type);

    static void Show(float seconds); // 0 when he is there
    static int GetShown() { return instance ? instance->shown : 0; }

    void OnCreated() override { instance.Set(this); }

private:
    static inline SceneInstance<HeroReturn> instance;

    Ref<Label> tSeconds;
    int shown = 0;
};
