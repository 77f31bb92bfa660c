// Which rows of the quest and pass charts belong together.
#pragma once

#include "rules/quests/quest_types.h"
#include "rules/units/unit_types.h"

#include <vector>

class QuestHelper
{
public:
    static std::vector<QuestType> GetMissionQuest(MissionType mission); // in table order
    static std::vector<int> GetPassIds(PassKind passKind);

    // A hero's pass has the number of his unit type, whatever the names say.
    static constexpr bool IsHeroPassKind(PassKind kind) { return int(kind) >= 100 && int(kind) < 200; }
    static constexpr PassKind GetHeroPassKind(UnitType hero) { return static_cast<PassKind>(hero); }
    static constexpr UnitType GetHeroTypeFromPassKind(PassKind kind) { return static_cast<UnitType>(kind); }
};
