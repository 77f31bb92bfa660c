/*
 * Shows one level of a pass with a gift cell for each track. The SetPass that takes a passID fills
 * in what the chart says and keeps the id; the one that takes the player's pass then uses that id
 * to show what is reached, bought and claimed, so it must come second. A tap on a gift runs the
 * function stored in its cell, which passes the track and id to the owner's claim.
 */
#include "lobby/passes/ui_pass_element.h"

#include "engine/lists.h"
#include "rules/charts/chart_manager.h"
#include "rules/quests/quest_helper.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"

#include <algorithm>

const AtStart passLevels{[] { Types::Add<UiPassElement, UiPassReward>(); }};

// ---- One gift

void UiPassReward::Describe(TypeBuilder<UiPassReward>& type)
{
    type.Base<UiRewardElement>();
    FIELDS(type, oBtnGet, oComplete, oLock, oBuy, bgLv);
    OPERATIONS(type, OnClick_Reward);
}

void UiPassReward::SetPassGrade(int importance)
{
    constexpr Color kColors[] = {{0.2f, 0.16f, 0.36f}, {0.66f, 0.42f, 0.08f}, {0.55f, 0.2f, 0.72f}};
    // Values out of range take the nearest colour: 5 is shown as 2.
    bgLv->color = kColors[std::clamp(importance, 0, 2)];
}

// A claimed gift is never shown as locked, even if the score is below its level. One that is
// reached but not bought has neither the get button nor the lock, only oBuy.
void UiPassReward::SetUi(bool isReached, bool isBought, bool isClaimed, std::function<void()> claim)
{
    onClickGet = std::move(claim);
    oBtnGet->SetActive(isReached && isBought && !isClaimed);
    oComplete->SetActive(isClaimed);
    oLock->SetActive(!isReached && !isClaimed);
    oBuy->SetActive(!isBought);
}

// ---- One level

void UiPassElement::Describe(TypeBuilder<UiPassElement>& type)
{
    FIELDS(type, normal, dark, lockLv, tPassLv, tPassScore, oBtnUnLock);
    OPTIONAL_FIELDS(type, battle);
    OPERATIONS(type, UnLockSeasonPass);
}

void UiPassElement::SetPass(int passID, int grade)
{
    id = passID;
    for (int track = 0; const Ref<UiPassReward>& cell : Cells()) {
        // The track is counted before a missing cell is skipped: battle is optional, and without
        // it dark must still be track 2.
        const std::vector<Reward> rewards = QuestHelper::GetReward(static_cast<PassSort>(track++), id);
        if (!cell)
            continue;
        cell->object->SetActive(!rewards.empty());
        cell->SetPassGrade(grade);
        if (!rewards.empty())
            cell->SetReward(rewards.front());
    }
    const ChartRow& row = ChartManager::GetChart(Chart::Chart_Pass).Row(id);
    tPassLv->text = std::to_string(row.Int("PassLv"));
    SetScoreText(Format(Lan::Get("Str_Point"), row.Int("Score")));
}

void UiPassElement::SetPass(const Quests::Pass& pass, int score, const Claim& claim)
{
    const ChartTable& levels = ChartManager::GetChart(Chart::Chart_Pass);
    const ChartRow& row = levels.Row(id);
    // The next level is looked up as id + 1, so the levels of a pass need consecutive rows. The
    // last level, where PassLv equals Max, has none.
    const ChartRow* next = row.Int("PassLv") < row.Int("Max") ? levels.Find(id + 1) : nullptr;
    const int needScore = row.Int("Score");
    isReached = score >= needScore;

    const std::vector<int>* claimed[] = {&pass.l_n, &pass.l_b, &pass.l_d};
    const bool isBought[] = {true, pass.isB, pass.isD};
    for (size_t track = 0; const Ref<UiPassReward>& cell : Cells()) {
        // The cell keeps this function after the call, so claim and track are copied into it; id
        // is read when the gift is tapped.
        if (cell)
            cell->SetUi(isReached, isBought[track], Contains(*claimed[track], id),
                        [this, claim, track] { claim(static_cast<PassSort>(track), id); });
        ++track;
    }
    // With levels at 100 and 150 points, a score of 120 fills 20 / 50 = 0.4. Two neighbouring
    // levels must differ in Score, as the difference is the divisor.
    lockLv->amount =
        next ? static_cast<float>(score - needScore) / static_cast<float>(next->Int("Score") - needScore) : 0;
    // Only the level the player stands on offers points: at 120 that is the one for 100, not the
    // one for 150. SetUnLock has to be called before this, since onClick is tested here.
    oBtnUnLock->SetActive(onClick && isReached && next && score < next->Int("Score"));
}

bool UiPassElement::IsAbleToGet() const
{
    return std::ranges::any_of(Cells(), [](const Ref<UiPassReward>& cell) {
        // A cell without a gift is hidden, but SetUi may still have switched on its button, so the
        // cell itself must be active too.
        return cell && cell->object->ActiveSelf() && cell->IsAbleToGet();
    });
}
