#include "engine/http/http_server.h"
#include "engine/text/type_name.h"

#include <gtest/gtest.h>

#include <atomic>

namespace {

class HttpTest : public testing::Test
{
protected:
    void TearDown() override { Loop::Reset(); }

    // Frames pass until the reply is there.
    static HttpReply Await(const Task<HttpReply>& task)
    {
        while (!task.IsDone())
            Loop::Step();
        HttpReply reply;
        const auto take = [](Task<HttpReply> from, HttpReply* to) -> Task<> { *to = co_await from; };
        take(task, &reply);
        return reply;
    }
    // The class of what it throws.
    static std::string Failure(const Task<HttpReply>& task)
    {
        while (!task.IsDone())
            Loop::Step();
        std::string name = "none";
        const auto take = [](Task<HttpReply> from, std::string* to) -> Task<> {
            try {
                co_await from;
            } catch (const std::exception& error) {
                *to = TypeName(typeid(error));
            }
        };
        take(task, &name);
        return name;
    }
};

// Writes what arrived into the reply.
HttpReply Echo(const HttpRequest& request)
{
    HttpReply reply{.body = request.method + " " + request.path};
    for (const char* name : {"Token", "Nickname", "GuildId", "content-type"})
        if (const std::string* value = FindHeader(request.headers, name))
            reply.body += "|" + std::string(name) + "=" + *value;
    reply.body += "|" + request.body;
    return reply;
}

TEST_F(HttpTest, CarriesHeadersAndBodies)
{
    const HttpServer server(Echo);
    EXPECT_EQ(
        Await(Http::Post(server.Address() + "/user/load",
                         {{"Token", "abc"}, {"Nickname", "%ED%95%9C"}, {"GuildId", std::nullopt}}, "{\"이름\":1}"))
            .body,
        "POST /user/load|Token=abc|Nickname=한|content-type=application/json; charset=utf-8|{\"이름\":1}");
    EXPECT_EQ(Await(Http::Post(server.Address() + "/a", {}, "")).body,
              "POST /a|content-type=application/json; charset=utf-8|");
    EXPECT_EQ(Await(Http::Get(server.Address() + "/time")).body, "GET /time|");
    const std::string large(3'000'000, 'x');
    EXPECT_EQ(Await(Http::Post(server.Address() + "/", {{"Content-Type", "text/plain"}}, large)).body,
              "POST /|content-type=text/plain|" + large);
}

TEST_F(HttpTest, EveryStatusIsAReplyInALaterFrame)
{
    const HttpServer server([](const HttpRequest& request) -> HttpReply {
        if (request.path == "/fails")
            throw std::runtime_error("no such table");
        return {.status = std::stoi(request.path.substr(1)), .headers = {{"Location", "/200"}}, .body = "text"};
    });
    for (int status : {200, 204, 302, 401, 409, 426, 500}) {
        const Task<HttpReply> task = Http::Get(server.Address() + "/" + std::to_string(status));
        EXPECT_FALSE(task.IsDone());
        const HttpReply reply = Await(task);
        EXPECT_EQ(reply.status, status);
        EXPECT_EQ(*FindHeader(reply.headers, "location"), "/200");
        EXPECT_EQ(reply.body, status == 204 ? "" : "text");
    }
    const HttpReply failed = Await(Http::Get(server.Address() + "/fails"));
    EXPECT_EQ(failed.status, 500);
    EXPECT_EQ(failed.body, "");
}

TEST_F(HttpTest, FailuresAreOfThreeKinds)
{
    std::atomic<bool> answer = false;
    HttpServer server([&](const HttpRequest&) -> HttpReply {
        answer.wait(false);
        return {};
    });
    EXPECT_EQ(Failure(Http::Get(server.Address(), {}, 0.1f)), "TaskTimedOut");
    answer = true;
    answer.notify_all();

    const std::string gone = HttpServer(Echo).Address(); // nobody listens there any more
    EXPECT_EQ(Failure(Http::Get(gone)), "HttpFailure");

    for (const char* address : {"", "/user/load", "127.0.0.1/a", "ftp://127.0.0.1/a", "file:///etc/passwd", "http://"})
        EXPECT_EQ(Failure(Http::Get(address)), "HttpBadRequest") << address;
    EXPECT_EQ(Failure(Http::Get(server.Address(), {{"Token", "a\r\nAdmin: 1"}})), "HttpBadRequest");
    EXPECT_THROW(HttpServer(Echo, server.Port()), std::runtime_error);
}

TEST_F(HttpTest, ManyRequestsRunAtATime)
{
    std::atomic<int> waiting = 0;
    const HttpServer server([&](const HttpRequest& request) -> HttpReply {
        ++waiting;
        while (waiting < 4) // none is answered before all have come
            std::this_thread::yield();
        return {.body = request.path};
    });
    std::vector<Task<HttpReply>> tasks;
    for (int i = 0; i < 4; ++i)
        tasks.push_back(Http::Get(server.Address() + "/" + std::to_string(i)));
    for (int i = 0; i < 4; ++i)
        EXPECT_EQ(Await(tasks[i]).body, "/" + std::to_string(i));
}

TEST(Http, NamesAndEncoding)
{
    EXPECT_EQ(Http::StatusName(409), "Conflict");
    EXPECT_EQ(Http::StatusName(500), "InternalServerError");
    EXPECT_EQ(Http::StatusName(599), "599");
    EXPECT_EQ(Http::PercentEncode("aZ9-._~ +/한"), "aZ9-._~%20%2B%2F%ED%95%9C");
}

} // namespace
