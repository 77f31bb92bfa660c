// How far a unit or hero is on its way to the next level, which spare copies pay for.
#pragma once

#include "engine/text/label.h"
#include "engine/time/task.h"
#include "engine/widgets/image.h"
#include "rules/save/hero_data.h"
#include "rules/save/unit_data.h"
#include "rules/shop/shop_rules.h"

struct Growth
{
    int lv = 0; // 0: not owned
    int have = 0, need = 0;
    bool isMax = false;

    static Growth Of(const UnitData::Unit* unit); // null: not owned
    static Growth Of(const HeroData::Hero* hero);

    bool IsOwned() const { return lv > 0; }
    bool CanLevelUp() const { return IsOwned() && !isMax && have >= need; }
    void Show(Label& count, Image& bar) const; // "3 / 5", and the bar filled as far
};

// Shows the limited offer that comes with this level of a fighter of this grade, if there is one, after the
// celebration.
Task<> OfferLevelPack(ShopRules::PackageType kind, int lv, UnitType type, Task<> celebration);
