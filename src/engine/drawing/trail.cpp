/*
 * Marks the object's path in late frames and paints it as a stroke.
 */
#include "engine/drawing/trail.h"

#include "engine/drawing/stroke.h"
#include "engine/time/time.h"

void Trail::Describe(TypeBuilder<Trail>& type)
{
    FIELDS(type, seconds, width, color, blend);
    DescribeSorting(type);
}

void Trail::OnLateFrame()
{
    for (Mark& mark : marks)
        mark.age += Time::Delta();
    while (!marks.empty() && marks.front().age >= seconds)
        marks.pop_front();
    const Vec2 position = object->Position();
    if (marks.empty() || marks.back().position != position)
        marks.push_back({position, 0});
}

void Trail::Draw(Painter& painter)
{
    std::vector<StrokePoint> stroke;
    for (const Mark& mark : marks) {
        // At 0.3 seconds, a mark aged 0.15 has 0.5 left: half the width and half the alpha.
        // OnLateFrame drops marks before this reaches 0.
        const float left = 1 - mark.age / seconds;
        stroke.push_back({mark.position, width * left, color.WithAlpha(color.a * left)});
    }
    PaintStroke(painter, stroke, blend);
}
