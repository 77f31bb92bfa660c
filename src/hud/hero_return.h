// HeroReturn: counts the seconds until a fallen hero is back.
#pragma once

#include "engine/text/label.h"

class HeroReturn final : public Component
{
public:
    static void Describe(TypeBuilder<HeroReturn>& type) { FIELDS(type, tSeconds); }

    void OnFrame() override;

private:
    Ref<Label> tSeconds;
    int shown = 0;
};
