/*
 * Writes the remaining wait, which UnitManager keeps, into its label on every OnFrame call, and
 * hides itself when the HeroRevived event arrives.
 */
#include "characters/heroes/tomb_stone.h"

#include "battle/roster/unit_manager.h"
#include "core/events/event_manager.h"
#include "engine/text/label.h"

const AtStart tombStone{[] { Types::Add<TombStone>(); }};

void TombStone::Describe(TypeBuilder<TombStone>& type)
{
    type.Base<MapObj>();
    FIELDS(type, tCount);
}

void TombStone::OnEnabled()
{
    EventManager::Listen(UEventType::HeroRevived, this, &TombStone::ReviveHero);
}

void TombStone::OnFrame()
{
    const int left = UnitManager::GetHeroReturn();
    tCount->text = left > 0 ? std::to_string(left) : ""; // 0 while the player decides on his return
}
