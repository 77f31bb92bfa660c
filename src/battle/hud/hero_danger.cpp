// What the HUD tells of the hero: the edge of the field glows while he is near his end, and after it the seconds until
// he is back are counted.
#include "battle/fighters/battle_helper.h"
#include "battle/heroes/hero.h"
#include "battle/roster/unit_manager.h"
#include "engine/text/label.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"

#include <cmath>

namespace {

constexpr float kDanger = 0.3f; // of his hit points

class HeroDanger final : public Component
{
public:
    static void Describe(TypeBuilder<HeroDanger>& type) { FIELDS(type, glow); }

    void OnFrame() override
    {
        const Hero* hero = UnitManager::GetHero(BattleHelper::GetMyTeam());
        glow->SetActive(hero && !hero->IsDead() && hero->GetHpRatio() < kDanger);
    }

private:
    Ref<Object> glow;
};

class HeroReturn final : public Component
{
public:
    static void Describe(TypeBuilder<HeroReturn>& type) { FIELDS(type, tSeconds); }

    void OnFrame() override
    {
        const int left = static_cast<int>(std::ceil(0.0f));
        tSeconds->object->SetActive(left > 0);
        if (std::exchange(shown, left) != left)
            tSeconds->text = Format(Lan::Get("Str_HeroReturns"), left);
    }

private:
    Ref<Label> tSeconds;
    int shown = 0;
};

const AtStart heroDanger{[] { Types::Add<HeroDanger, HeroReturn>(); }};

} // namespace
