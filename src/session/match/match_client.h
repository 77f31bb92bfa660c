// MatchClient: a player's talk with the relay (rules/match/match_wire.h). What is said arrives once and in order,
// though the connection may break; after 15 s without a word from the relay it is over.
#pragma once

#include "rules/match/match_wire.h"
#include "session/chat/hub_client.h"

class MatchClient : public HubClient
{
public:
    explicit MatchClient(HubAccess newAccess);
    static std::shared_ptr<MatchClient> Begin(HubAccess access); // it lives until Dispose

    // Throw as HubLink::Call.
    Task<MatchList> List(std::string region) { return Call<MatchList>("List", std::move(region)); }
    Task<MatchEntry> Start(MatchStart start);
    Task<> Leave(); // with what was still to be said; a broken connection is waited for

    void Say(MatchMessage message); // of several sets of a value, the last one goes out
    double Rtt() const { return rtt; }

    std::function<void(const MatchMessage&)> OnMessage;
    std::function<void()> OnLost; // once

private:
    static Task<> Live(std::shared_ptr<MatchClient> self);
    void Talk();

    void OnSignedIn(const ChatAuthResult&) override { isTalking = false; }
    void OnPush(int32_t method, const JsonValue& argument) override;
    Task<> Rejoin() override;

    void Enter(const MatchEntry& entry);
    void Hear(const MatchNews& news);
    void HandOn();
    void Lose();
    Task<> SayAll();
    MatchNews TakeWords();

    std::string session; // none before and after
    std::vector<MatchMessage> waiting;
    MatchNews said;         // under way, or lost with the connection
    bool isTalking = false; // the relay knows this connection
    bool isTelling = false;
    double toldAt = 0, answeredAt = 0, rtt = 0;
    std::map<int, MatchMessage> heard; // by number; not yet handed on
    int seen = 0;
};
