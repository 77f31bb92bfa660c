/*
 * Keeps one picture for each face, glyph, size, quarter of a pixel, slant and rim, and draws it
 * through Face::Draw when it is first asked for. The position is split into whole pixels, handed
 * back in `x`, and a remainder that belongs to the key. Map entries stay where they are, so
 * returned references remain valid as more are added.
 */
#include "engine/text/glyph_pictures.h"

#include <algorithm>
#include <cmath>
#include <tuple>
#include <unordered_map>

namespace {

constexpr float kLargest = 512; // beyond it letters are scaled up, softly
constexpr float kSmall = 24;    // below it the quarters of a pixel show

struct Key
{
    const Face* face;
    uint32_t glyph;
    uint16_t halfPixels;
    uint8_t quarter;
    bool italic;
    uint8_t halfRim;

    bool operator==(const Key&) const = default;
};
struct Hash
{
    size_t operator()(const Key& key) const
    {
        const uint64_t rest = uint64_t(key.halfRim) << 56 | uint64_t(key.glyph) << 32 | uint64_t(key.halfPixels) << 8 |
                              key.quarter << 1 | key.italic;
        return (rest ^ reinterpret_cast<uintptr_t>(key.face) >> 4) * 0x9E3779B97F4A7C15u >> 16;
    }
};

} // namespace

// 12.3 becomes 12.5. GetGlyphPicture expects such sizes, since its key counts half pixels.
float PictureSize(float pixelSize)
{
    return std::round(std::clamp(pixelSize, 1.0f, kLargest) * 2) / 2;
}

const GlyphPicture& GetGlyphPicture(const Face& face, uint32_t glyph, float pixelSize, bool italic, float& x, float rim)
{
    static std::unordered_map<Key, GlyphPicture, Hash> pictures;

    const float steps = pixelSize < kSmall ? 4 : 1;
    // At size 16, x = 10.3 is stepped to 10.25: x becomes 10 and the shift 0.25.
    const float stepped = std::round(x * steps) / steps;
    x = std::floor(stepped);
    const float shift = stepped - x;
    // Any rim above 0 gets at least half a pixel.
    const int halfRim = rim > 0 ? std::clamp(Round(rim * 2), 1, 255) : 0;
    const Key key{&face,
                  glyph,
                  static_cast<uint16_t>(pixelSize * 2),
                  static_cast<uint8_t>(shift * 4),
                  italic,
                  static_cast<uint8_t>(halfRim)};
    const auto [entry, isNew] = pictures.try_emplace(key);
    GlyphPicture& picture = entry->second;
    if (isNew) {
        const GlyphShape shape = face.Draw(glyph, pixelSize, shift, italic, static_cast<float>(halfRim) / 2);
        // Blanks keep their empty entry, so they are not drawn again.
        if (shape.pixels.width > 0) {
            picture.picture = Pages::Add(shape.pixels);
            picture.size = {static_cast<float>(shape.pixels.width), static_cast<float>(shape.pixels.height)};
            picture.corner = {shape.corner.x, shape.corner.y - picture.size.y};
        }
    }
    return picture;
}
