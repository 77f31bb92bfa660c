// The guide mission: what a new player should try next. Actions that only this device sees report themselves.
#pragma once

#include "rules/quests/quest_types.h"

namespace GuideQuest {

bool IsGuideQuestNow(MissionType mission);
void AchieveSilent(MissionType mission); // when it is the present one

} // namespace GuideQuest
