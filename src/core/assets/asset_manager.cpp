/*
 * Reads the "Data" settings once, on the first Get, and parses map layouts from the "layouts/"
 * folder.
 */
#include "core/assets/asset_manager.h"

#include "engine/assets/text_asset.h"
#include "engine/device/log.h"

AssetManager& AssetManager::Get()
{
    static AssetManager data = ReadSettings<AssetManager>("Data");
    return data;
}

std::string AssetManager::FileName(MapType mapType, int stage)
{
    return fmt::format("MapData_Stage_{}_{}.txt", EnumName(mapType), stage);
}

std::optional<AssetManager::MapData> AssetManager::LoadMapData(const std::string& fileName)
{
    const std::optional<std::string> text = ReadTextAsset("layouts/" + fileName);
    // A missing file gives none silently; a file that can't be parsed gives none too, but logs the
    // fault.
    if (!text)
        return std::nullopt;
    std::string fault;
    std::optional<MapData> layout = SimpleJson::Parse<MapData>(*text, &fault);
    if (!layout)
        Log::Error("layouts/{}: {}", fileName, fault);
    return layout;
}
