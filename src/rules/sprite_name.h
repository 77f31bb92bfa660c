// Rules that answer a picture answer its name; the drawing side looks it up in the atlas.
#pragma once

#include <cstdint>
#include <string>

enum class AtlasType : int32_t
{
    Unit,
    InGameUI,
    OutGameUI,
    Reward,
    Lobby,
    Kelmir,
    Map,
    Hero,
    Guild
};

struct SpriteName
{
    AtlasType atlas{};
    std::string name; // empty: no picture

    bool operator==(const SpriteName&) const = default;
};
