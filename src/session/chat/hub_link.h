// HubLink: the calls and pushes of one stream to a hub. Letting go of it ends the stream.
#pragma once

#include "engine/rpc/rpc.h"
#include "engine/time/async.h"
#include "rules/shared/hub_frames.h"

#include <map>

class HubLink
{
public:
    static Task<std::shared_ptr<HubLink>> Open(std::string address, std::string hub); // throws as Rpc::Open
    HubLink() = default;
    HubLink(const HubLink&) = delete;
    ~HubLink();

    std::function<void(int32_t method, const JsonValue& argument)> onPush; // what it throws is logged
    std::function<void()> onClosed;                                        // the stream has ended by itself

    bool IsOpen() const { return stream != nullptr; }

    // Throws RpcFailure when the hub refuses or the stream ends, JsonError for an answer of another form, TaskTimedOut.
    template <class Result, class... Arguments>
    Task<Result> Call(std::string method, Arguments... arguments)
    {
        const int32_t id = ++lastId;
        const JsonValue answer = co_await Ask(id, HubFrames::MakeCall(id, MethodId(method), arguments...));
        if constexpr (!std::is_void_v<Result>)
            co_return Packed::Read<Result>(answer);
    }

private:
    Task<JsonValue> Ask(int32_t id, std::string frame);
    void Take(const std::string& bytes);
    void Close(const RpcStatus& status);

    std::shared_ptr<RpcStream> stream;
    int32_t lastId = 0;
    std::map<int32_t, Completion<JsonValue>> waiting;
};
