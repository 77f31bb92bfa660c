// Records: plain structs that are stored or travel. A record lists its members once, in order:
//
//     struct Timer
//     {
//         TimerType t{};
//         std::string l;
//         int c = 0;
//         RECORD(t, l, c);
//     };
//
// or, where a plain list does not do:
//
//     void Describe(Members& m)
//     {
//         Quest::Describe(m);                      // members of the base
//         m.AnyCase()("CostData", costDataJson);   // another name; names match without regard to case from here on
//         m.WriteOnly("Storage", 9999999);         // written, never read
//         m.Rest(extraData);                       // last: keeps members nobody named and writes them back
//     }
//
// A member may be a bool, number, enumeration (travels as its number), text, record, JsonValue, std::optional of these
// (a nullable one), any list with push_back, any map keyed by text, number or enumeration, or a class with
// `std::string ToJsonText() const` and `bool FromJsonText(std::string_view)`, which travels as that text.
// Members other than std::optional can't be null: null leaves them empty or as constructed.
//
// The writer behind `Members` decides the form, so another format needs another ValueWriter and no change to a record.
#pragma once

#include "engine/json/json_value.h"

#include <concepts>
#include <limits>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <type_traits>

class Members;
class ValueWriter;

// The text or a value in it has the wrong form; `what` tells where.
class JsonError : public std::runtime_error
{
public:
    using std::runtime_error::runtime_error;
};

// How a member of one C++ type is written and read.
struct ValueCodec
{
    void (*write)(ValueWriter&, const void*);
    void (*read)(const JsonValue&, void*);
};

class Members
{
public:
    template <class T>
    Members& operator()(std::string_view name, T& value);
    template <class T>
    Members& WriteOnly(std::string_view name, const T& value);
    virtual Members& AnyCase() { return *this; }
    virtual void Rest(JsonObject& others) = 0;

    // `names` is the text of the argument list: "t, l, c".
    template <class... T>
    void Listed(std::string_view names, T&... values)
    {
        ((*this)(NextName(names), values), ...);
    }

protected:
    ~Members() = default;
    virtual void Member(std::string_view name, void* value, const ValueCodec& codec) = 0;
    virtual void WrittenMember(std::string_view name, const void* value, const ValueCodec& codec) = 0;

private:
    static std::string_view NextName(std::string_view& names);
};

#define RECORD(...)                                                                                                    \
    void Describe(::Members& listed_)                                                                                  \
    {                                                                                                                  \
        listed_.Listed(#__VA_ARGS__, __VA_ARGS__);                                                                     \
    }                                                                                                                  \
    static_assert(true)

// The same, read without regard to the case of the names.
#define RECORD_ANY_CASE(...)                                                                                           \
    void Describe(::Members& listed_)                                                                                  \
    {                                                                                                                  \
        listed_.AnyCase().Listed(#__VA_ARGS__, __VA_ARGS__);                                                           \
    }                                                                                                                  \
    static_assert(true)

using DescribeFunction = void (*)(void* record, Members&);

class ValueWriter
{
public:
    virtual void Null() = 0;
    virtual void Bool(bool value) = 0;
    virtual void Integer(int64_t value) = 0;
    virtual void Real(float value) = 0;
    virtual void Real(double value) = 0;
    virtual void Text(std::string_view value) = 0;
    virtual void Value(const JsonValue& value) = 0;
    virtual void BeginList(size_t count) = 0;
    virtual void EndList() = 0;
    virtual void BeginMap(size_t count) = 0;
    virtual void Key(std::string_view key) = 0;
    virtual void EndMap() = 0;
    virtual void Record(void* record, DescribeFunction describe) = 0; // reads the record only
    virtual bool HasNull() const = 0; // false: a missing record is written as one with its constructed values

protected:
    ~ValueWriter() = default;
};

namespace json_detail {

template <class T>
concept IsRecord = requires(T& record, Members& members)
{
    record.Describe(members);
};
template <class T>
concept IsTextual = requires(T& value, const T& constant, std::string_view text)
{
    {
        constant.ToJsonText()
        } -> std::convertible_to<std::string>;
    {
        value.FromJsonText(text)
        } -> std::same_as<bool>;
};
template <class T>
concept IsMap = requires
{
    typename T::mapped_type;
};
template <class T>
concept IsList = requires(T& list)
{
    list.push_back(std::declval<typename T::value_type>());
};
template <class T>
inline constexpr bool isOptional = false;
template <class T>
inline constexpr bool isOptional<std::optional<T>> = true;

bool ReadBool(const JsonValue& value);
int64_t ReadInteger(const JsonValue& value, int64_t lowest, int64_t highest);
double ReadReal(const JsonValue& value, double highest);
std::string_view ReadText(const JsonValue& value);
const JsonList& ReadList(const JsonValue& value);
const JsonObject& ReadMap(const JsonValue& value);
void ReadRecord(const JsonValue& value, void* record, DescribeFunction describe);
int64_t ReadKey(std::string_view key, int64_t lowest, int64_t highest);
[[noreturn]] void FailText(std::string_view text);
[[noreturn]] void FailInside(const JsonError& error, const std::string& place);

template <class T>
void DescribeRecord(void* record, Members& members)
{
    static_cast<T*>(record)->Describe(members);
}

template <class T>
constexpr int64_t Lowest()
{
    return static_cast<int64_t>(std::numeric_limits<T>::min());
}

template <class T>
constexpr int64_t Highest()
{
    static_assert(sizeof(T) < 8 || std::is_signed_v<T>, "whole numbers travel as signed 64 bits");
    return static_cast<int64_t>(std::numeric_limits<T>::max());
}

template <class T>
std::string KeyText(const T& key)
{
    if constexpr (std::is_enum_v<T>)
        return std::to_string(static_cast<std::underlying_type_t<T>>(key));
    else if constexpr (std::is_integral_v<T>)
        return std::to_string(key);
    else
        return std::string(key);
}

template <class T>
T ReadKeyAs(const std::string& key)
{
    if constexpr (std::is_enum_v<T>)
        return static_cast<T>(ReadKeyAs<std::underlying_type_t<T>>(key));
    else if constexpr (std::is_integral_v<T>)
        return static_cast<T>(ReadKey(key, Lowest<T>(), Highest<T>()));
    else
        return T(key);
}

} // namespace json_detail

template <class T>
void WriteValue(ValueWriter& writer, const T& value)
{
    using namespace json_detail;
    if constexpr (std::is_same_v<T, JsonValue>) {
        writer.Value(value);
    } else if constexpr (std::is_same_v<T, bool>) {
        writer.Bool(value);
    } else if constexpr (std::is_enum_v<T>) {
        writer.Integer(static_cast<int64_t>(value));
    } else if constexpr (std::is_integral_v<T>) {
        writer.Integer(value);
    } else if constexpr (std::is_floating_point_v<T>) {
        writer.Real(value);
    } else if constexpr (std::is_convertible_v<const T&, std::string_view>) {
        writer.Text(value);
    } else if constexpr (isOptional<T>) {
        if (value)
            WriteValue(writer, *value);
        else if (writer.HasNull())
            writer.Null();
        else
            WriteValue(writer, typename T::value_type{});
    } else if constexpr (IsTextual<T>) {
        writer.Text(value.ToJsonText());
    } else if constexpr (IsRecord<T>) {
        writer.Record(const_cast<T*>(&value), &DescribeRecord<T>);
    } else if constexpr (IsMap<T>) {
        writer.BeginMap(value.size());
        for (const auto& [key, entry] : value) {
            writer.Key(KeyText(key));
            WriteValue(writer, entry);
        }
        writer.EndMap();
    } else {
        static_assert(IsList<T>, "no JSON form for this type; does its record lack RECORD(...)?");
        writer.BeginList(value.size());
        for (const typename T::value_type& entry : value)
            WriteValue(writer, entry);
        writer.EndList();
    }
}

// Throws JsonError. `target` may be half filled then: read into a new value.
template <class T>
void ReadValue(const JsonValue& json, T& target)
{
    using namespace json_detail;
    if constexpr (std::is_same_v<T, JsonValue>) {
        target = json;
    } else if constexpr (isOptional<T>) {
        if (json.IsNull())
            target.reset();
        else
            ReadValue(json, target.emplace());
    } else if constexpr (IsMap<T>) {
        target.clear();
        for (const JsonMember& member : ReadMap(json)) {
            try {
                ReadValue(member.value, target[ReadKeyAs<typename T::key_type>(member.name)]);
            } catch (const JsonError& error) {
                FailInside(error, member.name);
            }
        }
    } else if constexpr (IsList<T> && !std::is_same_v<T, std::string>) {
        target.clear();
        for (const JsonValue& entry : ReadList(json)) {
            try {
                typename T::value_type value{};
                ReadValue(entry, value);
                target.push_back(std::move(value));
            } catch (const JsonError& error) {
                FailInside(error, std::to_string(target.size()));
            }
        }
    } else if constexpr (std::is_same_v<T, std::string>) {
        target = ReadText(json);
    } else if (json.IsNull()) {
        return; // nothing: stays as constructed
    } else if constexpr (std::is_same_v<T, bool>) {
        target = ReadBool(json);
    } else if constexpr (std::is_enum_v<T>) {
        using Number = std::underlying_type_t<T>;
        target = static_cast<T>(ReadInteger(json, Lowest<Number>(), Highest<Number>()));
    } else if constexpr (std::is_integral_v<T>) {
        target = static_cast<T>(ReadInteger(json, Lowest<T>(), Highest<T>()));
    } else if constexpr (std::is_floating_point_v<T>) {
        target = static_cast<T>(ReadReal(json, std::numeric_limits<T>::max()));
    } else if constexpr (IsTextual<T>) {
        if (!target.FromJsonText(ReadText(json)))
            FailText(ReadText(json));
    } else {
        static_assert(IsRecord<T>, "no JSON form for this type; does its record lack RECORD(...)?");
        ReadRecord(json, &target, &DescribeRecord<T>);
    }
}

namespace json_detail {

template <class T>
inline constexpr ValueCodec codec = {
    [](ValueWriter& writer, const void* value) { WriteValue(writer, *static_cast<const T*>(value)); },
    [](const JsonValue& json, void* value) { ReadValue(json, *static_cast<T*>(value)); },
};

template <class T>
inline constexpr ValueCodec writeCodec = {
    [](ValueWriter& writer, const void* value) { WriteValue(writer, *static_cast<const T*>(value)); },
    nullptr,
};

} // namespace json_detail

template <class T>
Members& Members::operator()(std::string_view name, T& value)
{
    Member(name, &value, json_detail::codec<T>);
    return *this;
}

template <class T>
Members& Members::WriteOnly(std::string_view name, const T& value)
{
    WrittenMember(name, &value, json_detail::writeCodec<T>);
    return *this;
}
