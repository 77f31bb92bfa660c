// The two JSON forms. `Json` is what travels: a missing record or list is null. `SimpleJson` is for records kept on the
// device and for copies: it knows no null and writes a default record instead. Both read the same texts: unknown
// members are ignored, missing ones keep their constructed value, a value of a wrong type fails the whole read.
#pragma once

#include "engine/json/record.h"

#include <functional>
#include <optional>
#include <string>
#include <string_view>

enum class JsonRead
{
    Done,
    Nothing, // an empty text or null
    Failed,
};

namespace json_detail {

std::string Write(bool simple, const void* value, const ValueCodec& codec);
JsonRead Read(std::string_view text, const std::function<void(const JsonValue&)>& use, std::string* error);

} // namespace json_detail

template <bool simple>
struct JsonForm
{
    template <class T>
    static std::string Write(const T& value)
    {
        return json_detail::Write(simple, &value, json_detail::writeCodec<T>);
    }

    // The target changes only when the read is Done.
    template <class T>
    static JsonRead Read(std::string_view text, T& target, std::string* error = nullptr)
    {
        return json_detail::Read(
            text,
            [&target](const JsonValue& json) {
                T value{};
                ReadValue(json, value);
                target = std::move(value);
            },
            error);
    }

    // None when there is nothing or the read fails.
    template <class T>
    static std::optional<T> Parse(std::string_view text, std::string* error = nullptr)
    {
        T value{};
        if (Read(text, value, error) != JsonRead::Done)
            return std::nullopt;
        return value;
    }
};

using Json = JsonForm<false>;
using SimpleJson = JsonForm<true>;

// A copy of what the record lists: caches and other members outside the list start anew.
template <class T>
T DeepCopy(const T& record)
{
    T copy{};
    SimpleJson::Read(SimpleJson::Write(record), copy);
    return copy;
}
