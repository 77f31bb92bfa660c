/*
 * Decides whether a finished battle's record goes to the leaderboard of its map, and sends it.
 * Submit builds the entry, drops what has no board, is invalid or beats nothing, and hands the
 * rest to UpdateRank. That coroutine awaits the board function, which SetBoard can replace, and
 * acts on the status it returns. Entries that can't go up now are put into PendingRanks.
 */
#include "battle/session/rank_upload.h"

#include "battle/session/game_manager.h"
#include "core/account/account.h"
#include "core/games/play_games_manager.h"
#include "core/local/pending_ranks.h"
#include "core/platform/server_clock.h"
#include "core/popups/popup_common.h"
#include "core/popups/popup_manager.h"
#include "engine/device/application.h"
#include "engine/device/log.h"
#include "rules/main_ui_helper.h"
#include "rules/maps/map_helper.h"
#include "rules/text/lan.h"
#include "session/api/leaderboards.h"

namespace {

constexpr int kTaken = 204, kCounting = 428;

RankUpload::Board toBoard = API::UpdateRank;

RankData Describe(const GameResult& result)
{
    const OutGameData& loadout = GameManager::outData();
    RankData data;
    data.t = loadout.mapType();
    data.s = loadout.mapStage();
    data.h = loadout._hero.t;
    data.h_l = loadout._hero.l;
    data.sk = loadout.skinID;
    data.l = loadout._accountLv;
    data.w = result.wave;
    data.r = result.record;
    data.n = loadout._nick;
    data.n_2 = loadout.otherPlayerNickname;
    data.la = loadout._lan;
    for (const KelmirData::Kelmir& part : loadout.l_kelmir)
        data.l_h.push_back(part.t);
    data.v = Application::kVersion;
    data.uid = Orvane::UserId();
    return data;
}

} // namespace

void RankUpload::SetBoard(Board board)
{
    toBoard = std::move(board);
}

void RankUpload::Submit(const GameResult& result)
{
    const OutGameData& loadout = GameManager::outData();
    const RankType board = MapHelper::GetRankType(loadout.mapId);
    if (board == RankType::None || !Orvane::Account) // a battle without a service
        return;
    if (board == RankType::GuildDungeon) // where guilds stand, by the points that the service has counted
        return;
    RankData data = Describe(result);
    if (!API::IsValidRankData(board, data)) {
        Log::Warning("UpdateRank skipped invalid result: {} record={} map={}", static_cast<int>(board), data.r,
                     EnumName(data.t));
        return;
    }
    // What the loadout knows of the board ended with its week.
    const bool isOver = MainUiHelper::GetSundayNight(loadout._time) < ServerClock::Now();
    // Once that week is over, both marks count as 0. With a best of 500, a record of 300 stops at
    // the next check during the week, but passes it afterwards.
    const int64_t best = isOver ? 0 : loadout._record, tenth = isOver ? 0 : loadout._top10MinScore;
    if (data.r <= best)
        return;
    if (board == RankType::Stage_Normal_1 && result.clear)
        PlayGamesManager::SubmitStageClearScore(data.s);

    const bool isGuest = Account::SavedAccountType() == Account::AccountType::Guest;
    // A guest's record above the tenth place's score is stored instead of sent, and the warning
    // appears only if Store returns true. The entry has been moved away by then, so this branch
    // must return.
    if (isGuest && data.r > tenth && board != RankType::Stage_Normal_1) {
        if (PendingRanks::Store({board, loadout.tier, std::move(data)}))
            Popup_Common::Tell(Lan::Get("Str_RankGuestWarning"));
        return;
    }
    UpdateRank(board, loadout.tier, std::move(data));
}

Task<> RankUpload::UpdateRank(RankType board, RankTier tier, RankData data, std::function<void()> onSuccess)
{
    // The parameters are taken by value, so they live in the coroutine and can still be used after
    // this wait.
    const int status = co_await toBoard(board, tier, data);
    if (status == kTaken) {
        if (onSuccess)
            onSuccess();
        co_return;
    }
    // Stored before any dialog opens, so the entry is kept even if the player cancels or no popup
    // can be shown.
    PendingRanks::Store({board, tier, data}); // the lobby sends it after the battle was paid
    if (status == kCounting) {
        Popup_Common::Tell(Lan::Get("Str_RankOvering"));
        co_return;
    }
    const std::string text = Lan::Get("Str_RankError") + "\n" + std::to_string(status);
    if (status < 0) { // trying again is in vain
        Popup_Common::Tell(text);
        co_return;
    }
    // The callback copies everything it needs, because this coroutine has ended by the time a
    // button is pressed. A retry is a whole new upload with the same onSuccess.
    if (auto* dialog = PopUpManager::ShowPopUp<Popup_Common>())
        dialog->SetText(text)->SetButtonText(Lan::Get("Str_Retry"), Lan::Get("Str_Cancel"))->SetCallBack_Common([=] {
            UpdateRank(board, tier, data, onSuccess);
        });
}
