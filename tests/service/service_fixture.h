// Plays against the real program, over its own socket and file.
#pragma once

#include "engine/device/application.h"
#include "engine/http/http.h"
#include "engine/json/json.h"
#include "engine/storage/database.h"
#include "engine/time/loop.h"
#include "rules/save/counter_types.h"
#include "rules/save/game_result.h"
#include "rules/save/server_data.h"
#include "rules/shared/replies.h"
#include "session/local_service.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>

class ServiceTest : public testing::Test
{
protected:
    struct Player
    {
        std::string token, key, id, updateCount;
        ServerData save;
    };
    struct Answer
    {
        int status = 0;
        std::string error; // "None" for success
        std::string detail;
        Shared::GameActionResult result;
    };

    ServiceTest();
    ~ServiceTest() override;

    HttpReply Post(const std::string& path, HttpHeaders headers, const std::string& body);
    JsonValue Account(const Player& player, const std::string& call, const std::string& body = "{}");
    std::string Function(const Player& player, const std::string& name, const std::string& parameters = "{}");
    std::string Bridge(const Player& player, const std::string& action);
    void GetKey(Player& player) { player.key = Function(player, "GetKey"); }
    Player NewPlayer();

    static HttpHeaders HeadersOf(const Player& player, const std::string& version = Application::kVersion);
    HttpReply PostAs(const Player& player, const std::string& path, const std::string& body);
    Answer Send(Player& player, const std::string& path, const std::string& body);
    void Take(Player& player, const Answer& answer);
    void Refresh(Player& player) { Take(player, Send(player, "ensureuserdata", "{}")); }
    void Act(Player& player, const std::string& path, const std::string& body);

    // Changes the player's save in the service's file, as a test needs it.
    void Change(Player& player, const std::function<void(ServerData&)>& edit);

    void Unlock(Player& player, int map);                    // by winning the stage that it needs
    void WinAStage(Player& player) { Unlock(player, 12); }   // the first one
    void Begin(Player& player, int map, double minutes = 5); // a battle that began so long ago
    void EndArenaBattle();                                   // as if it had lasted long enough

    static std::string Won(int map, const std::string& battle = "first");
    static std::string Start(int map) { return R"({"mapId":)" + std::to_string(map) + "}"; }

    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("service-test-" + std::to_string(getpid()));
    std::unique_ptr<LocalService> service = std::make_unique<LocalService>(folder);
};
