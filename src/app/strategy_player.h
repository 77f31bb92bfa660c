#pragma once

// Prepares each fight of the strategy mode as a player would who merges what he can and places whoever finds room.
void PlayStrategy();
