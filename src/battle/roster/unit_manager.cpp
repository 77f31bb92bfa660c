/*
 * Keeps the fighters of both teams and the cards they belong to. A card holds the ids of its
 * members; Create takes a fighter from the team's pool, enters it in live and byCollider and
 * announces it by events, and the lookups find it again by id, type or collider. A new card passes
 * through AddCard and ReviveUnit, which spawns the members that are missing. On a grid,
 * RemoveMyUnitCard leaves the freed position for the next AddMyUnitCard, so a merge has to remove
 * the old card before it adds the new one.
 */
#include "battle/roster/unit_manager.h"

#include "battle/buffs/buff_manager.h"
#include "battle/fighters/unit.h"
#include "battle/game/game_manager.h"
#include "battle/maps/map_manager.h"
#include "battle/roster/in_game_creature.h"
#include "battle/roster/tile_manager.h"
#include "battle/stats/stat_manager.h"
#include "battle/waves/wave_manager.h"
#include "core/assets/asset_manager.h"
#include "core/events/event_manager.h"
#include "core/platform/constant.h"
#include "engine/device/log.h"
#include "engine/lists.h"
#include "engine/physics/physics.h"
#include "engine/random/random.h"
#include "engine/time/timer.h"
#include "field/effects/effect_manager.h"
#include "field/effects/signs.h"
#include "field/records/team.h"
#include "rules/kelmir/kelmir_helper.h"
#include "rules/maps/map_helper.h"
#include "rules/stats/stat_type.h"
#include "rules/text/lan.h"
#include "rules/units/unit_helper.h"

const AtStart unitManager{[] { Types::Add<OpponentPool, UnitManager>(); }};

template class PoolGeneric<BattleEntity, UnitType>;

namespace {

// The list comes by value, so filtering leaves live itself untouched. std::invoke accepts member
// functions as well as lambdas.
template <class Condition>
UnitManager::Fighters Select(UnitManager::Fighters fighters, Condition condition)
{
    std::erase_if(fighters, [&](const BattleEntity* fighter) { return !std::invoke(condition, *fighter); });
    return fighters;
}

bool IsOnObstacle(Vec2 point)
{
    static const LayerMask kObstacles{Layers::Mask("NavObstacle")};
    return !Physics::At(point, kObstacles).empty();
}

// Growth up to a level, with a rate for each stretch of levels.
struct Stretch
{
    int from, to;
    float rate;
};
// Adds up the levels reached within each stretch times its rate. The clamp makes a stretch that
// has not begun add 0 and a finished one its full length: level 30 in kRare gives 10 * 0.8 + 15 *
// 1 + 5 * 1.2 = 29.
float Growth(std::span<const Stretch> stretches, int lv)
{
    float sum = 0;
    for (const Stretch& stretch : stretches)
        sum += stretch.rate * static_cast<float>(std::clamp(lv, stretch.from, stretch.to) - stretch.from);
    return sum;
}
constexpr Stretch kRare[] = {{0, 10, 0.8f}, {10, 25, 1}, {25, 50, 1.2f}};
constexpr Stretch kUnique[] = {{0, 10, 0.2f}, {10, 25, 0.4f}, {25, 50, 0.5f}};
// Nothing is gained up to level 10; level 50 gives 15 * 0.01 + 25 * 0.02 = 0.65.
constexpr Stretch kLegend[] = {{10, 25, 0.01f}, {25, 50, 0.02f}};

} // namespace

const UnitManager::Data& UnitManager::GetData(UnitType type)
{
    return UnitHelper::GetData(type);
}

std::string UnitManager::GetResourceName(UnitType type)
{
    return UnitHelper::GetResourceName(type, skinID);
}

// The skin chosen by the player does not reach this pool; opponents have skin 0, as in GetSkin.
std::string OpponentPool::GetResourceName(UnitType type)
{
    return UnitHelper::GetResourceName(type, 0);
}

// The manager itself is the player's pool. The teams need separate pools because the same type can
// have another resource with the player's skin.
PoolGeneric<BattleEntity, UnitType>& UnitManager::PoolOf(Team team)
{
    if (team == kPlayer)
        return *this;
    return *opponents;
}

int UnitManager::GetSkin(Team team)
{
    return team == kPlayer ? skinID : 0;
}

void UnitManager::OnCreated()
{
    instance.Set(this);
    opponents = object->Add<OpponentPool>();
    MonCountMultiply = 1;
    EventManager::Add_Event(UEventType::BuffChanged, this, &UnitManager::BuffChanged);
    EventManager::Add_Event(UEventType::EatMapObj, this, &UnitManager::EatMapObj);
    EventManager::Add_Event(UEventType::WaveChanged, this, &UnitManager::WaveChanged);
    EventManager::Add_Event(UEventType::OakBarrel_Broken, this, &UnitManager::OakBarrelBroken);
    EventManager::Add_Event(UEventType::HeroDead, this, &UnitManager::HeroDead);
    EventManager::Add_Event(UEventType::StatChanged, this, &UnitManager::StatChanged);
    EventManager::Add_Event(UEventType::RecallBtnPressed, this, &UnitManager::RecallBtnPressed);
    EventManager::Add_Event(UEventType::OptionChanged, this, &UnitManager::OptionChanged);
}

void UnitManager::OnFirstFrame()
{
    const OutGameData& loadout = GameManager::outData();
    e_units.clear();
    for (const UnitData::Unit& unit : loadout.l_units)
        e_units.push_back(unit.t);
    e_units_equiped.clear();
    // A type that is both equipped and granted by a stat is listed once.
    for (const UnitType type : loadout.e_units)
        AddOnce(e_units_equiped, type);
    for (const Stat& stat : StatManager::GetStats(StatType::Selectable_Unit_Without_Equip, kPlayer))
        AddOnce(e_units_equiped, static_cast<UnitType>(static_cast<int>(stat.l_value.at(0))));
    everSummonedUnits.clear();
    // The hero's type and the skin have to be known before the delayed SummonHero runs, since
    // spawning the hero reads both.
    e_hero = loadout._hero.t;
    skinID = loadout.skinID;
    RegisterCombinableUnitAppearStats();
    NextFrame(this, 1, [this] { SummonHero(); }); // the map comes in the first frame too
}

void UnitManager::SummonHero()
{
    if (!MapManager::GetMap())
        return;
    SpawnHero(MapManager::GetMap()->GetHeroPosition(), {});
    // While recording, the hero is created but deactivated, so GetHeroPosition still has a fighter
    // to ask.
    if (hero && AssetManager::Get().recording)
        hero->SetActivate(false);

    // The break leaves it at one pet, for the first part of sort Creature.
    for (const KelmirData::Kelmir& part : GameManager::outData().l_kelmir)
        if (KelmirHelper::GetSort(part.t) == KelmirSort::Creature) {
            const Ref<Object> pet = Instantiate("InGame_Creature", object, {.position = GetHeroPosition()});
            pet->Get<InGame_Creature>()->SetBody(part.t);
            break;
        }
}

void UnitManager::SpawnHero(Vec2 position, ExtraData extra)
{
    const Card card = GetNewCardUnitData(e_hero, kPlayer, position); // the hero's card is in no list
    // One hero is created from the first id, however many ids the card was given.
    extra.id = card->l_id[0];
    hero = Create(*card, extra);
}

// ---- Fighters on the field

UnitManager::Fighters& UnitManager::Live(Team team)
{
    // Stands in for the list while there is no instance. It is emptied on each call because
    // callers get a reference they can write to.
    static Fighters none;
    none.clear();
    return instance ? instance->live.at(static_cast<size_t>(team)) : none;
}

BattleEntity* UnitManager::GetHero(Team team)
{
    if (team == kPlayer)
        return instance ? instance->hero.Get() : nullptr;
    // Only the player's hero has a reference of its own; that of the other team is searched for
    // among its fighters.
    const auto* found = FindEntry(Live(team), UnitSort::Hero, &BattleEntity::GetSort);
    return found ? *found : nullptr;
}

Vec2 UnitManager::GetHeroPosition(Team team)
{
    const BattleEntity* hero = GetHero(team);
    // Without a hero the result is a default Vec2, not an error, so callers that must tell the
    // difference ask GetHero.
    return hero ? hero->GetPos() : Vec2{};
}

UnitManager::Fighters UnitManager::GetUnits(Team team)
{
    return Select(Live(team), &BattleEntity::IsActive);
}

UnitManager::Fighters UnitManager::GetUnits(Team team, UnitType type)
{
    return Select(GetUnits(team), [type](const BattleEntity& fighter) { return fighter.unitType == type; });
}

UnitManager::Fighters UnitManager::GetUnits(Team team, UnitGrade inGrade)
{
    return Select(GetUnits(team),
                  [inGrade](const BattleEntity& fighter) { return GetData(fighter.unitType).InGrade == inGrade; });
}

BattleEntity* UnitManager::GetUnit(Team team, int id)
{
    const Fighters& fighters = Live(team);
    const auto* found = FindEntry(fighters, id, &BattleEntity::GetId);
    return found ? *found : nullptr;
}

UnitManager::Fighters UnitManager::GetMembers(const FieldUnitData& card)
{
    Fighters members;
    // Ids without a fighter in live are skipped, so an index in the result need not be the index
    // in l_id.
    for (const int id : card.l_id)
        if (BattleEntity* member = GetUnit(card.m, id))
            members.push_back(member);
    return members;
}

int UnitManager::GetUnitCnt(UnitType type, Team team)
{
    // Counts inactive fighters too, unlike GetUnits, so members that are off the stage use up room
    // below UNIT_MAX.
    return static_cast<int>(std::ranges::count(Live(team), type, &BattleEntity::unitType));
}

BattleEntity* UnitManager::GetUnitByCollider(const Collider& collider)
{
    if (!instance)
        return nullptr;
    const auto* found = FindValue(instance->byCollider, collider.Id());
    return found ? found->Get() : nullptr;
}

UnitManager::Fighters UnitManager::GetRangeUnits(Team team, Vec2 center, float radius)
{
    static const LayerMask kFighters{Layers::Mask("Unit; Hero")};
    Fighters found;
    // Colliders that belong to no known fighter are passed over, as are fighters that cannot be
    // targeted at the moment.
    for (const Collider* collider : Physics::InCircle(center, radius, kFighters))
        if (BattleEntity* fighter = GetUnitByCollider(*collider);
            fighter && fighter->team == team && !fighter->IsNotTargetAble())
            found.push_back(fighter);
    return found;
}

// ---- Cards

const std::vector<UnitManager::Card>& UnitManager::GetMyCards()
{
    return GetUnitCards(kPlayer);
}

const std::vector<UnitManager::Card>& UnitManager::GetEnemyCards()
{
    return GetUnitCards(kEnemy);
}

const std::vector<UnitManager::Card>& UnitManager::GetUnitCards(Team team)
{
    static const std::vector<Card> none;
    if (!instance)
        return none;
    return team == kPlayer ? instance->myCards : instance->enemyCards;
}

UnitManager::Card UnitManager::GetMyCard(UnitType type)
{
    const auto* found = FindEntry(GetMyCards(), type, [](const Card& card) { return card->t; });
    return found ? *found : nullptr;
}

UnitManager::Card UnitManager::GetMyCard(int memberId)
{
    for (const Card& card : GetMyCards())
        if (Contains(card->l_id, memberId))
            return card;
    return nullptr;
}

bool UnitManager::IsAllDead(const FieldUnitData& card)
{
    // A card without ids counts as dead too.
    return std::ranges::none_of(card.l_id, [&card](int id) { return IsUnit(card.m, id); });
}

bool UnitManager::IsUnitInGrade(Team, UnitGrade inGrade)
{
    return std::ranges::any_of(GetMyCards(),
                               [inGrade](const Card& card) { return GetData(card->t).InGrade == inGrade; });
}

int UnitManager::CountKinds(UnitGrade lowest, UnitGrade highest)
{
    // A set, so that several cards of the same type count as one kind.
    std::set<UnitType> kinds;
    for (const Card& card : GetMyCards())
        if (const UnitGrade grade = GetData(card->t).InGrade; grade >= lowest && grade <= highest)
            kinds.insert(card->t);
    return static_cast<int>(kinds.size());
}

UnitManager::Card UnitManager::GetNewCardUnitData(UnitType type, Team team, Vec2 position)
{
    const auto card = std::make_shared<FieldUnitData>(FieldUnitData{.t = type, .m = team, .p = position});
    // The card is in no list yet, so GetNewId finds the same highest id on each pass, and only the
    // index i keeps the members apart.
    for (int i = 0; i < GetUnitSummonCount(type); ++i)
        card->l_id.push_back(GetNewId(type, i));
    return card;
}

int UnitManager::GetNewId(UnitType type, int idx)
{
    // Ids of a type start above type * 1000, and the cards of both teams are searched so that they
    // share no id. For type 204 the first card of three members gets 204001 to 204003, and the
    // next card begins at 204004.
    int last = static_cast<int>(type) * 1000;
    for (const Team team : {kPlayer, kEnemy})
        for (const Card& card : GetUnitCards(team))
            if (card->t == type)
                for (const int id : card->l_id)
                    last = std::max(last, id);
    return last + 1 + idx;
}

int UnitManager::GetUnitSummonCount(UnitType type)
{
    struct LineBonus
    {
        int line;
        StatType stat;
    };
    constexpr LineBonus kLines[] = {{204, StatType::Stat_204_SummonCountUp_1},
                                    {208, StatType::Stat_208_SummonCountUp_1},
                                    {210, StatType::Stat_210_SummonCountUp_1}};
    // A UnitCount of 0 still gives one member before the bonuses. The casts drop fractions: 3
    // members and a bonus of 1.9 make 4.
    int count = std::max(GetData(type).UnitCount, 1);
    count +=
        static_cast<int>(StatManager::GetStatValueWithID(StatType::Unit_Count_Add, kPlayer, static_cast<int>(type)));
    for (const auto& [line, stat] : kLines)
        if (UnitHelper::IsInLine(type, static_cast<UnitType>(line)))
            count += static_cast<int>(StatManager::GetStatValue(stat, kPlayer));
    return count;
}

void UnitManager::AddMyUnitCard(UnitType type, Vec2 position)
{
    if (!instance)
        return;
    // A position at the origin means that none was given. The limit is on the squared length, so
    // it stands for a distance below 0.00001.
    const bool isNowhere = position.LengthSquared() < 1e-10f;
    const Card card = GetNewCardUnitData(type, kPlayer, isNowhere ? GetHeroPosition() : position);
    // The members have to exist before Succeed can put them on the grid, and listeners hear of the
    // card once both steps are done.
    AddCard(instance->myCards, card);
    instance->Succeed(*card);
    EventManager::Invoke_Event(UEventType::MyUnitCardDataChanged, card);
}

void UnitManager::AddEnemyUnitCard(UnitType type, Vec2 position)
{
    if (instance)
        AddCard(instance->enemyCards, GetNewCardUnitData(type, kEnemy, position));
}

void UnitManager::AddCard(std::vector<Card>& cards, const Card& card)
{
    // The card is listed before its members spawn, so listeners to the events of Create can
    // already find it. It stays listed even if the limit keeps the members from spawning.
    cards.push_back(card);
    ReviveUnit(card, false);
}

void UnitManager::PutOnStage(FieldUnitData& card, bool onStage)
{
    card.onStage = onStage;
    for (BattleEntity* member : GetMembers(card))
        member->SetActivate(onStage);
    EventManager::Invoke_Event(UEventType::UnitCountChanged, card.t, card.m, false);
}

bool UnitManager::HasGrid()
{
    return GameManager::mode().placing != ModeRules::Placing::None;
}

bool UnitManager::IsAnyonePlaced()
{
    return std::ranges::any_of(GetMyCards(), &FieldUnitData::onStage);
}

bool UnitManager::CanPlace()
{
    // Only modes that place before fights depend on the map's phase. The result is true in modes
    // without a grid as well, so that question belongs to HasGrid.
    return GameManager::mode().placing != ModeRules::Placing::BeforeFights || MapManager::IsPlacing();
}

void UnitManager::Field(FieldUnitData& card, Vec2 place)
{
    const auto offsets = Constant::summonPos(static_cast<int>(card.l_id.size()));
    PutOnStage(card, true);
    // Goes by the ids and not by GetMembers, so each member keeps the offset of its own index: the
    // second stands at offsets[1] even when the first is gone. The cast gives null for a missing
    // fighter and for one that is not a Unit.
    for (size_t i = 0; i < card.l_id.size(); ++i)
        if (auto* member = dynamic_cast<Unit*>(GetUnit(card.m, card.l_id[i]))) {
            member->Teleport(place + (offsets.empty() ? Vec2{} : offsets[i]));
            member->Settle();
        }
}

// What is merged or changed on the grid stays there: the new card takes the place of the old one.
void UnitManager::Succeed(FieldUnitData& card)
{
    // The place is taken out whether or not it gets used, so one removal serves one new card at
    // most and no later card inherits an old position.
    const auto left = std::exchange(freed, {});
    // When the grid has no free corner, the card stays off the stage.
    const auto place = left && !card.onStage ? TileManager::GetClosestCorner(*left) : std::nullopt;
    if (place)
        Field(card, *place);
}

void UnitManager::RemoveMyUnitCard(const Card& card)
{
    if (!card || !instance)
        return;
    // The position has to be read while the members live. A card that was off the stage leaves
    // freed as it was.
    const Fighters members = GetMembers(*card);
    if (card->onStage && !members.empty())
        instance->freed = members.front()->GetPos();
    // The card leaves the list before its members die, so whoever reacts to a death no longer
    // finds it there. It is read again below, so the argument must not be a reference to the
    // element of myCards itself.
    std::erase(instance->myCards, card);
    for (const int id : card->l_id) // looked up one by one: the death of one may remove others
        if (BattleEntity* member = GetUnit(card->m, id))
            member->Dead();
    EventManager::Invoke_Event(UEventType::MyUnitCardDataChanged, card);
}

void UnitManager::RemoveAllUnitCards(Team team)
{
    if (!instance)
        return;
    // Walks a copy, since a death may change the list, and looks up each member only when its turn
    // comes.
    for (const Card& card : std::vector(GetUnitCards(team)))
        for (const int id : card->l_id)
            if (BattleEntity* member = GetUnit(card->m, id))
                member->Dead();
    (team == kPlayer ? instance->myCards : instance->enemyCards).clear();
    // A null card tells listeners that no single card is meant.
    EventManager::Invoke_Event(UEventType::MyUnitCardDataChanged, nullptr);
}

// ---- Summoning

BattleEntity* UnitManager::Create(const FieldUnitData& card, const ExtraData& extra)
{
    // Null without an instance or when the pool yields nothing, so callers have to check the
    // result.
    BattleEntity* fighter = instance ? instance->PoolOf(card.m).Get(card.t) : nullptr;
    if (!fighter)
        return nullptr;
    Fighters& team = Live(card.m);
    // The pool can hand out a fighter that was entered before; AddOnce and try_emplace keep it
    // from being entered twice.
    AddOnce(team, fighter);
    if (const Collider* collider = fighter->GetCollider2D())
        instance->byCollider.try_emplace(collider->Id(), fighter);
    fighter->SetPos(card.p);
    fighter->SetUnit(card.t, card.m, extra);
    if (card.m == kPlayer)
        everSummonedUnits.insert(card.t);
    EventManager::Invoke_Event(UEventType::UnitCreated, fighter);
    EventManager::Invoke_Event(UEventType::UnitCountChanged, fighter->unitType, fighter->team, !extra.revived);
    // Reaching the limit is enough: with a multiplier of 1 the hundredth living opponent ends the
    // game.
    if (card.m == kEnemy &&
        std::ranges::count(Live(card.m), false, &BattleEntity::IsDead) >= MAX_MON_COUNT()) // the falling don't count
        GameManager::GameEnd(EndResult::MonNumExceed);
    return fighter;
}

void UnitManager::ReviveUnit(const Card& card, bool revived)
{
    // Members that are still in live rise where they are; the loop further down creates only those
    // that IsUnit does not find.
    for (BattleEntity* member : GetMembers(*card)) // some stay on the field as wrecks
        if (revived && member->IsNeedToRevive())
            member->Revive();
    const bool isComplete = std::ranges::all_of(card->l_id, [&](int id) { return IsUnit(card->m, id); });
    // The count is of fighters of this type, and it is compared once for the whole card: with 9
    // present and a limit of 10, a card of three still spawns fully and makes 12. A complete card
    // never counts as exceeding.
    card->exceed = !isComplete && GetUnitCnt(card->t, card->m) >= UNIT_MAX();
    if (card->exceed)
        return;
    const auto offsets = Constant::summonPos(static_cast<int>(card->l_id.size()));
    size_t spawned = 0;
    for (const int id : card->l_id) {
        if (IsUnit(card->m, id))
            continue;
        // Counts the spawned members and not the ids, so the offsets are used from the first on;
        // the remainder starts over when there are more members than offsets.
        const Vec2 offset = offsets.empty() ? Vec2{} : offsets[spawned % offsets.size()];
        ++spawned;
        // Create reads the position from the card, so p is rewritten for each member and ends as
        // that of the last one. Types without SummonRand gather near the hero, with a small random
        // shift that keeps them from standing exactly on each other.
        if (Map* map = GetData(card->t).SummonRand ? MapManager::GetMap() : nullptr)
            card->p = map->GetMapRandPositionWithOutNavObstacle();
        else
            card->p = GetHeroPosition() + offset + Vec2{0, -0.5f} + Random::InDisc() * 0.05f;
        // An offset can lead into an obstacle, and the hero's own position is the fallback.
        if (IsOnObstacle(card->p))
            card->p = GetHeroPosition();
        card->reviveTimer = -1;
        Create(*card, {.id = id, .revived = revived});
    }
}

void UnitManager::SummonMonster(UnitType type, Team team, Vec2 position, std::optional<ExtraData> extra,
                                std::function<void(BattleEntity&)> summoned)
{
    if (type == UnitType::None) {
        Log::Error("UnitType : None!!!");
        return;
    }
    if (!extra)
        extra = GetExtraData(type, 1, 1, true);
    // The same multiplier raises MAX_MON_COUNT, so more monsters are allowed but each is weaker:
    // with 2, a monster of 100 hp gets 50.
    extra->hp /= static_cast<float>(MonCountMultiply);
    extra->att /= static_cast<float>(MonCountMultiply);
    // Captures by value because the marker may run it after this method has returned. The caller
    // therefore gets the monster through summoned and not as a result.
    const auto summon = [type, team, position, extra = *extra, summoned = std::move(summoned)] {
        BattleEntity* monster = Create({.t = type, .m = team, .p = position}, extra);
        if (monster && summoned)
            summoned(*monster);
    };
    auto* marker = EffectManager::CreateAt<Ef_MonPosition>(Ef_Type::Ef_MonPosition, position);
    // Without a marker nothing would run the callback, so the monster is created at once.
    if (!marker) {
        summon();
        return;
    }
    marker->SetCallBack(summon);
}

ExtraData UnitManager::GetExtraData(UnitType type, float hpRatio, float attRatio, bool drop)
{
    const Data& row = GetData(type);
    // Where units are placed before fights, the row counts as it is: neither the ratios nor the
    // wave change it.
    if (GameManager::mode().placing == ModeRules::Placing::BeforeFights)
        return {.drop = drop, .hp = row.Hp, .att = row.Atk};
    // A wave's averages take the place of the row's values and bring a move speed along. Without a
    // wave the ratios scale the row: Hp 200 at a ratio of 1.5 gives 300.
    if (const Wave* wave = WaveManager::GetCurrentWave())
        return {.drop = drop,
                .hp = wave->GetAverageHp(hpRatio),
                .att = wave->GetAverageAtk(attRatio),
                .moveSpeed = wave->moveSpeed};
    return {.drop = drop, .hp = row.Hp * hpRatio, .att = row.Atk * attRatio};
}

// ---- Rules of the battle

int UnitManager::UNIT_MAX()
{
    return MapHelper::GetData(GameManager::outData().mapId).UnitMax +
           static_cast<int>(StatManager::GetStatValue(StatType::Unit_Max_Add, kPlayer));
}

int UnitManager::MAX_MON_COUNT()
{
    constexpr int kMost = 100;
    // Recording puts the limit out of reach, so the number of monsters cannot end the game.
    return AssetManager::Get().recording ? std::numeric_limits<int>::max() : MonCountMultiply * kMost;
}

float UnitManager::GetUnitInGradePer(UnitGrade inGrade)
{
    const BattleEntity* hero = GetHero();
    // Without a hero the level is 0, which leaves the base chances and the bonuses from stats.
    const int lv = hero ? hero->lv : 0;
    // An override replaces the growth by stretches with rate * level; base and stat bonus are
    // added either way. At level 20 without bonuses, Rare is 18 + 4 = 22, Unique 6 + 1 = 7 and
    // Legend 0.1.
    const auto chance = [lv](UnitGrade grade, std::span<const Stretch> growth, float GradeRates::*rate, float base) {
        return (gradePerLvOverride ? *gradePerLvOverride.*rate * static_cast<float>(lv) : Growth(growth, lv)) + base +
               StatManager::GetStatValueWithID(StatType::Unit_Ingrade_Percentage_UP, kPlayer, static_cast<int>(grade));
    };
    const float rare = chance(UnitGrade::Rare, kRare, &GradeRates::rare, 4);
    const float unique = chance(UnitGrade::Unique, kUnique, &GradeRates::unique,
                                1 + StatManager::GetStatValue(StatType::Guild_Unit_Stage3_Per, kPlayer));
    const float legend = chance(UnitGrade::Legend, kLegend, &GradeRates::legend, 0);
    switch (inGrade) {
    case UnitGrade::Normal:
        // Normal takes what the others leave, so the four add up to 100: 70.9 in the example for
        // level 20.
        return 100 - rare - unique - legend;
    case UnitGrade::Rare:
        return rare;
    case UnitGrade::Unique:
        return unique;
    case UnitGrade::Legend:
        return legend;
    default:
        return 0;
    }
}

std::vector<UnitType> UnitManager::GetAllEquippedNormalMergeUnits()
{
    return UnitHelper::GetAllUnitsFromEquippedNormalUnits(e_units_equiped);
}

std::vector<UnitType> UnitManager::GetAllAvailableUnits()
{
    // Works on a copy, so e_units keeps its content. Its types come first, and units that can be
    // merged from the equipped ones follow if they are not there yet.
    std::vector<UnitType> units = e_units;
    for (const UnitType type : GetAllEquippedNormalMergeUnits())
        AddOnce(units, type);
    return units;
}
