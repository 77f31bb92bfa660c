// Packed: MessagePack of the same records, for messages that are many and small. A record is the list of its members in
// their order: what is missing at its end stays as constructed, what follows is skipped. So a member is only ever added
// at the end. Whatever is wrong with the bytes, reading them costs no more than their length.
#pragma once

#include "engine/json/record.h"

namespace Packed {

class Writer final : public ValueWriter
{
public:
    std::string bytes;

    void Null() override { Byte(0xc0); }
    void Bool(bool value) override { Byte(value ? 0xc3 : 0xc2); }
    void Integer(int64_t value) override; // in its shortest form
    void Real(float value) override;
    void Real(double value) override;
    void Text(std::string_view value) override;
    void Value(const JsonValue& value) override;
    void BeginList(size_t count) override;
    void EndList() override {}
    void BeginMap(size_t count) override;
    void Key(std::string_view key) override { Text(key); }
    void EndMap() override {}
    void Record(void* record, DescribeFunction describe) override;
    bool HasNull() const override { return true; }

private:
    void Byte(uint8_t value) { bytes += static_cast<char>(value); }
    template <class T>
    void Number(uint8_t kind, T value);
    void Head(uint8_t few, size_t most, uint8_t two, uint8_t four, size_t count);
};

// A list of these values, each of its own type.
template <class... T>
std::string List(const T&... values)
{
    Writer writer;
    writer.BeginList(sizeof...(T));
    (WriteValue(writer, values), ...);
    return std::move(writer.bytes);
}

// One whole value and nothing behind it; none when it is broken, nested too deeply or no UTF-8.
std::optional<JsonValue> Parse(std::string_view bytes);

// While one lives, records are read from lists instead of objects.
struct RecordsAreLists
{
    RecordsAreLists();
    RecordsAreLists(const RecordsAreLists&) = delete;
    ~RecordsAreLists();
};

template <class T>
T Read(const JsonValue& value) // throws JsonError
{
    const RecordsAreLists inOrder;
    T result{};
    ReadValue(value, result);
    return result;
}

} // namespace Packed
