/*
 * Runs one skill's charge and rising price and announces both as events, starting with the
 * constructor.
 */
#include "characters/heroes/hero_skill.h"

#include "core/events/event_manager.h"
#include "engine/call.h"
#include "engine/time/time.h"

HeroSkill::HeroSkill(UnitType hero, std::function<void()> newOnUse) : t(hero), onUse(std::move(newOnUse))
{
    EventManager::Invoke_Event(UEventType::HeroSkillSetting, t, NeedMana());
    EventManager::Invoke_Event(UEventType::HeroSkillTimer, second, CoolTime);
}

void HeroSkill::Use()
{
    // Emptied before onUse runs, so the effect already finds the skill uncharged and the next
    // price raised: 5, then 10, then 15.
    second = 0;
    ++cnt;
    Call(onUse);
    EventManager::Invoke_Event(UEventType::HeroSkillSetting, t, NeedMana());
}

void HeroSkill::Update()
{
    if (second >= CoolTime)
        return;
    second += Time::Delta();
    EventManager::Invoke_Event(UEventType::HeroSkillTimer, second, CoolTime);
}
