#include "lobby/pages/page_game.h"

#include "core/assets/atlas_loader.h"
#include "core/local/local_saving.h"
#include "core/popups/popup_manager.h"
#include "core/scenes/scene_manager.h"
#include "core/shop/shop_helper.h"
#include "core/widgets/show_rows.h"
#include "engine/templates/type_builder.h"
#include "lobby/events/ui_event_tap.h"
#include "lobby/frame/page_manager.h"
#include "lobby/heroes/popup_hero_info.h"
#include "lobby/quests/ui_guide_quest.h"
#include "lobby/start/loading_scene.h"
#include "rules/heroes/hero_helper.h"
#include "rules/main_ui_helper.h"
#include "rules/maps/map_helper.h"
#include "rules/save/server_data.h"
#include "rules/text/lan.h"
#include "rules/units/unit_helper.h"
#include "session/clock/server_manager.h"

namespace {

constexpr int kTicketMinutes = 15; // for the next one to come back
constexpr int kMostTickets = 40;

const MapHelper::Data* MapOf(int stage)
{
    return MapHelper::FindData(MapHelper::GetMapID(MapType::Normal, stage));
}

} // namespace

void Page_Game::Describe(TypeBuilder<Page_Game>& type)
{
    FIELDS(type, tStage, tName, tCost, tTicket, tTicketTime, hero, btPrevious, btNext, cleared, monsters, btEvents,
           guide, events);
    OPERATIONS(type, OnClick_Previous, OnClick_Next, OnClick_Start, OnClick_Events, OnClick_Hero);
}

int Page_Game::NewestStage()
{
    int stage = 1;
    while (stage < MapHelper::GetMaxStage() && MapData::info().IsStageClear(MapType::Normal, stage))
        ++stage;
    return stage;
}

void Page_Game::GoSort(int stage, float)
{
    chosen = stage;
}

void Page_Game::Choose(int stage)
{
    const int newest = NewestStage();
    chosen = stage >= newest ? 0 : std::max(stage, 1);
    UpdateUi();
}

void Page_Game::UpdateUi()
{
    const int newest = NewestStage();
    const int stage = chosen > 0 ? std::min(chosen, newest) : newest;
    const MapHelper::Data* map = MapOf(stage);
    if (!map)
        return;
    chosen = stage;
    tStage->text = Format(Lan::Get("Str_Stage"), stage);
    tName->text = MapHelper::GetName(map->id);
    tCost->text = std::to_string(map->Ticket);
    btPrevious->SetActive(stage > 1);
    btNext->SetActive(stage < newest);
    cleared->SetActive(MapData::info().IsStageClear(MapType::Normal, stage));

    const UserEquipped::Preset* preset = LocalSaving::GetEquipped().FindPreset();
    const UnitType own = preset ? preset->heroType : HeroHelper::First_Hero;
    hero->sprite = AtlasLoader::GetSprite(HeroHelper::GetHeroLobbyIcon(own, preset ? preset->GetSkinID(own) : 0));

    std::vector<UnitType> enemies;
    for (const UnitType enemy : map->monsters)
        if (enemy != UnitType::None && std::ranges::find(enemies, enemy) == enemies.end())
            enemies.push_back(enemy);
    ShowRows(monsters, enemies, [](UiSimple& cell, UnitType enemy) {
        cell.SetSprite(AtlasLoader::GetSprite(UnitHelper::GetIcon(enemy)));
    });
    btEvents->SetActive(UiEventTap::IsAny());
    guide->UpdateUi();
    ShowTickets();
}

void Page_Game::OnClick_Events()
{
    events->Show();
}

void Page_Game::OnFrame()
{
    ShowTickets();
}

void Page_Game::ShowTickets()
{
    const DateTime now = ServerManager::GetServerTime();
    const int tickets = CostData::info().GetTicket(now);
    tTicket->text = Format("{0}/{1}", tickets, kMostTickets);
    const TimeSpan left =
        CostData::info().GetAdjustedTime(now, TimerType::Ticket, kTicketMinutes).AddMinutes(kTicketMinutes) - now;
    tTicketTime->text = tickets < kMostTickets ? MainUiHelper::GetTimeString(left.TotalSeconds()) : "";
}

void Page_Game::OnClick_Hero()
{
    const UnitType own = PageManager::heroType();
    if (auto* card = PopUpManager::ShowPopUp<Popup_HeroInfo>())
        card->SetUnit(own, HeroData::info().GetHero(own));
}

void Page_Game::OnClick_Start()
{
    const MapHelper::Data* map = MapOf(chosen);
    if (!map)
        return;
    if (CostData::info().GetTicket(ServerManager::GetServerTime()) < map->Ticket) {
        ShopHelper::NoCost();
        return;
    }
    LoadingScene::SetMapId(map->id, 0);
    SceneManager::ChangeScene_Sync(eSceneType::Loading);
}
