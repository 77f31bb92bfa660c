/*
 * Runs one player's side of a run for two and keeps just enough of the partner's to show him and
 * to stay out of his room. The session's seed is taken over first, since rooms and tune follow
 * from it. Moves and clears go out through FusionNetwork::Tell and come back through RPC, and the
 * handlers there change the shared picture: PartnerMoved the partner's room and the doors, SetLife
 * his row of lives. kelmir.otherPlayerRoomID links the two halves, as KelmirEnter refuses a door
 * by it.
 */
#include "modes/kelmir/two_players/kelmir_two_players.h"

#include "battle/fighters/battle_entity.h"
#include "battle/game/game_manager.h"
#include "battle/objects/map_obj_manager.h"
#include "battle/roster/unit_manager.h"
#include "core/assets/atlas_loader.h"
#include "core/events/event_manager.h"
#include "core/popups/toast_manager.h"
#include "core/sound/sound_manager.h"
#include "core/widgets/show_rows.h"
#include "engine/lists.h"
#include "engine/random/random.h"
#include "field/records/buff_types.h"
#include "field/records/team.h"
#include "modes/kelmir/map_kelmir.h"
#include "modes/kelmir/two_players/ui_chat_manager.h"
#include "modes/kelmir/two_players/ui_multi_player2_unit.h"
#include "rules/main_ui_helper.h"
#include "rules/seeded_random.h"
#include "rules/units/unit_helper.h"
#include "session/match/fusion_manager.h"
#include "session/match/fusion_network.h"

#include <algorithm>
#include <numeric>

namespace {

constexpr const char* kTunes[] = {"Tuto_1", "Tuto_2", "Tuto_3", "BGM_20"};
constexpr int kObjects = 3; // strong monsters with each wave

} // namespace

void Kelmir_TwoPlayers::Describe(TypeBuilder<Kelmir_TwoPlayers>& type)
{
    FIELDS(type, uiChatManager, otherPlayer_hpBar, otherPlayer_hero, l_otherPlayer_life, uiMultiPlayer2Unit);
    OPERATIONS(type, OnPointerDown, OnPointerUp);
}

void Kelmir_TwoPlayers::OnCreated()
{
    InGameData& battle = GameManager::Indata();
    if (!FusionManager::GetDict().empty())
        battle.seed = FusionManager::GetSeed(); // before the rooms are built
    uiMultiPlayer2Unit->object->SetActive(false);
    Kelmir_RoomBosses::OnCreated();
    // Drawn from the seed and not from Random, so equal seeds give both players the same tune.
    // Play_BGM needs it to be set.
    bgm = kTunes[SeededRandom(battle.seed).Next(0, std::size(kTunes))];

    using Self = Kelmir_TwoPlayers;
    EventManager::Add_Event(UEventType::RPC, this, &Self::RPC);
    EventManager::Add_Event(UEventType::BuffSend, this, &Self::BuffSend);
    EventManager::Add_Event(UEventType::OtherPlayerHpChanged, this, &Self::OtherPlayerHpChanged);
    EventManager::Add_Event(UEventType::LifeChanged, this, &Self::LifeChanged);
    EventManager::Add_Event(UEventType::UnitCountChanged, this, &Self::UnitCountChanged);
    EventManager::Add_Event(UEventType::BuffAdded, this, &Self::BuffAdded);
    EventManager::Add_Event(UEventType::MyUnitCardDataChanged, this, &Self::MyUnitCardDataChanged);
}

void Kelmir_TwoPlayers::OnFirstFrame()
{
    const bool isFirst = FusionManager::IsMasterClient();
    // The two start in different rooms, so the partner's is the one that this player doesn't take.
    // KelmirEnter can thus refuse it before the first message has come.
    if (const auto* partner = FindEntry(*kelmir.data, isFirst ? RoomType::Start_2 : RoomType::Start, &Room::roomType))
        kelmir.otherPlayerRoomID = partner->id; // until he says where he is
    BeginIn(isFirst ? RoomType::Start : RoomType::Start_2);
    UpdateOtherPlayerUi();
    // Tells the own lives once at the start, without waiting for a change. On the other side they
    // replace what UpdateOtherPlayerUi worked out from the picks.
    LifeChanged();
}

// ---- Rooms

float Kelmir_TwoPlayers::GetRoomStrength() const
{
    const std::span<const float> ups = GetRoomUps();
    // Rooms beyond the end of the table add no further factor. With no room yet the product is the
    // starting 1.0; with {1.2, 1.3, 1.4} and a count of 2 it is 1.56.
    const auto count = std::min(ups.size(), static_cast<size_t>(kelmir.roomCount));
    return std::accumulate(ups.begin(), ups.begin() + static_cast<ptrdiff_t>(count), 1.0f, std::multiplies());
}

void Kelmir_TwoPlayers::ChangeMap(bool alreadyClear)
{
    Kelmir_RoomBosses::ChangeMap(alreadyClear);
    FusionNetwork::Tell(RPCType::RoomDataChanged, RpcRoomDataChanged{kelmir.roomID, RcpRoomChangedType::Move});
}

void Kelmir_TwoPlayers::UnitReturned(const BattleEntity* fallen)
{
    // The item is laid before the base call, while the position can still be read from the fallen
    // unit. The unit is dereferenced unasked, so it must not be null.
    if (IsRoomBoss(*fallen) && MainUiHelper::Is_Lotto(GameManager::mode().loot.room))
        MapObjManager::CreateMapObj(MapObjType::RandItem, fallen->GetPos());
    Kelmir_RoomBosses::UnitReturned(fallen);
}

void Kelmir_TwoPlayers::RoomOpened()
{
    // The room isn't entered as cleared here. The own side hears this message too, and Hear does
    // it there for both players alike.
    FusionNetwork::Tell(RPCType::RoomDataChanged, RpcRoomDataChanged{kelmir.roomID, RcpRoomChangedType::Clear});
}

void Kelmir_TwoPlayers::KelmirEnter(Dir door)
{
    // This compares with the last room that the partner has told, so it can't see a step that is
    // still on its way.
    if (kelmir.NextRoom(door).id == kelmir.otherPlayerRoomID)
        Toast("Warning_EnterKelmir");
    else
        Kelmir_RoomBosses::KelmirEnter(door);
}

void Kelmir_TwoPlayers::WaveChanged()
{
    // One kind is drawn for the whole wave, from three neighbouring values of the enum that begin
    // with ObjectMon_1. Those three must stay next to each other.
    const auto type = static_cast<UnitType>(static_cast<int>(UnitType::ObjectMon_1) + Random::Int(0, 3));
    // The map is asked for again before each summon, so without one the loop ends at once.
    for (int i = 0; i < kObjects && GetMap(); ++i)
        UnitManager::SummonMonster(type, kEnemy, GetMap()->GetMapRandPositionWithOutNavObstacle(),
                                   UnitManager::GetExtraData(type, 10, 5, false));
}

void Kelmir_TwoPlayers::Play_BGM()
{
    Sound_Manager::Play_BGM(bgm);
}

// ---- The partner

void Kelmir_TwoPlayers::PartnerMoved(int roomID)
{
    // The new room is stored even if the doors are still shut, and before the hero walks on, so
    // that KelmirEnter judges by it. The old one is needed below to find the door that was
    // refused.
    const int left = std::exchange(kelmir.otherPlayerRoomID, roomID);
    if (!GetMap() || !GetMap()->_isOpen())
        return;
    GetMap()->PointToRooms();
    WalkToNextRoom();
    // If the partner went from room 4 to room 5, the door that leads to 4 is opened anew.
    for (Kelmir* door : GetMap()->GetKelmirOpens())
        if (kelmir.NextRoom(door->dir).id == left)
            return door->Open(true); // the hero may still stand in it since he was refused
}

void Kelmir_TwoPlayers::OtherPlayerHpChanged(float hp)
{
    otherPlayer_hpBar->amount = hp;
}

void Kelmir_TwoPlayers::UpdateOtherPlayerUi()
{
    const FusionNetwork* partner = FusionManager::GetPartner();
    if (!partner)
        return;
    const FusionPlayerInfo& info = partner->GetInfo();
    const PickInfo& picks = partner->GetPickInfo();
    const auto picked = [&picks](PickPhase phase) {
        // Until the picks are finished, the first entry of each list stands in for hero and items.
        return picks.IsEnd() ? static_cast<size_t>(picks.GetPick(phase)) : 0;
    };
    const UnitType hero = info.h.at(picked(PickPhase::Hero)).t;
    otherPlayer_hero->sprite = AtlasLoader::GetSprite(UnitHelper::GetIcon(hero));
    SetLife(GameManager::CalculateLife({info.i.at(picked(PickPhase::Item_1)), info.i2.at(picked(PickPhase::Item_2))},
                                       hero, {}));
}

void Kelmir_TwoPlayers::SetLife(int otherPlayerLife)
{
    // Only the number of rows matters, so the callback has nothing to fill in. The number must not
    // be negative, as the range counts up from 0.
    ShowRows(l_otherPlayer_life, std::views::iota(0, otherPlayerLife), [](Image&, int) {});
}

void Kelmir_TwoPlayers::OnPointerDown()
{
    Sound_Manager::Play_Sound("Okay");
    uiMultiPlayer2Unit->object->SetActive(true);
    uiMultiPlayer2Unit->Show();
}

void Kelmir_TwoPlayers::OnPointerUp()
{
    if (!uiMultiPlayer2Unit->object->ActiveSelf()) // the finger has left the portrait before
        return;
    Sound_Manager::Play_Sound("No");
    uiMultiPlayer2Unit->object->SetActive(false);
}
