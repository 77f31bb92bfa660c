// A hub is a service that is spoken to over one stream for as long as the player is there. Each message of the stream
// is one packed list, told apart by its length:
//   3  [id, method, argument]         a call, and its answer: [id, method, result]
//   4  [id, status, detail, message]  the answer of a call that failed; statuses are those of RpcStatus
//   2  [method, argument]             a push, which nobody answers
// Each stream counts its calls from 1. No argument travels as null, several as a list.
#pragma once

#include "engine/json/packed.h"

// The number by which a method is called: a hash of its name.
constexpr int32_t MethodId(std::string_view name)
{
    uint32_t hash = 0x811C9DC5;
    for (const char c : name)
        hash = (hash ^ static_cast<uint8_t>(c)) * 0x01000193;
    return static_cast<int32_t>(hash);
}
static_assert(MethodId("AuthAsync") == 1888154689 && MethodId("OnWhisperMessage") == -260728383);

namespace HubFrames {

enum Length : size_t
{
    Push = 2,
    Call = 3,
    Failure = 4
};

template <class... Arguments>
std::string MakeCall(int32_t id, int32_t method, const Arguments&... arguments)
{
    Packed::Writer writer;
    writer.BeginList(Call);
    writer.Integer(id);
    writer.Integer(method);
    if constexpr (sizeof...(Arguments) == 0)
        writer.Null();
    else if constexpr (sizeof...(Arguments) > 1)
        writer.BeginList(sizeof...(Arguments));
    (WriteValue(writer, arguments), ...);
    return std::move(writer.bytes);
}

} // namespace HubFrames
