#include "engine/rpc/door.h"

#include "engine/http/listen.h"
#include "engine/lists.h"

#include <fcntl.h>
#include <netinet/in.h>
#include <sys/epoll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>

namespace {

using Clock = std::chrono::steady_clock;

constexpr std::chrono::seconds kGuestTime(15), kPatience(10), kLastPatience(1);
constexpr int kMostGuests = 1500, kMostOfAddress = 1000;
constexpr size_t kMostOpen = 4000;
constexpr int kAtOnce = 64;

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

void Visitor::Dismiss()
{
    isKnown = false;
    end = Clock::now() + kLastPatience;
}

void Visitor::Cut() const
{
    shutdown(line, SHUT_RDWR);
}

Door::Door(int wantedPort)
    : port(wantedPort), listening(Http::Listen(port)), watching(epoll_create1(EPOLL_CLOEXEC)),
      mostOpen(Http::LimitConnections(kMostOpen))
{
}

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
        if (!MakeRoom(from.sin_addr.s_addr)) {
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

bool Door::MakeRoom(uint32_t from) // only this thread changes the list
{
    const auto isGuest = [](const auto& entry) { return !entry.second->IsKnown(); };
    const auto isNeighbour = [&](const auto& entry) { return isGuest(entry) && entry.second->address == from; };
    const bool isCrowd = std::ranges::count_if(visitors, isNeighbour) >= kMostOfAddress;
    if (!isCrowd && std::ranges::count_if(visitors, isGuest) < kMostGuests && visitors.size() < mostOpen)
        return true;
    const auto endOf = [&](const auto& entry) {
        const bool mayLeave = isCrowd ? isNeighbour(entry) : isGuest(entry);
        return mayLeave ? entry.second->end.load() : Clock::time_point::max();
    };
    const auto first = std::ranges::min_element(visitors, {}, endOf);
    if (first == visitors.end() || endOf(*first) == Clock::time_point::max())
        return false;
    first->second->Cut();
    Forget(first->first);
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
