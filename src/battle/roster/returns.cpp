// How fighters leave the field, what they leave behind, and how the player's come back.
//
// A card whose members have all fallen counts down and then fields them again. The hero has a countdown of his own;
// when he has no life left, a popup decides once a battle whether it goes on.
#include "battle/buffs/buff_manager.h"
#include "battle/fighters/battle_entity.h"
#include "battle/game/game_manager.h"
#include "battle/maps/map_manager.h"
#include "battle/objects/map_drop_obj.h"
#include "battle/objects/map_obj_manager.h"
#include "battle/roster/popup_revive.h"
#include "battle/roster/unit_manager.h"
#include "battle/stats/player_stats.h"
#include "battle/stats/stat_manager.h"
#include "core/events/event_manager.h"
#include "core/popups/popup_manager.h"
#include "core/sound/sound_manager.h"
#include "engine/time/time.h"
#include "field/effects/ef_tr.h"
#include "field/effects/effect_manager.h"
#include "field/records/team.h"
#include "rules/heroes/hero_helper.h"
#include "rules/main_ui_helper.h"
#include "rules/maps/loot.h"
#include "rules/maps/map_helper.h"
#include "rules/pick.h"
#include "rules/stats/stat_type.h"
#include "rules/text/lan.h"
#include "rules/units/unit_helper.h"

#include <cmath>

using namespace PlayerStats;

namespace {

// The part of a revival time that is left when stats shorten it.
float ReviveFactor(float percentLess)
{
    constexpr float kMost = 90;
    return 1 - std::min(percentLess, kMost) / 100;
}

bool DropsApple()
{
    constexpr int64_t kMost = 199; // that a player may own and still find another
    const OutGameData& loadout = GameManager::outData();
    if (!loadout._isApology)
        return false;
    int64_t apples = loadout._appleOwned;
    for (const Reward& reward : GameManager::Indata().listRewards)
        if (reward.t == RewardType::Apple)
            apples += reward.c;
    return apples <= kMost && MainUiHelper::Is_Lotto(Loot::kApple);
}

std::vector<MapObjType> DrawDrops(bool isBoss)
{
    constexpr float kExpChance = 8;
    const bool isFirstTutorial = GameManager::tutoType() == TutoType::Tuto_1;
    std::vector<MapObjType> drops;
    const float potion = MapHelper::GetData(GameManager::outData().mapId).PortionDrop;
    if (MainUiHelper::Is_Lotto(potion + Value(StatType::Drop_Portion_Per)))
        drops.push_back(MapObjType::Object_Potion_2);
    if (isBoss && !isFirstTutorial)
        drops.insert(drops.end(), {MapObjType::Exp, MapObjType::Object_Box_Normal});
    if (MainUiHelper::Is_Lotto(Value(StatType::Monster_Drop_Exp_Per) + kExpChance) && !isFirstTutorial)
        drops.push_back(MapObjType::Exp);
    if (DropsApple())
        drops.push_back(MapObjType::Apple);
    return drops;
}

void Drop(Vec2 position, const std::vector<MapObjType>& drops)
{
    const int count = static_cast<int>(drops.size());
    const auto offsets = Constant::dropPos(count);
    for (int i = 0; i < count; ++i)
        MapObjManager::CreateMapObj(drops[i], position + offsets[i], {ShowType::Up, i, count});
}

void BeginRevival(FieldUnitData& card)
{
    const float less = Value(StatType::All_Unit_Hero_ReviveTimeReduce) + Value(StatType::All_Unit_ReviveTimeReduce);
    card.reviveTimer = card.REVIVETIMER = ReviveFactor(less) * UnitManager::GetData(card.t).ReviveTime;
}

void AddUnitOfGrade(UnitGrade grade)
{
    std::vector<UnitType> units =
        grade <= UnitGrade::Unique ? UnitManager::GetAllEquippedNormalMergeUnits() : UnitManager::e_units;
    std::erase_if(units, [grade](UnitType type) { return UnitHelper::GetUnitInGrade(type) != grade; });
    if (units.empty())
        return;
    const UnitType type = PickOne(units);
    UnitManager::AddMyUnitCard(type);
    Sound_Manager::Play_Sound(UnitManager::GetData(type).Sound_Put);
}

} // namespace

// ---- Leaving the field

void UnitManager::Return(BattleEntity& fighter)
{
    if (!instance)
        return;
    // Copies, as whoever hears of the return may take the same object out of the pool again.
    const UnitType type = fighter.unitType;
    const Team team = fighter.team;
    std::erase(Live(team), &fighter);
    instance->PoolOf(team).Return(fighter, type);
    if (team == kEnemy && MapManager::battle()) { // else it only makes room for the next fight
        const bool isBoss = GetData(type).IsBoss;
        ++instance->monKillCnt;
        if (isBoss && GameManager::tutoType() != TutoType::Tuto_1)
            ++instance->bossKillCnt;
        if (const ExtraData& extra = fighter.GetExtraData(); extra.drop) {
            const Vec2 position = fighter.GetPos();
            const bool leavesSomething = MainUiHelper::Is_Lotto(100 * extra.worth);
            AddExp(extra.worth);
            if (leavesSomething)
                Drop(position, DrawDrops(isBoss));
        }
    }
    if (const Card card = team == kPlayer ? GetMyCard(fighter.GetId()) : nullptr; card && IsAllDead(*card)) {
        card->exceed = false;
        BeginRevival(*card);
    }
    EventManager::Invoke_Event(UEventType::UnitReturned, &fighter);
    EventManager::Invoke_Event(UEventType::UnitCountChanged, type, team, false);
}

void UnitManager::KillAllEnemy()
{
    Object* world = EfTr::GetTr(EfTrType::World);
    const auto effects = world ? world->AllBelow<EffectBase>(true) : std::vector<EffectBase*>();
    for (BattleEntity* enemy : GetUnits(kEnemy)) {
        if (enemy->IsDead())
            continue;
        const Vec2 position = enemy->GetPos();
        enemy->Dead();
        if (EffectBase* effect = EffectManager::Create(Ef_Type::Ef_Death, world))
            effect->SetPos(position);
    }
    for (EffectBase* effect : effects) // after the enemies: a living boss strikes when its warning sign ends
        effect->Hide();
}

void UnitManager::EndFalls()
{
    for (BattleEntity* enemy : GetUnits(kEnemy))
        if (enemy->IsActive() && enemy->IsDead()) // the end of one may take others along
            enemy->Dead();
}

void UnitManager::ReGame()
{
    for (const Team team : {kPlayer, kEnemy})
        for (BattleEntity* fighter : Fighters(Live(team))) {
            fighter->DropNothing();
            fighter->Dead();
        }
}

// ---- Coming back

void UnitManager::OnFrame()
{
    freed = {};
    UpdateHeroRevive();
    Map* map = MapManager::GetMap();
    const bool isForNextFight = GameManager::mode().placing == ModeRules::Placing::BeforeFights;
    if ((map && !map->IsUnitReviveUpdate()) || isForNextFight)
        return;
    const float passed =
        Time::Delta() * StatManager::GetStatValue(StatType::Hero_301_3, kPlayer, 2, 1); // one hero speeds this up
    const bool isNew = GameManager::outData().ReviveNew;
    for (size_t i = 0; i < myCards.size(); ++i) { // revived ones may bring further cards
        const Card card = myCards[i];
        if (!card->exceed && !(isNew ? IsAllDead(*card) : card->reviveTimer > 0))
            continue;
        card->reviveTimer -= passed;
        if (card->reviveTimer <= 0)
            ReviveUnit(card, true);
    }
}

void UnitManager::ReviveAllUnits()
{
    for (const Card& card : std::vector(myCards))
        ReviveUnit(card, true);
}

void UnitManager::UpdateHeroRevive()
{
    if (_heroReviveTimer <= 0)
        return;
    _heroReviveTimer -= Time::Delta();
    if (_heroReviveTimer > 0)
        return;
    ReviveHero(1);
    Sound_Manager::Play_Sound("Revive");
}

int UnitManager::GetHeroReturn()
{
    return instance ? static_cast<int>(std::ceil(instance->_heroReviveTimer)) : 0;
}

void UnitManager::ReviveHero(float hpRatio)
{
    if (!instance)
        return;
    instance->_heroReviveTimer = 0;
    instance->SpawnHero(GetHeroPosition(), {.l_hp = {hpRatio}, .revived = true});
}

void UnitManager::FieldHero(Vec2 position)
{
    if (!instance)
        return;
    ForgetHeroes();
    instance->SpawnHero(position, {});
}

// Otherwise heroes that have left the field would still hear of events there, and gain from them.
void UnitManager::ForgetHeroes()
{
    if (!instance)
        return;
    for (const BattleEntity* waiting : instance->object->AllBelow<BattleEntity>())
        if (waiting->GetSort() == UnitSort::Hero && !waiting->IsActive())
            Destroy(waiting->object);
}

void UnitManager::HeroDead()
{
    CheckHeroDead([this] {
        constexpr StatType kHurry = StatType::Unit_ReviveTime_Reduced_When_Hero_Dead;
        _heroReviveTimer = ReviveFactor(Value(StatType::All_Unit_Hero_ReviveTimeReduce)) * HeroHelper::Hero_Revive_Time;
        const float percent = std::min(Value(kHurry), Value(kHurry, 1));
        for (const Card& card : myCards)
            if (percent > 0 && card->reviveTimer > 0 && IsAllDead(*card))
                card->reviveTimer = std::max(card->reviveTimer - percent * card->REVIVETIMER / 100, 0.01f);
    });
}

void UnitManager::CheckHeroDead(const std::function<void()>& revive)
{
    const ModeRules& mode = GameManager::mode();
    InGameData& battle = GameManager::Indata();
    if (mode.isDuel) // a duel is decided by its rounds
        return;
    EndFalls(); // an enemy killed before him may have been the last one
    const Map* map = MapManager::GetMap();
    const bool isDecided = map && map->IsDecided(); // whoever has won may fall without losing
    if (MapManager::IsFightWon()) {                 // and his fall after a won fight costs no life
        ++battle.life;
        EventManager::Invoke_Event(UEventType::LifeChanged);
    }
    if (!mode.hasLives || battle.life > 0 || isDecided) {
        revive();
        return;
    }
    const auto lose = [] { GameManager::GameEnd(EndResult::HeroDead); };
    const bool isOffered = battle._revive_left > 0 && !mode.isForTwo;
    auto* popup = isOffered ? PopUpManager::ShowPopUp<Popup_Revive>() : nullptr;
    if (!popup) {
        lose();
        return;
    }
    --battle._revive_left; // whatever the player chooses
    popup->SetCallBack_Revive(
        [revive] {
            revive();
            ++GameManager::Indata().life;
            EventManager::Invoke_Event(UEventType::LifeChanged);
        },
        lose);
}

// ---- What the hero picks up

void UnitManager::EatMapObj(const MapObj* drop, BattleEntity* eater)
{
    if (!drop)
        return;
    const auto heal = [eater](float ratio) {
        if (eater)
            eater->HealRatio(ratio * (1 + Value(StatType::Portion_Heal_Up) / 100));
    };
    switch (drop->GetMapObjType()) {
    case MapObjType::Exp: {
        constexpr int kHighLevel = 20;
        const InGameData& battle = GameManager::Indata();
        const float share = battle.lv < kHighLevel ? 0.1f : 0.08f; // of the next level
        AddExp(share * battle.GetNextNeedExp(battle.lv) / static_cast<float>(MonCountMultiply));
        break;
    }
    case MapObjType::Object_Potion_1:
        heal(0.1f);
        break;
    case MapObjType::Object_Potion_2:
        heal(0.2f);
        break;
    case MapObjType::RandUnit:
        if (const auto* unit = dynamic_cast<const MapObj_RandUnit*>(drop))
            AddUnitOfGrade(unit->grade);
        break;
    case MapObjType::Apple:
        GameManager::Indata().AddReward(RewardType::Apple, 1);
        break;
    default:
        break;
    }
}

void UnitManager::AddExp(float exp)
{
    const int levels = GameManager::Indata().AddExp(exp / static_cast<float>(MonCountMultiply));
    BuffManager::AddBuff(levels, Lan::Get("Buff_HeroLvUp"), false);
}
