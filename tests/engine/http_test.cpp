/*
 * Runs HttpServer and the Http client against each other in one process, over the loopback
 * address. Await and Failure step Loop until a request's task is done and then give its reply or
 * the class of its exception; Echo answers with what it was sent, so that a reply shows how the
 * request arrived. Stranger goes around the client and writes raw bytes, for callers that are
 * silent, slow, greedy or wrong. Its Hear blocks the thread, so where a reply needs frames it runs
 * on a second thread while the test goes on stepping.
 */
#include "engine/http/http_server.h"
#include "engine/http/listen.h"
#include "engine/text/type_name.h"

#include <gtest/gtest.h>
#include <netinet/in.h>
#include <sys/resource.h>
#include <sys/socket.h>
#include <unistd.h>

#include <list>
#include <thread>

namespace {

class HttpTest : public testing::Test
{
protected:
    // Runs after the test body has returned, when its servers and tasks are already gone.
    void TearDown() override { Loop::Reset(); }

    // Frames pass until the reply is there.
    static HttpReply Await(const Task<HttpReply>& task)
    {
        while (!task.IsDone())
            Loop::Step();
        HttpReply reply;
        // The task is done, so take runs to its end within the call and reply is filled before it
        // is returned. Both values come in as parameters because those live in the coroutine's own
        // frame, unlike the captures of a temporary lambda.
        const auto take = [](Task<HttpReply> from, HttpReply* to) -> Task<> { *to = co_await from; };
        take(task, &reply);
        return reply;
    }
    // The class of what it throws.
    static std::string Failure(const Task<HttpReply>& task)
    {
        while (!task.IsDone())
            Loop::Step();
        // The name stays "none" if the task ends with a reply. The exception is caught by
        // reference, so typeid sees the class that was thrown and not std::exception.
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
Task<HttpReply> Echo(HttpRequest request)
{
    HttpReply reply{.body = request.method + " " + request.path};
    for (const auto& [name, value] : request.query)
        reply.body += "?" + name + "=" + value;
    // A header that did not arrive leaves no trace in the reply, which is how a test sees that it
    // was not sent.
    for (const char* name : {"Token", "Nickname", "GuildId", "content-type"})
        if (const std::string* value = FindHeader(request.headers, name))
            reply.body += "|" + std::string(name) + "=" + *value;
    reply.body += "|" + request.body;
    co_return reply;
}

TEST_F(HttpTest, CarriesHeadersAndBodies)
{
    const HttpServer server(Echo);
    // A header without a value, as GuildId here, is not sent at all. The percent-encoded name
    // reaches the handler decoded, and a post that names no content type goes out as JSON.
    EXPECT_EQ(
        Await(Http::Post(server.Address() + "/user/load",
                         {{"Token", "abc"}, {"Nickname", "%ED%95%9C"}, {"GuildId", std::nullopt}}, "{\"이름\":1}"))
            .body,
        "POST /user/load|Token=abc|Nickname=한|content-type=application/json; charset=utf-8|{\"이름\":1}");
    EXPECT_EQ(Await(Http::Post(server.Address() + "/a", {}, "")).body,
              "POST /a|content-type=application/json; charset=utf-8|");
    EXPECT_EQ(Await(Http::Get(server.Address() + "/time")).body, "GET /time|");
    // The query arrives decoded, an empty value is kept, and the order is not that of the address:
    // b comes before projectId.
    EXPECT_EQ(Await(Http::Get(server.Address() + "/a?projectId=x%26y&b=")).body, "GET /a?b=?projectId=x&y|");
}

TEST_F(HttpTest, BodiesHaveALimitHoweverTheyCome)
{
    const HttpServer server(Echo);
    const std::string address = server.Address() + "/";
    // Exactly the largest size still passes; one byte more gives 413.
    const std::string largest(HttpServer::kLargestBody, 'x');
    EXPECT_EQ(Await(Http::Post(address, {{"Content-Type", "text/plain"}}, largest)).body,
              "POST /|content-type=text/plain|" + largest);
    EXPECT_EQ(Await(Http::Post(address, {}, largest + "x")).status, 413);
    // A chunked body has no Content-Length to hold against the limit, hence 411 and not 413.
    EXPECT_EQ(Await(Http::Post(address, {{"Transfer-Encoding", "chunked"}}, largest + "x")).status, 411);
    // Forms in parts and packed bodies are turned down by their headers with 415, although both
    // are tiny.
    EXPECT_EQ(Await(Http::Post(address, {{"Content-Type", "multipart/form-data; boundary=a"}}, "--a--")).status, 415);
    EXPECT_EQ(Await(Http::Post(address, {{"Content-Encoding", "gzip"}}, "packed")).status, 415);
    // Headers have a limit of their own: a value of more than 8192 characters gives 431.
    EXPECT_EQ(Await(Http::Post(address, {{"Range", "bytes=" + std::string(8192, '0')}}, "")).status, 431);
}

TEST_F(HttpTest, EveryStatusIsAReplyInALaterFrame)
{
    // The path chooses the status: "/204" loses its slash and becomes 204. "/fails" throws before
    // there is a reply, which the caller sees as a 500 with an empty body, without the text of the
    // exception.
    const HttpServer server([](HttpRequest request) -> Task<HttpReply> {
        if (request.path == "/fails")
            throw std::runtime_error("no such table");
        HttpReply reply{.headers = {{"Location", "/200"}}, .body = "text"};
        reply.status = std::stoi(request.path.substr(1));
        co_return reply;
    });
    for (int status : {200, 204, 302, 401, 409, 426, 500}) {
        const Task<HttpReply> task = Http::Get(server.Address() + "/" + std::to_string(status));
        // No frame has passed since the call, so the task is still open however fast the server
        // is.
        EXPECT_FALSE(task.IsDone());
        const HttpReply reply = Await(task);
        // Statuses such as 401 and 500 come back as replies, not as exceptions, and a 302 is
        // handed over as it is instead of being followed to its Location.
        EXPECT_EQ(reply.status, status);
        EXPECT_EQ(*FindHeader(reply.headers, "location"), "/200");
        // By the HTTP standard a 204 carries no body, so the handler's "text" does not arrive.
        EXPECT_EQ(reply.body, status == 204 ? "" : "text");
    }
    const HttpReply failed = Await(Http::Get(server.Address() + "/fails"));
    EXPECT_EQ(failed.status, 500);
    EXPECT_EQ(failed.body, "");
}

TEST_F(HttpTest, FailuresAreOfThreeKinds)
{
    // Nobody completes it, so a handler that returns it leaves its caller waiting. It is declared
    // before the server and so outlives the handler that refers to it.
    const Completion<HttpReply> never;
    const HttpServer server([&](const HttpRequest&) { return never; });
    EXPECT_EQ(Failure(Http::Get(server.Address(), {}, 0.1f)), "TaskTimedOut");

    const std::string gone = HttpServer(Echo).Address(); // nobody listens there any more
    EXPECT_EQ(Failure(Http::Get(gone)), "HttpFailure");

    // These lack a scheme or a host or name another scheme than http. They fail as HttpBadRequest,
    // apart from HttpFailure, which stands for a server that could not be reached.
    for (const char* address : {"", "/user/load", "127.0.0.1/a", "ftp://127.0.0.1/a", "file:///etc/passwd", "http://"})
        EXPECT_EQ(Failure(Http::Get(address)), "HttpBadRequest") << address;
    // A line break inside a value would end the header and begin another one, so the client
    // refuses it.
    EXPECT_EQ(Failure(Http::Get(server.Address(), {{"Token", "a\r\nAdmin: 1"}})), "HttpBadRequest");
    // The port is still taken by the first server, and the constructor of the second reports that
    // by throwing.
    EXPECT_THROW(HttpServer(Echo, server.Port()), std::runtime_error);
}

TEST_F(HttpTest, ManyRequestsRunAtATime)
{
    // If fewer than 20 requests could be open at a time, waiting would not get to 20 and no
    // handler would go on.
    constexpr int kRequests = 20;
    int waiting = 0;
    const HttpServer server([&](HttpRequest request) -> Task<HttpReply> {
        ++waiting;
        co_await Until([&] { return waiting == kRequests; }); // none is answered before all have come
        co_return HttpReply{.body = request.path};
    });
    std::vector<Task<HttpReply>> tasks;
    for (int i = 0; i < kRequests; ++i)
        tasks.push_back(Http::Get(server.Address() + "/" + std::to_string(i)));
    // The tasks are awaited in the order of their start, whatever order they end in, and each must
    // hold the reply to its own path.
    for (int i = 0; i < kRequests; ++i)
        EXPECT_EQ(Await(tasks[i]).body, "/" + std::to_string(i));
}

// A socket of its own, which says what it likes.
class Stranger
{
public:
    // Connects at once with a blocking socket; the port and address are turned into network byte
    // order first.
    explicit Stranger(const HttpServer& server) : connection(socket(AF_INET, SOCK_STREAM, 0))
    {
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        address.sin_port = htons(static_cast<uint16_t>(server.Port()));
        EXPECT_EQ(connect(connection, reinterpret_cast<sockaddr*>(&address), sizeof address), 0);
    }
    // A copy would close the same descriptor a second time. The tests therefore keep many of them
    // in a std::list, which builds them in place and does not move them.
    Stranger(const Stranger&) = delete;
    ~Stranger() { close(connection); }

    // The server may have hung up already. Without MSG_NOSIGNAL, writing then would raise SIGPIPE
    // and end the whole test program; so the send just fails, and the result is ignored.
    void Say(std::string_view text) const { send(connection, text.data(), text.size(), MSG_NOSIGNAL); }
    // recv gives 0 when the other side closes and -1 on an error such as a reset; both end the
    // loop, and what came before is returned.
    std::string Hear() const // until the other side ends
    {
        std::string all;
        char text[4096];
        for (ssize_t size; (size = recv(connection, text, sizeof text, 0)) > 0;)
            all.append(text, static_cast<size_t>(size));
        return all;
    }

private:
    int connection;
};

TEST_F(HttpTest, SilentCallersHoldUpNobody)
{
    Http::AllowManyFiles();
    rlimit files{};
    getrlimit(RLIMIT_NOFILE, &files);
    // The low limit holds just while the server is made, which settles its share then: a quarter,
    // 3200 / 4 = 800. The old limit must be back before this process opens 900 sockets of its own.
    // rlim_max stays as it was, because a lowered hard limit cannot be raised again without
    // special rights.
    const rlimit few{.rlim_cur = 3200, .rlim_max = files.rlim_max}; // so that 800 may be open
    setrlimit(RLIMIT_NOFILE, &few);
    const HttpServer server(Echo);
    setrlimit(RLIMIT_NOFILE, &files);
    std::list<Stranger> silent;
    const auto start = std::chrono::steady_clock::now();
    for (int i = 0; i < 900; ++i) { // more than may be open
        // Odd callers stop in the middle of the request line, even ones say nothing.
        silent.emplace_back(server).Say(i % 2 ? "POST / HT" : "");
        // After every hundredth caller an ordinary request must still get through, the last time
        // when all 900 are connected.
        if (i % 100 == 99) {
            EXPECT_EQ(Await(Http::Get(server.Address())).status, 200);
        }
    }
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(9)); // each has ten to say something
}

TEST_F(HttpTest, HalfOfManyLongRequestsIsNotKept)
{
    const HttpServer server(Echo);
    std::list<Stranger> many;
    const auto start = std::chrono::steady_clock::now();
    // 210 times 20'000 bytes make 4.2 million, while each request has announced 250'000 and so
    // stays unfinished.
    for (int i = 0; i < 210; ++i) // together just more than is kept
        many.emplace_back(server).Say("POST / HTTP/1.1\r\nContent-Length: 250000\r\n\r\n" + std::string(20'000, 'x'));
    EXPECT_EQ(Await(Http::Get(server.Address())).status, 200);
    // The oldest one had to make room: its connection is closed without a reply.
    EXPECT_EQ(many.front().Hear(), "");
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(9)); // before its time is up
}

TEST_F(HttpTest, ManyLongRequestsAtOnceAreAnsweredOrTurnedDown)
{
    const HttpServer server(Echo);
    std::list<Stranger> many;
    for (int i = 0; i < 160; ++i) // together more than is kept
        many.emplace_back(server);
    // 160 requests of this size make 40 million bytes.
    const std::string request = "POST / HTTP/1.1\r\nContent-Length: 250000\r\n\r\n" + std::string(250'000, 'x');
    {
        // The threads are joined at the end of this block. Until then no frame passes, so the
        // server has to read or cut off the requests without the help of Loop.
        std::vector<std::jthread> all; // faster than they can be read one after another
        for (const Stranger& stranger : many)
            all.emplace_back([&] { stranger.Say(request); });
    }
    EXPECT_EQ(Await(Http::Get(server.Address())).status, 200);
    std::atomic<bool> isOver = false;
    // Hear waits for the end of each connection, while the answers need frames. So it runs here,
    // and the test's own thread steps the loop until isOver is set.
    const std::jthread listening([&] {
        for (const Stranger& stranger : many)
            EXPECT_NE(stranger.Hear(), "");
        isOver = true;
    });
    while (!isOver)
        Loop::Step();
}

TEST_F(HttpTest, RepliesThatNobodyReadsAreNotKept)
{
    // 8 MiB; the seven replies below make 56 MiB together.
    constexpr size_t kLength = 8 << 20;
    const HttpServer server([](HttpRequest request) -> Task<HttpReply> {
        co_return HttpReply{.body = std::string(request.path == "/long" ? kLength : 0, 'x')};
    });
    std::list<Stranger> deaf;
    const auto start = std::chrono::steady_clock::now();
    for (int i = 0; i < 7; ++i) // together more than is kept
        deaf.emplace_back(server).Say("GET /long HTTP/1.1\r\n\r\n");
    EXPECT_EQ(Await(Http::Get(server.Address())).status, 200);
    // A whole reply would be longer than kLength, as Hear takes in the headers too. Less means
    // that the oldest was cut off.
    EXPECT_LT(deaf.front().Hear().size(), kLength);
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(9)); // before its time is up
}

TEST_F(HttpTest, WhoTricklesIsShutOut)
{
    const HttpServer server(Echo);
    const Stranger slow(server);
    const auto start = std::chrono::steady_clock::now();
    // Ten bytes a second would take more than eight minutes for the 5000 announced, with no long
    // silence in between, so a limit on silence alone would not end it. Declared after slow, the
    // thread is stopped and joined before the socket closes.
    std::jthread trickle([&slow](const std::stop_token& stop) {
        slow.Say("POST / HTTP/1.1\r\nContent-Length: 5000\r\n\r\n");
        while (!stop.stop_requested()) {
            slow.Say("x");
            std::this_thread::sleep_for(std::chrono::milliseconds(100));
        }
    });
    EXPECT_EQ(slow.Hear(), "");
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(20));
}

TEST_F(HttpTest, NonsenseIsTurnedDown)
{
    const HttpServer server(Echo);
    // In turn: a request line without a path, an empty one, a negative length, a length too large
    // for 64 bits, and an unknown method.
    for (const char* text :
         {"GET\r\n\r\n", "\r\n\r\n", "POST / HTTP/1.1\r\nContent-Length: -7\r\n\r\n",
          "GET / HTTP/1.1\r\nContent-Length: 99999999999999999999999\r\n\r\n", "BREW / HTTP/1.1\r\n\r\n"}) {
        const Stranger stranger(server);
        stranger.Say(text);
        std::string heard;
        std::atomic<bool> hasHeard = false;
        // heard is written before the atomic hasHeard is set, so the test's thread may read it
        // once it sees true.
        const std::jthread listening([&] {
            heard = stranger.Hear();
            hasHeard = true;
        });
        while (!hasHeard)
            Loop::Step();
        // Hanging up without a word is as good as a status of the 4xx kind; anything else fails.
        EXPECT_TRUE(heard.empty() || heard.starts_with("HTTP/1.1 4")) << text << heard;
    }
    EXPECT_EQ(Await(Http::Get(server.Address())).status, 200);
}

// Ends while one request is handled and another has only just arrived.
TEST_F(HttpTest, AServerThatEndsAnswersWhoStillWaits)
{
    const Completion<HttpReply> never;
    bool isHandled = false;
    auto server = std::make_unique<HttpServer>([&](const HttpRequest&) {
        isHandled = true;
        return never;
    });
    const Task<HttpReply> first = Http::Get(server->Address());
    while (!isHandled)
        Loop::Step();
    const Task<HttpReply> second = Http::Get(server->Address());
    // Time passes but no frame does: the second request gets to the server and is not yet given to
    // the handler.
    std::this_thread::sleep_for(std::chrono::milliseconds(50));
    server.reset();
    // The replies are picked up by later frames, although the server is gone by then.
    EXPECT_EQ(Await(first).status, 503);
    EXPECT_EQ(Await(second).status, 503);
}

// A socket that takes requests and never answers sees when its caller is gone.
TEST_F(HttpTest, EndingTheTaskCutsTheTransferOff)
{
    const int listening = socket(AF_INET, SOCK_STREAM, 0);
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof address;
    ASSERT_EQ(bind(listening, reinterpret_cast<sockaddr*>(&address), size), 0);
    // The port in address was left 0, so the system has chosen a free one; getsockname below reads
    // which.
    ASSERT_EQ(listen(listening, 1), 0);
    getsockname(listening, reinterpret_cast<sockaddr*>(&address), &size);

    const auto caller = [](std::string url) -> Task<> { co_await Http::Get(url); };
    const Task<> task = caller("http://127.0.0.1:" + std::to_string(ntohs(address.sin_port)));
    // Blocks until the client has connected, so the transfer must get going without a frame.
    const int connection = accept(listening, nullptr, nullptr);
    // Keeps a failing test from hanging: after five seconds recv gives -1, whereas a closed
    // connection gives 0.
    const timeval patience{.tv_sec = 5, .tv_usec = 0};
    setsockopt(connection, SOL_SOCKET, SO_RCVTIMEO, &patience, sizeof patience);
    char request[4096];
    EXPECT_GT(recv(connection, request, sizeof request, 0), 0);
    // Just the outer task is stopped; the Http::Get that it awaits must end with it and close the
    // connection.
    task.Stop();
    EXPECT_EQ(recv(connection, request, sizeof request, 0), 0); // closed, not timed out
    close(connection);
    close(listening);
}

TEST(Http, NamesAndEncoding)
{
    EXPECT_EQ(Http::StatusName(409), "Conflict");
    EXPECT_EQ(Http::StatusName(500), "InternalServerError");
    // A status without a known name gives its number as text.
    EXPECT_EQ(Http::StatusName(599), "599");
    // Letters, digits and -._~ stay. A space becomes %20 and not +, and 한 becomes the three bytes
    // of its UTF-8 form.
    EXPECT_EQ(Http::PercentEncode("aZ9-._~ +/한"), "aZ9-._~%20%2B%2F%ED%95%9C");
}

} // namespace
