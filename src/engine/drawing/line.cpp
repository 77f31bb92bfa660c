/*
 * Turns its points into a stroke of one width and colour, which PaintStroke paints.
 */
#include "engine/drawing/line.h"

#include "engine/drawing/stroke.h"

void Line::Describe(TypeBuilder<Line>& type)
{
    FIELDS(type, points, width, color, blend);
    DescribeSorting(type);
}

void Line::SetPoint(int index, Vec2 position)
{
    // With 2 points, SetPoint(4, p) makes 5, and 2 and 3 stand at p too.
    if (index >= static_cast<int>(points.size()))
        points.resize(index + 1, position);
    points[index] = position;
}

void Line::Draw(Painter& painter)
{
    std::vector<StrokePoint> stroke;
    for (Vec2 point : points)
        stroke.push_back({point, width, color});
    PaintStroke(painter, stroke, blend);
}
