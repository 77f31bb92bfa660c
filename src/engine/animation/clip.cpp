/*
 * Reads clips from XML into timed keys, events and ways, and samples their tracks at a given time.
 * Clip::Read first copies the clip named by `like`, then reads the attributes and last the child
 * elements, because keys are placed by the length and loop that the attributes set. The first
 * fault ends the reading of a clip and is handed up as text. ClipSet::Find reads a set on first
 * use and keeps it, so figures share its clips and a `like` can reach into any set.
 */
#include "engine/animation/clip.h"

#include "engine/animation/track_kind.h"
#include "engine/assets/asset_root.h"
#include "engine/assets/text_asset.h"
#include "engine/device/log.h"

#include <pugixml.hpp>

namespace {

// At and SwitchesOnWithin both look this far past the time asked for, so that rounding doesn't
// leave a key just out of reach at its own moment.
constexpr float kSmallest = 1e-5f; // seconds

// "0.1: 12; -25; 0": keys without a time stand evenly between their neighbours.
std::string ReadKeys(std::string_view text, const Clip& clip, Clip::Track& track)
{
    const bool isSwitch = track.kind->mode == TrackMode::Switch;
    constexpr float kUnknown = -1;
    for (std::string_view part : SplitValue(text, ';')) {
        Clip::Key& key = track.keys.emplace_back(Clip::Key{kUnknown, {}});
        if (const size_t colon = part.find(':'); colon != std::string_view::npos) {
            if (!ValueText<float>::Read(SplitValue(part.substr(0, colon), ':').at(0), key.at))
                return "cannot read the time in \"" + std::string(part) + "\"";
            // With nothing after the colon the search gives npos; the limit then leaves an empty
            // text for ReadKey instead of cutting past the end.
            part.remove_prefix(std::min(part.find_first_not_of(' ', colon + 1), part.size()));
        }
        if (!track.kind->ReadKey(part, key.value))
            return "cannot read \"" + std::string(part) + "\"";
    }
    if (track.keys.empty())
        return "has no keys";

    // A switch lasts until the next one, and a loop runs back to its first key: then the end of the clip is one more
    // neighbour, else it is where the last key stands.
    std::vector<Clip::Key>& keys = track.keys;
    if (keys.front().at == kUnknown)
        keys.front().at = 0;
    // "1; 1.06" in a loop of 0.5 gets a third key, 1 at 0.5, and the middle one falls on 0.25. A
    // single key is constant and needs no return.
    const bool closes = clip.loop && !isSwitch && keys.size() > 1;
    if (closes && (keys.back().at == kUnknown || keys.back().at < clip.seconds))
        keys.push_back({clip.seconds, keys.front().value});
    else if (!isSwitch && keys.back().at == kUnknown)
        keys.back().at = clip.seconds;
    // Each gap is divided by the keys still without a time, counting from the one just placed: "0;
    // 0.1: 12; -25; 0" over 0.4 has its last key at 0.4, so -25 stands at 0.1 + 0.3 / 2 = 0.25. A
    // switch "a; b" over 0.5 has no key at the end, and b comes at 0.25.
    for (size_t i = 1; i < keys.size(); ++i) {
        if (keys[i].at != kUnknown)
            continue;
        size_t next = i;
        while (next < keys.size() && keys[next].at == kUnknown)
            ++next;
        const float before = keys[i - 1].at, after = next < keys.size() ? keys[next].at : clip.seconds;
        keys[i].at = before + (after - before) / static_cast<float>(next - i + 1);
    }
    // Equal times pass: two keys at one moment make a jump.
    return std::ranges::is_sorted(keys, {}, &Clip::Key::at) ? "" : "the times of its keys go back";
}

// A bare name means above 0.5 and "!Name" below 0.5, which suits flags kept as 0 and 1. An empty
// `when` is refused.
bool ReadWay(const pugi::xml_node& element, Clip::Way& way)
{
    const std::string_view when = element.attribute("when").value();
    way = {element.attribute("to").value(), std::string(when), '>', 0.5f};
    if (const size_t sign = when.find_first_of("<>"); sign != std::string_view::npos) {
        way.parameter = when.substr(0, sign);
        way.comparison = when[sign];
        return ValueText<float>::Read(when.substr(sign + 1), way.limit);
    }
    if (when.starts_with('!')) {
        way.parameter = when.substr(1);
        way.comparison = '<';
    }
    return !way.parameter.empty();
}

std::shared_ptr<const Clip> FindShared(std::string_view path)
{
    const size_t slash = path.find('/');
    if (slash != std::string_view::npos)
        for (const auto& clip : ClipSet::Find(std::string(path.substr(0, slash))).clips)
            if (clip->name == path.substr(slash + 1))
                return clip;
    return nullptr;
}

// Leaves `seconds` itself to ReadAttribute, which sets it afterwards. From 0.5 to 1 the factor is
// 2, and a key at 0.25 moves to 0.5.
void Stretch(Clip& clip, float factor)
{
    for (Clip::Track& track : clip.tracks)
        for (Clip::Key& key : track.keys)
            key.at *= factor;
    for (Clip::Event& event : clip.events)
        event.at *= factor;
}

// ---- What stands in a clip's element. These answer what is wrong, or "".

std::string ReadAttribute(Clip& clip, std::string_view key, std::string_view value)
{
    // `like` is let through without effect, since Clip::Read has dealt with it by then. The length
    // must be above 0 because progress and stretching divide by it.
    bool good = true;
    if (key == "name")
        clip.name = value;
    else if (key == "seconds")
        good = ValueText<float>::Read(value, clip.seconds) && clip.seconds > 0;
    else if (key == "loop")
        good = ValueText<bool>::Read(value, clip.loop);
    else if (key == "next")
        clip.next = value;
    else if (key == "speed")
        clip.speedParameter = value;
    else if (key == "onEnd")
        good = clip.onEnd.Read(value);
    else if (key != "like")
        return "no such attribute: " + std::string(key);
    return good ? "" : std::string(key) + ": cannot read \"" + std::string(value) + "\"";
}

// Each attribute that a track animates replaces the other clip's track for it.
std::string ReadTrack(Clip& clip, const pugi::xml_node& element)
{
    const std::string of = element.attribute("of").as_string("."), component = element.attribute("component").value();
    Ease ease = Ease::InOutSine;
    if (const auto text = element.attribute("ease"); text && !ValueText<Ease>::Read(text.value(), ease))
        return "no such ease: " + std::string(text.value());
    for (const pugi::xml_attribute& attribute : element.attributes()) {
        const std::string key = attribute.name();
        if (key == "of" || key == "component" || key == "ease")
            continue;
        Clip::Track track{of, component, TrackKind::Find(key), ease, {}};
        if (!track.kind)
            return "a track has no " + key;
        if (const std::string fault = ReadKeys(attribute.value(), clip, track); !fault.empty())
            return of + ": " + key + ": " + fault;
        // This holds within one clip too: of two tracks for the same thing the later one stays.
        std::erase_if(clip.tracks, [&track](const Clip::Track& old) {
            return old.of == track.of && old.component == track.component && old.kind == track.kind;
        });
        clip.tracks.push_back(std::move(track));
    }
    return "";
}

std::string ReadPart(Clip& clip, const pugi::xml_node& element)
{
    const std::string_view kind = element.name();
    if (kind == "Track")
        return ReadTrack(clip, element);
    if (kind == "Event") {
        Clip::Event& event = clip.events.emplace_back(Clip::Event{element.attribute("at").as_float(), {}});
        const bool calls = event.call.Read(element.attribute("call").value()) && !event.call.Empty();
        // Advance runs events only up to the clip's length, so a later one could never be called;
        // one exactly at the end is.
        return calls && event.at <= clip.seconds ? "" : "an event calls nothing, or after the end";
    }
    if (kind == "Go")
        return ReadWay(element, clip.ways.emplace_back())
                   ? ""
                   : "cannot read \"" + std::string(element.attribute("when").value()) + "\"";
    // Text between the parts is passed over; only an unknown element is a fault.
    return element.type() == pugi::node_element ? "unknown part " + std::string(kind) : "";
}

} // namespace

// Needs at least one key, which ReadKeys ensures. Before the first key its value holds, after the
// last one that one's.
TrackValue Clip::Track::At(float time) const
{
    auto next = std::ranges::upper_bound(keys, time + kSmallest, {}, &Key::at);
    if (next == keys.begin())
        return next->value;
    const Key& from = *std::prev(next);
    if (next == keys.end() || kind->mode == TrackMode::Switch)
        return from.value;
    // `next` lies beyond the widened time and `from` doesn't, so the divisor is above 0 even where
    // keys share a time. The part can be slightly negative when `from` was reached only through
    // the tolerance; the clamp catches that.
    const float part = Eased(ease, std::clamp((time - from.at) / (next->at - from.at), 0.0f, 1.0f));
    TrackValue value;
    for (size_t i = 0; i < value.numbers.size(); ++i)
        value.numbers[i] = Lerp(from.value.numbers[i], next->value.numbers[i], part);
    return value;
}

// `after` is left out and `until` included, so a key at the last pose, which that pose has already
// shown, doesn't switch on again.
bool Clip::Track::SwitchesOnWithin(float after, float until) const
{
    return std::ranges::any_of(keys, [=](const Key& key) {
        return key.at > after && key.at <= until + kSmallest && key.value.numbers[0] != 0;
    });
}

std::string Clip::Read(const pugi::xml_node& element)
{
    if (const pugi::xml_attribute like = element.attribute("like")) {
        const auto other = FindShared(like.value());
        if (!other)
            return "there is no clip " + std::string(like.value());
        *this = *other;
        // Without a `seconds` of its own the factor is 1 and nothing moves.
        Stretch(*this, element.attribute("seconds").as_float(seconds) / seconds);
    }
    for (const pugi::xml_attribute& attribute : element.attributes())
        if (const std::string fault = ReadAttribute(*this, attribute.name(), attribute.value()); !fault.empty())
            return fault;
    // A single event of its own drops all the copied ones, while copied ways and tracks stay. It
    // must happen before the children are read.
    if (element.child("Event"))
        events.clear(); // those of the other clip
    for (const pugi::xml_node& child : element.children())
        if (const std::string fault = ReadPart(*this, child); !fault.empty())
            return name + ": " + fault;
    // Stable, so that events at the same time are called in the order they are written; RunEvents
    // needs them by time.
    std::ranges::stable_sort(events, {}, &Event::at);
    return name.empty() ? "a clip has no name" : "";
}

const ClipSet& ClipSet::Find(const std::string& name)
{
    static std::unordered_map<std::string, ClipSet> known;
    // The entry exists before the file is read, so sets that copy from each other don't recurse
    // without end. A clip that copies from its own set finds only those above it. References into
    // the map stay valid when a nested call adds a set.
    const auto [place, isNew] = known.try_emplace(name);
    ClipSet& set = place->second;
    if (!isNew)
        return set;

    const std::string path = "animations/" + name + ".xml";
    // A missing file becomes an empty text, which the parser refuses, so it ends up as a fault of
    // the set.
    const std::string text = ReadTextAsset(path).value_or("");
    const auto note = [&](const std::string& fault, ptrdiff_t offset) {
        if (!set.fault.empty())
            return;
        set.fault = fault;
        set.line = 1 + static_cast<int>(std::count(text.begin(), text.begin() + offset, '\n'));
        Log::Error("{}:{}: {}", path, set.line, fault);
    };
    pugi::xml_document file;
    if (const auto result = file.load_string(text.c_str()); !result)
        note(result.description(), result.offset);
    for (const pugi::xml_node& element : file.document_element().children("Clip")) {
        auto clip = std::make_shared<Clip>();
        clip->shared = true;
        if (const std::string fault = clip->Read(element); !fault.empty())
            note(fault, element.offset_debug());
        clip->shared = true;
        // A faulty clip is kept as far as it was read; the set's `fault` speaks for it.
        set.clips.push_back(std::move(clip));
    }
    return set;
}

std::vector<std::string> ClipSet::Names()
{
    std::vector<std::string> names;
    std::error_code ignored;
    // With the error code a missing folder gives an empty list instead of an exception.
    for (const auto& file : std::filesystem::directory_iterator(AssetRoot() / "animations", ignored))
        if (file.path().extension() == ".xml")
            names.push_back(file.path().stem());
    std::ranges::sort(names);
    return names;
}
