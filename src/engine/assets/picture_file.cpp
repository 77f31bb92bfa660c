/*
 * Turns picture files into 32-bit ARGB pixels whose colours are not multiplied by alpha. Single
 * vector files and compositions share one path: cairo draws into the pixel buffer through a
 * callback, then the colours are divided by alpha. Tinting happens before that division, on
 * multiplied colours. Bitmaps skip all this and come from SDL_image; both public readers of pixels
 * end by colouring the clear ones.
 */
#include "engine/assets/picture_file.h"

#include "engine/device/log.h"
#include "engine/lists.h"
#include "engine/owned.h"

#include <librsvg/rsvg.h>
#include <pugixml.hpp>
#include <SDL_image.h>

#include <algorithm>
#include <cstdio>

namespace fs = std::filesystem;

namespace {

using Surface = Owned<SDL_Surface, SDL_FreeSurface>;
using Document = Owned<RsvgHandle, g_object_unref>;
using Canvas = Owned<cairo_surface_t, cairo_surface_destroy>;
using Brush = Owned<cairo_t, cairo_destroy>;
using Layer = Owned<cairo_pattern_t, cairo_pattern_destroy>;

bool DrawFile(cairo_t* brush, const fs::path& file, double width, double height)
{
    GError* error = nullptr;
    // Both calls share one error: the second runs only when the first has succeeded and left it
    // null. After the if, one of them has set it, so it can be read and must be freed.
    const Document document(rsvg_handle_new_from_file(file.c_str(), &error));
    const RsvgRectangle area{0, 0, width, height};
    if (document && rsvg_handle_render_document(document.get(), brush, &area, &error))
        return true;
    Log::Error("{}: {}", file.string(), error->message);
    g_error_free(error);
    return false;
}

// The pixels of what `draw` puts on a canvas; none when it answers false.
template <class Draw>
Pixels DrawVectors(int width, int height, const Draw& draw)
{
    Pixels pixels(width, height);
    // The canvas draws straight into this memory without owning it, so pixels has to outlive it
    // and keep its size.
    const Canvas canvas(cairo_image_surface_create_for_data(reinterpret_cast<unsigned char*>(pixels.data.data()),
                                                            CAIRO_FORMAT_ARGB32, width, height, width * 4));
    const Brush brush(cairo_create(canvas.get()));
    if (!draw(brush.get()))
        return {};
    cairo_surface_flush(canvas.get());
    for (uint32_t& pixel : pixels.data) { // colours come multiplied by alpha
        const uint32_t alpha = pixel >> 24;
        // Alpha 0 would divide by zero, and at 255 the colours are already right.
        if (alpha == 0 || alpha == 255)
            continue;
        const auto part = [&](int shift) {
            // Divides with rounding: at alpha 128 a stored 64 becomes (64 * 255 + 64) / 128 = 128.
            // The cap keeps a part out of its neighbour's bits.
            return std::min(((pixel >> shift & 0xFF) * 255 + alpha / 2) / alpha, 255u) << shift;
        };
        pixel = alpha << 24 | part(16) | part(8) | part(0);
    }
    return pixels;
}

// Draws the group that ends here, its colours multiplied by another. Cairo's own way to multiply lightens soft edges.
void EndTinted(cairo_t* brush, Color color)
{
    const Layer drawn(cairo_pop_group(brush));
    cairo_surface_t* surface = nullptr;
    cairo_pattern_get_surface(drawn.get(), &surface);
    cairo_surface_flush(surface);
    unsigned char* const bytes = cairo_image_surface_get_data(surface); // blue, green, red, alpha
    const int count = cairo_image_surface_get_stride(surface) * cairo_image_surface_get_height(surface);
    // Alpha keeps its byte here, as color.a comes in when the group is painted.
    const float factors[] = {color.b, color.g, color.r, 1};
    for (int i = 0; i < count; ++i)
        bytes[i] = static_cast<unsigned char>(static_cast<float>(bytes[i]) * factors[i % 4]);
    cairo_surface_mark_dirty(surface);
    cairo_set_source(brush, drawn.get());
    cairo_paint_with_alpha(brush, color.a);
}

Pixels LoadBitmap(const fs::path& file)
{
    Surface picture(IMG_Load(file.c_str()));
    if (picture)
        picture.reset(SDL_ConvertSurfaceFormat(picture.get(), SDL_PIXELFORMAT_ARGB8888, 0));
    if (!picture) {
        Log::Error("{}: {}", file.string(), SDL_GetError());
        return {};
    }
    Pixels pixels(picture->w, picture->h);
    // Goes row by row, as pitch counts bytes and may exceed w * 4.
    for (int y = 0; y < picture->h; ++y)
        std::copy_n(reinterpret_cast<const uint32_t*>(static_cast<const char*>(picture->pixels) + y * picture->pitch),
                    picture->w, &pixels.At(0, y));
    return pixels;
}

// Clear pixels take the colour of a visible neighbour, so that filtering shows no rim.
void ColorClearPixels(Pixels& pixels)
{
    const auto visible = [&](int x, int y) {
        return x >= 0 && y >= 0 && x < pixels.width && y < pixels.height && pixels.At(x, y) >> 24;
    };
    constexpr int kAround[][2] = {{0, -1}, {-1, 0}, {1, 0}, {0, 1}, {-1, -1}, {1, -1}, {-1, 1}, {1, 1}};
    for (int y = 0; y < pixels.height; ++y)
        for (int x = 0; x < pixels.width; ++x) {
            if (pixels.At(x, y) >> 24)
                continue;
            // The mask keeps alpha at zero, so a filled pixel does not count as visible later and
            // colour spreads by one pixel only.
            if (const auto* from = FindIf(kAround, [&](auto& step) { return visible(x + step[0], y + step[1]); }))
                pixels.At(x, y) = pixels.At(x + (*from)[0], y + (*from)[1]) & 0xFFFFFF;
        }
}

// Without drawing it: layouts ask for the sizes of pictures that may never be shown.
Vec2 VectorSize(const fs::path& file)
{
    pugi::xml_document document;
    // A failed load needs no check here: the missing nodes read as 0 and empty text, so the result
    // is a zero size.
    document.load_file(file.c_str());
    const pugi::xml_node svg = document.child("svg");
    const Vec2 size{svg.attribute("width").as_float(), svg.attribute("height").as_float()};
    if (size.x > 0 && size.y > 0)
        return size;
    Vec2 view; // viewBox="left top width height"
    // Starred fields are skipped and not counted, so "0 0 64 32" gives read == 2 and a view of 64
    // by 32.
    const int read = std::sscanf(svg.attribute("viewBox").value(), "%*f%*[ ,]%*f%*[ ,]%f%*[ ,]%f", &view.x, &view.y);
    return read == 2 ? view : Vec2{};
}

} // namespace

Vec2 ReadPictureSize(const fs::path& file)
{
    Vec2 size;
    if (IsVectorFile(file))
        size = VectorSize(file);
    else if (const Surface picture{IMG_Load(file.c_str())})
        size = {static_cast<float>(picture->w), static_cast<float>(picture->h)};
    if (size.x > 0 && size.y > 0)
        return size;
    Log::Error("{} has no size", file.string());
    return {};
}

Pixels ReadPicture(const fs::path& file, int width, int height)
{
    // A bitmap keeps its natural size; width and height matter to vector files only.
    Pixels pixels =
        IsVectorFile(file)
            ? DrawVectors(width, height, [&](cairo_t* brush) { return DrawFile(brush, file, width, height); })
            : LoadBitmap(file);
    ColorClearPixels(pixels);
    return pixels;
}

Pixels ComposePicture(std::span<const PicturePart> parts, Vec2 size, int width, int height)
{
    Pixels pixels = DrawVectors(width, height, [&](cairo_t* brush) {
        cairo_scale(brush, width / size.x, height / size.y);
        for (const PicturePart& part : parts) {
            const Vec2 own = ReadPictureSize(part.file);
            const Transform& place = part.place;
            const Vec2 top = place.Apply({0, own.y}); // y goes down here, in the file and on the canvas
            // Places are measured upwards and the canvas downwards, hence the changed signs. An
            // unturned, unscaled part 20 high, placed at (10, 5) in a whole 100 high, has top (10,
            // 25) and starts at y = 75, which leaves 5 below it.
            const cairo_matrix_t matrix{place.x.x, -place.x.y, -place.y.x, place.y.y, top.x, size.y - top.y};
            // A group for each part keeps its tint off the parts already painted.
            cairo_push_group(brush);
            cairo_save(brush);
            cairo_transform(brush, &matrix);
            DrawFile(brush, part.file, own.x, own.y);
            cairo_restore(brush);
            EndTinted(brush, part.color);
        }
        // True even if a part could not be drawn, so the others still appear.
        return true;
    });
    ColorClearPixels(pixels);
    return pixels;
}
