#include "rules/heroes/hero_helper.h"

#include "rules/units/unit_helper.h"

int HeroHelper::GetUnionGrade(int lv)
{
    int grade = 0;
    while (grade + 1 < UNION_MAX && lv >= UNION_HERO_LV_GRADE[grade + 1])
        ++grade;
    return grade;
}

std::vector<UnitType> HeroHelper::GetAllHeroes()
{
    return UnitHelper::GetAllUnitsBySort(UnitSort::Hero, false);
}

std::vector<UnitType> HeroHelper::GetGradeHeroes(HeroGrade grade)
{
    std::vector<UnitType> heroes = GetAllHeroes();
    std::erase_if(heroes, [grade](UnitType t) { return static_cast<HeroGrade>(UnitHelper::GetUnitGrade(t)) != grade; });
    return heroes;
}
