/*
 * Turns layer names into numbers and bit masks, and back, through one table that is read from the
 * settings at the first question and kept. A layer's number is its position in the file, so
 * reordering the entries renumbers them. When the file can't be loaded the table stays empty:
 * names are then unknown and no layers meet.
 */
#include "engine/objects/layers.h"

#include "engine/assets/asset_root.h"
#include "engine/device/log.h"

#include <pugixml.hpp>

#include <array>

namespace {

struct Table
{
    std::vector<std::string> names;
    std::array<uint32_t, 32> meeting{};

    Table()
    {
        pugi::xml_document file;
        const std::string path = AssetRoot() / "settings/Layers.xml";
        if (const auto result = file.load_file(path.c_str()); !result) {
            Log::Error("{}: {}", path, result.description());
            return;
        }
        const auto layers = file.child("Layers").children("Layer");
        // Names get a pass of their own, so that `meets` can name a layer further down.
        for (const pugi::xml_node& layer : layers)
            names.emplace_back(layer.attribute("name").value());
        size_t own = 0;
        for (const pugi::xml_node& layer : layers) {
            for (std::string_view other : SplitValue(layer.attribute("meets").value(), ';')) {
                const auto found = std::ranges::find(names, other);
                if (found == names.end()) {
                    Log::Error("{}: no layer {}", path, other);
                    continue;
                }
                const size_t index = found - names.begin();
                // If layer 0 names layer 2, entry 0 gets bit 2 (value 4) and entry 2 gets bit 0
                // (value 1).
                meeting[own] |= 1u << index;
                meeting[index] |= 1u << own;
            }
            ++own;
        }
    }
};

const Table& Known()
{
    static const Table table;
    return table;
}

} // namespace

int Layers::Find(std::string_view name)
{
    const auto& names = Known().names;
    const auto found = std::ranges::find(names, name);
    return found == names.end() ? -1 : static_cast<int>(found - names.begin());
}

std::string_view Layers::Name(int layer)
{
    const auto& names = Known().names;
    return layer >= 0 && layer < static_cast<int>(names.size()) ? std::string_view(names[layer]) : "";
}

uint32_t Layers::Mask(std::string_view names)
{
    uint32_t mask = 0;
    for (std::string_view name : SplitValue(names, ';'))
        if (const int layer = Find(name); layer >= 0)
            mask |= 1u << layer;
    return mask;
}

uint32_t Layers::Meeting(int layer)
{
    return Known().meeting[layer];
}

bool ValueText<LayerMask>::Read(std::string_view text, LayerMask& value)
{
    // Known layers are stored even when an unknown name makes the result false.
    value = {Layers::Mask(text)};
    return std::ranges::all_of(SplitValue(text, ';'), [](std::string_view name) { return Layers::Find(name) >= 0; });
}
