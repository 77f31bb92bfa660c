/*
 * Draws a route as a line, at once or growing at a steady speed. StartWay stores the points, and
 * OnFrame moves the line's last point along one segment after another, then calls onComplete in
 * the frame after the end is reached.
 */
#include "battle/objects/route_way.h"

#include "engine/drawing/line.h"
#include "engine/time/time.h"

const AtStart routeWay{[] { Types::Add<RouteWay>(); }};

void RouteWay::Describe(TypeBuilder<RouteWay>& type)
{
    FIELDS(type, lineRenderer);
}

void RouteWay::StartWay(std::vector<Vec2> waypoints, Vec2 vEnd, std::function<void()> newOnComplete)
{
    points = std::move(waypoints);
    points.push_back(vEnd);
    onComplete = std::move(newOnComplete);
    drawn = 0;
    const bool leadsSomewhere = std::ranges::any_of(points, [this](Vec2 point) { return point != points[0]; });
    segment = leadsSomewhere ? 1 : 0;
    if (leadsSomewhere)
        lineRenderer->points = {points[0], points[0]};
}

void RouteWay::SetWay(std::vector<Vec2> waypoints, Vec2 vEnd)
{
    segment = 0;
    waypoints.push_back(vEnd);
    lineRenderer->points = std::move(waypoints);
}

void RouteWay::OnFrame()
{
    constexpr float kSpeed = 20;
    if (segment == 0)
        return;
    if (segment == points.size()) {
        // The segment is reset and onComplete emptied before the call, so that the callback may
        // start a new way.
        segment = 0;
        if (const auto complete = std::exchange(onComplete, {}))
            complete();
        return;
    }
    const Vec2 from = points[segment - 1], way = points[segment] - from;
    drawn = std::min(drawn + kSpeed * Time::Delta(), way.Length());
    if (drawn < way.Length()) {
        lineRenderer->SetPoint(static_cast<int>(segment), from + way.Normalized() * drawn);
        return;
    }
    lineRenderer->SetPoint(static_cast<int>(segment), points[segment]);
    drawn = 0;
    // The next point starts at the joint, so that the line grows on from there.
    if (++segment < points.size())
        lineRenderer->SetPoint(static_cast<int>(segment), points[segment - 1]);
}
