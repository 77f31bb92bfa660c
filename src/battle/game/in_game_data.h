// InGameData: what has happened in the running battle.
#pragma once

#include "engine/templates/named_enum.h"
#include "rules/shop/reward.h"
#include "rules/units/unit_types.h"

#include <string>
#include <utility>
#include <vector>

enum class GameState
{
    Battle,
    GameEnd
};

// All but Win are defeats.
NAMED_ENUM(EndResult, Win, Defeat, DefeatByBossTimer, MonNumExceed, AllyAllDead, UserExit, HeroDead, DefeatByOther,
           DefeatByOtherPlayerExit);

class InGameData
{
public:
    void Init();

    void AddReward(RewardType type, int64_t count, int id = 0, int id2 = 0, int id3 = 0, int id4 = 0);
    void TakeItem(const Reward& chosen); // from an offer
    void AddMerge(UnitGrade grade);
    int AddExp(float ex); // the levels gained
    float GetNextNeedExp(int level) const;
    void ChangeMana(int diff);

    std::string battleId; // by which its result is known
    GameState state{};
    EndResult end{}; // once it has ended
    int seed = 0;    // for all chance that both players of a match must see alike
    float exp = 0;
    int lv = 0; // set by the first experience after a new level, not by the one that brings it
    int mana = 0;
    int life = 0;
    int life_full = 0;
    int _revive_left = 0;
    int _ads = 0;                                  // watched for a revival
    std::vector<std::pair<UnitGrade, int>> _merge; // merges by the grade they gave, in the order of the first ones
    std::vector<Reward> listRewards;               // picked up on the field
    std::vector<Reward> prizes;                    // offered: the player is to choose one

private:
    int GetLv(int currentLv, float currentExp) const; // the last one when all are passed

    std::vector<int> l_NeedExp;
    std::vector<int64_t> l_StackExp; // experience at which each level ends
};
