/*
 * Shows the weekly or the daily missions by tab, and with the weekly ones the gifts for the
 * guild's joint score. UpdateUi derives the sort from the tab and fills the rows of that sort, the
 * button for claiming all and the time left; ShowScore adds the gauge and the gifts. Single
 * missions, gifts and the claim of everything all pass through Claim, which waits for the answer
 * and then refreshes.
 */
#include "lobby/guilds/popup_guild_quest.h"

#include "engine/templates/type_builder.h"
#include "lobby/frame/ask.h"
#include "lobby/quests/mission_rows.h"
#include "session/api/event_actions.h"
#include "session/api/guild_actions.h"

namespace {

constexpr int kWeekly = 1; // the tab to begin with

const AtStart popupGuildQuest{[] { Types::Add<Popup_GuildQuest>(); }};

} // namespace

void Popup_GuildQuest::Describe(TypeBuilder<Popup_GuildQuest>& type)
{
    FIELDS(type, tabs, listElements, listDailyElements, listRewardElements, scrollRects, uiTimeFlow, tScore, imgGauge,
           oBtnGetAll);
    OPERATIONS(type, OnClick_GetRewardAll);
}

float Popup_GuildQuest::GetGauge(int score)
{
    // The steps have to be in rising order. If they were 100, 300 and 600, each part would be a
    // third, and a score of 200 would give 1/3 + 1/3 * 100/200 = 1/2.
    constexpr auto& kSteps = Quests::GuildQuest::SCORE_THRESHOLDS;
    const float part = 1.0f / static_cast<float>(kSteps.size());
    int from = 0;
    float fill = 0;
    for (const int to : kSteps) {
        if (score < to)
            return fill + part * static_cast<float>(score - from) / static_cast<float>(to - from);
        fill += part;
        from = to;
    }
    // Returned as a constant, because the sum of the rounded parts might miss 1 by a little.
    return 1;
}

void Popup_GuildQuest::OnShown()
{
    // True only until a tab has been chosen, so the handler is added just once. It is added after
    // Select, so that this first choice doesn't call Refresh ahead of GuildPopup::OnShown.
    if (tabs->Current() < 0) { // from then on it reopens where it was left
        tabs->Select(kWeekly);
        tabs->Selected.Add(this, [this](int) { Refresh(); });
    }
    GuildPopup::OnShown();
}

void Popup_GuildQuest::OnAnimFinished()
{
    for (const Ref<ScrollView>& list : scrollRects)
        list->SetVertical(1);
}

QuestSort Popup_GuildQuest::CurrentSort() const
{
    // Any tab other than the weekly one counts as daily.
    return tabs->Current() == kWeekly ? QuestSort::Guild : QuestSort::GuildDaily;
}

void Popup_GuildQuest::UpdateUi(const GuildInfo&)
{
    const QuestSort sort = CurrentSort();
    Rows& rows = sort == QuestSort::Guild ? listElements : listDailyElements;
    const Quests::Quest& missions = MissionRows::Show(rows, sort, [this, sort](UiMissionElement& row) {
        // The sort is captured with the row, so a claim goes to the missions it was drawn for,
        // whichever tab is open by then.
        Run(Claim(API::GetQuestElementReward(sort, row.questType)), Alive);
    });
    if (sort == QuestSort::Guild)
        ShowScore();
    oBtnGetAll->SetActive(missions.IsQuestGetAble());
    uiTimeFlow->ShowLeft(missions.GetLeftTime(ServerClock::Now()), [this] { Refresh(); });
}

void Popup_GuildQuest::ShowScore()
{
    const int score = GuildCache::GetQuestPoints();
    tScore->text = std::to_string(score);
    imgGauge->amount = GetGauge(score);
    const Quests::Quest& missions = *QuestData::info().GetQuest(QuestSort::Guild);
    // Counts along with the rows to pair each reward with its threshold. There must be a threshold
    // for each reward shown, as at() throws beyond the end.
    int place = 0;
    ShowRows(
        listRewardElements, Quests::GuildQuest::SCORE_REWARDS(), [&](UiScoreRewardElement& cell, const Reward& reward) {
            const int need = Quests::GuildQuest::SCORE_THRESHOLDS.at(static_cast<size_t>(place));
            cell.SetReward(reward);
            cell.SetUi(place, need, score >= need, missions.IsRewardGet(place), [this](UiScoreRewardElement& gift) {
                Run(Claim(API::GetGuildQuestScoreReward(gift.idx)), Alive);
            });
            ++place;
        });
}

void Popup_GuildQuest::OnClick_GetRewardAll()
{
    Run(Claim(API::GetQuestAllReward(CurrentSort())), Alive);
}

Task<> Popup_GuildQuest::Claim(Task<ApiCallBack> action)
{
    // The result isn't looked at: the rows are refreshed after a failure too.
    co_await Ask::ForRewards(std::move(action));
    Refresh();
}
