#include "service/settings.h"

#include "engine/device/log.h"
#include "engine/json/json.h"
#include "engine/storage/user_folder.h"
#include "rules/text/version_number.h"

#include <fstream>
#include <iterator>

Settings Settings::Load()
{
    Settings settings;
    std::ifstream file(UserFolder() / "service.json");
    const std::string text(std::istreambuf_iterator<char>(file), {});
    std::string fault;
    if (Json::Read(text, settings, &fault) == JsonRead::Failed)
        Log::Warning("service.json cannot be read, so nothing in it counts: {}", fault);
    for (std::string* version : {&settings.version, &settings.minVersion})
        if (!version->empty() && !VersionNumber::Parse(*version)) {
            Log::Warning("\"{}\" in service.json is no version such as 1.7.0, so it doesn't count", *version);
            version->clear();
        }
    if (settings.version.empty())
        settings.version = Application::kVersion;
    return settings;
}

bool Settings::IsTooOld(std::string_view clientVersion) const
{
    const auto least = VersionNumber::Parse(minVersion);
    return least && VersionNumber::Parse(clientVersion).value_or(VersionNumber()) < *least;
}
