/*
 * Builds runs of connected rooms from a map, a seed and a layout, and checks that they are
 * complete, reachable and repeatable. RoomManager keeps the current run in shared state and hands
 * it out again for the same arguments. The helper Build therefore clears it first and returns a
 * copy, and the fixture clears it after each test. The last two tests go without Build, to look at
 * the kept run itself and at the way KelmirWorldData finds through it.
 */
#include "engine/assets/asset_root.h"
#include "paths.h"
#include "rules/charts/chart_manager.h"
#include "rules/kelmir/room_manager.h"
#include "rules/maps/map_helper.h"

#include <fmt/format.h>
#include <gtest/gtest.h>

#include <set>

namespace {

class Rooms : public testing::Test
{
protected:
    Rooms() { SetAssetRoot(GAME_ASSETS); }
    ~Rooms() override { RoomManager::ClearRoom(); }

    static std::vector<Room> Build(int map, int seed, Chart layout)
    {
        // Without this a second build with the same arguments would return the kept run, and the
        // test for repeatability would compare a run with itself.
        RoomManager::ClearRoom();
        return *RoomManager::GetRooms(map, seed, layout);
    }
    static std::vector<Room> Build(int map, int seed) { return Build(map, seed, MapHelper::GetData(map).Kelmir); }

    static int Count(const std::vector<Room>& rooms, RoomType type)
    {
        return static_cast<int>(std::ranges::count(rooms, type, &Room::roomType));
    }
    static std::set<int> Reached(const std::vector<Room>& rooms)
    {
        std::set<int> reached;
        // Walks depth first through the sides of each room. Neighbours lead back to each other, so
        // a room is followed only when its id is new; otherwise the recursion would not end. An id
        // that belongs to no room is skipped.
        const std::function<void(int)> enter = [&](int id) {
            const auto room = std::ranges::find(rooms, id, &Room::id);
            if (room != rooms.end() && reached.insert(id).second)
                for (const Direction& side : room->l_dirs)
                    enter(side.id);
        };
        // The list must contain a start, since the result of find isn't checked. The test of all
        // seeds asserts that before it calls this.
        enter(std::ranges::find(rooms, RoomType::Start, &Room::roomType)->id);
        return reached;
    }
    // Gathers the contents of a room into one tuple, so that two builds can be compared by
    // projection. The sides are not part of it.
    static auto Face(const Room& room)
    {
        return std::tuple(room.id, room.roomType, room.prefab, room.wall, room.rush, room.curse, room.reward,
                          room.mapBuff, room.waveChart);
    }
};

} // namespace

TEST_F(Rooms, EverySeedGivesARunThatCanBePlayed)
{
    struct
    {
        MapType mode;
        int red, boss, exits, secondStarts; // red below 0: any number
    } const kinds[] = {{MapType::Normal, -1, 1, 0, 0},      {MapType::Rank_Infinity, 5, 0, 0, 0},
                       {MapType::Rank_Jelly, 1, 1, 0, 0},   {MapType::Rank_Pigeon, 1, 1, 0, 0},
                       {MapType::Tarkov, 3, 0, 3, 0},       {MapType::Multi, 4, 0, 0, 1},
                       {MapType::GuildDungeon, -1, 0, 0, 1}};
    for (const auto& kind : kinds) {
        // Normal has many maps and GetMapID would name only the first, so one is chosen here.
        const int map = kind.mode == MapType::Normal ? 32 : MapHelper::GetMapID(kind.mode);
        std::set<std::string> graphs;
        for (int seed = 0; seed < 1000; ++seed) {
            // Seeds are spread over eight layouts: 0 takes Kelmir_12_1, 1 the next, and 8 starts
            // over. This relies on the eight following each other in Chart.
            const Chart layout =
                kind.mode == MapType::Tarkov ? Chart::Kelmir_12_1 + seed % 8 : MapHelper::GetData(map).Kelmir;
            const std::vector<Room> rooms = Build(map, seed, layout);
            SCOPED_TRACE(testing::Message() << "map " << map << " seed " << seed);
            ASSERT_EQ(Count(rooms, RoomType::Start), 1);
            ASSERT_EQ(Count(rooms, RoomType::Start_2), kind.secondStarts);
            ASSERT_EQ(Count(rooms, RoomType::Boss), kind.boss);
            ASSERT_EQ(Count(rooms, RoomType::Exit), kind.exits);
            ASSERT_TRUE(kind.red < 0 || Count(rooms, RoomType::Red) == kind.red);
            // Equal sizes mean that each room can be entered from the start and that no two rooms
            // share an id.
            ASSERT_EQ(Reached(rooms).size(), rooms.size());
            std::string all;
            for (const Room& room : rooms) {
                ASSERT_TRUE(room.wall >= 0 && room.wall <= 10 && !room.prefab.empty());
                all += room.prefab + std::to_string(room.wall) + " ";
            }
            graphs.insert(all);
            const std::vector<Room> again = Build(map, seed, layout);
            ASSERT_TRUE(std::ranges::equal(rooms, again, {}, Face, Face));
        }
        // Two seeds may happen to give the same prefabs and walls, so only more than half of the
        // 1000 must differ.
        EXPECT_GT(graphs.size(), 500u) << "map " << map; // and seeds differ
    }
}

// What both players of a match build must never change. The lists were worked out apart from this code.
TEST_F(Rooms, ARunIsTheSameOnEveryDevice)
{
    // Writes eight fields for each room, in the order of the list: "3 RedRoom_4 3 0 0 4 0
    // Infinity_5" is a red room with wall 3, no rush, no curse, reward 4, no buff and the waves of
    // Infinity_5. A change in the order of the rooms or in the number of random draws shows up as
    // another text.
    const auto list = [](MapType mode, Chart layout) {
        std::string all;
        for (const Room& room : Build(MapHelper::GetMapID(mode), 2024, layout))
            all += fmt::format("{} {} {} {} {} {} {} {}; ", static_cast<int>(room.roomType), room.prefab, room.wall,
                               room.rush, room.curse, room.reward, room.mapBuff, ChartName(room.waveChart));
        return all;
    };
    EXPECT_EQ(
        list(MapType::Multi, Chart::Kelmir_9_1),
        "2 Kelmir_4_1 2 1 0 0 0 Infinity_1; 3 RedRoom_4 3 0 0 4 0 Infinity_5; 3 RedRoom_2 0 0 0 4 0 Infinity_6; "
        "3 RedRoom_1 5 0 3 5 2 Infinity_1; 1 Kelmir_4_2 0 0 0 0 0 Infinity_1; 2 Kelmir_4_2 0 1 0 0 2 Infinity_12; "
        "2 Kelmir_4_4 9 0 0 0 0 Infinity_7; 6 Kelmir_4_3 8 0 0 0 0 Infinity_6; 3 RedRoom_5 0 0 3 3 2 Infinity_9; ");
    EXPECT_EQ(list(MapType::Tarkov, Chart::Kelmir_12_1),
              "1 Kelmir_5_3 7 0 3 0 0 Tarkov_1; 2 Kelmir_5_3 8 0 4 0 0 Tarkov_1; 5 Kelmir_5_4 0 0 3 0 0 Tarkov_4; "
              "2 Kelmir_5_2 1 1 4 0 0 Tarkov_3; 3 RedRoom_1 2 0 2 0 0 Tarkov_2; 2 Kelmir_5_1 9 1 2 0 0 Tarkov_3; "
              "2 Kelmir_5_4 0 0 3 0 0 Tarkov_2; 3 RedRoom_5 0 0 3 1 0 Tarkov_2; 3 RedRoom_6 3 0 3 4 0 Tarkov_2; "
              "5 Kelmir_5_1 4 0 3 0 0 Tarkov_2; 2 Kelmir_5_5 5 1 2 0 0 Tarkov_4; 5 Kelmir_5_2 10 0 3 0 0 Tarkov_3; ");
}

TEST_F(Rooms, LooksRepeatOnlyWhenAllAreUsed)
{
    constexpr int kForest = 21; // four templates
    for (int seed = 0; seed < 50; ++seed) {
        std::vector<std::string> normal;
        for (const Room& room : Build(kForest, seed, Chart::Kelmir_12_1))
            if (room.roomType == RoomType::Normal)
                normal.push_back(room.prefab);
        // The next line steps four places into the list, so it must be at least that long. One
        // more room means that a template has to repeat.
        ASSERT_GT(normal.size(), 4u);
        EXPECT_EQ(std::set(normal.begin(), normal.begin() + 4).size(), 4u);
    }
}

TEST_F(Rooms, ARunKeepsItsRoomsUntilItIsOver)
{
    const Chart layout = Chart::Kelmir_5_1;
    const RoomManager::Rooms rooms = RoomManager::GetRooms(32, 1, layout);
    // Built walls go from 0 to 10, so a 99 that comes back proves that the kept run was returned
    // and not a new one.
    rooms->front().wall = 99;
    EXPECT_EQ(RoomManager::GetRooms(32, 1, layout)->front().wall, 99);
    EXPECT_NE(RoomManager::GetRooms(32, 2, layout), rooms); // another match that was never played
    // Only one run is kept: asking for seed 2 replaced it, so seed 1 is built anew and the mark is
    // gone.
    EXPECT_NE(RoomManager::GetRooms(32, 1, layout)->front().wall, 99);
    EXPECT_TRUE(RoomManager::GetRooms(11, 1, Chart::None)->empty());
}

TEST_F(Rooms, TheWayToTheBossIsTheShortest)
{
    KelmirWorldData run;
    run.data = RoomManager::GetRooms(32, 1, Chart::Kelmir_5_1); // 1 - 2 - 4 - boss 5, red 3 above 2
    // From the red room 3 the way leads back through 2; the others go straight on.
    const std::pair<int, int> ways[] = {{1, 2}, {2, 4}, {3, 2}, {4, 5}};
    for (const auto& [from, next] : ways) {
        run.roomID = from;
        ASSERT_TRUE(run.FindToBossRoom());
        EXPECT_EQ(run.FindToBossRoom()->id, next);
    }
    // In the boss room itself there is no next step, and the result is empty.
    run.roomID = 5;
    EXPECT_FALSE(run.FindToBossRoom());

    run.AddClearRoom(1);
    run.AddClearRoom(2);
    run.AddClearRoom(1);
    EXPECT_EQ(run.roomCount, 3);
    // The run still stands in room 5, whose left side leads to 4. A side without a door gives a
    // room with id 0.
    EXPECT_EQ(run.NextRoom(Dir::Left).id, 4);
    EXPECT_EQ(run.NextRoom(Dir::Up).id, 0);
}
