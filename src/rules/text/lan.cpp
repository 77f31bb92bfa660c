/*
 * Looks texts up by key in a language table that is read at the first look-up and kept until
 * Reload. Get asks the language source each time, takes the column named after that language and
 * falls back to English. Texts are returned as copies, so they outlast a Reload.
 */
#include "rules/text/lan.h"

#include "engine/lists.h"
#include "rules/charts/csv_reader.h"

namespace {

Lan::LanguageSource languageSource;
std::optional<LanguageTable> table;

const ChartRow* FindRow(std::string_view key)
{
    if (!table)
        table = CSVReader::ReadLanguage({"Chart_Language"});
    return FindValue(*table, std::string(key));
}

} // namespace

std::string_view SystemLanguageName(SystemLanguage language)
{
#define SYSTEM_LANGUAGE(name) #name,
    constexpr std::string_view kNames[] = {SYSTEM_LANGUAGES(SYSTEM_LANGUAGE)};
#undef SYSTEM_LANGUAGE
    const auto index = static_cast<size_t>(language);
    // A negative number becomes a huge index and ends as "Unknown" too.
    return index < std::size(kNames) ? kNames[index] : "Unknown";
}

std::optional<SystemLanguage> FindSystemLanguage(std::string_view name)
{
    // The loop ends at the last name of SYSTEM_LANGUAGES; a language added behind it needs a new
    // bound here.
    for (auto language = SystemLanguage{}; language <= SystemLanguage::AustralianEnglish;
         language = static_cast<SystemLanguage>(static_cast<int>(language) + 1))
        if (language != SystemLanguage::Unknown && SystemLanguageName(language) == name)
            return language;
    return std::nullopt;
}

std::string Lan::Get(std::string_view key)
{
    return Get(key, languageSource ? languageSource() : SystemLanguage::English);
}

std::string Lan::Get(std::string_view key, SystemLanguage language)
{
    const ChartRow* row = FindRow(key);
    if (!row)
        return std::string(key);
    for (const std::string_view column : {SystemLanguageName(language), std::string_view("English")})
        if (row->HasKey(column) && row->HasValue(column))
            return std::string(row->Text(column));
    // Reached when the key exists but has no text in either column.
    return "";
}

bool Lan::Has(std::string_view key)
{
    return FindRow(key) != nullptr;
}

void Lan::SetLanguageSource(LanguageSource source)
{
    languageSource = source;
}

void Lan::Reload()
{
    table.reset();
}
