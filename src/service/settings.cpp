#include "service/settings.h"

#include "engine/device/log.h"
#include "engine/json/json.h"
#include "engine/storage/user_folder.h"
#include "rules/text/version_number.h"

#include <fstream>
#include <iterator>

namespace {

// None while it cannot be read: a file that is just being written is empty, and the process may have no file left.
std::optional<std::string> ReadText()
{
    const std::filesystem::path path = UserFolder() / "service.json";
    std::ifstream file(path);
    std::string text(std::istreambuf_iterator<char>(file), {});
    if (!text.empty())
        return text;
    std::error_code fault;
    if (std::filesystem::exists(path, fault) || fault)
        return std::nullopt;
    return "{}";
}

} // namespace

const Settings& Settings::Load()
{
    static Settings last;
    static std::string lastText;
    std::optional<std::string> text = ReadText();
    if (!text || *text == lastText)
        return last;
    lastText = std::move(*text);
    Settings settings;
    std::string fault;
    if (Json::Read(lastText, settings, &fault) != JsonRead::Done) {
        Log::Warning("service.json cannot be read, so the last settings hold: {}", fault);
        return last;
    }
    for (std::string* version : {&settings.version, &settings.minVersion})
        if (!version->empty() && !VersionNumber::Parse(*version)) {
            Log::Warning("\"{}\" in service.json is no version such as 1.7.0, so it doesn't count", *version);
            version->clear();
        }
    if (settings.version.empty())
        settings.version = Application::kVersion;
    return last = std::move(settings);
}

bool Settings::IsTooOld(std::string_view clientVersion) const
{
    const auto least = VersionNumber::Parse(minVersion);
    return least && VersionNumber::Parse(clientVersion).value_or(VersionNumber()) < *least;
}
