#include "engine/assets/picture_file.h"

#include "engine/device/log.h"

#include <librsvg/rsvg.h>
#include <pugixml.hpp>
#include <SDL_image.h>

#include <algorithm>
#include <cstdio>

namespace fs = std::filesystem;

namespace {

template <auto Free>
struct Freeing
{
    template <class T>
    void operator()(T* thing) const
    {
        Free(thing);
    }
};
using Surface = std::unique_ptr<SDL_Surface, Freeing<SDL_FreeSurface>>;
using Document = std::unique_ptr<RsvgHandle, Freeing<g_object_unref>>;
using Canvas = std::unique_ptr<cairo_surface_t, Freeing<cairo_surface_destroy>>;
using Brush = std::unique_ptr<cairo_t, Freeing<cairo_destroy>>;

Pixels DrawVector(const fs::path& file, int width, int height)
{
    GError* error = nullptr;
    Pixels pixels(width, height);
    const Document document(rsvg_handle_new_from_file(file.c_str(), &error));
    if (document) {
        const Canvas canvas(cairo_image_surface_create_for_data(reinterpret_cast<unsigned char*>(pixels.data.data()),
                                                                CAIRO_FORMAT_ARGB32, width, height, width * 4));
        const Brush brush(cairo_create(canvas.get()));
        const RsvgRectangle area{0, 0, static_cast<double>(width), static_cast<double>(height)};
        rsvg_handle_render_document(document.get(), brush.get(), &area, &error);
    }
    if (error) {
        Log::Error("{}: {}", file.string(), error->message);
        g_error_free(error);
        return {};
    }
    for (uint32_t& pixel : pixels.data) { // colours come multiplied by alpha
        const uint32_t alpha = pixel >> 24;
        if (alpha == 0 || alpha == 255)
            continue;
        const auto part = [&](int shift) {
            return std::min(((pixel >> shift & 0xFF) * 255 + alpha / 2) / alpha, 255u) << shift;
        };
        pixel = alpha << 24 | part(16) | part(8) | part(0);
    }
    return pixels;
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
            const auto* from =
                std::ranges::find_if(kAround, [&](auto& step) { return visible(x + step[0], y + step[1]); });
            if (from != std::end(kAround))
                pixels.At(x, y) = pixels.At(x + (*from)[0], y + (*from)[1]) & 0xFFFFFF;
        }
}

// Without drawing it: layouts ask for the sizes of pictures that may never be shown.
Vec2 VectorSize(const fs::path& file)
{
    pugi::xml_document document;
    document.load_file(file.c_str());
    const pugi::xml_node svg = document.child("svg");
    const Vec2 size{svg.attribute("width").as_float(), svg.attribute("height").as_float()};
    if (size.x > 0 && size.y > 0)
        return size;
    Vec2 view; // viewBox="left top width height"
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
    Pixels pixels = IsVectorFile(file) ? DrawVector(file, width, height) : LoadBitmap(file);
    ColorClearPixels(pixels);
    return pixels;
}
