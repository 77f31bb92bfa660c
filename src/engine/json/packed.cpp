/*
 * Writes values and records as MessagePack bytes and parses such bytes back into a JsonValue.
 * Lists, maps and most texts start through Head, which chooses how wide the length is, and wider
 * lengths and numbers end in Number. A record becomes a list without names, so the order in which
 * it describes its members is the format. Reading takes two steps: Parse builds the tree of
 * values, then records are filled from it while RecordsAreLists holds a shared flag.
 */
#include "engine/json/packed.h"

#include "engine/json/json_builder.h"
#include "engine/text/strings.h"

#include <bit>

namespace {

// Rebuilds the text character by character: a broken sequence comes back changed, so only
// well-formed text equals its copy.
bool IsUtf8(std::string_view text)
{
    std::string same;
    for (std::string_view rest = text; !rest.empty();)
        AppendCharacter(same, TakeCharacter(rest)); // which mends
    return same == text;
}

struct Builder : json_detail::Builder // MessagePack's parser leaves texts unchecked
{
    // False stops the parser, so one bad text or key makes Parse give nothing.
    bool string(std::string& value) { return IsUtf8(value) && json_detail::Builder::string(value); }
    bool key(std::string& value) { return IsUtf8(value) && json_detail::Builder::key(value); }
};

} // namespace

namespace Packed {

template <class T>
void Writer::Number(uint8_t kind, T value)
{
    Byte(kind);
    // Highest byte first, as MessagePack asks: the 16-bit 0x0102 is written as 01, then 02.
    for (int shift = 8 * (static_cast<int>(sizeof value) - 1); shift >= 0; shift -= 8)
        Byte(static_cast<uint8_t>(value >> shift));
}

void Writer::Head(uint8_t few, size_t most, uint8_t two, uint8_t four, size_t count)
{
    // A small count shares its byte with the kind: a list of 3 is 0x90 | 3 = 0x93, one of 16 is
    // 0xdc 00 10.
    if (count <= most)
        Byte(static_cast<uint8_t>(few | count));
    else if (count <= 0xffff)
        Number(two, static_cast<uint16_t>(count));
    else
        Number(four, static_cast<uint32_t>(count));
}

void Writer::Integer(int64_t value)
{
    // The lowest byte is the value itself here: -1 becomes 0xff. Beyond that, negative values take
    // signed kinds and others unsigned ones, so 200 needs one byte after 0xcc, but -200 two after
    // 0xd1.
    if (value >= -0x20 && value <= 0x7f)
        Byte(static_cast<uint8_t>(value));
    else if (value >= -0x80 && value <= 0xff)
        Number(value < 0 ? 0xd0 : 0xcc, static_cast<uint8_t>(value));
    else if (value >= -0x8000 && value <= 0xffff)
        Number(value < 0 ? 0xd1 : 0xcd, static_cast<uint16_t>(value));
    else if (value >= -0x80000000LL && value <= 0xffffffff)
        Number(value < 0 ? 0xd2 : 0xce, static_cast<uint32_t>(value));
    else
        Number(value < 0 ? 0xd3 : 0xcf, static_cast<uint64_t>(value));
}

void Writer::Real(float value)
{
    Number(0xca, std::bit_cast<uint32_t>(value));
}

void Writer::Real(double value)
{
    Number(0xcb, std::bit_cast<uint64_t>(value));
}

void Writer::Text(std::string_view value)
{
    // Only texts have a form with a one-byte length, which Head doesn't know: 40 bytes start with
    // d9 28.
    if (value.size() >= 32 && value.size() < 256)
        Number(0xd9, static_cast<uint8_t>(value.size()));
    else
        Head(0xa0, 31, 0xda, 0xdb, value.size());
    bytes += value;
}

void Writer::Value(const JsonValue& value)
{
    json_detail::WriteParts(*this, value);
}

void Writer::BeginList(size_t count)
{
    Head(0x90, 15, 0xdc, 0xdd, count);
}

void Writer::BeginMap(size_t count)
{
    Head(0x80, 15, 0xde, 0xdf, count);
}

// The head says how many members follow, so they are counted first.
void Writer::Record(void* record, DescribeFunction describe)
{
    // Describes the record twice: without `out` it only counts, with it the members are written.
    // Both passes must name the same members, or the head won't match what follows.
    struct Writing final : Members
    {
        void Member(std::string_view name, void* value, const ValueCodec& codec) override
        {
            WrittenMember(name, value, codec);
        }
        void WrittenMember(std::string_view, const void* value, const ValueCodec& codec) override
        {
            ++count;
            if (out)
                codec.write(*out, value);
        }
        void Rest(JsonObject&) override {} // without names they have no place

        Writer* out = nullptr;
        size_t count = 0;
    } members;
    describe(record, members);
    BeginList(members.count);
    members.out = this;
    describe(record, members);
}

RecordsAreLists::RecordsAreLists()
{
    json_detail::recordsAreLists = true;
}

// Also runs when reading throws, so the flag doesn't stay set for later reads from objects.
RecordsAreLists::~RecordsAreLists()
{
    json_detail::recordsAreLists = false;
}

std::optional<JsonValue> Parse(std::string_view bytes)
{
    Builder builder;
    if (!nlohmann::json::sax_parse(bytes, &builder, nlohmann::json::input_format_t::msgpack))
        return std::nullopt;
    return std::move(builder.root);
}

} // namespace Packed
