/*
 * Works out costs, gift rows, levels and flags for guilds from enum positions, a table of country
 * codes and the level chart. The functions keep no state between calls. A language leads to a
 * country code, the code to upper-case letters and the letters to the name of a flag, where empty
 * letters stand for an unknown code.
 */
#include "rules/guild/guild_rules.h"

#include "engine/text/strings.h"
#include "rules/charts/chart_manager.h"
#include "rules/save/user_option.h"

namespace {

constexpr int kCountryCodes[] = { // by language
    14,  81,  97,  68,  77,  97, 146, 151, 22,  15, 55,  118, 22, 194, 192, 25,  7,   135, 196,
    106, 139, 137, 140, 21,  29, 37,  17,  191, 78, 33,  30,  85, 98,  99,  97,  95,  175, 176,
    132, 66,  146, 172, 138, 55, 122, 159, 185, 63, 172, 108, 42, 195, 134, 190, 158, 125};

} // namespace

int GuildRules::GetExpandMemberCost(int currentMax)
{
    // The division comes first and drops the remainder, so the cost rises in whole steps of
    // kGuildPlaces.
    return currentMax / kGuildPlaces * GUILD_CREATE_COST;
}

int GuildRules::GetGiftRow(RewardType gift)
{
    constexpr int kGifts = 3001;
    return kGifts + static_cast<int>(gift) - static_cast<int>(RewardType::GuildBox_1);
}

bool GuildRules::IsForGuild(RewardType type)
{
    using enum RewardType;
    // The range follows the order of RewardType: a value added between its two ends counts as the
    // guild's.
    return type == GuildExp || type == GuildQuestPoint || type == GuildPoint ||
           (type >= GuildCollection && type <= GuildAzitBox_3);
}

void GuildRules::KeepShare(std::vector<Reward>& prize, std::string_view content)
{
    if (content == kMembersShare || content == kGuildsShare)
        std::erase_if(prize, [&](const Reward& good) { return IsForGuild(good.t) == (content == kMembersShare); });
}

GuildRules::Progress GuildRules::GetProgress(int64_t totalContribution)
{
    Progress progress{1, totalContribution};
    const ChartTable& levels = ChartManager::GetChart(Chart::Chart_Lv);
    const auto needed = [&] { // the last level's row needs nothing more, and ends the way up
        const ChartRow* row = levels.Find(progress.level);
        return row ? row->Int("Guild_Exp") : 0;
    };
    // With 100 and 250 needed for the first two levels, a total of 400 leaves 300 at level 2 and
    // 50 at level 3. Meeting the need exactly is enough to rise.
    for (int need = needed(); need > 0 && progress.exp >= need; need = needed()) {
        progress.exp -= need;
        ++progress.level;
    }
    return progress;
}

int GuildRules::GetCountryCodeFromLanguage(SystemLanguage language)
{
    const auto index = static_cast<size_t>(language);
    // A negative language turns into a huge index and gets the code of English too.
    return kCountryCodes[index < std::size(kCountryCodes) ? index : static_cast<size_t>(SystemLanguage::English)];
}

std::string GuildRules::GetCountryLetters(int countryCode)
{
    // Codes repeat, and the first match wins: 97 stands at positions 2 and 5 and leads to language
    // 2.
    const auto country = std::ranges::find(kCountryCodes, countryCode);
    if (country == std::end(kCountryCodes))
        return "";
    const auto language = static_cast<SystemLanguage>(country - std::begin(kCountryCodes));
    std::string letters(UserOption::GetCountryResource(language));
    for (char& letter : letters)
        letter = static_cast<char>(letter - 'a' + 'A');
    return letters;
}

std::string GuildRules::GetFlagISO(std::string_view countryLetters)
{
    return countryLetters.empty() ? "DefaultFlag" : ToLower(countryLetters);
}
