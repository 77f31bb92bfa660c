// gRPC calls the reactors below on threads of its own; those only queue and Post. Its headers take seconds to compile,
// so no other file includes them.
#include "engine/rpc/rpc.h"

#include "engine/rpc/door.h"
#include "engine/text/strings.h"
#include "engine/time/async.h"

#include <grpc/grpc.h>
#include <grpc/support/log.h>
#include <grpcpp/channel.h>
#include <grpcpp/create_channel.h>
#include <grpcpp/generic/async_generic_service.h>
#include <grpcpp/generic/generic_stub.h>
#include <grpcpp/security/credentials.h>
#include <grpcpp/security/server_credentials.h>
#include <grpcpp/server.h>
#include <grpcpp/server_builder.h>
#include <grpcpp/server_posix.h>

#include <atomic>
#include <deque>
#include <mutex>

namespace {

constexpr int kPing = 20'000, kPingAnswer = 10'000; // milliseconds
constexpr float kOpening = 15;                      // seconds
constexpr size_t kKeeping = 4096;                   // bytes that a message counts beside its own
constexpr int kLongestMessage = 1 << 16;            // to a server

// The library tears itself down with its last channel, on that thread, and may take ten seconds for it. So one use of
// it never ends.
void KeepLibrary()
{
    static const bool isKept = [] {
        gpr_set_log_function([](gpr_log_func_args*) {}); // what fails is told by a status
        grpc_init();
        return true;
    }();
    static_cast<void>(isKept);
}

// How many bytes wait at one end of a stream.
class Backlog
{
public:
    ~Backlog() { Add(-own); }

    void Add(size_t bytes) // or, by a negative number, takes some away
    {
        own += bytes;
        all += bytes;
    }
    bool IsFull() const { return own >= (all < kMostOfAll ? kMost : kLittle); }

private:
    static constexpr size_t kMost = 4 << 20;
    static constexpr size_t kMostOfAll = 32 << 20, kLittle = 64 << 10; // for each, once there are so many in all

    static inline std::atomic<size_t> all = 0;
    std::atomic<size_t> own = 0;
};

// What both ends share. One write runs at a time. End comes once no write runs and none can begin any more.
template <class Reactor>
class Stream : public RpcStream, public Reactor, public std::enable_shared_from_this<Stream<Reactor>>
{
public:
    void Write(std::string message) override
    {
        const grpc::Slice slice(message);
        grpc::ByteBuffer* first = nullptr;
        bool isFull = false;
        {
            const std::lock_guard lock(mutex);
            if (isOver)
                return;
            isFull = unwritten.IsFull();
            if (!isFull) {
                writes.emplace_back(&slice, 1);
                unwritten.Add(Weight(writes.back()));
                if (writes.size() == 1) {
                    first = &writes.front();
                    Expect(true);
                }
            }
        }
        if (isFull)
            Release();
        else if (first)
            this->StartWrite(first); // without the lock, which OnWriteDone takes
    }

    void Close() override { StopWriting(); }

protected:
    virtual void End() = 0;
    virtual void Expect(bool) {} // whether the other side has a message to take
    virtual void Hear() {}       // the other side has sent one

    void Read() { this->StartRead(&incoming); }

    void OnReadDone(bool ok) override
    {
        if (!ok)
            return StopWriting();
        Hear();
        grpc::Slice slice;
        incoming.DumpToSingleSlice(&slice);
        const size_t weight = Weight(incoming);
        if (unread.IsFull())
            Release();
        unread.Add(weight);
        Post([self = this->shared_from_this(), weight,
              message = std::string(reinterpret_cast<const char*>(slice.begin()), slice.size())]() mutable {
            self->unread.Add(-weight);
            if (const auto take = self->onMessage) // a copy: the call may end the stream, which frees the original
                take(std::move(message));
        });
        incoming.Clear();
        Read();
    }

    void OnWriteDone(bool ok) override
    {
        grpc::ByteBuffer* next = nullptr;
        bool isLast = false;
        {
            const std::lock_guard lock(mutex);
            unwritten.Add(-Weight(writes.front()));
            writes.pop_front();
            if (!ok)
                writes.clear();
            if (!writes.empty())
                next = &writes.front();
            else
                isLast = isOver;
            Expect(next);
        }
        if (next)
            this->StartWrite(next);
        else if (isLast)
            End();
    }

    void StopWriting()
    {
        {
            const std::lock_guard lock(mutex);
            if (std::exchange(isOver, true) || !writes.empty())
                return; // OnWriteDone ends it
        }
        End();
    }

    void Done(RpcStatus status) // gRPC's last call
    {
        Post([self = std::exchange(keep, nullptr), status = std::move(status)] {
            self->end = status;
            const auto closed = std::exchange(self->onClosed, nullptr);
            self->onMessage = nullptr;
            if (closed)
                closed(status);
        });
    }

    std::shared_ptr<Stream> keep; // until gRPC lets go
    std::optional<RpcStatus> end; // of the main thread

private:
    static size_t Weight(const grpc::ByteBuffer& message) { return message.Length() + kKeeping; }

    std::mutex mutex;
    std::deque<grpc::ByteBuffer> writes; // the first is being written
    bool isOver = false;
    grpc::ByteBuffer incoming;
    Backlog unwritten, unread;
};

class ClientStream final : public Stream<grpc::ClientBidiReactor<grpc::ByteBuffer, grpc::ByteBuffer>>
{
public:
    Completion<> opened;
    using Stream::end;

    void Start(const std::string& address, const std::string& path)
    {
        KeepLibrary();
        grpc::ChannelArguments arguments;
        arguments.SetInt(GRPC_ARG_ENABLE_HTTP_PROXY, 0);
        arguments.SetInt(GRPC_ARG_USE_LOCAL_SUBCHANNEL_POOL, 1); // else the next stream waits after a failed one
        arguments.SetInt(GRPC_ARG_KEEPALIVE_TIME_MS, kPing);
        arguments.SetInt(GRPC_ARG_KEEPALIVE_TIMEOUT_MS, kPingAnswer);
        arguments.SetInt(GRPC_ARG_HTTP2_MAX_PINGS_WITHOUT_DATA, 0); // any number
        const bool isHere = address.starts_with("127.0.0.1:");
        channel = grpc::CreateCustomChannel(
            address, isHere ? grpc::InsecureChannelCredentials() : grpc::SslCredentials({}), arguments);
        keep = shared_from_this();
        grpc::GenericStub(channel).PrepareBidiStreamingCall(&context, path, {}, this);
        AddHold(); // writes begin outside of gRPC's calls
        StartCall();
    }
    void Release() override { context.TryCancel(); }

private:
    void End() override
    {
        StartWritesDone();
        RemoveHold();
    }
    void OnReadInitialMetadataDone(bool ok) override
    {
        if (!ok)
            return StopWriting();
        Post([self = shared_from_this()] { static_cast<ClientStream&>(*self).opened.Complete(); });
        Read();
    }
    void OnDone(const grpc::Status& result) override
    {
        const RpcStatus status{result.error_code(), result.error_message()};
        Post([self = shared_from_this(), status] {
            static_cast<ClientStream&>(*self).opened.Fail(std::make_exception_ptr(RpcFailure(status)));
        });
        Done(status);
    }

    std::shared_ptr<grpc::Channel> channel;
    grpc::ClientContext context;
};

class ServerStream final : public Stream<grpc::ServerGenericBidiReactor>
{
public:
    ServerStream(grpc::GenericCallbackServerContext* newContext, std::shared_ptr<Visitor> newVisitor)
        : context(newContext), visitor(std::move(newVisitor))
    {
    }

    void Start(const Rpc::Server::OnOpen& onOpen)
    {
        keep = shared_from_this();
        Post([onOpen, self = keep, path = context->method()] { onOpen(path, self); });
        StartSendInitialMetadata(); // the caller waits for it
        Read();
    }
    void Release() override
    {
        const std::lock_guard lock(ending);
        if (context)
            context->TryCancel();
    }
    void Welcome() override
    {
        const std::lock_guard lock(ending);
        if (context) // a stream that has ended must stay a guest, or its connection would never be closed
            visitor->Welcome();
    }
    uint32_t Address() const override { return visitor->address; }

private:
    void End() override { Finish(grpc::Status::OK); }
    void Expect(bool isWaiting) override { visitor->Expect(isWaiting); }
    void Hear() override { visitor->Hear(); }
    void OnDone() override
    {
        {
            const std::lock_guard lock(ending);
            context = nullptr; // it does not outlive this call
            visitor->Dismiss();
        }
        Done({});
    }

    std::mutex ending;
    grpc::GenericCallbackServerContext* context;
    const std::shared_ptr<Visitor> visitor;
};

} // namespace

Task<std::shared_ptr<RpcStream>> Rpc::Open(std::string address, std::string path)
{
    struct Opening // closes the stream when this task is ended early
    {
        std::shared_ptr<ClientStream> stream = std::make_shared<ClientStream>();
        ~Opening()
        {
            if (!stream)
                return;
            stream->opened.Complete(); // else its end would be logged as a failure
            stream->Release();
        }
    } opening;
    opening.stream->Start(address, path);
    co_await WithTimeout<void>(opening.stream->opened, kOpening); // a frozen program still takes connections
    if (opening.stream->end)                                      // already
        throw RpcFailure(*opening.stream->end);
    co_return std::exchange(opening.stream, nullptr);
}

struct Rpc::Server::Implementation : grpc::CallbackGenericService
{
    Implementation(OnOpen newOnOpen, int port) : onOpen(std::move(newOnOpen)), door(port) {}

    grpc::ServerGenericBidiReactor* CreateReactor(grpc::GenericCallbackServerContext* context) override
    {
        const std::string name = context->peer(); // "fd:" and the socket
        const auto visitor = door.Find(static_cast<int>(ParseLong(name.substr(name.find(':') + 1)).value_or(-1)));
        if (!visitor || visitor->hasStream.exchange(true)) {
            if (visitor)
                visitor->Cut();
            return CallbackGenericService::CreateReactor(context); // refuses the call
        }
        const auto stream = std::make_shared<ServerStream>(context, visitor);
        stream->Start(onOpen);
        return stream.get();
    }

    const OnOpen onOpen;
    Door door;
    std::unique_ptr<grpc::Server> server;
};

Rpc::Server::Server(OnOpen onOpen, int wantedPort)
    : implementation(std::make_unique<Implementation>(std::move(onOpen), wantedPort)), port(implementation->door.Port())
{
    KeepLibrary();
    grpc::ServerBuilder builder;
    builder.AddChannelArgument(GRPC_ARG_MAX_CONCURRENT_STREAMS, 1);
    // Silent players still ping the service. By default it would cut them off for doing that so often.
    builder.AddChannelArgument(GRPC_ARG_HTTP2_MIN_RECV_PING_INTERVAL_WITHOUT_DATA_MS, kPing / 2);
    builder.AddChannelArgument(GRPC_ARG_KEEPALIVE_TIME_MS, kPing);
    builder.AddChannelArgument(GRPC_ARG_KEEPALIVE_TIMEOUT_MS, kPingAnswer);
    builder.SetMaxReceiveMessageSize(kLongestMessage);
    // Packed messages count as long as they travel, and may unpack to a thousand times of it.
    builder.AddChannelArgument(GRPC_COMPRESSION_CHANNEL_ENABLED_ALGORITHMS_BITSET, 1 << GRPC_COMPRESS_NONE);
    builder.RegisterCallbackGenericService(implementation.get());
    implementation->server = builder.BuildAndStart();
    implementation->door.Open(
        [server = implementation->server.get()](int socket) { grpc::AddInsecureChannelFromFd(server, socket); });
}

Rpc::Server::~Server()
{
    implementation->door.Close();
    implementation->server->Shutdown(std::chrono::system_clock::now()); // cuts what is open
    implementation->server->Wait();
}
