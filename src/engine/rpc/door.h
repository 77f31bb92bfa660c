// Door: takes the connections of a port, hands on those that say something, and shows out who is a burden. gRPC has no
// limit of its own: it would keep whoever comes, and when the process has no file left it never takes anybody again.
//
// Whoever comes is a guest until somebody knows him. Guests have little time and a limited number of places, from one
// address and in all; when those are taken, the one who came first has to go. So a crowd of them makes room for the
// next player, who is known within a moment.
#pragma once

#include <atomic>
#include <chrono>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <thread>

class Visitor // one connection; any thread may use it
{
public:
    Visitor(int socket, uint32_t newAddress);
    Visitor(const Visitor&) = delete;
    ~Visitor();

    bool IsKnown() const { return isKnown; }
    void Welcome(); // he may stay
    // From now on something is expected of him, or nothing more. Who takes too long is cut off.
    void Expect(bool isWaiting);
    void Dismiss(); // nobody needs him any more: a guest again, who is about to leave
    void Cut() const;

    std::atomic<bool> hasStream = false; // or had one

private:
    friend class Door;
    using Clock = std::chrono::steady_clock;

    const int line; // a second handle of the connection: its end is seen here, and brought about
    const uint32_t address;
    bool isIn = false; // handed on
    std::atomic<bool> isKnown = false;
    std::atomic<Clock::time_point> end;
};

class Door
{
public:
    explicit Door(int wantedPort); // any free one for 0; throws when it cannot be had
    ~Door();

    void Open(std::function<void(int socket)> newEnter); // which is called on the door's thread, and closes the socket
    void Close();                                        // to newcomers

    int Port() const { return port; }
    std::shared_ptr<Visitor> Find(int socket); // none when he has left

private:
    void Work();
    void Accept();
    void Enter(int socket);
    bool MakeRoom(uint32_t address); // for one more from there; a guest may have to go
    void Forget(int socket);
    void CutLate();

    std::function<void(int)> enter;
    int port;
    const int listening, watching;
    const size_t mostOpen;
    std::atomic<bool> isClosed = false;
    std::mutex mutex;
    std::map<int, std::shared_ptr<Visitor>> visitors; // by the socket that was handed on
    std::thread thread;
};
