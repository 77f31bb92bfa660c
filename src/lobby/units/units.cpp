#include "lobby/frame/lobby.h"
#include "lobby/lobby_types.h"
#include "lobby/units/page_unit.h"
#include "lobby/units/popup_unit_info_lobby.h"

void RegisterUnitPage()
{
    Types::Add<LevelUpEffect>("LevelUpEffect");
    Types::Add<Page_Unit>("Page_Unit");
    Types::Add<Popup_EquipUnit>("Popup_EquipUnit");
    Types::Add<Popup_UnitInfoLobby>("Popup_UnitInfoLobby");
    Types::Add<UiUnitElement>("UiUnitElement");
    Lobby::CheckTickers.Add([](DateTime) { Page_Unit::CheckTicker(); });
}
