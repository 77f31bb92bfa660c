#include "hud/popup_game_result.h"

#include "battle/game/game_manager.h"
#include "battle/game/rank_upload.h"
#include "battle/maps/map_manager.h"
#include "battle/waves/wave_manager.h"
#include "core/popups/popup_common.h"
#include "core/popups/popup_manager.h"
#include "core/popups/toast_manager.h"
#include "core/sound/sound_manager.h"
#include "core/widgets/show_rows.h"
#include "engine/input/first_look.h"
#include "engine/lists.h"
#include "field/records/unsent_results.h"
#include "hud/ui_in_game_dps_setting.h"
#include "modes/kelmir/kelmir_complexity.h"
#include "rules/main_ui_helper.h"
#include "rules/maps/battle_pay.h"
#include "rules/maps/rank_record.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"
#include "session/match/match_making.h"

#include <algorithm>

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
    case EndResult::DefeatByOtherPlayerExit: // or the service has ended, and with it the session
        return MatchMaking::GetRunner()->IsRunning() ? "Str_DefeatByOtherPlayerExit" : "Str_DefeatByDisconnection";
    default:
        return "Str_Death";
    }
}

std::string GetReason(EndResult defeat)
{
    if (GameManager::mode().record != ModeRules::Record::Seconds || defeat != EndResult::Defeat)
        return Lan::Get(ReasonKey(defeat));
    const int64_t seconds = MapManager::GetMapRecord(defeat); // always a defeat: what counts is how long it took
    return Format(Lan::Get("Str_DefenseEnd"), seconds / 60, seconds % 60);
}

// How far the player has come, beside his best.
struct Reach
{
    std::string now, best; // empty: the mode has nothing to tell
    float part = 0;        // of the way to the last boss; 0 where there is none
};

std::string ToText(int64_t record)
{
    switch (GameManager::mode().record) {
    case ModeRules::Record::RoomAndSeconds: {
        const auto [room, seconds] = RankRecord::Infinity_FromRecord(record);
        return Format(Lan::Get("Str_Rank_Infinity_Record"), room, seconds);
    }
    case ModeRules::Record::Seconds:
        return MainUiHelper::GetTimeString(static_cast<double>(record));
    default:
        return MainUiHelper::FormatNumberWithCommas(record);
    }
}

// Guests are on no leaderboard, so their best comes from the save, which keeps it only as a float.
int64_t GetBest(const GameResult& result)
{
    const OutGameData& loadout = GameManager::outData();
    const int64_t best = std::max(result.record, loadout._record);
    const MapData::Map* before = MapData::info().GetMap(loadout.mapId, loadout.level);
    return before && before->r > static_cast<float>(best) ? static_cast<int64_t>(before->r) : best;
}

// Where rooms lead to the boss, the rooms are counted, since each begins with wave 1 again.
Reach GetReachOfStage(int furthestWave)
{
    const OutGameData& loadout = GameManager::outData();
    const MapData::Map* before = MapData::info().GetMap(loadout.mapId, loadout.level); // without this battle
    const KelmirWorldData& run = Kelmir_Complexity::kelmir;
    const auto rooms = static_cast<int>(run.data->size());
    const int last = std::max(rooms > 0 ? rooms : WaveManager::finalWave, 1);
    const int now = std::clamp(rooms > 0 ? run.roomCount : furthestWave, 1, last);
    const int best = !before ? now : std::clamp(rooms > 0 ? before->rc + 1 : before->wv, now, last);
    return {.now = Format(Lan::Get(rooms > 0 ? "Str_RoomOf" : "Str_WaveOf"), now, last),
            .best = std::to_string(best),
            .part = (static_cast<float>(now) - 0.5f) / static_cast<float>(last)};
}

Reach GetReach(const GameResult& result)
{
    using enum ModeRules::Record;
    const ModeRules::Record kind = GameManager::mode().record;
    if (kind == Stage && !result.clear)
        return GetReachOfStage(result.wave);
    if (kind == Stage || kind == None)
        return {};
    const std::string now = ToText(result.record);
    return {.now = kind == RoomAndSeconds ? now : Format(Lan::Get("Str_ResultRecord"), now),
            .best = ToText(GetBest(result))};
}

} // namespace

void Popup_GameResult::Describe(TypeBuilder<Popup_GameResult>& type)
{
    FIELDS(type, winOrLose, tVictory, tLoseReason, reach, tReach, tBest, line, way, earned, exp, tExp, gold, tCoin,
           rewards, listRewards, uiInGameDpsSetting, next, tNext, growth, oDoubleAd, confetti);
    OPERATIONS(type, OnClick_Double, OnClick_Okay);
}

void Popup_GameResult::OnShown()
{
    ToastManager::Hide(); // it would cover the banner
    uiInGameDpsSetting->SetUi();
    oDoubleAd->SetActive(true);
    isDoubleAdWarningShown = false;
    SetUi(GameManager::Indata().end);
}

void Popup_GameResult::SetUi(EndResult endResult)
{
    const bool isWon = endResult == EndResult::Win;
    result = GameManager::GetResult(endResult);
    oDoubleAd->SetActive(std::ranges::any_of(GetPay(), BattlePay::IsDoubled));
    winOrLose->Set(isWon);
    confetti->SetActive(isWon);
    SetVictoryText(0);
    if (!isWon)
        tLoseReason->text = GetReason(endResult);
    ShowReach();
    ShowNext();
    SetUi();
    StartAutoExitTimer();
    RankUpload::Submit(result);
    Sound_Manager::Play_Sound(isWon ? "Win" : "Defeat");
}

std::vector<Reward> Popup_GameResult::GetPay() const
{
    const OutGameData& loadout = GameManager::outData();
    return Reward::Combine(BattlePay::GetPay(result, {loadout._playCnt, loadout._maxNormalStageExp}));
}

void Popup_GameResult::ShowReach()
{
    const Reach reached = GetReach(result);
    reach->SetActive(!reached.now.empty());
    tReach->text = reached.now;
    tBest->text = Lan::Get("Str_BestRecord") + " " + reached.best;
    line->SetActive(reached.part > 0);
    way->amount = reached.part;
}

// Tells what helps after a defeat; nothing does against a broken line. The pages that it names aren't open yet during
// the first tutorials, and matches leave out most of what they offer.
void Popup_GameResult::ShowNext()
{
    const bool isLesson = GameManager::mode().isLesson, isForTwo = GameManager::mode().isForTwo;
    next->SetActive(!result.clear && GameManager::Indata().end != EndResult::DefeatByOtherPlayerExit);
    tNext->text = Lan::Get(isLesson ? "Str_Defeat_Lesson" : "Str_Defeat_Next");
    growth->SetActive(!isLesson && !isForTwo && GameManager::outData()._playCnt > 0);
}

void Popup_GameResult::SetUi()
{
    FirstLook::LookOnly(*object);
    UnsentResults::Store(result);
    std::vector<Reward> goods = GetPay();
    const auto take = [&goods](RewardType type) { // what is shown large isn't listed once more
        const auto* reward = FindEntry(goods, type, &Reward::t);
        const int64_t amount = reward ? reward->c : 0;
        std::erase_if(goods, [type](const Reward& other) { return other.t == type; });
        return amount;
    };
    const int64_t newExp = take(RewardType::Exp), newGold = take(RewardType::Gold);
    earned->SetActive(newExp > 0 || newGold > 0);
    exp->SetActive(newExp > 0);
    gold->SetActive(newGold > 0);
    tExp->text = Format(Lan::Get("Str_ExpReward"), Format("{0:N0}", newExp));
    tCoin->text = Format("+{0:N0}", newGold);

    constexpr size_t kInLine = 5, kLines = 2; // more scroll
    constexpr float kLine = 204;
    rewards->object->SetActive(!goods.empty());
    rewards->SetHeight(kLine * static_cast<float>(std::min((goods.size() + kInLine - 1) / kInLine, kLines)));
    ShowRows(listRewards, goods, [](UiRewardElement& cell, const Reward& reward) { cell.SetReward(reward); });
}

void Popup_GameResult::SetVictoryText(int leftSeconds)
{
    tVictory->text = Lan::Get("Str_Victory");
    if (leftSeconds > 0)
        tVictory->text += "\n<size=70%>" + Format(Lan::Get("Str_AutoExitCountdown"), leftSeconds) + "</size>";
}

// ---- Leaving

void Popup_GameResult::StartAutoExitTimer()
{
    StopAutoExitTimer();
    if (result.clear && result.autoPack)
        autoExit = Run(AutoExitResultPopup());
}

Task<> Popup_GameResult::AutoExitResultPopup()
{
    for (int left = AutoExitSeconds; left > 0; --left) {
        SetVictoryText(left);
        co_await Delay(1, Clock::Real);
        if (PopUpManager::GetFrontPopup() != this) { // the player is being asked something
            SetVictoryText(0);
            co_return;
        }
    }
    if (GameManager::outData()._noAds && oDoubleAd->ActiveSelf())
        co_await Double();
    HideUI();
}

void Popup_GameResult::OnClick_Okay()
{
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
    StopAutoExitTimer();
    SetVictoryText(0);
    doubling = Run(Double());
}

// An ad that ends after the popup has closed changes nothing: the result may have been sent by then.
Task<> Popup_GameResult::Double()
{
    const bool isEarned = co_await GameManager::ShowRewardedAds(AdType::Revive); // doubling uses its placement, too
    if (!isEarned || !oDoubleAd->ActiveSelf())
        co_return;
    ++result.ads;
    SetUi();
    oDoubleAd->SetActive(false);
}
