#include "battle/battle.h"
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

void RegisterHud()
{
    Types::Add<Bt_Merge>("Bt_Merge");
    Types::Add<Bt_Option>("Bt_Option");
    Types::Add<Bt_Recall>("Bt_Recall");
    Types::Add<Bt_Speed>("Bt_Speed");
    Types::Add<MovePad>("MovePad");
    Types::Add<Popup_Buff>("Popup_Buff");
    Types::Add<Popup_DungeonTip>("Popup_DungeonTip");
    Types::Add<Popup_GameResult>("Popup_GameResult");
    Types::Add<Popup_InGameOption>("Popup_InGameOption");
    Types::Add<Popup_Mix>("Popup_Mix");
    Types::Add<Popup_MixNew>("Popup_MixNew");
    Types::Add<Popup_Revive>("Popup_Revive");
    Types::Add<Popup_Synergy>("Popup_Synergy");
    Types::Add<Popup_UnitInfo>("Popup_UnitInfo");
    Types::Add<TextVersion>("TextVersion");
    Types::Add<TrCustom>("TrCustom");
    Types::Add<UiBoss>("UiBoss");
    Types::Add<UiBuffElement>("UiBuffElement");
    Types::Add<UiBuffIconElement>("UiBuffIconElement");
    Types::Add<UiBuffManager>("UiBuffManager");
    Types::Add<UiHeroSkill>("UiHeroSkill");
    Types::Add<UiInGameDpsSetting>("UiInGameDpsSetting");
    Types::Add<UiInGameInfo>("UiInGameInfo");
    Types::Add<UiLife>("UiLife");
    Types::Add<UiMerged>("UiMerged");
    Types::Add<UiMixElement>("UiMixElement");
    Types::Add<UiMonCount>("UiMonCount");
    Types::Add<UiPopupSynergyElement>("UiPopupSynergyElement");
    Types::Add<UiSynergyManager>("UiSynergyManager");
    Types::Add<UiWave>("UiWave");
    Types::Add<UnitRelations>("UnitRelations");
}
