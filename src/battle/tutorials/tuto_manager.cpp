/*
 * Derives the battle's tutorial from the loadout: the stage's number on a tutorial map, else none.
 */
#include "battle/tutorials/tuto_manager.h"

#include "battle/session/game_manager.h"

void TutoManager::OnCreated()
{
    const OutGameData& loadout = GameManager::outData();
    tutoType = loadout.mapType() == MapType::Tuto ? static_cast<TutoType>(loadout.mapStage()) : TutoType::None;
}
