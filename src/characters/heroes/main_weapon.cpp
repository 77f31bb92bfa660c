/*
 * Carries a hero's attack from the order to the blow. SetWeaponType loads the chart row and the
 * effect values; HeroAttack then stores the wielder and the hit callback and starts the clip
 * "Attack". At the hit frame AnimationAttack runs the stored onAnim and afterwards rolls for the
 * hero's extra skills. Struck fighters are reported through onHit, and BlowOf builds such a
 * callback. Weapon_Collider finds its targets by touch instead of through FindEnemies.
 */
#include "characters/heroes/main_weapon.h"

#include "battle/fighters/battle_helper.h"
#include "battle/game/game_manager.h"
#include "battle/roster/unit_manager.h"
#include "battle/stats/stat_manager.h"
#include "core/sound/sound_manager.h"
#include "engine/animation/animator.h"
#include "engine/lists.h"
#include "rules/items/item_helper.h"
#include "rules/main_ui_helper.h"
#include "rules/stats/stat_type.h"

const AtStart mainWeapon{[] { Types::Add<Weapon_Collider>(); }};

void MainWeapon::Describe(TypeBuilder<MainWeapon>& type)
{
    OPERATIONS(type, AnimationAttack);
}

void MainWeapon::OnCreated()
{
    animator = object->Get<Animator>();
}

void MainWeapon::SetWeaponType(ItemType type, Team newTeam)
{
    weaponType = type;
    team = newTeam;
    const ItemHelper::Data& row = ItemHelper::GetData(type);
    ValueText<ProjectTileType>::Read(row.Ef, projectTileType);
    originApsd = row.AttackSpeed;

    // The awakening comes from the player's own entry of this type; without one it counts as 0.
    // The values are computed once here, so a later awakening reaches the weapon only when
    // SetWeaponType is called again.
    const auto& items = GameManager::outData().l_items;
    const auto* worn = FindEntry(items, type, &ItemData::Item::t);
    const int awakening = worn ? ItemHelper::GetEffectAwakening(type, worn->g, worn->awakening) : 0;
    for (int i = 0; i < static_cast<int>(weaponEffectValues.size()); ++i)
        weaponEffectValues[i] = ItemHelper::GetWeaponEffectValue(type, i, awakening);
}

// The third parameter is dropped here. A weapon that needs it must store it in onAnim itself, as
// Weapon_Collider does.
void MainWeapon::HeroAttack(Hero* newHero, OnHit newOnHit, Action)
{
    hero = newHero;
    onHit = std::move(newOnHit);
    animator->Play("Attack");
}

MainWeapon::OnHit MainWeapon::BlowOf(BattleEntity& wielder)
{
    constexpr float kKnockBackTime = 0.15f;
    return [self = FighterRef(&wielder)](BattleEntity* struck) {
        if (!self || struck->team == self->team)
            return;
        // The attack info is taken when the blow lands, not when the callback is built, so it
        // reflects the wielder as he is then.
        self->Hit(*struck, self->GetAttInfo(struck));
        // The state is read after the hit, so only a fighter that is still walking after the blow
        // is pushed, straight away from the wielder.
        if (struck->GetState() == BattleEntity::State::Move)
            struck->AddCC(CC::KnockBack((struck->GetPos() - self->GetPos()).Normalized(), kKnockBackTime));
    };
}

// onAnim is not cleared after the call: the next hit frame runs it again unless a new order has
// replaced it.
void MainWeapon::AnimationAttack()
{
    if (onAnim)
        onAnim();
    if (hero)
        HeroExtras();
}

void MainWeapon::HeroExtras()
{
    // The first value of each stat is its chance. Each skill has a roll of its own, so one blow
    // can set off several or none.
    const auto happens = [this](StatType type) {
        return MainUiHelper::Is_Lotto(StatManager::GetStatValue(type, team));
    };
    if (happens(StatType::Hero_MeteorWhenAttack))
        hero->Meteor();
    // The stat's second value, index 1, goes to the field itself. The callback holds its own copy
    // of the hero reference and so doesn't depend on the weapon.
    if (happens(StatType::Hero_Static_Field))
        hero->StaticField(StatManager::GetStatValue(StatType::Hero_Static_Field, team, 1),
                          hero->OnEnemy([attacker = hero](BattleEntity& struck) { attacker->Strike(struck, 100); }));
    if (happens(StatType::Hero_JellyPunch))
        hero->JellyPunch();
    if (happens(StatType::Hero_Pierce_GiantArrow))
        hero->PierceGiantArrow();
}

MainWeapon::Fighters MainWeapon::FindEnemies(Vec2 position, const Fighters& from, int count)
{
    return BattleHelper::FindBestTarget(hero, from, position, count);
}

void MainWeapon::SetSpeed(float speed)
{
    animator->SetFloat("Speed", speed);
}

void MainWeapon::Sound() const
{
    Sound_Manager::Play_Sound(ItemHelper::GetData(weaponType).Sound);
}

int MainWeapon::GetProjectTileCnt() const
{
    // Both bonuses are cut to whole numbers one by one before they are added: 2 from the stat and
    // 1 from the hero give 1 + 2 + 1 = 4, but two halves add nothing.
    int count = 1 + static_cast<int>(StatManager::GetStatValue(StatType::Hero_ProjectTile_Up, team));
    if (hero)
        count += static_cast<int>(hero->GetCCValue(CrowdControl::ProjectTileUp));
    constexpr StatType kRandom = StatType::Hero_RandomTargetCountMinMax;
    if (StatManager::IsStat(kRandom, team)) {
        const int least = static_cast<int>(StatManager::GetStatValue(kRandom, team)) - 1;
        const int most = static_cast<int>(StatManager::GetStatValue(kRandom, team, 1));
        count += MainUiHelper::GetRandom(least, most + 1);
    }
    return count;
}

float MainWeapon::GetProjectTileSize() const
{
    return StatManager::GetStatValue(StatType::Hero_Projecttile_Size, team, 0, 1, true);
}

// ---- Reloading

void MainWeapon::StartReload(float seconds, float gaugeFrom, float gaugeTo)
{
    // A token that wields the weapon pays the cool time in the hero's place. The cast gives both
    // branches one pointer type, which the conditional operator needs.
    BattleEntity* wielder = AttackOwner ? static_cast<BattleEntity*>(AttackOwner.Get()) : hero.Get();
    if (wielder)
        wielder->SetCoolTime(seconds);
    animator->Play("Load");
    // IsReloading reads this tween, so the reload lasts exactly as long as the gauge moves. From 0
    // to 1 in 2 seconds, the gauge shows 0.5 after one second.
    reload =
        Tween::Value(this, gaugeFrom, gaugeTo, seconds, [this](float value) { ShowGauge(value); }).Ease(Ease::Linear);
}

void MainWeapon::ShowGauge(float value)
{
    if (!hero || AttackOwner)
        return;
    hero->ShowEfSkillBar(true);
    hero->SetSkillBarValue(value);
}

// ---- Weapon_Collider

void Weapon_Collider::HeroAttack(Hero* newHero, OnHit newOnHit, Action onAnimEnd)
{
    // The weapon, collider included, grows with the hero's range, from which he strikes.
    object->SetLocalScale(GetProjectTileSize() * newHero->GetRange() / ItemHelper::GetData(weaponType).Range);
    MainWeapon::HeroAttack(newHero, std::move(newOnHit), {});
    onAnim = std::move(onAnimEnd); // called at the hit frame: an earlier second blow would replace this one
    Sound();
}

// onHit is empty until the first order, so earlier touches do nothing. Fighters of the weapon's
// own team are passed over.
void Weapon_Collider::OnTriggerEnter(Collider&, Collider& other)
{
    BattleEntity* fighter = UnitManager::GetUnitByCollider(other);
    if (fighter && fighter->team != team && onHit)
        onHit(fighter);
}
