// Door: takes the connections of a port and hands them to gRPC once they have sent something. gRPC has no limit of its
// own: it would keep every connection, and once the process has no file left it never accepts another.
//
// A connection is a guest until the service knows its player and calls Welcome. Guests have little time and a limited
// number of places, for one address and in all; when those are taken, the oldest guest is cut off. So a crowd of guests
// makes room for the next player, who becomes known within a moment. Becoming known costs nothing, so known connections
// are limited, too: beyond that those that were silent for longest are cut off, first those of an address that holds
// more than half of the places.
//
// gRPC keeps all that it has read of headers that never end, so a connection that sends much without a whole message is
// cut off. gRPC is also slow to free connections that have ended. So it gets only so many new ones of an address a
// second, and the addresses take turns.
#pragma once

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <thread>

class Visitor // one connection; any thread may use it
{
public:
    Visitor(int newSocket, uint32_t newAddress);
    Visitor(const Visitor&) = delete;
    ~Visitor();

    bool IsKnown() const { return isKnown; }
    void Welcome(); // its player is known: no longer a guest
    // Whether the other side has a message to take from now on. It is cut off when that takes too long.
    void Expect(bool isWaiting);
    void Hear();    // a whole message has come
    void Dismiss(); // its stream has ended: a guest again, with little time to close the connection
    void Cut() const;

    const uint32_t address;
    std::atomic<bool> hasStream = false; // or had one

private:
    friend class Door;
    using Clock = std::chrono::steady_clock;

    uint64_t CountReceived() const; // bytes
    bool Babbles() const;

    const int socket, line; // gRPC owns the first handle; by the second, Door sees the end or cuts the connection off
    bool hasSpoken = false;
    bool isIn = false; // handed to gRPC
    std::atomic<bool> isKnown = false;
    std::atomic<Clock::time_point> end, lastWord;
    std::atomic<uint64_t> heard = 0; // bytes up to the last whole message
};

class Door
{
public:
    explicit Door(int wantedPort); // any free one for 0; throws when it cannot be had
    ~Door();

    void Open(std::function<void(int socket)> newEnter); // `newEnter` hands a socket to gRPC, which closes it
    void Close();                                        // accepts nobody any more

    int Port() const { return port; }
    std::shared_ptr<Visitor> Find(int socket); // none when it has ended

private:
    struct Queue // connections of one address that have sent something and wait for gRPC
    {
        std::deque<std::weak_ptr<Visitor>> visitors;
        Visitor::Clock::time_point next; // when the first of them may come in
    };

    void Work();
    void HandOn();
    void Accept();
    void LineUp(const std::shared_ptr<Visitor>& visitor);
    bool MakeRoom(uint32_t address); // for one more connection from there; may cut a guest off
    void Forget(int socket);
    void CutLate();
    void CutSilent(); // when there are too many known ones

    std::function<void(int)> enter;
    int port;
    const int listening, watching;
    const size_t mostOpen, mostKnown;
    std::atomic<bool> isClosed = false;
    std::mutex mutex;
    std::map<int, std::shared_ptr<Visitor>> visitors; // by the socket that was handed on
    std::map<uint32_t, Queue> arrived;                // by address
    std::condition_variable isAnybodyThere;
    std::thread thread, porter;
};
