/*
 * Works out each piece anew in every draw, from the time since the object was enabled and from
 * noise that is seeded by run and piece. OnEnabled sets both the start and the run, and Draw
 * changes neither.
 */
#include "engine/drawing/particles.h"

#include "engine/time/clocks.h"
#include "engine/widgets/rect_transform.h"

#include <numbers>

namespace {

// 0 to 1, the same each time for the same seed.
float Noise(uint32_t seed)
{
    seed = (seed ^ seed >> 16) * 0x7FEB352D;
    seed = (seed ^ seed >> 15) * 0x846CA68B;
    // Keeps 24 bits, which a float holds exactly, so the result stays below 1.
    return static_cast<float>((seed ^ seed >> 16) >> 8) / (1 << 24);
}

} // namespace

void Particles::Describe(TypeBuilder<Particles>& type)
{
    FIELDS(type, sprite, colors, count, seconds, delay, realTime, area, way, speed, weight, drag, size, endSize, spin,
           flutter);
    DescribeSorting(type);
}

double Particles::Now() const
{
    return Clocks::Now(realTime ? Clock::Real : Clock::Scaled);
}

void Particles::OnEnabled()
{
    // Shared by all Particles, so each start gets seeds of its own.
    static uint32_t runs = 0;
    run = ++runs;
    begun = Now();
}

void Particles::Draw(Painter& painter)
{
    const auto now = static_cast<float>(Now() - begun);
    if (!sprite || now >= delay + seconds)
        return;
    constexpr float kFades = 3; // over the last third
    const float unit = IsInUi(*object) ? 100 : 1, number = static_cast<float>(count);
    const Vec2 half = sprite.Size() / sprite.PixelsPerUnit() * 0.5f;
    for (int i = 0; i < count; ++i) {
        const auto place = static_cast<float>(i);
        // With a delay of 1 and 4 pieces, they begin at 0, 0.25, 0.5 and 0.75.
        const float age = now - delay * place / number, part = age / seconds;
        if (part < 0 || part >= 1)
            continue;
        // Sets 16 seeds aside for a piece, which draws at most nine; a tenth to sixteenth still
        // fit.
        uint32_t seed = (run * 1009 + static_cast<uint32_t>(i)) * 16;
        const auto chance = [&seed](float from = 0, float to = 1) { return Lerp(from, to, Noise(++seed)); };

        // The air slows them down to the speed at which they fall evenly.
        const Vec2 start = (Vec2{chance(), chance()} - Vec2{0.5f, 0.5f}) * area;
        // Of four pieces over 0 to 360 degrees, piece 1 flies somewhere between 90 and 180.
        const float degrees = Lerp(way.x, way.y, (place + chance()) / number);
        const Vec2 first = Vec2::FromAngle(degrees) * chance(speed.x, speed.y), last{0, -weight / drag};
        // The speed nears `last` exponentially, and this is the way covered so far. Weight 9 and
        // drag 3 end at 3 units a second downwards; drag must not be 0.
        const Vec2 at = start + last * age + (first - last) * ((1 - std::exp(-drag * age)) / drag);

        const float turned = spin == 0 ? 0 : chance(0, 360) + chance(-spin, spin) * age;
        const float swing = 2 * std::numbers::pi_v<float> * (chance() + chance(0.7f, 1.3f) * flutter * age);
        const Vec2 right = Vec2::FromAngle(turned) * (unit * chance(size.x, size.y) * Lerp(1.0f, endSize, part));
        const Vec2 up = Vec2{-right.y, right.x} * (flutter == 0 ? 1 : std::cos(swing));
        Color color = colors[static_cast<size_t>(i) % colors.size()];
        // Full until two thirds are over; at 0.9 of its time, 0.3 is left.
        color.a *= std::min(1.0f, kFades * (1 - part));
        painter.Quad(sprite, {-half, half}, object->World() * Transform{right, up, at * unit}, {.color = color});
    }
}
