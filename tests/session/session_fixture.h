// A player with the real service, behind a gateway in which a test can lose, delay or forge what travels. The gateway's
// address stays when the service is started anew.
#pragma once

#include "core/core.h"
#include "core/platform/server_clock.h"
#include "core/player_files.h"
#include "engine/engine.h"
#include "engine/http/http_server.h"
#include "frames.h"
#include "session/account/sign_in.h"
#include "session/backend/orvane_config.h"
#include "session/cloud/cloud_manager.h"
#include "session/local_service.h"
#include "session/user/user.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <fstream>

class SessionTest : public testing::Test, protected Frames
{
protected:
    static constexpr int kFirstStage = 11;

    static void SetUpTestSuite()
    {
        RegisterEngineTypes();
        StartCore();
    }
    SessionTest()
    {
        Connect();
        OrvaneConfig::Instance().ServerDomainLocal = gateway.Address();
    }
    ~SessionTest() override
    {
        service.reset();
        CloudManager::ClearSession();
        Orvane::User.reset();
        Orvane::Account.reset();
        Loop::Reset();
        std::filesystem::remove_all(folder);
    }

    void Connect() { service = std::make_unique<LocalService>(folder); }
    void Set(const std::string& settings) { std::ofstream(folder / "service.json") << settings; }

    static bool LoadSave()
    {
        return Wait(SignIn::GetUserInfo()) && Wait(CloudManager::GetKey()) &&
               Wait(Orvane::GetUserData(ServerClock::Now()));
    }
    static bool SignIn()
    {
        return Wait(SignIn::Login(Account::AccountType::Guest)) && Wait(SignIn::GetUserInfo()) &&
               Wait(SignIn::SetNickname()) && LoadSave();
    }

    // Begins a call and comes back when the service has answered. The game gets the answer once `arrival` is complete.
    template <class Call>
    auto BeginLate(const std::string& path, Call call)
    {
        latePath = path;
        const auto begun = call();
        WaitUntil([this] { return latePath.empty(); });
        return begun;
    }
    const Completion<> arrival;

    std::function<Task<>(const std::string& path)> delay; // of requests
    // Answers in the service's place, or lets a request pass.
    std::function<std::optional<HttpReply>(const HttpRequest&)> intercept;
    std::function<void(HttpReply&, const std::string& path)> change; // what the service answered
    std::vector<std::string> passed;                                 // paths of all requests

    PlayerFiles files;
    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("session-test-" + std::to_string(getpid()));
    std::unique_ptr<LocalService> service;

private:
    std::string latePath;

    Task<HttpReply> Pass(HttpRequest request)
    {
        passed.push_back(request.path);
        if (delay)
            co_await delay(request.path);
        if (intercept)
            if (const std::optional<HttpReply> answer = intercept(request))
                co_return *answer;
        HttpHeaders headers;
        for (const char* name :
             {"Token", "AccountToken", "UserId", "Version", "TableVersion", "UpdateCount", "ActionId"})
            if (const std::string* value = FindHeader(request.headers, name))
                headers.push_back({name, *value});
        HttpReply reply{.status = 502};
        try {
            reply = co_await Http::Post(service->Address() + request.path, headers, request.body);
        } catch (const HttpFailure&) { // it was killed
        }
        if (change)
            change(reply, request.path);
        if (request.path == latePath) {
            latePath.clear();
            co_await arrival;
        }
        co_return reply;
    }
    HttpServer gateway{[this](HttpRequest request) { return Pass(std::move(request)); }};
};
