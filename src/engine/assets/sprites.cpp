#include "engine/assets/sprites.h"

#include "engine/assets/asset_root.h"
#include "engine/assets/picture_file.h"
#include "engine/device/log.h"
#include "engine/device/screen.h"
#include "engine/lists.h"

#include <pugixml.hpp>

#include <cmath>
#include <map>
#include <unordered_map>

namespace fs = std::filesystem;

namespace {

constexpr int kLargest = 2048; // pixels of a rasterised side
constexpr float kSmallest = 1.0f / 16;
constexpr float kNear = 0.95f; // a picture so much smaller than asked for is still sharp
constexpr float kFar = 2.2f;   // a picture so much larger begins to flicker
// A scale that lasts this many drawings gets a picture of its own. Tweens run through many scales faster than that.
constexpr int kPatience = 30;

constexpr float kPlain = 1e9f; // the scale of a picture of one colour: it serves any size

struct Level // the sprite drawn at one scale
{
    float scale;
    Picture picture;
};

} // namespace

struct SpriteFile
{
    std::string name;
    fs::path path{};                  // empty for a name that no file has
    std::vector<PicturePart> parts{}; // of a collage
    float pixelsPerUnit = 100;
    Vec2 size{};                    // zero until it is asked for
    std::vector<Level> levels[2]{}; // coloured and white, by scale
    int compromises = 0;

    Vec2 Size();
    Picture Get(float scale, bool white);
    Level Draw(float scale, bool white);
    Pixels Render(float scale, bool white) const;

    bool IsVector() const { return !parts.empty() || IsVectorFile(path); }
    static SpriteFile* Compose(std::string_view atlas, std::string_view name); // or none
    static SpriteRef Refer(SpriteFile* file) { return SpriteRef(file); }
};

Vec2 SpriteFile::Size()
{
    if (size == Vec2{} && !path.empty()) {
        size = ReadPictureSize(path);
        if (size == Vec2{})
            path.clear();
    }
    return size;
}

Pixels SpriteFile::Render(float scale, bool white) const
{
    const auto pixelsOf = [scale](float length) { return std::max(static_cast<int>(std::lround(length * scale)), 1); };
    const int width = pixelsOf(size.x), height = pixelsOf(size.y);
    Pixels pixels = parts.empty() ? ReadPicture(path, width, height) : ComposePicture(parts, size, width, height);
    if (white)
        for (uint32_t& pixel : pixels.data)
            pixel |= 0xFFFFFF;
    return pixels;
}

Level SpriteFile::Draw(float scale, bool white)
{
    // A picture of one colour, as the ground of a map, shows that at its natural size; a large one would be a waste.
    const bool isLarge = scale > 2;
    Pixels pixels = Render(isLarge ? 1 : scale, white);
    const bool isPlain = std::ranges::all_of(pixels.data, [&](uint32_t pixel) { return pixel == pixels.data[0]; });
    if (isLarge && !isPlain)
        pixels = Render(scale, white);
    return {isPlain ? kPlain : scale, Pages::Add(pixels)};
}

Picture SpriteFile::Get(float scale, bool white)
{
    if (Size() == Vec2{})
        return {};
    scale = std::max(scale, kSmallest);
    const bool isVector = IsVector();
    std::vector<Level>& known = levels[white];
    const Level* nearest = nullptr; // the smallest that is large enough, else the largest
    for (const Level& level : known) {
        nearest = &level;
        if (level.scale >= scale * kNear)
            break;
    }
    const float largest = kLargest / std::max(size.x, size.y);
    if (nearest) {
        const float ratio = nearest->scale / scale;
        const bool good = !isVector || nearest->scale == kPlain || (ratio >= kNear && ratio <= kFar) ||
                          (ratio < 1 && nearest->scale >= largest);
        if (good || (ratio > 0.6f && ++compromises < kPatience))
            return nearest->picture;
    } else
        scale = std::max(scale, Screen::PixelsPerUnit()); // it may just be growing out of nothing
    compromises = 0;

    // Steps of √2, so that a slowly changing zoom makes few pictures.
    const float step = std::exp2(std::ceil(std::log2(scale * kNear) * 2) / 2);
    const Level drawn = Draw(isVector ? std::min(step, largest) : 1, white);
    const auto place = std::ranges::upper_bound(known, drawn.scale, {}, &Level::scale);
    return known.insert(place, drawn)->picture;
}

// ---- Names

namespace {

std::function<Collage(std::string_view atlas, std::string_view name)> composer;
std::function<int()> composerRevision;

class Index
{
public:
    Index()
    {
        const fs::path root = AssetRoot() / "sprites";
        pugi::xml_document settings;
        settings.load_file((AssetRoot() / "settings/Atlases.xml").c_str());
        for (const pugi::xml_node& atlas : settings.child("Atlases").children("Atlas"))
            AddFolder(root, atlas.attribute("name").value(), atlas.attribute("pixelsPerUnit").as_float(100));
        std::vector<std::string> others;
        std::error_code ignored;
        for (const auto& entry : fs::directory_iterator(root, ignored))
            others.push_back(entry.path().filename());
        std::ranges::sort(others);
        for (const std::string& atlas : others)
            AddFolder(root, atlas, 100);
        // Sprites of another atlas that are also listed in this one.
        for (const pugi::xml_node& atlas : settings.child("Atlases").children("Atlas"))
            for (std::string_view other : SplitValue(atlas.attribute("also").value(), ';'))
                for (const auto& [name, file] : std::map(atlases[std::string(other)]))
                    atlases[atlas.attribute("name").value()].emplace(name, file);
    }

    SpriteFile* Find(std::string_view atlas, std::string_view name) const
    {
        const auto* folder = FindValue(atlases, atlas);
        if (!folder)
            return nullptr;
        const auto* file = FindValue(*folder, name);
        return file ? *file : nullptr;
    }
    SpriteFile* Find(std::string_view name) const
    {
        const auto* file = FindValue(byName, name);
        return file ? *file : nullptr;
    }

    using Files = std::map<std::string, SpriteFile*, std::less<>>;
    const std::map<std::string, Files, std::less<>>& Atlases() const { return atlases; }

private:
    void AddFolder(const fs::path& root, const std::string& atlas, float pixelsPerUnit)
    {
        if (atlases.contains(atlas))
            return;
        Files& files = atlases[atlas];
        std::error_code ignored;
        for (const auto& entry : fs::recursive_directory_iterator(root / atlas, ignored)) {
            const fs::path& path = entry.path();
            if (path.extension() != ".svg" && path.extension() != ".png")
                continue;
            std::string name = fs::path(path).replace_extension().lexically_relative(root / atlas);
            auto* file = new SpriteFile{.name = name, .path = path, .pixelsPerUnit = pixelsPerUnit};
            if (!files.emplace(name, file).second)
                Log::Error("Two sprites of {} are called {}", atlas, name);
            byName.emplace(std::move(name), file);
        }
    }

    std::map<std::string, Files, std::less<>> atlases;
    Files byName;
};

const Index& Known()
{
    static const Index& index = *new Index; // sprites are valid for ever
    return index;
}

} // namespace

SpriteFile* SpriteFile::Compose(std::string_view atlas, std::string_view name)
{
    // Collages of earlier revisions stay, as a SpriteRef may still point to one.
    static auto& composed = *new std::map<std::pair<int, std::string>, SpriteFile*>;
    const auto [place, isNew] =
        composed.try_emplace({composerRevision(), std::string(atlas) + "/" + std::string(name)});
    if (!isNew)
        return place->second;
    const Collage collage = composer(atlas, name);
    if (collage.parts.empty())
        return nullptr;
    place->second = new SpriteFile{.name = std::string(name), .size = collage.size};
    for (const Collage::Part& part : collage.parts)
        place->second->parts.push_back({part.sprite.file->path, part.place, part.color});
    return place->second;
}

void Sprites::SetComposer(std::function<Collage(std::string_view, std::string_view)> newComposer,
                          std::function<int()> newRevision)
{
    composer = std::move(newComposer);
    composerRevision = std::move(newRevision);
}

SpriteRef Sprites::Find(std::string_view name)
{
    if (SpriteFile* file = Known().Find(name))
        return SpriteFile::Refer(file);
    const size_t slash = name.find('/');
    return slash == std::string_view::npos ? SpriteRef() : Find(name.substr(0, slash), name.substr(slash + 1));
}

SpriteRef Sprites::Find(std::string_view atlas, std::string_view name)
{
    SpriteFile* file = Known().Find(atlas, name);
    return SpriteFile::Refer(file || !composer ? file : SpriteFile::Compose(atlas, name));
}

std::vector<fs::path> Sprites::Unreadable()
{
    std::vector<fs::path> found;
    for (const auto& [atlas, files] : Known().Atlases())
        for (const auto& [name, file] : files) {
            const fs::path path = file->path; // it is forgotten when the size cannot be read
            if (!path.empty() && (file->Size() == Vec2{} || ReadPicture(path, 16, 16).data.empty()))
                found.push_back(path);
        }
    return found;
}

SpriteRef::operator bool() const
{
    return file && (!file->path.empty() || !file->parts.empty());
}

const std::string& SpriteRef::Name() const
{
    static const std::string none;
    return file ? file->name : none;
}

Vec2 SpriteRef::Size() const
{
    return file ? file->Size() : Vec2{};
}

float SpriteRef::PixelsPerUnit() const
{
    return file ? file->pixelsPerUnit : 100;
}

Picture SpriteRef::Get(float scale, bool white) const
{
    return file ? file->Get(scale, white) : Picture{};
}

bool ValueText<SpriteRef>::Read(std::string_view text, SpriteRef& value)
{
    value = Sprites::Find(text);
    if (!value && !text.empty()) { // keeps the name for Fault
        static auto& unknown = *new std::map<std::string, SpriteFile, std::less<>>;
        value = SpriteRef(&unknown.try_emplace(std::string(text), SpriteFile{.name = std::string(text)}).first->second);
    }
    return true;
}

std::string ValueText<SpriteRef>::Fault(const SpriteRef& value)
{
    return value || value.Name().empty() ? "" : "there is no sprite " + value.Name();
}
