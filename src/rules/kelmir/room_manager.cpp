/*
 * Builds the rooms of a run from a layout table and keeps the last result. GetRooms compares map,
 * seed and layout with the request before and makes a Builder only if they differ. The constructor
 * copies the table into rooms; Build then places the special types, fills the rooms in table order
 * and adds rushes last. Types must stand before the filling, because curses, templates, waves and
 * buffs depend on them. These steps share one generator, so each result also depends on how many
 * draws came before it.
 */
#include "rules/kelmir/room_manager.h"

#include "engine/lists.h"
#include "rules/charts/chart_manager.h"
#include "rules/maps/map_helper.h"
#include "rules/seeded_random.h"

#include <fmt/format.h>

#include <algorithm>
#include <deque>
#include <map>
#include <numeric>

namespace {

constexpr int kRedRooms = 6, kBossRooms = 3; // templates
constexpr int kWalls = 10;                   // layouts
constexpr int kRewards = 6;
constexpr int kCurses[] = {0, 2, 3, 4};

// Looks of rooms: how many templates each has, and which of them have no space for walls.
struct Look
{
    int number; // column "Concept" of the map table
    int templates;
    // Where one number is given the second is 0, which is why ChooseWall asks for a mapIdx above 0
    // before it searches here.
    std::array<int, 2> open;
};
constexpr Look kLooks[] = {{2, 7, {1, 2}}, {3, 5, {2, 5}}, {4, 4, {2}},    {5, 5, {4}},
                           {6, 6, {5, 6}}, {7, 7, {6, 7}}, {8, 7, {1, 2}}, {9, 7, {1, 2}}};
// Upper end of the draw, itself excluded: indices 0 to 5, so looks 2 to 7.
constexpr int kMatchLooks = 6; // a match draws one of the first

constexpr std::pair<std::string_view, RoomType> kTypes[] = {
    {"Start", RoomType::Start}, {"Start_2", RoomType::Start_2}, {"Red", RoomType::Red},
    {"Boss", RoomType::Boss},   {"Exit", RoomType::Exit},
};

RoomType ReadType(std::string_view text)
{
    const auto* found = FindEntry(kTypes, text, &std::pair<std::string_view, RoomType>::first);
    return found ? found->second : RoomType::Normal;
}

// One build. The steps draw in the order in which Build calls them.
class Builder
{
public:
    Builder(const MapHelper::Data& map, int seed, const ChartTable& layout);

    std::vector<Room> Build();

private:
    // ---- Before the rooms are filled
    void PlaceSpecial();
    void PlaceExtraction();
    std::vector<Room*> PickNormal(int count);
    void SetRoom(RoomType type, int count);
    std::map<int, int> DistancesFromStart() const;

    void Fill(Room& room);
    void ChooseTemplate(Room& room);
    void ChooseWall(Room& room);
    template <class Member>
    int DrawUnused(int count, Member member, bool sameType, const Room& room);
    void AddRushes();

    int DrawCurse() { return kCurses[rng.Next(0, std::size(kCurses))]; }

    const ModeRules& mode;
    int look;
    SeededRandom rng;
    std::vector<Room> rooms;
};

Builder::Builder(const MapHelper::Data& map, int seed, const ChartTable& layout)
    : mode(map.mode()), look(map.Concept), rng(seed)
{
    // A missing column reads as 0, which means no rush yet, or a wall that Fill still has to
    // choose.
    const auto optional = [](const ChartRow& row, const char* column) {
        return row.HasKey(column) ? row.Int(column) : 0;
    };
    for (const ChartRow& row : layout) {
        Room room;
        room.id = row.id;
        room.roomType = ReadType(row.Text("Type"));
        room.x = row.Int("X");
        room.y = row.Int("Y");
        room.l_dirs = {{{Dir::Left, row.Int("Left")},
                        {Dir::Up, row.Int("Up")},
                        {Dir::Right, row.Int("Right")},
                        {Dir::Down, row.Int("Down")}}};
        if (row.HasKey("Room"))
            room.prefab = row.Text("Room");
        room.rush = optional(row, "Rush");
        room.wall = optional(row, "Wall");
        rooms.push_back(std::move(room));
    }
}

std::vector<Room> Builder::Build()
{
    PlaceSpecial();
    for (Room& room : rooms)
        Fill(room);
    // Red rooms got their curse in Fill. The others draw theirs only after all rooms are filled;
    // drawn inside Fill, they would shift the draws of every later room.
    if (mode.rooms == ModeRules::Rooms::Extraction)
        for (Room& room : rooms)
            if (room.roomType != RoomType::Red)
                room.curse = DrawCurse();
    AddRushes();
    // A member is not moved out by a plain return, so the move saves a copy. It leaves the Builder
    // without rooms: Build works once.
    return std::move(rooms);
}

// ---- Special rooms

void Builder::PlaceSpecial()
{
    using enum ModeRules::Rooms;
    if (mode.rooms == AsDrawn)
        return;
    if (mode.rooms == Extraction)
        return PlaceExtraction();
    // Types from the table are dropped here, so that the picks below choose among all rooms. Each
    // pick takes only rooms that are still Normal, and so none overwrites an earlier one.
    for (Room& room : rooms)
        room.roomType = RoomType::Normal;
    SetRoom(RoomType::Start, 1);
    if (mode.isForTwo)
        SetRoom(RoomType::Start_2, 1);
    if (mode.rooms == Ranked) {
        SetRoom(RoomType::Red, 1);
        SetRoom(RoomType::Boss, 1);
    } else if (mode.rooms == Guild) {
        for (Room& room : rooms)
            if (room.roomType == RoomType::Normal)
                room.roomType = RoomType::Red;
    } else
        SetRoom(RoomType::Red, mode.loot.redRooms);
    if (mode.isForTwo)
        look = kLooks[rng.Next(0, kMatchLooks)].number;
}

// Three exits: one of the farthest rooms, one of those about as far as the third farthest, one anywhere.
void Builder::PlaceExtraction()
{
    std::map<int, int> distance = DistancesFromStart();
    std::vector<Room*> far;
    for (Room& room : rooms)
        if (room.roomType == RoomType::Normal)
            far.push_back(&room);
    // Stable, so that rooms at the same distance keep the order of the table and a seed picks the
    // same exit everywhere. A room that cannot be reached has no entry and counts as distance 0.
    std::ranges::stable_sort(far, std::greater(), [&](const Room* room) { return distance[room->id]; });

    const auto placeExit = [&](std::vector<Room*> among) {
        if (among.empty())
            return;
        Room* exit = among[static_cast<size_t>(rng.Next(0, static_cast<int>(among.size())))];
        exit->roomType = RoomType::Exit;
        std::erase(far, exit);
    };
    // The index counts in what is left of `far`. With distances 6, 5, 5, 4, 4 the first exit takes
    // the 6; index 2 of the remaining 5, 5, 4, 4 is a 4, so the second is drawn from both rooms at
    // 4. If fewer are left, the last one sets the distance.
    const auto asFarAs = [&](size_t index) {
        std::vector<Room*> same;
        if (!far.empty()) {
            const int wanted = distance[far[std::min(index, far.size() - 1)]->id];
            std::ranges::copy_if(far, std::back_inserter(same),
                                 [&](const Room* room) { return distance[room->id] == wanted; });
        }
        return same;
    };
    placeExit(asFarAs(0));
    placeExit(asFarAs(2));
    placeExit(far);
    SetRoom(RoomType::Red, mode.loot.redRooms);
}

std::map<int, int> Builder::DistancesFromStart() const
{
    std::map<int, int> distance;
    std::deque<const Room*> open;
    const auto reach = [&](int id, int steps) {
        const auto* room = FindEntry(rooms, id, &Room::id);
        // Rooms are reached in order of steps, and emplace refuses a second entry, so the first
        // and shortest distance stays and loops in the layout end. The id 0 of a wall finds no
        // room.
        if (room && distance.emplace(id, steps).second)
            open.push_back(room);
    };
    if (const auto* start = FindEntry(rooms, RoomType::Start, &Room::roomType))
        reach(start->id, 0);
    while (!open.empty()) {
        const Room* room = open.front();
        open.pop_front();
        for (const Direction& side : room->l_dirs)
            reach(side.id, distance[room->id] + 1);
    }
    return distance;
}

// All candidates are shuffled, however few are wanted.
std::vector<Room*> Builder::PickNormal(int count)
{
    std::vector<Room*> picked;
    for (Room& room : rooms)
        if (room.roomType == RoomType::Normal)
            picked.push_back(&room);
    // Uses one draw less than there are candidates: picking 1 of 10 normal rooms takes 9 draws.
    // Stopping early would change everything drawn afterwards.
    for (size_t left = picked.size(); left >= 2; --left)
        std::swap(picked[static_cast<size_t>(rng.Next(0, static_cast<int>(left)))], picked[left - 1]);
    // With fewer normal rooms than wanted, all of them are taken.
    picked.resize(std::min(picked.size(), static_cast<size_t>(count)));
    return picked;
}

void Builder::SetRoom(RoomType type, int count)
{
    for (Room* room : PickNormal(count))
        room->roomType = type;
}

// ---- What is in a room

void Builder::Fill(Room& room)
{
    if (room.roomType == RoomType::Red) {
        room.curse = DrawCurse();
        room.reward = rng.Next(0, kRewards);
    }
    // A template from the table leaves mapIdx at 0, so it uses up no number and ChooseWall does
    // not take it for an open one.
    if (room.prefab.empty())
        ChooseTemplate(room);
    if (room.wall == 0)
        ChooseWall(room);

    // Boss waves are fixed and take no draw; all other rooms take one if the mode has waves. A
    // boss room in a mode without boss waves is treated like the others.
    const bool isBoss = room.roomType == RoomType::Boss && mode.bossWaves != Chart::None;
    if (isBoss)
        room.waveChart = mode.bossWaves;
    else if (mode.waves.first != Chart::None)
        room.waveChart = mode.waves.first + rng.Next(0, mode.waves.count);

    const bool isStart = room.roomType == RoomType::Start || room.roomType == RoomType::Start_2;
    if (mode.rooms == ModeRules::Rooms::Match && !isStart) {
        // One draw decides both: 0 to 11 gives 1, 12 to 23 gives 2, and 24 to 99 leaves the room
        // without a buff.
        const int percent = rng.Next(0, 100);
        room.mapBuff = percent < 12 ? 1 : percent < 24 ? 2 : 0;
    }
}

void Builder::ChooseTemplate(Room& room)
{
    const auto* known = FindEntry(kLooks, look, &Look::number);
    const Look& own = known ? *known : kLooks[0];
    // Numbers are kept apart only among rooms of one type, since red and boss rooms count
    // templates of their own. A start room and a normal room can therefore share a template.
    const auto draw = [&](int count) { return room.mapIdx = DrawUnused(count, &Room::mapIdx, true, room); };
    if (room.roomType == RoomType::Red)
        room.prefab = fmt::format("RedRoom_{}", draw(kRedRooms));
    else if (room.roomType == RoomType::Boss)
        room.prefab = fmt::format("Kelmir_2_BossRoom{}", draw(kBossRooms));
    else
        room.prefab = fmt::format("Kelmir_{}_{}", own.number, draw(own.templates));
}

void Builder::ChooseWall(Room& room)
{
    constexpr int kOpenRedRoom = 5;
    const auto* own = FindEntry(kLooks, look, &Look::number);
    // Leaves the wall at 0 and takes no draw, unlike the open red room below, whose number is
    // drawn and then thrown away.
    if (own && room.mapIdx > 0 && Contains(own->open, room.mapIdx))
        return;
    const int drawn = DrawUnused(kWalls, &Room::wall, false, room);
    if (room.roomType != RoomType::Red || room.mapIdx != kOpenRedRoom)
        room.wall = drawn;
}

// A number from 1 to `count` that no room before this one has; any, once all are used up.
template <class Member>
int Builder::DrawUnused(int count, Member member, bool sameType, const Room& room)
{
    // With a count of 3 and earlier rooms holding 1 and 3, only 2 is left. The next room finds
    // nothing left and draws from all three again. A 0 in an earlier room removes nothing. `room`
    // must be an element of `rooms`, as the loop stops at its address.
    std::vector<int> numbers(static_cast<size_t>(count));
    std::iota(numbers.begin(), numbers.end(), 1);
    std::vector<int> left = numbers;
    for (const Room& other : rooms) {
        if (&other == &room) // those behind it are still empty
            break;
        if (!sameType || other.roomType == room.roomType)
            std::erase(left, other.*member);
    }
    if (left.empty())
        left = numbers;
    return left[static_cast<size_t>(rng.Next(0, static_cast<int>(left.size())))];
}

void Builder::AddRushes()
{
    // A single rush in the table turns the drawing off for the whole layout.
    if (std::ranges::any_of(rooms, [](const Room& room) { return room.rush > 0; }))
        return;
    const size_t count = rooms.size();
    // 11 to 13 rooms get three rushes, 7 to 10 get two, and smaller or larger layouts one. Only
    // normal rooms are picked, so a layout without any gets none.
    for (Room* room : PickNormal(count >= 11 && count <= 13 ? 3 : count >= 7 && count <= 10 ? 2 : 1))
        room->rush = 1;
}

struct Build
{
    int mapId, seed;
    Chart layout;
    bool operator==(const Build&) const = default;
};
std::optional<Build> lastBuild;
RoomManager::Rooms lastRooms;

} // namespace

RoomManager::Rooms RoomManager::GetRooms(int mapId, int seed, Chart layout)
{
    // Leaves the kept build alone, so asking without a layout does not discard a run's rooms.
    if (layout == Chart::None)
        return std::make_shared<std::vector<Room>>();
    const Build asked{mapId, seed, layout};
    if (lastBuild != asked) {
        // The key is set after the rooms exist. If building throws, the old key and the old rooms
        // still belong together.
        lastRooms = std::make_shared<std::vector<Room>>(
            Builder(MapHelper::GetData(mapId), seed, ChartManager::GetChart(layout)).Build());
        lastBuild = asked;
    }
    return lastRooms;
}

void RoomManager::ClearRoom()
{
    // Gives up only the hold kept here; whoever still has the pointer keeps the rooms. The next
    // GetRooms builds anew, even for the same run.
    lastBuild.reset();
    lastRooms.reset();
}
