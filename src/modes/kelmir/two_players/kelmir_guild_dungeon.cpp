/*
 * Keeps one player's guild points, which GetMapRecord hands out as the record of the run. They
 * come from two sources: MapObjType::GuildPoint objects that are eaten, and kPointsOfRoom for a
 * room that was not yet cleared when it opened. LayPoint only puts an object on the map; the count
 * rises when the EatMapObj event arrives. The overrides do their own part around a call to
 * Kelmir_TwoPlayers, which still has to run for the rest of the room's work.
 */
#include "modes/kelmir/two_players/kelmir_guild_dungeon.h"

#include "battle/fighters/battle_entity.h"
#include "battle/objects/map_obj_manager.h"
#include "battle/stats/stat_manager.h"
#include "core/events/event_manager.h"
#include "engine/random/random.h"
#include "engine/time/timer.h"
#include "modes/kelmir/map_kelmir.h"
#include "rules/main_ui_helper.h"
#include "rules/stats/stat_type.h"

const AtStart kelmirGuildDungeon{[] { Types::Add<Kelmir_GuildDungeon>(); }};

namespace {

constexpr int kPointsOfRoom = 10;
constexpr int kFewest = 3, kMost = 5; // points that lie in a new room

void LayPoint(Vec2 position)
{
    MapObjManager::CreateMapObj(MapObjType::GuildPoint, position, {.type = ShowType::Scale});
}

} // namespace

void Kelmir_GuildDungeon::OnCreated()
{
    Kelmir_TwoPlayers::OnCreated();
    EventManager::Add_Event(UEventType::EatMapObj, this, &Kelmir_GuildDungeon::OnEatMapObj);
}

void Kelmir_GuildDungeon::OnEatMapObj(const MapObj* eaten)
{
    // The condition counts as 0 or 1, so a null object or one of another type adds nothing.
    guildPoint += eaten && eaten->GetMapObjType() == MapObjType::GuildPoint;
}

void Kelmir_GuildDungeon::ChangeRoom(int roomID, bool alreadyClear)
{
    Kelmir_TwoPlayers::ChangeRoom(roomID, alreadyClear);
    // A room entered again after it was cleared gets no new points, so walking to and fro gains
    // nothing.
    if (!alreadyClear && GetMap())
        NextFrame(GetMap(), 2, [this] { SpawnGuildPoints(); }); // physics knows the new walls by then
}

void Kelmir_GuildDungeon::SpawnGuildPoints()
{
    // The + 1 is there because the upper bound is exclusive: 3, 4 or 5 points are laid.
    for (int left = Random::Int(kFewest, kMost + 1); left > 0; --left)
        LayPoint(GetMap()->GetMapRandPositionWithOutNavObstacle());
}

void Kelmir_GuildDungeon::RoomOpened()
{
    // Ask before the base call: that one tells the Clear which, once heard, puts this room among
    // the cleared ones, and then the points would be lost.
    if (!kelmir.IsCleared(kelmir.roomID)) // else his partner was faster
        guildPoint += kPointsOfRoom;
    Kelmir_TwoPlayers::RoomOpened();
}

void Kelmir_GuildDungeon::UnitReturned(const BattleEntity* fallen)
{
    if (fallen->team == kEnemy && MainUiHelper::Is_Lotto(StatManager::GetStatValue(StatType::Guild_Point_Per, kPlayer)))
        LayPoint(fallen->GetPos());
    Kelmir_TwoPlayers::UnitReturned(fallen);
}

std::span<const float> Kelmir_GuildDungeon::GetRoomUps() const
{
    // Static, because the returned span only points at the table. Kelmir_TwoPlayers multiplies the
    // entries: two rooms give 1.15 * 1.2 = 1.38.
    static constexpr float kUps[] = {1.15f, 1.2f, 1.25f, 1.3f,  1.35f, 1.4f, 1.45f, 1.55f, 1.65f, 1.75f, 1.9f,  2.05f,
                                     2.2f,  2.4f, 2.6f,  2.85f, 3.1f,  3.4f, 3.7f,  4.05f, 4.4f,  4.8f,  5.2f,  5.7f,
                                     6.2f,  6.8f, 7.4f,  8.1f,  8.9f,  9.8f, 10.8f, 11.9f, 13.1f, 14.5f, 16.0f, 17.6f};
    return kUps;
}
