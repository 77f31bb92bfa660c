/*
 * Marks a fallen hero's place and counts down to his return. Showing it sets the time and listens
 * for the revival, hiding it stops listening, and each frame writes the seconds left.
 */
#include "battle/heroes/tomb_stone.h"

#include "core/events/event_manager.h"
#include "engine/text/label.h"
#include "rules/heroes/hero_helper.h"

const AtStart tombStone{[] { Types::Add<TombStone>(); }};

void TombStone::Describe(TypeBuilder<TombStone>& type)
{
    type.Base<MapObj>();
    FIELDS(type, tCount);
}

void TombStone::Show(MapObjType type, const Appearance&)
{
    MapObj::Show(type, {});
    duration = HeroHelper::Hero_Revive_Time;
    EventManager::Add_Event(UEventType::HeroRevived, this, &TombStone::ReviveHero);
}

void TombStone::Hide()
{
    MapObj::Hide();
    EventManager::Remove_Event(UEventType::HeroRevived, this, &TombStone::ReviveHero);
}

void TombStone::OnFrame()
{
    // Held at 0, the text stays at 1 while he is awaited; 4.2 seconds left show as 5.
    duration = std::max(duration - Time::Delta(), 0.0f); // his return may wait for the player
    tCount->text = std::to_string(static_cast<int>(duration) + 1);
}
