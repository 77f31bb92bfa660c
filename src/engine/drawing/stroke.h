// Paints a line through points with smooth edges and round-looking bends.
#pragma once

#include "engine/drawing/painter.h"

struct StrokePoint
{
    Vec2 position;
    float width;
    Color color;
};
void PaintStroke(Painter& painter, std::span<const StrokePoint> points, Blend blend = Blend::Normal);
