#include "core/badges/ui_ticker.h"
#include "lobby/frame/lobby.h"
#include "lobby/heroes/popup_hero_info.h"
#include "lobby/heroes/popup_new_hero.h"
#include "lobby/heroes/popup_new_hero_growth.h"
#include "lobby/heroes/popup_select_hero.h"
#include "lobby/heroes/popup_skins.h"
#include "rules/quests/quest_helper.h"
#include "rules/save/server_data.h"

const AtStart heroPopups{[] {
    Types::Add<Popup_HeroInfo, Popup_NewHero, Popup_NewHeroGrowth, Popup_SelectHero, Popup_SkinInfo, Popup_SkinList>();
    Lobby::CheckTickers.Add([](DateTime now) {
        UiTicker::SetTicker(TickerType::NewHeroGrowthMission,
                            QuestHelper::IsNewHeroEventOpen(now) && QuestData::info().n_h_26_10.IsTicker());
    });
}};
