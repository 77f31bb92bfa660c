// What every way into a battle has in common: the check of what it costs, the scene that begins it, and what a mode
// tells about itself.
#pragma once

#include "engine/text/label.h"
#include "rules/maps/map_helper.h"
#include "rules/quests/quest_types.h"

namespace BattleEntry {

int GetTicket(int mapId);         // what it costs; 0 if the player has paid for a battle that never began
bool HasTickets(int mapId);       // tells the player why not
void Start(int mapId, int level); // only when he has the tickets; the service takes them

int NewestStageMap();  // the first normal stage that isn't won, or the last that is open
int DefaultStageMap(); // the same, unless the player went back to an earlier one
bool IsWon(int mapId);
int NextTutorialMap(); // the first one that isn't won; 0 when the player has learned all
inline bool IsTutorialFinished()
{
    return NextTutorialMap() == 0;
}

// Whether the mode is closed, or the stage that opens it still to be won. Shows `lock` then, and tells which it is.
bool ShowLock(MapType mode, Object& lock, Label& tLock);

void ShowRank(RankType board);
void ShowItems(int mapId); // the items that its battles can give

} // namespace BattleEntry
