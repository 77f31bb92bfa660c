/*
 * Leads a player into a session for two, by opening a room through Popup_MultiRoom or by joining
 * one whose code he typed. Joining is a chain of waits in Meet: enter the lobby, receive the list
 * of sessions, find the room in it, start, then wait for the scene to change. Event handlers feed
 * the chain by completing listed and ended, which Meet resets before the step that may complete
 * them. Whatever Meet returns is a failure, and JoinRobby tells it. The derived popups supply the
 * room type, the mode and further conditions through virtual methods.
 */
#include "lobby/match/room_entry.h"

#include "core/events/event_manager.h"
#include "core/platform/server_clock.h"
#include "core/popups/popup_common.h"
#include "core/popups/popup_manager.h"
#include "core/popups/popup_state.h"
#include "core/popups/toast_manager.h"
#include "core/scenes/scene_manager.h"
#include "engine/lists.h"
#include "engine/text/strings.h"
#include "field/records/unsent_results.h"
#include "lobby/match/match_waiting.h"
#include "lobby/modes/battle_entry.h"
#include "rules/guild/guild_rules.h"
#include "rules/save/counter_types.h"
#include "rules/save/server_data.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"
#include "session/api/battle_actions.h"
#include "session/guild/guild_cache.h"
#include "session/match/match_making.h"

const AtStart roomEntries{[] { Types::Add<Popup_DungeonMulti, Popup_GuildDungeon>(); }};

namespace {

constexpr float kLongestMeeting = 20; // seconds; the service takes 15 to notice that somebody is gone

int PlaysLeft()
{
    // A battle already paid for gives one play back. With a limit of 3, for instance, 3 played and
    // one paid leaves 1, while 0 played and one paid gives 4, which the clamp cuts to 3.
    const int played = CostData::info().GetTimerCount(TimerType::GuildDungeon, ServerClock::Now());
    const bool isPaid = API::HasPaid(MapHelper::GetMapID(MapType::GuildDungeon));
    return std::clamp(GuildRules::MAX_PLAY_COUNT - played + isPaid, 0, GuildRules::MAX_PLAY_COUNT);
}

bool Has(const SessionInfo& room, const char* property, const std::string& value)
{
    // A room that lacks the property doesn't match, whatever the value.
    const auto* found = FindValue(room.Properties, property);
    return found && *found == value;
}

} // namespace

void RoomEntry::Describe(TypeBuilder<RoomEntry>& type)
{
    FIELDS(type, _inputField);
    OPERATIONS(type, OnClick_CreateRoom, OnClick_Join, OnClick_Info);
}

void RoomEntry::OnCreated()
{
    _inputField->AddFilter([](const std::string&, size_t, char32_t character) { return PlainDigit(character); });
    _inputField->Submitted.Add(this, [this](const std::string&) { OnClick_Join(); });
}

void RoomEntry::OnShown()
{
    _inputField->SetSilently(""); // the code of the last room leads nowhere
}

void RoomEntry::OnEnabled()
{
    // Without the base call no shutdown or leaving partner would complete ended, and Meet would
    // learn of them only by its timeout.
    MatchPopup::OnEnabled();
    EventManager::Listen(UEventType::OnSessionListUpdated, this, &RoomEntry::OnSessionListUpdated);
}

void RoomEntry::OnSessionListUpdated(const std::vector<SessionInfo>& open)
{
    listed.Complete(open);
}

// Runs before any session is started, for a new room, a typed code and random matching alike. It
// may already have changed the scene when it returns false, so callers just return.
bool RoomEntry::CheckCost() const
{
    if (UnsentResults::Oldest()) { // the lobby must send it first: the service would count it for the new battle
        SceneManager::ChangeScene_Sync(eSceneType::Lobby);
        return false;
    }
    return BattleEntry::HasTickets(MapHelper::GetMapID(Mode()));
}

bool RoomEntry::IsOpenTo(const SessionInfo& room) const
{
    // The code of a guild room typed into Popup_DungeonMulti thus counts as no room at all.
    return Has(room, "roomType", RoomType());
}

void RoomEntry::OnClick_CreateRoom()
{
    if (!CheckCost())
        return;
    PopUpManager::ShowPopUp<Popup_MultiRoom>()->CreateRoom(RoomType());
}

void RoomEntry::OnClick_Join()
{
    const MatchMakingHelper::RoomCode code = MatchMakingHelper::ParseRoomCode(_inputField->Text());
    // The code is tested first because CheckCost can take the player to another scene.
    if (code.codeBody.empty())
        Toast("Warning_EnterCode");
    else if (CheckCost())
        Run(JoinRobby(code));
}

// When all goes well, the scene changes and this popup closes, which ends the task.
Task<> RoomEntry::JoinRobby(MatchMakingHelper::RoomCode code)
{
    // Stands when Meet throws, which it does if the list or the change of scene takes longer than
    // kLongestMeeting.
    auto reason = ShutdownReason::OperationTimeout;
    try {
        reason = co_await Meet(code);
    } catch (const TaskTimedOut&) {
    }
    // Ends what Meet has reached before the message appears, so that a late start can't pull the
    // player away from it.
    MatchMaking::instance().ShutDown();
    if (reason == ShutdownReason::GameNotFound)
        ShowNoRoom();
    else
        MatchMakingHelper::ShowFailPopup(reason);
}

Task<ShutdownReason> RoomEntry::Meet(MatchMakingHelper::RoomCode code)
{
    const NetworkWait wait;
    // Reset before the lobby is joined, since the list may arrive during that wait. Reset later,
    // it could lose the new list; not reset, it could hand over the one from the last try.
    listed = {};
    const StartGameResult lobby = co_await MatchMaking::instance().JoinLobby(code.region);
    if (!lobby.Ok())
        co_return lobby.shutdownReason;
    const std::vector<SessionInfo> rooms = co_await WithTimeout(listed, kLongestMeeting);
    const auto isIt = [&](const SessionInfo& room) { return IsOpenTo(room) && Has(room, "code", code.codeBody); };
    if (std::ranges::none_of(rooms, isIt))
        co_return ShutdownReason::GameNotFound;

    FusionManager::roomType = RoomType();
    // Likewise reset before the start, so that an end during the start is kept and one from an
    // earlier try doesn't finish the wait below at once.
    ended = {};
    const StartGameResult start = co_await MatchMaking::instance().StartGame(
        GameMode::Shared, MatchRules::kPlayers, code.codeBody, RoomType(), code.region, false);
    if (!start.Ok())
        co_return start.shutdownReason;
    // Nothing completes this on success: the popup closes with the change of scene. A fault or a
    // leaving partner completes it with a reason.
    co_return co_await WithTimeout(ended, kLongestMeeting);
}

// ---- Popup_DungeonMulti

void Popup_DungeonMulti::Describe(TypeBuilder<Popup_DungeonMulti>& type)
{
    type.Base<RoomEntry>();
    OPERATIONS(type, OnClick_RandomMatching);
}

void Popup_DungeonMulti::OnClick_RandomMatching()
{
    if (CheckCost())
        PopUpManager::ShowPopUp(PopUpState::Popup_AutoMatching);
}

void Popup_DungeonMulti::OnClick_Info()
{
    Popup_Info::Explain("Str_MatchInfo", {"Str_MatchInfo_1", "Str_MatchInfo_2", "Str_MatchInfo_3"});
}

// ---- Popup_GuildDungeon

void Popup_GuildDungeon::Describe(TypeBuilder<Popup_GuildDungeon>& type)
{
    type.Base<RoomEntry>();
    FIELDS(type, tPlayCount, tLock, oLock);
}

void Popup_GuildDungeon::OnShown()
{
    RoomEntry::OnShown();
    BattleEntry::ShowLock(Mode(), *oLock, *tLock);
    ShowPlaysLeft();
}

void Popup_GuildDungeon::ShowPlaysLeft()
{
    tPlayCount->text = Format("{0}/{1}", PlaysLeft(), GuildRules::MAX_PLAY_COUNT);
}

void Popup_GuildDungeon::OnEnabled()
{
    RoomEntry::OnEnabled();
    EventManager::Listen(UEventType::GuildChanged, this, &Popup_GuildDungeon::OnGuildChanged);
    // PlaysLeft reads the counters of the server data, which may change while the popup is open.
    EventManager::Listen(UEventType::ServerDataChanged, this, &Popup_GuildDungeon::ShowPlaysLeft);
}

// A player who has left the guild may not fight, so his room closes before anybody joins it.
void Popup_GuildDungeon::OnGuildChanged()
{
    if (GuildCache::Get())
        return;
    // Hiding the room ends its session through MatchPopup::OnHidden.
    PopUpManager::HidePopup(PopUpState::Popup_MultiRoom);
    HideUI();
}

bool Popup_GuildDungeon::CheckCost() const
{
    // The guild comes before the limit, so one reason at most is told here. The shared check runs
    // only if both pass, as it may change the scene.
    const char* reason = !GuildCache::Get() ? "Str_GuildNeeded" : PlaysLeft() == 0 ? "Str_GuildDungeonLimit" : nullptr;
    if (reason)
        Toast(reason);
    return !reason && RoomEntry::CheckCost();
}

bool Popup_GuildDungeon::IsOpenTo(const SessionInfo& room) const
{
    // Asked again although CheckCost has tested it, because the player may have left the guild
    // while Meet waited for the list.
    const GuildInfo* guild = GuildCache::Get();
    return guild && RoomEntry::IsOpenTo(room) && Has(room, "guildId", guild->inDate);
}

void Popup_GuildDungeon::OnClick_Info()
{
    Popup_Info::Explain("Str_GuildDungeonInfo",
                        {"Str_GuildDungeonInfo_1", "Str_GuildDungeonInfo_2", "Str_GuildDungeonInfo_3"});
}
