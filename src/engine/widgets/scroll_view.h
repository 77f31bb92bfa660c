// ScrollView: a rectangle through which a larger content is seen and moved. The object usually has a Clip, and an Image
// that takes the presses between the rows.
//
//     <Object name="list" rect="stretch"> <ScrollView/> <Clip/> <Image color="#00000000"/>
//       <Object name="content" rect="top-stretch x0"> <VerticalGroup control="x" stretch="x"/> <FitContent/> …
//       </Object>
//     </Object>
//
// Positions go from 0 to 1; 1 is the top, and 0 the left end. Code may also move the content itself.
#pragma once

#include "engine/input/pointer_events.h"
#include "engine/time/event.h"
#include "engine/widgets/layout.h"

class ScrollView : public Component, public DragHandler, public WheelHandler
{
public:
    Ref<RectTransform> content;
    Axes scroll = Axes::Y;
    float elasticity = 0.1f; // seconds to come back when pulled beyond the end; 0 stops at the end
    float inertia = 0.135f;  // the part of its speed that is left after a second; 0 stops on release
    float wheel = 80;        // units for a notch of the wheel; 0 ignores it
    Event<Vec2> Moved;       // once in a frame in which the position changed, whoever changed it

    static void Describe(TypeBuilder<ScrollView>& type);

    Vec2 Position() const;
    void SetPosition(Vec2 position);
    float Vertical() const { return Position().y; }
    void SetVertical(float position) { SetPosition({Position().x, position}); }
    void Reveal(const RectTransform& part); // moves only as far as it takes to see a part of the content
    // Moves the content without ending what moves it: for rows that come and go above what the reader sees.
    void Shift(Vec2 by);
    void Stop() { velocity = {}; }
    Vec2 Overflow() const; // how much larger the content is than the view; 0 when it fits
    // What has to be added to the content's place so that the view shows nothing beyond its ends: its way back.
    Vec2 Excess() const;

    bool OnDragPossible(const PointerEvent& event) override;
    void OnBeginDrag(const PointerEvent& event) override;
    void OnDrag(const PointerEvent& event) override;
    void OnEndDrag(const PointerEvent& event) override;
    bool WantsDrag(Vec2 direction) const override;
    void OnWheel(const PointerEvent& event) override;
    bool WantsWheel(Vec2 notches) const override;
    void OnLateFrame() override;
    void OnDisabled() override;

protected:
    Rect View() const;
    Rect ContentArea() const;
    void MoveContent(Vec2 by);
    virtual void Settle(float seconds); // moves on while nobody drags

    Vec2 velocity; // units a second
    bool isDragged = false;

private:
    Vec2 pressed, atPress; // the pointer and the content's place when the drag began, in the view's axes
    Vec2 lastPlace;        // for the velocity
    Vec2 lastPosition{-1, -1};
};

// Pages side by side, the children of the content; comes to rest on one of them.
class PagedScrollView final : public ScrollView
{
public:
    Event<int> PageChanged;

    static void Describe(TypeBuilder<PagedScrollView>& type) { type.Base<ScrollView>(); }
    PagedScrollView() { scroll = Axes::X; }

    int Page() const { return page; } // of the active ones
    void GoTo(int newPage, bool atOnce = false);

    void OnEndDrag(const PointerEvent& event) override;

private:
    std::vector<RectTransform*> Pages() const;
    Vec2 WayTo(int number) const; // of the content, until that page is in the middle
    void Settle(float seconds) override;

    int page = 0;
};
