/*
 * Marks the way to a goal with evenly spaced sprites. StartWay lets Grow lay them one by one; once
 * that is done, OnFrame plans the way anew from the hero in each frame and moves the marks onto
 * it, until he is near the goal and the guide destroys itself.
 */
#include "battle/objects/route_way_spr.h"

#include "battle/roster/unit_manager.h"
#include "core/events/event_manager.h"

const AtStart routeWaySpr{[] { Types::Add<RouteWay_Spr>(); }};

namespace {

constexpr float kSpacing = 0.5f;
constexpr float kGrowDelay = 0.01f; // from mark to mark
constexpr float kArrival = 2.5f;

struct Mark
{
    Vec2 place, direction;
};

// Evenly along the route; at least one.
std::vector<Mark> Spread(const std::vector<Vec2>& route)
{
    std::vector<Mark> marks;
    float next = 0; // distance from the segment's start to the next mark
    for (size_t i = 1; i < route.size(); ++i) {
        const Vec2 way = route[i] - route[i - 1];
        const float length = way.Length();
        // A first segment 0.75 long gets marks at 0 and 0.5; next is then 1, and 0.25 of it
        // carries over, which keeps the spacing across the corner. A segment without length gets
        // none, so nothing is divided by 0.
        for (; next < length; next += kSpacing)
            marks.push_back({route[i - 1] + way * (next / length), way});
        next -= length;
    }
    if (marks.empty())
        marks.push_back({route.front(), {}});
    return marks;
}

} // namespace

void RouteWay_Spr::OnCreated()
{
    trSpr->SetActive(false);
    EventManager::Add_Event(UEventType::KelmirEnter, this, &RouteWay_Spr::KelmirEnter);
}

void RouteWay_Spr::StartWay(const std::vector<Vec2>& waypoints, Vec2 end)
{
    vOrigin = end;
    std::vector<Vec2> route = waypoints;
    route.push_back(end);
    growing = true;
    Run(Grow(std::move(route)));
}

Task<> RouteWay_Spr::Grow(std::vector<Vec2> route)
{
    const std::vector<Mark> marks = Spread(route);
    HideFrom(0);
    for (size_t i = 0; i < marks.size(); ++i) {
        Lay(i, marks[i].place, marks[i].direction);
        co_await Delay(kGrowDelay);
    }
    growing = false;
}

void RouteWay_Spr::OnFrame()
{
    if (growing)
        return;
    const Vec2 hero = UnitManager::GetHeroPosition();
    Navigation::FindPath(hero, vOrigin, path);
    if (path.corners.size() > 1) {
        path.corners.push_back(vOrigin);
        const std::vector<Mark> marks = Spread(path.corners);
        for (size_t i = 0; i < marks.size(); ++i)
            Lay(i, marks[i].place, marks[i].direction);
        // A way shorter than before leaves marks over; they are hidden and kept for later.
        HideFrom(marks.size());
    } else
        vOrigin = Navigation::Nearest(vOrigin, 5).value_or(vOrigin);
    if (Distance(hero, vOrigin) < kArrival)
        Destroy(object);
}

void RouteWay_Spr::Lay(size_t mark, Vec2 place, Vec2 direction)
{
    // Marks are laid in order from 0, so a new one is never more than one past the end.
    if (mark == l_trs.size())
        l_trs.emplace_back(Instantiate(*trSpr, object));
    Object& laid = *l_trs[mark];
    laid.SetActive(true);
    laid.SetPosition(place);
    if (direction != Vec2{})
        laid.LookAlong(direction);
}

void RouteWay_Spr::HideFrom(size_t mark)
{
    for (; mark < l_trs.size(); ++mark)
        l_trs[mark]->SetActive(false);
}
