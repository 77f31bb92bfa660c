#include "lobby/match/loading_pvp.h"

#include "battle/game/game_manager.h"
#include "core/events/event_manager.h"
#include "core/platform/server_clock.h"
#include "core/popups/popup_common.h"
#include "core/popups/toast_manager.h"
#include "core/scenes/scene_manager.h"
#include "core/shop/shop_helper.h"
#include "core/sound/sound_manager.h"
#include "engine/device/application.h"
#include "engine/random/random.h"
#include "engine/templates/type_builder.h"
#include "engine/time/timer.h"
#include "lobby/start/loading_scene.h"
#include "lobby/start/loadout.h"
#include "rules/kelmir/room_manager.h"
#include "rules/maps/map_helper.h"
#include "rules/match/match_wire.h"
#include "rules/shared/errors.h"
#include "rules/text/lan.h"
#include "session/match/fusion_manager.h"
#include "session/match/fusion_network.h"
#include "session/match/match_making.h"

namespace {

constexpr float kPhaseSeconds = 12, kEditorPhaseSeconds = 1;
constexpr float kSecondsToBattle = 3;
constexpr float kLongestChoice = static_cast<int>(PickPhase::Max) * kPhaseSeconds + 15; // and the payment

const char* Prompt(PickPhase phase)
{
    switch (phase) {
    case PickPhase::Hero:
        return "Str_Select_Hero";
    case PickPhase::Item_1:
    case PickPhase::Item_2:
        return "Str_Select_MainWeapon";
    case PickPhase::Max:
        return "Str_WaitingOther";
    default:
        return "Str_Select_Tower";
    }
}

void ToLobby()
{
    SceneManager::ChangeScene_Sync(eSceneType::Lobby);
}

int LocalId()
{
    return MatchMaking::GetLocalPlayer().PlayerId;
}

bool IsOver() // the way to the lobby has begun
{
    return !FusionManager::GetPlayerInfo(LocalId());
}

// The leaderboard may answer only when the battle is already running: its records are added then.
Task<> LearnRecords(int mapId, DateTime made)
{
    OutGameData known;
    known.mapId = mapId;
    known.tier = GameManager::outData().tier;
    co_await ReadBoard(&known);
    OutGameData& loadout = GameManager::outData();
    if (loadout.mapId != mapId || loadout._time != made)
        co_return; // the loadout of another battle by now
    loadout._record = known._record;
    loadout._top10MinScore = known._top10MinScore;
}

const AtStart picking{[] { Types::Add<Loading_PvP>(); }};

} // namespace

void Loading_PvP::Describe(TypeBuilder<Loading_PvP>& type)
{
    FIELDS(type, tTimer, tSelection, _me, _other, _menu, l_checkmarks, uiRoomManager);
}

int Loading_PvP::MapId()
{
    return MapHelper::GetMapID(FusionManager::roomType == FusionManager::kGuild ? MapType::GuildDungeon
                                                                                : MapType::Multi);
}

// ---- The match

void Loading_PvP::OnCreated()
{
    Sound_Manager::Play_BGM("Loading_Pvp");
    EventManager::Add_Event(UEventType::FusionPickChanged, this, &Loading_PvP::FusionPickChanged);
    EventManager::Add_Event(UEventType::OnPlayerLeft, this, &Loading_PvP::OnPlayerLeft);
    EventManager::Add_Event(UEventType::OnMatchShutdown, this, &Loading_PvP::OnMatchShutdown);
}

void Loading_PvP::OnFirstFrame()
{
    if (IsOver()) { // the session was lost before this scene could hear of it
        OnMatchShutdown(ShutdownReason::ServiceTimeout);
        return;
    }
    if (!FusionManager::GetPartner()) { // he left before this scene could hear of it
        OnPlayerLeft();
        return;
    }
    for (const auto& [player, data] : FusionManager::GetDict())
        (player == LocalId() ? _me : _other)->SetUi(data->GetInfo());
    uiRoomManager->ShowRoom(
        *RoomManager::GetRooms(MapId(), FusionManager::GetSeed(), MapHelper::GetData(MapId()).Kelmir));
    uiRoomManager->SetPlayer(FusionManager::IsMasterClient());
    SetPhase(PickPhase::Hero);
    FusionPickChanged(); // the partner may have been faster
}

// Called at the last choice, not earlier: a player whose partner leaves before it has paid nothing. A player who may
// not begin leaves at once, so that his partner doesn't wait. Only a broken connection is tried again, as long as the
// session itself would wait.
Task<> Loading_PvP::GameStart()
{
    constexpr float kPause = 1;
    const double end = Time::RealNow() + MatchHub::kPatience;
    ApiCallBack start = co_await LoadingScene::GameStart(MapId());
    while (!start.success && !start.isRefused && Time::RealNow() < end) {
        co_await Delay(kPause, Clock::Real);
        start = co_await LoadingScene::GameStart(MapId());
    }
    mayFight = start.success;
    if (mayFight || !Enabled()) // he may have lost the match meanwhile, and reads so
        co_return;
    MatchMaking::instance().ShutDown();
    if (start.errorName == Shared::OVErrors::NotEnoughItem) {
        ToLobby();
        ShopHelper::NoCost({.t = RewardType::Ticket});
    } else if (start.errorName == Shared::OVErrors::NotGuildMember) { // expelled while he chose
        ToLobby();
        API::TellFailure(start);
    } else if (Popup_Common* dialog = LoadingScene::ShowStartError(start.errorName))
        dialog->SetBtn(true, false)->MustAnswer()->SetCallBack_Common(ToLobby);
}

void Loading_PvP::OnPlayerLeft()
{
    GoHome("Str_OtherPlayerLeft");
}

void Loading_PvP::OnMatchShutdown(ShutdownReason reason)
{
    if (reason != ShutdownReason::Ok) // else he has left by himself
        GoHome("Str_MatchFail_Disconnected");
}

// The lobby comes a moment later: a tap meant for a card would hit its Start button, and begin another battle.
void Loading_PvP::GoHome(const char* why)
{
    constexpr float kNotice = 0.8f;
    const auto leave = [why] {
        ToLobby();
        Toast(why); // again: the change of scenes took it away before it could be read
    };
    if (!Enabled()) { // the battle was about to begin
        leave();
        return;
    }
    Toast(why);
    SetEnabled(false);
    After(this, kNotice, leave);
}

void Loading_PvP::EscPopup()
{
    AskToLeave(ToLobby);
}

bool Loading_PvP::IsAtStake() const
{
    return !IsOver() && FusionManager::GetPartner();
}

std::string Loading_PvP::LeaveQuestion() const
{
    return Lan::Get("Str_ExitPickPhase");
}

// ---- Choosing

void Loading_PvP::SetPhase(PickPhase phase)
{
    _phase = phase;
    timeLeft = Application::isEditor ? kEditorPhaseSeconds : kPhaseSeconds;
    tSelection->text = Lan::Get(Prompt(phase));
    tTimer->text.clear();
    for (size_t i = 0; i < l_checkmarks.size(); ++i)
        l_checkmarks[i]->SetActive(i < static_cast<size_t>(phase));
    _menu->SetUi(phase, [this](PickPhase picked, int idx) {
        if (picked == _phase)
            Pick(idx);
    });
    if (phase == PickPhase::Item_2)
        Run(GameStart(), Alive);
    if (phase == PickPhase::Max)
        SettingInGame(); // at once: the battle may begin in the very frame of the partner's last choice
}

void Loading_PvP::Pick(int idx)
{
    if (IsOver() || !Enabled()) // the match may end while a card still shows that it was chosen
        return;
    if (_phase == PickPhase::Item_2 && !mayFight) { // the last choice begins the battle, which
        timeLeft = 0;                               // the service must allow: tries again next frame
        return;
    }
    const RpcPick pick{_phase, LocalId(), idx};
    EventManager::Invoke_Event(UEventType::RPC, RPCType::Pick, SimpleJson::Write(pick), LocalId());
    SetPhase(static_cast<PickPhase>(static_cast<int>(_phase) + 1));
}

void Loading_PvP::FusionPickChanged()
{
    for (const auto& [player, data] : FusionManager::GetDict())
        (player == LocalId() ? _me : _other)->SetUi(data->GetPickInfo(), data->GetInfo());
}

void Loading_PvP::OnFrame()
{
    SceneParent::OnFrame();
    if (IsOver())
        return;
    if (_phase == PickPhase::Max && !isFinal) {
        isFinal = std::ranges::all_of(FusionManager::GetPickInfos(), &PickInfo::IsEnd);
        if (!isFinal) {
            timeLeft -= Time::Delta();
            if (timeLeft < -kLongestChoice) // his game may be a changed one, that never chooses
                OnPlayerLeft();
            return;
        }
        timeLeft = kSecondsToBattle;
        tSelection->text = Lan::Get("Str_SoonGameWillStart");
        ToastManager::SetText(tSelection->text);
    }
    timeLeft -= Time::Delta();
    if (timeLeft >= 0)
        tTimer->text = std::to_string(static_cast<int>(timeLeft));
    else if (!isFinal)
        Pick(_menu->Selected().value_or(Random::Int(0, 2)));
    else {
        SetEnabled(false);
        MatchMaking::instance().ToPvP();
    }
}

void Loading_PvP::SettingInGame() const
{
    OutGameData loadout =
        MakeLoadout(MapId(), *FusionManager::GetPlayerInfo(LocalId()), FusionManager::GetPickInfo(LocalId()));
    const DateTime now = ServerClock::Now();
    LoadingScene::Setting(loadout, now);
    GameManager::SetOutData(std::move(loadout));
    if (FusionManager::roomType != FusionManager::kGuild)
        LearnRecords(MapId(), now);
}
