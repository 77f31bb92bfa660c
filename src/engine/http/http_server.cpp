#include "engine/http/http_server.h"

#include "engine/device/log.h"
#include "engine/text/type_name.h"

#include <httplib.h>

struct HttpServer::Implementation
{
    httplib::Server server;
    std::thread thread;
};

HttpServer::HttpServer(Handler handler, int wantedPort) : implementation(std::make_unique<Implementation>())
{
    const auto answer = [handler = std::move(handler)](const httplib::Request& from, httplib::Response& to) {
        HttpRequest request{from.method, from.path, {}, from.body};
        for (const auto& [name, value] : from.headers)
            request.headers.push_back({name, value});
        HttpReply reply;
        try {
            reply = handler(request);
        } catch (const std::exception& error) {
            Log::Error("{} {} failed: {}: {}", request.method, request.path, TypeName(typeid(error)), error.what());
            reply.status = 500;
        }
        to.status = reply.status;
        for (const HttpHeader& header : reply.headers)
            if (header.value && header.name != "Content-Type")
                to.set_header(header.name, *header.value);
        const std::string* type = FindHeader(reply.headers, "Content-Type");
        to.set_content(std::move(reply.body), type ? *type : "application/json; charset=utf-8");
    };
    httplib::Server& server = implementation->server;
    server.Get(".*", answer);
    server.Post(".*", answer);
    server.set_keep_alive_max_count(1);             // an idle connection would hold a thread, and hold up the end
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
    implementation->server.stop();
    implementation->thread.join();
}
