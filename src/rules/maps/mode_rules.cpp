#include "rules/maps/mode_rules.h"

#include "engine/lists.h"

namespace {

using enum MapType;
using Mode = ModeRules;
using Placing = Mode::Placing;
using Record = Mode::Record;
using Pay = Mode::Pay;
using Rooms = Mode::Rooms;

constexpr int kMostRooms = 36;

constexpr Mode kModes[] = {
    {.type = None}, // shown to nobody: for films
    {.type = Tuto, .isLesson = true, .isStage = true, .maxRooms = kMostRooms, .record = Record::Stage},
    {.type = Normal, .isStage = true, .picture = "Dungeon_Bg_1", .maxRooms = kMostRooms, .record = Record::Stage},
    {.type = Arena,
     .opensWith = 3,
     .levels = 2, // to save a line-up, and to fight
     .isDuel = true,
     .hasLives = false,
     .placing = Placing::BeforeFights,
     .table = ""},
    {.type = Rank_Infinity,
     .opensWith = 5,
     .picture = "Dungeon_Bg_3",
     .minRooms = 2,
     .maxRooms = kMostRooms,
     .rooms = Rooms::Endless,
     .waves = Chart::Infinity_1,
     .waveCount = 12,
     .record = Record::RoomAndSeconds,
     .paysPartOfStage = true,
     .loot = {.room = 0.4f, .redRooms = 5},
     .newHeroAct = Act::NewestHero::PlayInfinity},
    {.type = Rank_Jelly,
     .opensWith = 10,
     .picture = "Dungeon_Bg_5",
     .table = "Jelly_1",
     .minRooms = 4,
     .maxRooms = kMostRooms,
     .rooms = Rooms::Ranked,
     .waves = Chart::Jelly_1,
     .waveCount = 3,
     .bossWaves = Chart::Jelly_Boss,
     .record = Record::Points,
     .paysPartOfStage = true,
     .newHeroAct = Act::NewestHero::PlayJelly},
    {.type = Tarkov,
     .opensWith = 8,
     .levels = 15,
     .picture = "Dungeon_Bg_C_1",
     .table = "Tarkov_1",
     .rooms = Rooms::Extraction,
     .waves = Chart::Tarkov_1,
     .waveCount = 4,
     .layouts = Chart::Kelmir_12_1,
     .layoutCount = 8,
     .isGearLost = true,
     .areGradesOfLevel = true,
     .loot = {.room = 100, .better = {.chance = 33, .grades = 2}, .redRooms = 3},
     .act = MissionType::None,
     .newHeroAct = Act::NewestHero::PlayTarkov},
    {.type = Strategy,
     .opensWith = 3,
     .levels = 11,
     .picture = "Dungeon_Bg_B_1",
     .isPhased = true,
     .placing = Placing::BeforeFights,
     .table = "",
     .loot = {.room = 100, .better = {.chance = 20, .grades = 1}},
     .act = MissionType::None,
     .newHeroAct = Act::NewestHero::PlayStrategy},
    {.type = Rank_Pigeon,
     .opensWith = 15,
     .picture = "Dungeon_Bg_4",
     .table = "Pigeon_1",
     .minRooms = 4,
     .maxRooms = kMostRooms,
     .rooms = Rooms::Ranked,
     .waves = Chart::Pigeon_1,
     .waveCount = 3,
     .bossWaves = Chart::Pigeon_Boss,
     .record = Record::Kills,
     .paysPartOfStage = true,
     .loot = {.fallen = 0.25f},
     .newHeroAct = Act::NewestHero::PlayPigeon},
    {.type = Multi,
     .opensWith = 4,
     .isForTwo = true,
     .picture = "Dungeon_Bg_D_1",
     .hasHeroOffers = false,
     .table = "Infinity_1",
     .minRooms = 7,
     .maxRooms = kMostRooms,
     .rooms = Rooms::Match,
     .waves = Chart::Infinity_1,
     .waveCount = 12,
     .record = Record::Rooms,
     .paysPartOfStage = true,
     .loot = {.room = 70, .redRooms = 4},
     .act = Act::PlayMatch,
     .newHeroAct = Act::NewestHero::PlayMatch},
    {.type = Crocodile,
     .opensWith = 20,
     .picture = "Dungeon_Bg_6",
     .isTimed = true,
     .callsBosses = true,
     .field = "Kelmir_AlligatorSwamp_",
     .fields = 3,
     .record = Record::Kills,
     .hasWaveClock = false,
     .pay = Pay::Time,
     .loot = {.fallen = 0.25f}},
    {.type = PillBug, .record = Record::Seconds, .hasWaveClock = false},
    {.type = Rank_Ghost,
     .opensWith = 25,
     .picture = "Dungeon_Bg_7",
     .isTimed = true,
     .record = Record::Damage,
     .hasWaveClock = false,
     .pay = Pay::Win,
     .loot = {.fallen = 0.15f}},
    {.type = GuildDungeon,
     .opensWith = 0,
     .isForTwo = true,
     .isForGuild = true,
     .table = "Infinity_1",
     .minRooms = 7,
     .maxRooms = kMostRooms,
     .rooms = Rooms::Guild,
     .waves = Chart::Infinity_1,
     .waveCount = 12,
     .record = Record::GuildPoints,
     .loot = {.room = 70, .redRooms = 23}}, // all but the first ones
    {.type = Rank_Defense,
     .opensWith = 30,
     .hasLives = false, // he always comes back
     .areWalking = false,
     .placing = Placing::Anytime,
     .field = "Map_Defense",
     .table = "Defense_1",
     .record = Record::Seconds,
     .hasWaveClock = false},
};

constexpr bool HasEachMode()
{
    for (const auto& [name, type] : kEnumNames<MapType>)
        if (std::ranges::find(kModes, type, &Mode::type) == std::end(kModes))
            return false;
    return true;
}
static_assert(HasEachMode(), "a MapType needs its row");

} // namespace

const ModeRules* ModeRules::Find(MapType type)
{
    return FindEntry(kModes, type, &ModeRules::type);
}

const ModeRules& ModeRules::Of(MapType type)
{
    const ModeRules* found = Find(type);
    return found ? *found : kModes[0];
}
