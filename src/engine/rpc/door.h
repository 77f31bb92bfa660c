// Door: takes the connections of a port, hands on those that say something, and shows out who is a burden. gRPC has no
// limit of its own: it would keep whoever comes, and when the process has no file left it never takes anybody again.
//
// Whoever comes is a guest until somebody knows him. Guests have little time and a limited number of places, from one
// address and in all; when those are taken, the one who came first has to go. So a crowd of them makes room for the
// next player, who is known within a moment. It costs nothing to become known, so of those who are, too, the most
// silent have to go when there are too many, first those of an address that has taken half of the places.
//
// What gRPC has read of headers that never end it keeps, so whoever sends much without saying anything is cut off. It
// also takes its time to let go of those who leave. So it gets only so many newcomers of an address a second, and the
// addresses take turns.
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
    void Welcome(); // he may stay
    // From now on something is expected of him, or nothing more. Who takes too long is cut off.
    void Expect(bool isWaiting);
    void Hear();    // he has said something, all of which is there
    void Dismiss(); // nobody needs him any more: a guest again, who is about to leave
    void Cut() const;

    const uint32_t address;
    std::atomic<bool> hasStream = false; // or had one

private:
    friend class Door;
    using Clock = std::chrono::steady_clock;

    uint64_t CountReceived() const; // bytes
    bool Babbles() const;

    const int socket, line; // the second handle stays here: by it the end is seen, and brought about
    bool hasSpoken = false;
    bool isIn = false; // handed on
    std::atomic<bool> isKnown = false;
    std::atomic<Clock::time_point> end, lastWord;
    std::atomic<uint64_t> heard = 0; // bytes up to his last word
};

class Door
{
public:
    explicit Door(int wantedPort); // any free one for 0; throws when it cannot be had
    ~Door();

    void Open(std::function<void(int socket)> newEnter); // which closes the socket
    void Close();                                        // to newcomers

    int Port() const { return port; }
    std::shared_ptr<Visitor> Find(int socket); // none when he has left

private:
    struct Queue // of those from one address who have said something
    {
        std::deque<std::weak_ptr<Visitor>> visitors;
        Visitor::Clock::time_point next; // when the first of them may come in
    };

    void Work();
    void HandOn();
    void Accept();
    void LineUp(const std::shared_ptr<Visitor>& visitor);
    bool MakeRoom(uint32_t address); // for one more from there; a guest may have to go
    void Forget(int socket);
    void CutLate();
    void CutSilent(); // when too many are known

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
