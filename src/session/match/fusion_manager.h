// FusionManager: what this player knows of a match: a FusionNetwork for each player in it, and what the partner's game
// has told in battle.
#pragma once

#include "engine/objects/ref.h"
#include "rules/match/match_records.h"

#include <map>
#include <string>
#include <vector>

class FusionNetwork;

struct FusionInData // of the partner
{
    std::vector<RpcUnitChanged::Unit> otherPlayerUnits;
    float otherPlayer_AtkUp_BySend = 0, otherPlayer_HpUp_BySend = 0; // %
};

class FusionManager
{
public:
    static inline const std::string kMulti = "multi", kGuild = MatchRules::kGuildRoom;
    static inline std::string roomType = kMulti; // of the present match

    static FusionInData& GetInData() { return _inData; }
    static std::map<int, FusionNetwork*> GetDict(); // by player id; those who have introduced themselves
    static FusionNetwork* Find(int playerId);       // also one who hasn't yet

    static const FusionNetwork* GetPartner(); // none when alone

    // None for a player who is not there (any more).
    static const FusionPlayerInfo* GetPlayerInfo(int playerId);
    static PickInfo GetPickInfo(int playerId);
    static std::vector<PickInfo> GetPickInfos();

    static int GetSeed();         // the same for both, so that chance is, too
    static bool IsMasterClient(); // whether this player is the first of the session, or alone
    static void ResetMatchData();

    static void Add(FusionNetwork& data);
    static void Introduced(); // called for each player who has; when all have, the match goes on

private:
    static bool IsAllPlayerDataReady();

    static inline std::map<int, Ref<FusionNetwork>> _networkData;
    static inline FusionInData _inData;
};
