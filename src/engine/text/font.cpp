/*
 * Reads the font list at its first use and keeps it from then on, so pointers to a Font stay
 * valid. Open shares one Face among entries with the same path and index, while each Font keeps
 * its own order of them. Order rearranges these lists in place and raises the version, by which
 * labels notice that their shaped text is out of date.
 */
#include "engine/text/font.h"

#include "engine/assets/asset_root.h"
#include "engine/device/log.h"
#include "engine/lists.h"

#include <pugixml.hpp>

#include <filesystem>
#include <iterator>
#include <map>

namespace {

// Starts above the 0 in a new label's Source, so that its first check fails and it shapes its
// text.
uint32_t version = 1;

// One for all fonts that list the same file.
const Face* Open(const std::filesystem::path& file, int index)
{
    // A map keeps its entries in place as it grows, so the pointers handed out stay valid.
    static std::map<std::pair<std::string, int>, Face> faces;
    if (!std::filesystem::is_regular_file(file)) {
        Log::Error("Font file {} is missing", file.string());
        return nullptr;
    }
    return &faces.try_emplace({file.string(), index}, file.string(), index).first->second;
}

std::vector<Font> ReadAll()
{
    std::vector<Font> fonts;
    pugi::xml_document document;
    const std::string path = AssetRoot() / "settings/Fonts.xml";
    if (const auto result = document.load_file(path.c_str()); !result)
        Log::Error("{}: {}", path, result.description());
    const pugi::xml_node root = document.child("Fonts");
    const std::filesystem::path folder = root.attribute("folder").value();
    for (const pugi::xml_node& entry : root.children("Font")) {
        Font& font = fonts.emplace_back(Font{.name = entry.attribute("name").value(), .faces = {}});
        for (const pugi::xml_node& row : entry.children("Face")) {
            const int index = row.attribute("index").as_int();
            FontFace face{.name = row.attribute("name").value(),
                          .regular = Open(folder / row.attribute("regular").value(), index)};
            if (!face.regular)
                continue;
            const pugi::xml_attribute bold = row.attribute("bold");
            face.bold = bold ? Open(folder / bold.value(), index) : nullptr;
            // A face without a bold file, or whose bold file is missing, uses the regular one, so
            // `bold` is not null in the list.
            if (!face.bold)
                face.bold = face.regular;
            font.faces.push_back(std::move(face));
        }
    }
    // Default() takes the front entry, so the list must not be empty.
    if (fonts.empty())
        fonts.emplace_back(); // texts then take no room and show nothing
    return fonts;
}

std::vector<Font>& All()
{
    static std::vector<Font> fonts = ReadAll();
    return fonts;
}

} // namespace

// A name's rank is its place in `names`, and unnamed faces rank last. With names JP, SC the faces
// A, SC, B, JP, C are first parted from SC onwards into SC, JP, B, C, then the named ones are
// sorted: A, JP, SC, B, C. When no name matches, nothing moves.
void OrderFaces(std::vector<FontFace>& faces, const std::vector<std::string>& names)
{
    const auto rank = [&](const FontFace& face) { return std::ranges::find(names, face.name) - names.begin(); };
    const auto isFree = [&](const FontFace& face) { return rank(face) == std::ssize(names); };
    const auto first = std::ranges::find_if_not(faces, isFree);
    const auto end = std::stable_partition(first, faces.end(), [&](const FontFace& face) { return !isFree(face); });
    std::stable_sort(first, end, [&](const FontFace& a, const FontFace& b) { return rank(a) < rank(b); });
}

const FontFace* Font::FaceFor(char32_t character) const
{
    return FindIf(faces, [&](const FontFace& face) { return face.regular->Find(character); });
}

const Font* Fonts::Default()
{
    return &All().front();
}

const Font* Fonts::Find(std::string_view name)
{
    return FindEntry(All(), name, &Font::name);
}

void Fonts::Order(const std::vector<std::string>& names)
{
    static std::vector<std::string> current;
    if (names == current)
        return;
    current = names;
    for (Font& font : All())
        OrderFaces(font.faces, names);
    ++version;
}

uint32_t Fonts::Version()
{
    return version;
}
