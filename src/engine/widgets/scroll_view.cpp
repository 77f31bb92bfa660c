/*
 * Moves a content rectangle about inside its parent's rectangle, by drag, wheel or code, and lets
 * it glide on, spring back or come to rest on a page. Changes of place go through MoveContent,
 * which drops the axes that don't scroll, and Excess tells the way back from beyond an end. During
 * a drag the content is placed from the pointer while OnLateFrame derives the velocity from its
 * movement; after release, Settle uses that velocity. The paged view replaces the release and
 * Settle so that the content heads for one page.
 */
#include "engine/widgets/scroll_view.h"

#include "engine/math/smooth.h"
#include "engine/time/time.h"

namespace {

constexpr float kSlowest = 5;    // units a second; below it the content rests
constexpr float kReadable = 100; // up to this speed, a finger still meets the row that it has aimed at
constexpr float kFlick = 300;    // from this speed on, a swipe turns the page
constexpr float kSecondsToPage = 0.1f;

// How far the content follows when it is pulled beyond its end: less and less, never further than the view is long.
float Rubber(float pull, float length)
{
    // On a view 400 long, a pull of 400 moves the content by about 142. A view without length
    // would divide by zero, so it gives 0.
    return length > 0 ? std::copysign((1 - 1 / (std::abs(pull) * 0.55f / length + 1)) * length, pull) : 0;
}

} // namespace

void ScrollView::Describe(TypeBuilder<ScrollView>& type)
{
    FIELDS(type, content, scroll, elasticity, inertia, wheel);
}

// ---- Places, all in the axes of the content's parent, whose rectangle is the view.

Rect ScrollView::View() const
{
    // Content that is set must have a parent, because that parent's rectangle is the view.
    return content ? LocalRect(*content->object->Parent()) : Rect{};
}

Rect ScrollView::ContentArea() const
{
    if (!content)
        return {};
    const Rect own = content->Local();
    const Vec2 place = content->object->LocalPosition(), scale = content->object->LocalScale();
    return {place + own.min * scale, place + own.max * scale};
}

void ScrollView::MoveContent(Vec2 by)
{
    if (!content)
        return;
    if (!Has(scroll, Axis::X))
        by.x = 0;
    if (!Has(scroll, Axis::Y))
        by.y = 0;
    content->object->SetLocalPosition(content->object->LocalPosition() + by);
}

Vec2 ScrollView::Overflow() const
{
    return Max(ContentArea().Size() - View().Size(), {});
}

Vec2 ScrollView::Excess() const
{
    Vec2 excess;
    const Rect view = View(), area = ContentArea();
    for (Axis axis : {Axis::X, Axis::Y}) {
        const float before = Along(view.min, axis) - Along(area.min, axis);
        const float after = Along(view.max, axis) - Along(area.max, axis);
        if (!content || !Has(scroll, axis))
            continue;
        // Content shorter than the view is lined up by its pivot: with a pivot of 1 at the top,
        // the upper edges meet. Longer content only closes a gap: in a view from 0 to 100, content
        // from 20 to 220 gives before -20 and after -120, so -20.
        if (after - before > 0) // it fits
            Along(excess, axis) = Lerp(before, after, Along(content->Anchors().pivot, axis));
        else
            Along(excess, axis) = std::min(before, 0.0f) + std::max(after, 0.0f);
    }
    return excess;
}

Vec2 ScrollView::Position() const
{
    // The hidden part is what lies to the left of and below the view: 75 hidden of an overflow of
    // 300 is 0.25. Content that fits counts as being at the left end and at the top.
    const Vec2 overflow = Overflow(), hidden = View().min - ContentArea().min;
    return {overflow.x > 0 ? hidden.x / overflow.x : 0, overflow.y > 0 ? hidden.y / overflow.y : 1};
}

void ScrollView::SetPosition(Vec2 position)
{
    // Moving the content by some distance lowers the hidden part by as much. With 75 hidden of
    // 300, position 1 needs 75 - 300 = -225, after which 300 are hidden.
    const Vec2 overflow = Overflow(), hidden = View().min - ContentArea().min;
    MoveContent({overflow.x > 0 ? hidden.x - position.x * overflow.x : 0,
                 overflow.y > 0 ? hidden.y - position.y * overflow.y : 0});
}

void ScrollView::Reveal(const RectTransform& part)
{
    if (!content)
        return;
    const Transform& axes = content->object->Parent()->World();
    const Rect bounds = part.WorldBounds(), view = View();
    // Measured in the view's axes. In a view from 0 to 100, a part from -30 to 10 gives before 30
    // and after 90; only a positive before and a negative after count, so the content moves by 30.
    const Vec2 before = view.min - axes.Inverse(bounds.min), after = view.max - axes.Inverse(bounds.max);
    Stop();
    MoveContent(Max(before, {}) + Min(after, {}));
}

void ScrollView::Shift(Vec2 by)
{
    // A drag places the content from atPress, and the velocity comes from lastPlace. Without
    // moving both along, the next drag event would undo the shift and the next frame would take it
    // for speed.
    MoveContent(by);
    atPress += by;
    lastPlace += by;
}

// ---- Movement

bool ScrollView::WantsDrag(Vec2 direction) const
{
    return Has(scroll, std::abs(direction.x) > std::abs(direction.y) ? Axis::X : Axis::Y);
}

bool ScrollView::OnDragPossible(const PointerEvent&)
{
    // Takes the speed away whatever the answer is, so a touch halts gliding content.
    return Distance(std::exchange(velocity, {}), {}) > kReadable;
}

void ScrollView::OnBeginDrag(const PointerEvent& event)
{
    if (!content || event.button != 0)
        return;
    isDragged = true;
    // Kept in the axes of the parent, because the content's own axes move along with the drag.
    pressed = content->object->Parent()->World().Inverse(event.position);
    atPress = lastPlace = content->object->LocalPosition();
}

void ScrollView::OnDrag(const PointerEvent& event)
{
    if (!isDragged || !content)
        return;
    // Worked out from the start of the drag rather than from the last event, so the resistance
    // beyond an end doesn't add up from event to event.
    const Vec2 pulled = content->object->Parent()->World().Inverse(event.position) - pressed;
    MoveContent(atPress + pulled - content->object->LocalPosition());
    const Vec2 excess = Excess(), view = View().Size();
    // The content first goes where the pointer wants it, then back to its end, and then beyond it
    // again by the reduced distance. With an elasticity of 0 it stays at the end.
    MoveContent(excess);
    if (elasticity > 0)
        MoveContent({-Rubber(excess.x, view.x), -Rubber(excess.y, view.y)});
}

void ScrollView::OnEndDrag(const PointerEvent&)
{
    isDragged = false;
    if (inertia <= 0)
        Stop();
}

void ScrollView::OnWheel(const PointerEvent& event)
{
    Vec2 notches = event.wheel;
    // A view that scrolls only sideways takes the vertical notches when there are no horizontal
    // ones. With wheel at 80, a y of 1 moves such content 80 to the right, and upright content 80
    // down, towards its top.
    if (scroll == Axes::X && notches.x == 0)
        notches.x = -notches.y;
    if (wheel == 0)
        return;
    Stop();
    MoveContent(notches * -wheel);
    MoveContent(Excess());
}

bool ScrollView::WantsWheel(Vec2 notches) const
{
    const Axis axis = std::abs(notches.x) > std::abs(notches.y) ? Axis::X : Axis::Y;
    return wheel != 0 && Has(scroll, axis) && Along(Overflow(), axis) > 0;
}

void ScrollView::OnLateFrame()
{
    const float seconds = Time::RealDelta();
    if (!content || seconds <= 0)
        return;
    const Vec2 place = content->object->LocalPosition();
    // Blending smooths uneven pointer events: at 60 frames a second each frame counts for a third,
    // and from 0.05 seconds on the newest movement counts alone. A finger that rests lets the
    // speed fade before release.
    if (isDragged)
        velocity = Lerp(velocity, (place - lastPlace) / seconds, std::min(seconds * 20, 1.0f));
    else
        Settle(seconds);
    lastPlace = content->object->LocalPosition();
    if (const Vec2 position = Position(); position != lastPosition) {
        lastPosition = position;
        Moved.Raise(position);
    }
}

void ScrollView::Settle(float seconds)
{
    // Each axis either springs back or glides. Gaps up to 0.1, or any gap without elasticity, are
    // closed at once in the gliding branch. The power makes the slowing independent of the frame
    // rate: with an inertia of 0.135, a speed of 1000 is 135 after a second.
    const Vec2 excess = Excess();
    Vec2 way;
    for (Axis axis : {Axis::X, Axis::Y}) {
        float& speed = Along(velocity, axis);
        const float back = Along(excess, axis);
        if (back != 0 && elasticity > 0 && std::abs(back) > 0.1f)
            Along(way, axis) = SmoothDamp(0, back, speed, elasticity, seconds);
        else {
            speed *= std::pow(inertia, seconds);
            if (std::abs(speed) < kSlowest)
                speed = 0;
            Along(way, axis) = back + speed * seconds;
        }
    }
    MoveContent(way);
    if (elasticity > 0)
        return;
    // Without elasticity, the glide of this very frame may have passed an end: the content is put
    // back, and the speed is lost only on that axis.
    const Vec2 beyond = Excess();
    MoveContent(beyond);
    velocity = {beyond.x != 0 ? 0 : velocity.x, beyond.y != 0 ? 0 : velocity.y};
}

void ScrollView::OnDisabled()
{
    isDragged = false;
    Stop();
}

// ---- Pages

std::vector<RectTransform*> PagedScrollView::Pages() const
{
    // Page numbers count only active children with a rectangle, so hiding one renumbers those
    // after it. The list is gathered anew on each call.
    std::vector<RectTransform*> pages;
    if (content)
        for (const Object* child : content->object->Children())
            if (auto* rect = child->Get<RectTransform>(); rect && child->ActiveSelf())
                pages.push_back(rect);
    return pages;
}

Vec2 PagedScrollView::WayTo(int number) const
{
    const std::vector<RectTransform*> pages = Pages();
    if (number >= static_cast<int>(pages.size()))
        return {};
    const RectTransform& rect = *pages[number];
    // The middle of the page is in the content's axes, and the content's scale and position take
    // it into those of the view.
    const Vec2 middle = rect.object->LocalPosition() + rect.Local().Center();
    const Object& inner = *content->object;
    return View().Center() - inner.LocalPosition() - middle * inner.LocalScale();
}

void PagedScrollView::GoTo(int newPage, bool atOnce)
{
    // The inner maximum keeps the upper bound at 0 when there are no pages; std::clamp must not
    // get an upper bound below the lower one.
    newPage = std::clamp(newPage, 0, std::max(static_cast<int>(Pages().size()) - 1, 0));
    Stop();
    if (atOnce)
        MoveContent(WayTo(newPage));
    // The new number is stored before the event is raised, so a handler that asks for the page
    // gets the new one.
    if (std::exchange(page, newPage) != newPage)
        PageChanged.Raise(newPage);
}

void PagedScrollView::OnEndDrag(const PointerEvent& event)
{
    ScrollView::OnEndDrag(event);
    const Axis axis = scroll == Axes::Y ? Axis::Y : Axis::X;
    const auto distance = [&](int number) { return std::abs(Along(WayTo(number), axis)); };
    int nearest = 0;
    for (int i = 1; i < static_cast<int>(Pages().size()); ++i)
        if (distance(i) < distance(nearest))
            nearest = i;
    // To the left and up the next page comes.
    const float speed = axis == Axis::X ? -velocity.x : velocity.y;
    // A flick counts only while the current page is still the nearest; a drag that has already
    // passed halfway turns one page, not two. GoTo clamps a step past either end.
    if (nearest == page && std::abs(speed) > kFlick)
        nearest += speed > 0 ? 1 : -1;
    GoTo(nearest);
}

void PagedScrollView::Settle(float seconds)
{
    // Runs in every frame without a drag, so content that was moved by other means also returns to
    // its page. Inertia and elasticity play no part here.
    const Vec2 way = WayTo(page);
    MoveContent({SmoothDamp(0, way.x, velocity.x, kSecondsToPage, seconds),
                 SmoothDamp(0, way.y, velocity.y, kSecondsToPage, seconds)});
}
