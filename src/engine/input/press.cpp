/*
 * Decides which components hear of a touch and sends them its events. Begin fixes the path of
 * objects under the finger and picks from it who is pressed and who may be clicked; later moves
 * can turn the press into a drag, which may take it away from them; the release ends whatever is
 * still running. All presses register in one list, through which each sees what the others hold.
 * Handlers may hide or destroy objects, so components are kept as Refs and tested again before a
 * call.
 */
#include "engine/input/press.h"

#include "engine/input/first_look.h"
#include "engine/lists.h"
#include "engine/time/clocks.h"
#include "engine/widgets/canvas.h"

namespace {

// Counts where nothing can be clicked; elsewhere FirstLook::kRoll is the limit.
constexpr float kDragDistance = 10;
constexpr float kThumb = 100; // it is no wider

auto& presses = *new std::vector<const Press*>; // of all fingers; those that are down at exit outlive it

using Parts = std::vector<Ref<Component>>;
using FirstLook::Path;

Path PathUnder(Vec2 position)
{
    Path path;
    const std::vector<Object*> hit = UiUnder(position);
    for (Object* at = hit.empty() ? nullptr : hit.front(); at; at = at->Parent())
        path.emplace_back(at);
    return path;
}

template <class Handler>
Parts PartsOf(const Object& object)
{
    Parts parts;
    // Components that are disabled at this moment are left out, so an object with no others is
    // passed over in favour of one further up.
    for (Component* component : object.Components())
        if (component->ActiveAndEnabled() && dynamic_cast<Handler*>(component))
            parts.emplace_back(component);
    return parts;
}

template <class Handler>
Parts NearestParts(const Path& path)
{
    for (const Ref<Object>& object : path)
        if (object)
            if (Parts parts = PartsOf<Handler>(*object); !parts.empty())
                return parts;
    return {};
}

// Those of the nearest object that wants it; when nobody does, of the nearest one.
template <class Handler, class Wants>
Parts WillingParts(const Path& path, const Wants& wants)
{
    // One part that wants it is enough for all of the object's parts to get it.
    for (const Ref<Object>& object : path)
        if (object)
            if (Parts parts = PartsOf<Handler>(*object); std::ranges::any_of(
                    parts, [&](const Ref<Component>& part) { return wants(dynamic_cast<const Handler&>(*part)); }))
                return parts;
    return NearestParts<Handler>(path);
}

// By value: what is called may end the press.
template <class Handler>
void Send(Parts parts, void (Handler::*call)(const PointerEvent&), PointerEvent event, bool alsoInactive = false)
{
    // Tested anew for each part, since the call before may have disabled or destroyed it.
    for (const Ref<Component>& part : parts)
        if (part && (alsoInactive || part->ActiveAndEnabled()))
            (dynamic_cast<Handler&>(*part).*call)(event);
}

// Whether this finger has stopped what was moving away under it.
bool Stops(const Path& path, const PointerEvent& event)
{
    // No early return: OnDragPossible also tells a handler of the press, so all on the path have
    // to be called.
    bool hasStopped = false;
    for (const Ref<Object>& object : path)
        for (const Ref<Component>& part : PartsOf<DragHandler>(*object))
            hasStopped |= dynamic_cast<DragHandler&>(*part).OnDragPossible(event);
    return hasStopped;
}

bool SameObject(const Parts& a, const Parts& b)
{
    // Two empty lists are not the same object, so a release over nothing never counts as a click.
    return !a.empty() && !b.empty() && a.front() && b.front() && a.front()->object == b.front()->object;
}

} // namespace

Press::Press(int newFinger, int newButton, bool isFirst) : finger(newFinger), button(newButton), first(isFirst)
{
    presses.push_back(this);
}

Press::~Press()
{
    std::erase(presses, this);
}

bool Press::Holds(const Object& object) const
{
    const auto has = [&object](const Parts& parts) {
        return !parts.empty() && parts.front() && parts.front()->object == &object;
    };
    // Once it is a drag, only the dragged object is held; what was merely pressed is free for
    // other fingers.
    return !ended && !silent && (has(dragged) || (!event.dragged && (has(pressed) || has(clicked))));
}

bool Press::IsHeldByOthers(const Object& object) const
{
    return std::ranges::any_of(presses, [&](const Press* other) { return other != this && other->Holds(object); });
}

void Press::Begin(Vec2 position)
{
    path = PathUnder(position);
    time = Clocks::Now(Clock::Real); // as FirstLook does
    event.finger = finger;
    event.position = event.pressPosition = position;
    event.button = button;
    pressed = NearestParts<PressHandler>(path);
    clicked = NearestParts<ClickHandler>(path);
    const Parts& meant = clicked.empty() ? pressed : clicked;
    // In the first two cases isHeard stays false and nobody gets the press or a click. The path is
    // kept, so a drag can still begin.
    if (Stops(path, event))
        FirstLook::Stops(position);
    else if (meant.empty())
        FirstLook::Steers(position);
    else
        isHeard = FirstLook::Means(position, *meant.front()->object, path);
    if (!isHeard) {
        pressed.clear();
        clicked.clear();
    }
    // Checked one by one, as the press and the click may belong to different objects.
    for (Parts* parts : {&pressed, &clicked})
        if (!parts->empty() && IsHeldByOthers(*parts->front()->object))
            parts->clear();
    Send(pressed, &PressHandler::OnPointerDown, event);
}

void Press::Move(Vec2 position)
{
    // Has to come before the position is overwritten.
    event.moved = position - event.position;
    event.position = position;
    const float distance = Distance(position, event.pressPosition);
    // Stays true once set. With nothing to click, pressed at x 100, the finger is still at rest at
    // 108; at 112 it drags, and goes on dragging when back at 101.
    event.dragged |= distance > (clicked.empty() ? kDragDistance : FirstLook::kRoll);
    strayed |= distance > kThumb;
}

void Press::MoveTo(Vec2 position)
{
    // First, so that an area hidden since the last event gets its OnEndDrag and no further OnDrag.
    EndLostDrag();
    Move(position);
    if (silent)
        return;
    // Tried again with each move while nobody has taken the drag.
    if (event.dragged && dragged.empty())
        BeginDrag();
    Send(dragged, &DragHandler::OnDrag, event);
    // The pressed object may be anywhere on the path, so a child lying on top of it doesn't count
    // as leaving.
    if (!left && !pressed.empty()) {
        const Path under = PathUnder(position);
        const Object* object = pressed.front() ? pressed.front()->object : nullptr;
        if (!Contains(under, object, &Ref<Object>::Get))
            Leave();
    }
}

void Press::BeginDrag()
{
    // A copy, because Release still needs the whole path. Objects held by other fingers are
    // skipped, so the drag can go to one further up.
    Path free = path;
    std::erase_if(free, [this](const Ref<Object>& object) { return object && IsHeldByOthers(*object); });
    const Vec2 direction = event.position - event.pressPosition;
    // Also when nobody wants it: a swipe is no click.
    dragged = WillingParts<DragHandler>(free, [&](const DragHandler& part) { return part.WantsDrag(direction); });
    if (dragged.empty())
        return;
    if (!SameObject(dragged, clicked))
        clicked.clear();
    if (!SameObject(dragged, pressed)) {
        // Before the list is cleared, else nobody would get the exit. No OnPointerUp follows for
        // them.
        Leave();
        pressed.clear();
    }
    Send(dragged, &DragHandler::OnBeginDrag, event);
}

void Press::Leave()
{
    // Once for each press, even if the finger comes back and leaves again. `pressed` is kept here,
    // so Release still sends OnPointerUp.
    if (!std::exchange(left, true))
        Send(pressed, &PressHandler::OnPointerExit, event);
}

void Press::Release(Vec2 position)
{
    // Set first: handlers called below already find this press over and its objects free.
    ended = true;
    Move(position);
    // Before the return below, so FirstLook hears of each release, also after the drag was ended
    // early.
    strayed |= FirstLook::Lifted(event.pressPosition, position, isHeard);
    if (silent)
        return;
    // Looked up before OnPointerUp, whose handlers may change what lies here.
    const Parts under = NearestParts<ClickHandler>(PathUnder(position));
    Send(pressed, &PressHandler::OnPointerUp, event);
    if (!strayed && SameObject(under, clicked) && !FirstLook::HasChanged(path, time))
        Send(clicked, &ClickHandler::OnPointerClick, event);
    EndDrag();
}

void Press::EndDrag()
{
    if (dragged.empty())
        return;
    // Set, and the list emptied, before the handlers run: one that calls EndDrag again finds
    // nothing to end. Disabled parts are told as well.
    silent = true;
    Send(std::exchange(dragged, {}), &DragHandler::OnEndDrag, event, true);
}

void Press::EndLostDrag()
{
    const auto lost = [](const Ref<Component>& part) { return !part || !part->ActiveAndEnabled(); };
    // One lost part ends the drag for all of them.
    if (std::ranges::any_of(dragged, lost))
        EndDrag();
}

void SendWheel(Vec2 position, Vec2 notches)
{
    PointerEvent event;
    event.position = event.pressPosition = position;
    event.wheel = notches;
    const auto wants = [&](const WheelHandler& part) { return part.WantsWheel(notches); };
    // The path is looked up for each turn of the wheel; a press that is held has no say in it.
    Send(WillingParts<WheelHandler>(PathUnder(position), wants), &WheelHandler::OnWheel, event);
}
