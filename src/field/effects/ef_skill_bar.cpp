/*
 * Stretches the bar along x from its initial scale, so 0.5 halves it; the value isn't clamped, and
 * y stays.
 */
#include "field/effects/ef_skill_bar.h"

const AtStart efSkillBar{[] { Types::Add<Ef_SkillBar>(); }};

void Ef_SkillBar::Describe(TypeBuilder<Ef_SkillBar>& type)
{
    FIELDS(type, bar);
}

void Ef_SkillBar::OnCreated()
{
    fInitialScale = bar->object->LocalScale().x;
}

void Ef_SkillBar::SetValue(float value)
{
    bar->object->SetLocalScale({fInitialScale * value, bar->object->LocalScale().y});
}
