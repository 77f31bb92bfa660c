// FusionNetwork: what both players of a match see of one of them: who he is, his part of the seed, his choices, his
// hero's hit points. Only he writes it. Also the calls by which players tell each other what happens (match_records.h).
//
// A call raises the event RPC on both sides: on the caller's own inside Rpc_MyStaticRpc, on the partner's when it
// arrives. So each handler has to look at the sender.
#pragma once

#include "session/match/session_runner.h"

class FusionNetwork final : public Component
{
public:
    static FusionNetwork& Spawn(Object& parent, PlayerRef owner);
    void IntroduceMe(); // called once, for this player's own

    PlayerRef Owner() const { return owner; }
    bool IsIntroduced() const { return isIntroduced; }
    int GetSeed() const { return seed; }
    const FusionPlayerInfo& GetInfo() const { return info; }
    const PickInfo& GetPickInfo() const { return pick; }

    void Receive(const std::string& name, const JsonValue& value); // from its owner; impossible values are dropped

    static FusionPlayerInfo GetMyInfo(); // with fresh offers at each call

    // A text above MatchRules::kLongestCall is dropped, for the sender too.
    static void Rpc_MyStaticRpc(SessionRunner* runner, RPCType type, const std::string& text, int playerId);
    template <class Record>
    static void Tell(RPCType type, const Record& record)
    {
        Tell(type, SimpleJson::Write(record));
    }
    static void Tell(RPCType type, const std::string& text);

    void OnCreated() override;

private:
    bool IsMine() const;
    void Introduced();
    void Listen();
    void RPC(RPCType type, const std::string& text, int sender);
    void HeroHpChanged(float ratio);

    PlayerRef owner;
    int seed = 0;
    FusionPlayerInfo info;
    PickInfo pick;
    float heroHp = 1;
    bool isIntroduced = false;
};
