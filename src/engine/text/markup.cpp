/*
 * Turns tagged text into plain text plus a list of spans, each holding the whole style from its
 * first byte to the next span. ParseMarkup walks the input once and keeps a list of the open tags;
 * whenever a tag joins or leaves it, the style is built anew by applying them all in order to a
 * plain one. So closing a tag needs no undoing, and of two open colours the later one wins.
 */
#include "engine/text/markup.h"

#include "engine/lists.h"
#include "engine/templates/value.h"
#include "engine/text/strings.h"

#include <algorithm>

namespace {

struct Tag
{
    std::string_view name, value; // the value as written, from the "=" on
};

constexpr std::string_view kNames[] = {"color", "size", "b", "i", "u", "nobr", "link"};

bool ReadSize(std::string_view value, TextSpan& span)
{
    // "70%" gives the factor 0.7 and "30" the size 30. A number that cannot be read becomes 0, so
    // it is refused like zero and negative sizes.
    span.absoluteSize = !value.ends_with('%');
    if (!span.absoluteSize)
        value.remove_suffix(1);
    const auto number = ParseFloat(value);
    span.size = span.absoluteSize ? number.value_or(0) : number.value_or(0) / 100;
    return span.size > 0;
}

bool ReadLink(std::string_view value, TextSpan& span, std::vector<std::string>& links)
{
    if (value.size() < 2 || value.front() != '"' || value.back() != '"')
        return false;
    value = value.substr(1, value.size() - 2);
    // An open link tag is applied again each time the style is rebuilt, so an id that is already
    // listed must keep its index instead of being added once more.
    span.link = static_cast<int>(std::ranges::find(links, value) - links.begin());
    if (span.link == static_cast<int>(links.size()))
        links.emplace_back(value);
    return true;
}

// False when it is no tag that can be opened.
bool Apply(const Tag& tag, TextSpan& span, std::vector<std::string>& links)
{
    if (tag.value.empty()) {
        bool* const flag = tag.name == "b"      ? &span.bold
                           : tag.name == "i"    ? &span.italic
                           : tag.name == "u"    ? &span.underlined
                           : tag.name == "nobr" ? &span.unbroken
                                                : nullptr;
        return flag && (*flag = true);
    }
    const std::string_view value = tag.value.substr(1);
    if (tag.name == "color")
        return ValueText<Color>::Read(value, span.color.emplace());
    if (tag.name == "size")
        return ReadSize(value, span);
    return tag.name == "link" && ReadLink(value, span, links);
}

} // namespace

MarkedText ParseMarkup(std::string_view markup)
{
    MarkedText result;
    result.spans.emplace_back();
    std::vector<Tag> open; // the style at any place is what these make of the plain one, in order

    const auto applyOpen = [&] {
        TextSpan span;
        for (const Tag& tag : open)
            Apply(tag, span, result.links);
        span.start = result.text.size();
        // Tags with no text between them share a start, so the later style replaces the earlier
        // span and leaves no empty one.
        if (result.spans.back().start == span.start)
            result.spans.back() = span;
        else
            result.spans.push_back(span);
    };
    // Takes the tag off that `rest` starts with.
    const auto takeTag = [&](std::string_view& rest) {
        const size_t end = rest.find('>');
        if (end == std::string_view::npos)
            return false;
        const std::string_view inner = rest.substr(1, end - 1);
        if (inner == "br") {
            result.text += '\n';
        } else if (inner.starts_with('/')) {
            const std::string_view name = inner.substr(1);
            if (!Contains(kNames, name))
                return false;
            const auto opened = std::find_if(open.rbegin(), open.rend(), [&](const Tag& t) { return t.name == name; });
            if (opened != open.rend()) {
                // The innermost tag of this name goes; tags opened after it stay. next() and
                // base() together turn the reverse iterator into a forward one to the same
                // element.
                open.erase(std::next(opened).base());
                applyOpen();
            }
        } else {
            const size_t equals = std::min(inner.find('='), inner.size());
            const Tag tag{inner.substr(0, equals), inner.substr(equals)};
            // The trial on a throwaway span keeps refused tags off the list, so applyOpen can
            // ignore what Apply returns.
            if (TextSpan probe; !Apply(tag, probe, result.links))
                return false;
            open.push_back(tag);
            applyOpen();
        }
        rest.remove_prefix(end + 1);
        return true;
    };

    while (!markup.empty()) {
        if (markup.front() == '<' && takeTag(markup))
            continue;
        // Searching from 1 takes a refused '<' as text; from 0 the length would be 0 and the loop
        // would not end.
        const size_t length = std::min(markup.find('<', 1), markup.size());
        result.text += markup.substr(0, length);
        markup.remove_prefix(length);
    }
    return result;
}

std::string EscapeMarkup(std::string_view text)
{
    return ReplaceAll(text, "<", "<\u2060"); // an invisible character that ends no tag's name
}
