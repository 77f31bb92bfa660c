// An untyped JSON value: members keep their order, 64-bit whole numbers stay exact.
// Reading never fails: a missing member or a value of another kind reads as null, zero or an empty text, and numbers
// and texts are read as one another (outside services send both).
#pragma once

#include <concepts>
#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>
#include <utility>
#include <variant>
#include <vector>

class JsonValue;
struct JsonMember;
using JsonList = std::vector<JsonValue>;
using JsonObject = std::vector<JsonMember>; // JsonObject{{"type", "Login"}, {"level", 3}}

class JsonValue
{
public:
    JsonValue();
    JsonValue(std::nullptr_t);
    JsonValue(const char* text);
    JsonValue(std::string text);
    JsonValue(std::string_view text);
    JsonValue(double value);
    JsonValue(float value);
    JsonValue(JsonList list);
    JsonValue(JsonObject members);
    template <std::integral T>
    JsonValue(T value) : JsonValue(Whole{}, value)
    {
    }
    template <class Name>
    requires std::is_enum_v<Name> JsonValue(Name value)
        : JsonValue(static_cast<std::underlying_type_t<Name>>(value)) // its number
    {
    }
    JsonValue(const JsonValue&);
    JsonValue(JsonValue&&) noexcept;
    JsonValue& operator=(const JsonValue&);
    JsonValue& operator=(JsonValue&&) noexcept;
    ~JsonValue();

    bool IsNull() const { return std::holds_alternative<std::monostate>(data); }
    bool IsBool() const { return std::holds_alternative<bool>(data); }
    bool IsInteger() const { return std::holds_alternative<int64_t>(data); }
    bool IsNumber() const { return IsInteger() || std::holds_alternative<double>(data); }
    bool IsText() const { return std::holds_alternative<std::string>(data); }
    bool IsList() const { return std::holds_alternative<JsonList>(data); }
    bool IsObject() const { return std::holds_alternative<JsonObject>(data); }

    // Tolerant reading.
    bool ToBool(bool otherwise = false) const;
    int ToInt(int otherwise = 0) const;
    int64_t ToLong(int64_t otherwise = 0) const;
    double ToDouble(double otherwise = 0) const;
    std::string ToText() const; // a text's characters; null is empty; anything else its JSON

    std::string_view Text() const;     // empty unless it is a text
    const JsonList& List() const;      // empty unless it is a list
    const JsonObject& Members() const; // empty unless it is an object

    // Null when there is no such member or entry.
    const JsonValue& operator[](std::string_view name) const;
    const JsonValue& operator[](size_t index) const;
    bool Has(std::string_view name) const { return Find(name) != nullptr; }
    const JsonValue* Find(std::string_view name) const;
    JsonValue* Find(std::string_view name);
    size_t Size() const; // of a list or an object

    // Null turns into an object or a list on the first call.
    JsonValue& Set(std::string_view name, JsonValue value);
    JsonValue& Add(JsonValue value);
    JsonValue& Entry(size_t index); // of a list that has it
    bool Remove(std::string_view name);

    bool operator==(const JsonValue& other) const;

private:
    struct Whole
    {
    };
    JsonValue(Whole, bool value);
    JsonValue(Whole, int64_t value);
    template <std::integral T>
    JsonValue(Whole whole, T value) : JsonValue(whole, static_cast<int64_t>(value))
    {
    }

    std::variant<std::monostate, bool, int64_t, double, std::string, JsonList, JsonObject> data;
};

struct JsonMember
{
    std::string name;
    JsonValue value;

    bool operator==(const JsonMember&) const = default;
};
