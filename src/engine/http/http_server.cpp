// One thread waits for all connections at once: a silent one costs a few bytes, not a thread. When a request is there
// whole, the library takes it apart and it goes to the main thread; the reply comes back the same way. Each connection
// carries one request, and each stage of it has a time limit.
#include "engine/http/http_server.h"

#include "engine/device/log.h"
#include "engine/http/listen.h"
#include "engine/lists.h"
#include "engine/text/strings.h"
#include "engine/text/type_name.h"

#include <fcntl.h>
#include <fmt/format.h>
#include <httplib.h>
#include <netinet/in.h>
#include <poll.h>
#include <sys/eventfd.h>
#include <sys/socket.h>
#include <unistd.h>

#include <chrono>
#include <mutex>
#include <thread>

namespace {

using Moment = std::chrono::steady_clock;

constexpr std::chrono::seconds kPatience(10); // for a request to arrive, and for a reply to be read
constexpr std::chrono::seconds kLastPatience(1);
constexpr size_t kMostOpen = 800;
constexpr size_t kLongestHead = 64 << 10;
constexpr size_t kMostHeld = 32 << 20; // bytes: of what comes and goes, and again of requests that are being handled
constexpr size_t kSmall = 16 << 10;    // such requests are taken all the same

// ---- What travels

// The library reads a request from a text, and writes its own reply into one when it turns the request down.
class TextStream final : public httplib::Stream
{
public:
    explicit TextStream(std::string_view newInput) : input(newInput) {}

    bool is_readable() const override { return true; }
    bool is_writable() const override { return true; }
    ssize_t read(char* to, size_t size) override
    {
        const size_t count = input.copy(to, size);
        input.remove_prefix(count);
        return static_cast<ssize_t>(count);
    }
    ssize_t write(const char* from, size_t size) override
    {
        output.append(from, size);
        return static_cast<ssize_t>(size);
    }
    void get_remote_ip_and_port(std::string&, int&) const override {}
    void get_local_ip_and_port(std::string&, int&) const override {}
    socket_t socket() const override { return INVALID_SOCKET; }

    std::string output;

private:
    std::string_view input;
};

class Parser : private httplib::Server
{
public:
    Parser()
    {
        Get(".*", [this](const httplib::Request& from, httplib::Response&) { request = Translate(from); });
        Post(".*", [this](const httplib::Request& from, httplib::Response& to, const httplib::ContentReader& read) {
            if (from.is_multipart_form_data()) { // the library would take it apart
                to.status = 415;
                return;
            }
            // The library's own limit holds for the size that the request announces, not for what arrives or unpacks.
            HttpRequest taken = Translate(from);
            const bool isRead = read([&body = taken.body](const char* data, size_t size) {
                body.append(data, size);
                return body.size() <= HttpServer::kLargestBody;
            });
            if (isRead)
                request = std::move(taken);
            else
                to.status = taken.body.size() > HttpServer::kLargestBody || to.status == 413 ? 413 : 400;
        });
        set_payload_max_length(HttpServer::kLargestBody);
        set_pre_routing_handler([](const httplib::Request& from, httplib::Response& to) {
            if (!from.has_header("Content-Length") ||
                ParseLong(from.get_header_value("Content-Length")).value_or(-1) >= 0)
                return HandlerResponse::Unhandled;
            to.status = 400;
            return HandlerResponse::Handled;
        });
    }

    // The request, or what to answer to something else.
    std::optional<HttpRequest> Parse(std::string_view text, std::string& refusal)
    {
        request.reset();
        TextStream stream(text);
        bool isClosed = false;
        process_request(stream, true, isClosed, {});
        refusal = std::move(stream.output);
        return std::exchange(request, std::nullopt);
    }

private:
    static HttpRequest Translate(const httplib::Request& from)
    {
        HttpRequest request{.method = from.method, .path = from.path};
        for (const auto& [name, value] : from.params)
            request.query.emplace(name, value);
        for (const auto& [name, value] : from.headers)
            request.headers.push_back({name, value});
        return request;
    }

    std::optional<HttpRequest> request;
};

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

uint32_t AddressOf(int socket)
{
    sockaddr_in from{};
    socklen_t size = sizeof from;
    getpeername(socket, reinterpret_cast<sockaddr*>(&from), &size);
    return from.sin_addr.s_addr;
}

struct Connection
{
    enum Stage : uint8_t
    {
        Reading,
        Handled, // by the main thread
        Writing,
        Leaving // all is sent; closing before the other side has would cut the reply short
    };

    int socket;
    Stage stage = Reading;
    Moment::time_point end = Moment::now() + kPatience;
    std::string text{}; // what came, then what goes
    size_t done = 0;    // of it: looked at, then sent
    size_t whole = 0;   // length of the request, as soon as its head tells
    size_t handled = 0; // bytes of it

    void Write(std::string reply, std::chrono::seconds patience)
    {
        stage = Writing;
        end = Moment::now() + patience;
        text = std::move(reply);
        done = 0;
    }

    bool IsWhole()
    {
        constexpr std::string_view kHeadEnd = "\r\n\r\n", kLastChunk = "\r\n0\r\n\r\n";
        if (whole == 0) {
            const size_t head = text.find(kHeadEnd, done);
            done = text.size() - std::min(text.size(), kHeadEnd.size());
            if (head == text.npos)
                return text.size() > kLongestHead;
            whole = head + kHeadEnd.size() + BodyLength(std::string_view(text).substr(0, head));
        }
        // A longer one is turned down, so the rest of it need not come.
        return text.size() >= whole || text.size() > HttpServer::kLargestBody + kLongestHead ||
               (whole == kUnknown && text.ends_with(kLastChunk));
    }

private:
    static constexpr size_t kUnknown = size_t{1} << 40;

    static size_t BodyLength(std::string_view head)
    {
        size_t length = 0;
        for (const std::string_view line : Split(head, '\n')) {
            const size_t colon = std::min(line.find(':'), line.size());
            const std::string_view name = line.substr(0, colon);
            if (EqualsIgnoreCase(name, "Transfer-Encoding"))
                return kUnknown - head.size() - 4;
            if (EqualsIgnoreCase(name, "Content-Length"))
                length = static_cast<size_t>(
                    std::clamp<int64_t>(ParseLong(Trim(line.substr(colon + 1))).value_or(0), 0, 1 << 30));
        }
        return length;
    }
};

} // namespace

// ---- The thread of the connections

class HttpServer::Implementation : public std::enable_shared_from_this<Implementation>
{
public:
    Implementation(Handler newHandler, int wantedPort)
        : port(wantedPort), handler(std::move(newHandler)), listening(Http::Listen(port))
    {
        thread = std::thread([this] { Work(); });
    }
    ~Implementation()
    {
        for (const auto& [id, connection] : connections)
            close(connection.socket);
        close(listening);
        close(wake);
    }

    void Stop() // on the main thread
    {
        for (const Task<>& task : std::exchange(running, {}))
            task.Stop();
        isStopping = true;
        Wake();
        thread.join();
    }

    int port;

private:
    void Wake() const { eventfd_write(wake, 1); }

    // ---- On the main thread

    static Task<> Handle(std::shared_ptr<Implementation> server, uint64_t id, HttpRequest request)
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
        {
            const std::lock_guard lock(server->mutex);
            server->replies.emplace_back(id, ToText(reply));
        }
        server->Wake();
    }
    void Take(uint64_t id, HttpRequest request)
    {
        if (isStopping)
            return;
        std::erase_if(running, [](const Task<>& task) { return task.IsDone(); });
        running.push_back(Handle(shared_from_this(), id, std::move(request)));
    }

    // ---- On the thread of its own

    void Work()
    {
        std::vector<pollfd> sockets;
        std::vector<uint64_t> ids;
        for (;;) {
            SendReplies();
            if (isStopping && !HasLastWords())
                return;
            sockets = {{.fd = wake, .events = POLLIN, .revents = 0},
                       {.fd = isStopping || !HasRoom() ? -1 : listening, .events = POLLIN, .revents = 0}};
            ids.clear();
            held = CountHeld();
            Moment::time_point next = Moment::now() + std::chrono::hours(1);
            for (const auto& [id, connection] : connections) {
                // Who hangs up keeps his place until his request is answered: requests without one could pile up.
                const bool isHandled = connection.stage == Connection::Handled;
                const short events = connection.stage == Connection::Writing ? POLLOUT : POLLIN;
                sockets.push_back({.fd = isHandled ? -1 : connection.socket, .events = events, .revents = 0});
                ids.push_back(id);
                next = isHandled ? next : std::min(next, connection.end);
            }
            const auto left = std::chrono::ceil<std::chrono::milliseconds>(next - Moment::now()).count();
            poll(sockets.data(), sockets.size(), static_cast<int>(std::max<int64_t>(left, 0)));

            for (size_t i = 0; i < ids.size(); ++i) {
                Connection& connection = connections.at(ids[i]);
                const bool isLate = connection.stage != Connection::Handled && Moment::now() >= connection.end;
                if (isLate || (sockets[i + 2].revents != 0 && !GoOn(ids[i], connection)))
                    Leave(connections.find(ids[i]));
            }
            while (CountHeld() >= kMostHeld)
                Leave(FindSlowest());
            if (sockets[1].revents != 0)
                Accept();
        }
    }

    using Place = std::map<uint64_t, Connection>::iterator;

    Place FindSlowest() // who has kept it waiting the longest
    {
        return std::ranges::find_if(connections,
                                    [](const auto& entry) { return entry.second.stage != Connection::Handled; });
    }
    size_t CountHeld() const
    {
        size_t bytes = 0;
        for (const auto& [id, connection] : connections)
            bytes += connection.text.size();
        return bytes;
    }
    bool HasRoom() { return connections.size() < mostOpen || FindSlowest() != connections.end(); }
    void Leave(Place place)
    {
        if (place == connections.end())
            return;
        close(place->second.socket);
        connections.erase(place);
    }

    void Accept()
    {
        while (HasRoom()) {
            const int socket = accept4(listening, nullptr, nullptr, SOCK_NONBLOCK | SOCK_CLOEXEC);
            if (socket < 0)
                return;
            if (connections.size() >= mostOpen)
                Leave(FindSlowest());
            const auto [place, isNew] = connections.emplace(++lastId, Connection{.socket = socket});
            // Most have said it all by now, and don't lose their place to the next.
            if (!GoOn(place->first, place->second))
                Leave(place);
        }
    }

    // False when it is over.
    bool GoOn(uint64_t id, Connection& connection)
    {
        char data[1 << 16];
        switch (connection.stage) {
        case Connection::Reading:
            for (ssize_t size; held < kMostHeld && (size = recv(connection.socket, data, sizeof data, 0)) != -1;) {
                if (size == 0)
                    return false;
                connection.text.append(data, static_cast<size_t>(size));
                held += static_cast<size_t>(size);
                if (connection.IsWhole()) {
                    PassOn(id, connection);
                    return true;
                }
            }
            return held >= kMostHeld || errno == EAGAIN || errno == EINTR;
        case Connection::Handled:
            return true;
        case Connection::Writing: {
            const ssize_t size = send(connection.socket, connection.text.data() + connection.done,
                                      connection.text.size() - connection.done, MSG_NOSIGNAL);
            if (size < 0)
                return errno == EAGAIN || errno == EINTR;
            connection.done += static_cast<size_t>(size);
            if (connection.done == connection.text.size()) {
                shutdown(connection.socket, SHUT_WR);
                connection.stage = Connection::Leaving;
                connection.end = Moment::now() + kLastPatience;
            }
            return true;
        }
        case Connection::Leaving:
            return recv(connection.socket, data, sizeof data, 0) > 0;
        }
        return false;
    }

    void PassOn(uint64_t id, Connection& connection)
    {
        const size_t size = connection.text.size();
        if (size > kSmall && handled + size > kMostHeld)
            return connection.Write(ToText({.status = 503}), kPatience);
        std::string refusal;
        std::optional<HttpRequest> request = parser.Parse(connection.text, refusal);
        if (!request)
            return connection.Write(std::move(refusal), kPatience);
        request->address = AddressOf(connection.socket);
        connection.stage = Connection::Handled;
        connection.text = {};
        connection.handled = size;
        handled += size;
        Post([weak = weak_from_this(), id, request = std::move(*request)]() mutable {
            if (const auto server = weak.lock())
                server->Take(id, std::move(request));
        });
    }

    void SendReplies()
    {
        eventfd_t count;
        eventfd_read(wake, &count);
        std::vector<std::pair<uint64_t, std::string>> ready;
        {
            const std::lock_guard lock(mutex);
            ready.swap(replies);
        }
        for (auto& [id, text] : ready)
            if (auto* found = FindValue(connections, id)) {
                handled -= found->handled;
                found->Write(std::move(text), kPatience);
            }
    }

    // At the end all who still wait for an answer are told so.
    bool HasLastWords()
    {
        bool any = false;
        for (auto& [id, connection] : connections) {
            if (connection.stage == Connection::Handled)
                connection.Write(ToText({.status = 503}), kLastPatience);
            any |= connection.stage == Connection::Writing;
        }
        return any;
    }

    const Handler handler;
    std::vector<Task<>> running; // of the main thread

    std::mutex mutex;
    std::vector<std::pair<uint64_t, std::string>> replies; // on their way to the other thread
    std::atomic<bool> isStopping = false;

    const int listening, wake = eventfd(0, EFD_NONBLOCK | EFD_CLOEXEC);
    Parser parser;
    const size_t mostOpen = Http::LimitConnections(kMostOpen);
    std::map<uint64_t, Connection> connections; // the oldest first
    uint64_t lastId = 0;
    size_t held = 0;    // bytes; what is passed on still counts until the next round
    size_t handled = 0; // bytes
    std::thread thread;
};

HttpServer::HttpServer(Handler handler, int wantedPort)
    : implementation(std::make_shared<Implementation>(std::move(handler), wantedPort)), port(implementation->port)
{
}

HttpServer::~HttpServer()
{
    implementation->Stop();
}
