/*
 * Registers the leaderboard popups and their row elements with the template types at start.
 */
#include "engine/templates/type.h"
#include "lobby/boards/popup_rank_profile.h"
#include "lobby/boards/popup_ranking.h"
#include "lobby/boards/popup_ranking_reward.h"

const AtStart boards{[] {
    Types::Add<Popup_RankProfile, Popup_Ranking, Popup_RankingReward, UiRankingElement, UiRankingRewardElement>();
}};
