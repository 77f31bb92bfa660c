#include "engine/templates/type.h"
#include "lobby/events/ui_event_tap.h"
#include "lobby/quests/ui_guide_quest.h"
#include "lobby/quests/ui_score_reward_element.h"

const AtStart quests{[] { Types::Add<UiEventTap, UiGuideQuest, UiMissionElement, UiScoreRewardElement>(); }};
