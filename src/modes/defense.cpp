/*
 * Runs a survival battle around a nexus: it lays tiles and walls, hands out cards, and sends waves
 * until the nexus falls. OnFirstFrame() builds the field and schedules HeroArrived() and
 * StartWaves(); from then on OnFrame() turns frame time into whole seconds, and each second
 * TickWaves() picks the wave and summons its monsters. survivalTime drives the clock on screen and
 * the monsters' strength, while waveTimer selects waves and moments to summon, so whatever moves
 * one has to move the other. New units of the player wait hidden until they are dragged onto the
 * field, apart from a few kinds that deploy themselves.
 */
#include "modes/defense.h"

#include "battle/buffs/buff_manager.h"
#include "battle/fighters/battle_entity.h"
#include "battle/fighters/unit_dragger.h"
#include "battle/game/game_manager.h"
#include "battle/maps/map_manager.h"
#include "battle/roster/tile_manager.h"
#include "battle/roster/unit_manager.h"
#include "battle/waves/wave_manager.h"
#include "core/events/event_manager.h"
#include "core/platform/server_clock.h"
#include "core/popups/popup_manager.h"
#include "core/popups/popup_state.h"
#include "core/sound/sound_manager.h"
#include "engine/animation/animator.h"
#include "engine/device/log.h"
#include "engine/lists.h"
#include "engine/navigation/nav_surface.h"
#include "engine/random/random.h"
#include "engine/storage/preferences.h"
#include "engine/time/timer.h"
#include "engine/widgets/parts.h"
#include "field/effects/touch_hands.h"
#include "field/records/team.h"
#include "modes/object_nexus.h"
#include "rules/text/format.h"
#include "rules/units/unit_helper.h"

#include <algorithm>
#include <cmath>
#include <limits>

const AtStart defense{[] { Types::Add<Map_Defense>(); }};

namespace {

bool IsBoss(const Wave::Mon& monster)
{
    return UnitHelper::GetUnitSort(monster.t) == UnitSort::Boss;
}

// Asks for the latest time there is, and relies on GetWaveByTime() answering with the last wave
// for it. Null without a manager, so a result also proves that WaveManager::instance is there.
Wave* GetLastWave()
{
    return WaveManager::instance ? WaveManager::instance->GetWaveByTime(std::numeric_limits<int>::max()) : nullptr;
}

// Walls stand side by side or corner to corner, or leave a gap that a crowd gets through.
bool IsSpaced(Vec2 wall, Vec2 other)
{
    // Walls are 2 wide, so 2 is side by side and 2.828427, the root of 8, is corner to corner. A
    // distance of 3 or 4 is refused, because the gap would be too narrow; 6 is accepted. kNear
    // allows for rounding.
    constexpr float kApart = 5.95f, kNear = 0.05f;
    constexpr float kSide = 2, kCorner = 2.828427f;
    const float distance = Distance(wall, other);
    return distance >= kApart || std::abs(distance - kSide) < kNear || std::abs(distance - kCorner) < kNear;
}

} // namespace

void Map_Defense::Describe(TypeBuilder<Map_Defense>& type)
{
    type.Base<Map>();
    OPTIONAL_FIELDS(type, nexus, tSurvivalTime, tNexusHp, alarm, oHint);
    FIELDS(type, waveStartDelay, gridWidth, gridHeight, nexusBlockRadius, startingCardsPerUnit, wallCount,
           wallAreaSize);
}

// ---- The field

void Map_Defense::OnCreated()
{
    UpdateSurvivalText();
    Show(oHint, false);
    // Registered before the first frame, so that the cards which HeroArrived() hands out already
    // reach UnitCreated().
    EventManager::Add_Event(UEventType::UnitCreated, this, &Map_Defense::UnitCreated);
    EventManager::Add_Event(UEventType::UnitDrag, this, &Map_Defense::UnitDrag);
    EventManager::Add_Event(UEventType::MyUnitCardDataChanged, this, &Map_Defense::UpdateHint);
}

void Map_Defense::OnFirstFrame()
{
    Map::OnFirstFrame();
    if (nexus) {
        nexus->Init([this] { NexusDestroyed(); });
        nexus->OnHpChanged.Add(this, [this] {
            UpdateNexusHpText();
            if (alarm)
                alarm->Play("Hurt");
        });
        UpdateNexusHpText();
    } else {
        Log::Error("[Map_Defense] nexus 가 할당되지 않았습니다. 프리팹에서 연결 필요.");
    }
    BuildGrid();

    // The walls are drawn from a seed of their own. Putting the state back afterwards keeps the
    // battle's other random choices from following that seed too, which would make them alike in
    // each battle of the same half day.
    const Random::State battle = Random::Save();
    Random::Seed(GetSeed(ServerClock::Now()));
    LayRandomWalls();
    Random::Restore(battle);

    if (const Wave* last = GetLastWave())
        WaveManager::finalWave = last->wave;
    UpdateSurvivalText();
    // The delay lets the hero appear before he is given his first wave, cards and buffs.
    NextFrame(this, 2, [this] { HeroArrived(); });
    After(this, waveStartDelay, [this] { StartWaves(); });
    GameManager::Play_BGM();
}

// Gives one seed for each half day of server time, so battles with the same settings get the same
// walls until noon or midnight. On 1 February 2025 at 14:00, day is 32 and the seed 2025000 + 64 +
// 1 = 2025065. Day and half add at most 733, so two years never share a seed.
uint32_t Map_Defense::GetSeed(const DateTime& now)
{
    const int day = (now - DateTime(now.Year(), 1, 1)).Days() + 1;
    return static_cast<uint32_t>(now.Year() * 1000 + day * 2 + (now.Hour() >= 12 ? 1 : 0));
}

Vec2 Map_Defense::GetCenter() const
{
    return nexus ? nexus->object->Position() : Vec2{};
}

// Nothing once the nexus has fallen, unlike GetCenter(), which still gives its place.
std::optional<Vec2> Map_Defense::GetNexusPos() const
{
    return nexus && !nexus->IsDead() ? std::optional(nexus->object->Position()) : std::nullopt;
}

void Map_Defense::BuildGrid()
{
    TileManager* tiles = TileManager::instance;
    if (!tiles) {
        Log::Error("[Map_Defense] TileManager 가 씬에 없습니다.");
        return;
    }
    const Vec2 center = GetCenter();
    const int width = std::max(gridWidth, MIN_GRID), height = std::max(gridHeight, MIN_GRID);
    Log::Info("[Map_Defense] Grid {0}x{1} 생성 (nexus=({2}, {3}))", width, height, center.x, center.y);
    std::vector<Vec2> middles;
    // The grid lies around the origin, and just the hole in it follows the nexus. Halving drops a
    // remainder: a width of 21 gives the same 20 columns as 20, with middles from -9.5 to 9.5.
    for (int x = -(width / 2); x < width / 2; ++x)
        for (int y = -(height / 2); y < height / 2; ++y)
            if (const Vec2 middle{static_cast<float>(x) + 0.5f, static_cast<float>(y) + 0.5f};
                Distance(middle, center) >= nexusBlockRadius)
                middles.push_back(middle);
    tiles->LayTiles(middles);
    tiles->ShowGrid(false);
}

void Map_Defense::LayRandomWalls()
{
    if (wallCount < 1)
        return;
    constexpr float kRoomAroundNexus = 2.5f;
    // At least 1, so a tiny area still yields places. An area of 9 gives 4, and so x and y from -4
    // to 3.
    const int half = std::max(wallAreaSize, 2) / 2;
    std::vector<Vec2> places; // of the middles of walls
    for (int x = -half; x < half; ++x)
        for (int y = -half; y < half; ++y)
            if (const Vec2 place{static_cast<float>(x), static_cast<float>(y)};
                Distance(place, GetCenter()) >= kRoomAroundNexus)
                places.push_back(place);
    // Shuffles from the back: each step swaps a random one of the first left places to their end.
    // Random::Int leaves out its upper bound, so the index stays in range.
    for (int left = static_cast<int>(places.size()); left > 1; --left)
        std::swap(places[Random::Int(0, left)], places[left - 1]);

    std::vector<Vec2> laid;
    // Takes places in shuffled order and keeps those that fit all walls laid so far. The first one
    // always fits. Nothing is taken back, so the places can run out before wallCount is reached;
    // the log below tells both numbers.
    for (const Vec2 place : places) {
        if (static_cast<int>(laid.size()) >= wallCount)
            break;
        if (!std::ranges::all_of(laid, [place](Vec2 other) { return IsSpaced(place, other); }))
            continue;
        Instantiate("Object_Wall", GetSurface().object, {.position = place, .active = true});
        laid.push_back(place);
    }
    Log::Info("[Map_Defense] Wall {0}개 랜덤 배치 완료 (목표 {1}개)", laid.size(), wallCount);
}

void Map_Defense::HeroArrived()
{
    // GetLastWave() is asked first because it checks for the manager, which is then used without a
    // further check.
    if (const Wave* first = GetLastWave() ? WaveManager::instance->GetWaveByTime(0) : nullptr)
        WaveManager::instance->GoToWave(first->wave); // which brings what the player's abilities give him for it
    // The loop runs over a copy, so it stays valid even if adding cards changes the list.
    for (const UnitType type : std::vector(UnitManager::e_units_equiped))
        for (int i = 0; i < startingCardsPerUnit; ++i)
            UnitManager::AddMyUnitCard(type);
    BuffManager::AddStartBuffs();
}

Vec2 Map_Defense::GetSummonPosition()
{
    return RandomOnEdge();
}

// ---- The waves

void Map_Defense::StartWaves()
{
    // The timer and CheatAddTimer() both come here; whichever is second must not sound the horn
    // again.
    if (_isGameEnd() || isWaveStarted)
        return;
    PopUpManager::ShowPopUp(PopUpState::Popup_TimeCharge);
    Sound_Manager::Play_Sound("FirstBattle_Horn");
    isWaveStarted = true;
}

void Map_Defense::OnFrame()
{
    // While summoning is stopped, survival time stands still as well, so monsters don't grow
    // stronger meanwhile.
    if (!isWaveStarted || WaveManager::_stopSummoning())
        return;
    survivalTime += Time::Delta();
    UpdateSurvivalText();
    waveSecond -= Time::Delta();
    if (waveSecond > 0)
        return;
    // Set anew rather than increased, so one frame brings at most one tick, however long it was.
    waveSecond = 1;
    ++waveTimer;
    TickWaves();
}

void Map_Defense::TickWaves()
{
    constexpr int kUsualDuration = 30;
    Wave* last = GetLastWave();
    if (!last)
        return;
    // A last wave at 600 without a duration ends at 630; from 631 on the battle is endless and
    // repeats that wave, with its bosses coming by SummonEndlessBoss() instead.
    const int end = last->time + (last->duration < 1 ? kUsualDuration : last->duration);
    const bool isEndless = waveTimer > end;
    Wave& current = isEndless ? *last : *WaveManager::instance->GetWaveByTime(waveTimer);
    WaveManager::instance->GoToWave(current.wave); // tells everybody who waits for a new one
    Summon(current, !isEndless);
    if (isEndless)
        SummonEndlessBoss(current, waveTimer - end);
}

ExtraData Map_Defense::GetStrength(const Wave::Mon& monster, const Wave& wave) const
{
    constexpr float kMoreHp = 1.2f, kMoreAtk = 1.05f; // with each minute
    // Strength rises in steps of whole minutes and compounds: after 150 seconds minutes is 2, so
    // hp is multiplied by 1.44 and attack by 1.1025.
    const float minutes = std::floor(survivalTime / 60);
    return {.drop = true,
            .worth = IsBoss(monster) ? 1 : 1 / wave.crowd,
            .hp = monster.hp * std::pow(kMoreHp, minutes),
            .att = monster.atk * std::pow(kMoreAtk, minutes),
            .moveSpeed = wave.moveSpeed};
}

void Map_Defense::Summon(Wave& wave, bool withBosses)
{
    for (const Wave::Mon& monster : wave.l_mon) {
        // A monster with second 5 comes at 5, 10, 15 and so on. The test for less than 1 has to
        // stand first, as it prevents a remainder by zero.
        if (monster.second < 1 || waveTimer % monster.second != 0 || (IsBoss(monster) && !withBosses))
            continue;
        const bool comesOnce = IsBoss(monster) && wave.kind != Wave::Kind::Normal;
        // Outside Normal waves a boss comes alone and only on the first tick that the wave gets: a
        // count of 3 becomes 1 while summonCnt is 0, and 0 afterwards.
        const int count = comesOnce ? std::min(monster.count, wave.summonCnt == 0 ? 1 : 0) : monster.count;
        for (int i = 0; i < count; ++i)
            UnitManager::SummonMonster(monster.t, kEnemy, GetSummonPosition(), GetStrength(monster, wave));
    }
    // Counts ticks, not monsters, so it goes up even when nobody was due.
    if (withBosses)
        ++wave.summonCnt;
}

void Map_Defense::SummonEndlessBoss(const Wave& wave, int second)
{
    constexpr int kEvery = 180;
    // second starts at 1 when the endless part begins, so the first boss comes 180 seconds into it
    // and the next at 360.
    const Wave::Mon* boss = second % kEvery == 0 ? wave.GetBoss() : nullptr;
    if (!boss)
        return;
    ExtraData strength = GetStrength(*boss, wave);
    // Replaces the wave's own speed, which GetStrength() has filled in.
    strength.moveSpeed = 1;
    UnitManager::SummonMonster(boss->t, kEnemy, GetSummonPosition(), strength);
    Log::Info("[Map_Defense] 무한 모드 보스 소환: {0} (hp={1:.0f}, atk={2:.0f})", static_cast<int>(boss->t),
              strength.hp, strength.att);
}

void Map_Defense::UpdateSurvivalText()
{
    const int seconds = static_cast<int>(survivalTime);
    // Minutes run on past an hour: 125 seconds read 02:05, and 3725 read 62:05.
    const std::string text = Format("{0:00}:{1:00}", seconds / 60, seconds % 60);
    if (tSurvivalTime)
        tSurvivalTime->text = text;
    EventManager::Invoke_Event(UEventType::InGameTimerText, text);
}

void Map_Defense::UpdateNexusHpText()
{
    if (tNexusHp && nexus)
        tNexusHp->text = Format("<color=#FF5555>♥</color> {0} / {1}", nexus->Hp(), +Object_Nexus::MAX_HP);
}

void Map_Defense::NexusDestroyed()
{
    constexpr float kEndDelay = 1.5f;
    // Nothing below may happen unless the defeat is accepted here.
    if (!MapManager::Lose())
        return;
    // Has to come before KillAllEnemy(), while the enemies are still there to be told.
    for (BattleEntity* enemy : UnitManager::GetUnits(kEnemy))
        enemy->DropNothing(); // no level and no offer for a lost battle
    UnitManager::KillAllEnemy();
    Ef_TouchHand_InGame::Delete();
    Sound_Manager::Play_Sound("BossDead");
    After(this, kEndDelay, [] { GameManager::GameEnd(EndResult::Defeat); });
}

// Moves the battle's clock forward or back, and starts the waves if they haven't begun. Only the
// second it arrives at is ticked; monsters due in the seconds between are left out.
void Map_Defense::CheatAddTimer(int seconds)
{
    if (_isGameEnd())
        return;
    StartWaves();
    // Time can't go below 0: 50 seconds back from 30 arrives at 0. survivalTime then moves by the
    // same 30, not by 50, which keeps the two clocks together.
    const int moved = std::max(waveTimer + seconds, 0);
    if (moved == waveTimer)
        return;
    survivalTime = std::max(survivalTime + static_cast<float>(moved - waveTimer), 0.0f);
    waveTimer = moved;
    // A full second passes before the next tick, since the new second is ticked right here.
    waveSecond = 1;
    UpdateSurvivalText();
    if (!WaveManager::_stopSummoning())
        TickWaves();
}

// ---- Placing units

bool Map_Defense::IsAutoDeployUnit(const BattleEntity& unit)
{
    // The dragonling, and the spin blades, which circle round the hero.
    constexpr int kKinds[] = {618, 236, 435, 436};
    return UnitHelper::IsHero308SkullToken(unit.unitType) || Contains(kKinds, static_cast<int>(unit.unitType));
}

// Decides whether a new unit of the player stands on the field at once or waits for a drag. Heroes
// and enemies are left alone; helpers without a card can be dragged but need no placing.
void Map_Defense::UnitCreated(BattleEntity* unit)
{
    if (!unit || unit->GetTeam() != kPlayer || UnitHelper::GetUnitSort(unit->unitType) == UnitSort::Hero)
        return;
    unit->SetUnitDragger();
    const UnitManager::Card card = UnitManager::GetMyCard(unit->GetId());
    if (!card) // a helper that another fighter has called: there is no card to drag it from
        return;
    if (IsAutoDeployUnit(*unit)) {
        // Counts as placed without a drag, so it stays active where it was created.
        card->onStage = true;
        return;
    }
    // One that comes back joins those of its card who still hold their place.
    for (const BattleEntity* comrade : UnitManager::GetMembers(*card))
        if (card->onStage && comrade != unit && comrade->IsActive()) {
            unit->SetPos(comrade->GetPos());
            return;
        }
    // Nobody of its card holds a place any more, so the card goes back to waiting, even if it was
    // on stage before.
    card->onStage = false;
    unit->SetActivate(false);
    After(this, 0.1f, [this] { TryShowDragTutorial(); }); // when no offer stops the time, and the tray has the card
}

void Map_Defense::UpdateHint()
{
    Show(oHint, !UnitManager::IsAnyonePlaced());
}

void Map_Defense::UnitDrag(bool isDragging)
{
    constexpr float kSlow = 0.1f;
    if (TileManager::instance)
        TileManager::instance->ShowGrid(isDragging);
    // Time stays slow for as long as this request is held; putting an empty one in its place ends
    // that.
    slowWhileDragging = isDragging ? Time::Slow(kSlow) : Time::Request();
    // During the drag the hint stays as it is; where the unit ends up is known only afterwards.
    if (!isDragging)
        UpdateHint();
    if (tutoShown) // the hand has shown how to drag, and would now point at where a drag is cancelled
        Ef_TouchHand_InGame::Delete();
}

void Map_Defense::TryShowDragTutorial()
{
    // tutoShown covers this battle and the stored key later ones, so the hand appears only once.
    // UnitDrag() also reads tutoShown, to know that there may be a hand to remove.
    if (tutoShown || Preferences::Has(TUTO_PREF_KEY))
        return;
    tutoShown = true;
    // Stored before the hand appears, so leaving the battle midway doesn't bring it back next
    // time.
    Preferences::Set(TUTO_PREF_KEY, 1);
    Preferences::FlushSoon();
    UnitDragger::ShowHow();
}
