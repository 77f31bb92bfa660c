/*
 * Plays one side of a match for two with nobody at the screen and tells what came of it.
 * StartMatch opens the lobby, hooks up SceneLoaded and the repeating Answer, and starts Meet,
 * which brings both players into one room. These pieces then work through the shared `match`:
 * scene changes and the end of the battle fill it, and Answer reads it to decide when the loop may
 * quit. StartMatch has to come before the main loop and PrintMatch after it.
 */
#include "app/match.h"

#include "app/battles.h"
#include "app/lobby_view.h"
#include "battle/game/battle_meter.h"
#include "battle/game/game_manager.h"
#include "battle/maps/map_manager.h"
#include "core/events/event_manager.h"
#include "core/popups/popup_common.h"
#include "core/popups/popup_manager.h"
#include "core/popups/popup_state.h"
#include "core/scenes/scene_manager.h"
#include "engine/objects/world.h"
#include "engine/time/loop.h"
#include "engine/time/timer.h"
#include "field/records/unsent_results.h"
#include "hud/popup_game_result.h"
#include "lobby/match/ui_selection_menu.h"
#include "modes/kelmir/kelmir_complexity.h"
#include "rules/maps/map_helper.h"
#include "rules/save/server_data.h"
#include "session/api/guilds.h"
#include "session/match/fusion_manager.h"
#include "session/match/match_making.h"

#include <fmt/format.h>
#include <fmt/ranges.h>

#include <iostream>

namespace {

struct Match
{
    int player = 0;
    std::string result; // why it ended; empty when it never came to a battle
    std::string rooms;  // the kinds of all rooms, the same for both players
    std::vector<int> cleared;
    int64_t record = 0;
    double seconds = 0;
    BattleFeel feel;
    int64_t gold = 0; // before it was paid
    bool hasBegun = false, isPaid = false;

    // Copies the figures out when the battle ends, because PrintMatch runs only after the player
    // has left for the lobby.
    void OnGameStateChanged(EndResult ending)
    {
        const KelmirWorldData& kelmir = Kelmir_Complexity::kelmir;
        // Room kinds 1, 4 and 2 become "1 4 2"; the separator is empty as long as `rooms` is.
        for (const Room& room : *kelmir.data)
            rooms += fmt::format("{}{}", rooms.empty() ? "" : " ", static_cast<int>(room.roomType));
        cleared = kelmir.l_clearRooms;
        result = EnumName(ending);
        record = MapManager::GetMapRecord(ending);
        seconds = Time::SceneTime();
        feel = BattleMeter::instance->Get();
    }
};
Match match;

int64_t GetGold()
{
    return CostData::info().GetReward(RewardType::Gold);
}

// Takes the first card of each choice, and agrees to whatever he is asked.
void Answer()
{
    // The run starts in the lobby too, with an empty result. Without `hasBegun` that first visit
    // would count as the return and end the run at once.
    const bool isBack = match.hasBegun && Scene::Current() == SceneManager::GetSceneName(eSceneType::Lobby);
    UIPopUp* popup = PopUpManager::GetFrontPopup();
    if (auto* question = dynamic_cast<Popup_Common*>(popup))
        question->OnClick_Yes();
    else if (auto* card = World::SceneRoot().GetBelow<UiPvPSelect>(); card && !popup)
        card->OnClick_Element();
    // Before a battle has ended the result is empty, so an empty queue of unsent results doesn't
    // pass for a payment.
    match.isPaid = !match.result.empty() && !UnsentResults::Oldest();
    // With a result that is still unsent he stays in the lobby, and SceneLoaded tries again.
    // Without any result, nothing is left to wait for.
    if (isBack && (match.isPaid || match.result.empty()))
        Loop::Quit();
}

void SceneLoaded(const std::string& scene)
{
    constexpr float kSending = 10;                                                // seconds
    // Loading the lobby calls this function again, so the visits repeat every ten seconds until
    // Answer quits.
    if (match.hasBegun && scene == SceneManager::GetSceneName(eSceneType::Lobby)) // each visit sends the result
        After(&World::SceneRoot(), kSending, Clock::Real, [] { SceneManager::ChangeScene_Sync(eSceneType::Lobby); });
    match.hasBegun |= scene == SceneManager::GetSceneName(eSceneType::Loading_PvP);
    if (GameManager::instance)
        EventManager::Add_Event(UEventType::GameStateChanged, &match, &Match::OnGameStateChanged);
}

// The dungeon is for members of one guild: the first player founds it and lets the other in. False if guests can't.
Task<bool> ShareGuild(std::string name)
{
    const GuildInfo* own = co_await API::RefreshGuildCache();
    if (!own)
        co_await API::CreateGuild(name);
    // Still without a guild, he didn't found one, so he looks for the guild of that name and
    // applies. Both games build the same name from the code.
    if (!GuildCache::Get()) {
        const std::optional<GuildInfo> guild = co_await API::GetGuildInfoByName(name);
        if (!guild)
            co_return false;
        const ApiCallBack joined = co_await API::JoinGuild(guild->inDate);
        if (!joined.success)
            co_return false;
    }
    // Both players wait here until the guild counts enough members. A list of applicants that
    // can't be had is taken as empty and asked for again a second later.
    for (;;) {
        const GuildInfo* guild = co_await API::RefreshGuildCache();
        if (guild && guild->memberCount >= MatchRules::kPlayers)
            co_return true;
        const std::optional<std::vector<GuildMemberInfo>> applicants = co_await API::GetApplyList();
        for (const GuildMemberInfo& applicant : applicants.value_or(std::vector<GuildMemberInfo>()))
            co_await API::ApproveApply(true, applicant.inDate);
        co_await Delay(1, Clock::Real);
    }
}

Task<> Meet(std::string code, std::string roomType)
{
    co_await NextFrame(); // the main loop runs from then on, in real time
    bool mayEnter = true;
    if (roomType == FusionManager::kGuild)
        mayEnter = co_await ShareGuild("Match " + code);
    if (!mayEnter) {
        match.result = "NoGuild";
        Loop::Quit();
        co_return;
    }
    FusionManager::roomType = roomType;
    const StartGameResult start =
        co_await MatchMaking::instance().StartGame(GameMode::Shared, MatchRules::kPlayers, code, roomType);
    match.player = MatchMaking::GetLocalPlayer().PlayerId;
    if (start.Ok())
        co_return;
    match.result = EnumName(start.shutdownReason);
    Loop::Quit();
}

} // namespace

void StartMatch(const std::string& code, int map, Thumb thumb)
{
    constexpr float kThinks = 0.5f; // seconds
    const MapHelper::Data* data = MapHelper::FindData(map);
    // Map 0 means that none was named and passes; an unknown map, or one for a single player, is
    // refused before anything has begun.
    if (map != 0 && (!data || !data->mode().isForTwo))
        throw std::runtime_error(fmt::format("map {} is not for two", map));
    const bool isGuild = data && data->mode().isForGuild; // the lobby may bring newer tables
    ViewLobby(PageType::Max, PopUpState::None);
    match.gold = GetGold();
    PlayByItself(thumb, [] { PopUpManager::HidePopup(PopUpState::Popup_GameResult); });
    Scene::Loaded.Add(SceneLoaded);
    // Hangs on the persistent root, since it must outlast the changes between lobby, loading and
    // battle.
    Every(&World::PersistentRoot(), {.period = kThinks, .clock = Clock::Real}, Answer);
    Meet(code, isGuild ? FusionManager::kGuild : FusionManager::kMulti);
}

// Doubled braces print as single ones. Gold is the difference: 1200 at the start and 1500 now give
// 300.
void PrintMatch()
{
    std::cout
        << fmt::format(
               R"({{"player":{},"result":"{}","seconds":{:.1f},"record":{},"cleared":{},"rooms":"{}","monsters":{:.1f},"lowestHp":{:.2f},"paid":{},"gold":{}}})",
               match.player, match.result, match.seconds, match.record, match.cleared, match.rooms, match.feel.monsters,
               match.feel.lowestHp, match.isPaid, GetGold() - match.gold)
        << std::endl;
}
