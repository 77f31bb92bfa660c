/*
 * Draws the rooms of the run when the popup is shown, then redraws them whenever the room changes
 * or an RPC event arrives, as both events lead to the same handler. The button component only
 * opens the popup.
 */
#include "hud/popup_map.h"

#include "battle/game/game_manager.h"
#include "core/events/event_manager.h"
#include "core/popups/popup_manager.h"
#include "core/popups/popup_state.h"
#include "hud/ui_room_manager.h"
#include "modes/kelmir/kelmir_complexity.h"
#include "rules/kelmir/room_manager.h"

const AtStart popupMap{[] { Types::Add<Bt_Map, Popup_Map>(); }};

void Popup_Map::Describe(TypeBuilder<Popup_Map>& type)
{
    FIELDS(type, uiRoomManager);
}

void Popup_Map::OnShown()
{
    uiRoomManager->ShowRun();
    EventManager::Listen(UEventType::KelmirRoomChanged, this, &Popup_Map::RunChanged);
    EventManager::Listen(UEventType::RPC, this, &Popup_Map::RunChanged);
}

void Popup_Map::Cheat(Chart layout)
{
    // Map id and seed are those of the current battle; only the layout comes from the caller.
    uiRoomManager->ShowRoom(*RoomManager::GetRooms(GameManager::outData().mapId, GameManager::Indata().seed, layout));
}

// The battle goes on while the map is open: the hero or his partner has entered or cleared a room.
void Popup_Map::RunChanged()
{
    uiRoomManager->UpdateUi();
}

void Bt_Map::Describe(TypeBuilder<Bt_Map>& type)
{
    FIELDS(type, oImage);
    OPERATIONS(type, OnClick);
}

void Bt_Map::OnFirstFrame()
{
    // Decided once, on the first frame: the image stays as it is even if the instance comes or
    // goes later.
    oImage->SetActive(Kelmir_Complexity::instance);
}

void Bt_Map::OnClick()
{
    PopUpManager::ShowPopUp(PopUpState::Popup_Map);
}
