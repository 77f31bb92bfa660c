// RpcStream: a two-way stream of messages between two programs, over gRPC. It is called on the main thread, and calls
// back there.
//
// A stream ends when either side ends it, when the network breaks (noticed within half a minute), or when one side
// doesn't keep up: few messages may wait, so a frozen program costs the other one nothing. Each has a connection of its
// own.
#pragma once

#include "engine/time/task.h"

#include <functional>
#include <memory>
#include <stdexcept>
#include <string>

struct RpcStatus // codes are gRPC's own
{
    static constexpr int kCancelled = 1, kBadArgument = 3, kNotAllowed = 7, kNoSuchMethod = 12, kInternal = 13,
                         kNoConnection = 14, kNotSignedIn = 16;

    int code = 0; // 0: the other side has ended it in order
    std::string text{};
};
struct RpcFailure : std::runtime_error
{
    explicit RpcFailure(const RpcStatus& status) : std::runtime_error(status.text), code(status.code) {}
    int code;
};

class RpcStream
{
public:
    virtual ~RpcStream() = default;

    // Set both in the call that hands out the stream. They are freed when it ends, so they may keep its owner alive.
    std::function<void(std::string message)> onMessage;
    std::function<void(const RpcStatus&)> onClosed; // once, whoever ended it

    virtual void Write(std::string message) = 0; // in order; nothing after the end
    virtual void Close() = 0;                    // ends it once the other side has what was written
    virtual void Release() = 0;                  // ends it at once; what was just written may be lost

    // On the server's side:
    virtual void Welcome() {}                      // the caller is known, and may stay (door.h)
    virtual uint32_t Address() const { return 0; } // of the caller
};

namespace Rpc {

// The side that opens a stream sends the first message: an earlier one from the server would be lost. A stream that
// leaves this machine is encrypted. Throws RpcFailure, or TaskTimedOut after 15 s.
Task<std::shared_ptr<RpcStream>> Open(std::string address, std::string path);

// On the loopback address. The service has 15 s to call Welcome for a new stream, or it is cut off.
class Server
{
public:
    using OnOpen = std::function<void(const std::string& path, std::shared_ptr<RpcStream>)>;

    // The port is any free one unless one is named. Throws when it cannot be had.
    explicit Server(OnOpen onOpen, int port = 0);
    ~Server(); // ends all streams

    int Port() const { return port; }

private:
    struct Implementation;
    std::unique_ptr<Implementation> implementation;
    int port = 0;
};

} // namespace Rpc
