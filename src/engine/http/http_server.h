// HttpServer: a small server on the loopback address, for the game's service and for tests.
//
// Its thread only reads and writes: the handler runs on the main thread, as a task for each request, so it may touch
// whatever the main thread owns and await what it likes while others are answered. A silent connection holds up no
// other, and is closed after ten seconds.
#pragma once

#include "engine/http/http.h"

#include <map>
#include <memory>

struct HttpRequest
{
    std::string method; // GET or POST
    std::string path;
    std::map<std::string, std::string> query{}; // what follows the path after a "?"
    HttpHeaders headers{};                      // values and the query come with %XX resolved
    std::string body{};
    uint32_t address = 0; // from which it came
};

class HttpServer
{
public:
    // Bytes; more is answered with 413. Packed bodies and those in chunks are turned down.
    static constexpr size_t kLargestBody = 1 << 20;

    // An exception is logged and answered with 500.
    using Handler = std::function<Task<HttpReply>(HttpRequest request)>;

    // The port is any free one unless one is named. Throws when it cannot be had.
    explicit HttpServer(Handler handler, int port = 0);
    ~HttpServer(); // ends the tasks of open requests, whose callers get 503

    int Port() const { return port; }
    std::string Address() const { return "http://127.0.0.1:" + std::to_string(port); }

private:
    class Implementation;
    std::shared_ptr<Implementation> implementation;
    int port = 0;
};
