// RouteWay: a way that is drawn as a growing line.
#pragma once

#include "engine/objects/component.h"

#include <functional>

class Line;

class RouteWay final : public Component
{
public:
    static void Describe(TypeBuilder<RouteWay>& type);

    void StartWay(std::vector<Vec2> waypoints, Vec2 vEnd, std::function<void()> newOnComplete);
    void SetWay(std::vector<Vec2> waypoints, Vec2 vEnd); // all of it at once

    void OnFrame() override;

private:
    Ref<Line> lineRenderer;

    std::vector<Vec2> points;
    size_t segment = 0; // the point that the line grows to; 0 while it rests
    float drawn = 0;    // of the segment
    std::function<void()> onComplete;
};
