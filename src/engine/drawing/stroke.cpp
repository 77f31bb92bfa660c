#include "engine/drawing/stroke.h"

// Across the line stand four vertices: the full colour between the inner two fades to nothing at the outer ones, over
// one pixel, which is what makes the edge smooth.
void PaintStroke(Painter& painter, std::span<const StrokePoint> points, Blend blend)
{
    if (points.size() < 2)
        return;
    const float soft = 0.5f / std::max(painter.PixelsPerUnit(), 1e-6f);
    std::vector<Vertex> vertices;
    std::vector<int> indices;
    for (size_t i = 0; i < points.size(); ++i) {
        const StrokePoint& point = points[i];
        const Vec2 before = i > 0 ? (point.position - points[i - 1].position).Normalized() : Vec2{};
        const Vec2 after = i + 1 < points.size() ? (points[i + 1].position - point.position).Normalized() : Vec2{};
        const Vec2 along = (before + after).Normalized();
        const Vec2 across{-along.y, along.x};
        // A bend widens the crossing so that the line keeps its width; sharp ones are cut.
        const Vec2 side = before == Vec2{} ? after : before;
        const float stretch = 1 / std::max(std::abs(Dot(along, side)), 0.5f);
        const float inner = std::max(point.width / 2 - soft, 0.0f) * stretch;
        const float outer = (point.width / 2 + soft) * stretch;
        const Color clear = point.color.WithAlpha(0);
        vertices.push_back({point.position + across * outer, {}, clear});
        vertices.push_back({point.position + across * inner, {}, point.color});
        vertices.push_back({point.position - across * inner, {}, point.color});
        vertices.push_back({point.position - across * outer, {}, clear});
        if (i == 0)
            continue;
        const int to = static_cast<int>(i) * 4, from = to - 4;
        for (int strip = 0; strip < 3; ++strip)
            for (int corner :
                 {from + strip, from + strip + 1, to + strip + 1, from + strip, to + strip + 1, to + strip})
                indices.push_back(corner);
    }
    painter.Triangles(nullptr, blend, vertices, indices);
}
