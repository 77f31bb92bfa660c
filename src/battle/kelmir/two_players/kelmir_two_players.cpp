/*
 * Adapts the run through room bosses to two players whose games must stay alike. The seed gives
 * both the same tune, an opened room is passed on to kelmir.AddClearRoom, and the number of rooms
 * decides how strong enemies are. Entering a room is checked against the partner's place first and
 * then left to Kelmir_RoomBosses.
 */
#include "battle/kelmir/two_players/kelmir_two_players.h"

#include "battle/fighters/battle_helper.h"
#include "battle/kelmir/map_kelmir.h"
#include "battle/objects/map_obj_manager.h"
#include "battle/roster/unit_manager.h"
#include "battle/session/game_manager.h"
#include "core/popups/toast_manager.h"
#include "core/sound/sound_manager.h"
#include "engine/random/random.h"
#include "rules/main_ui_helper.h"
#include "rules/seeded_random.h"
#include "rules/text/lan.h"

#include <algorithm>
#include <numeric>

namespace {

constexpr const char* kTunes[] = {"Tuto_1", "Tuto_2", "Tuto_3", "BGM_20"};
constexpr int kItemChance = 70; // percent, of each room's boss
constexpr int kObjects = 3;     // strong monsters with each wave

} // namespace

void Kelmir_TwoPlayers::OnCreated()
{
    Kelmir_RoomBosses::OnCreated();
    bgm = kTunes[SeededRandom(GameManager::Indata().seed).Next(0, std::size(kTunes))]; // both hear the same
}

void Kelmir_TwoPlayers::OnFirstFrame()
{
    BeginIn(RoomType::Start);
}

// ---- Rooms

float Kelmir_TwoPlayers::GetRoomStrength() const
{
    const std::span<const float> ups = GetRoomUps();
    // Rooms beyond the end of the list add nothing: with factors 1.1 and 1.2 and a roomCount of 5
    // the result is 1.1 * 1.2 = 1.32, and with no rooms it is 1.
    const auto count = std::min(ups.size(), static_cast<size_t>(kelmir.roomCount));
    return std::accumulate(ups.begin(), ups.begin() + static_cast<ptrdiff_t>(count), 1.0f, std::multiplies());
}

void Kelmir_TwoPlayers::UnitReturned(const EventArgs& args)
{
    if (IsRoomBossFallen(args) && MainUiHelper::Is_Lotto(kItemChance))
        MapObjManager::CreateMapObj(MapObjType::RandItem, args.Get<BattleEntity*>(0)->GetPos());
    Kelmir_RoomBosses::UnitReturned(args);
}

void Kelmir_TwoPlayers::RoomOpened()
{
    kelmir.AddClearRoom(kelmir.roomID);
}

void Kelmir_TwoPlayers::KelmirEnter(const EventArgs& args)
{
    if (kelmir.NextRoom(args.Get<Dir>(0)).id == kelmir.otherPlayerRoomID)
        ToastManager::SetText(Lan::Get("Warning_EnterKelmir"));
    else
        Kelmir_RoomBosses::KelmirEnter(args);
}

void Kelmir_TwoPlayers::WaveChanged(const EventArgs&)
{
    // One type is drawn for the whole wave, so its monsters are alike. The sum counts on the enum
    // values after ObjectMon_1 being consecutive.
    const auto type = static_cast<UnitType>(static_cast<int>(UnitType::ObjectMon_1) + Random::Int(0, 3));
    for (int i = 0; i < kObjects && GetMap(); ++i)
        UnitManager::SummonMonster(type, BattleHelper::GetEnemyTeam(), GetMap()->GetMapRandPositionWithOutNavObstacle(),
                                   UnitManager::GetExtraData(type, 10, 5, false));
}

void Kelmir_TwoPlayers::Play_BGM()
{
    Sound_Manager::Play_BGM(bgm);
}
