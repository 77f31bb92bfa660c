/*
 * Takes a mode from placing units to the fight. UnitCreated makes the player's own units draggable
 * and hides those whose card is off stage, BeginWhenSure asks before a start with nobody placed,
 * and SoundHorn leads to the Fight of the derived class.
 */
#include "modes/placed_fights.h"

#include "battle/maps/map_manager.h"
#include "battle/roster/tile_manager.h"
#include "battle/roster/unit_manager.h"
#include "characters/heroes/hero.h"
#include "core/popups/popup_common.h"
#include "core/popups/popup_manager.h"
#include "core/popups/popup_state.h"
#include "core/sound/sound_manager.h"
#include "field/records/team.h"
#include "rules/text/lan.h"

void PlacedFights::UnitCreated(BattleEntity* fighter)
{
    if (!fighter || fighter->team != kPlayer)
        return;
    const UnitManager::Card card = UnitManager::GetMyCard(fighter->GetId());
    if (!card && fighter->GetSort() != UnitSort::Hero) // a helper that somebody called: nobody places it
        return;
    fighter->SetUnitDragger();
    if (card && !card->onStage)
        Hide(*fighter);
}

void PlacedFights::Hide(BattleEntity& waiting)
{
    waiting.SetActivate(false);
}

void PlacedFights::BeginWhenSure(std::function<void()> begin)
{
    if (UnitManager::IsAnyonePlaced())
        begin();
    else
        Popup_Common::Ask(Lan::Get("Str_Arena_Alone"), IfAlive(this, std::move(begin)));
}

void PlacedFights::SoundHorn()
{
    // Shared by both branches below, so the mode goes on even when no sign can be shown. The
    // hero's collider, which Kelmir_Strategy enlarges in Gather, shrinks back only after Fight().
    const auto fight = [this] {
        Fight();
        if (Hero* hero = Hero::Get())
            hero->EnlargeEatCollider(false);
    };
    MapManager::StandStill();
    TileManager::instance->ShowGrid(false);
    Sound_Manager::Play_Sound("FirstBattle_Horn");
    if (UIPopUp* sign = PopUpManager::ShowPopUp(PopUpState::Popup_TimeCharge))
        sign->AddCallBack(IfAlive(this, fight));
    else
        fight();
}
