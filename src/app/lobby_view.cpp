/*
 * Brings the game to a chosen page, popup or partner's choice without anybody at the controls.
 * Both entry points sign in first, as a new guest if need be, and equip a fresh save through
 * cheats. ViewLobby then founds a guild if the view needs one, enters the lobby and opens what was
 * asked for; ViewPicking starts a match and adds a made-up partner. Everything runs on the calling
 * thread: requests make progress while StepUntil steps the loop, so each wait has to go through
 * it.
 */
#include "app/lobby_view.h"

#include "app/battles.h"
#include "core/popups/popup_common.h"
#include "core/popups/popup_manager.h"
#include "core/popups/popup_state.h"
#include "core/scenes/scene_manager.h"
#include "engine/objects/world.h"
#include "engine/time/loop.h"
#include "lobby/frame/page_manager.h"
#include "lobby/modes/battle_entry.h"
#include "lobby/options/popup_notice.h"
#include "lobby/start/title.h"
#include "rules/guild/guild_rules.h"
#include "rules/maps/map_helper.h"
#include "rules/save/server_data.h"
#include "session/api/cheat_actions.h"
#include "session/api/guild_actions.h"
#include "session/api/guilds.h"
#include "session/match/fusion_manager.h"
#include "session/match/fusion_network.h"
#include "session/match/match_making.h"

#include <chrono>
#include <stdexcept>
#include <thread>

namespace {

constexpr std::chrono::seconds kPatience{30};
constexpr int kOpening = 90; // frames

// The condition is tested before the first step, so one that already holds costs no frame. Each
// call has its own 30 seconds, and `what` completes the message of the exception.
void StepUntil(const char* what, const std::function<bool()>& condition)
{
    const auto end = std::chrono::steady_clock::now() + kPatience;
    while (!condition()) {
        if (std::chrono::steady_clock::now() > end)
            throw std::runtime_error(std::string("there is no ") + what);
        Loop::Step();
        std::this_thread::sleep_for(std::chrono::milliseconds(1)); // leaves the service some time
    }
}

void StepFrames(int count)
{
    for (int i = 0; i < count; ++i)
        Loop::Step();
}

bool IsShown(std::string_view name)
{
    const Object* object = World::SceneRoot().FindBelow(name);
    // An object that exists but is switched off, itself or through a parent, does not count as
    // shown.
    return object && object->ActiveInHierarchy();
}

Task<> Learn()
{
    constexpr int kBattles = 30; // all pages are open then
    co_await API::Cheat_OpenContents(kBattles);
    for (const int lesson : MapHelper::GetTutorialMapIds())
        co_await API::Cheat_ClearMap(lesson);
    const std::vector<Reward> goods = {{.t = RewardType::Gold, .c = 100'000},
                                       {.t = RewardType::Dia, .c = 50'000},
                                       {.t = RewardType::RandUnit, .c = 5}};
    co_await API::Cheat_GrantRewards(goods);
}

bool NeedsGuild(PageType page, PopUpState popup)
{
    // Popups are told by their names: any with "Guild" in it needs one, except those for joining
    // and creating, which are for players without a guild.
    return page == PageType::Guild || (EnumName(popup).find("Guild") != std::string_view::npos &&
                                       popup != PopUpState::Popup_GuildJoin && popup != PopUpState::Popup_GuildCreate);
}

Task<> FoundGuild()
{
    co_await API::RefreshGuildCache();
    // An account that comes back may already have its guild, and then neither the founding nor the
    // goods are repeated.
    if (GuildCache::Get())
        co_return;
    co_await API::CreateGuild("Oak Lodge");
    co_await API::GuildDonate(GuildRules::MAX_DONATE_COUNT);
    std::vector<Reward> goods = {{.t = RewardType::GuildQuestPoint, .c = 120},
                                 {.t = RewardType::GuildShopCoin, .c = 500}};
    for (const int piece : {1001, 1004, 2002, 3001})
        goods.push_back({.t = RewardType::GuildCollection, .id = piece, .c = 5});
    co_await API::Cheat_GrantRewards(goods);
}

void SignIn()
{
    SceneManager::ChangeScene_Sync(eSceneType::Title);
    // Either button may come: btGuest when an account has yet to be chosen, oStart when the player
    // is already signed in.
    StepUntil("answer from the service", [] { return IsShown("btGuest") || IsShown("oStart"); });
    if (IsShown("btGuest")) {
        World::SceneRoot().GetBelow<Title>()->OnClick_Guest();
        // Gives the click one frame to bring up its question, which is then the front popup and is
        // answered with yes.
        StepFrames(1);
        dynamic_cast<Popup_Common*>(PopUpManager::GetFrontPopup())->OnClick_Yes();
    }
    StepUntil("sign-in", [] { return IsShown("oStart") && ServerData::Current().updateCount > 1; });
    // Progress of 0 marks a fresh save. One that has been through this before is not given the
    // goods again.
    if (ServerData::Current().QuestData.p == 0) {
        // The task is kept in a variable so that it lives until the wait is over.
        const Task<> learning = Learn();
        StepUntil("answer to the cheats", [&] { return learning.IsDone(); });
    }
}

void ShowPartner(int choices)
{
    constexpr int kId = 2;
    // Starts from the player's own info, so fields not set below hold valid values.
    FusionPlayerInfo info = FusionNetwork::GetMyInfo();
    info.id = kId;
    info.n = "Wanderer of the Oaks";
    info.l = static_cast<int>(SystemLanguage::Japanese);
    info.a = 128;
    PickInfo picks{kId, {}};
    // The picks alternate between 0 and 1, one for each phase: three choices give 0, 1, 0.
    for (int phase = 0; phase < choices; ++phase)
        picks.l.push_back({static_cast<PickPhase>(phase), kId, phase % 2});
    FusionNetwork& partner = FusionNetwork::Spawn(*MatchMaking::instance().object, {kId});
    // The partner's data goes in through Receive, as if it had come over the network.
    partner.Receive("seed", 1);
    partner.Receive("Info", SimpleJson::Write(info));
    partner.Receive("pick", SimpleJson::Write(picks));
}

} // namespace

void ViewLobby(PageType page, PopUpState popup)
{
    SignIn();
    if (NeedsGuild(page, popup)) {
        const Task<> founding = FoundGuild();
        StepUntil("guild", [&] { return founding.IsDone(); });
    }
    SceneManager::ChangeScene_Sync(eSceneType::Lobby);
    // PageType::Max stands for no page, so the wait lasts until a first one is open.
    StepUntil("lobby", [] { return PageManager::instance && PageManager::Current() != PageType::Max; });
    if (BattleEntry::IsTutorialFinished()) // beginners are taught first
        StepUntil("end to the news", Popup_Notice::HasSeenCurrentUpdate);
    StepFrames(kOpening);
    // Closes what the lobby opened by itself, so that it does not cover the page or popup asked
    // for.
    PopUpManager::HideAll();
    if (page != PageType::Max)
        PageManager::GoTo(page, 0);
    if (popup != PopUpState::None)
        OpenExample(popup);
    StepFrames(kOpening);
    // Waits until the network popup has gone, which shows that the answer is there. If that popup
    // is the one to be viewed, waiting for its end would run into the timeout.
    if (popup != PopUpState::Popup_Network)
        StepUntil("answer", [] { return !PopUpManager::IsPopupShowing(PopUpState::Popup_Network); });
    StepFrames(kOpening);
    if (popup != PopUpState::None && !PopUpManager::IsPopupShowing(popup)) // those that announce something are over
        OpenExample(popup);
}

void ViewPicking(int choices)
{
    SignIn();
    // Held until the end of the function, so that the task lives while the loop is stepped.
    const auto start = MatchMaking::instance().StartGame(GameMode::Single, 1, {}, FusionManager::kMulti);
    ShowPartner(choices);
    const int me = MatchMaking::GetLocalPlayer().PlayerId;
    // All the choices together have to fall within the 30 seconds of StepUntil.
    StepUntil("choice", [&] { return std::ssize(FusionManager::GetPickInfo(me).l) >= choices; }); // at each timeout
    StepFrames(kOpening);
}
