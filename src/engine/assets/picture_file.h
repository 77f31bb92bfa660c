// Reads pictures from files: SVG, drawn at any size, and PNG.
#pragma once

#include "engine/drawing/texture.h"
#include "engine/math/color.h"
#include "engine/math/transform.h"

#include <filesystem>
#include <span>

inline bool IsVectorFile(const std::filesystem::path& file)
{
    return file.extension() == ".svg";
}

// The natural size in pixels; zero, with a log line, when the file cannot be read.
Vec2 ReadPictureSize(const std::filesystem::path& file);

// The pixels, of a vector file stretched to the given size; none, with a log line, when the file cannot be read.
Pixels ReadPicture(const std::filesystem::path& file, int width, int height);

// Vector files put together to one picture. A part's place maps its natural pixels, from its lower left corner, to
// those of the whole, which is drawn in so many real ones.
struct PicturePart
{
    std::filesystem::path file;
    Transform place;
    Color color; // multiplies the file's own
};
Pixels ComposePicture(std::span<const PicturePart> parts, Vec2 size, int width, int height);
