// Texture: pixels for the painter. They are handed to the graphics device when they are first drawn, so textures may be
// made and written without a window. Where alpha is 0, give the colour of the neighbouring pixels: pictures are
// filtered, and the colour of a clear pixel would show as a rim.
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

struct Pixels // 0xAARRGGBB, rows from the top
{
    int width = 0, height = 0;
    std::vector<uint32_t> data{};

    Pixels() = default;
    Pixels(int newWidth, int newHeight) : width(newWidth), height(newHeight), data(size_t(newWidth) * newHeight) {}
    uint32_t& At(int x, int y) { return data[size_t(y) * width + x]; }
    uint32_t At(int x, int y) const { return data[size_t(y) * width + x]; }
};

class Texture
{
public:
    Texture(int newWidth, int newHeight) : width(newWidth), height(newHeight) {}
    explicit Texture(Pixels pixels) : Texture(pixels.width, pixels.height) { Write(0, 0, std::move(pixels)); }
    Texture(const Texture&) = delete;
    Texture& operator=(const Texture&) = delete;

    int Width() const { return width; }
    int Height() const { return height; }
    void Write(int x, int y, Pixels part) { parts.push_back({x, y, std::move(part)}); } // must fit

private:
    friend class Renderer;

    struct Part
    {
        int x, y;
        Pixels pixels;
    };

    int width, height;
    std::vector<Part> parts; // kept: another window has another device
    mutable std::shared_ptr<void> onDevice;
    mutable size_t partsOnDevice = 0;
};
