// HeroDanger: the edge of the field glows while the hero has few hit points left.
#include "battle/fighters/battle_entity.h"
#include "battle/roster/unit_manager.h"

namespace {

constexpr float kDanger = 0.3f; // of his hit points

class HeroDanger final : public Component
{
public:
    static void Describe(TypeBuilder<HeroDanger>& type) { FIELDS(type, glow); }

    void OnFrame() override
    {
        const BattleEntity* hero = UnitManager::GetHero();
        glow->SetActive(hero && !hero->IsDead() && hero->GetHpRatio() < kDanger);
    }

private:
    Ref<Object> glow;
};

const AtStart heroDanger{[] { Types::Add<HeroDanger>(); }};

} // namespace
