// UnitManager: the one owner of every fighter on the field, and of the player's and the enemy's cards.
//
// A card is one summoned kind of unit; its members are fighters with the card's ids. Fighters come from a pool by unit
// type, stand in one live list per team while they fight, and are found by their collider.
#pragma once

#include "battle/roster/extra_data.h"
#include "battle/roster/field_unit_data.h"
#include "core/pool/pool_generic.h"
#include "rules/units/unit_row.h"

#include <functional>
#include <memory>
#include <optional>
#include <set>
#include <unordered_map>
#include <variant>

class BattleEntity;
class Collider;
class MapObj;
struct Buff_Select;
enum class OptionType;
enum class StatType : int32_t;

extern template class PoolGeneric<BattleEntity, UnitType>;

// The pool of the other side: its fighters don't wear the player's skins.
class OpponentPool final : public PoolGeneric<BattleEntity, UnitType>
{
public:
    std::string GetResourceName(UnitType type) override;
};

class UnitManager final : public PoolGeneric<BattleEntity, UnitType>
{
public:
    using Fighters = std::vector<BattleEntity*>;
    using Card = std::shared_ptr<FieldUnitData>;
    using Data = UnitRow;

    static inline SceneInstance<UnitManager> instance;

    static const Data& GetData(UnitType type); // its row of the unit chart

    // ---- Fighters. Lists are copies, so fighters may die while you walk them.
    static BattleEntity* GetHero(Team team = kPlayer); // in the arena the enemy has one, too
    static Vec2 GetHeroPosition(Team team = kPlayer);  // (0, 0) without one
    static Fighters GetUnits(Team team);               // on the field: who waits in the tray doesn't count
    static Fighters GetUnits(Team team, UnitType type);
    static Fighters GetUnits(Team team, UnitGrade inGrade);
    static BattleEntity* GetUnit(Team team, int id);
    static bool IsUnit(Team team, int id) { return GetUnit(team, id); }
    static Fighters GetMembers(const FieldUnitData& card); // those who live
    static int GetUnitCnt(UnitType type, Team team);
    static BattleEntity* GetUnitByCollider(const Collider& collider);    // none for a collider of no fighter
    static Fighters GetRangeUnits(Team team, Vec2 center, float radius); // those that can be targeted
    static void KillAllEnemy();
    static void EndFalls(); // ends the fall of killed enemies, so that they count at once

    // ---- Cards
    static const std::vector<Card>& GetMyCards();
    static const std::vector<Card>& GetEnemyCards();
    static const std::vector<Card>& GetUnitCards(Team team);
    static Card GetMyCard(UnitType type);
    static Card GetMyCard(int memberId);
    static bool IsMyCard(UnitType type) { return GetMyCard(type) != nullptr; }
    static bool IsAllDead(const FieldUnitData& card);
    static bool IsUnitInGrade(Team team, UnitGrade inGrade);    // asks the player's cards, whatever the team
    static int CountKinds(UnitGrade lowest, UnitGrade highest); // different units among the player's cards, by grade
    static Card GetNewCardUnitData(UnitType type, Team team, Vec2 position);
    static int GetNewId(UnitType type, int idx);
    static int GetUnitSummonCount(UnitType type);
    static void AddMyUnitCard(UnitType type, Vec2 position = {}); // (0, 0) is beside the hero
    static void AddEnemyUnitCard(UnitType type, Vec2 position);
    static void PutOnStage(FieldUnitData& card, bool onStage); // on the field, or back into the tray
    static void Field(FieldUnitData& card, Vec2 place);        // puts it there from the tray or another place
    static void RemoveMyUnitCard(const Card& card);
    static void RemoveAllUnitCards(Team team);

    // ---- On a grid
    static bool HasGrid(); // whether the player places his units on a grid in this mode
    static bool IsAnyonePlaced();
    // Whether units can be placed now. If not, no merge may take fighters off the field for a card that has to wait.
    static bool CanPlace();

    // ---- Merging cards of one kind into the next, or combining those of different kinds
    static bool CanMerge(UnitType type);
    static void Merge(UnitType type);
    static std::vector<UnitType> GetNeedForMix(UnitType type); // its materials of which the player holds no card
    static bool IsMixAble(UnitType type) { return GetNeedForMix(type).empty(); }
    static Card FindForRemoval(UnitType type); // the card of that kind that the player can spare most; or none
    static bool Mix(UnitType type);            // uses up its materials, without a check that they are there

    // ---- Summoning
    static BattleEntity* Create(const FieldUnitData& card, const ExtraData& extra); // none without a template
    static void ReviveUnit(const Card& card, bool revived);                         // brings back missing members
    static void SummonMonster(UnitType type, Team team, Vec2 position, std::optional<ExtraData> extra = {},
                              std::function<void(BattleEntity&)> summoned = {});
    static ExtraData GetExtraData(UnitType type, float hpRatio, float attRatio, bool drop);
    static void Return(BattleEntity& fighter); // a dead one leaves the field
    static void ReviveHero(float hpRatio);
    static int GetHeroReturn();           // seconds until a fallen hero is back; 0 if none waits
    static void FieldHero(Vec2 position); // a new hero, as at the beginning of the battle
    static void ForgetHeroes();           // deletes heroes that have left the field, with all they had gained there
    void ReviveAllUnits();
    static void ReGame(); // everybody leaves, and nobody drops anything

    // ---- Rules of the battle
    static int UNIT_MAX();      // live fighters of one type that cards may field
    static int MAX_MON_COUNT(); // so many enemies end the battle
    static float GetUnitInGradePer(UnitGrade inGrade);
    static std::vector<UnitType> GetAllEquippedNormalMergeUnits();
    static std::vector<UnitType> GetAllAvailableUnits();
    static void AddExp(float exp);
    static void CheckHeroDead(const std::function<void()>& revive);

    static inline std::vector<UnitType> e_units;         // brought into the battle
    static inline std::vector<UnitType> e_units_equiped; // equipped, without repeats
    static inline std::set<UnitType> everSummonedUnits;
    static inline UnitType e_hero{};
    static inline int skinID = 0; // of the player's hero
    static int GetSkin(Team team);
    static inline int MonCountMultiply = 1;
    struct GradeRates
    {
        float rare, unique, legend;
    };
    static inline std::optional<GradeRates> gradePerLvOverride; // replaces the usual growth of the chances by level

    int monKillCnt = 0;
    int bossKillCnt = 0;

    std::string GetResourceName(UnitType type) override;
    void OnCreated() override;
    void OnFirstFrame() override;
    void OnFrame() override; // counts down until the dead come back

private:
    static Fighters& Live(Team team);
    PoolGeneric<BattleEntity, UnitType>& PoolOf(Team team);
    static void AddCard(std::vector<Card>& cards, const Card& card);
    void Succeed(FieldUnitData& card);
    void SummonHero();
    static void RegisterCombinableUnitAppearStats();
    void SpawnHero(Vec2 position, ExtraData extra);

    // ---- returns.cpp
    void HeroDead();
    void EatMapObj(const MapObj* drop, BattleEntity* eater);
    void UpdateHeroRevive();

    // ---- reactions.cpp
    void BuffChanged(const Buff_Select& offer);
    void StatChanged(StatType type, Team team);
    void WaveChanged();
    void OakBarrelBroken();
    void RecallBtnPressed();
    void OptionChanged(OptionType option, std::variant<bool, float> value);

    Ref<OpponentPool> opponents;
    std::array<Fighters, 4> live; // by team, in the order of their coming
    std::unordered_map<uint64_t, Ref<BattleEntity>> byCollider;
    std::vector<Card> myCards, enemyCards;
    std::optional<Vec2> freed; // place on the grid that a card has left in this frame
    Ref<BattleEntity> hero;
    float _heroReviveTimer = 0; // 0 while nobody waits for him
};
