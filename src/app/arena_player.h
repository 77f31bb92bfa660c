#pragma once

// Plays the arena in place of a player, for a battle that nobody watches: it places any units within the limit and
// fights once, which ends the battle. On other maps it does nothing.
void PlayArena();
