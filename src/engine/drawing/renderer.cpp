/*
 * Sends a painter's batches to SDL, onto a canvas of a set resolution or straight to the window.
 * Draw compares the frame with the last one shown, lays down a stored backdrop for the beginning
 * that has stayed alike, and draws the remaining indices over it. Present brings the canvas to the
 * window and swaps the painter with `shown`, which the next comparison needs. A refusal that Check
 * notes on the way marks the frame as lost in Present, and then nothing of it counts as alike.
 * Textures reach the device in OnDevice, when a batch first needs them.
 */
#include "engine/drawing/renderer.h"

#include "engine/device/log.h"

#include <SDL.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <cstring>
#include <span>

namespace {

// A device frees its textures with itself, so each of them is freed only while the device lives.
struct FreeTexture
{
    // Weak, so that a texture that outlives the renderer does not keep the device alive.
    std::weak_ptr<void> device;

    void operator()(void* texture) const
    {
        if (!device.expired())
            SDL_DestroyTexture(static_cast<SDL_Texture*>(texture));
    }
};
std::shared_ptr<void> Own(SDL_Texture* texture, const std::shared_ptr<void>& device)
{
    return {texture, FreeTexture{device}};
}

// ---- SDL's software renderer multiplies the area of a triangle, in quarters of pixels, with places in the texture,
// and reads anywhere in memory once a product has more than 31 bits. So it gets large triangles in parts.

using Point = Painter::Point;

// Twice the triangle's area, whichever way round its corners go.
float Cross(const Point& a, const Point& b, const Point& c)
{
    return std::abs((b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x));
}

Point Middle(const Point& a, const Point& b)
{
    const auto mean = [](uint8_t one, uint8_t other) { return static_cast<uint8_t>((one + other) / 2); };
    return {(a.x + b.x) / 2, (a.y + b.y) / 2, mean(a.r, b.r),  mean(a.g, b.g),
            mean(a.b, b.b),  mean(a.a, b.a),  (a.u + b.u) / 2, (a.v + b.v) / 2};
}

// Halves the triangle until each part is small enough: with `largest` at 100, a cross of 300 makes
// four parts of 75. Both halves keep the direction of the corners and the order of drawing.
void Divide(std::array<Point, 3> triangle, float largest, std::vector<Point>& parts)
{
    auto& [a, b, c] = triangle;
    if (Cross(a, b, c) <= largest) {
        parts.insert(parts.end(), triangle.begin(), triangle.end());
        return;
    }
    const auto length = [](const Point& from, const Point& to) { return std::hypot(to.x - from.x, to.y - from.y); };
    // Turns the corners until the longest side lies between a and b, which are names for places in
    // the array and so follow the rotation. Cutting the longest side keeps the parts from becoming
    // slivers.
    while (length(a, b) < std::max(length(b, c), length(c, a)))
        std::ranges::rotate(triangle, triangle.begin() + 1);
    const Point middle = Middle(a, b);
    Divide({a, middle, c}, largest, parts);
    Divide({middle, b, c}, largest, parts);
}

// About: what sticks out of the clip counts as far as it could fill it.
float PaintedPixels(const Painter& painter, int first, int end)
{
    float pixels = 0;
    for (const Painter::Batch& batch : painter.Batches()) {
        const Point* points = &painter.Points()[batch.firstPoint];
        // Half the clip for one triangle, so that the two of a quad that fills it count as the
        // whole.
        const float most = batch.clip.Size().x * batch.clip.Size().y / 2;
        const int batchEnd = std::min(batch.firstIndex + batch.indexCount, end);
        for (int i = std::max(batch.firstIndex, first); i < batchEnd; i += 3) {
            const int* corner = &painter.Indices()[i];
            pixels += std::min(Cross(points[corner[0]], points[corner[1]], points[corner[2]]) / 2, most);
        }
    }
    return pixels;
}

// The two halves of an upright rectangle of one colour: SDL copies it as a whole, in another way.
bool IsPlainRectangle(std::span<const Point> points, std::span<const int> indices)
{
    // The index order of Painter's quads, 0, 1, 2, 0, 2, 3: the second triangle repeats the first
    // and third corner, and index 5 brings the fourth.
    if (indices.size() < 6 || indices[3] != indices[0] || indices[4] != indices[2])
        return false;
    const Point &a = points[indices[0]], &b = points[indices[1]], &c = points[indices[2]], &d = points[indices[5]];
    const auto isPlain = [&a](const Point& p) { return p.r == a.r && p.g == a.g && p.b == a.b && p.a == a.a; };
    // Going round, the first side may be vertical or horizontal.
    const bool isUpright = (a.x == b.x && b.y == c.y && c.x == d.x && d.y == a.y) ||
                           (a.y == b.y && b.x == c.x && c.y == d.y && d.x == a.x);
    return isUpright && isPlain(b) && isPlain(c) && isPlain(d);
}

} // namespace

Renderer::Renderer(SDL_Window& window)
{
    SDL_SetHint(SDL_HINT_RENDER_SCALE_QUALITY, "linear");
    // Has to stand before the renderer is made, as SDL reads this hint then.
    SDL_SetHint(SDL_HINT_RENDER_BATCHING, "1");
    SDL_Renderer* made = SDL_CreateRenderer(&window, -1, 0); // no vertical sync: the loop keeps the time
    if (!made) {
        Log::Error("The window cannot be drawn on: {}", SDL_GetError());
        return;
    }
    device.reset(made, [](void* freed) { SDL_DestroyRenderer(static_cast<SDL_Renderer*>(freed)); });
    SDL_RendererInfo info;
    isSoftware = SDL_GetRendererInfo(made, &info) == 0 && (info.flags & SDL_RENDERER_SOFTWARE);
}

Vec2 Renderer::WindowPixels() const
{
    // SDL tells the size of the current target, which may be the canvas, so the window is made the
    // target for the question and the old one is put back.
    SDL_Texture* const target = SDL_GetRenderTarget(Device());
    SDL_SetRenderTarget(Device(), nullptr);
    int width = 0, height = 0;
    SDL_GetRendererOutputSize(Device(), &width, &height);
    SDL_SetRenderTarget(Device(), target);
    return {static_cast<float>(width), static_cast<float>(height)};
}

void Renderer::SetResolution(int width, int height)
{
    Forget();
    canvas.reset();
    SDL_SetRenderTarget(Device(), nullptr);
    // Without a size, or when the texture cannot be made, the canvas stays empty and drawing goes
    // straight to the window.
    if (width <= 0 || height <= 0)
        return;
    SDL_Texture* made = SDL_CreateTexture(Device(), SDL_PIXELFORMAT_ARGB8888, SDL_TEXTUREACCESS_TARGET, width, height);
    if (made)
        canvas = Own(made, device);
    else
        Log::Warning("No resolution of {} × {}: {}", width, height, SDL_GetError());
}

bool Renderer::IsOwn(const Texture& texture) const
{
    // The copy may come from a renderer that is gone. Its weak pointer then locks to nothing, and
    // the texture counts as not yet on this device.
    return texture.onDevice && std::get_deleter<FreeTexture>(texture.onDevice)->device.lock() == device;
}

bool Renderer::HasTextures(const Painter& painter) const
{
    return std::ranges::all_of(painter.Batches(), [&](const Painter::Batch& batch) {
        // Parts that were written since the last upload make the texture out of date, even if the
        // batches are the same.
        return IsOwn(*batch.texture) && batch.texture->partsOnDevice == batch.texture->parts.size();
    });
}

// What SDL refuses is missing in the picture, and would be for as long as that is kept: the next one is drawn anew.
bool Renderer::Check(int answer)
{
    // SDL answers below zero when it fails. Only the first refusal is logged, else a lasting one
    // would fill the log frame after frame.
    if (answer >= 0)
        return true;
    hasGaps = true;
    if (!std::exchange(hasTold, true))
        Log::Error("The graphics device refuses something: {}", SDL_GetError());
    return false;
}

void* Renderer::OnDevice(const Texture& texture)
{
    auto* known = static_cast<SDL_Texture*>(texture.onDevice.get());
    if (!IsOwn(texture)) {
        known = SDL_CreateTexture(Device(), SDL_PIXELFORMAT_ARGB8888, SDL_TEXTUREACCESS_STATIC, texture.width,
                                  texture.height);
        if (!Check(known ? 0 : -1))
            return nullptr;
        texture.onDevice = Own(known, device);
        // A new texture on the device is empty, so all parts go up again from the first.
        texture.partsOnDevice = 0;
    }
    // Sends only what is new, in the order it was written, four bytes a pixel. After a refusal the
    // count stays at that part, and the next call tries it again.
    for (; texture.partsOnDevice < texture.parts.size(); ++texture.partsOnDevice) {
        const Texture::Part& part = texture.parts[texture.partsOnDevice];
        const SDL_Rect place{part.x, part.y, part.pixels.width, part.pixels.height};
        if (!Check(SDL_UpdateTexture(known, &place, part.pixels.data.data(), part.pixels.width * 4)))
            break;
    }
    return known;
}

// With how many indices, three a triangle, it begins as what the window shows, as far as no texture has changed.
int Renderer::CountAlike(const Painter& painter) const
{
    if (isLost)
        return 0;
    const auto isSamePoint = [](const Point& one, const Point& other) {
        // Bytes can be compared because a Point has no padding: 8 + 4 + 8 = 20.
        return std::memcmp(&one, &other, sizeof one) == 0;
    };
    const auto points =
        std::ranges::mismatch(painter.Points(), shown.Points(), isSamePoint).in1 - painter.Points().begin();
    int alike = 0;
    for (size_t i = 0; i < std::min(painter.Batches().size(), shown.Batches().size()); ++i) {
        const Painter::Batch &one = painter.Batches()[i], &other = shown.Batches()[i];
        // Where a batch starts has to agree too, else equal indices would mean other points.
        if (one.texture != other.texture || one.blend != other.blend || one.clip != other.clip ||
            one.firstPoint != other.firstPoint || one.firstIndex != other.firstIndex)
            break;
        // The last batch may have grown: with 12 indices before and 18 now, up to 12 can still be
        // alike, and the search ends there.
        const int end = one.firstIndex + std::min(one.indexCount, other.indexCount);
        // An index is alike only if its point lies before the first point that differs.
        while (alike < end && painter.Indices()[alike] == shown.Indices()[alike] &&
               one.firstPoint + painter.Indices()[alike] < points)
            ++alike;
        if (alike < end || one.indexCount != other.indexCount)
            break;
    }
    // Whole triangles only: 8 alike indices count as 6.
    return alike / 3 * 3;
}

bool Renderer::Shows(const Painter& painter) const
{
    const size_t count = painter.Indices().size();
    // The counts must agree as well, since a frame that has lost its end would still be alike in
    // all that it has.
    return !isLost && shown.Indices().size() == count && static_cast<size_t>(CountAlike(painter)) == count &&
           HasTextures(painter);
}

void Renderer::Draw(const Painter& painter)
{
    // Cleared before KeepBackdrop, whose refusals count for this frame too. KeepBackdrop may
    // change the render target, so Begin comes after it.
    hasGaps = false;
    KeepBackdrop(painter);
    Begin(canvas);
    if (backdrop.end > 0)
        Check(SDL_RenderCopy(Device(), static_cast<SDL_Texture*>(backdrop.texture.get()), nullptr, nullptr));
    DrawBetween(painter, backdrop.end, static_cast<int>(painter.Indices().size()));
}

void Renderer::Begin(const std::shared_ptr<void>& target)
{
    Check(SDL_SetRenderTarget(Device(), static_cast<SDL_Texture*>(target.get())));
    SDL_SetRenderDrawColor(Device(), 0, 0, 0, 255);
    // A clip left from earlier drawing would cut off the backdrop that is copied next.
    Check(SDL_RenderSetClipRect(Device(), nullptr));
    Check(SDL_RenderClear(Device()));
}

void Renderer::KeepBackdrop(const Painter& painter)
{
    constexpr int kSteadyDraws = 15;
    constexpr float kWorthIt = 0.5f; // of the window, that would be painted anew each time
    const int alike = CountAlike(painter);
    // The backdrop holds the first `end` indices as one picture. Once a change falls among them it
    // cannot be used, and 0 turns it off.
    if (alike < backdrop.end)
        backdrop.end = 0;
    // The least that was alike over a round of draws: 300, 240 and 270 give 240. The first draw of
    // a round starts the count anew.
    backdrop.steady = backdrop.draws == 0 ? alike : std::min(backdrop.steady, alike);
    if (++backdrop.draws < kSteadyDraws)
        return;
    backdrop.draws = 0;
    // The size asked for below is that of the target, so the canvas has to be set first.
    Check(SDL_SetRenderTarget(Device(), static_cast<SDL_Texture*>(canvas.get())));
    int width = 0, height = 0;
    SDL_GetRendererOutputSize(Device(), &width, &height);
    const float window = static_cast<float>(width) * static_cast<float>(height);
    // A new backdrop must reach further than the present one and save enough: for 800 × 600, the
    // indices between the two have to paint about 240,000 pixels.
    if (backdrop.steady <= backdrop.end || PaintedPixels(painter, backdrop.end, backdrop.steady) < kWorthIt * window)
        return;
    SDL_Texture* made = SDL_CreateTexture(Device(), SDL_PIXELFORMAT_ARGB8888, SDL_TEXTUREACCESS_TARGET, width, height);
    if (!Check(made ? 0 : -1))
        return;
    // Its pixels replace what is there, with no blending.
    SDL_SetTextureBlendMode(made, SDL_BLENDMODE_NONE);
    SDL_SetTextureScaleMode(made, SDL_ScaleModeNearest); // pixel for pixel
    backdrop.texture = Own(made, device);
    Begin(backdrop.texture);
    // From the first index, not on top of the old backdrop, which is already replaced. A gap would
    // stay in it for as long as it is used, so with one it is left unused.
    DrawBetween(painter, 0, backdrop.steady);
    backdrop.end = hasGaps ? 0 : backdrop.steady;
}

void Renderer::DrawBetween(const Painter& painter, int first, int end)
{
    // A copy, cut down to the range: indices 30 to 60 drawn from 42 on become 18 beginning at 42.
    // The first point stays, since the indices count from it.
    for (Painter::Batch batch : painter.Batches()) {
        const int batchEnd = std::min(batch.firstIndex + batch.indexCount, end);
        batch.firstIndex = std::max(batch.firstIndex, first);
        batch.indexCount = batchEnd - batch.firstIndex;
        if (batch.indexCount <= 0)
            continue;
        auto* texture = static_cast<SDL_Texture*>(OnDevice(*batch.texture));
        if (!texture)
            continue;
        // Set for each batch, because the mode belongs to the texture and a page may be drawn both
        // ways.
        SDL_SetTextureBlendMode(texture, batch.blend == Blend::Add ? SDL_BLENDMODE_ADD : SDL_BLENDMODE_BLEND);
        // Rounds the edges and not the width, so that clips that share an edge still meet: 10.4 to
        // 20.6 becomes 10 to 21, 11 wide.
        const int left = Round(batch.clip.min.x), top = Round(batch.clip.min.y);
        const SDL_Rect clip{left, top, Round(batch.clip.max.x) - left, Round(batch.clip.max.y) - top};
        if (clip.w <= 0 || clip.h <= 0)
            continue;
        Check(SDL_RenderSetClipRect(Device(), &clip));
        if (isSoftware) {
            DrawInParts(texture, painter, batch);
            continue;
        }
        const Painter::Point& start = painter.Points()[batch.firstPoint];
        constexpr int stride = sizeof(Painter::Point);
        // The four colour bytes of a Point are read in place as an SDL_Color, so the sizes must
        // agree.
        static_assert(sizeof(SDL_Color) == 4);
        Check(SDL_RenderGeometryRaw(Device(), texture, &start.x, stride, reinterpret_cast<const SDL_Color*>(&start.r),
                                    stride, &start.u, stride, batch.pointCount, &painter.Indices()[batch.firstIndex],
                                    batch.indexCount, sizeof(int)));
    }
    Check(SDL_RenderFlush(Device())); // only now it is drawn
}

void Renderer::DrawInParts(void* texture, const Painter& painter, const Painter::Batch& batch)
{
    const int side = std::max(batch.texture->width, batch.texture->height) + 1;
    // Limits twice the area: for a texture 2048 wide, about 262,016, so a right-angled triangle
    // with legs of 512 pixels, at 262,144, is already divided.
    const float largest = static_cast<float>(INT32_MAX) / 4 / static_cast<float>(side);
    std::vector<Point> parts;
    const auto draw = [&] {
        constexpr int stride = sizeof(Point);
        if (!parts.empty())
            Check(SDL_RenderGeometryRaw(Device(), static_cast<SDL_Texture*>(texture), &parts[0].x, stride,
                                        reinterpret_cast<const SDL_Color*>(&parts[0].r), stride, &parts[0].u, stride,
                                        static_cast<int>(parts.size()), nullptr, 0, 0));
        parts.clear();
    };
    const auto points = std::span(painter.Points()).subspan(batch.firstPoint);
    for (auto left = std::span(painter.Indices()).subspan(batch.firstIndex, batch.indexCount); !left.empty();) {
        const std::array triangle{points[left[0]], points[left[1]], points[left[2]]};
        if (IsPlainRectangle(points, left) && Cross(triangle[0], triangle[1], triangle[2]) > largest) {
            // Sends off what was gathered before, so that the order is kept and the rectangle gets
            // a call of its own.
            draw();
            // From the top: begun at the bottom, SDL takes the copy from another place of the texture.
            std::array corners{points[left[0]], points[left[1]], points[left[2]], points[left[5]]};
            // By y, then x: 0 is upper left, 1 upper right, 2 lower left, 3 lower right. The
            // triangles 0, 1, 3 and 0, 3, 2 share the diagonal from upper left to lower right.
            std::ranges::sort(corners, {}, [](const Point& point) { return std::pair(point.y, point.x); });
            for (const int corner : {0, 1, 3, 0, 3, 2})
                parts.push_back(corners[static_cast<size_t>(corner)]);
            draw();
            // Both triangles of the rectangle are done, so six indices go; in the other case
            // three.
            left = left.subspan(6);
        } else {
            Divide(triangle, largest, parts);
            left = left.subspan(3);
        }
    }
    draw();
}

Pixels Renderer::Capture() const
{
    // Reads the current target: after Draw that is the canvas if there is one, after Present the
    // window.
    int width = 0, height = 0;
    SDL_GetRendererOutputSize(Device(), &width, &height);
    Pixels pixels(width, height);
    SDL_RenderReadPixels(Device(), nullptr, SDL_PIXELFORMAT_ARGB8888, pixels.data.data(), width * 4);
    // Makes every pixel opaque, whatever alpha the target holds.
    for (uint32_t& pixel : pixels.data)
        pixel |= 0xFF000000;
    return pixels;
}

void Renderer::Present(Painter& drawn)
{
    if (canvas) {
        Check(SDL_SetRenderTarget(Device(), nullptr));
        Check(SDL_RenderSetClipRect(Device(), nullptr));
        // Without rectangles, SDL stretches the whole canvas over the whole window.
        Check(SDL_RenderCopy(Device(), static_cast<SDL_Texture*>(canvas.get()), nullptr, nullptr));
    }
    SDL_RenderPresent(Device());
    // The caller gets the older frame's painter back and has to call Begin on it before painting
    // the next.
    std::swap(drawn, shown);
    // After a gap CountAlike gives 0, so the next frame also drops the backdrop and is drawn in
    // full.
    isLost = hasGaps;
}
