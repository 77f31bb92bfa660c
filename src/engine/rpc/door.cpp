/*
 * Runs two threads between the listening socket and gRPC. Work accepts connections, watches them
 * with epoll and enforces the limits; once one has sent something, LineUp queues it by address,
 * and HandOn passes it to `enter` at a limited pace. Only Work's thread changes `visitors` while
 * it runs, so it reads them without the mutex but locks to change them, as Find may look from
 * elsewhere. Cutting only shuts a connection down; the hang-up that epoll then reports makes Work
 * forget it.
 */
#include "engine/rpc/door.h"

#include "engine/http/listen.h"
#include "engine/lists.h"

#include <fcntl.h>
#include <linux/tcp.h>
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
constexpr std::chrono::milliseconds kPause(2); // between two connections of one address that go to gRPC
constexpr std::chrono::seconds kSaved(1);      // without any from there, after which 500 may go at once

// Bytes
constexpr int kMostOnItsWay = 64 << 10;
constexpr uint64_t kLongestIntroduction = 16 << 10;
constexpr uint64_t kLongestBabble = 1 << 20; // without a whole message; gRPC's pings take days to be as much

} // namespace

// The second handle keeps the connection within reach after gRPC has closed the first, whose
// number may by then belong to another connection.
Visitor::Visitor(int newSocket, uint32_t newAddress)
    : address(newAddress), socket(newSocket), line(fcntl(socket, F_DUPFD_CLOEXEC, 0)), end(Clock::now() + kGuestTime),
      lastWord(Clock::now())
{
}

Visitor::~Visitor()
{
    close(line);
}

void Visitor::Welcome()
{
    // Set first, because Expect leaves the deadline of a guest alone.
    isKnown = true;
    Expect(false);
}

void Visitor::Expect(bool isWaiting)
{
    if (isKnown)
        end = isWaiting ? Clock::now() + kPatience : Clock::time_point::max();
}

// Asks the kernel, so bytes count even before gRPC makes a message of them. If the call fails, the
// result is 0 and nobody counts as babbling.
uint64_t Visitor::CountReceived() const
{
    tcp_info info{};
    socklen_t size = sizeof info;
    getsockopt(line, IPPROTO_TCP, TCP_INFO, &info, &size);
    return info.tcpi_bytes_received;
}

void Visitor::Hear()
{
    heard = CountReceived();
    lastWord = Clock::now();
}

bool Visitor::Babbles() const
{
    // A guest that has not completed a message may send 16384 bytes; one more and it babbles.
    return CountReceived() > heard + (isKnown ? kLongestBabble : kLongestIntroduction);
}

void Visitor::Dismiss()
{
    // Cleared first, so that a later Expect cannot extend the short deadline.
    isKnown = false;
    end = Clock::now() + kLastPatience;
}

void Visitor::Cut() const
{
    // Works on the connection itself, so gRPC sees the end through its own handle, too. Both
    // handles stay open.
    shutdown(line, SHUT_RDWR);
}

Door::Door(int wantedPort)
    : port(wantedPort), listening(Http::Listen(port)), watching(epoll_create1(EPOLL_CLOEXEC)),
      mostOpen(Http::LimitConnections(kMostOpen)), mostKnown(mostOpen * 3 / 4)
{
    // No more than this can be on its way when a connection is cut off. Connections inherit it.
    setsockopt(listening, SOL_SOCKET, SO_RCVBUF, &kMostOnItsWay, sizeof kMostOnItsWay);
}

void Door::Open(std::function<void(int)> newEnter)
{
    // Must be set before the threads start, as HandOn calls it without the lock.
    enter = std::move(newEnter);
    thread = std::thread([this] { Work(); });
    porter = std::thread([this] { HandOn(); });
}

void Door::Close()
{
    {
        // Under the lock, so that HandOn cannot check isClosed, miss the notification and then
        // sleep on.
        const std::lock_guard lock(mutex);
        isClosed = true;
    }
    shutdown(listening, SHUT_RDWR); // wakes the thread
    isAnybodyThere.notify_one();
    // Never opened, or closed before: the destructor calls this again.
    if (!thread.joinable())
        return;
    thread.join();
    for (const auto& [socket, visitor] : visitors)
        if (!visitor->IsKnown()) // the thread that hands on may wait for it to end
            visitor->Cut();
    porter.join();
}

Door::~Door()
{
    Close();
    // Needs `watching` still open, so the two handles are closed last.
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
        // Wakes at least once a second, so that deadlines are kept even when no events come.
        const int count = epoll_wait(watching, events, kAtOnce, 1000);
        bool isAnybodyNew = false;
        for (int i = 0; i < count; ++i)
            if (events[i].data.fd == listening)
                isAnybodyNew = true;
            else if (events[i].events & (EPOLLHUP | EPOLLERR))
                Forget(events[i].data.fd);
            else if (const auto& visitor = visitors.at(events[i].data.fd); !visitor->hasSpoken)
                LineUp(visitor);
            else if (visitor->Babbles())
                visitor->Cut();
        if (isAnybodyNew) // last, as a new connection may get the number of a socket that has just ended
            Accept();
        if (const auto now = Clock::now(); now >= nextLook) {
            CutLate();
            CutSilent();
            nextLook = now + std::chrono::seconds(1);
        }
    }
}

// On a thread of its own: gRPC begins to read inside the call, and goes on for as long as more comes.
void Door::HandOn()
{
    std::unique_lock lock(mutex);
    while (!isClosed) {
        const auto now = Clock::now();
        // A queue that has been idle for longer than kSaved has its full allowance back, so a new
        // one would behave the same.
        std::erase_if(arrived, [now](const auto& queue) {
            return queue.second.visitors.empty() && queue.second.next < now - kSaved;
        });
        const auto nextOf = [](const auto& queue) {
            return queue.second.visitors.empty() ? Clock::time_point::max() : queue.second.next;
        };
        // The address whose next turn is earliest goes first, so one with a long queue cannot hold
        // up the rest.
        const auto first = std::ranges::min_element(arrived, {}, nextOf);
        const auto next = first == arrived.end() ? Clock::time_point::max() : nextOf(*first);
        if (next > now) {
            isAnybodyThere.wait_until(lock, std::min(next, now + kSaved));
            continue;
        }
        // Removed from the queue either way, but a connection that has ended uses up no turn.
        const auto visitor = first->second.visitors.front().lock();
        first->second.visitors.pop_front();
        if (!visitor) // it has ended
            continue;
        // After a long rest, next becomes 998 ms ago, and each further connection moves it on by 2
        // ms until it catches up with now. A busy address is left with one every 2 ms.
        first->second.next = std::max(next, now - kSaved) + kPause;
        // From here on gRPC owns the socket and Forget must not close it, so this is set before
        // the lock is released. `enter` runs unlocked because it may take long, and Find needs the
        // mutex meanwhile.
        visitor->isIn = true;
        lock.unlock();
        enter(visitor->socket);
        lock.lock();
    }
}

void Door::Accept()
{
    // Limited, so that a rush cannot keep Work from its other events; epoll reports again whatever
    // is still waiting.
    for (int i = 0; i < kAtOnce; ++i) {
        sockaddr_in from{};
        socklen_t size = sizeof from;
        const int socket = accept4(listening, reinterpret_cast<sockaddr*>(&from), &size, SOCK_NONBLOCK | SOCK_CLOEXEC);
        if (socket < 0)
            return;
        // Only a socket that gRPC has closed can have its number given out again, as Door still
        // holds the others open. So the old entry has isIn set, and Forget doesn't close the new
        // socket.
        Forget(socket); // the connection that had this number before
        // The number tells how many files are open, those included that gRPC hasn't closed yet. Others need some, too.
        const bool areFilesShort = static_cast<size_t>(socket) > 3 * mostOpen;
        if (areFilesShort || !MakeRoom(from.sin_addr.s_addr)) {
            close(socket);
            continue;
        }
        const auto visitor = std::make_shared<Visitor>(socket, from.sin_addr.s_addr);
        epoll_event event{.events = EPOLLIN, .data = {.fd = socket}};
        // Watches `line` but reports the number of `socket`, the key in `visitors`. The entry may
        // follow later, as this same thread reads the events.
        epoll_ctl(watching, EPOLL_CTL_ADD, visitor->line, &event);
        const std::lock_guard lock(mutex);
        visitors[socket] = visitor;
    }
}

void Door::LineUp(const std::shared_ptr<Visitor>& visitor)
{
    // Nobody reads the bytes until gRPC does, so without EPOLLET the same ones would wake Work
    // over and over.
    epoll_event event{.events = EPOLLIN | EPOLLET, .data = {.fd = visitor->socket}}; // each time it has sent more
    epoll_ctl(watching, EPOLL_CTL_MOD, visitor->line, &event);
    visitor->hasSpoken = true;
    const std::lock_guard lock(mutex);
    arrived[visitor->address].visitors.push_back(visitor);
    isAnybodyThere.notify_one();
}

bool Door::MakeRoom(uint32_t from) // only this thread changes the list
{
    const auto isGuest = [](const auto& entry) { return !entry.second->IsKnown(); };
    const auto isNeighbour = [&](const auto& entry) { return isGuest(entry) && entry.second->address == from; };
    const bool isCrowd = std::ranges::count_if(visitors, isNeighbour) >= kMostOfAddress;
    if (!isCrowd && std::ranges::count_if(visitors, isGuest) < kMostGuests && visitors.size() < mostOpen)
        return true;
    // An address with too many guests loses one of its own; otherwise any guest may go. The
    // earliest deadline decides, so a dismissed connection with 1 second left goes before a fresh
    // one with 15.
    const auto endOf = [&](const auto& entry) {
        const bool mayLeave = isCrowd ? isNeighbour(entry) : isGuest(entry);
        return mayLeave ? entry.second->end.load() : Clock::time_point::max();
    };
    const auto first = std::ranges::min_element(visitors, {}, endOf);
    if (first == visitors.end() || endOf(*first) == Clock::time_point::max())
        return false;
    // Both are needed: Cut ends a connection that gRPC may already hold, and Forget frees the
    // place at once instead of at the next event.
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
    // Removed by hand, because others may still share the Visitor, and its open `line` would keep
    // the events coming.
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

void Door::CutSilent()
{
    std::map<uint32_t, size_t> places; // by address
    for (const auto& [socket, visitor] : visitors)
        places[visitor->address] += visitor->IsKnown();
    std::vector<std::tuple<bool, Clock::time_point, const Visitor*>> known; // sorted: those to cut off first
    // False sorts before true, so addresses with more than half of the places come first, and
    // among equals the longest silent. With mostKnown at 3000, an address with 1501 is such a one,
    // and of 3010 known connections the first 10 are cut.
    for (const auto& [socket, visitor] : visitors)
        if (visitor->IsKnown())
            known.emplace_back(places[visitor->address] <= mostKnown / 2, visitor->lastWord, visitor.get());
    if (known.size() <= mostKnown)
        return;
    std::ranges::sort(known);
    for (size_t i = 0; i < known.size() - mostKnown; ++i)
        std::get<const Visitor*>(known[i])->Cut();
}
