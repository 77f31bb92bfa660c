// Overlaps: the colliders that are switched on, and which pairs of them touch with a trigger among them.
//
// Each collider that is on has a slot. Once a step, FindContacts compares what each trigger touches with what it
// touched before. Candidates come from grids, one for each layer and order of size, sorted anew each time: most things
// move in every step. A slot that was switched off keeps its place until its contacts have been reported as ended, so
// "off and on" is a new slot and a new contact.
#pragma once

#include "engine/physics/collider.h"
#include "engine/physics/shape.h"

namespace Overlaps {

struct Entry
{
    Collider* collider = nullptr;
    bool on = false;
    bool trigger = false;
    bool isolated = false; // its body isn't simulated
    uint32_t layer = 0;    // its bit; none when isolated
    uint32_t meets = 0;    // layers that it may touch
    uint64_t owner = 0;    // things of one owner don't touch
    Vec2 center;           // of a circle around the shape
    float reach = 0;
    Rect bounds;
    Shape shape;

    bool IsIn(LayerMask layers) const { return on && layer & layers.bits && shape.count; }
};

int Add(Collider& collider);
void Remove(int slot);
Entry& At(int slot);
const std::vector<Entry>& All();

void SetShape(Entry& entry, const Shape& shape);
bool MayMeet(const Entry& a, const Entry& b);

void FindContacts();
void Report(); // what FindContacts and Remove have noted
// Ends the contacts of removed colliders and reports that: before their memory goes.
void ReportRemoved();
std::vector<Collider*> ContactsOf(const Collider& collider);

} // namespace Overlaps

// For sorting pairs by the creation of their older, then of their younger one.
inline std::pair<uint64_t, uint64_t> Creation(const Collider& a, const Collider& b)
{
    return std::minmax(a.Id(), b.Id());
}

// Who hears of a collider's contacts: those components of its receiver that are on and have the hook.
inline bool Hears(const Collider& collider, TypeInfo::Hook hook)
{
    const Object* receiver = collider.Receiver();
    return receiver && receiver->Hooks() & hook;
}
template <class Call>
void Tell(const Collider& collider, TypeInfo::Hook hook, const Call& call)
{
    if (!Hears(collider, hook))
        return;
    const std::vector<Component*> components = collider.Receiver()->Components(); // the hooks may change them
    for (Component* component : components)
        if (component->ActiveAndEnabled() && component->Type().Has(hook))
            RunHook(*component, [&] { call(*component); });
}
