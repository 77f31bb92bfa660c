// Inside of the JSON module: what its forms share. The parser's header is long, so only their sources include this.
#pragma once

#include "engine/json/record.h"

#include <nlohmann/json.hpp>

#include <cmath>

namespace json_detail {

inline constexpr size_t kMostNesting = 64; // outside data decides neither our stack nor much of our memory

inline thread_local bool recordsAreLists = false; // see Packed

void WriteParts(ValueWriter& writer, const JsonValue& value); // an untyped one

// Builds the value from the parser's events; returning false ends the parse.
class Builder
{
public:
    JsonValue root;
    std::string error;

    bool null() { return Put(nullptr); }
    bool boolean(bool value) { return Put(value); }
    bool number_integer(int64_t value) { return Put(value); }
    bool number_unsigned(uint64_t value)
    {
        return std::in_range<int64_t>(value) ? Put(static_cast<int64_t>(value)) : Put(static_cast<double>(value));
    }
    bool number_float(double value, const std::string&) { return std::isfinite(value) && Put(value); }
    bool string(std::string& value) { return Put(std::move(value)); }
    bool binary(nlohmann::json::binary_t&) { return false; }
    bool start_object(size_t) { return Open(JsonObject()); }
    bool start_array(size_t) { return Open(JsonList()); }
    bool end_object() { return Close(); }
    bool end_array() { return Close(); }
    bool key(std::string& value)
    {
        name = std::move(value);
        return true;
    }
    bool parse_error(size_t, const std::string&, const nlohmann::json::exception& exception)
    {
        error = exception.what();
        return false;
    }

private:
    struct Level
    {
        std::string name; // under which it goes into the level above
        JsonObject members;
        JsonList list;
        bool isObject;
    };

    bool Put(JsonValue value)
    {
        if (levels.empty())
            root = std::move(value);
        else if (levels.back().isObject)
            levels.back().members.push_back({std::move(name), std::move(value)});
        else
            levels.back().list.push_back(std::move(value));
        return true;
    }

    template <class T>
    bool Open(T)
    {
        if (levels.size() == kMostNesting) {
            error = "nested too deeply";
            return false;
        }
        levels.push_back({std::move(name), {}, {}, std::is_same_v<T, JsonObject>});
        return true;
    }

    bool Close()
    {
        Level level = std::move(levels.back());
        levels.pop_back();
        name = std::move(level.name);
        return level.isObject ? Put(std::move(level.members)) : Put(std::move(level.list));
    }

    std::vector<Level> levels;
    std::string name;
};

} // namespace json_detail
