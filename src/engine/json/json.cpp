#include "engine/json/json.h"

#include "engine/json/json_builder.h"
#include "engine/text/strings.h"

#include <cmath>

namespace {

class JsonText final : public ValueWriter
{
public:
    explicit JsonText(bool withoutNull) : simple(withoutNull) {}
    std::string text;

    void Null() override { Put("null"); }
    void Bool(bool value) override { Put(value ? "true" : "false"); }
    void Integer(int64_t value) override { Put(std::to_string(value)); }
    void Real(float value) override { Put(std::isfinite(value) ? ShortestText(value) : "null"); }
    void Real(double value) override { Put(std::isfinite(value) ? ShortestText(value) : "null"); }

    void Text(std::string_view value) override
    {
        Separate();
        Quote(value);
        filled = true;
    }

    void Value(const JsonValue& value) override { json_detail::WriteParts(*this, value); }

    void BeginList(size_t) override { Begin('['); }
    void EndList() override { End(']'); }
    void BeginMap(size_t) override { Begin('{'); }
    void EndMap() override { End('}'); }

    void Key(std::string_view key) override
    {
        Separate();
        Quote(key);
        text += ':';
        filled = false;
    }

    void Record(void* record, DescribeFunction describe) override
    {
        struct Writing final : Members
        {
            explicit Writing(JsonText& text) : out(text) {}
            void Member(std::string_view name, void* value, const ValueCodec& codec) override
            {
                WrittenMember(name, value, codec);
            }
            void WrittenMember(std::string_view name, const void* value, const ValueCodec& codec) override
            {
                out.Key(name);
                codec.write(out, value);
            }
            void Rest(JsonObject& others) override
            {
                for (const JsonMember& other : others) {
                    out.Key(other.name);
                    out.Value(other.value);
                }
            }
            JsonText& out;
        };
        Begin('{');
        Writing members(*this);
        describe(record, members);
        End('}');
    }

    bool HasNull() const override { return !simple; }

private:
    void Separate()
    {
        if (filled)
            text += ',';
    }

    void Put(std::string_view value)
    {
        Separate();
        text += value;
        filled = true;
    }

    void Begin(char bracket)
    {
        Separate();
        text += bracket;
        filled = false;
    }

    void End(char bracket)
    {
        text += bracket;
        filled = true;
    }

    // Broken UTF-8 is mended here: a text that nobody can read back would cost the whole record.
    void Quote(std::string_view value)
    {
        text += '"';
        for (value.remove_prefix(QuoteAscii(value)); !value.empty(); value.remove_prefix(QuoteAscii(value))) {
            const char32_t c = TakeCharacter(value);
            constexpr std::string_view kShort = "\b\f\n\r\t", kLetters = "bfnrt", kHex = "0123456789abcdef";
            if (c >= 0x20) {
                AppendCharacter(text, c);
            } else if (const size_t i = kShort.find(static_cast<char>(c)); i != kShort.npos) {
                text += '\\';
                text += kLetters[i];
            } else {
                text += "\\u00";
                text += kHex[c >> 4];
                text += kHex[c & 15];
            }
        }
        text += '"';
    }

    // Writes all up to the first control character or part of a longer one, and gives its length. It does so in one go:
    // a save within a reply is long and full of quotes.
    size_t QuoteAscii(std::string_view value)
    {
        const auto isEscaped = [](char c) { return c == '"' || c == '\\'; };
        const auto end = std::ranges::find_if(value, [](char c) { return c < ' '; }); // or, below 0, such a part
        const auto length = static_cast<size_t>(end - value.begin());
        size_t at = text.size();
        text.resize(at + length + static_cast<size_t>(std::count_if(value.begin(), end, isEscaped)));
        for (const char c : value.substr(0, length)) {
            if (isEscaped(c))
                text[at++] = '\\';
            text[at++] = c;
        }
        return length;
    }

    bool simple;
    bool filled = false; // a value stands before this place
};

[[noreturn]] void Expected(const char* kind, const JsonValue& found)
{
    throw JsonError(std::string("expected ") + kind + ", found " + Json::Write(found).substr(0, 40));
}

class Reading final : public Members
{
public:
    explicit Reading(const JsonObject& object) : members(object), used(object.size()) {}

    Members& AnyCase() override
    {
        anyCase = true;
        return *this;
    }

    void Member(std::string_view name, void* value, const ValueCodec& codec) override
    {
        const size_t at = Find(name);
        if (at == members.size())
            return;
        used[at] = true;
        try {
            codec.read(members[at].value, value);
        } catch (const JsonError& error) {
            json_detail::FailInside(error, std::string(name));
        }
    }

    void WrittenMember(std::string_view name, const void*, const ValueCodec&) override
    {
        if (const size_t at = Find(name); at < members.size())
            used[at] = true;
    }

    void Rest(JsonObject& others) override
    {
        others.clear();
        for (size_t i = 0; i < members.size(); ++i)
            if (!used[i])
                others.push_back(members[i]);
    }

private:
    size_t Find(std::string_view name) const
    {
        for (size_t i = members.size(); i-- > 0;)
            if (members[i].name == name)
                return i;
        if (anyCase)
            for (size_t i = members.size(); i-- > 0;)
                if (EqualsIgnoreCase(members[i].name, name))
                    return i;
        return members.size();
    }

    const JsonObject& members;
    std::vector<bool> used;
    bool anyCase = false;
};

// For records whose members have places instead of names.
class ReadingInOrder final : public Members
{
public:
    explicit ReadingInOrder(const JsonList& newValues) : values(newValues) {}

    void Member(std::string_view name, void* value, const ValueCodec& codec) override
    {
        if (next == values.size())
            return; // the sender is older
        try {
            codec.read(values[next++], value);
        } catch (const JsonError& error) {
            json_detail::FailInside(error, std::string(name));
        }
    }
    void WrittenMember(std::string_view, const void*, const ValueCodec&) override
    {
        next = std::min(next + 1, values.size());
    }
    void Rest(JsonObject& others) override { others.clear(); }

private:
    const JsonList& values;
    size_t next = 0;
};

} // namespace

std::string_view Members::NextName(std::string_view& names)
{
    const size_t end = std::min(names.find(','), names.size());
    const std::string_view name = names.substr(0, end);
    names.remove_prefix(std::min(end + 2, names.size())); // the preprocessor leaves one blank after each comma
    return name;
}

namespace json_detail {

void WriteParts(ValueWriter& writer, const JsonValue& value)
{
    if (value.IsNull()) {
        writer.Null();
    } else if (value.IsBool()) {
        writer.Bool(value.ToBool());
    } else if (value.IsInteger()) {
        writer.Integer(value.ToLong());
    } else if (value.IsNumber()) {
        writer.Real(value.ToDouble());
    } else if (value.IsText()) {
        writer.Text(value.Text());
    } else if (value.IsList()) {
        writer.BeginList(value.Size());
        for (const JsonValue& entry : value.List())
            WriteParts(writer, entry);
        writer.EndList();
    } else {
        writer.BeginMap(value.Size());
        for (const JsonMember& member : value.Members()) {
            writer.Key(member.name);
            WriteParts(writer, member.value);
        }
        writer.EndMap();
    }
}

std::string Write(bool simple, const void* value, const ValueCodec& codec)
{
    JsonText writer(simple);
    codec.write(writer, value);
    return std::move(writer.text);
}

JsonRead Read(std::string_view text, const std::function<void(const JsonValue&)>& use, std::string* error)
{
    if (text.empty())
        return JsonRead::Nothing;
    Builder builder;
    std::string failure;
    if (nlohmann::json::sax_parse(text, &builder)) {
        if (builder.root.IsNull())
            return JsonRead::Nothing;
        try {
            use(builder.root);
            return JsonRead::Done;
        } catch (const JsonError& wrong) {
            failure = wrong.what();
        }
    } else {
        failure = builder.error;
    }
    if (error)
        *error = failure;
    return JsonRead::Failed;
}

bool ReadBool(const JsonValue& value)
{
    if (!value.IsBool())
        Expected("true or false", value);
    return value.ToBool();
}

int64_t ReadInteger(const JsonValue& value, int64_t lowest, int64_t highest)
{
    if (!value.IsInteger() || value.ToLong() < lowest || value.ToLong() > highest)
        Expected("a whole number in range", value);
    return value.ToLong();
}

double ReadReal(const JsonValue& value, double highest)
{
    if (!value.IsNumber() || std::abs(value.ToDouble()) > highest)
        Expected("a number in range", value);
    return value.ToDouble();
}

std::string_view ReadText(const JsonValue& value)
{
    if (!value.IsText() && !value.IsNull())
        Expected("a text", value);
    return value.Text();
}

const JsonList& ReadList(const JsonValue& value)
{
    if (!value.IsList() && !value.IsNull())
        Expected("a list", value);
    return value.List();
}

const JsonObject& ReadMap(const JsonValue& value)
{
    if (!value.IsObject() && !value.IsNull())
        Expected("an object", value);
    return value.Members();
}

void ReadRecord(const JsonValue& value, void* record, DescribeFunction describe)
{
    if (recordsAreLists) {
        ReadingInOrder members(ReadList(value));
        return describe(record, members);
    }
    Reading members(ReadMap(value));
    describe(record, members);
}

int64_t ReadKey(std::string_view key, int64_t lowest, int64_t highest)
{
    const auto number = ParseLong(key);
    if (!number || *number < lowest || *number > highest)
        FailText(key);
    return *number;
}

void FailText(std::string_view text)
{
    throw JsonError("can't read \"" + std::string(text.substr(0, 40)) + "\"");
}

void FailInside(const JsonError& error, const std::string& place)
{
    throw JsonError(place + ": " + error.what());
}

} // namespace json_detail
