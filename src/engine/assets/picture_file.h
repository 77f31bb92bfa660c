// Reads pictures from files: SVG, drawn at any size, and PNG.
#pragma once

#include "engine/drawing/texture.h"
#include "engine/math/vec2.h"

#include <filesystem>

inline bool IsVectorFile(const std::filesystem::path& file)
{
    return file.extension() == ".svg";
}

// The natural size in pixels; zero, with a log line, when the file cannot be read.
Vec2 ReadPictureSize(const std::filesystem::path& file);

// The pixels, of a vector file stretched to the given size; none, with a log line, when the file cannot be read.
Pixels ReadPicture(const std::filesystem::path& file, int width, int height);
