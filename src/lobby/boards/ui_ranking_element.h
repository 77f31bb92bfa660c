// UiRankingElement: one player on a leaderboard. A tap opens his profile, if the board has one.
#pragma once

#include "engine/text/label.h"
#include "engine/widgets/image.h"
#include "rules/shared/rank_data.h"

#include <optional>

class UiRankingElement : public Component
{
public:
    static void Describe(TypeBuilder<UiRankingElement>& type);

    static std::string GetRankRecord(const RankData& data); // as its mode counts

    void SetUi(int rank, const RankData& data, const std::string& userId); // rank 0: not on the board
    void SetLeaderboardUi(int rank, const std::string& nickname, int64_t score, const std::string& userId);

    void OnClick_Info();
    void OnClick_Element(); // copies the player's id, for the support

private:
    std::optional<RankData> rankData;
    std::string uid;
    Ref<Label> tRank, tNick, tLv, tScore, tNick_other;
    Ref<Image> hero, flag;
    Ref<Object> oHoching; // for players with a title
};
