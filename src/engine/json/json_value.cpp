#include "engine/json/json_value.h"

#include "engine/json/json.h"
#include "engine/text/strings.h"

#include <algorithm>
#include <cmath>

namespace {

const JsonValue kNull;
const JsonList kNoList;
const JsonObject kNoMembers;

} // namespace

JsonValue::JsonValue() = default;
JsonValue::JsonValue(std::nullptr_t) {}
JsonValue::JsonValue(const char* text) : data(std::string(text)) {}
JsonValue::JsonValue(std::string text) : data(std::move(text)) {}
JsonValue::JsonValue(std::string_view text) : data(std::string(text)) {}
JsonValue::JsonValue(double value) : data(value) {}
// Through its text, so that 0.1f stays 0.1.
JsonValue::JsonValue(float value) : data(ParseDouble(ShortestText(value)).value_or(value)) {}
JsonValue::JsonValue(JsonList list) : data(std::move(list)) {}
JsonValue::JsonValue(JsonObject members) : data(std::move(members)) {}
JsonValue::JsonValue(Whole, bool value) : data(value) {}
JsonValue::JsonValue(Whole, int64_t value) : data(value) {}
JsonValue::JsonValue(const JsonValue&) = default;
JsonValue::JsonValue(JsonValue&&) noexcept = default;
JsonValue& JsonValue::operator=(const JsonValue&) = default;
JsonValue& JsonValue::operator=(JsonValue&&) noexcept = default;
JsonValue::~JsonValue() = default;

bool JsonValue::ToBool(bool otherwise) const
{
    if (const bool* value = std::get_if<bool>(&data))
        return *value;
    if (IsNumber())
        return ToDouble() != 0;
    if (EqualsIgnoreCase(Trim(Text()), "true"))
        return true;
    return EqualsIgnoreCase(Trim(Text()), "false") ? false : otherwise;
}

int JsonValue::ToInt(int otherwise) const
{
    const int64_t value = ToLong(otherwise);
    return std::in_range<int>(value) ? static_cast<int>(value) : otherwise;
}

int64_t JsonValue::ToLong(int64_t otherwise) const
{
    if (const int64_t* value = std::get_if<int64_t>(&data))
        return *value;
    if (const auto value = ParseLong(Text()))
        return *value;
    const double value = ToDouble(NAN);
    return std::abs(value) < 9.2e18 ? static_cast<int64_t>(value) : otherwise;
}

double JsonValue::ToDouble(double otherwise) const
{
    if (const int64_t* value = std::get_if<int64_t>(&data))
        return static_cast<double>(*value);
    if (const double* value = std::get_if<double>(&data))
        return *value;
    return ParseDouble(Text()).value_or(otherwise);
}

std::string JsonValue::ToText() const
{
    if (IsNull())
        return {};
    return IsText() ? std::get<std::string>(data) : Json::Write(*this);
}

std::string_view JsonValue::Text() const
{
    const std::string* text = std::get_if<std::string>(&data);
    return text ? *text : std::string_view();
}

const JsonList& JsonValue::List() const
{
    const JsonList* list = std::get_if<JsonList>(&data);
    return list ? *list : kNoList;
}

const JsonObject& JsonValue::Members() const
{
    const JsonObject* members = std::get_if<JsonObject>(&data);
    return members ? *members : kNoMembers;
}

const JsonValue& JsonValue::operator[](std::string_view name) const
{
    const JsonValue* value = Find(name);
    return value ? *value : kNull;
}

const JsonValue& JsonValue::operator[](size_t index) const
{
    return index < List().size() ? List()[index] : kNull;
}

// From the back: of a member given twice the last one counts.
const JsonValue* JsonValue::Find(std::string_view name) const
{
    const JsonObject& members = Members();
    const auto found = std::find_if(members.rbegin(), members.rend(), [&](const auto& m) { return m.name == name; });
    return found == members.rend() ? nullptr : &found->value;
}

JsonValue* JsonValue::Find(std::string_view name)
{
    return const_cast<JsonValue*>(std::as_const(*this).Find(name));
}

size_t JsonValue::Size() const
{
    return IsObject() ? Members().size() : List().size();
}

JsonValue& JsonValue::Set(std::string_view name, JsonValue value)
{
    if (JsonValue* old = Find(name))
        return *old = std::move(value);
    if (!IsObject())
        data = JsonObject();
    return std::get<JsonObject>(data).emplace_back(std::string(name), std::move(value)).value;
}

JsonValue& JsonValue::Add(JsonValue value)
{
    if (!IsList())
        data = JsonList();
    return std::get<JsonList>(data).emplace_back(std::move(value));
}

JsonValue& JsonValue::Entry(size_t index)
{
    return std::get<JsonList>(data).at(index);
}

bool JsonValue::Remove(std::string_view name)
{
    JsonObject* members = std::get_if<JsonObject>(&data);
    return members && std::erase_if(*members, [&](const JsonMember& m) { return m.name == name; }) > 0;
}

bool JsonValue::operator==(const JsonValue& other) const
{
    return data == other.data;
}
