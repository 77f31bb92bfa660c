/*
 * Answers what a battle asks of its map: how strong enemies are, where things may appear and when
 * the fight is decided. Positions are drawn in the rectangle between the corner objects, and
 * strength is the value of the map's row times a factor kept here. The first frame starts the
 * building of the ground, so walls have to be laid before it. IsDecided just reads the phase and
 * the bosses, while ClearMap carries out a win and goes through MapManager::Win, so that it
 * happens once.
 */
#include "battle/maps/map.h"

#include "battle/fighters/battle_entity.h"
#include "battle/game/game_manager.h"
#include "battle/maps/map_manager.h"
#include "battle/objects/object_wall.h"
#include "battle/roster/unit_manager.h"
#include "battle/waves/wave_manager.h"
#include "core/assets/asset_manager.h"
#include "core/events/event_manager.h"
#include "core/popups/popup_manager.h"
#include "core/popups/popup_state.h"
#include "core/sound/sound_manager.h"
#include "engine/device/log.h"
#include "engine/navigation/nav_surface.h"
#include "engine/navigation/navigation.h"
#include "engine/physics/physics.h"
#include "engine/random/random.h"
#include "engine/time/timer.h"
#include "field/ground/pool_manager.h"
#include "field/records/team.h"
#include "rules/maps/map_helper.h"
#include "rules/maps/rank_record.h"

#include <algorithm>

const AtStart maps{[] { Types::Add<Map>(); }};

namespace {

constexpr float kEndDelay = 1.5f;

const MapHelper::Data& Row()
{
    return MapHelper::GetData(GameManager::outData().mapId);
}

// Stages are won by the boss of their last wave.
bool IsLastWaveOfStage()
{
    return GameManager::mode().IsStage() && WaveManager::instance && WaveManager::instance->IsFinalWave();
}

} // namespace

void Map::Describe(TypeBuilder<Map>& type)
{
    // The quoted names are spelled out because they differ from those of the members, so renaming
    // a member must leave them alone.
    type.Field("LD", &Map::tr_LD)
        .Field("LU", &Map::tr_LU)
        .Field("RU", &Map::tr_RU)
        .Field("RD", &Map::tr_RD)
        .Field("TrHero", &Map::tr_hero);
    FIELDS(type, surface);
}

float Map::GetHP()
{
    // Both factors multiply: a row value of 1.5 with hpUp at 2 gives 3.
    return Row().HP * hpUp;
}

float Map::GetATK()
{
    return Row().ATK * atkUp;
}

void Map::OnFirstFrame()
{
    if (GameManager::tutoType() != TutoType::Tuto_1 && !UnitManager::HasGrid()) // modes with a grid sound the horn
        EventManager::Add_Event(UEventType::ShowPopup, this, &Map::OnFirstBuffClosed);
    Run(Bake(), Alive);
}

void Map::OnFirstBuffClosed(PopUpState popup, bool shown)
{
    if (shown || popup != PopUpState::Popup_Buff)
        return;
    // Unsubscribing comes before the check for the end and before the next popup, so the horn
    // sounds at most once, and leaving early ends the waiting too.
    EventManager::Remove_Event(UEventType::ShowPopup, this, &Map::OnFirstBuffClosed);
    if (GameManager::Indata().state == GameState::GameEnd) // the player leaves before the battle has begun
        return;
    PopUpManager::ShowPopUp(PopUpState::Popup_TimeCharge);
    Sound_Manager::Play_Sound("FirstBattle_Horn");
}

Task<> Map::Bake()
{
    // As this waits for frames and a physics step, the ground isn't built yet when OnFirstFrame
    // returns.
    co_await NextFrame();
    co_await PhysicsStep();
    co_await NextFrame();
    surface->Build();
}

void Map::LayWalls(const std::string& file)
{
    // The template's walls go before the layout is loaded, so a missing layout leaves none of them
    // standing.
    for (Object_Wall* wall : object->AllBelow<Object_Wall>())
        wall->object->SetActive(false);

    const auto layout = AssetManager::LoadMapData(file);
    if (!layout) {
        Log::Error("there is no layout \"{}\": the map stays open", file);
        return;
    }
    for (const AssetManager::MapData::Wall& wall : layout->l_walls)
        if (Object* laid = PoolManager::Get(wall.wallType == WallType::Wall_2x2 ? "Object_Wall" : "Object_Wall2")) {
            laid->SetActive(true);
            laid->SetPosition(wall.GetPos());
            laid->SetParent(surface->object);
        }
}

int64_t Map::GetStageRecord()
{
    const OutGameData& loadout = GameManager::outData();
    // The cast drops the fraction of the elapsed time, so 83.9 counts as 83.
    return RankRecord::Normal_ToRecord(loadout.mapStage(), WaveManager::wave,
                                       static_cast<int>(Time::RealNow() - loadout.startTime));
}

bool Map::IsDecisive(const BattleEntity& enemy) const
{
    return enemy.GetSort() == UnitSort::Boss;
}

bool Map::_isOpen() const
{
    const Phase phase = MapManager::GetPhase();
    return phase == Phase::Open || phase == Phase::ExitOpen;
}

bool Map::_isGameEnd() const
{
    const Phase phase = MapManager::GetPhase();
    return phase == Phase::Won || phase == Phase::Lost;
}

bool Map::IsDecided() const
{
    const Phase phase = MapManager::GetPhase();
    if (phase >= Phase::ExitWon)
        return true;
    // A plain Fight can be decided only in the last wave of a stage, whereas LastFight and
    // ExitFight always go on to the bosses. Open and FightWon end here as well, as nobody is
    // fighting then.
    if (!MapManager::IsFighting() || (phase == Phase::Fight && !IsLastWaveOfStage()))
        return false;
    std::vector<BattleEntity*> bosses = UnitManager::GetUnits(kEnemy);
    std::erase_if(bosses, [this](const BattleEntity* enemy) { return !IsDecisive(*enemy); });
    const auto falling = std::ranges::count_if(bosses, &BattleEntity::IsDead);
    // Without a fallen boss the answer is no, which also covers an empty list. With one of two
    // bosses dead it is yes if the first one wins, else it takes both.
    return falling > 0 && (IsWonByFirstBoss() || falling == std::ssize(bosses));
}

void Map::ClearMap()
{
    UnitManager::EndFalls(); // killed enemies must count before the battle is won
    // Win refuses a battle that is already won or lost, so the steps below run once, even if the
    // deaths caused by KillAllEnemy lead back here.
    if (!MapManager::Win())  // the fall of one may have won it already
        return;
    PopUpManager::HidePopup(PopUpState::Popup_Buff); // nobody needs helpers any more
    Sound_Manager::Play_Sound("BossDead");
    UnitManager::KillAllEnemy();
    After(this, kEndDelay, [] { GameManager::GameEnd(EndResult::Win); });
}

Vec2 Map::NearestInMap(Vec2 point) const
{
    const Vec2 low = tr_LD->Position(), high = tr_RU->Position();
    // The left lower corner must not lie beyond the right upper one, since std::clamp needs
    // ordered bounds. Between (-5, -8) and (5, 8) the point (7, 3) becomes (5, 3).
    return {std::clamp(point.x, low.x, high.x), std::clamp(point.y, low.y, high.y)};
}

bool Map::IsInMap(Vec2 point) const
{
    const Vec2 low = tr_LD->Position(), high = tr_RU->Position();
    return point.x >= low.x && point.x <= high.x && point.y >= low.y && point.y <= high.y;
}

Vec2 Map::GetMapRandPositionInMap()
{
    const Vec2 low = tr_LD->Position(), high = tr_RU->Position();
    const float x = Random::Float(low.x, high.x);
    return {x, Random::Float(low.y, high.y)};
}

Vec2 Map::RandomOnEdge(Dir side) const
{
    const Vec2 low = tr_LD->Position(), high = tr_RU->Position();
    switch (side) {
    case Dir::Left:
        return {low.x, Random::Float(low.y, high.y)};
    case Dir::Right:
        return {high.x, Random::Float(low.y, high.y)};
    case Dir::Up:
        return {Random::Float(low.x, high.x), high.y};
    case Dir::Down:
        break;
    }
    return {Random::Float(low.x, high.x), low.y};
}

Vec2 Map::RandomOnEdge() const
{
    // The side is drawn before the point on it, so the length of a side has no bearing on how
    // often it is chosen.
    return RandomOnEdge(Constant::L_Dirs[static_cast<size_t>(Random::Int(0, 4))]);
}

Vec2 Map::GetMapRandPositionWithOutNavObstacle()
{
    return GetRandomPositionWithOutNavObstacle(tr_LU->Position(), tr_RD->Position());
}

Vec2 Map::GetRandomPositionWithOutNavObstacle(Vec2 corner, Vec2 opposite)
{
    constexpr int kAttempts = 20; // the last one is taken as it comes
    static const LayerMask obstacles{Layers::Mask("NavObstacle; Covered")};
    Vec2 point;
    for (int attempt = 1; attempt <= kAttempts; ++attempt) {
        point.x = Random::Float(corner.x, opposite.x);
        point.y = Random::Float(corner.y, opposite.y);
        // A gap among walls may be out of reach. Some maps have no ground to walk on at all.
        constexpr float kReach = 1, kAnywhere = 100;
        // Ground 5 units away fails the first test and is found by the second, so the point is
        // refused. With none within 100 units the point passes, and obstacles alone decide.
        const bool isReached = Navigation::Nearest(point, kReach) || !Navigation::Nearest(point, kAnywhere);
        // Points 1 to 19 can be returned here. The 20th skips the tests and is returned below, so
        // callers always get a point, though it may lie on an obstacle.
        if (attempt < kAttempts && isReached && Physics::At(point, obstacles).empty())
            return point;
    }
    Log::Error("Failed to find a valid position after {} attempts", kAttempts);
    return point;
}
