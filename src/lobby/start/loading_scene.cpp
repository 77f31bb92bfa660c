/*
 * Brings the player from a chosen map into its battle. Begin returns to the lobby if an unsent
 * result is waiting; otherwise Prepare builds the loadout and hands it to GameManager, and Enter
 * asks the service for the start and changes the scene. Enter repeats a refused start for as long
 * as the player wants to try again and the refusal allows it. The map comes from static fields, so
 * SetMapId has to be called before the scene begins.
 */
#include "lobby/start/loading_scene.h"

#include "battle/game/game_manager.h"
#include "core/account/account.h"
#include "core/analytics/error_report.h"
#include "core/config/remote_config.h"
#include "core/platform/server_clock.h"
#include "core/popups/popup_common.h"
#include "core/popups/popup_manager.h"
#include "core/scenes/scene_manager.h"
#include "core/shop/shop_helper.h"
#include "engine/device/application.h"
#include "engine/device/log.h"
#include "engine/text/strings.h"
#include "engine/time/async.h"
#include "field/records/unsent_results.h"
#include "lobby/frame/unlocks.h"
#include "lobby/start/loadout.h"
#include "rules/maps/map_helper.h"
#include "rules/save/counter_types.h"
#include "rules/save/server_data.h"
#include "rules/text/lan.h"
#include "session/api/battle_actions.h"
#include "session/api/guilds.h"
#include "session/api/leaderboards.h"
#include "session/guild/guild_cache.h"

#include <algorithm>

const AtStart loadingScene{[] { Types::Add<LoadingScene>(); }};

namespace {

constexpr int kRevivesADay = 3;
// Marks a refusal that concerns the preset. ShowStartError searches for it, and
// FormatGameStartError cuts it off together with all that stands before it.
constexpr std::string_view kPresetError = "GameStart.UserEquipped.";

void ToLobby()
{
    SceneManager::ChangeScene_Sync(eSceneType::Lobby);
}

// True to try again, false to leave: the scene has nothing else to offer.
Task<bool> AskAgain(Popup_Common* dialog)
{
    // There is no dialog when ShowStartError has nothing to ask, as after a change of the charts.
    // That counts as leaving.
    if (!dialog)
        co_return false;
    co_return co_await dialog->SetBtn(true, true)->MustAnswer()->Answer();
}

} // namespace

void LoadingScene::SetMapId(int mapId, int mapLevel)
{
    _mapId = mapId;
    _mapLevel = mapLevel;
}

Task<> LoadingScene::Begin()
{
    if (UnsentResults::Oldest()) { // the lobby must send it first: the service would count it for this battle
        ToLobby();
        co_return;
    }
    const std::string fault = co_await Prepare();
    if (fault.empty()) {
        co_await Enter();
        co_return;
    }
    // The log gets the real cause, the player only the general message, whose single button leads
    // to the lobby.
    ErrorLog::Send("LoadingScene", fault);
    ShopHelper::NetworkError(ToLobby, {}, {}, "LoadingScene")->SetBtn(true, false)->MustAnswer();
}

// Exceptions are turned into their text, so the callers needn't catch anything. GameManager gets
// the loadout in the last step: if an earlier one fails, it keeps what it had.
Task<std::string> LoadingScene::Prepare()
{
    std::string fault;
    try {
        // Setting reads the guild's level and statues from this cache, and with an empty one they
        // would be missing in the battle. A player known to be outside a guild needs no request.
        if (Unlocks::IsOpen(PageType::Guild) && !GuildCache::Get() && !GuildCache::IsOutside())
            co_await API::RefreshGuildCache(); // the lobby hasn't heard of it yet
        OutGameData data = MakeLoadout(_mapId, _mapLevel);
        co_await ReadBoard(&data);
        Setting(data, ServerClock::Now());
        GameManager::SetOutData(std::move(data));
    } catch (const std::exception& failure) {
        fault = failure.what();
    }
    co_return fault;
}

Task<> LoadingScene::Enter()
{
    for (;;) {
        const int64_t known = ServerData::Current().updateCount;
        const ApiCallBack start = co_await GameStart(_mapId);
        if (start.success) {
            // The start itself raises the count by one, so 41 becomes 42. With 43 or more,
            // something else has saved as well, and the loadout is made again from the newest
            // save. The count is taken before GameStart, so a save that arrives during its first,
            // refused attempt is noticed too.
            if (ServerData::Current().updateCount > known + 1) // changed on another device: the loadout is old
                co_await Prepare();
            SceneManager::ChangeScene_Sync(eSceneType::InGame);
            co_return;
        }
        // Asking again would only bring the same refusal, so this one skips the question and leads
        // back to the lobby.
        if (start.errorName == Shared::OVErrors::NotEnoughItem) {
            ToLobby();
            ShopHelper::NoCost({.t = RewardType::Ticket});
            co_return;
        }
        const bool triesAgain = co_await AskAgain(ShowStartError(start.errorName));
        if (!triesAgain) {
            ToLobby();
            co_return;
        }
    }
}

// Success, errors other than a count mismatch, and a mismatch that brought no newer save are
// passed on as they are. With a newer save, the start is either found in it or asked for once
// more. The second answer is final here, so this can't loop.
Task<ApiCallBack> LoadingScene::GameStart(int mapId)
{
    const int64_t known = ServerData::Current().updateCount;
    ApiCallBack start = co_await API::GameStart(mapId);
    const bool isRefreshed = ServerData::Current().updateCount != known;
    if (start.success || !API::IsUpdateCountMismatch(start.errorName) || !isRefreshed)
        co_return start;
    // The refusal has brought the newest save. It may show that this very start was accepted, and only its answer got
    // lost.
    const ServerData& save = ServerData::Current();
    // No recorded start, or one for another map, means that this start wasn't accepted. If it is
    // recorded, asking again would request a second one, so the refusal is turned into a success
    // instead.
    if (save.GameStartTicks == 0 || save.GameStartMapId != mapId)
        co_return co_await API::GameStart(mapId);
    start.success = true;
    co_return start;
}

Popup_Common* LoadingScene::ShowStartError(const std::string& errorName)
{
    if (errorName == Shared::OVErrors::ChartsChanged) // the game returns to the lobby, which tells him
        return nullptr;
    // Without the preset's mark the general network dialog is used. An empty name becomes
    // "Unknown", so that the text after "GameStart" isn't blank.
    if (errorName.find(kPresetError) == std::string::npos)
        return ShopHelper::NetworkError({}, {}, {}, "GameStart " + (errorName.empty() ? "Unknown" : errorName));
    return PopUpManager::ShowPopUp<Popup_Common>()->SetText(GetGameStartErrorMessage(errorName) + "\n(" +
                                                            FormatGameStartError(errorName) + ")");
}

void LoadingScene::Setting(OutGameData& data, DateTime serverTime)
{
    CostData& cost = CostData::info();
    data._nick = Orvane::Account->Nickname;
    data._accountLv = HeroData::info().GetAccountLv();
    data._playCnt = QuestData::info().p;
    data._stage_winMinusLose = MapData::info().m;
    data._time = serverTime;
    data._noAds = cost.IsNoAds();
    data._speed = cost.IsPackage(ShopID::AddSpeed);
    data._autoPack = cost.GetTimerCount(TimerType::AutoPack, serverTime) > 0;
    data._lan = ServerData::Current().lan;
    data._maxNormalStageExp = MapHelper::GetMaxClearedNormalStageExp();
    data._eventRoom = RemoteConfig::EventRoom2() || Application::isTest; // testers see them first
    data._isApology = Unlocks::IsApologyOpen(serverTime);
    // Without a guild in the cache, the level and the statues keep the values that the loadout
    // came with.
    if (const GuildInfo* guild = GuildCache::Get()) {
        GuildCache::CheckLevelUp();
        data.guildLevel = guild->level;
        if (guild->statueData)
            data.SetGuildStatues(*guild->statueData, data.mapType());
    }
    data.guildDailyChecked = cost.GetTimerCount(TimerType::GuildDailyCheck, serverTime) > 0;
    // Counts down from 3: after 1 revive today 2 are left, and a count of 4 gives 0 instead of -1.
    data._reviveLeft = std::max(kRevivesADay - cost.GetTimerCount(TimerType::Revive, serverTime), 0);
    // Stays last, so that it sees the values set above.
    data.Check();
}

std::string LoadingScene::GetGameStartErrorMessage(std::string_view errorName)
{
    constexpr std::pair<std::string_view, const char*> kMessages[] = {
        {".duplicate:", "Str_GameStartEquippedDuplicate"},
        {".unowned:", "Str_GameStartEquippedUnowned"},
        {".skin.", "Str_GameStartEquippedSkin"},
        {".hero:", "Str_GameStartEquippedPreset"},
        {".activePresetMissing", "Str_GameStartEquippedPreset"},
        {".preset.", "Str_GameStartEquippedPreset"}};
    // The first part that is found decides, so the order of the table matters: a name with both
    // ".preset." and ".duplicate:" is reported as a duplicate. The whole name is searched, and the
    // last dot of kPresetError can serve as the first one of ".preset.".
    for (const auto& [part, text] : kMessages)
        if (errorName.find(part) != std::string_view::npos)
            return Lan::Get(text);
    return Lan::Get("Str_GameStartEquippedInvalid");
}

// Shortens the name to the place and the id. "GameStart.UserEquipped.preset.hero.unowned:12" loses
// its beginning, is split at the colon, drops ".unowned" and ends as "preset.hero 12". Without an
// id only the place is returned.
std::string LoadingScene::FormatGameStartError(std::string_view errorName)
{
    if (const size_t start = errorName.find(kPresetError); start != std::string_view::npos)
        errorName.remove_prefix(start + kPresetError.size());
    const std::vector<std::string_view> pieces = Split(errorName, ':');
    const std::string head = ReplaceAll(ReplaceAll(pieces[0], ".unowned", ""), ".duplicate", "");
    return pieces.size() < 2 || pieces[1].empty() ? head : head + " " + std::string(pieces[1]);
}
