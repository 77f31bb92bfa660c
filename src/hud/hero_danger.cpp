// HeroDanger: the edge of the field glows while the hero has few hit points left.
#include "battle/heroes/hero.h"
#include "battle/roster/unit_manager.h"
#include "field/records/team.h"

namespace {

constexpr float kDanger = 0.3f; // of his hit points

class HeroDanger final : public Component
{
public:
    static void Describe(TypeBuilder<HeroDanger>& type) { FIELDS(type, glow); }

    void OnFrame() override
    {
        const Hero* hero = UnitManager::GetHero(kPlayer);
        glow->SetActive(hero && !hero->IsDead() && hero->GetHpRatio() < kDanger);
    }

private:
    Ref<Object> glow;
};

const AtStart heroDanger{[] { Types::Add<HeroDanger>(); }};

} // namespace
