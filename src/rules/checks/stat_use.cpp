// Which stats the game's code reads, found by looking for their names in it: a stat that a table gives and nothing
// reads is a promise to the player that isn't kept. Without the sources beside the assets nothing is known, and none is
// reported.
#include "engine/assets/asset_root.h"
#include "engine/lists.h"
#include "engine/text/strings.h"
#include "rules/checks/data_report.h"
#include "rules/stats/stat_type.h"

#include <fstream>
#include <iterator>
#include <set>

namespace {

constexpr std::string_view kPrefix = "StatType::";

std::string ReadText(const std::filesystem::path& file)
{
    std::ifstream stream(file, std::ios::binary);
    return std::string(std::istreambuf_iterator<char>(stream), {});
}

std::string_view WordAt(std::string_view text)
{
    const auto isPart = [](char c) { return std::isalnum(static_cast<unsigned char>(c)) || c == '_'; };
    return text.substr(0, std::ranges::find_if_not(text, isPart) - text.begin());
}

std::set<std::string, std::less<>> FindReadNames(const std::filesystem::path& sources)
{
    std::set<std::string, std::less<>> names;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(sources)) {
        if (entry.path().extension() != ".cpp" && entry.path().extension() != ".h")
            continue;
        const std::string text = ReadText(entry.path());
        for (size_t at = 0; (at = text.find(kPrefix, at)) != std::string::npos;)
            names.emplace(WordAt(std::string_view(text).substr(at += kPrefix.size())));
    }
    return names;
}

// The numbers of those that the enumeration lists and somebody names. Empty without the sources.
std::set<int> FindRead(const std::filesystem::path& sources)
{
    std::set<int> read;
    if (!std::filesystem::exists(sources))
        return read;
    const std::string header = ReadText(sources / "rules/stats/stat_type.h");
    const size_t begin = header.find('{', header.find("enum class StatType"));
    if (begin == std::string::npos)
        return read;
    const auto names = FindReadNames(sources);
    int number = -1;
    for (std::string_view entry : Split(std::string_view(header).substr(begin + 1), ',')) {
        entry = Trim(entry);
        const std::string_view name = WordAt(entry);
        if (name.empty())
            break;
        const size_t value = entry.find('=');
        number = value == std::string_view::npos ? number + 1 : ParseInt(Trim(entry.substr(value + 1))).value_or(0);
        if (names.contains(name))
            read.insert(number);
    }
    return read;
}

// Parameters of heroes whose template is still to be made: 4XYZk belongs to Hero_XYZ.
bool IsOfMissingHero(int number)
{
    const std::string hero = fmt::format("Hero_{}.xml", number / 10 % 1000);
    return number / 10000 == 4 && !std::filesystem::exists(AssetRoot() / "templates/heroes" / hero);
}

} // namespace

bool IsStatRead(StatType type)
{
    constexpr StatType kElsewhere[] = {StatType::Guild_Point_Per, // of the service, when it gives points
                                       StatType::Unit_Batch_Add}; // of an offer that is never drawn
    static const std::set<int> read = FindRead(AssetRoot().parent_path() / "src");
    const auto number = static_cast<int>(type);
    return read.empty() || read.contains(number) || IsOfMissingHero(number) || Contains(kElsewhere, type);
}
