/*
 * Passes the end of one battle on to the other. GameStateChanged tells GameResult, and the
 * partner's RPC turns it into DefeatByOther, which is not told again; without that exception the
 * two sides would answer each other. A partner who leaves and a session that shuts down both end
 * the battle with DefeatByOtherPlayerExit.
 */
#include "modes/kelmir/two_players/pvp_manager.h"

#include "battle/game/game_manager.h"
#include "core/events/event_manager.h"
#include "core/popups/toast_manager.h"
#include "engine/time/loop.h"
#include "engine/time/timer.h"
#include "session/match/fusion_manager.h"
#include "session/match/fusion_network.h"
#include "session/match/match_making.h"

const AtStart pvpManager{[] { Types::Add<PvPManager>(); }};

void PvPManager::OnCreated()
{
    EventManager::Add_Event(UEventType::GameStateChanged, this, &PvPManager::GameStateChanged);
    EventManager::Add_Event(UEventType::RPC, this, &PvPManager::RPC);
    EventManager::Add_Event(UEventType::OnPlayerLeft, this, &PvPManager::OnPlayerLeft);
    EventManager::Add_Event(UEventType::OnMatchShutdown, this, &PvPManager::OnMatchShutdown);
}

void PvPManager::OnFirstFrame()
{
    if (Loop::IsPaused()) // his window was minimised while he chose
        OnPaused(true);
    NextFrame(this, 1, [this] {
        const FusionNetwork* partner = FusionManager::GetPartner();
        if (!partner) { // he left before this scene could hear of it, or there never was one
            // A runner for a single player has no partner to wait for and simply plays on. In a
            // real match the event was missed, so its handler is called by hand.
            if (!MatchMaking::GetRunner()->IsSinglePlayer())
                OnPlayerLeft();
            return;
        }
        OutGameData& loadout = GameManager::outData();
        loadout.otherPlayerInfo = partner->GetInfo();
        loadout.otherPlayerNickname = partner->GetInfo().n;
    });
}

void PvPManager::GameStateChanged(EndResult result)
{
    if (result != EndResult::DefeatByOther) // else the partner's battle ended first
        FusionNetwork::Tell(RPCType::GameResult, "");
}

void PvPManager::RPC(RPCType type, const std::string&, int sender)
{
    if (type == RPCType::GameResult && !MatchMaking::IsMe(sender))
        GameManager::GameEnd(EndResult::DefeatByOther);
}

void PvPManager::OnPlayerLeft()
{
    // Once the battle is over, a partner who leaves changes neither the result nor the screen.
    if (GameManager::Indata().state != GameState::Battle)
        return;
    Toast("Str_OtherPlayerLeft");
    GameManager::GameEnd(EndResult::DefeatByOtherPlayerExit);
}

void PvPManager::OnMatchShutdown()
{
    GameManager::GameEnd(EndResult::DefeatByOtherPlayerExit);
}

void PvPManager::OnPaused(bool paused)
{
    // The empty request replaces the one that Time::Stop gave, which lets time run again.
    hold = paused ? Time::Stop() : Time::Request();
    FusionNetwork::Tell(RPCType::AppPause, RpcAppPause{paused});
}
