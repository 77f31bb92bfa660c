#include "modes/strategy.h"

#include "battle/buffs/buff_manager.h"
#include "battle/fighters/unit.h"
#include "battle/fighters/unit_dragger.h"
#include "battle/game/game_manager.h"
#include "battle/maps/map_manager.h"
#include "battle/objects/object_wall.h"
#include "battle/projectiles/project_tile_manager.h"
#include "battle/roster/tile_manager.h"
#include "battle/roster/unit_manager.h"
#include "characters/heroes/hero.h"
#include "core/events/event_manager.h"
#include "core/popups/popup_common.h"
#include "core/popups/popup_manager.h"
#include "core/popups/popup_state.h"
#include "core/sound/sound_manager.h"
#include "engine/device/log.h"
#include "engine/input/first_look.h"
#include "engine/lists.h"
#include "field/effects/touch_hands.h"
#include "field/ground/pool_manager.h"
#include "field/records/team.h"
#include "modes/kelmir/map_kelmir.h"
#include "modes/prizes.h"
#include "modes/wave_managers.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"
#include "rules/units/unit_helper.h"

#include <algorithm>
#include <cmath>

const AtStart strategy{[] { Types::Add<Kelmir_Strategy>(); }};

namespace {

bool IsEnemyLeft()
{
    return std::ranges::any_of(UnitManager::GetUnits(kEnemy),
                               [](const BattleEntity* enemy) { return enemy->GetSort() != UnitSort::Token; });
}

bool IsAnyoneWaiting()
{
    return std::ranges::any_of(UnitManager::GetMyCards(), [](const auto& card) { return !card->onStage; });
}

// Whatever a won phase has left is the hero's, also when his team has won it without him.
void Gather()
{
    if (const BattleEntity* hero = UnitManager::GetHero(); hero && hero->IsNeedToRevive())
        UnitManager::ReviveHero(1);
    if (Hero* hero = Hero::Get())
        hero->EnlargeEatCollider(true);
}

} // namespace

void Kelmir_Strategy::Describe(TypeBuilder<Kelmir_Strategy>& type)
{
    FIELDS(type, oBattleStart, tAdvice);
    OPERATIONS(type, OnClick_BattleStart);
}

// Units that wait are put far off the field, out of reach of everything that happens there.
void Kelmir_Strategy::Hide(BattleEntity& waiting)
{
    constexpr Vec2 kTray{0, -1000};
    waiting.SetPos(kTray);
    PlacedFights::Hide(waiting);
}

// ---- The level

void Kelmir_Strategy::OnCreated()
{
    constexpr int kFields = 7;
    instance.Set(this);
    const int level = GameManager::outData().level;
    const std::string file = AssetManager::FileName(MapType::Strategy, level + 1);
    if (auto layout = AssetManager::LoadMapData(file))
        mapData = std::move(*layout);
    else
        Log::Error("there is no level \"{}\"", file);

    const std::string field = mapData.prefab.empty() ? Format("Kelmir_S_{0}", level % kFields + 1) : mapData.prefab;
    const Ref<Object> made = Instantiate(field, object);
    map = made ? made->Get<Map>() : nullptr;
    if (auto* room = dynamic_cast<Map_Kelmir*>(map.Get()))
        room->SetData({}); // without neighbours: its doors are gone
    if (map)
        MapManager::instance->SetMap(*map);

    for (const auto& monster : mapData.l_monsters)
        dictWavePhase[monster.w] = std::max(dictWavePhase[monster.w], monster.ph);
    GameManager::Play_BGM();
    EventManager::Add_Event(UEventType::UnitCreated, this, &Kelmir_Strategy::UnitCreated);
    EventManager::Add_Event(UEventType::UnitReturned, this, &Kelmir_Strategy::UnitReturned);
    EventManager::Add_Event(UEventType::MyUnitCardDataChanged, this, &Kelmir_Strategy::Advise);
    EventManager::Add_Event(UEventType::UnitDrag, this, &Kelmir_Strategy::UnitDrag);
    EventManager::Add_Event(UEventType::ShowPopup, this, &Kelmir_Strategy::ShowPopup);
}

void Kelmir_Strategy::OnFirstFrame()
{
    if (map && !dictWavePhase.empty())
        Ready(0, 0);
    else
        GameManager::GameEnd(EndResult::DefeatByOther); // without a level no monster would ever come
}

// ---- Preparation

void Kelmir_Strategy::Ready(int newWave, int newPhase)
{
    constexpr float kUntilOffers = 2;
    constexpr float kOfLevel = 1.5f; // how much stronger each level is than the one before
    wave = newWave;
    phase = newPhase;
    timer = 0;
    MapManager::Prepare();
    oBattleStart->SetActive(true);

    const float level = std::pow(kOfLevel, static_cast<float>(GameManager::outData().level));
    const auto step = static_cast<float>(2 * wave + phase);
    map->SetHPUp(level * (step + 1));
    map->SetATKUp(level * (step * 0.5f + 1));

    UnitManager::KillAllEnemy();
    ProjectTileManager::HideAll();
    SummonPhase();
    if (phase == 0)
        LayWave();
    TileManager::instance->ShowGrid(true);

    offers = After(this, kUntilOffers, [this] { OfferBuffs(); });
    NextFrame(this, 1, [this] {
        RestTeam(); // units that are still falling, too: otherwise they would be gone before the others are placed
        UnitManager::instance->ReviveAllUnits();
        Gather();
    });
    NextFrame(this, 2, [this] { PlaceTeam(); });

    if (auto* waves = dynamic_cast<WaveManager_Strategy*>(static_cast<WaveManager*>(WaveManager::instance)))
        waves->SetWave(wave, phase);
    ShowTimer();
    EventManager::Invoke_Event(UEventType::WaveText,
                               Format("{0}({1})/{2}", wave + 1, phase + 1, dictWavePhase.rbegin()->first + 1));
    EventManager::Invoke_Event(UEventType::StrategyStateChanged);
    Advise();
}

void Kelmir_Strategy::SummonPhase()
{
    const bool isLastWave = wave == dictWavePhase.rbegin()->first;
    for (const auto& monster : mapData.l_monsters) {
        if (monster.w != wave || monster.ph != phase)
            continue;
        const UnitRow& row = UnitHelper::GetData(monster.t);
        const ExtraData extra{
            .drop = !isLastWave || row.Sort != UnitSort::Boss, .monEtc = monster.e, .hp = row.Hp, .att = row.Atk};
        UnitManager::SummonMonster(monster.t, kEnemy, monster.GetPos(), extra);
    }
}

void Kelmir_Strategy::LayWave()
{
    for (Object_Wall* old : map->object->AllBelow<Object_Wall>())
        old->object->SetActive(false);
    for (const auto& wall : mapData.l_walls) {
        const char* name = wall.wallType == WallType::Wall_2x2 ? "Object_Wall" : "Object_Wall2";
        if (Object* laid = wall.w == wave ? PoolManager::Get(name) : nullptr) {
            laid->SetParent(map->object);
            laid->SetPosition(wall.GetPos());
            laid->SetActive(true);
        }
    }
    map->Run(map->Bake(), Alive);
    std::vector<Vec2> tiles;
    for (const auto& tile : mapData.l_tiles)
        if (tile.w == wave)
            tiles.push_back(tile.GetPos());
    TileManager::instance->LayTiles(tiles);
}

void Kelmir_Strategy::OfferBuffs()
{
    offers.Stop();
    if (phase == 0 && wave > 0) // a new wave: abilities bring cards and barrels with it, now that the ground is laid
        EventManager::Invoke_Event(UEventType::WaveChanged, +WaveManager::wave, +WaveManager::finalWave);
    BuffManager::AddBuff(2, Lan::Get("Str_BuffByFirstBattle"), false);
}

void Kelmir_Strategy::RestTeam() const
{
    const auto rest = [healed = phase == 0 ? 1 : 0.5f](BattleEntity* fighter) {
        fighter->SetHp(fighter->GetHp() + healed * fighter->GetFullHp());
        fighter->EndHarm();
    };
    std::ranges::for_each(UnitManager::GetUnits(kPlayer), rest);
    for (const UnitManager::Card& card : UnitManager::GetMyCards())
        if (!card->onStage)
            std::ranges::for_each(UnitManager::GetMembers(*card), rest);
}

// Everybody back to where he was when the last fight began, as far as this wave still has the tiles.
void Kelmir_Strategy::PlaceTeam()
{
    const auto find = [this](const BattleEntity* fighter) { return dictUnitPos.find(fighter->GetId()); };
    const auto hasPlace = [this, find](const BattleEntity* fighter) {
        const auto saved = find(fighter);
        return saved != dictUnitPos.end() && TileManager::IsAbleToBuildTower_Strategy(saved->second);
    };
    if (BattleEntity* hero = UnitManager::GetHero()) {
        const Vec2 start = hasPlace(hero) ? find(hero)->second : map->GetHeroPosition();
        const bool isOnGrid =
            TileManager::IsAbleToBuildTower_Strategy(start); // false in rooms, where he starts in the middle
        hero->Teleport(isOnGrid ? start : GetEmptyPosition().value_or(start));
    }
    std::vector<UnitManager::Card> homeless;
    for (const UnitManager::Card& card : UnitManager::GetMyCards()) {
        if (!card->onStage)
            continue;
        const std::vector<BattleEntity*> members = UnitManager::GetMembers(*card);
        if (!std::ranges::all_of(members, hasPlace)) {
            homeless.push_back(card);
            UnitManager::PutOnStage(*card, false);
            continue;
        }
        for (BattleEntity* member : members) {
            member->Teleport(find(member)->second);
            if (auto* unit = dynamic_cast<Unit*>(member))
                unit->Settle();
        }
    }
    for (const UnitManager::Card& card : homeless) // after all others; those without a free tile wait in the tray
        if (const auto place = GetEmptyPosition())
            UnitManager::Field(*card, *place);
    Advise();
}

std::optional<Vec2> Kelmir_Strategy::GetEmptyPosition()
{
    constexpr float kApart = 1;
    std::vector<Vec2> places = TileManager::instance->GetBuildAblePositions();
    for (const BattleEntity* fighter : UnitManager::GetUnits(kPlayer))
        std::erase_if(places, [fighter](Vec2 place) { return Distance(place, fighter->GetPos()) < kApart; });
    const auto best = std::ranges::max_element(places, {}, [](Vec2 place) {
        return std::pair(place.y, -std::abs(place.x)); // in a row, the middle first
    });
    return best == places.end() ? std::nullopt : std::optional(*best);
}

// ---- Who falls

void Kelmir_Strategy::UnitReturned(const BattleEntity* fallen)
{
    constexpr float kUntilNext = 1;
    if (!fallen || fallen->team == kPlayer)
        return;
    if (!MapManager::IsFighting()) // enemies that came after the victory are removed when the next phase is prepared
        return;
    if (fallen->GetSort() == UnitSort::Boss)
        UnitManager::KillAllEnemy(); // which may win the phase before it returns
    if (!MapManager::IsFighting() || IsEnemyLeft())
        return;
    MapManager::WinFight();
    After(this, kUntilNext, [this] { OpenNextPhase(); });
}

// The button lies where the cards were, and a last tap for them would begin the fight with nobody placed.
void Kelmir_Strategy::ShowPopup(PopUpState popup)
{
    Advise();
    if (popup == PopUpState::Popup_Buff)
        FirstLook::LookOnly(*oBattleStart);
}

// ---- The fight

void Kelmir_Strategy::OnClick_BattleStart()
{
    if (offers.Running()) { // the offers come first: in the fight new units couldn't be placed any more
        OfferBuffs();
        return;
    }
    UnitDragger::Drop(); // another finger may still be dragging a unit
    BeginWhenSure([this] { BeginFight(); });
}

void Kelmir_Strategy::BeginFight()
{
    oBattleStart->SetActive(false);
    Ef_TouchHand_InGame::Delete();
    SoundHorn();
}

void Kelmir_Strategy::Fight()
{
    dictUnitPos.clear();
    for (const BattleEntity* fighter : UnitManager::GetUnits(kPlayer))
        dictUnitPos[fighter->GetId()] = fighter->GetPos();
    if (IsLastPhase())
        MapManager::FightLast();
    else
        MapManager::Fight();
    timer = 0;
}

void Kelmir_Strategy::OnFrame()
{
    if (!MapManager::IsFighting())
        return;
    timer += Time::Delta();
    ShowTimer();
}

void Kelmir_Strategy::ShowTimer() const
{
    const int seconds = static_cast<int>(timer);
    EventManager::Invoke_Event(UEventType::InGameTimerText, Format("{0:00}:{1:00}", seconds / 60, seconds % 60));
}

bool Kelmir_Strategy::IsLastPhase() const
{
    return phase == dictWavePhase.at(wave) && !dictWavePhase.contains(wave + 1);
}

void Kelmir_Strategy::OpenNextPhase()
{
    if (IsLastPhase()) {
        Win();
        return;
    }
    if (phase == dictWavePhase.at(wave))
        Ready(wave + 1, 0);
    else
        Ready(wave, phase + 1);
    Sound_Manager::Play_Sound("ReSet");
}

void Kelmir_Strategy::Win()
{
    constexpr float kUntilEnd = 1; // of the battle's time, which stands still until the choice is made
    Gather();
    OfferPrizes(ItemAcquisition::Stage_Strategy);
    After(this, kUntilEnd, [] { GameManager::GameEnd(EndResult::Win); });
}

// ---- What helps a newcomer

void Kelmir_Strategy::Advise()
{
    if (!IsPreparing())
        return;
    const char* advice =
        IsAnyoneWaiting() || !UnitManager::IsAnyonePlaced() ? "Str_Strategy_Place" : "Str_Strategy_Start";
    tAdvice->text = Lan::Get(IsAnyoneWaiting() && !GetEmptyPosition() ? "Str_Strategy_Full" : advice);
    if (IsHandNeeded())
        tuto_drag = UnitDragger::ShowHow();
}

// In the first level; in others, for those who go into the second wave without any unit.
bool Kelmir_Strategy::IsHandNeeded() const
{
    const bool isNewcomer = GameManager::outData().level == 0 || (wave == 1 && !UnitManager::IsAnyonePlaced());
    return isNewcomer && !tuto_drag && IsAnyoneWaiting() && !PopUpManager::IsAnyPopupShowing();
}

void Kelmir_Strategy::UnitDrag(bool isDragged)
{
    if (isDragged)
        return;
    Ef_TouchHand_InGame::Delete();
    Advise();
}
