#include "battle/game/rank_upload.h"

#include "battle/game/game_manager.h"
#include "core/account/account.h"
#include "core/games/play_games_manager.h"
#include "core/local/pending_ranks.h"
#include "core/platform/server_clock.h"
#include "core/popups/popup_common.h"
#include "core/popups/popup_manager.h"
#include "engine/call.h"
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

// Boards end each week. After that, what the loadout knows of this one is out of date.
bool IsBoardOver()
{
    return MainUiHelper::GetSundayNight(GameManager::outData()._time) < ServerClock::Now();
}

// None unless it belongs on a board and betters what the player has there.
std::optional<RankDataSave> FindRecord(const GameResult& result)
{
    const OutGameData& loadout = GameManager::outData();
    const RankType board = MapHelper::GetRankType(loadout.mapId);
    if (board == RankType::None || !Orvane::Account) // a battle without a service
        return {};
    if (board == RankType::GuildDungeon) // it ranks guilds, by points that the service counts
        return {};
    if (result.record <= (IsBoardOver() ? 0 : loadout._record))
        return {};
    RankDataSave record{board, loadout.tier, Describe(result)};
    if (API::IsValidRankData(board, record.data))
        return record;
    Log::Warning("UpdateRank skipped invalid result: {} record={} map={}", static_cast<int>(board), result.record,
                 EnumName(record.data.t));
    return {};
}

} // namespace

void RankUpload::SetBoard(Board board)
{
    toBoard = std::move(board);
}

void RankUpload::Keep(const GameResult& result)
{
    const auto record = FindRecord(result);
    if (record && record->t != RankType::Stage_Normal_1) // there the record falls with each second
        PendingRanks::Store(*record);
}

void RankUpload::Submit(const GameResult& result)
{
    const OutGameData& loadout = GameManager::outData();
    const bool isStage = MapHelper::GetRankType(loadout.mapId) == RankType::Stage_Normal_1;
    if (isStage && result.clear && Orvane::Account) // no record when he has come as far before, and quicker
        PlayGamesManager::SubmitStageClearScore(loadout.mapStage());
    const auto record = FindRecord(result);
    if (!record)
        return;
    const RankType board = record->t;
    const RankData& data = record->data;
    const bool isGuest = Account::SavedAccountType() == Account::AccountType::Guest;
    const int64_t tenth = IsBoardOver() ? 0 : loadout._top10MinScore;
    if (isGuest && data.r > tenth && board != RankType::Stage_Normal_1) {
        if (PendingRanks::Store(*record))
            Popup_Common::Tell(Lan::Get("Str_RankGuestWarning"));
        return;
    }
    UpdateRank(board, record->tier, data);
}

Task<> RankUpload::UpdateRank(RankType board, RankTier tier, RankData data, std::function<void()> onSuccess)
{
    // Stored until the board has it, so that the lobby can send it again: the line may be lost, or the game closed.
    const bool isBest = PendingRanks::Store({board, tier, data});
    const int status = co_await toBoard(board, tier, data);
    if (status == kTaken) {
        if (isBest)
            PendingRanks::Delete(data.uid, board);
        Call(onSuccess);
        co_return;
    }
    if (status == kCounting) {
        Popup_Common::Tell(Lan::Get("Str_RankOvering"));
        co_return;
    }
    const std::string text = Lan::Get("Str_RankError") + "\n" + std::to_string(status);
    if (status < 0) { // trying again is in vain
        Popup_Common::Tell(text);
        co_return;
    }
    if (auto* dialog = PopUpManager::ShowPopUp<Popup_Common>())
        dialog->SetText(text)->SetButtonText(Lan::Get("Str_Retry"), Lan::Get("Str_Cancel"))->SetCallBack_Common([=] {
            UpdateRank(board, tier, data, onSuccess);
        });
}
