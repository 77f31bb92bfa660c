#include "engine/http/listen.h"
#include "engine/rpc/rpc.h"
#include "engine/time/async.h"

#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <sys/resource.h>
#include <unistd.h>

#include <functional>
#include <list>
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
        served->Welcome();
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

// Speaks just enough of the protocol to open a stream, and takes nothing that comes on it.
class DeafCaller
{
public:
    explicit DeafCaller(int port, bool isSilent = false) : connection(socket(AF_INET, SOCK_STREAM, 0))
    {
        const sockaddr_in address{.sin_family = AF_INET,
                                  .sin_port = htons(static_cast<uint16_t>(port)),
                                  .sin_addr = {htonl(INADDR_LOOPBACK)},
                                  .sin_zero = {}};
        EXPECT_EQ(connect(connection, reinterpret_cast<const sockaddr*>(&address), sizeof address), 0);
        const timeval patience{.tv_sec = 2, .tv_usec = 0}; // with a server that has hung up, but not on everything
        setsockopt(connection, SOL_SOCKET, SO_SNDTIMEO, &patience, sizeof patience);
        if (isSilent)
            return;
        const std::string noWindow("\0\4\0\0\0\0", 6);
        std::string headers = "\x83\x86"; // a POST over http
        headers += '\4' + Text("/Hub/Connect") + '\1' + Text("here");
        headers += '\0' + Text("te") + Text("trailers") + '\0' + Text("content-type") + Text("application/grpc");
        const std::string all =
            "PRI * HTTP/2.0\r\n\r\nSM\r\n\r\n" + Frame('\4', '\0', '\0', noWindow) + Frame('\1', '\4', '\1', headers);
        send(connection, all.data(), all.size(), MSG_NOSIGNAL);
    }
    DeafCaller(const DeafCaller&) = delete;
    ~DeafCaller() { close(connection); }

    // More of the headers, as it would be if they never ended. False when nobody takes them any more.
    bool Babble() const
    {
        static const std::string more = Frame('\x9', '\0', '\1', std::string(16'000, 'x'));
        return send(connection, more.data(), more.size(), MSG_NOSIGNAL) == static_cast<ssize_t>(more.size());
    }

    bool IsCut() const
    {
        char heard[4096];
        ssize_t size = 0;
        while ((size = recv(connection, heard, sizeof heard, MSG_DONTWAIT)) > 0) {
        }
        return size == 0 || errno == ECONNRESET;
    }

private:
    static std::string Text(const std::string& text) { return static_cast<char>(text.size()) + text; }
    static std::string Frame(char type, char flags, char stream, const std::string& content)
    {
        return std::string{'\0',
                           static_cast<char>(content.size() >> 8),
                           static_cast<char>(content.size()),
                           type,
                           flags,
                           '\0',
                           '\0',
                           '\0',
                           stream} +
               content;
    }

    const int connection;
};

class RpcCrowdTest : public testing::Test
{
protected:
    RpcCrowdTest() { Http::AllowManyFiles(); }
    ~RpcCrowdTest() override
    {
        server.reset();
        Loop::Reset();
    }

    void WaitUntil(const std::function<bool()>& condition)
    {
        while (!condition()) {
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            Loop::Step(0.001f);
        }
    }

    std::vector<std::shared_ptr<RpcStream>> served;
    int closed = 0;
    std::unique_ptr<Rpc::Server> server =
        std::make_unique<Rpc::Server>([this](const std::string&, const std::shared_ptr<RpcStream>& stream) {
            served.push_back(stream);
            stream->onClosed = [this](const RpcStatus&) { ++closed; };
        });
};

TEST_F(RpcCrowdTest, StrangersMakeRoomAndThoseWhoAreKnownStay)
{
    const DeafCaller known(server->Port()), stranger(server->Port());
    WaitUntil([this] { return served.size() == 2; });
    served[0]->Welcome(); // whichever of them it is
    std::list<DeafCaller> crowd;
    for (int i = 0; i < 1100; ++i)
        crowd.emplace_back(server->Port(), true);
    WaitUntil([this] { return closed == 1; });
    EXPECT_NE(known.IsCut(), stranger.IsCut());
    const DeafCaller late(server->Port());
    WaitUntil([this] { return served.size() == 3; });
    EXPECT_FALSE(late.IsCut());
}

TEST_F(RpcCrowdTest, TheMostSilentOfThoseWhoAreKnownMakeRoom)
{
    server.reset();
    rlimit files{};
    getrlimit(RLIMIT_NOFILE, &files);
    const rlimit few{.rlim_cur = 400, .rlim_max = files.rlim_max}; // so that 75 may stay
    setrlimit(RLIMIT_NOFILE, &few);
    server = std::make_unique<Rpc::Server>([this](const std::string&, const std::shared_ptr<RpcStream>& stream) {
        stream->Welcome();
        served.push_back(stream);
        stream->onClosed = [this](const RpcStatus&) { ++closed; };
    });
    setrlimit(RLIMIT_NOFILE, &files);
    std::list<DeafCaller> callers;
    for (size_t i = 1; i <= 80; ++i) {
        callers.emplace_back(server->Port());
        WaitUntil([&] { return served.size() == i; });
    }
    WaitUntil([this] { return closed == 5; });
    EXPECT_EQ(std::ranges::count_if(callers, &DeafCaller::IsCut), 5);
    EXPECT_TRUE(std::all_of(callers.begin(), std::next(callers.begin(), 5), std::mem_fn(&DeafCaller::IsCut)));
}

TEST_F(RpcCrowdTest, WhoseHeadersNeverEndIsCutOff)
{
    for (const bool isKnown : {false, true}) {
        const DeafCaller caller(server->Port());
        WaitUntil([this, isKnown] { return served.size() == 1 + static_cast<size_t>(isKnown); });
        if (isKnown)
            served.back()->Welcome();
        int frames = 0;
        while (frames < 10'000 && caller.Babble())
            ++frames;
        EXPECT_LT(frames, 1000) << isKnown; // some are on their way
    }
}

TEST_F(RpcCrowdTest, WhoseStreamIsOverLeaves)
{
    const DeafCaller caller(server->Port());
    WaitUntil([this] { return served.size() == 1; });
    served[0]->Release();
    WaitUntil([this] { return closed == 1; });
    served[0]->Welcome(); // somebody was just finding out who he is
    const auto start = std::chrono::steady_clock::now();
    WaitUntil([&] { return caller.IsCut() || std::chrono::steady_clock::now() - start > std::chrono::seconds(9); });
    EXPECT_TRUE(caller.IsCut());
}

TEST_F(RpcCrowdTest, WhatNobodyTakesIsLittleAndSoonGone)
{
    constexpr int kCallers = 20, kEach = 30;
    const std::string message(100'000, 'x');
    std::list<DeafCaller> callers;
    for (int i = 0; i < kCallers; ++i)
        callers.emplace_back(server->Port());
    WaitUntil([this] { return served.size() == kCallers; });
    for (const auto& stream : served) {
        stream->Welcome();
        for (int i = 0; i < kEach; ++i) // less than a single one might have
            stream->Write(message);
    }
    WaitUntil([this] { return closed > 0; }); // together it is too much
    EXPECT_LT(closed, kCallers);
    const auto start = std::chrono::steady_clock::now();
    WaitUntil([this] { return closed == kCallers; });
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(20));
}

} // namespace
