/*
 * Shows the whole seconds until the hero's return, rounded up so that 2.1 reads 3, touches the
 * label only when that number changes, and hides it at 0.
 */
#include "battle/hud/hero_return.h"

#include "rules/text/format.h"
#include "rules/text/lan.h"

#include <cmath>

const AtStart heroReturn{[] { Types::Add<HeroReturn>(); }};

void HeroReturn::Describe(TypeBuilder<HeroReturn>& type)
{
    FIELDS(type, tSeconds);
}

void HeroReturn::Show(float seconds)
{
    const int left = static_cast<int>(std::ceil(seconds));
    if (!instance || std::exchange(instance->shown, left) == left)
        return;
    instance->tSeconds->object->SetActive(left > 0);
    instance->tSeconds->text = Format(Lan::Get("Str_HeroReturns"), left);
}
