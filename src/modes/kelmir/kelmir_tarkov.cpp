/*
 * Runs a raid through rooms, with a prize after the boss and a choice at the exits. ChangeRoom
 * sets up the fight, UnitReturned offers the prize when the boss falls, and the doors open once no
 * choice is pending. Open_Room then either ends the game or asks the player whether to leave.
 * isPrizeOffered links these steps: it is cleared on entering a room and set by the first boss
 * that falls.
 */
#include "modes/kelmir/kelmir_tarkov.h"

#include "battle/game/game_manager.h"
#include "battle/maps/map_manager.h"
#include "battle/roster/unit_manager.h"
#include "core/events/event_manager.h"
#include "core/popups/popup_common.h"
#include "core/popups/popup_manager.h"
#include "core/popups/popup_state.h"
#include "engine/time/timer.h"
#include "modes/kelmir/map_kelmir.h"
#include "modes/prizes.h"
#include "modes/wave_managers.h"
#include "rules/text/lan.h"

#include <algorithm>
#include <cmath>

const AtStart kelmirTarkov{[] { Types::Add<Kelmir_Tarkov>(); }};

namespace {

bool IsChoosing()
{
    const PopUpManager& popups = PopUpManager::instance();
    return popups.IsPopupShowing(PopUpState::Popup_Buff) || popups.IsPopupShowing(PopUpState::Popup_Buff2);
}

} // namespace

void Kelmir_Tarkov::OnCreated()
{
    Kelmir_Complexity::OnCreated();
    EventManager::Add_Event(UEventType::ShowPopup, this, &Kelmir_Tarkov::PrizeTaken);
}

void Kelmir_Tarkov::ChangeRoom(int roomID, bool alreadyClear)
{
    constexpr float kOfLevel = 1.5f, kOfChange = 1.8f;
    // Has to be set first, since GetRoom() and StartWave below look up the room by it.
    kelmir.roomID = roomID;
    wasCleared = alreadyClear;
    isPrizeOffered = false;
    const RoomType type = GetRoom().roomType;
    if (type == RoomType::Exit)
        MapManager::FightAtExit();
    else
        MapManager::Fight();
    StartWave(alreadyClear, type);
    ChangeMap(alreadyClear);
    if (GetMap()) {
        // Level and rooms entered multiply each other. The count is raised only afterwards, so the
        // first room has exponent 0; the third room at level 2 gives 1.5^2 * 1.8^2 = 7.29.
        const float strength = std::pow(kOfLevel, static_cast<float>(GameManager::outData().level)) *
                               std::pow(kOfChange, static_cast<float>(_roomChangedCount));
        GetMap()->SetHPUp(strength);
        GetMap()->SetATKUp(strength);
    }
    ++_roomChangedCount;
    // Comes after ChangeMap because a curse that brings monsters needs the map to place them.
    // Despite its name, the call here serves rooms that are not red.
    if (IsCursed(GetRoom()))
        Enter_RedRoom();
    PlayBGM(type);
    EventManager::Invoke_Event(UEventType::KelmirRoomChanged, &GetRoom(), static_cast<const KelmirWorldData*>(&kelmir));
}

// Red rooms are hard enough, and in the first room the player still gathers his team.
bool Kelmir_Tarkov::IsCursed(const Room& room) const
{
    return room.roomType != RoomType::Red && room.roomType != RoomType::Start;
}

void Kelmir_Tarkov::StartWave(bool, RoomType)
{
    if (auto* waves = dynamic_cast<WaweManager_Tarkov*>(static_cast<WaveManager*>(WaveManager::instance)))
        waves->StartRoom(GetRoom().waveChart, kelmir.roomCount, kelmir.IsCleared(kelmir.roomID));
}

void Kelmir_Tarkov::KelmirEnter(Dir door)
{
    if (MapManager::GetPhase() != Phase::ExitOpen) // at an open exit the player is asked first
        Kelmir_Complexity::KelmirEnter(door);
}

// ---- The prize

void Kelmir_Tarkov::UnitReturned(const BattleEntity* fallen)
{
    // The order of the two tests matters: other monsters must not set the flag. It is set before
    // OfferPrize runs, so a boss killed by KillAllEnemy finds it set and brings no second prize.
    if (IsRoomBoss(*fallen) && !std::exchange(isPrizeOffered, true)) // what falls now may be a second boss
        OfferPrize();
}

void Kelmir_Tarkov::OfferPrize()
{
    if (MapManager::IsAtExit())
        MapManager::WinFight();
    UnitManager::KillAllEnemy();
    OfferPrizes(ItemAcquisition::Stage_Tarkov);
    // With no popup up there is none to close, and PrizeTaken would not be called for it, so the
    // doors open at once.
    if (!IsChoosing())
        Open_Room();
}

// Other offers may have come before the prize: the popup closes only after the last one.
void Kelmir_Tarkov::PrizeTaken(PopUpState popup, bool isShown)
{
    if (isPrizeOffered && !isShown && popup == PopUpState::Popup_Buff)
        Open_Room();
}

// ---- The way out

void Kelmir_Tarkov::Open_Room()
{
    // Several paths lead here, and each popup that closes after the prize is one. The test for
    // open doors keeps the question about the exit from coming twice.
    if (GameManager::Indata().state == GameState::GameEnd || !GetMap() || GetMap()->_isOpen())
        return;
    Kelmir_Complexity::Open_Room();
    if (GetRoom().roomType != RoomType::Exit)
        return;
    // At the last exit left there is nothing to ask: the run is won. Staying turns an exit into a
    // normal room, so with three exits a player can stay twice and the third one ends the run.
    if (std::ranges::count(*kelmir.data, RoomType::Exit, &Room::roomType) == 1)
        GameManager::GameEnd(EndResult::Win);
    else
        NextFrame(this, 1, [this] { AskForExit(); });
}

void Kelmir_Tarkov::AskForExit()
{
    auto* question = dynamic_cast<Popup_Common*>(PopUpManager::ShowPopUp(PopUpState::Popup_WantExit));
    if (!question)
        return;
    question->SetText(Lan::Get("Str_WantExit"))->MustAnswer();
    question->SetCallBack_Common([] { GameManager::GameEnd(EndResult::Win); },
                                 [this] {
                                     // Changes the room in the run's own data, which is what the
                                     // count in Open_Room reads.
                                     kelmir.currentRoom()->roomType = RoomType::Normal;
                                     MapManager::PassExit();
                                 });
}
