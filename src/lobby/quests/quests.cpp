#include "engine/templates/type.h"
#include "lobby/events/ui_event_tap.h"
#include "lobby/lobby_types.h"
#include "lobby/quests/ui_guide_quest.h"
#include "lobby/quests/ui_score_reward_element.h"

void RegisterQuests()
{
    Types::Add<UiEventTap>("UiEventTap");
    Types::Add<UiGuideQuest>("UiGuideQuest");
    Types::Add<UiMissionElement>("UiMissionElement");
    Types::Add<UiScoreRewardElement>("UiScoreRewardElement");
}
