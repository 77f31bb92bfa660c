// Text files of the asset folder.
#pragma once

#include "engine/json/json.h"

// By its path below the asset folder: "settings/Data.json". None when there is no such file.
std::optional<std::string> ReadTextAsset(const std::string& path);

// A settings asset: the record in settings/<name>.json. What is missing there stays as constructed; a file that is
// missing or cannot be read is logged. Read once and kept by whoever needs it:
//     static const OrvaneConfig config = ReadSettings<OrvaneConfig>("OrvaneConfig");
void LogBadSettings(const std::string& name, const std::string& fault);

template <class T>
T ReadSettings(const std::string& name)
{
    T settings{};
    std::string fault = "there is no such file";
    const std::optional<std::string> text = ReadTextAsset("settings/" + name + ".json");
    if (!text || Json::Read(*text, settings, &fault) != JsonRead::Done)
        LogBadSettings(name, fault);
    return settings;
}
