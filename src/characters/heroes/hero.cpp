/*
 * Plays the hero through his lives. OnCreated subscribes to events once, SetUnit prepares every
 * new life, Update runs it frame by frame, and Dead ends it and hands him back to UnitManager. In
 * Update strikes, skill and powers go on in any case, while only one thing decides where he goes:
 * an errand first, then a barrel, then a monster. SetState keeps path, animation and wall collider
 * in step with his state.
 */
#include "characters/heroes/hero.h"

#include "battle/fighters/fighter_info.h"
#include "battle/fighters/figure.h"
#include "battle/fighters/unit_dragger.h"
#include "battle/fighters/unit_range.h"
#include "battle/game/game_manager.h"
#include "battle/maps/map_manager.h"
#include "battle/objects/map_drop_obj.h"
#include "battle/objects/map_obj_manager.h"
#include "battle/roster/unit_manager.h"
#include "battle/stats/stat_manager.h"
#include "characters/heroes/main_weapon.h"
#include "core/events/event_manager.h"
#include "core/local/local_saving.h"
#include "core/sound/sound_manager.h"
#include "engine/animation/animator.h"
#include "engine/physics/body.h"
#include "engine/physics/collider.h"
#include "engine/text/label.h"
#include "field/camera/main_camera.h"
#include "field/effects/ef_skill_bar.h"
#include "field/effects/ef_type.h"
#include "field/effects/hp_bar.h"
#include "field/records/team.h"
#include "rules/items/item_helper.h"
#include "rules/stats/stat_type.h"

const AtStart heroes{[] { Types::Add<Hero>(); }};

namespace {

constexpr float kStature = 1.2f; // larger than merged units, so that he is easy to find among them
constexpr float kSafeAfterSpawn = 1.5f;
constexpr float kEatColliderSize = 3.5f;
constexpr float kEatEverything = 100, kEnlarged = 10;

// The first item of a sort that the loadout brings, or none.
ItemType Equipped(ItemSort sort)
{
    for (const ItemData::Item& item : GameManager::outData().l_items)
        if (ItemHelper::GetItemSort(item.t) == sort)
            return item.t;
    return ItemType::None;
}

} // namespace

void Hero::Describe(TypeBuilder<Hero>& type)
{
    type.Base<Walker>();
    FIELDS(type, trWeapon, trSub, trEtc, efSkillBar, trDirection, tLv, findMapObjCollider, wallCollider);
    OPERATIONS(type, AnimationAttackEnd);
}

Hero* Hero::Get(Team side)
{
    // The cast isn't checked, so whatever UnitManager keeps as a hero must be a Hero. Null stays
    // null.
    return static_cast<Hero*>(UnitManager::GetHero(side));
}

HeroSkill* Hero::GetSkill()
{
    Hero* hero = Get();
    // SetUnit builds the skill anew in the same place, so the pointer should not be kept from one
    // life to the next.
    return hero && hero->heroSkill ? &*hero->heroSkill : nullptr;
}

void Hero::OnCreated()
{
    Walker::OnCreated();
    isHeroSelfMove = LocalSaving::GetOption().heroSelf;
    EventManager::Add_Event(UEventType::PadBeginDrag, this, &Hero::PadBeginDrag);
    EventManager::Add_Event(UEventType::PadDrag, this, &Hero::PadDrag);
    EventManager::Add_Event(UEventType::PadEndDrag, this, &Hero::PadEndDrag);
    EventManager::Add_Event(UEventType::ExpChanged, this, &Hero::ExpChanged);
    EventManager::Add_Event(UEventType::OptionChanged, this, &Hero::OptionChanged);
    EventManager::Add_Event(UEventType::StatChanged, this, &Hero::StatChanged);
    EventManager::Add_Event(UEventType::UnitReturned, this, &Hero::UnitReturned);
}

// ---- Life

void Hero::SetUnit(UnitType newType, Team newTeam, const ExtraData& extra)
{
    rangeUnits.clear(); // those of the life before stand elsewhere by now
    target = {};
    // Sets the type and team that the rest of this method works with.
    BattleEntity::SetUnit(newType, newTeam, extra);
    Tint({});
    autoBarrel.Reset();
    _isBarrelIn = false;
    _isMovingByPad = false; // the player may have let go of the pad meanwhile
    vDir = {};

    EquipItem(Equipped(ItemSort::MainWeapon), Equipped(ItemSort::SubWeapon), Equipped(ItemSort::Etc));
    SetStats();
    // Comes after SetStats, so that the ratio is taken of this life's full health: 0.5 of 200 lets
    // him begin with 100.
    SetHp(GetFullHp() * extraData.GetHpRatio());
    heroSkill.emplace(unitType, nullptr);
    hpBar->SetTeam(team);
    spr->enlarged = kStature;
    // SetState does nothing when the state is unchanged. Going through None makes sure that Idle
    // resets the path, the animation and the wall collider, whatever state he was left in.
    StateChanged(State::None);
    SetState(State::Idle);

    // The exchange empties the reference as well, so the next life doesn't find a camera that is
    // gone. The main camera then returns to the hero.
    Destroy(std::exchange(deathCam, {}));
    if (const Map* map = MapManager::GetMap(); map && map->IsHeroFollowed())
        MainCamera::SetTarget(object);

    powers.Begin();
    EnlargeEatCollider(false);
    _inevitableTimer = MapManager::battle() ? kSafeAfterSpawn : 0; // before a fight nobody needs it
    wallCollider->SetEnabled(true);
    if (HasTeamStat(StatType::Hero_Pass_Through_Wall))
        wallCollider->object->SetLayer(Layers::Find("Ghost"));
    // Raised last, so that listeners meet a hero who is ready.
    EventManager::Invoke_Event(UEventType::HeroRevived, this);
}

void Hero::MyDestroy()
{
    BattleEntity::MyDestroy();
    _footStep.Stop();
    if (team != kPlayer) // an opponent's
        return;
    // Counted down before the events, so that listeners read the lives that remain.
    --GameManager::Indata().life;
    EventManager::Invoke_Event(UEventType::HeroDead);
    EventManager::Invoke_Event(UEventType::LifeChanged);
}

void Hero::Dead()
{
    TakeAurasBack();
    BattleEntity::Dead();
    // StateChanged tells the others without the steps of SetState.
    StateChanged(State::None); // his units follow a hero who moves, but not a fallen one
    if (!GameManager::mode().isDuel)
        MapObjManager::CreateMapObj(MapObjType::TombStone, GetPos());
    if (const Map* map = MapManager::GetMap(); map && map->IsHeroFollowed()) // else the camera shows all
        deathCam = Instantiate("DeathCam", UnitManager::instance ? UnitManager::instance->object : nullptr,
                               {.position = GetPos()});
    // Must stay last: it gives the hero back, and the lines above still need his place and state.
    UnitManager::Return(*this);
}

void Hero::SetLv(int newLv)
{
    BattleEntity::SetLv(newLv);
    SetStats();
    EventManager::Invoke_Event(UEventType::HeroLvChanged, lv);
}

void Hero::ExpChanged(int level)
{
    // Levels count from 0 but are shown from 1, so level 4 reads "5". The text is set even when
    // the level is the same, which the check below needs to come after.
    tLv->text = std::to_string(level + 1);
    if (level == lv)
        return;
    SetLv(level);
    ShowEf(Ef_Type::Ef_LevelUp);
    Sound_Manager::Play_Sound("LvUp");
}

void Hero::SetHp(float hp)
{
    Walker::SetHp(hp);
    // Listeners get a share of full health, not points, and exactly 0 for a dead hero.
    EventManager::Invoke_Event(UEventType::HeroHpChanged, IsDead() ? 0 : GetHpRatio());
}

void Hero::OptionChanged(OptionType option, std::variant<bool, float> value)
{
    // The option is compared before the value is read, since std::get throws when the variant
    // holds a float.
    if (option == OptionType::AutoKelmir && !std::get<bool>(value) && _autoGoto.Running())
        StayHere();
    if (option != OptionType::HeroSelf)
        return;
    isHeroSelfMove = std::get<bool>(value);
    if (!isHeroSelfMove)
        return;
    // What automatic play had chosen is dropped when the player takes over, but a strike under way
    // is finished.
    autoBarrel.ClearTarget();
    if (GetState() != State::Atk)
        SetState(State::Idle);
}

// ---- What it holds

Ref<Object> Hero::Mount(ItemType type, Object* place)
{
    // An empty reference is a normal result: the callers treat it as nothing held.
    if (type == ItemType::None || !place || ItemHelper::GetPrefabPath(type).empty())
        return {};
    return Instantiate(ItemHelper::GetPrefabPath(type), place);
}

void Hero::EquipItem(ItemType weaponType, ItemType subType, ItemType etcType)
{
    // The weapon is kept as a component, so its object is what must go; the other two are kept as
    // objects. This clears the last life's models before new ones are mounted.
    if (mainWeapon)
        Destroy(mainWeapon->object);
    Destroy(subWeapon);
    Destroy(etc);

    const Ref<Object> model = Mount(weaponType, trWeapon);
    mainWeapon = model ? model->Get<MainWeapon>() : nullptr;
    if (mainWeapon)
        mainWeapon->SetWeaponType(weaponType, team);
    subWeapon = Mount(subType, trSub);
    etc = Mount(etcType, trEtc);
}

void Hero::SetPreview()
{
    Walker::SetPreview();
    trDirection->SetActive(false);
    tLv->object->Parent()->SetActive(false);
    PlayAnimation("Idle");
}

void Hero::EquipPreview(ItemType weaponType, ItemType subType, ItemType etcType)
{
    // Without its MainWeapon component the model is only for show. The models aren't kept in the
    // fields, so EquipItem won't remove them.
    if (const Ref<Object> model = Mount(weaponType, trWeapon))
        Remove(model->Get<MainWeapon>());
    Mount(subType, trSub);
    Mount(etcType, trEtc);
}

// ---- States

void Hero::SetState(State newState)
{
    // Callers may ask for the same state every frame without restarting its animation or losing
    // the path.
    if (newState == GetState())
        return;
    StateChanged(newState);
    switch (newState) {
    case State::Idle:
        ResetPath();
        // While the pad is held he counts as walking even in Idle, and the standing animation
        // would interrupt that.
        if (!_isMovingByPad)
            PlayAnimation("Idle");
        wallCollider->SetEnabled(true);
        break;
    case State::Atk:
        ResetPath();
        wallCollider->SetEnabled(true);
        break;
    case State::Dead:
        autoBarrel.ClearTarget();
        ResetPath();
        break;
    case State::Move_Force:
        // A forced move goes straight through walls; Idle and Atk make them solid again.
        wallCollider->SetEnabled(false);
        break;
    // Move leaves the collider as it is, so that AutoBarrel can switch it off just before asking
    // for this state.
    case State::Move:
    case State::None:
    case State::Summoned:
        break;
    }
}

void Hero::Update()
{
    if (IsLock() || (!path.corners.empty() && animator->Loops())) // a strike on the way is seen to its end
        UpdateMove();
    // A locked hero is still moved, but everything below waits, the flow of time for his attacks
    // included.
    if (IsLock())
        return;
    GetBattleData().TimeFlow();
    // Remembered rather than acted on at once, because he goes on striking and using his skill
    // during an errand.
    const bool isOnErrand = GoOnErrand();
    if (GetBattleData().coolTime <= 0 && !rangeUnits.empty())
        AttackEnemy();
    if (heroSkill)
        heroSkill->Update();
    UpdateHero();
    powers.Update();
    // On an errand AutoBarrel isn't even asked, so it can't replace the errand's path with its
    // own.
    if (isOnErrand || autoBarrel.Update())
        return;
    // Read only now, since the steps above may have changed the state.
    const bool isGoing = GetState() == State::Move || GetState() == State::Move_Force;
    if (IsAuto() && (GetState() == State::Move || GetState() == State::Idle))
        FindMonster();
    else if (isGoing && path.corners.empty() && !_isMovingByPad) // he is there, or what he went for is over
        SetState(State::Idle);
}

void Hero::PlayAnimation(const std::string& state)
{
    animator->Play(state);
}

void Hero::AnimationAttackEnd()
{
    // With enemies still in range he stays in Atk, and Update strikes again once the cooldown is
    // over.
    if (rangeUnits.empty())
        SetState(State::Idle);
}

void Hero::StatChanged(StatType type, Team side)
{
    // The event comes for both sides.
    if (side != team)
        return;
    if (type == StatType::Hero_Atk_2)
        SetStats();
    // Off the field the powers needn't follow: SetUnit begins them anew.
    if (IsActive())
        powers.StatChanged(type);
}

// Units also leave the field between fights. That is nobody's death, and heroes gain nothing from it.
void Hero::UnitReturned(BattleEntity* fighter)
{
    if (fighter && MapManager::battle())
        HasFallen(*fighter);
}

void Hero::UpdateHero()
{
    // The stat's first value is handed to the timer and its second is a percentage: 5 heals 0.05
    // of his health. The timer is asked only while he is idle, so it doesn't run on the move.
    if (GetState() == State::Idle && rests.Flow(TeamStat(StatType::Hero_Idle_Heal)))
        HealRatio(TeamStat(StatType::Hero_Idle_Heal, 1) / 100);
}

// ---- What it touches

void Hero::OnTriggerEnter(Collider& own, Collider& other)
{
    // Drops may touch any of his colliders, also the wide one that gathers them. A barrel counts
    // only at his body, or he would seem to stand at one from afar.
    if (other.object->tag == "MapDrop") {
        if (auto* drop = other.object->Get<MapDropObj>())
            drop->Fly(*this);
    } else if (&own == circleCollider2D && other.object->tag == "OakBarrel")
        _isBarrelIn = true;
}

void Hero::OnTriggerExit(Collider& own, Collider& other)
{
    if (&own == circleCollider2D && other.object->tag == "OakBarrel")
        _isBarrelIn = false;
}

float Hero::GetEatColliderSize() const
{
    return HasTeamStat(StatType::Hero_EatCollider_Infinity) ? kEatEverything : kEatColliderSize;
}

void Hero::EnlargeEatCollider(bool enlarge)
{
    // Computed from the plain size each time, so repeated calls don't add up: 3.5 becomes 35, and
    // 100 becomes 1000.
    findMapObjCollider->SetRadius(GetEatColliderSize() * (enlarge ? kEnlarged : 1));
}

// ---- Looks

void Hero::ShowEfSkillBar(bool show)
{
    efSkillBar->object->SetActive(show);
}

void Hero::SetSkillBarValue(float value)
{
    efSkillBar->SetValue(value);
}

// The icons are for the player's own side: what a rival's hero has gained isn't shown.
void Hero::ShowBuff(BuffIconType icon, std::variant<float, std::string> shown) const
{
    // `shown` is this method's own copy, so a text in it can be moved on.
    if (team == kPlayer)
        std::visit([icon](auto& value) { BuffIcons::AddBuff(icon, std::move(value)); }, shown);
}

// ---- Pointer

void Hero::OnBeginDrag()
{
    if (MapManager::IsPlacing())
        UnitDragger::BeginDrag(*this);
}

void Hero::OnClick()
{
    // The range is hidden in any case; only the info panel is held back in the first two
    // tutorials.
    ShowRange(false);
    if (GameManager::tutoType() != TutoType::Tuto_1 && GameManager::tutoType() != TutoType::Tuto_2)
        showFighterInfo(*this);
}
