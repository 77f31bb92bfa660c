// The survival mode on one field: after the last wave each minute brings more, and from the 20th on all enemies grow.
// The record is how many seconds the player lasts.
#pragma once

#include "battle/maps/map.h"
#include "engine/text/label.h"

class Kelmir_Rank_Infinity final : public Map
{
public:
    static void Describe(TypeBuilder<Kelmir_Rank_Infinity>& type);

    int64_t GetRecord(EndResult result) override;
    Vec2 GetSummonPosition() override;

    void OnCreated() override;
    void OnFirstFrame() override;

private:
    void InGameTimer(int seconds);
    void MinuteOver(int minute);

    Ref<Label> tTimer;
};
