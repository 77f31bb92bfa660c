#pragma once

// Plays the arena in place of a player, for a battle that nobody watches: any units within the limit, one fight, and
// the battle ends with its outcome. Nothing on other maps.
void PlayArena();
