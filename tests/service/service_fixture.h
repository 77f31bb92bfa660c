// Plays against the real program, over its own socket and file.
#pragma once

#include "engine/http/http.h"
#include "engine/json/json.h"
#include "engine/storage/database.h"
#include "engine/time/loop.h"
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

    ~ServiceTest() override
    {
        service.reset();
        std::filesystem::remove_all(folder);
        Loop::Reset();
    }

    HttpReply Post(const std::string& path, HttpHeaders headers, const std::string& body)
    {
        HttpReply reply;
        const auto take = [](Task<HttpReply> from, HttpReply* to) -> Task<> {
            try {
                *to = co_await from;
            } catch (const std::exception& failure) {
                ADD_FAILURE() << failure.what();
            }
        };
        const Task<> task = take(Http::Post(service->Address() + path, std::move(headers), body), &reply);
        while (!task.IsDone())
            Loop::Step();
        return reply;
    }
    JsonValue Account(const Player& player, const std::string& call, const std::string& body = "{}")
    {
        JsonValue reply;
        Json::Read(Post("/account/" + call, {{"AccountToken", player.token}}, body).body, reply);
        return reply;
    }
    std::string Function(const Player& player, const std::string& name, const std::string& parameters = "{}")
    {
        const std::string body = R"({"name":")" + name + R"(","parameters":)" + parameters + "}";
        return std::string(Account(player, "function", body)["json"]["result"].Text());
    }
    std::string Bridge(const Player& player, const std::string& action)
    {
        return Function(player, "GetKeyNew", R"({"action":")" + action + R"("})");
    }
    void GetKey(Player& player) { player.key = Function(player, "GetKey"); }
    Player NewPlayer()
    {
        Player player;
        player.token = Account(player, "guest")["json"]["token"].Text();
        player.id = Account(player, "user")["json"]["row"]["gamerId"].Text();
        GetKey(player);
        Refresh(player);
        return player;
    }

    HttpReply PostAs(const Player& player, const std::string& path, const std::string& body)
    {
        return Post(
            path,
            {{"Token", player.key}, {"UserId", player.id}, {"Version", "1.6.7"}, {"UpdateCount", player.updateCount}},
            body);
    }
    Answer Send(Player& player, const std::string& path, const std::string& body)
    {
        const HttpReply reply = PostAs(player, "/user/" + path, body);
        Answer answer{.status = reply.status, .error = "None", .detail = {}, .result = {}};
        Shared::RemoteResponse<Shared::GameActionResult> read;
        if (reply.status != 200 || Json::Read(reply.body, read) != JsonRead::Done)
            return answer.error = "HTTP " + std::to_string(reply.status), answer;
        answer.error = read.Code.ToString();
        answer.detail = read.Message.Text();
        if (read.Result)
            answer.result = *read.Result;
        return answer;
    }
    void Take(Player& player, const Answer& answer)
    {
        ASSERT_EQ(answer.error, "None") << answer.detail;
        player.updateCount = std::to_string(answer.result.UpdateCount);
        ASSERT_EQ(Json::Read(answer.result.Data, player.save), JsonRead::Done);
    }
    void Refresh(Player& player) { Take(player, Send(player, "ensureuserdata", "{}")); }
    void Act(Player& player, const std::string& path, const std::string& body)
    {
        Take(player, Send(player, path, body));
    }

    // Gives the player what his case needs, behind the service's back.
    template <class Edit>
    void Change(Player& player, Edit edit)
    {
        edit(player.save);
        Database(folder / "service.db")
            .Do("UPDATE save SET data = ? WHERE user = ?", Json::Write(player.save), player.id);
    }

    static std::string Won(int map, const std::string& battle = "first")
    {
        GameResult result;
        result.clear = true;
        result.mapID = map;
        result.wave = 20;
        result.battleId = battle;
        return R"({"result":)" + Json::Write(result) + "}";
    }
    static std::string Start(int map) { return R"({"mapId":)" + std::to_string(map) + "}"; }

    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("service-test-" + std::to_string(getpid()));
    std::unique_ptr<LocalService> service = std::make_unique<LocalService>(folder);
};
