/*
 * Fills the result popup, from the end of the battle to the moment it closes. `SetUi` with an end
 * result fetches the result, shows text and rewards, stores it, starts the countdown and submits
 * the rank. Everything shown is derived from the one `result` member, so it has to be set first.
 * Doubling raises its count of ads and runs the plain `SetUi` again, which stores and draws it
 * anew. The countdown and the buttons both lead to `HideUI`, with or without an ad before it.
 */
#include "battle/hud/popup_game_result.h"

#include "battle/hud/ui_in_game_dps_setting.h"
#include "battle/maps/map_manager.h"
#include "battle/session/game_manager.h"
#include "battle/session/rank_upload.h"
#include "battle/session/unsent_results.h"
#include "core/popups/popup_common.h"
#include "core/popups/popup_manager.h"
#include "core/sound/sound_manager.h"
#include "core/widgets/show_rows.h"
#include "engine/lists.h"
#include "rules/main_ui_helper.h"
#include "rules/maps/battle_pay.h"
#include "rules/maps/rank_record.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"

const AtStart popupGameResult{[] { Types::Add<Popup_GameResult>(); }};

namespace {

constexpr int AutoExitSeconds = 5;

std::string_view ReasonKey(EndResult defeat)
{
    switch (defeat) {
    case EndResult::DefeatByBossTimer:
        return "Str_DefeatByBossTimer";
    case EndResult::MonNumExceed:
        return "Str_MonNumExceed";
    case EndResult::UserExit:
        return "Str_UserExit";
    case EndResult::HeroDead:
        return "Str_HeroDead";
    case EndResult::DefeatByOther:
        return "Str_DefeatByOther";
    case EndResult::DefeatByOtherPlayerExit:
        return "Str_DefeatByOtherPlayerExit";
    default:
        return "Str_Death";
    }
}

std::string GetReason(EndResult defeat)
{
    // Only an ordinary defeat in this mode tells the time survived; leaving early, for one, still
    // gets its own reason.
    if (GameManager::mapType() != MapType::Rank_Defense || defeat != EndResult::Defeat)
        return Lan::Get(ReasonKey(defeat));
    const int64_t seconds = MapManager::GetMapRecord(defeat); // the stone always falls one day
    // A record of 125 seconds gives 2 and 5.
    return Format(Lan::Get("Str_DefenseEnd"), seconds / 60, seconds % 60);
}

// What the player played for, in the modes that count something.
std::string GetScore(const GameResult& result)
{
    // Modes outside this list and `Rank_Infinity` yield an empty text, which the callers take as a
    // sign to leave the score out.
    constexpr MapType kCounting[] = {MapType::Rank_Jelly, MapType::Rank_Pigeon, MapType::Crocodile,
                                     MapType::Rank_Ghost, MapType::Multi,       MapType::GuildDungeon};
    if (GameManager::mapType() == MapType::Rank_Infinity) {
        const auto [room, seconds] = RankRecord::Infinity_FromRecord(result.record);
        return Format(Lan::Get("Str_Rank_Infinity_Record"), room, seconds);
    }
    return Contains(kCounting, GameManager::mapType())
               ? Format(Lan::Get("Str_ResultRecord"), MainUiHelper::FormatNumberWithCommas(result.record))
               : "";
}

} // namespace

void Popup_GameResult::Describe(TypeBuilder<Popup_GameResult>& type)
{
    type.Base<UIPopUp>();
    FIELDS(type, winOrLose, tVictory, tLoseReason, tExp, tCoin, uiInGameDpsSetting, oDoubleAd, confetti, listRewards);
    OPERATIONS(type, OnClick_Double, OnClick_Okay);
}

void Popup_GameResult::ShowUI()
{
    UIPopUp::ShowUI();
    uiInGameDpsSetting->SetUi();
    oDoubleAd->SetActive(true);
    // The warning is due once for each time the popup is shown.
    isDoubleAdWarningShown = false;
}

void Popup_GameResult::SetUi(EndResult endResult)
{
    const bool isWon = endResult == EndResult::Win;
    result = GameManager::GetResult(endResult);
    // Needs the new `result`, since `GetPay` reads it. The button stays only if at least one
    // reward can be doubled.
    oDoubleAd->SetActive(std::ranges::any_of(GetPay(), BattlePay::IsDoubled));
    winOrLose->Set(isWon);
    confetti->SetActive(isWon);
    SetVictoryText(0);
    if (!isWon) {
        const std::string score = GetScore(result);
        tLoseReason->text = GetReason(endResult) + (score.empty() ? "" : " · " + score);
    }
    SetUi();
    StartAutoExitTimer();
    RankUpload::Submit(result);
    Sound_Manager::Play_Sound(isWon ? "Win" : "Defeat");
}

void Popup_GameResult::ShowExample()
{
    SetUi(EndResult::Win);
}

std::vector<Reward> Popup_GameResult::GetPay() const
{
    // Worked out from `result` at each call and not kept, so a change to it reaches the next
    // caller.
    const OutGameData& loadout = GameManager::outData();
    return Reward::Combine(BattlePay::GetPay(result, {loadout._playCnt, loadout._maxNormalStageExp}));
}

void Popup_GameResult::SetUi()
{
    // This runs again after an ad, so the stored result also gets the raised count.
    UnsentResults::Store(result);
    const std::vector<Reward> rewards = GetPay();
    const auto amount = [&rewards](RewardType type) {
        const auto* reward = FindEntry(rewards, type, &Reward::t);
        // A type that wasn't earned counts as 0, and the label then reads "+0".
        return reward ? reward->c : 0;
    };
    tExp->text = Format(Lan::Get("Str_ExpReward"), Format("{0:N0}", amount(RewardType::Exp)));
    tCoin->text = Format("+{0:N0}", amount(RewardType::Gold));

    ShowRows(listRewards, rewards, [](UiRewardElement& cell, const Reward& reward) { cell.SetReward(reward); });
}

void Popup_GameResult::SetVictoryText(int leftSeconds)
{
    // The text is built from the start each time, so the countdown line replaces the last one
    // instead of piling up; 0 leaves it out.
    tVictory->text = Lan::Get("Str_Victory");
    if (const std::string score = GetScore(result); !score.empty())
        tVictory->text += "\n<size=70%>" + score + "</size>";
    if (leftSeconds > 0)
        tVictory->text += "\n<size=70%>" + Format(Lan::Get("Str_AutoExitCountdown"), leftSeconds) + "</size>";
}

// ---- Leaving

void Popup_GameResult::StartAutoExitTimer()
{
    // Stopping the old countdown first keeps two of them from running for the same popup.
    StopAutoExitTimer();
    if (result.clear && result.autoPack)
        autoExit = Run(AutoExitResultPopup());
}

Task<> Popup_GameResult::AutoExitResultPopup()
{
    for (int left = AutoExitSeconds; left > 0; --left) {
        SetVictoryText(left);
        // Real time keeps the countdown going at the same pace when the battle is sped up or
        // halted.
        co_await Delay(1, Clock::Real);
        if (PopUpManager::GetFrontPopup() != this) { // the player is being asked something
            SetVictoryText(0);
            co_return;
        }
    }
    // With `_noAds` and the doubling still open, it is claimed without a click. Waiting for it
    // puts the new count into `result` before the popup closes.
    if (GameManager::outData()._noAds && oDoubleAd->ActiveSelf())
        co_await Double();
    HideUI();
}

void Popup_GameResult::OnClick_Okay()
{
    // The order matters: the flag is set only when the first two tests fail, that is, when a
    // doubling without ads would be given away. The first click then asks, and a second one
    // closes.
    if (!GameManager::outData()._noAds || !oDoubleAd->ActiveSelf() || std::exchange(isDoubleAdWarningShown, true)) {
        HideUI();
        return;
    }
    Popup_Common::Ask(Lan::Get("Str_DoubleAd_Warning"), IfAlive(this, [this] { OnClick_Double(); }));
}

// ---- Doubling

void Popup_GameResult::OnClick_Double()
{
    if (!doubling.IsDone()) // an ad is running
        return;
    // Otherwise the countdown could close the popup while the ad is still running.
    StopAutoExitTimer();
    SetVictoryText(0);
    doubling = Run(Double());
}

// An ad that ends after the popup has closed changes nothing: the result may have been sent by then.
Task<> Popup_GameResult::Double()
{
    const bool isEarned = co_await GameManager::ShowRewardedAds(AdType::Revive); // one placement for both
    // The button is tested again after the wait, because the reward may have been doubled or
    // withdrawn meanwhile.
    if (!isEarned || !oDoubleAd->ActiveSelf())
        co_return;
    ++result.ads;
    SetUi();
    // Turning it off bars a second doubling and lets the okay button close without a warning.
    oDoubleAd->SetActive(false);
}
