/*
 * Runs the lobby from its first frame. Begin settles the saved battle results, migrates old saves
 * and then runs the steps that other code has added, while FollowDays waits beside it for a new
 * day. A settled result is deleted, and a paid one is followed by its rewards, its offers and
 * perhaps an automatic replay. A result that must be kept stops the queue, but not the rest of
 * Begin.
 */
#include "lobby/frame/lobby.h"

#include "core/account/account.h"
#include "core/config/remote_config.h"
#include "core/events/event_manager.h"
#include "core/events/lobby_events.h"
#include "core/platform/server_clock.h"
#include "core/popups/popup_common.h"
#include "core/popups/popup_manager.h"
#include "core/popups/toast_manager.h"
#include "core/shop/popup_acquired_item.h"
#include "core/shop/shop_helper.h"
#include "core/sound/sound_manager.h"
#include "engine/device/log.h"
#include "engine/lists.h"
#include "field/records/unsent_results.h"
#include "lobby/frame/page_manager.h"
#include "lobby/frame/unlocks.h"
#include "lobby/modes/battle_entry.h"
#include "lobby/tutorials/lobby_tuto_manager.h"
#include "rules/save/counter_types.h"
#include "rules/save/server_data.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"
#include "session/api/battle_actions.h"
#include "session/api/event_actions.h"
#include "session/api/growth_actions.h"
#include "session/api/guilds.h"
#include "session/api/leaderboards.h"
#include "session/api/weekly_rank.h"
#include "session/chat/chat_manager.h"

const AtStart lobby{[] { Types::Add<Lobby>(); }};

namespace {

constexpr int AutoReplayCountdownSeconds = 5;

// A static inside a function is built at its first use, so AtStart objects of other files can add
// steps whatever the order in which they are built. The multimap sorts by Entry, and steps of the
// same Entry keep the order in which they were added.
std::multimap<Lobby::Entry, std::function<Task<>()>>& EntrySteps()
{
    static std::multimap<Lobby::Entry, std::function<Task<>()>> steps;
    return steps;
}

// Whether the service will never take the result: keeping it would only hold up the next one.
bool IsDiscardable(std::string_view errorName)
{
    // Matches the bare error and those with the prefix for PlayMap. InvalidRequest with another
    // suffix doesn't count, and the result is kept.
    return errorName == Shared::OVErrors::InvalidRequest || errorName.starts_with("InvalidRequest:PlayMap.");
}

// Gives MapType{} for a map that the tables don't hold.
MapType TypeOf(const GameResult& result)
{
    const MapHelper::Data* map = MapHelper::FindData(result.mapID);
    return map ? map->Type : MapType{};
}

bool IsLoginCounted() // today
{
    return CostData::info().GetTimerCount(TimerType::LoginMission, ServerClock::Now()) > 0;
}

bool IsFirstWin(const GameResult& result)
{
    const MapData::Map* record = MapData::info().GetMap(result.mapID);
    return TypeOf(result) == MapType::Normal && result.clear && record && record->w == 1;
}

} // namespace

void Lobby::AddEntryStep(Entry place, std::function<Task<>()> step)
{
    EntrySteps().emplace(place, std::move(step));
}

void Lobby::OnCreated()
{
    Sound_Manager::Play_BGM("Lobby");
    LobbyEvents::Clear();
    EventManager::Add_Event(UEventType::ServerDataChanged, this, &Lobby::OnGoods);
    EventManager::Add_Event(UEventType::InventoryChanged, this, &Lobby::OnGoods);
    EventManager::Add_Event(UEventType::GuildChanged, this, &Lobby::OnGoods);
    EventManager::Add_Event(UEventType::GuildInfoUpdated, this, &Lobby::OnGoods);
}

void Lobby::OnGoods()
{
    CheckTickers.Raise(ServerClock::Now());
}

void Lobby::OnFirstFrame()
{
    // Two tasks side by side: FollowDays loops for as long as the lobby lives, so Begin must not
    // wait for it.
    Run(Begin(), Alive);
    Run(FollowDays(), Alive);
}

void Lobby::OnFrame()
{
    SceneParent::OnFrame();
    LobbyEvents::RaiseNext();
}

void Lobby::EscPopup()
{
    LobbyPage* page = PageManager::GetPage(PageManager::Current());
    // The page may use the key to step back within itself; only if it doesn't is the key passed
    // on.
    if (!page || !page->GoBack())
        SceneParent::EscPopup();
}

Task<> Lobby::Begin()
{
    if (!IsLoginCounted())
        API::LoginMission();
    bool isTaken = true;
    // Each settled result is deleted, so Oldest moves on to the next, and one that must be kept
    // ends the loop. With A, B and C saved and B failing, A is paid, B and C stay, and
    // KeepUnusedEntry is skipped.
    while (const std::optional<GameResult> result = isTaken ? UnsentResults::Oldest() : std::nullopt)
        isTaken = co_await SubmitSavedGameResult(*result);
    if (isTaken)
        API::KeepUnusedEntry();
    co_await MigrateSave();
    CheckTickers.Raise(ServerClock::Now());
    API::TrySubmitPendingWeeklyRankScore();
    if (!API::IsGuest()) // the records of a guest wait until he has linked an account
        API::UploadPendingRank();
    for (const auto& [place, step] : EntrySteps()) {
        // A step starts only when no popup is open, so that it doesn't show its own over those of
        // the step before.
        co_await PopUpManager::UntilIdle();
        co_await step();
    }
}

// A new day may begin a month, and with it events. The login makes the service look at the calendar: passes begin anew,
// and rewards that were left in the old ones are mailed.
Task<> Lobby::FollowDays()
{
    constexpr float kNextTry = 20;
    // The day moves on only after a full success. After a failure it is still the old one, so
    // isOver holds at once and the next round is another try.
    for (DateTime day = ServerClock::Now().Date();;) {
        const std::function<bool()> isOver = [day] { return ServerClock::Now().Date() != day; };
        co_await Until(isOver);
        const bool hasEvents = co_await RemoteConfig::Download();
        co_await API::LoginMission();
        if (!hasEvents || !IsLoginCounted()) { // the service's day may begin a little later
            co_await Delay(kNextTry, Clock::Real);
            continue;
        }
        day = ServerClock::Now().Date();
        DayBegan.Raise();
    }
}

// Returns true when the result is settled, either paid or discarded, and false when it stays saved
// for a later try.
Task<bool> Lobby::SubmitSavedGameResult(GameResult result)
{
    ApiCallBack paid;
    {
        const NetworkWait wait;
        paid = co_await API::PlayMap(result);
        // Sent again only once; if that fails too, it is handled below like any other failure.
        if (API::IsUpdateCountMismatch(paid.errorName)) // the refusal has brought the newest save
            paid = co_await API::PlayMap(result);
    }
    if (paid.success) {
        NotePostGameNews(paid, result); // before the result is deleted: the service tells this news only once
        // Must come before the popups: ShowPostGameResultPopups looks at what is still saved to
        // tell whether this was the last result.
        UnsentResults::Delete(result.battleId);
        ContributeGuildDungeonPoint(paid);
        co_await ShowPostGameResultPopups(std::move(paid), std::move(result));
        co_return true;
    }
    Log::Warning("PlayMap failed: {} / {}", paid.errorName, API::GetGameResultLog(result));
    API::TellFailure(paid);
    if (IsDiscardable(paid.errorName)) {
        UnsentResults::Delete(result.battleId);
        co_return true;
    }
    co_return false;
}

// Only tells of the points: the service has already credited them with the result.
void Lobby::ContributeGuildDungeonPoint(const ApiCallBack& paid)
{
    const auto* points = FindEntry(paid.listRewards, RewardType::GuildPoint, &Reward::t);
    if (!points)
        return;
    Toast("Str_GuildDungeonPointAdded", points->c);
    if (ChatManager* chat = ChatManager::Connected())
        chat->SendSystemMessage(Format(Lan::Get("Str_GuildDungeonSys"), Orvane::Account->Nickname, points->c));
}

void Lobby::NotePostGameNews(const ApiCallBack& paid, const GameResult& result)
{
    for (const int pack : paid.list)
        ShopHelper::AddHotDealAndShowPackagePopup(static_cast<ShopID>(pack), ServerClock::Now(), true,
                                                  static_cast<int>(TypeOf(result)));
    if (IsFirstWin(result))
        LobbyTutoManager::TeachMode(MapHelper::GetData(result.mapID).Stage);
}

Task<> Lobby::ShowPostGameResultPopups(ApiCallBack paid, GameResult result)
{
    // The result just paid is already deleted, so nothing is left exactly when it was the last.
    // Others aren't replayed, as a new battle would begin before the rest of the queue is sent.
    const bool isLast = !UnsentResults::Oldest();
    const bool replays = isLast && CanAutoReplay(result);
    if (paid.etc)
        co_await PopUpManager::UntilClosed(Popup_Common::Tell(Lan::Get("Str_BattleModeGone")));
    if (!paid.listRewards.empty())
        co_await PopUpManager::UntilClosed(ShopHelper::ShowRewardPopup(Reward::Combine(paid.listRewards), replays));
    // Taken now, because result is moved into AutoReplay at the end.
    const auto mode = static_cast<int>(TypeOf(result));
    for (const int pack : paid.list)
        co_await PopUpManager::UntilClosed(ShopHelper::ShowPackagePopup(static_cast<ShopID>(pack), mode));
    if (replays)
        co_await AutoReplay(std::move(result));
}

// Saves of earlier versions, once each.
Task<> Lobby::MigrateSave()
{
    if (!UnitData::info().v2) {
        co_await PopUpManager::UntilClosed(Popup_Common::Tell(Lan::Get("Str_ResetUnitLv")));
        const NetworkWait wait;
        co_await API::ResetAllUnitLv();
    }
    if (!ItemData::info().migrated_sortLv) {
        // Looked up before the request, which may change the items. A player without an item above
        // 1 gets no explanation afterwards.
        const bool hadLevels =
            std::ranges::any_of(ItemData::info().l_items2, [](const auto& item) { return item.l > 1; });
        const ApiCallBack moved = co_await Waiting(API::MigrateSortLv());
        if (!moved.success || !hadLevels)
            co_return;
        if (!moved.listRewards.empty())
            co_await PopUpManager::UntilClosed(ShopHelper::ShowRewardPopup(moved.listRewards));
        Popup_Info::Explain("Str_Migration_SortLv_Title",
                            {"Str_Migration_SortLv_Explain1", "Str_Migration_SortLv_Explain2",
                             "Str_Migration_SortLv_Explain3", "Str_Migration_SortLv_Explain4"});
    }
}

// ---- Automatic replay

bool Lobby::CanAutoReplay(const GameResult& result)
{
    const ModeRules& mode = ModeRules::Of(TypeOf(result));
    // The last test is against the value that TypeOf gives for an unknown map.
    const bool isAlone = !mode.isLesson && !mode.isDuel && !mode.isForTwo && mode.type != MapType{};
    return result.clear && result.autoPack && isAlone &&
           CostData::info().GetTimerCount(TimerType::AutoPack, ServerClock::Now()) > 0;
}

Task<> Lobby::AutoReplay(GameResult result)
{
    co_await PopUpManager::UntilIdle();
    if (Unlocks::IsOpen(PageType::Guild))
        API::RefreshGuildCache(); // before the battle, where nobody could read that he is a member no more
    const Ref<Popup_Common> shown = PopUpManager::ShowPopUp<Popup_Common>();
    const Completion<bool> answer;
    const Completion<> closed;
    shown->SetCallBack_Common([answer] { answer.Complete(true); })->AddCallBack([closed] { closed.Complete(); });
    const int showing = shown->Showing();
    // The dialog is asking while it exists, hasn't been closed and is still in the same showing.
    // The number is compared so that a later showing of the same object isn't taken for this
    // question.
    const auto isAsking = [shown, closed, showing] { return shown && !closed.IsDone() && shown->Showing() == showing; };
    // Counts 5, 4, 3, 2, 1, about a real second each, and stops early once the dialog is closed.
    for (int left = AutoReplayCountdownSeconds; left > 0 && isAsking(); --left) {
        shown->SetText(Lan::Get("Str_AutoReplayConfirm") + "\n" + Format(Lan::Get("Str_AutoExitCountdown"), left));
        // The deadline is fixed when the function is made, not at each check, so the wait does
        // come to an end.
        const std::function<bool()> isOver = [isAsking, next = Time::RealNow() + 1] {
            return !isAsking() || Time::RealNow() >= next;
        };
        co_await Until(isOver);
    }
    // Still asking here means that the countdown ran out, which counts as a yes. After an early
    // close, only a confirmation starts the battle; otherwise the player stays in the lobby.
    if (isAsking()) {
        shown->HideUI();
        StartAutoReplay(result);
    } else if (answer.IsDone())
        StartAutoReplay(result);
}

void Lobby::StartAutoReplay(const GameResult& result)
{
    // Tested anew, since the pack may have run out during the countdown. Without it or without
    // tickets, nothing is started and nothing is told.
    if (!CanAutoReplay(result) || !BattleEntry::HasTickets(result.mapID))
        return;
    const MapHelper::Data& map = MapHelper::GetData(result.mapID);
    const int played = CostData::info().GetTimerCount(TimerType::TimerType_Tarkov, ServerClock::Now());
    // A Day of 0 sets no limit. With a Day of 3, a count of 2 still lets the battle start, and a
    // count of 3 brings the toast.
    if (map.Day > 0 && played >= map.Day)
        Toast("Str_NoDay");
    else
        BattleEntry::Start(result.mapID, result.level);
}
