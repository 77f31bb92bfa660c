/*
 * Turns a text into glyphs in reading order, with widths for letter size 1 and a rank for the line
 * break before each. ShapeText looks into a cache first; on a miss the text is parsed, decoded
 * into characters and cut into runs of one face, weight and direction, which HarfBuzz shapes one
 * at a time. Cluster numbers lead from the glyphs back to their characters, and so to the bytes
 * and spans of the text. The cache and the HarfBuzz buffer are shared without a lock, so calls
 * must not overlap.
 */
#include "engine/text/shaping.h"

#include "engine/lists.h"
#include "engine/owned.h"
#include "engine/text/direction.h"
#include "engine/text/strings.h"

#include <fmt/format.h>
#include <hb.h>

#include <algorithm>
#include <unordered_map>

namespace {

struct Character
{
    char32_t code = 0;
    uint32_t start = 0;
    uint32_t span = 0;
    // Odd when it runs from right to left; stays 0 if DirectionsOf returns nothing.
    uint8_t direction = 0;
};

bool IsBlank(char32_t c)
{
    // U+00A0 and U+202F must stay out: a line may break after a blank, and BreakBetween tests for
    // blanks before it asks IsAttached.
    return c == ' ' || c == '\t' || c == 0x200B || c == 0x3000 || (c >= 0x2000 && c <= 0x2006);
}

bool IsLineEnd(char32_t c)
{
    return c == '\n' || c == 0x2028 || c == 0x2029;
}

// Follows the character before it in everything: marks, joiners, no-break spaces.
bool IsAttached(char32_t c)
{
    const auto category = hb_unicode_general_category(hb_unicode_funcs_get_default(), c);
    return category == HB_UNICODE_GENERAL_CATEGORY_FORMAT || category == HB_UNICODE_GENERAL_CATEGORY_NON_SPACING_MARK ||
           category == HB_UNICODE_GENERAL_CATEGORY_ENCLOSING_MARK ||
           category == HB_UNICODE_GENERAL_CATEGORY_SPACING_MARK || c == 0xA0 || c == 0x202F;
}

// Written without spaces, so that a line may break between any two. Hangul is not: Korean lines break at spaces.
bool IsIdeographic(char32_t c)
{
    // The gaps leave out Hangul: its compatibility letters from U+3130 to U+318F and its syllables
    // from U+AC00 on.
    constexpr std::pair<char32_t, char32_t> kRanges[] = {
        {0x2E80, 0x312F}, {0x3190, 0x4DBF}, {0x4E00, 0x9FFF},   {0xF900, 0xFAFF},
        {0xFE30, 0xFE4F}, {0xFF00, 0xFF9F}, {0x1F000, 0x1FAFF}, {0x20000, 0x3FFFF},
    };
    return std::ranges::any_of(kRanges, [c](const auto& range) { return c >= range.first && c <= range.second; });
}

// Characters that may not stand at the start of a line, and those that may not stand at its end.
constexpr std::u32string_view kNeverFirst = U"!%),.:;?]}¢°·’”…‥‰℃、。〃々〉》」』】〕〗〙〛〜〞〟゛゜ゝゞ・ーヽヾ"
                                            U"ぁぃぅぇぉっゃゅょゎゕゖァィゥェォッャュョヮヵヶ"
                                            U"！％），．：；？］｝～｡｣､･ｧｨｩｪｫｬｭｮｯｰﾞﾟ";
constexpr std::u32string_view kNeverLast = U"([{£¥‘“〈《「『【〔〖〘〚〝＄（［｛｢￡￥";

bool IsOneOf(char32_t c, std::u32string_view set)
{
    return set.find(c) != set.npos;
}

bool IsHiragana(char32_t c)
{
    return c >= 0x3041 && c <= 0x309F;
}

bool IsKatakana(char32_t c)
{
    return (c >= 0x30A1 && c <= 0x30FF && c != U'・') || (c >= 0xFF66 && c <= 0xFF9F);
}

// Japanese writes the ends of its words, and what joins them, in hiragana, so a new phrase begins after those. Not so
// within a verb of two (読み込む), nor after an "お" or "ご", which belong to what follows.
bool BeginsPhrase(char32_t earlier, char32_t before, char32_t after)
{
    if (IsOneOf(before, U"を、。！？"))
        return true;
    if (IsHiragana(after) || (!IsHiragana(before) && !IsOneOf(before, U"」)")) || IsOneOf(before, U"おご"))
        return false;
    // In 読み込む the み follows a kanji and is listed, so no phrase begins at 込. In 私の本 the の is not
    // listed, so one begins at 本. After two hiragana the list does not matter.
    return IsHiragana(earlier) || !IsOneOf(before, U"いきぎしちびみりえけげせべめれ");
}

LineBreak BreakBetween(char32_t earlier, char32_t before, char32_t after, bool isJapanese)
{
    // Only the last blank of a row allows a good break, so the row stays together at the end of
    // its line. This test comes first because U+200B is also a format character, which IsAttached
    // would hold fast.
    if (IsBlank(before))
        return IsBlank(after) ? LineBreak::LastResort : LineBreak::Allowed;
    if (IsBlank(after) || IsAttached(before) || IsAttached(after) || IsOneOf(after, kNeverFirst) ||
        IsOneOf(before, kNeverLast))
        return LineBreak::LastResort;
    // A line may break after the hyphen of "well-known", but not between the sign and the digit of
    // "-5".
    const bool endsPart = before == '-' && (after < '0' || after > '9');
    if (!endsPart && !IsIdeographic(before) && !IsIdeographic(after))
        return LineBreak::LastResort;
    if (endsPart || !isJapanese || BeginsPhrase(earlier, before, after))
        return LineBreak::Allowed;
    return IsKatakana(before) && IsKatakana(after) ? LineBreak::InWord : LineBreak::InPhrase;
}

class Shaper
{
public:
    Shaper(ShapedText& newResult, const TextSource& newSource) : result(newResult), source(newSource) {}

    void Run()
    {
        ReadCharacters();
        result.glyphs.reserve(characters.size());
        const FontFace* current = nullptr;
        size_t first = 0;
        for (size_t i = 0; i < characters.size(); ++i) {
            const char32_t code = characters[i].code;
            if (IsLineEnd(code)) {
                // The line end itself is not shaped. It gets a glyph without a face, so that the
                // layout still finds its place and its span.
                ShapeRun(first, i, current);
                result.glyphs.push_back({.start = characters[i].start, .span = characters[i].span, .endsLine = true});
                first = i + 1;
                continue;
            }
            const FontFace* next = FaceFor(code, current);
            // A new span alone does not end a run. Only its weight matters here, since colour does
            // not change the shapes and widths are kept for size 1.
            if (i > first && (next != current || IsBold(i) != IsBold(first) ||
                              characters[i].direction != characters[first].direction)) {
                ShapeRun(first, i, current);
                first = i;
            }
            current = next;
        }
        // After a final line end, or in an empty text, this run is empty, and ShapeRun returns
        // before it touches the face, which may be null.
        ShapeRun(first, characters.size(), current);
    }

private:
    bool IsBold(size_t index) const { return source.bold || result.marked.spans[characters[index].span].bold; }

    void ReadCharacters()
    {
        const auto& [text, spans, links] = result.marked;
        const std::vector<uint8_t> directions = DirectionsOf(text);
        uint32_t span = 0;
        for (std::string_view rest = text; !rest.empty();) {
            Character c{.start = static_cast<uint32_t>(text.size() - rest.size())};
            c.code = TakeCharacter(rest);
            while (span + 1 < spans.size() && spans[span + 1].start <= c.start)
                ++span;
            c.span = span;
            if (!directions.empty())
                c.direction = directions[c.start];
            // Other control characters below the space are dropped, so "\r\n" makes one line end,
            // not two.
            if (c.code >= 0x20 || c.code == '\n' || c.code == '\t')
                characters.push_back(c);
            isJapanese |= IsHiragana(c.code) || IsKatakana(c.code);
        }
    }

    // A blank keeps the face of the word before it: fewer runs, and the width that belongs to the script.
    const FontFace* FaceFor(char32_t code, const FontFace* current) const
    {
        const bool follows = current && (IsBlank(code) || IsAttached(code));
        // A blank or mark that the current face lacks is looked for in the whole font, and stays
        // with the current face only if that fails too.
        if (follows && current->regular->Find(code))
            return current;
        if (const FontFace* face = source.font->FaceFor(code))
            return face;
        return follows ? current : &source.font->faces.front(); // shows its box
    }

    void ShapeRun(size_t first, size_t end, const FontFace* fontFace)
    {
        if (first == end)
            return;
        const Face* face = IsBold(first) ? fontFace->bold : fontFace->regular;
        // The buffer is used again for each run, and clearing it also drops direction, language
        // and script, so all of them are set anew below.
        hb_buffer_clear_contents(buffer.get());
        // The number given with each character is its index in `characters`, not its byte. It
        // comes back as the cluster of the glyphs.
        for (size_t i = first; i < end; ++i)
            hb_buffer_add(buffer.get(), characters[i].code == '\t' ? ' ' : characters[i].code,
                          static_cast<unsigned>(i));
        hb_buffer_set_content_type(buffer.get(), HB_BUFFER_CONTENT_TYPE_UNICODE);
        hb_buffer_set_flags(buffer.get(), HB_BUFFER_FLAG_REMOVE_DEFAULT_IGNORABLES);
        const bool runsLeft = characters[first].direction % 2 == 1;
        hb_buffer_set_direction(buffer.get(), runsLeft ? HB_DIRECTION_RTL : HB_DIRECTION_LTR);
        hb_buffer_set_language(buffer.get(), kLanguage); // else the device's: the order of faces decides the forms
        // Fills in only what is still unset, here the script, so direction and language have to be
        // set before it.
        hb_buffer_guess_segment_properties(buffer.get());
        // No ligatures of letters, so that each keeps its own width and place.
        constexpr hb_feature_t kFeatures[] = {
            {HB_TAG('l', 'i', 'g', 'a'), 0, HB_FEATURE_GLOBAL_START, HB_FEATURE_GLOBAL_END}};
        hb_shape(face->Shaper(), buffer.get(), kFeatures, std::size(kFeatures));

        unsigned count = 0;
        const hb_glyph_info_t* infos = hb_buffer_get_glyph_infos(buffer.get(), &count);
        const hb_glyph_position_t* places = hb_buffer_get_glyph_positions(buffer.get(), nullptr);
        // Glyphs of one cluster, such as a letter and its accent, must not be parted: the first
        // gets a real rank, those after it Never.
        const hb_glyph_info_t* before = nullptr;
        for (unsigned number = 0; number < count; ++number) {
            // HarfBuzz puts out glyphs from left to right even where the text runs left, so three
            // of them are taken as 2, 1, 0.
            const unsigned i = runsLeft ? count - 1 - number : number; // as they are read
            const size_t index = infos[i].cluster;
            const Character& c = characters[index];
            result.glyphs.push_back({
                .face = face,
                .glyph = infos[i].codepoint,
                .start = c.start,
                .span = c.span,
                .advance = static_cast<float>(places[i].x_advance) / Face::kUnits,
                .offset =
                    Vec2{static_cast<float>(places[i].x_offset), static_cast<float>(places[i].y_offset)} / Face::kUnits,
                .breakBefore = before && before->cluster == index ? LineBreak::Never : BreakBefore(index),
                .isBlank = IsBlank(c.code),
            });
            before = &infos[i];
        }
    }

    LineBreak BreakBefore(size_t index) const
    {
        if (index == 0)
            return LineBreak::LastResort;
        const Character &before = characters[index - 1], &after = characters[index];
        const auto& spans = result.marked.spans;
        // Two neighbours in unbroken spans hold together even if the spans differ. At the edge to
        // other text the usual rules apply.
        if (spans[before.span].unbroken && spans[after.span].unbroken)
            return LineBreak::LastResort;
        return BreakBetween(index > 1 ? characters[index - 2].code : 0, before.code, after.code, isJapanese);
    }

    static inline const Owned<hb_buffer_t, hb_buffer_destroy> buffer{hb_buffer_create()};
    static inline const hb_language_t kLanguage = hb_language_from_string("en", -1);

    ShapedText& result;
    const TextSource& source;
    std::vector<Character> characters;
    bool isJapanese = false; // its lines break between phrases, those of Chinese anywhere
};

ShapedText ShapeNew(const TextSource& source)
{
    ShapedText result;
    if (source.rich)
        result.marked = ParseMarkup(source.text);
    else
        result.marked = {.text = std::string(source.text), .spans = {TextSpan{}}, .links = {}};
    if (source.font->faces.empty())
        return result;
    result.ascent = source.font->faces.front().regular->Ascent();
    result.descent = source.font->faces.front().regular->Descent();
    Shaper(result, source).Run();
    return result;
}

} // namespace

std::shared_ptr<const ShapedText> ShapeText(const TextSource& source)
{
    // Texts come back: lists are scrolled, windows are opened again, numbers repeat. Those that no label shows any more
    // go when there are many.
    constexpr size_t kKept = 4096;
    static std::unordered_map<std::string, std::shared_ptr<const ShapedText>> known;
    static size_t nextClearance = kKept;

    // The text comes last, so spaces in it cannot blur the borders between the fields. With the
    // version in the key, texts shaped under another version of the fonts are not found again.
    const std::string key =
        fmt::format("{} {} {} {} {}", fmt::ptr(source.font), Fonts::Version(), source.bold, source.rich, source.text);
    if (const auto* found = FindValue(known, key))
        return *found;
    if (known.size() >= nextClearance) {
        // A count of 1 means that only the cache still holds the text.
        std::erase_if(known, [](const auto& entry) { return entry.second.use_count() == 1; });
        // The limit moves with what is left: if 1000 of 4096 texts are in use, the next clearance
        // comes at 5096. With a fixed limit, each miss would sweep the map once that many are in
        // use.
        nextClearance = known.size() + kKept;
    }
    return known[key] = std::make_shared<const ShapedText>(ShapeNew(source));
}
