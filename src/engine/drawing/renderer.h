// Renderer: puts what a painter gathered on the window. The only place that draws with SDL.
//
// What lies furthest back and stands still, as the ground of a battle, it draws once and then copies: without a
// graphics chip each layer that fills the window costs milliseconds.
#pragma once

#include "engine/drawing/painter.h"

#include <memory>

struct SDL_Renderer;
struct SDL_Window;

class Renderer
{
public:
    explicit Renderer(SDL_Window& window); // `Works` tells whether the window could get a device
    bool Works() const { return device != nullptr; }

    Vec2 WindowPixels() const;
    // Draws in so many pixels and stretches the picture to the window; zero = the window's own.
    void SetResolution(int width, int height);

    bool Shows(const Painter& painter) const; // nothing has changed since the last Present
    void Draw(const Painter& painter);
    Pixels Capture() const;          // what was drawn since the last Present
    void Present(Painter& drawn);    // keeps it, and gives back the last one, whose memory serves the next
    void Forget() { isLost = true; } // the window has lost what it showed

private:
    SDL_Renderer* Device() const { return static_cast<SDL_Renderer*>(device.get()); }
    bool IsOwn(const Texture& texture) const;       // made on this device
    bool HasTextures(const Painter& painter) const; // all that it needs, as they are now
    int CountAlike(const Painter& painter) const;
    bool Check(int answer); // of SDL
    void* OnDevice(const Texture& texture);
    void Begin(const std::shared_ptr<void>& target); // a texture, or none for the window
    void KeepBackdrop(const Painter& painter);
    void DrawBetween(const Painter& painter, int first, int end); // indices
    void DrawInParts(void* texture, const Painter& painter, const Painter::Batch& batch);

    std::shared_ptr<void> device; // textures ask it whether they still have to free themselves
    std::shared_ptr<void> canvas; // a texture to draw on, when the resolution is not the window's
    bool isSoftware = false;

    Painter shown;        // what stands on the window,
    bool isLost = true;   // unless this is set
    bool hasGaps = false; // what was drawn last
    bool hasTold = false; // the log why

    // Pictures are compared from the furthest back on, by how many of their first indices are the same.
    struct Backdrop
    {
        std::shared_ptr<void> texture{}; // which holds the indices
        int end = 0;                     // before this one
        int steady = 0;                  // those before this one have been the same
        int draws = 0;                   // in the last so many pictures
    } backdrop;
};
