/*
 * Maps many spellings of a language to one name through a table that is turned into a hash map at
 * the first lookup. The device default and the translator's target language both go through that
 * lookup, so they accept the same spellings. Prompt names are chosen from the normalized name,
 * which is why normalizing has to come first.
 */
#include "rules/shared/game_language.h"

#include "engine/lists.h"
#include "engine/text/strings.h"

#include <algorithm>
#include <unordered_map>

namespace Shared {

namespace {

struct Spellings
{
    std::string_view language;
    std::string_view accepted; // separated by blanks; the name itself in lower case always counts
};

constexpr Spellings kSpellings[] = {
    {"Korean", "ko kr ko-kr"},
    {"English", "en en-us"},
    {"Portuguese", "pt pt-br"},
    {"ChineseTraditional",
     "zh-hant zh-tw zh-hk zh-mo zh-hant-tw zh-hant-hk zh-hant-mo chinese-traditional traditional-chinese"},
    {"ChineseSimplified", "zh zh-cn zh-hans"},
    {"Filipino", "fil fil-ph tl tl-ph tagalog"},
    {"Japanese", "ja ja-jp"},
    {"Spanish", "es es-es"},
    {"Vietnamese", "vi vi-vn"},
    {"French", "fr fr-fr"},
    {"German", "de de-de"},
    {"Italian", "it it-it"},
    {"Russian", "ru ru-ru"},
    {"Polish", "pl pl-pl"},
    {"Hindi", "hi hi-in"},
};

} // namespace

std::optional<std::string> GameLanguage::TryNormalize(std::string_view language)
{
    // Built once, at the first call, and only read afterwards. The values are views of string
    // literals, so they stay valid for the whole run.
    static const auto names = [] {
        std::unordered_map<std::string, std::string_view> all;
        for (const Spellings& row : kSpellings) {
            all.emplace(ToLower(row.language), row.language);
            for (const std::string_view spelling : Split(row.accepted, ' '))
                all.emplace(spelling, row.language);
        }
        return all;
    }();
    // The keys are in lower case with hyphens, so the input is brought to that form first: " PT_BR
    // " becomes "pt-br" and finds Portuguese.
    const auto* found = FindValue(names, ReplaceAll(ToLower(Trim(language)), "_", "-"));
    return found ? std::optional<std::string>(*found) : std::nullopt;
}

std::string GameLanguage::NormalizeOrOriginal(std::string_view language)
{
    // An unknown name loses only the white space around it and keeps its case.
    return TryNormalize(language).value_or(std::string(Trim(language)));
}

std::string GameLanguage::ResolveDeviceDefault(std::string_view systemLanguage,
                                               std::span<const std::string> cultureNames)
{
    const std::string language = NormalizeOrOriginal(systemLanguage);
    // Normalizing has already turned "en-US" into English, so one comparison covers its spellings.
    // A device that reports Korean stays Korean even with "fil-PH" among its cultures.
    const bool unsure = language == English || language.empty() || EqualsIgnoreCase(language, "Unknown");
    const auto isFilipino = [](const std::string& name) { return TryNormalize(name) == std::string(Filipino); };
    return unsure && std::ranges::any_of(cultureNames, isFilipino) ? std::string(Filipino) : language;
}

bool ChatTranslationRules::IsValidText(std::string_view text)
{
    // Trimmed before measuring, so text of blanks alone has length 0 and is refused.
    const size_t length = Length16(Trim(text));
    return length >= 1 && length <= MaxTextLength;
}

std::optional<std::string> ChatTranslationRules::TryNormalizeTargetLanguage(std::string_view language)
{
    return GameLanguage::TryNormalize(language);
}

std::string ChatTranslationRules::GetPromptLanguageName(std::string_view normalizedLanguage)
{
    if (normalizedLanguage == GameLanguage::Portuguese)
        return "Brazilian Portuguese";
    if (normalizedLanguage == GameLanguage::ChineseTraditional)
        return "Traditional Chinese";
    if (normalizedLanguage == GameLanguage::Filipino)
        return "Filipino (Tagalog)";
    return std::string(normalizedLanguage);
}

} // namespace Shared
