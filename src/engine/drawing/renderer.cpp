#include "engine/drawing/renderer.h"

#include "engine/device/log.h"

#include <SDL.h>

namespace {

// A device frees its textures with itself, so each of them is freed only while the device lives.
struct FreeTexture
{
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

} // namespace

Renderer::Renderer(SDL_Window& window)
{
    SDL_SetHint(SDL_HINT_RENDER_SCALE_QUALITY, "linear");
    SDL_SetHint(SDL_HINT_RENDER_BATCHING, "1");
    SDL_Renderer* made = SDL_CreateRenderer(&window, -1, 0); // no vertical sync: the loop keeps the time
    if (made)
        device.reset(made, [](void* freed) { SDL_DestroyRenderer(static_cast<SDL_Renderer*>(freed)); });
    else
        Log::Error("The window cannot be drawn on: {}", SDL_GetError());
}

Vec2 Renderer::WindowPixels() const
{
    SDL_Texture* const target = SDL_GetRenderTarget(Device());
    SDL_SetRenderTarget(Device(), nullptr);
    int width = 0, height = 0;
    SDL_GetRendererOutputSize(Device(), &width, &height);
    SDL_SetRenderTarget(Device(), target);
    return {static_cast<float>(width), static_cast<float>(height)};
}

void Renderer::SetResolution(int width, int height)
{
    canvas.reset();
    SDL_SetRenderTarget(Device(), nullptr);
    if (width <= 0 || height <= 0)
        return;
    SDL_Texture* made = SDL_CreateTexture(Device(), SDL_PIXELFORMAT_ARGB8888, SDL_TEXTUREACCESS_TARGET, width, height);
    if (made)
        canvas = Own(made, device);
    else
        Log::Warning("No resolution of {} × {}: {}", width, height, SDL_GetError());
}

void* Renderer::OnDevice(const Texture& texture)
{
    auto* known = static_cast<SDL_Texture*>(texture.onDevice.get());
    if (!known || std::get_deleter<FreeTexture>(texture.onDevice)->device.lock() != device) {
        known = SDL_CreateTexture(Device(), SDL_PIXELFORMAT_ARGB8888, SDL_TEXTUREACCESS_STATIC, texture.width,
                                  texture.height);
        if (!known) {
            Log::Error("No texture of {} × {}: {}", texture.width, texture.height, SDL_GetError());
            return nullptr;
        }
        texture.onDevice = Own(known, device);
        texture.partsOnDevice = 0;
    }
    for (; texture.partsOnDevice < texture.parts.size(); ++texture.partsOnDevice) {
        const Texture::Part& part = texture.parts[texture.partsOnDevice];
        const SDL_Rect place{part.x, part.y, part.pixels.width, part.pixels.height};
        SDL_UpdateTexture(known, &place, part.pixels.data.data(), part.pixels.width * 4);
    }
    return known;
}

void Renderer::Draw(const Painter& painter)
{
    SDL_SetRenderTarget(Device(), static_cast<SDL_Texture*>(canvas.get()));
    SDL_SetRenderDrawColor(Device(), 0, 0, 0, 255);
    SDL_RenderSetClipRect(Device(), nullptr);
    SDL_RenderClear(Device());
    for (const Painter::Batch& batch : painter.Batches()) {
        auto* texture = static_cast<SDL_Texture*>(OnDevice(*batch.texture));
        if (!texture)
            continue;
        SDL_SetTextureBlendMode(texture, batch.blend == Blend::Add ? SDL_BLENDMODE_ADD : SDL_BLENDMODE_BLEND);
        const int left = Round(batch.clip.min.x), top = Round(batch.clip.min.y);
        const SDL_Rect clip{left, top, Round(batch.clip.max.x) - left, Round(batch.clip.max.y) - top};
        if (clip.w <= 0 || clip.h <= 0)
            continue;
        SDL_RenderSetClipRect(Device(), &clip);
        const Painter::Point& first = painter.Points()[batch.firstPoint];
        constexpr int stride = sizeof(Painter::Point);
        static_assert(sizeof(SDL_Color) == 4);
        SDL_RenderGeometryRaw(Device(), texture, &first.x, stride, reinterpret_cast<const SDL_Color*>(&first.r), stride,
                              &first.u, stride, batch.pointCount, &painter.Indices()[batch.firstIndex],
                              batch.indexCount, sizeof(int));
    }
}

Pixels Renderer::Capture() const
{
    int width = 0, height = 0;
    SDL_GetRendererOutputSize(Device(), &width, &height);
    Pixels pixels(width, height);
    SDL_RenderReadPixels(Device(), nullptr, SDL_PIXELFORMAT_ARGB8888, pixels.data.data(), width * 4);
    for (uint32_t& pixel : pixels.data)
        pixel |= 0xFF000000;
    return pixels;
}

void Renderer::Present()
{
    if (canvas) {
        SDL_SetRenderTarget(Device(), nullptr);
        SDL_RenderSetClipRect(Device(), nullptr);
        SDL_RenderCopy(Device(), static_cast<SDL_Texture*>(canvas.get()), nullptr, nullptr);
    }
    SDL_RenderPresent(Device());
}
