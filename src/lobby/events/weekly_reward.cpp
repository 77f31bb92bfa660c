// Pays the player's place in last week's ranking of spending when he comes into the lobby, on whatever day that is.
#include "core/account/account.h"
#include "core/platform/server_clock.h"
#include "core/popups/popup_common.h"
#include "core/popups/popup_manager.h"
#include "core/shop/popup_select_reward.h"
#include "lobby/frame/ask.h"
#include "lobby/frame/lobby.h"
#include "rules/main_ui_helper.h"
#include "rules/save/weekly_rank.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"
#include "session/api/weekly_rank.h"

namespace {

std::string Describe(const API::WeeklyRankRewardPreview& preview)
{
    std::string text =
        Format(Lan::Get("Str_PreviousRankingRecord"), preview.rank) + "\n\n" + Lan::Get("Str_WeeklyRankReward");
    for (const Reward& reward : preview.rewards)
        text += Format("\n{0} x{1:N0}", reward.GetName(), reward.c);
    return text;
}

// Asks the service what last week brought, shows it, and claims it once the player has confirmed
// and settled any choice among the rewards.
Task<> CheckWeeklyRankReward()
{
    // Lasts across visits to the lobby. Only an answer without rewards sets it: after a lost
    // answer or a claim the next visit asks again, so that a claim that failed can be offered once
    // more.
    static std::string answered; // the player and the week that have no reward left to claim
    const DateTime now = ServerClock::Now();
    // Another player or another week gives another key, and so a new request.
    const std::string question = Orvane::Account->UserId + MainUiHelper::GetSundayNight(now).ToText("yyyy-MM-dd");
    if (API::IsWeeklyRankGuestBlocked() || !Quests::WeeklyRank::ShouldCheckAutoRewardPopup(now) || answered == question)
        co_return;
    const std::optional<API::WeeklyRankRewardPreview> preview = co_await Waiting(API::GetWeeklyRankRewardPreview());
    if (preview && preview->rewards.empty())
        answered = question;
    if (!preview || preview->rewards.empty())
        co_return;
    Popup_Common* dialog = Popup_Common::Tell(Describe(*preview));
    // The claim names the season of the preview, so it stays with that week however long the
    // dialog is open.
    dialog->SetCallBack_Common([season = preview->seasonId, rewards = preview->rewards] {
        Popup_SelectReward::ResolveSelectRewards(rewards, [season](std::vector<Reward> resolved) {
            Ask::ForRewards(API::ClaimWeeklyRankReward(season, std::move(resolved)));
        });
    });
    co_await PopUpManager::UntilClosed(dialog);
    // Confirming may bring further popups, for the choice and the rewards; the step ends only when
    // these are closed too.
    co_await PopUpManager::UntilIdle();
}

const AtStart weeklyReward{[] { Lobby::AddEntryStep(Lobby::Entry::Rewards, CheckWeeklyRankReward); }};

} // namespace
