/*
 * Registers the quest components by type when the program starts.
 */
#include "engine/templates/type.h"
#include "lobby/quests/ui_guide_quest.h"
#include "lobby/quests/ui_score_reward_element.h"

const AtStart quests{[] { Types::Add<UiGuideQuest, UiMissionElement, UiScoreRewardElement>(); }};
