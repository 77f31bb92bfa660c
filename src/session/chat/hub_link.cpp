/*
 * Carries calls and pushes over one stream. A call is entered in a table under its number before
 * its frame is written, so that the answers may come in a different order; arriving frames are
 * told apart by their number of parts. When the stream closes or the link is destroyed, the table
 * is emptied and whoever still waits there gets a failure.
 */
#include "session/chat/hub_link.h"

#include "engine/device/log.h"

namespace {

constexpr float kAnswerTime = 30; // seconds

struct Answer : Completion<JsonValue>
{
    Answer() { state->errorSeen = true; } // not logged when the connection ends after its caller has gone
};

} // namespace

Task<std::shared_ptr<HubLink>> HubLink::Open(std::string address, std::string hub)
{
    const auto link = std::make_shared<HubLink>();
    link->stream = co_await Rpc::Open(std::move(address), "/" + hub + "/Connect");
    // Weak, as the link owns the stream and the stream keeps these handlers: a strong pointer
    // would close the circle, and the link would never be destroyed.
    link->stream->onMessage = [weak = std::weak_ptr(link)](const std::string& bytes) {
        if (const auto here = weak.lock())
            here->Take(bytes);
    };
    link->stream->onClosed = [weak = std::weak_ptr(link)](const RpcStatus& status) {
        if (const auto here = weak.lock())
            here->Close(status);
    };
    co_return link;
}

HubLink::~HubLink()
{
    if (stream)
        stream->Release();
    // Cleared first, so that Close fails the waiting calls without reporting an end that the owner
    // brought about.
    onClosed = nullptr;
    Close({RpcStatus::kCancelled, "the connection was given up"});
}

Task<JsonValue> HubLink::Ask(int32_t id, std::string frame)
{
    const Answer answer;
    if (!stream)
        throw RpcFailure({RpcStatus::kNoConnection, "the connection has ended"});
    waiting[id] = answer;
    stream->Write(std::move(frame));
    return WithTimeout<JsonValue>(answer, kAnswerTime);
}

void HubLink::Take(const std::string& bytes)
{
    const std::optional<JsonValue> frame = Packed::Parse(bytes);
    if (!frame || !frame->IsList())
        return stream->Release(); // this is no hub
    const JsonList& parts = frame->List();
    if (parts.size() == HubFrames::Push) {
        if (onPush)
            onPush(parts[0].ToInt(), parts[1]);
    } else if (parts.size() == HubFrames::Call || parts.size() == HubFrames::Failure) {
        // Taken out before the caller is answered: a second answer with the same number finds
        // nothing and is dropped.
        const auto call = waiting.extract(parts[0].ToInt());
        if (call.empty())
            return;
        if (parts.size() == HubFrames::Call)
            call.mapped().Complete(parts[2]);
        else
            call.mapped().Fail(std::make_exception_ptr(RpcFailure({parts[1].ToInt(), parts[2].ToText()})));
    }
}

void HubLink::Close(const RpcStatus& status)
{
    stream = nullptr;
    // Moved out before it is called, so that another Close does not report the end twice.
    const auto closed = std::exchange(onClosed, nullptr);
    for (auto& [id, answer] : std::exchange(waiting, {}))
        answer.Fail(std::make_exception_ptr(RpcFailure(status)));
    if (closed)
        closed();
}
