// Questions about heroes and the constants of the hero union.
#pragma once

#include "engine/math/color.h"
#include "rules/save/hero_data.h"
#include "rules/sprite_name.h"
#include "rules/stats/stat.h"
#include "rules/units/unit_types.h"

#include <array>
#include <span>
#include <string>
#include <vector>

class HeroHelper
{
public:
    static constexpr UnitType First_Hero = UnitType::Hero_101;
    static constexpr UnitType NEW_HERO = UnitType::Hero_312;
    static constexpr int HERO_MAX_LV = 20;
    static constexpr float Hero_Revive_Time = 10;                   // seconds
    static constexpr std::array HERO_GRADE_GACHA_PER = {80, 16, 4}; // draw weights by grade

    static constexpr int UNION_EQUIP_MAX = 6;                                        // slots of a preset
    static constexpr int UNION_LV = 4;                                               // heroes count from this level
    static constexpr std::array UNION_REQUIRED = {2, 4, 7, 10, 14, 18};              // heroes that open slot i
    static constexpr int UNION_MAX = 4;                                              // union grades
    static constexpr std::array<int, UNION_MAX> UNION_GLOBAL_DMG = {10, 20, 30, 40}; // % by union grade
    static constexpr std::array<int, UNION_MAX> UNION_HERO_LV_GRADE = {4, 8, 12, 16};

    static int GetUnionGrade(int lv); // 0 also below UNION_LV

    // What a hero in a union slot gives; type None for nothing.
    static StatType GetUnionStatType(UnitType hero);
    static float GetUnionValue(UnitType hero, int unionGrade);
    static float GetUnionSecondaryValue(UnitType hero, int unionGrade);
    static std::vector<float> GetUnionValueList(UnitType hero, int unionGrade);
    static std::string GetUnionExplanation(UnitType hero, int unionGrade);
    static StatType GetUnionSSBonusStatType(UnitType hero); // on top at the highest grade
    static float GetUnionSSBonusValue(UnitType hero);
    static SpriteName GetUnionSprite(int unionGrade);

    // Heroes, in chart order; only released ones.
    static std::vector<UnitType> GetAllHeroes();
    static std::vector<UnitType> GetAllHeroesBySort(); // lowest grade first
    static std::vector<UnitType> GetGradeHeroes(HeroGrade grade);
    // Owned ones by chance, topped up with the first heroes at level 1.
    static std::vector<HeroData::Hero> PickRandHero(int count, std::span<const UnitType> except = {});
    static int GetNeedPiece(int lv);

    static HeroGrade GetHeroGrade(UnitType hero);
    static std::string GetHeroGradeName(HeroGrade grade);
    static std::string GetHeroGradeNameWithColor(HeroGrade grade);
    static std::string GetHeroGradeColorString(HeroGrade grade);
    static Color GetHeroGradeColor2(HeroGrade grade);
    static SpriteName GetHeroGradeIcon(HeroGrade grade);
    static float GetHeroGachaPercentage(HeroGrade grade); // of a draw, 0 to 1

    // Pictures; skin 0 is none.
    static SpriteName GetHeroLobbyIcon(UnitType hero, int skinID);
    static SpriteName GetHeroIcon(UnitType hero, int skinID);
    static SpriteName GetHeroMiniIcon(UnitType hero);
    static SpriteName GetHeroSkinImage(UnitType hero, int skinID);

    static std::vector<int> GetAllSkins();
    static std::vector<int> GetSkinList(UnitType hero);
    static UnitType GetHeroTypeFromSkin(int skinID);
    static std::string GetSkinPrefabName(int skinID);
    static SpriteName GetSkinIcon(int skinID);
    // The fighter that the skin puts in place of one the hero calls; `index` tells his from each other.
    static UnitType GetSkinToken(int skinID, int index, UnitType otherwise);
    static std::vector<Stat> GetSkinEquippedStats(int skinID); // of the skin that is worn
    static std::vector<Stat> GetSkinPossessStats(int skinID);  // of every owned one
};
