/*
 * Brings the player's settings into range and answers questions about languages from constant
 * tables. Check changes the record itself, while the static functions read only the tables: kNames
 * is searched by language, and kFlags is indexed by the language's number.
 */
#include "rules/save/user_option.h"

#include "engine/lists.h"

#include <algorithm>
#include <array>
#include <iterator>

namespace {

using enum SystemLanguage;

constexpr std::array kTranslated = {Korean, English, Japanese, ChineseTraditional, ChineseSimplified, French,
                                    German, Spanish, Italian,  Portuguese,         Vietnamese,        Russian};

struct NamedLanguage
{
    SystemLanguage language;
    std::string_view name;
};
// Hindi and Polish have a name here but no entry in kTranslated, so a name doesn't mean that Check
// accepts the language.
constexpr NamedLanguage kNames[] = {
    {Korean, "한국어"},
    {Hindi, "हिन्दी"},
    {Spanish, "Español"},
    {German, "Deutsch"},
    {French, "Français"},
    {English, "English"},
    {Russian, "Русский"},
    {Portuguese, "Português"},
    {Japanese, "日本語"},
    {Polish, "Polski"},
    {ChineseTraditional, "繁體中文"},
    {ChineseSimplified, "简体中文"},
    {Italian, "Italiano"},
    {Vietnamese, "Tiếng Việt"},
};

constexpr std::string_view kNoFlag = "DefaultFlag";
// Entry i belongs to the language with number i, so entries can't be reordered or left out. Number
// 43 has no flag, and AllCountryLanguages skips it.
constexpr std::string_view kFlags[] = {
    "za", "sa", "es", "by", "bg", "es",    "cn", "cz", "dk", "nl", "us", "ee", "fo", "fi", "fr", "de", "gr", "il", "hu",
    "is", "id", "it", "jp", "kr", "lv",    "lt", "no", "pl", "br", "ro", "ru", "rs", "sk", "si", "es", "se", "th", "tr",
    "ua", "vn", "cn", "tw", "in", kNoFlag, "gb", "ke", "pk", "bd", "tw", "ie", "my", "ph", "ir", "pt", "ca", "au"};

} // namespace

void UserOption::Check()
{
    if (!Contains(kTranslated, lan))
        lan = English;
    // A stored speed of 7 becomes x3, and a volume of -0.5 becomes 0.
    speed = std::clamp(speed, BattleSpeed::x1, BattleSpeed::x3);
    bgm = std::clamp(bgm, 0.0f, 1.0f);
    sfx = std::clamp(sfx, 0.0f, 1.0f);
    map.clear();
}

std::span<const SystemLanguage> UserOption::Translated_Language()
{
    return kTranslated;
}

std::vector<SystemLanguage> UserOption::AllCountryLanguages()
{
    std::vector<SystemLanguage> countries;
    for (size_t number = 0; number < std::size(kFlags); ++number)
        if (kFlags[number] != kNoFlag)
            countries.push_back(static_cast<SystemLanguage>(number));
    return countries;
}

std::string_view UserOption::LanguageName(SystemLanguage language)
{
    const auto* named = FindEntry(kNames, language, &NamedLanguage::language);
    return named ? named->name : std::string_view();
}

std::string_view UserOption::GetCountryResource(SystemLanguage language)
{
    // A negative number would turn into a huge index and get kNoFlag, like one past the end.
    const auto index = static_cast<size_t>(language);
    return index < std::size(kFlags) ? kFlags[index] : kNoFlag;
}
