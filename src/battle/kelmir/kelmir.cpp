#include "battle/battle.h"
#include "battle/kelmir/kelmir_infinity.h"
#include "battle/kelmir/kelmir_jelly.h"
#include "battle/kelmir/kelmir_pigeon.h"
#include "battle/kelmir/kelmir_tarkov.h"
#include "battle/kelmir/map_kelmir.h"
#include "battle/kelmir/popup_map.h"
#include "battle/kelmir/ui_room_manager.h"

void RegisterKelmir()
{
    Types::Add<Kelmir>("Kelmir");
    Types::Add<Map_Kelmir>("Map_Kelmir");
    Types::Add<Kelmir_Complexity>("Kelmir_Complexity");
    Types::Add<Kelmir_Infinity>("Kelmir_Infinity");
    Types::Add<Kelmir_Jelly>("Kelmir_Jelly");
    Types::Add<Kelmir_Pigeon>("Kelmir_Pigeon");
    Types::Add<Kelmir_Tarkov>("Kelmir_Tarkov");

    Types::Add<UiRoom>("UiRoom");
    Types::Add<UiRoomManager>("UiRoomManager");
    Types::Add<Popup_Map>("Popup_Map");
    Types::Add<Bt_Map>("Bt_Map");
}
