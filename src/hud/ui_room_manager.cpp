/*
 * Draws the map of a run from a list of rooms and marks on it where the players are. ShowRoom
 * gives each room an icon, which keeps a copy of it, and fits the whole into the rectangle.
 * UpdateUi and SetPlayer then change only the marks, going by those copies, so they need a
 * ShowRoom before them.
 */
#include "hud/ui_room_manager.h"

#include "core/assets/atlas_loader.h"
#include "modes/kelmir/kelmir_complexity.h"

#include <fmt/format.h>

#include <algorithm>

const AtStart uiRoomManager{[] { Types::Add<UiRoom, UiRoomManager>(); }};

namespace {

SpriteRef Icon(const char* name, int number)
{
    return AtlasLoader::GetSprite(AtlasType::InGameUI, fmt::format("{}{}", name, number));
}

// Moves the whole icon behind its siblings in order, so that the mark is drawn over neighbouring
// rooms. Hiding the mark leaves the order as it is.
void ShowInFront(Object& mark, Object& icon, bool show)
{
    mark.SetActive(show);
    if (show)
        icon.SetAsLast();
}

} // namespace

// ---- A room

void UiRoom::Describe(TypeBuilder<UiRoom>& type)
{
    FIELDS(type, l_dirs, oBoss, oRed, oExit, oHero, oMultiPlayer, oClear, imgCurse, imgReward, imgMapBuff);
}

void UiRoom::SetData(const Room& room)
{
    data = room;
    // Grid places become distances: the room at (2, -1) lies at (264, -132).
    object->SetLocalPosition(Vec2{static_cast<float>(room.x), static_cast<float>(room.y)} * DIST);
    // A neighbour with id 0 means that there is no door on that side. There must be no more marks
    // than directions in the room, as at() throws beyond them.
    for (size_t i = 0; i < l_dirs.size(); ++i)
        l_dirs[i]->SetActive(room.l_dirs.at(i).id != 0);
    oBoss->SetActive(room.roomType == RoomType::Boss);
    oRed->SetActive(room.roomType == RoomType::Red);
    SetHero(room.roomType == RoomType::Start);
    SetMultiPlayer(room.roomType == RoomType::Start_2);
    // Curses and rewards count from 0, their sprites from 1: curse 0 shows RedRoomDebuff_2_1.
    imgCurse->sprite = Icon("RedRoomDebuff_2_", room.curse + 1);
    SetCurse(room.roomType == RoomType::Red);
    imgReward->sprite = Icon("RedRoomDebuff_1_", room.reward + 1);
    imgMapBuff->object->SetActive(room.mapBuff != 0);
    imgMapBuff->sprite = Icon("MapIcon_", room.mapBuff);
    oClear->SetActive(false);
    oExit->SetActive(room.roomType == RoomType::Exit);
}

// Changes only what moves on during a run; the room's copy, doors and pictures stay from the other
// SetData.
void UiRoom::SetData(bool bClear, bool bHero, bool bExit)
{
    oClear->SetActive(bClear);
    oExit->SetActive(bExit);
    SetHero(bHero);
}

void UiRoom::SetCurse(bool bCurse)
{
    imgCurse->object->SetActive(bCurse);
}

void UiRoom::SetHero(bool bHero)
{
    ShowInFront(*oHero, *object, bHero);
}

void UiRoom::SetMultiPlayer(bool bMultiPlayer)
{
    ShowInFront(*oMultiPlayer, *object, bMultiPlayer);
}

// ---- All of them

void UiRoomManager::Describe(TypeBuilder<UiRoomManager>& type)
{
    FIELDS(type, uiRoom, icons);
}

void UiRoomManager::ShowRun()
{
    // ShowRoom puts the hero back at the start and clears the marks of visited rooms, so UpdateUi
    // has to follow it.
    ShowRoom(*Kelmir_Complexity::kelmir.data);
    UpdateUi();
}

void UiRoomManager::ShowRoom(const std::vector<Room>& rooms)
{
    if (listUis.empty())
        listUis.push_back(uiRoom);
    // Icons are added but not destroyed: after a map of 8 rooms, one of 5 hides the last three and
    // keeps them for later.
    while (listUis.size() < rooms.size())
        listUis.push_back(Instantiate(*uiRoom->object, icons)->Get<UiRoom>());
    for (size_t i = 0; i < listUis.size(); ++i) {
        listUis[i]->object->SetActive(i < rooms.size());
        if (i < rooms.size())
            listUis[i]->SetData(rooms[i]);
    }
    Fit(rooms);
}

// In the middle, as large as there is room for.
void UiRoomManager::Fit(const std::vector<Room>& rooms)
{
    constexpr float kLargest = 1.6f;
    // The smallest and largest of an empty list don't exist, so minmax must not be reached.
    if (rooms.empty())
        return;
    const auto [left, right] = std::ranges::minmax(rooms, {}, &Room::x);
    const auto [low, high] = std::ranges::minmax(rooms, {}, &Room::y);
    const Vec2 first{static_cast<float>(left.x), static_cast<float>(low.y)};
    const Vec2 last{static_cast<float>(right.x), static_cast<float>(high.y)};
    // One more than the distance, since a room fills a whole cell: columns 0 to 4 are 5 cells, 660
    // wide. It also keeps a single room from having size 0.
    const Vec2 size = (last - first + Vec2{1, 1}) * UiRoom::DIST;
    const Vec2 space = object->Get<RectTransform>()->Size();
    const float scale = std::min({kLargest, space.x / size.x, space.y / size.y});
    icons->SetLocalScale(scale);
    // Moves the middle of the map to the anchor. The position isn't affected by the icons' own
    // scale, so that is multiplied in: for rooms from (0, 0) to (4, 2) at scale 1.5 it is (-396,
    // -198).
    icons->Get<RectTransform>()->SetAnchoredPosition((first + last) * (-0.5f * scale * UiRoom::DIST));
}

void UiRoomManager::UpdateUi()
{
    const KelmirWorldData& run = Kelmir_Complexity::kelmir;
    const bool isRunning = Kelmir_Complexity::instance;
    for (const Ref<UiRoom>& icon : listUis) {
        const Room& room = icon->GetData();
        // Without a running battle the hero is shown at the start.
        const bool isHere = isRunning ? room.id == run.roomID : room.roomType == RoomType::Start;
        icon->SetData(run.IsCleared(room.id), isHere, room.roomType == RoomType::Exit);
        // Id 0 stands for no room, so a partner who is nowhere marks none.
        icon->SetMultiPlayer(room.id != 0 && room.id == run.otherPlayerRoomID);
        if (isRunning)
            icon->SetCurse(Kelmir_Complexity::instance->IsCursed(room));
    }
}

// The player's own mark goes to Start for the master and to Start_2 for the other; the partner's
// mark takes the opposite one.
void UiRoomManager::SetPlayer(bool isMaster)
{
    for (const Ref<UiRoom>& icon : listUis) {
        const RoomType type = icon->GetData().roomType;
        icon->SetHero(type == (isMaster ? RoomType::Start : RoomType::Start_2));
        icon->SetMultiPlayer(type == (isMaster ? RoomType::Start_2 : RoomType::Start));
    }
}
