#include "engine/rpc/door.h"

#include "engine/http/listen.h"
#include "engine/lists.h"

#include <fcntl.h>
#include <netinet/in.h>
#include <sys/epoll.h>
#include <sys/resource.h>
#include <sys/socket.h>
#include <unistd.h>

namespace {

using Clock = std::chrono::steady_clock;

constexpr std::chrono::seconds kGuestTime(15), kPatience(10);
constexpr size_t kMostGuests = 1500, kMostOfAddress = 1000;
constexpr size_t kMostOpen = 4000;
constexpr int kAtOnce = 64;

size_t MostOpen() // each has two of the files that the process may open, and others need some, too
{
    rlimit files{};
    getrlimit(RLIMIT_NOFILE, &files);
    return std::min<size_t>(kMostOpen, files.rlim_cur / 4);
}

} // namespace

Visitor::Visitor(int socket, uint32_t newAddress)
    : line(fcntl(socket, F_DUPFD_CLOEXEC, 0)), address(newAddress), end(Clock::now() + kGuestTime)
{
}

Visitor::~Visitor()
{
    close(line);
}

void Visitor::Welcome()
{
    isKnown = true;
    Expect(false);
}

void Visitor::Expect(bool isWaiting)
{
    if (isKnown)
        end = isWaiting ? Clock::now() + kPatience : Clock::time_point::max();
}

void Visitor::Cut() const
{
    shutdown(line, SHUT_RDWR);
}

Door::Door(int wantedPort) : port(wantedPort), listening(Http::Listen(port)), watching(epoll_create1(EPOLL_CLOEXEC)) {}

void Door::Open(std::function<void(int)> newEnter)
{
    enter = std::move(newEnter);
    thread = std::thread([this] { Work(); });
}

void Door::Close()
{
    isClosed = true;
    shutdown(listening, SHUT_RDWR); // wakes the thread
    if (thread.joinable())
        thread.join();
}

Door::~Door()
{
    Close();
    while (!visitors.empty())
        Forget(visitors.begin()->first);
    close(listening);
    close(watching);
}

std::shared_ptr<Visitor> Door::Find(int socket)
{
    const std::lock_guard lock(mutex);
    const auto* found = FindValue(visitors, socket);
    return found ? *found : nullptr;
}

void Door::Work()
{
    epoll_event event{.events = EPOLLIN, .data = {.fd = listening}};
    epoll_ctl(watching, EPOLL_CTL_ADD, listening, &event);
    Clock::time_point nextLook{};
    while (!isClosed) {
        epoll_event events[kAtOnce];
        const int count = epoll_wait(watching, events, kAtOnce, 1000);
        bool isAnybodyNew = false;
        for (int i = 0; i < count; ++i)
            if (events[i].data.fd == listening)
                isAnybodyNew = true;
            else if (events[i].events & (EPOLLHUP | EPOLLERR))
                Forget(events[i].data.fd);
            else
                Enter(events[i].data.fd);
        if (isAnybodyNew) // after the others: a socket's number may come back
            Accept();
        if (const auto now = Clock::now(); now >= nextLook) {
            CutLate();
            nextLook = now + std::chrono::seconds(1);
        }
    }
}

void Door::Accept()
{
    for (int i = 0; i < kAtOnce; ++i) {
        sockaddr_in from{};
        socklen_t size = sizeof from;
        const int socket = accept4(listening, reinterpret_cast<sockaddr*>(&from), &size, SOCK_NONBLOCK | SOCK_CLOEXEC);
        if (socket < 0)
            return;
        Forget(socket); // whoever had the number before
        if (!HasRoom(from.sin_addr.s_addr)) {
            close(socket);
            continue;
        }
        const auto visitor = std::make_shared<Visitor>(socket, from.sin_addr.s_addr);
        epoll_event event{.events = EPOLLIN, .data = {.fd = socket}};
        epoll_ctl(watching, EPOLL_CTL_ADD, visitor->line, &event);
        const std::lock_guard lock(mutex);
        visitors[socket] = visitor;
    }
}

void Door::Enter(int socket)
{
    Visitor& visitor = *visitors.at(socket);
    epoll_event event{.events = 0, .data = {.fd = socket}}; // its end is told all the same
    epoll_ctl(watching, EPOLL_CTL_MOD, visitor.line, &event);
    visitor.isIn = true;
    enter(socket);
}

bool Door::HasRoom(uint32_t from)
{
    static const size_t mostOpen = MostOpen();
    using Entry = decltype(visitors)::value_type;
    struct Group
    {
        size_t count = 0;
        const Entry* first = nullptr;

        void Add(const Entry& entry)
        {
            ++count;
            if (!first || entry.second->end.load() < first->second->end.load())
                first = &entry;
        }
    } guests, neighbours;
    for (const auto& entry : visitors) // only this thread changes the list
        if (!entry.second->IsKnown()) {
            guests.Add(entry);
            if (entry.second->address == from)
                neighbours.Add(entry);
        }
    const bool isCrowd = neighbours.count >= kMostOfAddress;
    if (!isCrowd && guests.count < kMostGuests && visitors.size() < mostOpen)
        return true;
    const auto* leaving = isCrowd ? neighbours.first : guests.first;
    if (!leaving)
        return false;
    leaving->second->Cut();
    Forget(leaving->first);
    return true;
}

void Door::Forget(int socket)
{
    const std::lock_guard lock(mutex);
    const auto found = visitors.find(socket);
    if (found == visitors.end())
        return;
    epoll_ctl(watching, EPOLL_CTL_DEL, found->second->line, nullptr);
    if (!found->second->isIn)
        close(socket);
    visitors.erase(found);
}

void Door::CutLate()
{
    const auto now = Clock::now();
    for (const auto& [socket, visitor] : visitors)
        if (now >= visitor->end.load())
            visitor->Cut();
}
