#include "lobby/units/level_up_effect.h"

#include "engine/templates/type_builder.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"

void LevelUpEffect::Describe(TypeBuilder<LevelUpEffect>& type)
{
    FIELDS(type, tLv, tHp, tAtt);
}

void LevelUpEffect::Show(const Numbers& before, const Numbers& now)
{
    const auto gain = [](const char* name, float from, float to) {
        return Format("{0} {1:0.#} <color=#8DF06E>+{2:0.#}</color>", Lan::Get(name), to, to - from);
    };
    tLv->text = Format("Lv.{0} → {1}", before.lv, now.lv);
    tHp->text = gain("Str_Hp", before.hp, now.hp);
    tAtt->text = gain("Str_Atk", before.att, now.att);
    object->SetActive(false); // begins anew when it still runs
    object->SetActive(true);
}
