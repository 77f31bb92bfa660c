/*
 * Holds the FusionNetwork of each player by id and answers questions about the match from them.
 * Each is added when spawned, but GetDict, and what builds on it, passes over those who haven't
 * introduced themselves. Each introduction calls Introduced, which moves the match on once the
 * session is full and everyone is known.
 */
#include "session/match/fusion_manager.h"

#include "engine/lists.h"
#include "session/match/fusion_network.h"
#include "session/match/match_making.h"

#include <algorithm>

void FusionManager::Add(FusionNetwork& data)
{
    _networkData[data.Owner().PlayerId] = &data;
}

FusionNetwork* FusionManager::Find(int playerId)
{
    const auto* found = FindValue(_networkData, playerId);
    return found ? found->Get() : nullptr;
}

std::map<int, FusionNetwork*> FusionManager::GetDict()
{
    std::map<int, FusionNetwork*> present;
    // A reference can be empty when its object is gone, so it is tested before use.
    for (const auto& [id, data] : _networkData)
        if (data && data->IsIntroduced())
            present[id] = data;
    return present;
}

const FusionNetwork* FusionManager::GetPartner()
{
    for (const auto& [id, data] : GetDict())
        if (!MatchMaking::IsMe(id))
            return data;
    return nullptr;
}

const FusionPlayerInfo* FusionManager::GetPlayerInfo(int playerId)
{
    const FusionNetwork* data = Find(playerId);
    return data && data->IsIntroduced() ? &data->GetInfo() : nullptr;
}

PickInfo FusionManager::GetPickInfo(int playerId)
{
    const FusionNetwork* data = Find(playerId);
    // An unknown player gets a record with his id and no choices, so callers needn't check.
    return data ? data->GetPickInfo() : PickInfo{playerId, {}};
}

std::vector<PickInfo> FusionManager::GetPickInfos()
{
    std::vector<PickInfo> picks;
    for (const auto& [id, data] : GetDict())
        picks.push_back(data->GetPickInfo());
    return picks;
}

int FusionManager::GetSeed()
{
    int64_t sum = 0;
    // A sum doesn't depend on order, so both sides agree once both players are introduced.
    // 2000000000 and 500000000 give 352516353; 64 bits hold the sum before the remainder is taken.
    for (const auto& [id, data] : GetDict())
        sum = (sum + data->GetSeed()) % std::numeric_limits<int32_t>::max();
    return sum > 1 ? static_cast<int>(sum) : 1;
}

bool FusionManager::IsMasterClient()
{
    return MatchMaking::GetLocalPlayer().PlayerId <= 1;
}

void FusionManager::ResetMatchData()
{
    // The map is emptied before anything is destroyed, so a lookup meanwhile finds no dying
    // object.
    for (const auto& [id, data] : std::exchange(_networkData, {}))
        if (data)
            Destroy(data->object);
    _inData = {};
}

bool FusionManager::IsAllPlayerDataReady()
{
    const SessionRunner& runner = *MatchMaking::GetRunner();
    const SessionInfo* session = runner.GetSessionInfo();
    const std::vector<PlayerRef>& players = runner.ActivePlayers();
    // A lone player in a session for two isn't enough, even when he has introduced himself.
    return session && static_cast<int>(players.size()) >= session->MaxPlayers &&
           std::ranges::all_of(players, [](PlayerRef player) { return GetPlayerInfo(player.PlayerId) != nullptr; });
}

void FusionManager::Introduced()
{
    if (IsAllPlayerDataReady())
        MatchMaking::instance().ToLoading();
    else if (MatchMaking::GetRunner()->IsSinglePlayer()) // alone: there is no choice of heroes
        MatchMaking::instance().ToPvP();
}
