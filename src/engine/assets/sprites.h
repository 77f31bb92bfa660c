// Sprites: the SVG and PNG files of assets/sprites/<atlas>/, by name without extension. A name may stand in several
// atlases: "Hero/Hero_101" names one, "Hero_101" the first atlas that has it, in the order of
// assets/settings/Atlases.xml.
//
// A sprite is drawn into the shared pages when it is first shown, at the size at which it is shown, so it is sharp on
// every screen and start-up pays for nothing unused.
#pragma once

#include "engine/drawing/pages.h"
#include "engine/math/transform.h"
#include "engine/templates/value.h"

#include <filesystem>
#include <functional>

struct SpriteFile; // one sprite, or a name that no file has

// What fields and callers hold: small, copied freely, valid for ever. False for none and for unknown names.
class SpriteRef
{
public:
    SpriteRef() = default;
    explicit operator bool() const;
    bool operator==(const SpriteRef&) const = default;

    const std::string& Name() const; // without the atlas; "" for none
    Vec2 Size() const;               // natural size in pixels, which are UI units; zero for none
    float PixelsPerUnit() const;     // of the world; 100 unless the atlas says otherwise

    // Its pixels for showing it at so many screen pixels per natural pixel. The white one has the sprite's shape and
    // no colours: tinted, it makes outlines and flashes.
    Picture Get(float scale = 1, bool white = false) const;

private:
    friend struct SpriteFile;
    friend struct ValueText<SpriteRef>;
    explicit SpriteRef(SpriteFile* newFile) : file(newFile) {}

    SpriteFile* file = nullptr;
};

// A sprite that has no file of its own but is put together from others.
struct Collage
{
    struct Part
    {
        SpriteRef sprite; // drawn from an SVG file
        Transform place;  // maps its pixels, from its lower left corner, to those of the whole
        Color color;
    };
    Vec2 size;
    std::vector<Part> parts; // from back to front; without any there is no such sprite
};

namespace Sprites {

// The composer is asked once for each name without a file, and again when the revision has changed.
void SetComposer(std::function<Collage(std::string_view atlas, std::string_view name)> newComposer,
                 std::function<int()> newRevision);

SpriteRef Find(std::string_view name); // none when absent
SpriteRef Find(std::string_view atlas, std::string_view name);

std::vector<std::filesystem::path> Unreadable(); // of all files, for the asset check

} // namespace Sprites

template <>
struct ValueText<SpriteRef>
{
    static bool Read(std::string_view text, SpriteRef& value);
    static std::string Fault(const SpriteRef& value);
};
