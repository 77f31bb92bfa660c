// Ef_Fly: a reward's picture on its way to where the reward is kept. It destroys itself there.
#pragma once

#include "engine/widgets/image.h"

class Ef_Fly final : public Component
{
public:
    static void Describe(TypeBuilder<Ef_Fly>& type) { FIELDS(type, icon); }

    void SetSprite(SpriteRef sprite) { icon->sprite = sprite; }
    void SetTarget(Vec2 vSrc, Vec2 vTarget);

private:
    Ref<Image> icon;
};
