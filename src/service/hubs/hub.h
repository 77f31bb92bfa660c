// Hubs: what players are connected to for as long as they are there, beside the calls over HTTP. Each has a stream of
// its own to every hub that he uses; rules/shared/hub_frames.h tells what travels on it.
//
// All runs on the main thread, one call after another, for which the streams take turns. A method defines itself where
// it is built:
//     ChatSendResult Send(HubCall& call, const std::string& channel, const std::string& text);
//     const HubMethod send{"IChatHub", "SendAsync", &Send};
// It answers with what it returns, or throws HubFailure. A call is no transaction: changes that belong together begin
// their own, and commit it before anybody hears of them.
//
// The first call is AuthAsync, for which each hub has a method of its own, built on Hubs::SignIn. Whoever calls
// something else before it, is refused, sends what is no frame, or floods the hub loses his stream, and nobody else
// notices.
#pragma once

#include "engine/rpc/rpc.h"
#include "engine/storage/database.h"
#include "engine/time/event.h"
#include "engine/time/timer.h"
#include "rules/shared/chat_records.h"
#include "rules/shared/hub_frames.h"

#include <memory>
#include <string>
#include <string_view>

class HubPlayer : public std::enable_shared_from_this<HubPlayer> // on one hub
{
public:
    HubPlayer(std::string newHub, std::shared_ptr<RpcStream> newStream)
        : hub(std::move(newHub)), stream(std::move(newStream))
    {
    }

    const std::string hub;
    std::string userId;         // empty until he has signed in
    std::string sourceLanguage; // in which he writes

    void Send(std::string frame) { stream->Write(std::move(frame)); } // packed already, so only once for many
    template <class Record>
    void Push(std::string_view method, const Record& record)
    {
        Send(Packed::List(MethodId(method), record));
    }
    void End();
    void Refuse(std::string frame);                     // sends it, and ends his stream
    bool IsHeard() const { return isHeard; }            // false once he was ended: calls that still wait are dropped
    void Hear(size_t bytes, std::function<void()> run); // a call, in his turn; who floods the hub is ended
    void Leave();                                       // his stream has ended
    void Welcome() { stream->Welcome(); }
    uint32_t Address() const { return stream->Address(); }

private:
    Task<> InTurn(size_t bytes, std::function<void()> run);

    const std::shared_ptr<RpcStream> stream;
    bool isHeard = true;
    size_t waiting = 0; // weight of his calls that still wait
    double second = 0;  // the second of his latest call
    size_t calls = 0;   // weight of his calls in that second, with those that waited before it
};

struct HubCall
{
    Database& database;
    HubPlayer& player;
};

struct HubFailure
{
    int status = RpcStatus::kInternal;
    std::string detail{};
};

class HubMethod
{
public:
    using Handler = std::function<std::string(HubCall&, int32_t id, const JsonValue& argument)>; // the frame to answer

    template <class Result, class... Arguments>
    HubMethod(std::string_view hub, std::string_view name, Result (*handle)(HubCall&, Arguments...))
        : HubMethod(hub, name,
                    Handler([handle, method = MethodId(name)](HubCall& call, int32_t id, const JsonValue& json) {
                        std::tuple<std::decay_t<Arguments>...> arguments;
                        ReadArguments(json, arguments);
                        const auto run = [&](const auto&... values) { return handle(call, values...); };
                        if constexpr (std::is_void_v<Result>) {
                            std::apply(run, arguments);
                            return Packed::List(id, method, JsonValue());
                        } else
                            return Packed::List(id, method, std::apply(run, arguments));
                    }))
    {
    }
    HubMethod(std::string_view hub, std::string_view name, Handler handler);

private:
    template <class... T>
    static void ReadArguments(const JsonValue& json, std::tuple<T...>& arguments)
    {
        if constexpr (sizeof...(T) == 1)
            std::get<0>(arguments) = Packed::Read<T...>(json);
        else if constexpr (sizeof...(T) > 1) {
            const JsonList& list = json_detail::ReadList(json);
            size_t next = 0;
            const auto take = [&](auto& value) {
                if (next < list.size())
                    value = Packed::Read<std::decay_t<decltype(value)>>(list[next++]);
            };
            std::apply([&take](T&... values) { (take(values), ...); }, arguments);
        }
    }
};

namespace Hubs {

class Server
{
public:
    explicit Server(Database& newDatabase, int port); // any free port when this one is taken
    ~Server();

private:
    void Open(const std::string& path, std::shared_ptr<RpcStream> stream);
    void Take(HubPlayer& player, const std::string& bytes);
    std::string Answer(HubPlayer& player, int32_t id, int32_t method, const JsonValue& argument);

    Database& database;
    std::unique_ptr<Rpc::Server> server;
    Timer seconds;
};

const std::string& Endpoint(); // the address at which players find the hubs; empty when there are none

// Makes the caller the player whose token he shows, in place of an older stream of the same player.
ChatAuthResult SignIn(HubCall& call, const ChatAuthRequest& request);
ChatAuthResult Describe(HubCall& call); // his name and guild as they are now

HubPlayer* Find(std::string_view hub, std::string_view userId); // none when he is not there

inline Event<HubPlayer&> Left; // one who had signed in

// Runs the task each second, and once more when the service ends. A task that throws is logged, and the others go on.
[[nodiscard]] Subscription EachSecond(std::function<void(Database&)> task);

} // namespace Hubs
