#include "lobby/heroes/popup_new_hero_growth.h"

#include "core/popups/popup_manager.h"
#include "core/shop/shop_helper.h"
#include "core/widgets/show_rows.h"
#include "engine/templates/type_builder.h"
#include "lobby/frame/page_manager.h"
#include "rules/charts/chart_manager.h"
#include "rules/heroes/hero_helper.h"
#include "rules/save/server_data.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"
#include "rules/units/unit_helper.h"
#include "session/api/event_actions.h"

namespace {

constexpr int kScoreRewards = 901; // row of the contents rewards
constexpr int kPointsPerReward = 20;

Quests::Quest& Missions()
{
    return QuestData::info().n_h_26_10;
}

std::vector<QuestType> GetMissionTypes()
{
    std::vector<QuestType> types;
    for (const ChartRow& row : ChartManager::GetChart(Chart::Chart_Quest))
        if (row.Int("Kind") == static_cast<int>(QuestSort::HNewGrowth))
            types.push_back(static_cast<QuestType>(row.id));
    return types;
}

} // namespace

void Popup_NewHeroGrowth::Describe(TypeBuilder<Popup_NewHeroGrowth>& type)
{
    type.Base<UIPopUp>();
    FIELDS(type, tName, tScore, rewardGauge, oBtnGetAll, listElements, listRewardElements);
    OPERATIONS(type, OnClick_GetAllReward);
}

void Popup_NewHeroGrowth::OnCreated()
{
    const auto move = [](PageType page, int sort) {
        PopUpManager::HideAll();
        PageManager::GoTo(page, sort);
    };
    ShowRows(listElements, GetMissionTypes(), [this, move](UiMissionElement& row, QuestType type) {
        row.questType = type;
        row.SetCallBack(
            [this](UiMissionElement& claimed) {
                Run(Claim(API::GetQuestElementReward(QuestSort::HNewGrowth, claimed.questType), false), Alive);
            },
            move);
    });
}

void Popup_NewHeroGrowth::ShowUI()
{
    UIPopUp::ShowUI();
    UpdateUi();
}

void Popup_NewHeroGrowth::UpdateUi()
{
    tName->text = Format(Lan::Get("Str_HeroGrowthMission"), UnitHelper::GetUnitName(HeroHelper::NEW_HERO));
    Quests::Quest& missions = Missions();
    for (const Ref<UiMissionElement>& row : listElements)
        row->SetUi(missions, missions.GetElement(row->questType));
    // What can be claimed comes first, what is done last.
    for (const Ref<UiMissionElement>& row : listElements | std::views::reverse) {
        if (row->IsGetAble())
            row->object->SetSiblingIndex(0);
        else if (row->IsComplete())
            row->object->SetAsLast();
    }

    const int score = missions.GetScore();
    const std::vector<Reward> rewards = ShopHelper::GetContentsReward(kScoreRewards);
    int idx = 0;
    ShowRows(listRewardElements, rewards, [&](UiScoreRewardElement& cell, const Reward& reward) {
        const int needed = kPointsPerReward * (idx + 1);
        cell.SetReward(reward);
        cell.SetUi(idx, needed, score >= needed, missions.IsRewardGet(idx), [this](UiScoreRewardElement& claimed) {
            Run(Claim(API::GetQuestScoreReward(QuestSort::HNewGrowth, {claimed.idx}), true), Alive);
        });
        ++idx;
    });
    rewardGauge->amount = static_cast<float>(score) / static_cast<float>(missions.GetMaxScore());
    tScore->text = Format("{0}/{1}", score, missions.GetMaxScore());
    oBtnGetAll->SetActive(missions.IsQuestGetAble());
}

void Popup_NewHeroGrowth::OnClick_GetAllReward()
{
    Run(Claim(API::GetQuestAllReward(QuestSort::HNewGrowth), true), Alive);
}

Task<> Popup_NewHeroGrowth::Claim(Task<ApiCallBack> action, bool showsRewards)
{
    ApiCallBack answer;
    {
        const NetworkWait wait;
        answer = co_await action;
    }
    if (!answer.success) {
        ShopHelper::NetworkError();
        co_return;
    }
    if (showsRewards && !answer.listRewards.empty())
        ShopHelper::ShowRewardPopup(answer.listRewards);
    UpdateUi();
}
