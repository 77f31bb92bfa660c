/*
 * Holds Json, SimpleJson and Packed to exact texts and bytes, in both directions. A record names
 * its members once, through RECORD or Describe, and that one list decides what is written, read
 * and copied, and in which order. Parse makes a new value or nothing, while Read fills a given
 * target and tells failed input from empty input.
 */
#include "engine/json/json.h"
#include "engine/json/packed.h"

#include <gtest/gtest.h>

#include <cmath>
#include <map>

using namespace std::string_literals;

namespace {

enum class Kind
{
    None,
    Sword = 7,
};

struct Item
{
    int64_t id = 0;
    Kind t{};
    float rate = 0;
    std::string name{};
    RECORD(id, t, rate, name);

    bool operator==(const Item&) const = default;
};

// cache is missing from Describe on purpose: it shows what happens to a member that the record
// does not name. "Storage" is written as a fixed number and ignored on reading.
struct Bag
{
    std::vector<Item> items;
    std::optional<Item> pending;
    std::map<int, bool> seen;
    int level = 1;
    int cache = 5;

    void Describe(Members& m)
    {
        m("items", items)("pending", pending)("seen", seen).WriteOnly("Storage", 9999999)("level", level);
    }
};

struct Loose
{
    int gold = 0;
    JsonValue costs;
    JsonObject others;

    void Describe(Members& m) { m.AnyCase()("Gold", gold)("Costs", costs).Rest(others); }
};

} // namespace

TEST(Json, WritesMembersInOrder)
{
    Bag bag;
    // The id is 2^53 + 1, which a double cannot hold, so it must not pass through one. 0.1f has to
    // come out as 0.1, not with the digits of its nearest double.
    bag.items = {{9007199254740993, Kind::Sword, 0.1f, "검 \"A\"\n\x01/"}};
    bag.seen = {{2, true}};
    const std::string items = R"({"items":[{"id":9007199254740993,"t":7,"rate":0.1,"name":"검 \"A\"\n\u0001/"}],)";
    EXPECT_EQ(Json::Write(bag), items + R"("pending":null,"seen":{"2":true},"Storage":9999999,"level":1})");
    // Here an optional without a value is written as a default record instead of null.
    EXPECT_EQ(SimpleJson::Write(bag), items + R"("pending":{"id":0,"t":0,"rate":0,"name":""},)" +
                                          R"("seen":{"2":true},"Storage":9999999,"level":1})");

    bag.cache = 8;
    // The copy is made from the described members, so cache goes back to its default of 5 instead
    // of 8.
    const Bag copy = DeepCopy(bag);
    EXPECT_EQ(copy.items, bag.items);
    EXPECT_EQ(copy.cache, 5);
}

TEST(Json, ReadsWhatIsThere)
{
    // Unknown names are skipped, null leaves a member at its default, and the name "-3" becomes an
    // int key.
    const auto bag = Json::Parse<Bag>(R"({"new":[1,{}],"items":null,"seen":{"-3":false},"pending":{"id":-5},)"
                                      R"("level":null,"Storage":"x"})");
    ASSERT_TRUE(bag);
    EXPECT_TRUE(bag->items.empty());
    EXPECT_EQ(bag->level, 1);
    EXPECT_EQ(bag->pending->id, -5);
    EXPECT_TRUE(bag->seen.contains(-3));
    // Case matters unless a record asks for AnyCase, so level stays 1.
    EXPECT_FALSE(Json::Parse<Bag>(R"({"Level":3})")->level == 3);
}

TEST(Json, FailedReadLeavesTheTargetAndSaysWhere)
{
    // Each text is paired with a part of the message it must give; the path leads to the spot, as
    // in items, element 1, t. 2147483648 is one too many for an int, and 1e39 is beyond a float.
    const std::pair<const char*, const char*> cases[] = {
        {R"({"level":2,"items":[{"id":1},{"t":"7"}]})", "items: 1: t: expected a whole number"},
        {R"({"level":2147483648})", "level"},
        {R"({"level":2.5})", "level"},
        {R"({"items":{}})", "items"},
        {R"({"seen":{"a":true}})", "seen"},
        {R"({"items":[{"rate":1e39}]})", "rate"},
        {R"([])", "expected an object"},
        {R"({"level":2)", "parse error"},
        {"{\"level\":2}x", "parse error"},
    };
    for (const auto& [text, message] : cases) {
        Bag bag;
        // The first text holds a good level before its bad item; even so the 42 must survive.
        bag.level = 42;
        std::string error;
        EXPECT_EQ(Json::Read(text, bag, &error), JsonRead::Failed) << text;
        EXPECT_NE(error.find(message), std::string::npos) << error;
        EXPECT_EQ(bag.level, 42);
    }
    Bag bag;
    // No text and null are Nothing, not Failed: there was no value to read.
    EXPECT_EQ(Json::Read("", bag), JsonRead::Nothing);
    EXPECT_EQ(Json::Read("null", bag), JsonRead::Nothing);
}

TEST(Json, NestingIsLimited)
{
    const auto nested = [](int depth) { return std::string(depth, '[') + std::string(depth, ']'); };
    EXPECT_TRUE(Json::Parse<JsonValue>(nested(64)));
    EXPECT_FALSE(Json::Parse<JsonValue>(nested(65)));
    // Brackets that are not even closed must fail at the limit too, rather than use up the stack.
    EXPECT_FALSE(Json::Parse<JsonValue>(std::string(1000000, '[')));
}

TEST(Json, KeepsUnknownMembersAndIgnoresCaseWhereAsked)
{
    const std::string text = R"({"gold":5,"COSTS":{"b":1,"a":[null]},"Zeta":"2024-01-01T00:00:00Z","alpha":0.5})";
    const auto loose = Json::Parse<Loose>(text);
    ASSERT_TRUE(loose);
    EXPECT_EQ(loose->gold, 5);
    // Known names come out as Describe spells them. The rest follows in the order it was read,
    // Zeta before alpha, and the date stays plain text.
    EXPECT_EQ(Json::Write(*loose),
              R"({"Gold":5,"Costs":{"b":1,"a":[null]},"Zeta":"2024-01-01T00:00:00Z","alpha":0.5})");
}

TEST(Json, BrokenTextsStayReadable)
{
    // A lead byte without its follower and a character cut short at the end each become one
    // U+FFFD; the bracket between them is kept.
    const std::string text = Json::Write(std::string("a\xC3(\xF0\x9F\x98"));
    EXPECT_EQ(Json::Parse<std::string>(text), "a\uFFFD(\uFFFD");
    EXPECT_EQ(Json::Write(std::vector<float>{1e20f, 100000, -2.5f, NAN}), "[1e+20,100000,-2.5,null]");
}

TEST(Json, ValuesReadTolerantly)
{
    const JsonValue post = JsonObject{{"count", "12"}, {"id", 7}, {"on", "True"}, {"rate", 0.1f}, {"none", nullptr}};
    EXPECT_EQ(post["count"].ToInt(), 12);
    EXPECT_EQ(post["id"].ToText(), "7");
    EXPECT_TRUE(post["on"].ToBool());
    // A missing member gives an empty value that can be indexed further, so the chain ends in the
    // fallback.
    EXPECT_EQ(post["missing"]["deeper"][3].ToInt(-1), -1);
    EXPECT_EQ(Json::Write(post), R"({"count":"12","id":7,"on":"True","rate":0.1,"none":null})");
    // Too large for an int: the fallback again, not a cut-off number.
    EXPECT_EQ(JsonValue("99999999999").ToInt(-1), -1);
}

TEST(Packed, RecordsAreListsInOrder)
{
    // The literals are split because a hex escape swallows every hex digit after it, such as the a
    // and b here. The s suffix keeps the zero bytes.
    EXPECT_EQ(Packed::List(std::string("a"), -1, 200, Item{.id = -40, .name = "b"}),
              "\x94\xa1"
              "a\xff\xcc\xc8\x94\xd0\xd8\x00\xca"s +
                  "\0\0\0\0\xa1"
                  "b"s);
    const std::vector<Item> items{{9007199254740993, Kind::Sword, 0.1f, std::string(300, 'x')},
                                  {-70000, Kind::None, 2}};
    // Packed::List wraps its arguments in a list, so the items are its element 0.
    EXPECT_EQ(Packed::Read<std::vector<Item>>(Packed::Parse(Packed::List(items)).value()[0]), items);

    const auto read = [](const std::string& bytes) { return Packed::Read<Item>(Packed::Parse(bytes).value()); };
    // Members that a shorter list lacks keep their defaults; surplus elements of a longer one are
    // skipped, whatever they hold.
    EXPECT_EQ(read("\x91\x05"), Item{.id = 5});                                  // from an older program
    EXPECT_EQ(read("\x96\x05\xc0\xc0\xc0\x91\x81\xa1x\x01\x02"), Item{.id = 5}); // from a newer one
    EXPECT_THROW(read("\x81\xa2id\x05"), JsonError);
    EXPECT_THROW(read("\x91\xa1x"), JsonError);
    EXPECT_EQ(Json::Write(Item{}), R"({"id":0,"t":0,"rate":0,"name":""})"); // which stay objects
}

TEST(Packed, BrokenBytesCostNothing)
{
    // Some announce far more than follows, which must fail without making room for it; the last
    // nests 60'000 lists.
    for (const std::string& bytes : {""s, "\x93\x01\x02"s, "\x01\x01"s, "\xdd\xff\xff\xff\xff"s,
                                     "\xdb\xff\xff\xff\xffx"s, "\xa2\xc3("s, "\xc1"s, std::string(60'000, '\x91')})
        EXPECT_FALSE(Packed::Parse(bytes)) << bytes.substr(0, 6);
}
