// The third units of merge lines, as far as they can do more than those before them.
#include "characters/units/basic_units.h"
#include "rules/main_ui_helper.h"

namespace {

class Unit_A_1_3 final : public Unit
{
};

// Value_1 is the chance of Value_2 more targets.
class Unit_A_5_3 final : public Unit_05
{
public:
    int GetProjectTileCnt() override
    {
        return Unit_05::GetProjectTileCnt() + (MainUiHelper::Is_Lotto(Value(1)) ? Count(2) : 0);
    }
};

// Value_1 is the chance of a stun of Value_2 seconds.
class Unit_A_6_3 final : public Spearman<Unit>
{
public:
    GetDamageInfo Hit(BattleEntity& enemy, SetDamageInfo info) override
    {
        const GetDamageInfo result = Spearman::Hit(enemy, info);
        if (MainUiHelper::Is_Lotto(Value(1)))
            enemy.AddCC(CC::Stun(Value(2)));
        return result;
    }
};

} // namespace

const AtStart mergeLineUnits{[] { Types::Add<Unit_A_1_3, Unit_A_5_3, Unit_A_6_3>(); }};
