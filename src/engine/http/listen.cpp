#include "engine/http/listen.h"

#include <arpa/inet.h>
#include <netinet/tcp.h>
#include <sys/resource.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <stdexcept>
#include <string>

int Http::Listen(int& port)
{
    const int listening = socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
    const int yes = 1; // a port whose last connections are only just over is free
    setsockopt(listening, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
    // Its connections inherit this: else a small reply waits for company.
    setsockopt(listening, IPPROTO_TCP, TCP_NODELAY, &yes, sizeof yes);
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_port = htons(static_cast<uint16_t>(port));
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof address;
    auto* const name = reinterpret_cast<sockaddr*>(&address);
    if (bind(listening, name, size) != 0 || listen(listening, SOMAXCONN) != 0) {
        close(listening);
        throw std::runtime_error("cannot serve on port " + std::to_string(port));
    }
    getsockname(listening, name, &size);
    port = ntohs(address.sin_port);
    return listening;
}

bool Http::IsHere(uint32_t address)
{
    return address == htonl(INADDR_LOOPBACK);
}

void Http::AllowManyFiles()
{
    rlimit files{};
    if (getrlimit(RLIMIT_NOFILE, &files) != 0)
        return;
    files.rlim_cur = files.rlim_max;
    setrlimit(RLIMIT_NOFILE, &files);
}

size_t Http::LimitConnections(size_t most)
{
    rlimit files{};
    getrlimit(RLIMIT_NOFILE, &files);
    return std::min<size_t>(most, files.rlim_cur / 4); // a stream has two files, a request one
}
