// The settings asset "Data", with the loadout of a battle that is started without the lobby, and the layouts of maps.
#pragma once

#include "engine/json/record.h"
#include "engine/math/vec2.h"
#include "engine/templates/named_enum.h"
#include "rules/maps/map_types.h"
#include "rules/units/unit_types.h"

#include <vector>

NAMED_ENUM(WallType, Wall_2x2, Wall_1x1);

struct AssetManager
{
    struct Unit
    {
        UnitType unitType{};
        int lv = 0;
        RECORD(unitType, lv);
    };
    struct MapData;

    UnitType heroType{};
    int heroLv = 0;
    int skinID = 0;
    std::vector<int> weapons;
    bool noBuff = false;    // no buff offers in a battle
    bool recording = false; // for trailers: no offers and no music
    int mapId = 0;
    int level = 0;
    std::vector<Unit> l_units;
    RECORD(heroType, heroLv, skinID, weapons, noBuff, recording, mapId, level, l_units);

    static AssetManager& Get();

    static std::string FileName(MapType mapType, int stage);                // of a layout
    static std::optional<MapData> LoadMapData(const std::string& fileName); // none when there is no such file
};

// What stands on a map, by wave and by phase of the wave. Places are in hundredths of a world unit.
struct AssetManager::MapData
{
    struct Wall
    {
        int px = 0;
        int py = 0;
        WallType wallType{};
        int w = 0;
        int ph = 0;
        RECORD(px, py, wallType, w, ph);

        Vec2 GetPos() const { return Place(px, py); }
    };
    struct Monster
    {
        UnitType t{};
        int px = 0;
        int py = 0;
        int e = 0; // what it summons, for some kinds
        int w = 0;
        int ph = 0;
        RECORD(t, px, py, e, w, ph);

        Vec2 GetPos() const { return Place(px, py); }
    };
    struct Tile
    {
        int t = 0;
        int px = 0;
        int py = 0;
        int w = 0;
        RECORD(t, px, py, w);

        Vec2 GetPos() const { return Place(px, py); }
    };

    MapType mapType{};
    int stage = 0;
    std::vector<Wall> l_walls;
    std::vector<Monster> l_monsters;
    std::vector<Tile> l_tiles;
    std::string prefab; // template of the field
    RECORD(mapType, stage, l_walls, l_monsters, l_tiles, prefab);

private:
    static Vec2 Place(int px, int py) { return Vec2{static_cast<float>(px), static_cast<float>(py)} * 0.01f; }
};
