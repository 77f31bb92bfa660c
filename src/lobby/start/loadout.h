// Who and what goes into a battle: from the save, as the current preset of this device chooses.
#pragma once

#include "engine/time/task.h"
#include "field/records/out_game_data.h"
#include "rules/match/match_records.h"

OutGameData MakeLoadout(int mapId, int level);
// For a match: only what the player has picked, and of his own things only the levels of his units.
OutGameData MakeLoadout(int mapId, const FusionPlayerInfo& offers, const PickInfo& picks);
ItemData::Item PickedWeapon(ItemType type); // a plain one, whatever the player owns

// The player's place on the board of the loadout's map, if it has one. A board that can't be read is an empty one: it
// must not keep him from playing.
Task<> ReadBoard(OutGameData* data);
