// Rules of the Kelmir parts: bodies, creatures and pipes.
#pragma once

#include "engine/math/color.h"
#include "rules/kelmir/kelmir_types.h"
#include "rules/save/kelmir_data.h"
#include "rules/shop/reward_type.h"
#include "rules/sprite_name.h"
#include "rules/stats/stat_helper.h"

#include <array>
#include <span>
#include <utility>
#include <vector>

class KelmirHelper
{
public:
    static constexpr int KELMIR_EQUIPPED_MAX = 7; // slots of a preset
    static constexpr int CREATURE_EQUIPPED_MAX = 14;
    static constexpr int PIPE_EQUIPPED_MAX = 14;
    static std::span<const int> dictKelmirUnLockLv(KelmirSort sort); // account levels, one a slot
    static int GetEquipAbleCount(KelmirSort sort, int accountLv);    // slots that are open

    // Chances in percent: of a drawn part's grade and sort, and of the grades in a random box by the box's own grade.
    static constexpr std::array<std::pair<KelmirGrade, float>, 5> dictKelmirGradePer = {
        {{KelmirGrade::Normal, 46},
         {KelmirGrade::Rare, 36},
         {KelmirGrade::Epic, 15},
         {KelmirGrade::Unique, 2.5f},
         {KelmirGrade::Legendary, 0.5f}}};
    static constexpr std::array<std::pair<KelmirSort, float>, 3> dictKelmirSortPer = {
        {{KelmirSort::Kelmir, 5}, {KelmirSort::Creature, 95}, {KelmirSort::Pipe, 0}}};
    static std::vector<std::pair<KelmirGrade, float>> GetKelmirRandBoxPer(int boxGrade);

    static constexpr std::array<int, 4> GetSubStatRandValue() { return {59, 35, 5, 1}; } // weights of ranks 1 to 4

    static KelmirSort GetSort(KelmirType t);                      // None also for a type without a row
    static std::vector<KelmirType> GetAllKelmir(KelmirSort sort); // released ones, in chart order
    static std::vector<KelmirType> GetAllKelmirForDraw(KelmirSort sort, int grade);

    static float GetMainStatValue(const KelmirData::Kelmir& part);
    static float GetExtraAbilityValue(StatType stat);   // of one ability point; 0 for a stat that is no extra ability
    static StatText GetSubStat(KelmirType t, int rank); // rank 0 counts as 1
    static bool IsNotDuplicate(KelmirType t);           // only the strongest equipped one gives its sub stat
    static int GetEnhanceCountByGrade(KelmirGrade grade);
    static int GetCappedLevel(const KelmirData::Kelmir& part);
    static int GetCappedTotalAbilityCount(const KelmirData::Kelmir& part); // ability points the part may use
    static std::vector<KelmirData::Kelmir::ExtraAbility> GetCappedExtraAbilities(const KelmirData::Kelmir& part);

    static KelmirGrade GetRandomGrade(); // of a drawn or dropped part

    // Gold: for the step from an enhancement level to the next, for all steps from one up to and with another, and what
    // a part brings that is given away.
    static int GetEnhanceCostByGrade(KelmirSort sort, int level);
    static int GetNeedGold(KelmirSort sort, int from, int to);
    static int GetSellPrice(KelmirGrade g);
    static constexpr int kDrawCost = 300;            // diamonds for a part,
    static constexpr int kFreeParts = 3;             // after these first ones
    static int GetDrawCost(int64_t made, int count); // for so many more when so many were ever made
    static bool IsAcqusition(KelmirType t, KelmirAcquisition source);
    static KelmirGrade GetMinimumGrade(KelmirType t);

    // Looks and texts; names of grades come in their colour.
    static SpriteName GetIcon(KelmirType t);
    static SpriteName GetKelmirSprite(KelmirType t); // a body as it stands in the village
    static SpriteName GetGradeIcon(KelmirGrade g);
    static SpriteName GetRewardIcon(RewardType box, int boxGrade); // of a box to draw or choose a part from
    static Color GetGradeColor(KelmirGrade g);
    static std::string GetGradeColorString(KelmirGrade g);
    static std::string GetGradeName(KelmirGrade g);
    static std::string GetGradeNameWithColor(KelmirGrade g);
    static std::string GetName(KelmirType t);
    static std::string GetKelmirName(KelmirType t, KelmirGrade g);
    static std::string GetSortName(KelmirSort sort);
    static std::string GetExplain(KelmirType t, int rank); // its sub stat
};
