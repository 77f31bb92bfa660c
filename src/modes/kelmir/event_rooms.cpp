// Events: now and then an ordinary room turns out to be something else, once the buffs of its beginning are chosen.
// Some send other monsters, some replace the room's map by one with a game on it.
#include "battle/game/game_manager.h"
#include "battle/roster/unit_manager.h"
#include "battle/stats/stat_manager.h"
#include "battle/waves/wave_manager.h"
#include "core/popups/popup_manager.h"
#include "core/popups/popup_state.h"
#include "field/records/team.h"
#include "modes/kelmir/kelmir_complexity.h"
#include "modes/kelmir/map_kelmir.h"
#include "rules/main_ui_helper.h"
#include "rules/pick.h"
#include "rules/stats/stat_type.h"

#include <algorithm>

namespace {

constexpr int kPause = 2; // rooms between two events
constexpr int kChance = 20;

constexpr float Number(UnitType type) // as stats hold it
{
    return static_cast<float>(type);
}

// One event. It lays a stat on the player until the last wave, and may do something at once.
struct Event
{
    int kind;
    StatType stat{};
    std::vector<float> values{};
    int game = 0; // number of the game on a map of its own
};
const Event kEvents[] = {
    {1, StatType::SummonMonster_Every_Second, {6, Number(UnitType::EventMonster_06), 6, 3}},
    {2, StatType::SummonMonster_Every_Second, {5, Number(UnitType::ObjectMon_2), 5, 3}},
    {3, StatType::SummonMonster_Every_Second, {5, Number(UnitType::ObjectMon_3), 5, 3}},
    {4, StatType::SummonMonster_Every_Second, {4, Number(UnitType::EventMonster_05), 4, 2}},
    {5},
    {6, StatType::Curse_Change_Normal_Unit, {Number(UnitType::EventMonster_04)}},
    {.kind = 7, .game = 1},
    {.kind = 8, .game = 2},
    {.kind = 9, .game = 3},
};
constexpr int kObjects = 5; // the event without stat and game: so many strong monsters at once

const Event* FindEvent(int kind)
{
    const auto* found = std::ranges::find(kEvents, kind, &Event::kind);
    return found != std::end(kEvents) ? found : nullptr;
}

void SummonObjects(Map& map)
{
    for (int i = 0; i < kObjects; ++i)
        UnitManager::SummonMonster(UnitType::ObjectMon_1, kEnemy, map.GetMapRandPositionWithOutNavObstacle(),
                                   UnitManager::GetExtraData(UnitType::ObjectMon_1, 7, 2, false));
}

} // namespace

std::vector<int> Kelmir_Complexity::GetEvents() const
{
    return {1, 2, 3, 4, 5, 6};
}

void Kelmir_Complexity::RollEvent()
{
    const Room& room = GetRoom();
    isEventRolled = kelmir.roomCount - kelmir.eventRoomCount > kPause && room.roomType == RoomType::Normal &&
                    room.rush == 0 && MainUiHelper::Is_Lotto(kChance);
}

void Kelmir_Complexity::BuffClosed(PopUpState popup, bool isShown)
{
    const bool isOver = GameManager::Indata().state == GameState::GameEnd;
    if (!isEventRolled || isShown || isOver || popup != PopUpState::Popup_Buff)
        return;
    isEventRolled = false;
    kelmir.eventRoomCount = kelmir.roomCount;
    if (GameManager::outData()._eventRoom)
        Enter_EventRoom(PickOne(GetEvents()));
}

void Kelmir_Complexity::Enter_EventRoom(int kind)
{
    const Event* event = FindEvent(kind);
    if (!event || !WaveManager::instance || WaveManager::instance->IsFinalWave())
        return;
    PopUpManager::ShowPopUp(PopUpState::Popup_Warning);
    runningEvent = kind;
    if (event->game > 0)
        EnterGame(event->game);
    else if (event->stat != StatType{})
        StatManager::AddStat(event->stat, kPlayer, Stat(event->stat, EVENTROOM_CURSE, event->values));
    else
        SummonObjects(*map);
}

void Kelmir_Complexity::EnterGame(int number)
{
    UnitManager::KillAllEnemy();
    kelmir.currentRoom()->wall = 0;
    const Map_Kelmir& before = *map; // lives until the end of the frame
    if (!LoadMap("Kelmir_Event"))
        return;
    map->KeepStrength(before);
    map->StartGame(number);
}

void Kelmir_Complexity::EventWaveChanged()
{
    if (WaveManager::instance && WaveManager::instance->IsFinalWave())
        Remove_EventRoom();
}

void Kelmir_Complexity::Remove_EventRoom()
{
    const Event* event = FindEvent(std::exchange(runningEvent, 0));
    if (event && event->stat != StatType{})
        StatManager::RemoveStat(event->stat, kPlayer, EVENTROOM_CURSE);
}
