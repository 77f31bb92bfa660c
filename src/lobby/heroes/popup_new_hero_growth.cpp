/*
 * Shows the missions of the newest hero: his name, the points gathered so far and a row of rewards
 * that open as the points grow. The base popup updates its own part first, then the reward cells
 * are filled from the contents rewards, and a cell's callback claims its reward from the service.
 */
#include "lobby/heroes/popup_new_hero_growth.h"

#include "core/shop/shop_helper.h"
#include "core/widgets/show_rows.h"
#include "engine/templates/type_builder.h"
#include "rules/heroes/hero_helper.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"
#include "rules/units/unit_helper.h"
#include "session/api/event_actions.h"

const AtStart popupNewHeroGrowth{[] { Types::Add<Popup_NewHeroGrowth>(); }};

namespace {

constexpr int kScoreRewards = 901; // row of the contents rewards
constexpr int kPointsPerReward = 20;

} // namespace

void Popup_NewHeroGrowth::Describe(TypeBuilder<Popup_NewHeroGrowth>& type)
{
    type.Base<MissionPopup>();
    FIELDS(type, tName, tScore, rewardGauge, listRewardElements);
}

void Popup_NewHeroGrowth::UpdateUi()
{
    MissionPopup::UpdateUi();
    tName->text = Format(Lan::Get("Str_HeroGrowthMission"), UnitHelper::GetUnitName(HeroHelper::NEW_HERO));
    const Quests::Quest& missions = Missions();
    // Capped, so that a score above the maximum can't fill the gauge past 1.
    const int score = std::min(missions.GetScore(), missions.GetMaxScore());
    const std::vector<Reward> rewards = ShopHelper::GetContentsReward(kScoreRewards);
    int idx = 0;
    ShowRows(listRewardElements, rewards, [&](UiScoreRewardElement& cell, const Reward& reward) {
        // The first cell needs 20 points, the second 40, the third 60; a score of 45 reaches the
        // first two.
        const int needed = kPointsPerReward * (idx + 1);
        cell.SetReward(reward);
        cell.SetUi(idx, needed, score >= needed, missions.IsRewardGet(idx), [this](UiScoreRewardElement& claimed) {
            Run(Claim(API::GetQuestScoreReward(qSort(), {claimed.idx})), Alive);
        });
        ++idx;
    });
    // Divides as floats, since 45 / 100 in integers would be 0.
    rewardGauge->amount = static_cast<float>(score) / static_cast<float>(missions.GetMaxScore());
    tScore->text = Format("{0}/{1}", score, missions.GetMaxScore());
}
