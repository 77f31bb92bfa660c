// The clocks of the kinds of battles.
#pragma once

#include "battle/waves/wave_manager.h"

// One field, one table: all monsters drop, the last row is the final wave.
class WaveManager_Normal final : public WaveManager
{
public:
    void Update_WaveManager() override { Tick(true); }
    void OnFirstFrame() override;
};
