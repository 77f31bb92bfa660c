// Account experience, heroes, skins and the abilities of the growth page.
#pragma once

#include "engine/json/record.h"
#include "engine/lists.h"
#include "rules/save/user_equipped.h"
#include "rules/shop/reward.h"
#include "rules/units/unit_types.h"

#include <vector>

enum class StatType : int32_t;

struct HeroData
{
    struct Hero
    {
        UnitType t{};
        int l = 0; // level, from 1
        int c = 0; // spare copies
        int p = 0; // score of his hero pass
        RECORD(t, l, c, p);
    };
    struct Skin
    {
        int id = 0;
        RECORD(id);
    };
    struct Ability
    {
        int id = 0; // node of the growth page
        int t = 0;  // row of the ability chart
        RECORD(id, t);

        StatType GetStatType() const;
        float GetValue() const;
        int GetEtc() const;
    };
    struct AccountLv
    {
        int lv;
        int64_t need; // experience from this level to the next
        int64_t exp;  // gathered of it
    };

    static constexpr int MAX_ACCOUNT_LV = 1000;

    int64_t exp = 0; // of the account, cumulative
    std::vector<Hero> l_h;
    std::vector<Skin> l_s;
    std::vector<Ability> l_ab2; // in learning order
    int seed = 0;               // lays out the growth page
    int r_c = 0;                // ability resets
    bool v_p = false;           // the growth page follows the current rules
    RECORD(exp, l_h, l_s, l_ab2, seed, r_c, v_p);

    static HeroData& info(); // an empty record before sign-in

    void Check();

    Hero* GetHero(UnitType t) { return FindEntry(l_h, t, &Hero::t); }
    bool IsHero(UnitType t) const { return FindEntry(l_h, t, &Hero::t); }
    void AddHero(UnitType t, int cd);
    bool IsSkin(int skinID) const { return FindEntry(l_s, skinID, &Skin::id); }
    void AddSkin(int skinID);
    std::vector<int> GetMissingSkins(bool isAny) const; // those for sale, or the rare ones, too
    bool HasAll(const Reward& reward) const;            // a skin that he owns, or a box that has none left for him

    void AddExp(int64_t amount);
    AccountLv GetAccountLvTuple() const;
    int GetAccountLv() const { return GetAccountLvTuple().lv; }

    int GetNeedUnionCount(int idx) const; // heroes still missing to open a union slot
    bool IsUnionEquipableAvailable(const UserEquipped::Preset& preset) const; // an open slot waits for a fit hero
    int GetUnionGlobalDmgPer() const;

    bool IsActive(int id) const { return FindEntry(l_ab2, id, &Ability::id); }
    void LearnAbility(int id, int t);
    int GetAbilityLeftCount() const;
    void ResetAbility();
    static int GenerateSeed();
};
