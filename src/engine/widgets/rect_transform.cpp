/*
 * Turns a written rectangle into anchors, size and pivot, and keeps an object's local position in
 * step with its anchor point in the parent. The place stores the anchor point, position and parent
 * last worked with, and Follow adds only the difference to the new anchor point, so movement by
 * other code is kept. Sizes aren't cached: they are worked out through the parents whenever asked
 * for. Whatever changes a rectangle therefore has to store the new anchor point and then let the
 * children follow.
 */
#include "engine/widgets/rect_transform.h"

#include "engine/device/log.h"
#include "engine/lists.h"

#include <span>

namespace {

struct AnchorName
{
    std::string_view name;
    Vec2 part;
};
constexpr AnchorName kAnchors[] = {
    {"center", {0.5f, 0.5f}}, {"top", {0.5f, 1}},     {"bottom", {0.5f, 0}},
    {"left", {0, 0.5f}},      {"right", {1, 0.5f}},   {"topleft", {0, 1}},
    {"topright", {1, 1}},     {"bottomleft", {0, 0}}, {"bottomright", {1, 0}},
};

// One side of a size: "120", "50%" or "50%-20". Nothing written is 0 units.
bool ReadLength(std::string_view text, float& part, float& units)
{
    // "50%-20" gives part 0.5 and units -20. Without a percent sign, part keeps what the caller
    // put there: in "top-stretch x120" the empty width leaves the full 1 of the name.
    if (const size_t percent = text.find('%'); percent != std::string_view::npos) {
        if (!ValueText<float>::Read(text.substr(0, percent), part))
            return false;
        part /= 100;
        text.remove_prefix(percent + 1);
        if (text.starts_with('+'))
            text.remove_prefix(1);
    }
    units = 0;
    return text.empty() || ValueText<float>::Read(text, units);
}

} // namespace

bool ValueText<Anchor>::Read(std::string_view text, Anchor& value)
{
    const auto* anchor = FindEntry(kAnchors, text, &AnchorName::name);
    if (!anchor)
        return false;
    value.part = anchor->part;
    return true;
}

// Works on local values and writes to the result only at the end, so a text that fails leaves the
// place as it was.
bool ValueText<RectPlace>::Read(std::string_view text, RectPlace& value)
{
    const auto words = SplitValue(text, ' ');
    if (words.empty())
        return false;

    // The name: an anchor point, and the axes along which it covers the parent.
    std::string_view name = words[0];
    Vec2 part; // of the parent's size
    if (name == "stretch") {
        name = "center";
        part = {1, 1};
    } else if (name.ends_with("-stretch")) {
        name.remove_suffix(8);
        part = name == "left" || name == "right" ? Vec2{0, 1} : Vec2{1, 0};
    }
    Anchor anchor;
    if (!ValueText<Anchor>::Read(name, anchor))
        return false;

    // A size word may overwrite part, but the insets belong to the axes that the name covers, so
    // these are kept apart. Axes that aren't covered start with 100 units.
    const Vec2 covered = part;
    Vec2 units{part.x > 0 ? 0.0f : 100.0f, part.y > 0 ? 0.0f : 100.0f};
    Vec2 offset, pivot = anchor.part;
    Insets insets;
    for (std::string_view word : std::span(words).subspan(1)) {
        if (word.empty())
            continue;
        // The order of the tests matters: "pivot:0.5,0.5" also has exactly one comma and would
        // otherwise be read as an offset. Insets are refused after a name that covers nothing, so
        // "top 20" fails.
        const auto commas = std::ranges::count(word, ',');
        bool good;
        if (word.starts_with("pivot:"))
            good = ValueText<Vec2>::Read(word.substr(6), pivot);
        else if (const size_t cross = word.find('x'); cross != std::string_view::npos)
            good = ReadLength(word.substr(0, cross), part.x, units.x) &&
                   ReadLength(word.substr(cross + 1), part.y, units.y);
        else if (commas == 1)
            good = ValueText<Vec2>::Read(word, offset);
        else
            good = covered != Vec2{} && ValueText<Insets>::Read(word, insets);
        if (!good)
            return false;
    }
    // Insets shrink the size and move the anchor point by their imbalance. With 90 free at the top
    // and 0 at the bottom of "stretch", units.y is -90 and offset.y is Lerp(0, -90, 0.5) = -45.
    if (covered.x > 0) {
        units.x -= insets.left + insets.right;
        offset.x += Lerp(insets.left, -insets.right, anchor.part.x);
    }
    if (covered.y > 0) {
        units.y -= insets.bottom + insets.top;
        offset.y += Lerp(insets.bottom, -insets.top, anchor.part.y);
    }

    // The covered area sits in the parent as the anchor does: "right 50%x100%" has the anchor (1,
    // 0.5) and gets x from 0.5 to 1 and y from 0 to 1.
    value.anchorMin = anchor.part * (Vec2{1, 1} - part);
    value.anchorMax = value.anchorMin + part;
    value.size = units;
    // The anchor stored below is the negated offset. For "top 760x260 0,-60" it is (0, 60), and
    // Follow, starting at position 0, then arrives 60 below the real anchor point.
    value.pivot = pivot;
    // Another pivot leaves the rectangle where it is: the anchor point moves along between the anchors.
    value.anchor = -(offset + (pivot - anchor.part) * units);
    return true;
}

Rect LocalRect(const Object& object)
{
    const auto* rect = object.Get<RectTransform>();
    return rect ? rect->Local() : Rect{};
}

bool IsInUi(const Object& object)
{
    for (const Object* at = &object; at && at->Get<RectTransform>(); at = at->Parent())
        if (at->drawnByOverlay)
            return true;
    return false;
}

void RectTransform::Describe(TypeBuilder<RectTransform>& type)
{
    type.Field("rect", &RectTransform::place);
}

// ---- Size

Vec2 RectTransform::Size() const
{
    // Only anchors that lie apart make the size depend on the parent: "50%-20" in a parent 300
    // wide is 150 - 20 = 130.
    const Vec2 part = place.anchorMax - place.anchorMin;
    if (part == Vec2{} || !object->Parent())
        return place.size;
    return place.size + LocalRect(*object->Parent()).Size() * part;
}

void RectTransform::SetSize(Vec2 size)
{
    // The wanted size is the whole one, while the place holds only the units beyond the anchors.
    // Adding the change serves both: from 130 to 200, a stored -20 becomes 50.
    const Vec2 change = size - Size();
    if (change == Vec2{})
        return;
    place.size += change;
    MoveChildren();
}

// ---- Place

Vec2 RectTransform::AnchorPoint() const
{
    // The pivot also picks the point between the anchors, so changing either one moves this point
    // even when the parent stays the same.
    const Rect parent = object->Parent() ? LocalRect(*object->Parent()) : Rect{};
    const Vec2 part = place.anchorMin + (place.anchorMax - place.anchorMin) * place.pivot;
    return parent.min + parent.Size() * part;
}

void RectTransform::Follow()
{
    const uint64_t parent = object->Parent() ? object->Parent()->Id() : 0;
    const Vec2 anchor = AnchorPoint();
    // Under a new parent an object that has been given a place of its own stays there.
    const bool placedAnew = parent != place.parent && object->LocalPosition() != place.position;
    if (!placedAnew) // by exactly nothing when the anchor stays, or an animation takes it for moved
        object->SetLocalPosition(object->LocalPosition() + (anchor - place.anchor));
    // These three are the starting point for the next call. An object 60 below its anchor stays 60
    // below it when the anchor moves from 100 to 150.
    place.anchor = anchor;
    place.position = object->LocalPosition();
    place.parent = parent;
}

void RectTransform::MoveChildren()
{
    for (const Object* child : object->Children())
        if (auto* rect = child->Get<RectTransform>()) {
            rect->Follow();
            // With equal anchors the child's size doesn't depend on the parent, so nothing changes
            // for its own children and the descent ends there.
            if (rect->place.anchorMin != rect->place.anchorMax)
                rect->MoveChildren();
        }
}

Vec2 RectTransform::AnchoredPosition() const
{
    return object->LocalPosition() - AnchorPoint();
}

void RectTransform::SetAnchoredPosition(Vec2 position)
{
    // Brings the stored anchor up to date first. Storing the position afterwards marks it as
    // worked out for this anchor, so a new parent carries the object along instead of leaving it
    // where it is.
    Follow();
    object->SetLocalPosition(place.anchor + position);
    place.position = object->LocalPosition();
}

void RectTransform::Set(std::string_view rect)
{
    if (!ValueText<RectPlace>::Read(rect, place))
        return Log::Error("\"{}\": there is no rectangle \"{}\"", object->name, rect);
    // Equal positions keep Follow from taking the object for one placed by hand, even under a new
    // parent; it then applies the offset that Read left in the anchor.
    place.position = {};
    object->SetLocalPosition({});
    Follow();
    MoveChildren();
}

Rect RectTransform::Offsets() const
{
    // Uses the stored units, not the whole size: -40 units around a pivot of 0.5 give corners at
    // 20 and -20, which is 20 free at each side.
    const Vec2 corner = AnchoredPosition() - place.size * place.pivot;
    return {corner, corner + place.size};
}

void RectTransform::SetOffsets(const Rect& offsets)
{
    // The size comes first, because the position of the pivot is derived from it.
    place.size = offsets.Size();
    SetAnchoredPosition(offsets.min + place.size * place.pivot);
    MoveChildren();
}

void RectTransform::SetAnchors(Vec2 min, Vec2 max)
{
    // Measured before the anchors change; SetSize then makes up the difference. The anchor point
    // is stored anew without moving the object, or the next Follow would shift it.
    const Vec2 size = Size();
    place.anchorMin = min;
    place.anchorMax = max;
    place.anchor = AnchorPoint();
    SetSize(size);
}

void RectTransform::SetPivot(Vec2 pivot)
{
    // The rectangle shifts around a position that stays, so the anchor points of the children
    // change in this object's axes and they have to follow.
    place.pivot = pivot;
    place.anchor = AnchorPoint();
    MoveChildren();
}

// ---- Points

Rect RectTransform::Local() const
{
    // The pivot is the origin: 100x100 with the pivot (0.5, 1) reaches from (-50, -100) to (50,
    // 0).
    const Vec2 size = Size(), min = -(size * place.pivot);
    return {min, min + size};
}

std::array<Vec2, 4> RectTransform::Corners() const
{
    const Rect rect = Local();
    const Transform& world = object->World();
    return {world.Apply(rect.min), world.Apply({rect.min.x, rect.max.y}), world.Apply(rect.max),
            world.Apply({rect.max.x, rect.min.y})};
}

Rect RectTransform::WorldBounds() const
{
    return Around(Corners());
}

std::optional<Vec2> RectTransform::LocalPoint(Vec2 screenPoint) const
{
    const Transform& world = object->World();
    // Axes without an area between them can't be inverted.
    if (Cross(world.x, world.y) == 0)
        return std::nullopt;
    return world.Inverse(screenPoint);
}
