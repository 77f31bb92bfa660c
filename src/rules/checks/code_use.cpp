// What the game's code reads and places, found by looking for names in it. A stat that a table gives and nothing reads
// is a promise to the player that isn't kept; one that is read and that nothing gives, or a component that is nowhere,
// is work that no player ever sees. Without the sources beside the assets nothing is known, and none is reported.
#include "engine/assets/asset_root.h"
#include "engine/lists.h"
#include "engine/text/strings.h"
#include "rules/checks/data_report.h"
#include "rules/stats/stat_type.h"

#include <fstream>
#include <iterator>
#include <set>

namespace {

using Names = std::set<std::string, std::less<>>;

std::filesystem::path Sources()
{
    return AssetRoot().parent_path() / "src";
}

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

// Calls with each text below the folder whose file has one of these endings.
void VisitTexts(const std::filesystem::path& folder, std::initializer_list<std::string_view> endings,
                const std::function<void(std::string_view text)>& visit)
{
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder))
        if (Contains(endings, entry.path().extension().string()))
            visit(ReadText(entry.path()));
}

// Calls with what follows each `mark` in the text, and with what stands before it.
void VisitMarks(std::string_view text, std::string_view mark,
                const std::function<void(std::string_view after, std::string_view before)>& visit)
{
    for (size_t at = 0; (at = text.find(mark, at)) != std::string_view::npos; at += mark.size())
        visit(text.substr(at + mark.size()), text.substr(0, at));
}

// ---- Stats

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
    Names names;
    VisitTexts(sources, {".cpp", ".h"}, [&names](std::string_view text) {
        VisitMarks(text,
                   "StatType::", [&names](std::string_view after, std::string_view) { names.emplace(WordAt(after)); });
    });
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

const std::set<int>& GetRead()
{
    static const std::set<int> read = FindRead(Sources());
    return read;
}

// ---- Components

// Known to templates, and yet in none. Another class does the work, or there is none for it so far.
constexpr std::string_view kSpare[] = {"AlphaWithHero", "EfLayout",        "EfSkill_Boss_B_11", "EffectBaseOnOffNotify",
                                       "Gate",          "GridLayoutAlign", "Kelmir_Parts",      "Kelmir_Tile",
                                       "Map_Phase",     "Map_Wave",        "Monster_Range",     "Popup_Simple",
                                       "RouteWay",      "SoundBtn",        "TileMap",           "Tower",
                                       "TowerManager",  "TrCustom",        "UiHeroSkill",       "Unit_10"};

} // namespace

std::vector<Problem> FindUnplaced()
{
    std::vector<Problem> unplaced;
    if (!std::filesystem::exists(Sources()))
        return unplaced;
    Names known, used(std::begin(kSpare), std::end(kSpare));
    const auto use = [&used](std::string_view after, std::string_view) { used.emplace(WordAt(after)); };
    VisitTexts(Sources(), {".cpp", ".h"}, [&](std::string_view text) {
        VisitMarks(text, ": public ", use); // by those that derive from it
        VisitMarks(text, "AddTo<", use);
        VisitMarks(text, "Add<", [&](std::string_view after, std::string_view before) {
            if (!before.ends_with("Types::"))
                used.emplace(WordAt(after));
            else
                for (const std::string_view name : Split(after.substr(0, after.find('>')), ','))
                    known.emplace(Trim(name));
        });
    });
    VisitTexts(AssetRoot() / "templates", {".xml"}, [&use](std::string_view text) { VisitMarks(text, "<", use); });
    for (const std::string& name : known)
        if (!used.contains(name))
            unplaced.push_back({"templates", 0, "neither a template nor code has a " + name});
    return unplaced;
}

void CheckStatUse(DataReport& report)
{
    // Battles give these themselves: curses, shields, what heroes and the guild add.
    constexpr int kOfBattles[] = {114,  133,  212,  218,  219,  220,  221,  529,  532,  1052,
                                  1054, 1064, 1065, 1066, 1067, 1070, 1601, 1602, 1603, 1609,
                                  1610, 1622, 1623, 1624, 1625, 1627, 1628, 1633, 1634, 3500};
    // In stock: members of families whose others are given, and ideas for abilities to come.
    constexpr int kInStock[] = {102,  108,  110,  111,  112,  113,  115,  135,  517,  655,
                                656,  657,  658,  659,  660,  1025, 1034, 1035, 1038, 1055,
                                1056, 1102, 1103, 1105, 1106, 1606, 1611, 3113, 3192, 3221};
    for (const int number : GetRead())
        report.Expect(number == 0 || report.givenStats.contains(number) || Contains(kOfBattles, number) ||
                          Contains(kInStock, number),
                      "charts", "no table gives stat {}, which the code reads", number);
}

bool IsStatRead(StatType type)
{
    constexpr StatType kElsewhere[] = {StatType::Guild_Point_Per, // of the service, when it gives points
                                       StatType::Unit_Batch_Add}; // of an offer that is never drawn
    const std::set<int>& read = GetRead();
    const auto number = static_cast<int>(type);
    return read.empty() || read.contains(number) || IsOfMissingHero(number) || Contains(kElsewhere, type);
}
