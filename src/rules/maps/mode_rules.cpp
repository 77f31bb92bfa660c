/*
 * Holds the table of settings for the game modes and hands out its rows. Code that needs to know
 * how a mode behaves gets its row from Of and reads the fields, so a rule is changed in the row.
 * The table is constexpr: its rows are shared, can't change while the program runs, and pointers
 * and spans to them stay valid. A check at compile time keeps it in step with MapType.
 */
#include "rules/maps/mode_rules.h"

#include "engine/lists.h"

namespace {

using enum MapType;
using Mode = ModeRules;
using Placing = Mode::Placing;
using Record = Mode::Record;
using Pay = Mode::Pay;
using Rooms = Mode::Rooms;

// Fields that a row leaves out keep the defaults of ModeRules, such as one level, counted lives
// and Pay::Waves; those that it names have to follow the order of declaration there. An absent
// opensWith differs from 0: MapLocks::IsOpen asks no win for GuildDungeon, but refuses PillBug.
// The levels 15, 11 and 2 of Tarkov, Strategy and Arena stand in CountLevels as well, so change
// both together.
constexpr Mode kModes[] = {
    {.type = None}, // shown to nobody: for films
    {.type = Tuto, .isLesson = true, .record = Record::Stage},
    {.type = Normal, .picture = "Dungeon_Bg_1", .record = Record::Stage},
    {.type = Rank_Infinity,
     .opensWith = 5,
     .picture = "Dungeon_Bg_3",
     .rooms = Rooms::Endless,
     .minRooms = 2,
     .waves = {Chart::Infinity_1, 12},
     .record = Record::RoomAndSeconds,
     .pay = Pay::WavesOrStage,
     .loot = {.room = 0.4f, .redRooms = 5},
     .newHeroAct = Act::NewestHero::PlayInfinity},
    {.type = Rank_Jelly,
     .opensWith = 10,
     .picture = "Dungeon_Bg_5",
     .rooms = Rooms::Ranked,
     .minRooms = 4,
     .waves = {Chart::Jelly_1, 3},
     .bossWaves = Chart::Jelly_Boss,
     .record = Record::Points,
     .pay = Pay::WavesOrStage,
     .newHeroAct = Act::NewestHero::PlayJelly},
    {.type = Tarkov,
     .opensWith = 8,
     .levels = 15,
     .picture = "Dungeon_Bg_C_1",
     .rooms = Rooms::Extraction,
     .layouts = {Chart::Kelmir_12_1, 8},
     .waves = {Chart::Tarkov_1, 4},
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
     .loot = {.room = 100, .better = {.chance = 20, .grades = 1}},
     .act = MissionType::None,
     .newHeroAct = Act::NewestHero::PlayStrategy},
    {.type = Rank_Pigeon,
     .opensWith = 15,
     .picture = "Dungeon_Bg_4",
     .rooms = Rooms::Ranked,
     .minRooms = 4,
     .waves = {Chart::Pigeon_1, 3},
     .bossWaves = Chart::Pigeon_Boss,
     .record = Record::Kills,
     .pay = Pay::WavesOrStage,
     .loot = {.fallen = 0.25f},
     .newHeroAct = Act::NewestHero::PlayPigeon},
    {.type = Crocodile,
     .opensWith = 20,
     .picture = "Dungeon_Bg_6",
     .fields = {"Kelmir_AlligatorSwamp_1", "Kelmir_AlligatorSwamp_2", "Kelmir_AlligatorSwamp_3"},
     .record = Record::Kills,
     .pay = Pay::Time,
     .loot = {.fallen = 0.25f, .feat = {.chance = 10, .most = 16}, .monsters = 5}}, // offers bring them
    {.type = Rank_Ghost,
     .opensWith = 25,
     .picture = "Dungeon_Bg_7",
     .record = Record::Damage,
     .pay = Pay::TimeOver,
     .loot = {.fallen = 0.15f, .feat = {.chance = 2.5f, .most = 24}}},
    {.type = Rank_Defense,
     .opensWith = 30,
     .hasLives = false, // he always comes back
     .placing = Placing::Anytime,
     .fields = {"Map_Defense"},
     .waves = {Chart::Defense_1},
     .record = Record::Seconds},
    {.type = Arena,
     .opensWith = 3,
     .levels = 2, // to save a line-up, and to fight
     .isDuel = true,
     .hasLives = false,
     .placing = Placing::BeforeFights},
    {.type = Multi,
     .opensWith = 4,
     .isForTwo = true,
     .picture = "Dungeon_Bg_D_1",
     .hasHeroOffers = false,
     .rooms = Rooms::Match,
     .minRooms = 7,
     .waves = {Chart::Infinity_1, 12},
     .record = Record::Rooms,
     .pay = Pay::WavesOrStage,
     .loot = {.room = 70, .redRooms = 4},
     .act = Act::PlayMatch,
     .newHeroAct = Act::NewestHero::PlayMatch},
    {.type = GuildDungeon,
     .opensWith = 0,
     .isForTwo = true,
     .isForGuild = true,
     .rooms = Rooms::Guild,
     .minRooms = 7,
     .waves = {Chart::Infinity_1, 12},
     .record = Record::GuildPoints,
     .loot = {.room = 70, .redRooms = 23}}, // all but the first ones
    {.type = PillBug, .record = Record::Seconds},
};

// Runs in the static_assert below: a MapType added without a row stops the build, instead of
// quietly taking the rules of the first row through Of.
constexpr bool HasEachMode()
{
    for (const auto& [name, type] : kEnumNames<MapType>)
        if (std::ranges::find(kModes, type, &Mode::type) == std::end(kModes))
            return false;
    return true;
}
static_assert(HasEachMode(), "a MapType needs its row");

} // namespace

std::span<const ModeRules> ModeRules::All()
{
    return kModes;
}

const ModeRules* ModeRules::Find(MapType type)
{
    return FindEntry(kModes, type, &ModeRules::type);
}

const ModeRules& ModeRules::Of(MapType type)
{
    const ModeRules* found = Find(type);
    // MapHelper::Data casts the chart's Type without a check, so a number such as 5, between
    // Normal and Arena, can arrive here. It gets the first row, which therefore has to stay None:
    // as that has no opensWith, IsOpen keeps such a map closed.
    return found ? *found : kModes[0];
}
