// FusionNetwork: what a player of a match shows to both: who he is, his part of the seed, what he has chosen, how his
// hero is. He alone writes it. And the calls by which players tell each other what happens (match_records.h).
//
// A call is heard by the event RPC: on the own side inside Rpc_MyStaticRpc, on the partner's when it arrives. So each
// handler looks at the sender.
#pragma once

#include "session/match/session_runner.h"

class FusionNetwork final : public Component
{
public:
    static FusionNetwork& Spawn(Object& parent, PlayerRef owner);
    void IntroduceMe(); // the own one, once

    PlayerRef Owner() const { return owner; }
    bool IsIntroduced() const { return isIntroduced; }
    int GetSeed() const { return seed; }
    const FusionPlayerInfo& GetInfo() const { return info; }
    const PickInfo& GetPickInfo() const { return pick; }

    void Receive(const std::string& name, const JsonValue& value); // from its owner; what can't be is dropped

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
