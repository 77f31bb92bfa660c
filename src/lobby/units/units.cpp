/*
 * Registers the unit page's types at program start and adds its ticker to the lobby's regular
 * checks.
 */
#include "lobby/frame/lobby.h"
#include "lobby/units/page_unit.h"
#include "lobby/units/popup_unit_info_lobby.h"

const AtStart unitPage{[] {
    Types::Add<LevelUpEffect, Page_Unit, Popup_EquipUnit, Popup_UnitInfoLobby, UiUnitElement>();
    Lobby::CheckTickers.Add([](DateTime) { Page_Unit::CheckTicker(); });
}};
