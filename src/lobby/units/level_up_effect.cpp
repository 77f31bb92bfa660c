#include "lobby/units/level_up_effect.h"

#include "engine/templates/type_builder.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"
#include "rules/units/unit_helper.h"

const AtStart levelUpEffect{[] { Types::Add<LevelUpEffect>(); }};

void LevelUpEffect::Describe(TypeBuilder<LevelUpEffect>& type)
{
    FIELDS(type, tLv, tHp, tAtt);
}

void LevelUpEffect::Show(UnitType type, int before, int now)
{
    const auto gain = [](const char* name, float from, float to) {
        return Format("{0} {1:0.#} <color=#8DF06E>+{2:0.#}</color>", Lan::Get(name), to, to - from);
    };
    tLv->text = Format("Lv.{0} → {1}", before, now);
    tHp->text = gain("Str_Hp", UnitHelper::GetUnitHp(type, before), UnitHelper::GetUnitHp(type, now));
    tAtt->text = gain("Str_Atk", UnitHelper::GetUnitAtk(type, before), UnitHelper::GetUnitAtk(type, now));
    object->SetActive(false); // begins anew when it still runs
    object->SetActive(true);
}
