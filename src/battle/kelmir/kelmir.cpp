#include "battle/battle.h"
#include "battle/kelmir/games/kelmir_event_1.h"
#include "battle/kelmir/games/kelmir_event_2.h"
#include "battle/kelmir/games/kelmir_event_3.h"
#include "battle/kelmir/games/map_kelmir_event.h"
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

    Types::Add<Map_Kelmir_Event>("Map_Kelmir_Event");
    Types::Add<Kelmir_Event_1>("Kelmir_Event_1");
    Types::Add<Event_1_Object>("Event_1_Object");
    Types::Add<Kelmir_Event_2>("Kelmir_Event_2");
    Types::Add<Event_2_Object>("Event_2_Object");
    Types::Add<Kelmir_Event_3>("Kelmir_Event_3");
    Types::Add<Event_3_Object>("Event_3_Object");
    Types::Add<Event_3_Object_Ball>("Event_3_Object_Ball");

    Types::Add<UiRoom>("UiRoom");
    Types::Add<UiRoomManager>("UiRoomManager");
    Types::Add<Popup_Map>("Popup_Map");
    Types::Add<Bt_Map>("Bt_Map");
}
