/*
 * Checks the way from marked-up text to glyphs on screen: reading tags, choosing font faces,
 * breaking lines, ordering letters that run right to left, and drawing through a label. Small
 * helpers turn results back into strings, so that tables can pair an input with the string
 * expected. The free tests shape text with Fonts::Default() and hand the result on to the layout
 * functions. The label tests share a fixture with one label of 200 x 60 units, and clear the world
 * after each test because the objects live there and not in the fixture.
 */
#include "engine/objects/world.h"
#include "engine/text/direction.h"
#include "engine/text/label.h"
#include "engine/text/legible.h"
#include "engine/text/strings.h"
#include "engine/text/text_layout.h"
#include "engine/widgets/rect_transform.h"

#include <fmt/format.h>
#include <gtest/gtest.h>

#include <cmath>

namespace {

// As a width it leaves nothing to wrap, so lines end just where the text itself breaks them.
constexpr float kUnlimited = std::numeric_limits<float>::infinity();

// "plain [red]coloured[]": the text with the style of each span before it.
std::string Describe(const MarkedText& marked)
{
    // Walks the spans in order and writes the style in brackets before the text that each one
    // covers. Two results are thus equal when text, span borders and styles all agree, and a
    // difference can be read in the failure message.
    std::string result;
    for (size_t i = 0; i < marked.spans.size(); ++i) {
        const TextSpan& span = marked.spans[i];
        // A span knows just its start. It ends where the next one starts, and the last one ends
        // with the text.
        const size_t end = i + 1 < marked.spans.size() ? marked.spans[i + 1].start : marked.text.size();
        std::string style;
        if (span.color)
            style += fmt::format("#{:02X}{:02X}{:02X}{:02X} ", std::lround(span.color->r * 255),
                                 std::lround(span.color->g * 255), std::lround(span.color->b * 255),
                                 std::lround(span.color->a * 255));
        // The usual size, one times the label's, is left out. A relative size gets an "x" and an
        // absolute one does not, so that 0.7x and 37.5 can't be confused.
        if (span.absoluteSize || span.size != 1)
            style += fmt::format("{}{} ", span.size, span.absoluteSize ? "" : "x");
        style += std::string(span.bold ? "b " : "") + (span.italic ? "i " : "") + (span.underlined ? "u " : "") +
                 (span.unbroken ? "nobr " : "");
        // A link is an index into marked.links, and a negative one means that the span has none.
        if (span.link >= 0)
            style += "link:" + marked.links[span.link] + " ";
        // Each part of the style ends with a blank. The last blank goes, so that bold and italic
        // give "b i".
        if (!style.empty())
            style.pop_back();
        // Plain text at the very start gets no brackets, so "plain" describes itself. Further on
        // an empty style is written as "[]", which shows where a style ended.
        if (i > 0 || !style.empty())
            result += "[" + style + "]";
        result += marked.text.substr(span.start, end - span.start);
    }
    return result;
}

TEST(Markup, ReadsTagsAndLeavesTheRest)
{
    // In "<b>a<i>b</b>c</i>" the bold ends after b though the italic began later: a is "b", b is
    // "b i", c is "i", and the empty span after the last end tag is written "[]". Tags that can't
    // be read stay in the text letter for letter.
    const std::pair<std::string_view, std::string_view> cases[] = {
        {"", ""},
        {"plain", "plain"},
        {"a<color=#FF7F50>b</color>c", "a[#FF7F50FF]b[]c"},
        {"<color=#FF7F5080>b", "[#FF7F5080]b"}, // a tag left open ends with the text
        {"<color=red>a<color=blue>b</color>c</color>d", "[#FF0000FF]a[#0000FFFF]b[#FF0000FF]c[]d"},
        {"<size=70%>a</size><size=37.5>b</size>", "[0.7x]a[37.5]b[]"},
        {"<b>a<i>b</b>c</i>", "[b]a[b i]b[i]c[]"}, // each kind nests on its own
        {"<u><nobr>a</nobr></u>", "[u nobr]a[]"},
        {"<link=\"room:AB12\">x</link>y", "[link:room:AB12]x[]y"},
        {"a<br>b", "a\nb"},
        {"a</b>b</color>", "ab"}, // stray end tags vanish
        {"1 < 2 > 0 <3 <> </>", "1 < 2 > 0 <3 <> </>"},
        {"<color=#FF>a <color=pinkish>b <size=-3>c <size=abc%>d <b=1>e <link=x>f", // no values of these tags
         "<color=#FF>a <color=pinkish>b <size=-3>c <size=abc%>d <b=1>e <link=x>f"},
        {"<font=a>x</font> <B>y", "<font=a>x</font> <B>y"},
        {"cut <color=#FF00", "cut <color=#FF00"},
        {"\\n \\u0041", "\\n \\u0041"},
    };
    for (const auto& [markup, expected] : cases)
        EXPECT_EQ(Describe(ParseMarkup(markup)), expected) << markup;
}

TEST(Markup, EscapedTextIsShownLetterByLetter)
{
    // Names that would change size, end the colour around them, break the line or open a tag if
    // they were read as markup.
    for (std::string_view name : {"<size=500>", "</color>x", "a<br>b", "<<b>>"}) {
        const MarkedText marked = ParseMarkup("<color=red>" + EscapeMarkup(name) + "</color>!");
        std::string shown = marked.text;
        // U+2060, the invisible word joiner, takes three bytes in UTF-8. What EscapeMarkup put in
        // is taken out here, and the rest has to be the name as it was typed.
        for (size_t at; (at = shown.find("\u2060")) != std::string::npos;)
            shown.erase(at, 3);
        EXPECT_EQ(shown, std::string(name) + "!");
        // One span is the red name and the other the plain "!". The name has added none of its
        // own.
        EXPECT_EQ(marked.spans.size(), 2u);
    }
}

TEST(Font, LanguageFacesChangePlacesAtTheFirstOne)
{
    const std::vector<std::string> chinese{"TC", "SC", "JP"};
    // In "A JP B SC TC" the first face of a listed language stands second, so all listed ones
    // gather there in the order asked for: A, TC SC JP, B. Other faces keep their order. JP2 is
    // not JP, so names count as a whole.
    const std::pair<std::string_view, std::string_view> cases[] = {
        {"A JP B SC TC", "A TC SC JP B"},     {"SC JP", "SC JP"}, {"A B", "A B"},
        {"JP A JP2 TC SC", "TC SC JP A JP2"}, {"", ""},
    };
    for (const auto& [before, after] : cases) {
        std::vector<FontFace> faces;
        for (std::string_view name : SplitValue(before, ' '))
            faces.push_back({.name = std::string(name)});
        OrderFaces(faces, chinese);
        std::string names;
        for (const FontFace& face : faces)
            names += (names.empty() ? "" : " ") + face.name;
        EXPECT_EQ(names, after);
    }
}

TEST(Font, HasEveryNeededCharacter)
{
    // A UTF-32 view makes each step one whole character, whatever number of bytes it would take in
    // UTF-8.
    for (char32_t c : std::u32string_view(U"Aéтệ한글かカ漢骨简體हिسلש★☆♥✓→·▼＜＞…"))
        EXPECT_NE(Fonts::Default()->FaceFor(c), nullptr) << std::hex << static_cast<uint32_t>(c);
    // A character that no face has is shown as a box and takes room.
    const auto unknown = ShapeText({Fonts::Default(), false, false, "\U000F1234"});
    ASSERT_EQ(unknown->glyphs.size(), 1u);
    // Glyph 0 is the one that fonts keep for characters they lack.
    EXPECT_EQ(unknown->glyphs[0].glyph, 0u);
    // ShapeText is told no letter size, so advances are in proportion to it: more than three
    // tenths of the size.
    EXPECT_GT(unknown->glyphs[0].advance, 0.3f);
}

// The lines with "|" between them.
std::string Lines(const std::string& markup, float letters)
{
    // The third value is true here because the cases use tags such as <nobr> and <br>, which have
    // to take effect before lines are broken.
    const auto shaped = ShapeText({Fonts::Default(), false, true, markup});
    // The letters are laid out at size 10, so a width of 4 letters is 40 units.
    const float width = letters * 10; // of full-width letters
    std::string result;
    for (const TextLine& line : LayOut(*shaped, 10, width).lines) {
        // Turns a glyph's index into its place in the text. The end of the last line is one past
        // the last glyph, which has no start to ask for, so it stands for the end of the text.
        const auto byte = [&](int glyph) {
            return glyph < static_cast<int>(shaped->glyphs.size()) ? shaped->glyphs[glyph].start
                                                                   : shaped->marked.text.size();
        };
        result += (result.empty() ? "" : "|") +
                  shaped->marked.text.substr(byte(line.first), byte(line.end) - byte(line.first));
    }
    return result;
}

TEST(TextLayout, BreaksLines)
{
    struct Case
    {
        const char* text;
        float letters;
        const char* lines;
    };
    // The parts between the bars joined together give the whole text again: blanks and line ends
    // stay with the line that they close, as in "one two  |three" or "a\n|\n|b", where the middle
    // line holds nothing but its line end.
    const Case cases[] = {
        {"one two  three", 4.5f, "one two  |three"},
        {"안녕하세요 반갑습니다", 6, "안녕하세요 |반갑습니다"}, // Korean breaks between words
        {"안녕하세요반갑습니다", 4, "안녕하세|요반갑습|니다"},  // a word longer than a line anywhere
        {"勇者出発魔王", 4, "勇者出発|魔王"},
        {"勇者出発、魔王", 4, "勇者出|発、魔王"},             // no comma at the start of a line
        {"勇者は「魔王」", 4, "勇者は|「魔王」"},             // no opening bracket at its end
        {"チャットー", 4, "チャッ|トー"},                     // no small or long sound at its start
        {"勇者は魔王の城へ出発", 9, "勇者は魔王の|城へ出発"}, // Japanese between phrases
        {"勇者が城へ向かいました", 8, "勇者が城へ|向かいました"},
        {"記録を読み込みました。", 9, "記録を|読み込みました。"},
        {"村のケルミルの木", 5, "村の|ケルミル|の木"}, // no letter or two alone at the end
        {"ケルミル・ハウス", 6, "ケルミル・|ハウス"},
        {"週間ランキングコイン", 8, "週間|ランキングコイン"}, // inside a phrase where it ends on no line,
        {"フェアリーガーデン", 6, "フェアリー|ガーデン"},     // and inside a foreign word only then,
        {"ギルドダンジョンを", 8, "ギルドダンジョン|を"},     // not for a letter alone
        {"升级到Level", 4, "升级到|Level"},
        {"Boss 太难打了", 6, "Boss 太难|打了"}, // Chinese fills its lines
        {"a<br><br>b", 9, "a\n|\n|b"},
        {"勇者<nobr>出発魔</nobr>王", 4, "勇者|出発魔王"},
        {"<nobr>勇者出発魔王</nobr>", 4, "勇者出発|魔王"}, // wider than any line
        {"12,345 12,345", 4, "12,345 |12,345"},
    };
    for (const Case& c : cases)
        EXPECT_EQ(Lines(c.text, c.letters), c.lines) << c.text;
}

TEST(TextLayout, StandsAsItsLettersRun)
{
    // Lists the characters in the order in which they stand on screen from left to right, by
    // taking for each glyph the character of the text that it came from.
    const auto stands = [](const char* text) {
        const auto shaped = ShapeText({Fonts::Default(), false, false, text});
        std::string shown;
        for (const int glyph : FromLeftToRight(*shaped, 0, static_cast<int>(shaped->glyphs.size()))) {
            std::string_view rest = std::string_view(text).substr(shaped->glyphs[glyph].start);
            const size_t length = rest.size();
            // TakeCharacter shortens the view by one character, so the difference in length is the
            // number of bytes to copy, such as two for a Hebrew letter.
            TakeCharacter(rest);
            shown += std::string_view(text).substr(shaped->glyphs[glyph].start, length - rest.size());
        }
        return shown;
    };
    EXPECT_EQ(stands("abc 12!"), "abc 12!");
    EXPECT_EQ(stands("שלום"), "םולש");
    // The text starts with a Latin letter and so runs to the right as a whole. The number follows
    // the Hebrew word and therefore stands to its left, but its own digits keep their order.
    EXPECT_EQ(stands("abc שלום 12!"), "abc 12 םולש!");
    // Here the first letter is Hebrew, so the whole text runs from the right and its second word
    // ends up on the left.
    EXPECT_EQ(stands("שלום abc"), "abc םולש");
    // U+202E asks for right-to-left order, which would show "cba". The Latin letters keep their
    // order, and stand on the left because the text starts with a Hebrew letter.
    EXPECT_EQ(stands("ש\u202Eabc"), "abcש") << "no player turns round what stands beside his name";
    const auto joined = ShapeText({Fonts::Default(), false, false, "سس"});
    ASSERT_EQ(joined->glyphs.size(), 2u);
    EXPECT_NE(joined->glyphs[0].glyph, joined->glyphs[1].glyph); // the first reaches out for the last
}

TEST(TextLayout, MeasuresWithoutTagsAndWithTheirSizes)
{
    const auto size = [](std::string_view markup, float width = kUnlimited) {
        return LayOut(*ShapeText({Fonts::Default(), false, true, markup}), 20, width).size;
    };
    const Vec2 plain = size("Level 12");
    // Exact equality on purpose: colour and underline split the text into spans but must not move
    // a single letter.
    EXPECT_EQ(size("<color=red>Level</color> <u>12</u>"), plain);
    EXPECT_EQ(size("Level 12   "), plain); // blanks at the end take no room
    EXPECT_FLOAT_EQ(size("<size=200%>Level 12").x, plain.x * 2);
    // The second line has half the letter size and adds half the height: 1 + 0.5.
    EXPECT_FLOAT_EQ(size("Level 12\n<size=50%>(+3)").y, plain.y * 1.5f);
    EXPECT_FLOAT_EQ(size("<size=200%>Level</size> 12").y, plain.y * 2); // its largest letters need the room
    // A line end at the end of the text opens another line, which counts with its full height
    // though it is empty.
    EXPECT_FLOAT_EQ(size("a\n").y, plain.y * 2);
    EXPECT_FLOAT_EQ(size("한국어 漢字 Ψ").y, plain.y); // lines keep their height in all languages
    EXPECT_EQ(size("Level 12", plain.x), plain);       // fits into the width it asked for
    // One unit less than the text needs forces a break, and the second line makes it taller.
    EXPECT_GT(size("Level 12", plain.x - 1).y, plain.y);
    EXPECT_EQ(size(""), Vec2{});
}

// A root with a label of 200 x 60 units and letters of size 40 below it. Unless a test moves them,
// a place in the label's own coordinates counts from its middle: x from -100 to 100, y from -30 to
// 30.
class LabelTest : public testing::Test
{
protected:
    // Runs once before the first test object exists, since the fixture's members add these
    // components while it is being built.
    static void SetUpTestSuite() { Types::Add<RectTransform, Label>(); }
    void SetUp() override
    {
        root.drawnByOverlay = true;
        root.Add<RectTransform>();
        rect.SetSize({200, 60});
        label.size = 40;
    }
    void TearDown() override { World::Clear(); }

    // The order of these members matters: they are built from top to bottom, the object needs its
    // parent, and the components need the object. SetUp runs after all of them.
    Object& root = NewObject("Canvas");
    Object& object = NewObject("Label", &root);
    RectTransform& rect = object.Add<RectTransform>();
    Label& label = object.Add<Label>();
};

TEST_F(LabelTest, ShrinksBetweenItsBounds)
{
    label.minSize = 10;
    label.text = "Go";
    EXPECT_EQ(label.LetterSize(), 40);
    label.text = "A rather long caption for this";
    // Lies strictly between the two bounds, so the narrower rectangle below still has room to make
    // the letters smaller.
    const float fitting = label.LetterSize();
    EXPECT_GT(fitting, 10);
    EXPECT_LT(fitting, 40);
    rect.SetWidth(100);
    EXPECT_LT(label.LetterSize(), fitting);
    // The right side is put together first and holds the text four times, so the label ends up
    // with five copies. They don't fit even at the smallest size, and the letters stop there.
    label.text += label.text + label.text + label.text + label.text;
    EXPECT_EQ(label.LetterSize(), 10);
}

TEST_F(LabelTest, CutsWhatItsRectangleDoesNotHold)
{
    label.text = "SomeQuiteLongNickname";
    label.wrap = false;
    EXPECT_GT(label.PreferredSize().x, 200);
    // The right end of the text, measured from the middle of the label, whose right edge is at
    // 100. Beyond 100 the text sticks out; between 20 and 100 it is cut and still shows a good
    // part.
    const auto rightmost = [&] { return label.CaretX(label.text.size()); };
    EXPECT_GT(rightmost(), 100);
    label.overflow = Overflow::Cut;
    EXPECT_LT(rightmost(), 100);
    EXPECT_GT(rightmost(), 20);

    object.SetPosition({250, 250});
    const std::string hebrew = "שלוםשלוםשלוםשלום";
    // The first pair holds a copy of the name, so the loop can overwrite label.text. Digits don't
    // decide the direction: "12" before Hebrew still runs to the left, while "Some" makes the text
    // run to the right.
    for (const auto& [name, runsLeft] :
         {std::pair(label.text, false), {hebrew, true}, {"12" + hebrew, true}, {"Some" + hebrew, false}}) {
        label.text = name;
        Painter painter;
        painter.Begin({500, 500});
        label.Draw(painter);
        const std::vector<Painter::Point>& points = painter.Points(); // the last ones are those of "…"
        const auto [left, right] = std::ranges::minmax(points, {}, &Painter::Point::x);
        // Of the points of "…" the last is on its left side and the one before on its right. If
        // the text runs to the left, the dots are its leftmost part, otherwise its rightmost.
        EXPECT_EQ(points.back().x == left.x, runsLeft) << name;
        EXPECT_EQ(points.end()[-2].x == right.x, !runsLeft) << name;
    }
}

TEST_F(LabelTest, AsksForRoomWithItsMargins)
{
    label.text = "one two three";
    label.margins = {20, 20, 5, 5};
    const Vec2 line = label.PreferredSize();
    // The preferred size is that of the text alone on one line. The margins come on top: 20 + 20
    // across and 5 + 5 in height.
    EXPECT_FLOAT_EQ(label.RequestSize(Axis::X).preferred, line.x + 40);
    EXPECT_FLOAT_EQ(label.RequestSize(Axis::Y).preferred, line.y * 2 + 10); // 160 units wide
    label.wrap = false;
    EXPECT_FLOAT_EQ(label.RequestSize(Axis::Y).preferred, line.y + 10);
}

TEST_F(LabelTest, FindsLinksAlsoWhenWrappedAndTurned)
{
    label.text = "Join <link=\"room:AB12\">the room here</link> now";
    label.align = TextAlign::TopLeft;
    const float line = label.PreferredSize().y;
    for (float turn : {0.0f, 90.0f}) {
        root.SetRotation(turn);
        const auto linkAt = [&](float x, float row) {
            // Takes x from the left edge and a row counted from the top, and gives the middle of
            // that row in world coordinates. World() includes the root's turn, so the same points
            // hit the same letters at 90 degrees.
            return label.LinkAt(object.World().Apply({x - 100, 30 - (row + 0.5f) * line}));
        };
        EXPECT_EQ(linkAt(10, 0), "");
        EXPECT_EQ(linkAt(120, 0), "room:AB12");
        // The link began in the first row and goes on in the second, so it has to be found in
        // both.
        EXPECT_EQ(linkAt(10, 1), "room:AB12");
        EXPECT_EQ(linkAt(10, 5), "");
    }
}

TEST_F(LabelTest, PlacesTheCaretBetweenCharacters)
{
    // Without this "<b>" would be read as a tag. The characters begin at bytes 0, 1, 4, 8, 9 and
    // 10, and the text ends at 11.
    label.rich = false;
    label.text = "a한😀<b>";
    // One unit to the right of the caret's place, which is still nearer to it than to the next
    // one.
    const auto pointAt = [&](size_t byte) { return object.World().Apply({label.CaretX(byte) + 1, 0}); };
    for (size_t byte : {0, 1, 4, 8, 9, 10, 11})
        EXPECT_EQ(label.ByteAt(pointAt(byte)), byte);
    label.text = "שלום"; // two bytes each
    for (size_t byte : {0, 2, 4, 6, 8})
        EXPECT_EQ(label.ByteAt(pointAt(byte)), byte);
    EXPECT_GT(label.CaretX(0), label.CaretX(8));
    label.text = "abc שלום 12 é"; // where the direction changes, two bytes have the same place
    // Goes on to the end of the text and also passes bytes inside the two-byte letters, whose
    // places must be ones that a click can find again.
    for (size_t byte = 0; byte <= label.text.size(); ++byte) {
        const float place = label.CaretX(byte);
        EXPECT_EQ(label.CaretX(label.ByteAt(object.World().Apply({place, 0}))), place) << byte;
    }
    label.text = "";
    EXPECT_FLOAT_EQ(label.CaretX(0), -100); // where the first letter will stand
    EXPECT_EQ(label.ByteAt({}), 0u);
}

TEST_F(LabelTest, FollowsTheLanguage)
{
    label.text = "骨";
    object.SetPosition({250, 250});
    const auto picture = [&] {
        Painter painter;
        painter.Begin({500, 500});
        label.Draw(painter);
        // Where the glyph lies in its texture. Another face draws the character with another
        // glyph, which lies elsewhere.
        return painter.Points().at(0).u;
    };
    const float japanese = picture();
    // Drawing again changes nothing by itself, so the difference after the new order comes from
    // that order.
    EXPECT_EQ(picture(), japanese);
    Fonts::Order({"SC", "TC", "JP"});
    EXPECT_NE(picture(), japanese);
    const uint32_t version = Fonts::Version();
    Fonts::Order({"SC", "TC", "JP"});
    EXPECT_EQ(Fonts::Version(), version); // asked for again by every chat window
    Fonts::Order({"JP", "TC", "SC"});
    EXPECT_EQ(picture(), japanese);
}

TEST_F(LabelTest, WorldLettersAreATenthAsLarge)
{
    const auto height = [](Label& shown) {
        Painter painter;
        painter.Begin({100, 100});
        // A world unit is 50 pixels and y points up, so the 2 x 2 units in view fill the picture:
        // {1, 1} comes to 50 across and 100 - 50 = 50 down.
        painter.SetSpace({{50, 0}, {0, -50}, {0, 100}}, {{0, 0}, {2, 2}});
        shown.Draw(painter);
        return std::abs(painter.Points().at(2).y - painter.Points().at(0).y);
    };
    Label& world = NewObject("Damage").Add<Label>();
    world.text = label.text = "I";
    world.size = label.size = 6;
    world.align = label.align = TextAlign::Center;
    world.object->SetPosition({1, 1});
    // The margins shift the ratio a little. Letters of 200 and 20 pixels, with a pixel added at
    // both ends, would give 202 / 22, about 9.2.
    EXPECT_NEAR(height(label) / height(world), 10, 1.5); // both have a margin of a pixel
}

TEST(Legible, OnlyDarkColoursAreLifted)
{
    constexpr Color kOrange{1, 0.6f, 0.3f, 0.5f}, kBlue{0.3f, 0.4f, 0.6f, 0.5f};
    // A colour that is bright enough comes back unchanged, with its transparency.
    EXPECT_EQ(OnDark(kOrange), kOrange);
    const Color lifted = OnDark(kBlue);
    EXPECT_GT(lifted.r, kBlue.r);
    EXPECT_LT(lifted.r, lifted.g); // still blue
    EXPECT_LT(lifted.g, lifted.b);
    EXPECT_EQ(lifted.a, kBlue.a);
    // Black has no hue to keep, and yet has to come out clearly lighter.
    EXPECT_GE(OnDark({0, 0, 0, 1}).g, 0.59f);
}

} // namespace
