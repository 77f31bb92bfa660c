#include "engine/templates/type.h"
#include "lobby/boards/popup_rank_profile.h"
#include "lobby/boards/popup_ranking.h"
#include "lobby/boards/popup_ranking_reward.h"
#include "lobby/lobby_types.h"

void RegisterBoards()
{
    Types::Add<Popup_RankProfile>("Popup_RankProfile");
    Types::Add<Popup_Ranking>("Popup_Ranking");
    Types::Add<Popup_RankingReward>("Popup_RankingReward");
    Types::Add<UiRankingElement>("UiRankingElement");
    Types::Add<UiRankingRewardElement>("UiRankingRewardElement");
}
