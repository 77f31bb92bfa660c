// TombStone: marks where the hero fell and counts down to his return.
#pragma once

#include "battle/objects/map_obj.h"

class Label;

class TombStone final : public MapObj
{
public:
    static void Describe(TypeBuilder<TombStone>& type);

    void OnEnabled() override;
    void OnFrame() override;

private:
    void ReviveHero() { Hide(); }

    Ref<Label> tCount;
};
