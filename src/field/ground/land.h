// Land: the landscape in which a battle is fought. Obstacles ask it for their pictures.
#pragma once

#include "engine/assets/sprites.h"

class Land final : public Component
{
public:
    static inline SceneInstance<Land> instance;

    static void Describe(TypeBuilder<Land>& type) { FIELDS(type, growth); }

    // The obstacle of this number. Those that look the same everywhere, such as crates, have one picture for all.
    static SpriteRef GetObstacle(int number);

    void OnCreated() override { instance.Set(this); }

private:
    std::string growth; // the sprites Wall_<growth>_<number>
};
