/*
 * Registers the battle HUD's components with the type registry at start: buttons, move pad,
 * popups, and the displays for boss, buffs, synergies and waves. It holds no behaviour of its own.
 * The headers above supply the declarations that the template arguments need, so a type added to
 * the list needs its header here too.
 */
#include "battle/hud/bt_speed.h"
#include "battle/hud/displays.h"
#include "battle/hud/hud_buttons.h"
#include "battle/hud/move_pad.h"
#include "battle/hud/popup_buff.h"
#include "battle/hud/popup_dungeon_tip.h"
#include "battle/hud/popup_game_result.h"
#include "battle/hud/popup_in_game_option.h"
#include "battle/hud/popup_mix_new.h"
#include "battle/hud/popup_revive.h"
#include "battle/hud/popup_synergy.h"
#include "battle/hud/popup_unit_info.h"
#include "battle/hud/ui_boss.h"
#include "battle/hud/ui_buff_manager.h"
#include "battle/hud/ui_in_game_dps_setting.h"
#include "battle/hud/ui_synergy_manager.h"
#include "battle/hud/unit_relations.h"

const AtStart hud{[] {
    Types::Add<Bt_Merge, Bt_Option, Bt_Recall, Bt_Speed, MovePad, Popup_Buff, Popup_DungeonTip, Popup_GameResult,
               Popup_InGameOption, Popup_Mix, Popup_MixNew, Popup_Revive, Popup_Synergy, Popup_UnitInfo, TextVersion,
               TrCustom, UiBoss, UiBuffElement, UiBuffIconElement, UiBuffManager, UiHeroSkill, UiInGameDpsSetting,
               UiInGameInfo, UiLife, UiMerged, UiMixElement, UiMonCount, UiPopupSynergyElement, UiSynergyManager,
               UiWave, UnitRelations>();
}};
