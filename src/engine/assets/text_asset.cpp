/*
 * Reads whole asset files into strings and logs faults of settings, with paths taken below the
 * current asset root.
 */
#include "engine/assets/text_asset.h"

#include "engine/assets/asset_root.h"
#include "engine/device/log.h"

#include <fstream>
#include <sstream>

std::optional<std::string> ReadTextAsset(const std::string& path)
{
    std::ifstream file(AssetRoot() / path);
    if (!file)
        return std::nullopt;
    std::ostringstream text;
    // An empty file gives an empty text, not none.
    text << file.rdbuf();
    return text.str();
}

void LogBadSettings(const std::string& name, const std::string& fault)
{
    Log::Error("settings/{}.json: {}", name, fault);
}
