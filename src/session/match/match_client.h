// MatchClient: a player's connection to the relay (rules/match/match_wire.h). Messages arrive once and in order, though
// the connection may break; after 15 s without an answer from the relay the session is lost.
#pragma once

#include "rules/match/match_wire.h"
#include "session/chat/hub_client.h"

class MatchClient : public HubClient
{
public:
    explicit MatchClient(HubAccess newAccess);
    static std::shared_ptr<MatchClient> Begin(HubAccess access); // lives until Dispose

    // Throw as HubLink::Call.
    Task<MatchList> List(std::string region) { return Call<MatchList>("List", std::move(region)); }
    Task<MatchEntry> Start(MatchStart start);
    Task<> Leave(); // sends what still waits first; a broken connection is waited for

    void Say(MatchMessage message); // if a value is set several times, only the last is sent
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

    std::string session; // empty outside one
    std::vector<MatchMessage> waiting;
    MatchNews said;         // not confirmed yet
    bool isTalking = false; // the relay knows this connection
    bool isTelling = false;
    double toldAt = 0, answeredAt = 0, rtt = 0;
    std::map<int, MatchMessage> heard; // by number; not yet handed on
    int seen = 0;
};
