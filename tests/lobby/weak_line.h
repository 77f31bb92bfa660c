// WeakLine: while it lives, the game reaches its service over a line that can lose the answers, or bring them late.
#pragma once

#include "engine/http/http.h"
#include "engine/http/http_server.h"
#include "session/backend/orvane_config.h"
#include "session/local_service.h"

class WeakLine
{
public:
    explicit WeakLine(const LocalService& service) : address(service.Address())
    {
        OrvaneConfig::Instance().ServerDomainLocal = gateway.Address();
    }
    ~WeakLine() { OrvaneConfig::Instance().ServerDomainLocal = address; }

    bool isBroken = false; // what is asked is done, and nobody hears of it
    float delay = 0;       // seconds
    std::string late;      // in the paths of what the delay is for; empty: for all

private:
    std::string address;
    HttpServer gateway{[this](HttpRequest request) -> Task<HttpReply> {
        HttpReply reply = co_await Http::Post(address + request.path, request.headers, request.body);
        if (request.path.find(late) != std::string::npos)
            co_await Delay(delay, Clock::Real);
        co_return isBroken ? HttpReply{.status = 502} : reply;
    }};
};
