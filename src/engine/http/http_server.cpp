#include "engine/http/http_server.h"

#include "engine/device/log.h"
#include "engine/text/type_name.h"

#include <httplib.h>

#include <deque>
#include <future>
#include <mutex>

namespace {

constexpr size_t kThreads = 32; // each open request has one

// Hands requests from the server's threads to the main one. A promise that is dropped, because the handler's task or
// the server ended, wakes its thread as well.
class Desk : public std::enable_shared_from_this<Desk>
{
public:
    explicit Desk(HttpServer::Handler newHandler) : handler(std::move(newHandler)) {}

    HttpReply Answer(HttpRequest request) // on a server's thread
    {
        std::promise<HttpReply> promise;
        std::future<HttpReply> reply = promise.get_future();
        {
            const std::lock_guard lock(mutex);
            if (isClosed)
                return {.status = 503};
            waiting.push_back({std::move(request), std::move(promise)});
        }
        Post([weak = weak_from_this()] {
            if (const auto desk = weak.lock())
                desk->TakeNext();
        });
        try {
            return reply.get();
        } catch (const std::future_error&) {
            return {.status = 503};
        }
    }

    void Close()
    {
        std::deque<Open> dropped;
        {
            const std::lock_guard lock(mutex);
            isClosed = true;
            dropped.swap(waiting);
        }
        for (const Task<>& task : std::exchange(running, {}))
            task.Stop();
    }

private:
    struct Open
    {
        HttpRequest request;
        std::promise<HttpReply> reply;
    };

    void TakeNext()
    {
        std::optional<Open> open;
        {
            const std::lock_guard lock(mutex);
            if (waiting.empty())
                return;
            open = std::move(waiting.front());
            waiting.pop_front();
        }
        std::erase_if(running, [](const Task<>& task) { return task.IsDone(); });
        running.push_back(Handle(handler, std::move(open->request), std::move(open->reply)));
    }

    static Task<> Handle(HttpServer::Handler handler, HttpRequest request, std::promise<HttpReply> promise)
    {
        const std::string name = request.method + " " + request.path;
        HttpReply reply;
        try {
            reply = co_await handler(std::move(request));
        } catch (const TaskEnded&) {
            reply.status = 503;
        } catch (const std::exception& error) {
            Log::Error("{} failed: {}: {}", name, TypeName(typeid(error)), error.what());
            reply.status = 500;
        }
        promise.set_value(std::move(reply));
    }

    const HttpServer::Handler handler;
    std::vector<Task<>> running; // of the main thread
    std::mutex mutex;
    std::deque<Open> waiting;
    bool isClosed = false;
};

HttpRequest Translate(const httplib::Request& from)
{
    HttpRequest request{.method = from.method, .path = from.path};
    for (const auto& [name, value] : from.params)
        request.query.emplace(name, value);
    for (const auto& [name, value] : from.headers)
        request.headers.push_back({name, value});
    return request;
}

void Write(HttpReply reply, httplib::Response& to)
{
    to.status = reply.status;
    for (const HttpHeader& header : reply.headers)
        if (header.value && header.name != "Content-Type")
            to.set_header(header.name, *header.value);
    const std::string* type = FindHeader(reply.headers, "Content-Type");
    if (reply.body.empty())
        return;
    // The library packs every text that it has whole. Between programs of one machine that costs more than it saves.
    const size_t length = reply.body.size();
    to.set_content_provider(length, type ? *type : "application/json; charset=utf-8",
                            [body = std::move(reply.body)](size_t start, size_t size, httplib::DataSink& sink) {
                                return sink.write(body.data() + start, size);
                            });
}

} // namespace

struct HttpServer::Implementation
{
    std::shared_ptr<Desk> desk;
    httplib::Server server{};
    std::thread thread{};
};

HttpServer::HttpServer(Handler handler, int wantedPort)
    : implementation(new Implementation{std::make_shared<Desk>(std::move(handler))})
{
    httplib::Server& server = implementation->server;
    Desk& desk = *implementation->desk;
    server.Get(".*", [&desk](const httplib::Request& from, httplib::Response& to) {
        Write(desk.Answer(Translate(from)), to);
    });
    server.Post(".*", [&desk](const httplib::Request& from, httplib::Response& to, const httplib::ContentReader& read) {
        HttpRequest request = Translate(from);
        if (from.is_multipart_form_data()) // the library would take it apart
            return Write({.status = 415}, to);
        // The library's own limit holds for the size that the request announces, not for what arrives or unpacks.
        const bool isRead = read([&body = request.body](const char* data, size_t size) {
            body.append(data, size);
            return body.size() <= kLargestBody;
        });
        if (isRead)
            Write(desk.Answer(std::move(request)), to);
        else
            Write({.status = request.body.size() > kLargestBody || to.status == 413 ? 413 : 400}, to);
    });
    server.set_payload_max_length(kLargestBody);
    server.new_task_queue = [] { return new httplib::ThreadPool(kThreads); };
    // A connection for each request: an idle one would hold a thread, and hold up the end for seconds. A new one on
    // this machine costs a tenth of a millisecond.
    server.set_keep_alive_max_count(1);
    server.set_socket_options([](socket_t socket) { // by default a second server could take the same port
        const int yes = 1;
        setsockopt(socket, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
    });
    server.set_tcp_nodelay(true); // else a small reply waits 40 ms for company
    port = wantedPort ? (server.bind_to_port("127.0.0.1", wantedPort) ? wantedPort : -1)
                      : server.bind_to_any_port("127.0.0.1");
    if (port <= 0)
        throw std::runtime_error("cannot serve on port " + std::to_string(wantedPort));
    implementation->thread = std::thread([&server] { server.listen_after_bind(); });
    while (!server.is_running()) // or stopping it would have no effect
        std::this_thread::yield();
}

HttpServer::~HttpServer()
{
    implementation->desk->Close();
    implementation->server.stop();
    implementation->thread.join();
}
