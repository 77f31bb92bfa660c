// How fighters choose among others. Equally good ones keep the given order.
#pragma once

#include "battle/fighters/battle_entity.h"

#include <functional>
#include <span>

namespace BattleHelper {

using Fighters = std::vector<BattleEntity*>;

constexpr Team GetMyTeam()
{
    return kPlayer;
}
constexpr Team GetEnemyTeam()
{
    return kEnemy;
}
constexpr Team GetOtherTeam(Team team)
{
    return team == Team::A ? Team::B : Team::A;
}

// Highest priority, then nearest to `pos`. Who taunts `me` comes first, wherever it stands.
BattleEntity* FindBestTargetSingle(const BattleEntity* me, std::span<BattleEntity* const> from, Vec2 pos,
                                   const BattleEntity* except = nullptr);
Fighters FindBestTarget(const BattleEntity* me, std::span<BattleEntity* const> from, Vec2 pos, int count,
                        const BattleEntity* except = nullptr);

Fighters GetFarthestUnit(std::span<BattleEntity* const> from, Vec2 pos, int count,
                         const BattleEntity* except = nullptr);
Fighters GetClosestUnit(std::span<BattleEntity* const> from, Vec2 pos, int count, const BattleEntity* except = nullptr);

using Selector = std::function<float(const BattleEntity&)>;
Fighters GetMinBy(std::span<BattleEntity* const> from, const Selector& value, int count,
                  const BattleEntity* except = nullptr);
Fighters GetMaxBy(std::span<BattleEntity* const> from, const Selector& value, int count,
                  const BattleEntity* except = nullptr);

} // namespace BattleHelper
