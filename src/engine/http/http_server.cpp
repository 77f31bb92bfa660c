// One thread serves all connections, each in a coroutine: a silent one costs some memory, not a thread. Boost.Beast
// reads the heads of requests. Whole requests go to the main thread, and the replies come back the same way. Each
// connection carries one, and each stage of it has a time limit.
//
// When connections or memory run out, the connection that has been slow for the longest is closed for the next one.
#include "engine/http/http_server.h"

#include "engine/device/log.h"
#include "engine/http/listen.h"
#include "engine/text/strings.h"
#include "engine/text/type_name.h"

#include <boost/asio/co_spawn.hpp>
#include <boost/asio/detached.hpp>
#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/read.hpp>
#include <boost/asio/redirect_error.hpp>
#include <boost/asio/steady_timer.hpp>
#include <boost/asio/use_awaitable.hpp>
#include <boost/asio/write.hpp>
#include <boost/beast/core/flat_buffer.hpp>
#include <boost/beast/core/tcp_stream.hpp>
#include <boost/beast/http/empty_body.hpp>
#include <boost/beast/http/parser.hpp>
#include <boost/beast/http/read.hpp>
#include <fmt/format.h>

#include <charconv>
#include <list>
#include <thread>

namespace {

namespace asio = boost::asio;
namespace http = boost::beast::http;
using asio::ip::tcp;
using boost::system::error_code;

constexpr std::chrono::seconds kPatience(10);    // for a request to arrive, and for a reply to be read
constexpr std::chrono::seconds kLastPatience(1); // for the other side to close, and for what is open when it ends
constexpr std::chrono::milliseconds kPause(10);  // before it looks again whether there is a place
constexpr size_t kMostOpen = 4000;               // more than the service lets wait for an answer
constexpr size_t kUsualHead = 2 << 10, kLongestHead = 8 << 10; // bytes; the game's own have half of one
constexpr size_t kMostMoving = 48 << 20;                       // bytes of requests that arrive and replies that leave
constexpr size_t kMostHandled = 32 << 20;                      // bytes of requests that are being handled
constexpr size_t kSmall = 16 << 10;                            // smaller requests and replies don't count

std::string Decode(std::string_view text) // %XX
{
    std::string plain;
    while (!text.empty()) {
        unsigned char code = 0;
        const bool isCode = text[0] == '%' && text.size() > 2 &&
                            std::from_chars(text.data() + 1, text.data() + 3, code, 16).ptr == text.data() + 3;
        plain += isCode ? static_cast<char>(code) : text[0];
        text.remove_prefix(isCode ? 3 : 1);
    }
    return plain;
}

using Head = http::request<http::empty_body>;

HttpRequest Translate(const Head& head)
{
    const auto plain = [](boost::string_view text) { return std::string_view(text.data(), text.size()); };
    const std::string_view target = plain(head.target());
    const size_t end = std::min(target.find('?'), target.size());
    HttpRequest request{.method = head.method_string().to_string(), .path = Decode(target.substr(0, end))};
    for (const std::string_view part : Split(target.substr(std::min(end + 1, target.size())), '&')) {
        const size_t equals = std::min(part.find('='), part.size());
        const std::string value = ReplaceAll(part.substr(std::min(equals + 1, part.size())), "+", " ");
        if (!part.empty())
            request.query.emplace(Decode(part.substr(0, equals)), Decode(value));
    }
    for (const auto& field : head)
        request.headers.push_back({field.name_string().to_string(), Decode(plain(field.value()))});
    return request;
}

// 200, or the status with which to refuse what can't come from the game. Throws when the connection has ended.
int Judge(const Head& head, const error_code& problem)
{
    if (problem == http::error::body_limit)
        return 413;
    if (problem == http::error::header_limit)
        return 431;
    if (problem && problem.category() == make_error_code(http::error::bad_method).category())
        return 400;
    if (problem)
        throw boost::system::system_error(problem);
    if (head.method() != http::verb::get && head.method() != http::verb::post)
        return 405;
    if (head.chunked())
        return 411;
    const bool isPlain =
        head.count(http::field::content_encoding) == 0 && !head[http::field::content_type].starts_with("multipart/");
    return isPlain ? 200 : 415;
}

std::string ToText(const HttpReply& reply)
{
    constexpr int kNoContent = 204;
    std::string text =
        fmt::format("HTTP/1.1 {} {}\r\nConnection: close\r\n", reply.status, Http::StatusName(reply.status));
    for (const HttpHeader& header : reply.headers)
        if (header.value)
            text += header.name + ": " + *header.value + "\r\n";
    if (reply.status == kNoContent)
        return text + "\r\n";
    if (!reply.body.empty() && !FindHeader(reply.headers, "Content-Type"))
        text += "Content-Type: application/json; charset=utf-8\r\n";
    return text + fmt::format("Content-Length: {}\r\n\r\n", reply.body.size()) + reply.body;
}

struct Guest
{
    enum Stage : uint8_t
    {
        Reading,
        Handled, // by the main thread; counts as open even if the caller hangs up, or requests could pile up
        Writing,
        Leaving // all is sent; closing before the other side has would cut the reply short
    };

    Guest(tcp::socket socket, const tcp::endpoint& from)
        : stream(std::move(socket)), answered(stream.get_executor(), asio::steady_timer::time_point::max()),
          address(htonl(from.address().to_v4().to_uint()))
    {
    }

    boost::beast::tcp_stream stream;
    asio::steady_timer answered;    // cancelled when the reply is there
    HttpReply reply{.status = 503}; // unless the main thread has another
    const uint32_t address;
    Stage stage = Reading;
    size_t moving = 0; // bytes
};

} // namespace

class HttpServer::Implementation : public std::enable_shared_from_this<Implementation>
{
public:
    Implementation(Handler newHandler, int& port)
        : handler(std::move(newHandler)), acceptor(context, tcp::v4(), Http::Listen(port))
    {
    }

    void Start() // not before somebody owns it, or the first requests would be nobody's
    {
        asio::co_spawn(context, Accept(), asio::detached);
        thread = std::thread([this] {
            context.run();
            context.restart();
            context.run_for(kLastPatience); // for the replies that Close sends
        });
    }

    void Stop() // on the main thread
    {
        isStopping = true;
        for (const Task<>& task : std::exchange(running, {}))
            task.Stop();
        asio::post(context, [this] { Close(); });
        thread.join();
    }

private:
    // ---- On the main thread

    static Task<> Handle(std::shared_ptr<Implementation> server, std::weak_ptr<Guest> guest, HttpRequest request)
    {
        const std::string name = request.method + " " + request.path;
        HttpReply reply;
        try {
            reply = co_await server->handler(std::move(request));
        } catch (const TaskEnded&) {
            reply.status = 503;
        } catch (const std::exception& error) {
            Log::Error("{} failed: {}: {}", name, TypeName(typeid(error)), error.what());
            reply.status = 500;
        }
        asio::post(server->context, [guest, reply = std::move(reply)]() mutable {
            if (const auto asking = guest.lock()) {
                asking->reply = std::move(reply);
                asking->answered.cancel();
            }
        });
    }
    void Take(std::weak_ptr<Guest> guest, HttpRequest request)
    {
        if (isStopping)
            return;
        std::erase_if(running, [](const Task<>& task) { return task.IsDone(); });
        running.push_back(Handle(shared_from_this(), std::move(guest), std::move(request)));
    }

    // ---- On the thread of its own

    asio::awaitable<void> Accept()
    {
        asio::steady_timer pause(context);
        while (acceptor.is_open()) {
            tcp::endpoint from;
            error_code problem;
            tcp::socket socket =
                co_await acceptor.async_accept(from, asio::redirect_error(asio::use_awaitable, problem));
            if (!problem)
                asio::co_spawn(context, Serve(std::make_shared<Guest>(std::move(socket), from)), asio::detached);
            // Wait while the process has no file left, or every open connection waits for its reply.
            while (acceptor.is_open() && (problem || (guests.size() >= mostOpen && !CutSlowest(0)))) {
                pause.expires_after(kPause);
                co_await pause.async_wait(asio::use_awaitable);
                problem = {};
            }
        }
    }

    asio::awaitable<void> Serve(std::shared_ptr<Guest> guest)
    {
        const auto place = guests.insert(guests.end(), guest);
        try {
            HttpRequest request;
            const int status = co_await Hear(*guest, request);
            if (status == 200)
                co_await Ask(guest, std::move(request));
            else
                guest->reply.status = status;
            co_await Answer(*guest);
        } catch (const std::exception&) { // the connection was closed, by the caller or by CutSlowest
        }
        Move(*guest, 0);
        guests.erase(place);
    }

    // Reads the request. Gives 200, or the status with which to refuse it.
    asio::awaitable<int> Hear(Guest& guest, HttpRequest& request)
    {
        guest.stream.expires_after(kPatience);
        http::request_parser<http::empty_body> parser;
        parser.header_limit(kLongestHead);
        parser.body_limit(kLargestBody);
        boost::beast::flat_buffer buffer;
        buffer.reserve(kUsualHead);
        error_code problem;
        co_await http::async_read_header(guest.stream, buffer, parser,
                                         asio::redirect_error(asio::use_awaitable, problem));
        if (const int status = Judge(parser.get(), problem); status != 200)
            co_return status;
        request = Translate(parser.get());
        request.address = guest.address;
        const size_t length = parser.content_length().value_or(0);
        Move(guest, length);
        request.body.resize(length);
        const size_t come = asio::buffer_copy(asio::buffer(request.body), buffer.data());
        if (come < length)
            co_await asio::async_read(guest.stream, asio::buffer(request.body) + come, asio::use_awaitable);
        const bool isTooMuch = length > kSmall && handled + length > kMostHandled;
        co_return isTooMuch ? 503 : 200;
    }

    asio::awaitable<void> Ask(std::shared_ptr<Guest> guest, HttpRequest request)
    {
        const size_t length = request.body.size();
        Move(*guest, 0);
        handled += length;
        guest->stage = Guest::Handled;
        Post([weak = weak_from_this(), asking = std::weak_ptr(guest), request = std::move(request)]() mutable {
            if (const auto server = weak.lock())
                server->Take(std::move(asking), std::move(request));
        });
        error_code cancelled;
        co_await guest->answered.async_wait(asio::redirect_error(asio::use_awaitable, cancelled));
        handled -= length;
    }

    asio::awaitable<void> Answer(Guest& guest)
    {
        const std::string text = ToText(guest.reply);
        Move(guest, text.size());
        guest.stage = Guest::Writing;
        guest.stream.expires_after(kPatience);
        co_await asio::async_write(guest.stream, asio::buffer(text), asio::use_awaitable);
        guest.stage = Guest::Leaving;
        guest.stream.expires_after(kLastPatience);
        guest.stream.socket().shutdown(tcp::socket::shutdown_send);
        while (acceptor.is_open())
            co_await guest.stream.async_read_some(asio::buffer(rest), asio::use_awaitable);
    }

    // Notes how many bytes the guest is sending or getting. When all of them exceed the limit, the slowest are closed.
    void Move(Guest& guest, size_t bytes)
    {
        bytes = bytes > kSmall ? bytes : 0;
        moving += bytes - std::exchange(guest.moving, bytes);
        while (moving > kMostMoving && CutSlowest(1)) {
        }
    }

    // Closes the oldest connection that moves at least so many bytes. False when there is none.
    bool CutSlowest(size_t least)
    {
        const auto slowest = std::ranges::find_if(guests, [least](const auto& guest) {
            return guest->stage != Guest::Handled && guest->moving >= least && guest->stream.socket().is_open();
        });
        if (slowest == guests.end())
            return false;
        moving -= std::exchange((*slowest)->moving, 0);
        (*slowest)->stream.close();
        return true;
    }

    void Close() // callers who still wait for their reply get 503
    {
        acceptor.close();
        for (const auto& guest : guests) {
            guest->answered.cancel();
            if (guest->stage == Guest::Reading || guest->stage == Guest::Leaving)
                guest->stream.close();
        }
        context.stop();
    }

    const Handler handler;
    std::vector<Task<>> running; // of the main thread
    bool isStopping = false;     // likewise

    const size_t mostOpen = Http::LimitConnections(kMostOpen);
    asio::io_context context{1};
    tcp::acceptor acceptor;
    std::list<std::shared_ptr<Guest>> guests; // the oldest first
    size_t moving = 0, handled = 0;           // bytes
    std::array<char, 1 << 16> rest;           // takes what comes behind a request, which is ignored
    std::thread thread;
};

HttpServer::HttpServer(Handler handler, int wantedPort) : port(wantedPort)
{
    implementation = std::make_shared<Implementation>(std::move(handler), port);
    implementation->Start();
}

HttpServer::~HttpServer()
{
    implementation->Stop();
}
