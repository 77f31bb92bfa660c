// HttpServer: a small server on the loopback address, for the embedded game service and for tests.
#pragma once

#include "engine/http/http.h"

#include <memory>

struct HttpRequest
{
    std::string method; // GET or POST
    std::string path;
    HttpHeaders headers; // values come with %XX resolved; empty ones don't arrive
    std::string body;
};

class HttpServer
{
public:
    // Called on the server's own threads, for several requests at a time. An exception is logged and answered with 500.
    using Handler = std::function<HttpReply(const HttpRequest&)>;

    explicit HttpServer(Handler handler, int port = 0); // 0: a free one. Throws when the port is taken
    ~HttpServer();                                      // waits for the handlers that run

    int Port() const { return port; }
    std::string Address() const { return "http://127.0.0.1:" + std::to_string(port); }

private:
    struct Implementation;
    std::unique_ptr<Implementation> implementation;
    int port = 0;
};
