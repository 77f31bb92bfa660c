#pragma once

// Prepares each fight of the strategy mode as a player would: merges units where it can, and places all that find room.
void PlayStrategy();
