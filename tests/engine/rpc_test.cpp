#include "engine/rpc/rpc.h"
#include "engine/time/async.h"

#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <unistd.h>

#include <thread>

namespace {

class RpcTest : public testing::Test
{
protected:
    ~RpcTest() override { Loop::Reset(); }

    static void Step(float seconds = 0.001f)
    {
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
        Loop::Step(seconds);
    }
    // None, and what went wrong in `failure`, when it does not open.
    std::shared_ptr<RpcStream> Open(int port, float step = 0.001f)
    {
        std::shared_ptr<RpcStream> stream;
        const auto take = [](Task<std::shared_ptr<RpcStream>> from, std::shared_ptr<RpcStream>* to,
                             std::string* fault) -> Task<> {
            try {
                *to = co_await from;
            } catch (const RpcFailure& refused) {
                *fault = "status " + std::to_string(refused.code);
            } catch (const std::exception& other) {
                *fault = other.what();
            }
        };
        const Task<> opened = take(Rpc::Open("127.0.0.1:" + std::to_string(port), "/Hub/Connect"), &stream, &failure);
        while (!opened.IsDone())
            Step(step);
        return stream;
    }

    std::string failure;
    std::shared_ptr<RpcStream> served;
    Rpc::Server server{[this](const std::string& path, std::shared_ptr<RpcStream> stream) {
        EXPECT_EQ(path, "/Hub/Connect");
        served = std::move(stream);
        served->onMessage = [this](const std::string& message) { served->Write("you said " + message); };
        served->onClosed = [this](const RpcStatus&) { served = nullptr; };
    }};
};

TEST_F(RpcTest, CarriesMessagesInOrderUntilOneSideEndsIt)
{
    for (const bool isServersEnd : {true, false}) {
        const auto stream = Open(server.Port());
        ASSERT_TRUE(stream) << failure;
        std::string heard;
        int closed = 0;
        stream->onMessage = [&heard](const std::string& message) { heard += message + ";"; };
        stream->onClosed = [&closed](const RpcStatus&) { ++closed; };
        stream->Write("a");
        stream->Write(std::string("\0b", 2));
        while (heard.size() < 23)
            Step();
        EXPECT_EQ(heard, std::string("you said a;you said \0b;", 23));
        (isServersEnd ? served : stream)->Release();
        while (closed == 0 || served)
            Step();
        stream->Write("nobody hears this");
        EXPECT_EQ(closed, 1);
    }
}

TEST_F(RpcTest, CutsOffWhoDoesNotKeepUp)
{
    for (const auto& [count, size] : {std::pair(5000, 1000), {50, 1'000'000}}) {
        const auto stream = Open(server.Port());
        ASSERT_TRUE(stream) << failure;
        int heard = 0;
        bool isClosed = false;
        stream->onMessage = [&heard](const std::string&) { ++heard; };
        stream->onClosed = [&isClosed](const RpcStatus&) { isClosed = true; };
        while (!served)
            Step();
        int written = 0;
        while (!isClosed || served) { // on a busy machine the first lot may fit into all that lies between them
            for (int i = 0; i < count && served; ++i, ++written) // while the main thread reads nothing
                served->Write(std::string(static_cast<size_t>(size), 'x'));
            Step();
        }
        EXPECT_LT(heard, written);
    }
}

TEST_F(RpcTest, AnEndInOrderBringsTheLastWords)
{
    for (const bool isServersEnd : {true, false}) {
        const auto stream = Open(server.Port());
        ASSERT_TRUE(stream) << failure;
        while (!served)
            Step();
        size_t heard = 0;
        bool isClosed = false;
        const auto hear = [&heard](const std::string& message) { heard += message.size(); };
        (isServersEnd ? stream : served)->onMessage = hear;
        stream->onClosed = [&isClosed](const RpcStatus&) { isClosed = true; };
        RpcStream& ending = isServersEnd ? *served : *stream;
        for (int i = 0; i < 20; ++i)
            ending.Write(std::string(60'000, 'x'));
        ending.Close();
        ending.Write("more");
        while (!isClosed || served)
            Step();
        EXPECT_EQ(heard, 20u * 60'000);
    }
}

TEST_F(RpcTest, SaysWhyNothingOpens)
{
    EXPECT_FALSE(Open(1));
    EXPECT_EQ(failure, "status 14");

    const int frozen = socket(AF_INET, SOCK_STREAM, 0); // takes connections, and that is all
    sockaddr_in address{.sin_family = AF_INET, .sin_port = 0, .sin_addr = {htonl(INADDR_LOOPBACK)}, .sin_zero = {}};
    socklen_t size = sizeof address;
    ASSERT_EQ(bind(frozen, reinterpret_cast<sockaddr*>(&address), size), 0);
    ASSERT_EQ(listen(frozen, 1), 0);
    getsockname(frozen, reinterpret_cast<sockaddr*>(&address), &size);
    EXPECT_FALSE(Open(ntohs(address.sin_port), 0.1f));
    EXPECT_EQ(failure, "timed out");
    close(frozen);

    EXPECT_THROW(Rpc::Server([](const std::string&, const std::shared_ptr<RpcStream>&) {}, server.Port()),
                 std::runtime_error);
}

} // namespace
