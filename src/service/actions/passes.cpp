// Passes: rows of gifts that open with the pass's score, on a track for all and two that are bought.
#include "rules/charts/chart_manager.h"
#include "rules/quests/quest_helper.h"
#include "service/actions/action.h"
#include "service/remote_config.h"

namespace {

using QuestData = ::QuestData;

constexpr PassSort kTracks[] = {PassSort::Normal, PassSort::Battle, PassSort::Dark};

struct OpenPass
{
    QuestData::Pass& pass;
    int score;
};

OpenPass FindPass(Player& player, PassKind kind)
{
    player.Require(!QuestHelper::GetPassIds(kind).empty());
    QuestData::Pass* pass = player.save.QuestData.GetPass(kind);
    player.Require(pass);
    if (!QuestHelper::IsHeroPassKind(kind))
        return {*pass, pass->score};
    const HeroData::Hero* hero = player.save.HeroData.GetHero(QuestHelper::GetHeroTypeFromPassKind(kind));
    player.Require(hero);
    return {*pass, hero->p};
}

struct OneReward
{
    PassSort sort{};
    PassKind kind{};
    int passID = 0;
    std::vector<Reward> rewards; // as the player chose them
    RECORD(sort, kind, passID, rewards);
};

void GetPassReward(Player& player, const OneReward& body)
{
    const auto [pass, score] = FindPass(player, body.kind);
    const std::vector<int> ids = pass.GetRewardAbleIds(body.kind, body.sort, score);
    player.Require(std::ranges::find(ids, body.passID) != ids.end());
    pass.GetReward(body.sort, body.passID);
    player.GrantChosen(QuestHelper::GetReward(body.sort, body.passID), body.rewards);
}
const Action getPassReward{"getpassreward", &GetPassReward};

struct AllRewards
{
    PassKind kind{};
    std::vector<Reward> rewards;
    RECORD(kind, rewards);
};

void GetAllPassReward(Player& player, const AllRewards& body)
{
    const auto [pass, score] = FindPass(player, body.kind);
    std::vector<Reward> all;
    for (const PassSort track : kTracks)
        for (const int id : pass.GetRewardAbleIds(body.kind, track, score)) {
            pass.GetReward(track, id);
            std::ranges::copy(QuestHelper::GetReward(track, id), std::back_inserter(all));
        }
    player.Require(!all.empty());
    player.GrantChosen(all, body.rewards);
}
const Action getAllPassReward{"getallpassreward", &GetAllPassReward};

struct Kind
{
    PassKind kind{};
    RECORD(kind);
};

void BuyPassScore(Player& player, const Kind& body)
{
    constexpr int kPointPrice = 4; // diamonds
    player.Require(body.kind == PassKind::Season || body.kind == PassKind::Event);
    player.Require(body.kind != PassKind::Event || !ServiceConfig::HasEnded("EvPassEnd", player.now));
    QuestData& quests = player.save.QuestData;
    Quests::PassQuest& pass = body.kind == PassKind::Season ? static_cast<Quests::PassQuest&>(quests.seasonPass_26_10)
                                                            : quests.eventPass_26_03;
    const int next = pass.GetLvAndMax().max;
    player.Require(next > 0);
    player.Charge(RewardType::Dia, int64_t{kPointPrice} * (next - pass.p.score));
    pass.p.score = next;
}
const Action buyPassScore{"buyseasonpassscore", &BuyPassScore};

// Beyond the last level each box takes its points, so that the next has to be earned.
void GetExtraBox(Player& player, const NoBody&)
{
    constexpr int kBoxRow = 299;
    SeasonPass& pass = player.save.QuestData.seasonPass_26_10;
    player.Require(pass.IsAbleToGetExtraBox());
    const ChartTable& rows = ChartManager::GetChart(Chart::Chart_Pass);
    const int lastLevel = rows.Row(QuestHelper::GetPassIds(PassKind::Season).back()).Int("Score");
    ++pass.extraBox;
    pass.p.score -= rows.Row(kBoxRow).Int("Score") - lastLevel;
    player.Grant(pass.GetExtraBoxRewards());
}
const Action getExtraBox{"getseasonpassextrabox", &GetExtraBox};

} // namespace
