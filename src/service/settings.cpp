#include "service/settings.h"

#include "engine/device/log.h"
#include "engine/json/json.h"
#include "engine/storage/user_folder.h"
#include "rules/shop/mail_rewards.h"
#include "rules/text/version_number.h"
#include "service/actions/action.h"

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

// Leaves out mails with a reward that can't be given: it would be lost when claimed, or the mail would stay for ever.
void RefuseEmptyMails(std::vector<Shared::Mail>& mails, const std::string& text)
{
    std::erase_if(mails, [&text](const Shared::Mail& mail) {
        const std::vector<Reward> rewards = ReadMailRewards(mail);
        if (!rewards.empty() && std::ranges::all_of(rewards, &Player::CanGive))
            return false;
        const size_t at = text.find('"' + mail.Id + '"', text.find("\"mails\""));
        Log::Warning("service.json, line {}: the mail \"{}\" reaches nobody, as not all of it can be given",
                     1 + std::ranges::count(text.substr(0, at), '\n'), mail.Id);
        return true;
    });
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
        if (!VersionNumber::Parse(*version)) {
            Log::Warning("\"{}\" in service.json is no version such as 1.7.0, so it doesn't count", *version);
            *version = Application::kVersion;
        }
    RefuseEmptyMails(settings.mails, lastText);
    return last = std::move(settings);
}

bool Settings::IsTooOld(std::string_view clientVersion) const
{
    return VersionNumber::Parse(clientVersion) < VersionNumber::Parse(minVersion);
}
