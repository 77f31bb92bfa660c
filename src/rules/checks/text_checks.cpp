// Texts in every language, the remote configuration and the settings that a battle or lobby starts from.
#include "engine/assets/asset_root.h"
#include "engine/lists.h"
#include "engine/sound/sound.h"
#include "engine/text/strings.h"
#include "rules/checks/data_report.h"
#include "rules/text/date_time.h"
#include "rules/text/system_language.h"

#include <algorithm>
#include <set>

namespace {

// Each of these needs a column in the language table, whether or not its texts are written yet.
constexpr SystemLanguage kLanguages[] = {
    SystemLanguage::Korean,  SystemLanguage::English,    SystemLanguage::Japanese,   SystemLanguage::ChineseTraditional,
    SystemLanguage::French,  SystemLanguage::German,     SystemLanguage::Spanish,    SystemLanguage::ChineseSimplified,
    SystemLanguage::Italian, SystemLanguage::Portuguese, SystemLanguage::Vietnamese, SystemLanguage::Russian,
};

// The others show English where nobody has written their text yet.
constexpr SystemLanguage kWrittenLanguages[] = {SystemLanguage::Korean, SystemLanguage::English,
                                                SystemLanguage::Japanese};

// Checks the header first, then line by line the number of cells, the key and each text. It works
// on the raw lines so that a problem can name the line it stands on.
void CheckLanguages(DataReport& report)
{
    const std::string file = ChartFile("Chart_Language");
    const std::string text = ReadAsset(file);
    const auto lines = CSVReader::SplitLines(text);
    const auto columns = CSVReader::SplitFields(lines[0]);
    // Gives the number of columns when the language has none, which the loop below takes as
    // missing.
    const auto column = [&columns](SystemLanguage language) {
        return static_cast<size_t>(std::ranges::find(columns, SystemLanguageName(language)) - columns.begin());
    };
    for (const SystemLanguage language : kLanguages)
        if (column(language) == columns.size()) {
            report.Expect(false, file, "no column {}", SystemLanguageName(language));
            // Goes no further, since the comparison with English below needs a valid column.
            return;
        }
    const size_t english = column(SystemLanguage::English);
    std::set<std::string_view> keys;
    for (size_t i = 1; i < lines.size(); ++i) {
        const auto cells = CSVReader::SplitFields(lines[i]);
        const auto add = [&](const std::string& what) {
            // Lines count from 1 in the report, while i counts from 0 at the header.
            report.problems.push_back({file, static_cast<int>(i) + 1, fmt::format("{}: {}", cells[0], what)});
        };
        // Only an empty line at the very end is let through, as left by a final line break.
        if (lines[i].empty() && i + 1 == lines.size())
            break;
        // With another number of cells, a text could be taken for the wrong language or looked up
        // past the last column, so the rest of the line is skipped.
        if (cells.size() != columns.size()) {
            add(fmt::format("{} cells for {} columns", cells.size(), columns.size()));
            continue;
        }
        if (cells[0].empty() || !keys.insert(cells[0]).second)
            add("the key is empty or repeated");
        for (size_t c = 1; c < cells.size(); ++c) {
            const bool written = Contains(kWrittenLanguages, columns[c], SystemLanguageName);
            // A written language needs real text. In the others an empty cell is fine, but one
            // with nothing but blanks is reported, because it isn't empty and so doesn't count as
            // unwritten.
            if (Trim(cells[c]).empty() && (written || !cells[c].empty()))
                add(fmt::format("{} is empty", columns[c]));
            // Fewer placeholders than in English are accepted. Only their number is compared.
            if (ArgumentCount(cells[c]) > ArgumentCount(cells[english]))
                add(fmt::format("{} has a placeholder that English lacks", columns[c]));
        }
    }
}

void CheckRemoteConfig(DataReport& report)
{
    constexpr std::string_view kFlags[] = {"ReviveNew", "EventRoom", "EventRoom2", "Guild",       "MapCrocodile",
                                           "MapSoul",   "MultiMode", "RandSkin",   "RobotisShop", "ChatTranslation"};
    constexpr std::string_view kEnds[] = {"EvEventEndV4", "EvEventEnd2", "EvPassEnd",  "EvApologyEnd",
                                          "EvShop2End",   "EvBoardEnd",  "EvBingoEnd", "EvShopEnd"};
    const std::string file = "texts/RemoteConfig.json";
    const JsonValue config = report.ReadJson(file);
    for (const std::string_view flag : kFlags)
        report.Expect(config[flag].IsBool(), file, "{} is not true or false", flag);
    // Dates are compared as text, which works only with the year in front: "2036-01-01" passes
    // because it is longer than "2036", "2035-12-31" fails at the fourth character. The word
    // "month" is the one exception.
    for (const std::string_view end : kEnds)
        report.Expect(config[end].Text() == "month" || config[end].Text() >= "2036", file, "{} lies before 2036", end);
}

// Reads each JSON file directly in the settings folder, then looks closer at three of them.
void CheckSettings(DataReport& report)
{
    for (const auto& entry : std::filesystem::directory_iterator(AssetRoot() / "settings"))
        if (entry.path().extension() == ".json")
            report.ReadJson("settings/" + entry.path().filename().string());

    const std::string sounds = "settings/SoundData.json";
    std::set<std::string> names;
    // Kept in a variable so that the parsed data outlives the loop over its list.
    const JsonValue soundData = report.ReadJson(sounds);
    // The name goes into the set first, so a repeated one is reported without a look at its file.
    for (const JsonValue& sound : soundData["listData"].List())
        report.Expect(names.insert(sound["name"].ToText()).second && Sound::Exists(sound["path"].Text()), sounds,
                      "\"{}\" stands twice or has no file", sound["name"].ToText());

    const std::string file = "settings/Data.json";
    const JsonValue data = report.ReadJson(file);
    // The default is true, so a missing switch is reported just like one that is on.
    report.Expect(!data["noBuff"].ToBool(true) && !data["recording"].ToBool(true), file,
                  "noBuff and recording are for tests");
    // An id that is missing or no number is looked up as -1 and appears so in the report.
    const auto expectRow = [&](Chart chart, const JsonValue& id) {
        report.Expect(ChartManager::IsIDExist(chart, id.ToInt(-1)), file, "no row {} in {}", id.ToInt(-1),
                      ChartName(chart));
    };
    expectRow(Chart::Chart_Unit, data["heroType"]);
    expectRow(Chart::Chart_MapManager, data["mapId"]);
    for (const JsonValue& item : data["weapons"].List())
        expectRow(Chart::Chart_Item, item);
    for (const JsonValue& unit : data["l_units"].List())
        expectRow(Chart::Chart_Unit, unit["unitType"]);

    report.Expect(report.ReadJson("settings/Settings.json")["arenaLeaderboardId"].Text().size() == 20,
                  "settings/Settings.json", "arenaLeaderboardId has 20 characters");
}

} // namespace

void CheckTexts(DataReport& report)
{
    CheckLanguages(report);
    CheckRemoteConfig(report);
    CheckSettings(report);
}
