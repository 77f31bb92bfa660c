// These tests never touch the player's own files: all of them have a store in a folder of this process.
#pragma once

#include "core/local/local_saving.h"
#include "engine/storage/preferences.h"

// For tests that look at what is stored: the store is empty at their start.
class PlayerFiles
{
public:
    PlayerFiles();
    ~PlayerFiles() { LocalSaving::SetNull(); }
};
