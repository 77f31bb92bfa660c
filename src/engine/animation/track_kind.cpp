/*
 * Says for each attribute a track can animate how its target is found, how the value is read and
 * written there, and how it meets the template's own. FindTarget has to succeed before a kind's
 * read or write is called, since it fills in the object, component and face that they use without
 * asking. ReadKey chooses the form of a key by the count of numbers in the same table.
 */
#include "engine/animation/track_kind.h"

#include "engine/drawing/pictured.h"
#include "engine/drawing/tinted.h"
#include "engine/physics/collider.h"

namespace {

// Numbers that a kind doesn't use stay 0, so whole values can be compared.
TrackValue Of(Vec2 v)
{
    return {{v.x, v.y}};
}
Vec2 Point(const TrackValue& value)
{
    return {value.numbers[0], value.numbers[1]};
}

bool FindNothing(TrackTarget&, const std::string&)
{
    return true;
}
// Keeps the same thing twice: the component shows whether it still exists, and the face spares a
// cast at each read and write. The cast is dynamic because a face needn't derive from Component.
template <class Face>
bool FindFace(TrackTarget& target, const std::string&)
{
    Face* face = target.object->Get<Face>();
    target.component = dynamic_cast<Component*>(face);
    target.face = face;
    return face;
}
// Goes up through the base types, so "Collider" also finds a component of a type derived from it.
// The first match in the object's order wins.
bool FindNamed(TrackTarget& target, const std::string& name)
{
    for (Component* component : target.object->Components())
        for (const TypeInfo* type = &component->Type(); type; type = type->base)
            if (type->name == name) {
                target.component = component;
                return true;
            }
    return false;
}

// Nothing checks this cast: the type must be the one that FindFace has in the same row.
template <class Face>
Face& As(const TrackTarget& target)
{
    return *static_cast<Face*>(target.face);
}

const TrackKind kKinds[] = {
    {"position", 2, TrackMode::Add, FindNothing, [](auto& t) { return Of(t.object->LocalPosition()); },
     [](auto& t, auto& v) { t.object->SetLocalPosition(Point(v)); }},
    {"rotation", 1, TrackMode::Add, FindNothing, [](auto& t) { return TrackValue{{t.object->LocalRotation()}}; },
     [](auto& t, auto& v) { t.object->SetLocalRotation(v.numbers[0]); }},
    {"scale", 2, TrackMode::Multiply, FindNothing, [](auto& t) { return Of(t.object->LocalScale()); },
     [](auto& t, auto& v) { t.object->SetLocalScale(Point(v)); }},
    {"color", 3, TrackMode::Multiply, FindFace<Tinted>,
     [](auto& t) {
         const Color color = As<Tinted>(t).GetColor();
         return TrackValue{{color.r, color.g, color.b}};
     },
     [](auto& t, auto& v) {
         // The alpha is read anew for each write, so a color track and an alpha track on the same
         // object don't undo each other.
         const float alpha = As<Tinted>(t).GetColor().a;
         As<Tinted>(t).SetColor({v.numbers[0], v.numbers[1], v.numbers[2], alpha});
     }},
    {"alpha", 1, TrackMode::Multiply, FindFace<Tinted>,
     [](auto& t) { return TrackValue{{As<Tinted>(t).GetColor().a}}; },
     [](auto& t, auto& v) { As<Tinted>(t).SetAlpha(v.numbers[0]); }},
    {"radius", 1, TrackMode::Replace, FindFace<Collider>,
     [](auto& t) { return TrackValue{{As<Collider>(t).Radius()}}; },
     [](auto& t, auto& v) { As<Collider>(t).SetRadius(v.numbers[0]); }},
    {"size", 2, TrackMode::Replace, FindFace<Collider>, [](auto& t) { return Of(As<Collider>(t).Size()); },
     [](auto& t, auto& v) { As<Collider>(t).SetSize(Point(v)); }},
    {"sprite", 0, TrackMode::Switch, FindFace<Pictured>,
     [](auto& t) {
         return TrackValue{{}, As<Pictured>(t).GetSprite()};
     },
     [](auto& t, auto& v) { As<Pictured>(t).SetSprite(v.sprite); }},
    {"active", 1, TrackMode::Switch, FindNothing,
     [](auto& t) { return TrackValue{{static_cast<float>(t.object->ActiveSelf())}}; },
     [](auto& t, auto& v) { t.object->SetActive(v.numbers[0] != 0); }},
    {"enabled", 1, TrackMode::Switch, FindNamed,
     [](auto& t) { return TrackValue{{static_cast<float>(t.component->Enabled())}}; },
     [](auto& t, auto& v) { t.component->SetEnabled(v.numbers[0] != 0); }},
};

} // namespace

const TrackKind* TrackKind::Find(std::string_view name)
{
    const TrackKind* found = std::ranges::find(kKinds, name, &TrackKind::name);
    return found == std::end(kKinds) ? nullptr : found;
}

bool TrackKind::ReadKey(std::string_view text, TrackValue& value) const
{
    if (numbers == 0)
        return ValueText<SpriteRef>::Read(text, value.sprite);
    // A color key's alpha is dropped, as alpha has a track kind of its own.
    if (numbers == 3) {
        Color color;
        const bool good = ValueText<Color>::Read(text, color);
        value.numbers = {color.r, color.g, color.b};
        return good;
    }
    if (numbers == 2) {
        Vec2 point;
        const bool good = ValueText<Vec2>::Read(text, point);
        value = Of(point);
        return good;
    }
    // Among the kinds with one number, the switches are written as flags and kept as 0 or 1.
    if (mode != TrackMode::Switch)
        return ValueText<float>::Read(text, value.numbers[0]);
    bool on = false;
    const bool good = ValueText<bool>::Read(text, on);
    value.numbers[0] = on;
    return good;
}

// After a fault the target may be half filled and must not be used. Fault shows the text to the
// user of the template, while BindTrack only asks whether there is one.
std::string FindTarget(Object& base, const Clip::Track& track, TrackTarget& target)
{
    target.object = FollowPath(base, track.of);
    if (!target.object)
        return "there is no \"" + track.of + "\"";
    if (!track.kind->find(target, track.component))
        return "\"" + track.of + "\" has nothing with " + std::string(track.kind->name);
    return {};
}
