// Heroes 307 to 311: twin blade, necromancer, shadow ninja, tiger drillmaster, valkyrie. Each class says what
// its Value_1 to Value_7 mean.
#include "battle/objects/map_obj.h"
#include "battle/roster/unit_manager.h"
#include "battle/stats/stat_manager.h"
#include "characters/heroes/hero.h"
#include "characters/heroes/hero_tokens.h"
#include "core/events/event_manager.h"
#include "engine/lists.h"
#include "field/records/buff_types.h"
#include "rules/heroes/hero_helper.h"
#include "rules/main_ui_helper.h"
#include "rules/stats/stat_type.h"
#include "rules/text/format.h"

namespace {

// Twin blade: his chance to strike twice is higher by Value_1.
class Hero_307 final : public Hero
{
public:
    float GetDoubleAttPer() const override { return Hero::GetDoubleAttPer() + Value(1); }
};

// Necromancer: whoever falls rises as a skull with a chance of Value_1, with Value_2 percent of his strength and for
// Value_3 seconds.
class Hero_308 final : public Hero
{
public:
    void OnCreated() override
    {
        Hero::OnCreated();
        EventManager::Add_Event(UEventType::BuffChanged, this, &Hero_308::BuffChanged);
    }

    void HasFallen(BattleEntity& fighter) override
    {
        const UnitSort sort = fighter.GetSort();
        const bool mayRise = sort == UnitSort::Monster || sort == UnitSort::Unit;
        if (mayRise && IsActive() && MainUiHelper::Is_Lotto(Value(1)))
            SummonSkull(fighter.GetPos());
    }

private:
    void BuffChanged(const Buff_Select& offer)
    {
        constexpr StatType kStat = StatType::Hero_308_2, kBonus = StatType::InGame_All_Unit_Hero_Atk_Per_Up;
        if (!offer.skull)
            return;
        SummonSkull(GetPos());
        if (HasTeamStat(kStat))
            StatManager::AddStat(kBonus, team, Stat(kBonus, Stat::STAT_GLOBAL, {TeamStat(kStat)}));
    }

    void SummonSkull(Vec2 position)
    {
        const float share = Value(2) / 100;
        const UnitType type = HeroHelper::GetSkinToken(UnitManager::GetSkin(team), 0, UnitType::Token_Hero308);
        BattleEntity* skull = UnitManager::Create({.t = type, .m = team, .p = position},
                                                  {.hp = GetFullHp() * share, .att = GetAtt() * share, .moveSpeed = 0});
        if (auto* token = dynamic_cast<Token_Hero310*>(skull))
            token->SetDuration(Value(3));
    }
};

// Shadow ninja: a breaking barrel leaves a clone with a chance of Value_1, Value_6 of them at most. For Value_2 seconds
// it fights with copies of his items, with Value_3 percent of his attack, Value_4 of its speed and Value_5 of his pace.
// His third ability gives him one that never leaves him.
class Hero_309 final : public Hero
{
public:
    void OnCreated() override
    {
        Hero::OnCreated();
        EventManager::Add_Event(UEventType::OakBarrel_Broken, this, &Hero_309::OakBarrelBroken);
    }

    void EquipItem(ItemType weapon, ItemType sub, ItemType etcItem) override
    {
        Hero::EquipItem(weapon, sub, etcItem);
        weaponType = weapon;
        subType = sub;
        etcType = etcItem;
    }

    void SetUnit(UnitType newType, Team newTeam, const ExtraData& extra) override
    {
        Hero::SetUnit(newType, newTeam, extra);
        if (HasTeamStat(StatType::Hero_309_3) && !follower)
            follower = CreateToken(GetPos(), true);
    }

    void SetStats() override
    {
        Hero::SetStats();
        if (auto* shadow = dynamic_cast<Hero_309_Token*>(follower.Get()))
            shadow->TakeOver(ShareOf(GetBattleData()));
    }

private:
    UnitType GetTokenType() const
    {
        return HeroHelper::GetSkinToken(UnitManager::GetSkin(team), 0, UnitType::Hero_309_Token_1);
    }

    void OakBarrelBroken(const OakBarrel* barrel)
    {
        const auto clones = std::ranges::count_if(UnitManager::GetUnits(team, GetTokenType()), [](BattleEntity* own) {
            const auto* clone = dynamic_cast<Hero_309_Token*>(own);
            return clone && !clone->isFollowHero;
        });
        if (barrel && clones < static_cast<int>(Value(6)) && MainUiHelper::Is_Lotto(Value(1)))
            CreateToken(barrel->GetPos(), false);
    }

    ExtraData ShareOf(const BattleData& own) const
    {
        return {.att = own.att * Value(3) / 100,
                .moveSpeed = own.moveSpeed * Value(5) / 100,
                .aspd = own.aspd * 100 / Value(4),
                .range = own.range};
    }

    BattleEntity* CreateToken(Vec2 position, bool isFollowHero)
    {
        const BattleData now{.att = GetAtt(), .moveSpeed = GetMoveSpeed(), .aspd = GetAspd(), .range = GetRange()};
        auto* clone = dynamic_cast<Hero_309_Token*>(
            UnitManager::Create({.t = GetTokenType(), .m = team, .p = position}, ShareOf(now)));
        if (!clone)
            return nullptr;
        clone->Init(*this, isFollowHero ? 0 : Value(2));
        clone->EquipItem(weaponType, subType, etcType);
        clone->isFollowHero = isFollowHero;
        return clone;
    }

    ItemType weaponType{}, subType{}, etcType{};
    FighterRef follower; // outlives him
};

// Tiger drillmaster: a breaking barrel promotes a unit with a chance of Value_1. With his first ability, each
// promotion also makes the strongest units hit harder.
class Hero_310 final : public Hero
{
public:
    void OnCreated() override
    {
        Hero::OnCreated();
        EventManager::Add_Event(UEventType::StatSucceed, this, &Hero_310::StatSucceed);
    }

    void BeginLife() override { GiveStat(kPromotion, {Value(1)}); }

private:
    static constexpr StatType kPromotion = StatType::Barrel_Break_NormalUnit_Promotion;

    void StatSucceed(StatType type, Team side)
    {
        constexpr StatType kStat = StatType::Hero_310_1, kBonus = StatType::Hero_310_1_Grade_Atk_Mul;
        if (type == kPromotion && side == team && HasTeamStat(kStat))
            StatManager::AddStat(kBonus, team, Stat(kBonus, Stat::STAT_GLOBAL, {TeamStat(kStat)}));
    }
};

// Valkyrie: each merge gives all units Value_2 percent more critical hits, Value_3 times at most, until Value_1 seconds
// have passed without one. After Value_4 merges her wings open: her critical hits do Value_5 percent more, and every
// Value_6th attack heals her side by Value_7 percent.
class Hero_311 final : public Hero
{
public:
    static void Describe(TypeBuilder<Hero_311>& type)
    {
        type.Base<Hero>();
        FIELDS(type, oVarkyrie);
    }

    void OnCreated() override
    {
        Hero::OnCreated();
        EventManager::Add_Event(UEventType::UnitMerged, this, &Hero_311::UnitMerged);
        EventManager::Add_Event(UEventType::BuffChanged, this, &Hero_311::BuffChanged);
        EventManager::Add_Event(UEventType::EatMapObj, this, &Hero_311::EatMapObj);
    }

    void BeginLife() override
    {
        oVarkyrie->SetActive(false);
        DoVarkyrie(false); // takes back what the open wings gave: nothing else would
        criUpCount = 0;
    }

    void PassTime() override
    {
        Hero::PassTime();
        if (timer <= 0)
            return;
        timer -= Time::Delta();
        if (timer > 0)
            return;
        criUpCount = 0;
        GiveStat(StatType::All_Unit_Cri_Up, {0});
        DoVarkyrie(false);
    }

    void SetState(State newState) override
    {
        Hero::SetState(newState);
        if (newState != State::Atk || !_isVarkyrie)
            return;
        Say(std::to_string(++healAttackCount));
        if (healAttackCount < static_cast<int>(Value(6)))
            return;
        healAttackCount = 0;
        for (BattleEntity* own : UnitManager::GetUnits(team))
            own->HealRatio(Value(7) / 100);
    }

private:
    static constexpr StatType kBlessing = StatType::Hero_311_3;

    void UnitMerged()
    {
        if (IsDead())
            return;
        timer = Value(1);
        criUpCount = std::min(criUpCount + 1, static_cast<int>(Value(3)));
        if (criUpCount >= static_cast<int>(Value(4)))
            DoVarkyrie(true);
        GiveStat(StatType::All_Unit_Cri_Up, {Value(2) * static_cast<float>(criUpCount)});
        ShowBuff(BuffIconType::Hero_311_1, timer);
    }

    void DoVarkyrie(bool b)
    {
        if (std::exchange(_isVarkyrie, b) == b)
            return;
        oVarkyrie->SetActive(b);
        if (b) {
            GiveStat(StatType::Hero_CriDmg, {Value(5)});
            if (HasTeamStat(kBlessing))
                GiveStat(StatType::All_Aspd_Up, {TeamStat(kBlessing, 1)});
        } else {
            for (const StatType type : {StatType::Hero_CriDmg, StatType::All_Aspd_Up})
                StatManager::RemoveStat(type, team, static_cast<int>(unitType));
        }
        SetStats();
    }

    void EatMapObj(const MapObj* eaten)
    {
        if (!eaten || IsDead() || !HasTeamStat(kBlessing))
            return;
        const MapObjType type = eaten->GetMapObjType();
        if (type != MapObjType::Object_Potion_1 && type != MapObjType::Object_Potion_2)
            return;
        _inevitableTimer = std::max(_inevitableTimer, 0.0f) + TeamStat(kBlessing);
        ShowBuff(BuffIconType::Hero_311_2, _inevitableTimer);
    }

    void BuffChanged(const Buff_Select& offer)
    {
        constexpr StatType kStat = StatType::Hero_311_1, kBonus = StatType::All_Atk_Per_Up;
        if (!offer.hero_311 || IsDead())
            return;
        const auto& present = StatManager::GetStats(kBonus, team);
        const auto* own = FindEntry(present, static_cast<int>(unitType), &Stat::id);
        const float before = own && !own->l_value.empty() ? own->l_value[0] : 0;
        const float now = std::min(before + TeamStat(kStat), TeamStat(kStat, 1));
        GiveStat(kBonus, {now});
        SetStats();
        ShowBuff(BuffIconType::Hero_311_3, Format("{0}%", now));
    }

    Ref<Object> oVarkyrie; // her open wings
    bool _isVarkyrie = false;
    float timer = 0;    // until the merges are forgotten
    int criUpCount = 0; // merges
    int healAttackCount = 0;
};

} // namespace

const AtStart heroes_307_311{[] { Types::Add<Hero_307, Hero_308, Hero_309, Hero_310, Hero_311>(); }};
