/*
 * Polls the seconds each frame but touches the label only when the number changes, and hides it at
 * 0 or below.
 */
#include "hud/hero_return.h"

#include "battle/roster/unit_manager.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"

const AtStart heroReturn{[] { Types::Add<HeroReturn>(); }};

void HeroReturn::OnFrame()
{
    const int left = UnitManager::GetHeroReturn();
    if (std::exchange(shown, left) == left)
        return;
    tSeconds->object->SetActive(left > 0);
    tSeconds->text = Format(Lan::Get("Str_HeroReturns"), left);
}
