/*
 * Collects the shipped table files as texts keyed by file name without extension.
 */
#include "rules/shared/shipped_tables.h"

#include "engine/assets/asset_root.h"
#include "engine/assets/text_asset.h"

#include <filesystem>

DataTable::Texts ReadShippedTables()
{
    DataTable::Texts texts;
    std::error_code missing;
    // Given an error code, a missing folder yields no entries instead of throwing.
    for (const auto& file : std::filesystem::directory_iterator(AssetRoot() / "texts/Tables", missing))
        if (const auto text = ReadTextAsset("texts/Tables/" + file.path().filename().string()))
            texts[file.path().stem().string()] = *text;
    return texts;
}
