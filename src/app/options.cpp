/*
 * Turns the command line into an Options value and works out which kind of run it means. Read
 * looks up each argument in the table kOptions, whose entry parses the value with the small
 * readers above it and stores it in a field. Rules that span several options come after the loop,
 * because they rest on GetRun, which weighs the fields against each other and needs them complete.
 * Whatever is refused is explained on standard error, and Read then gives nothing.
 */
#include "app/options.h"

#include "core/popups/popup_state.h"
#include "engine/http/http.h"
#include "engine/storage/user_folder.h"
#include "engine/templates/template.h"
#include "rules/save/user_option.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <fstream>
#include <functional>
#include <iostream>
#include <string_view>

namespace {

// The whole text has to be the number: "12" gives 12, while "12x" stops before the x and is
// refused. Empty text, a leading space or plus sign, and numbers too large for T fail as well.
template <class T>
bool ReadNumber(std::string_view text, T& number)
{
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    return error == std::errc() && end == text.data() + text.size();
}

// Ids, levels and kinds, where 0 stands for one that nobody has asked for.
bool ReadFromOne(std::string_view text, int& number)
{
    return ReadNumber(text, number) && number > 0;
}

// Prints the known names when it doesn't know this one. Of screens, those are known that have a template.
template <class E>
bool ReadName(std::string_view text, E& value, std::optional<std::string> templatePrefix = {})
{
    std::string names;
    for (const auto& [name, known] : kEnumNames<E>) {
        // Without a prefix each name counts. An empty prefix asks for a template of the very same
        // name, and "Page_" turns Shop into Page_Shop. A name without its template is treated as
        // unknown, even when typed exactly.
        if (templatePrefix && !Templates::Has(*templatePrefix + std::string(name)))
            continue;
        if (name == text) {
            value = known;
            return true;
        }
        names += " " + std::string(name);
    }
    std::cerr << "known are:" << names << "\n";
    return false;
}

struct Option
{
    std::string_view name;
    std::string_view value; // what it takes, empty for none
    std::string_view help;
    std::function<bool(Options&, std::string_view)> set; // false when the value is wrong
};

// Read and PrintHelp both go through this table, so a new entry is understood and listed at once.
// Many setters store the value before they judge it; a refused one still goes nowhere, since Read
// then returns no options. Flags return the true they have just assigned.
const Option kOptions[] = {
    {"--service", "ADDRESS", "plays on this running service, such as http://127.0.0.1:7001",
     [](Options& o, std::string_view v) { return Http::IsAddress(o.service = v); }},
    {"--map", "ID", "plays only battles on this map (11 is the first stage), without the lobby",
     [](Options& o, std::string_view v) { return ReadFromOne(v, o.map); }},
    {"--level", "N", "the level of a map that has several, from 1",
     [](Options& o, std::string_view v) { return ReadFromOne(v, o.level); }},
    {"--hero", "ID", "the hero to play (101 to 125)",
     [](Options& o, std::string_view v) { return ReadFromOne(v, o.hero); }},
    {"--fighter-level", "N", "the level of the hero and all units",
     [](Options& o, std::string_view v) { return ReadFromOne(v, o.fighterLevel); }},
    {"--skin", "ID", "what he wears (3031; see Chart_Skin)",
     [](Options& o, std::string_view v) { return ReadFromOne(v, o.skin); }},
    {"--event", "KIND", "what happens in the first room of a run (7, 8 and 9 are games)",
     [](Options& o, std::string_view v) { return ReadFromOne(v, o.event) && o.event < 10; }},
    {"--data", "FOLDER", "where the player's records are stored",
     [](Options& o, std::string_view v) { return CanStoreIn(o.dataFolder = v); }},
    {"--seed", "N", "the seed of all chance",
     [](Options& o, std::string_view v) { return ReadNumber(v, o.seed.emplace()); }},
    {"--headless", "", "without window and sound, as fast as the machine can",
     [](Options& o, std::string_view) { return o.headless = true; }},
    {"--thumb", "KIND", "who leads the hero without a window: clever (he himself), clumsy or none",
     [](Options& o, std::string_view v) { return ReadName(v, o.thumb); }},
    {"--seconds", "S", "ends after so many seconds of game time",
     [](Options& o, std::string_view v) {
         // The parser also accepts "inf" and "nan": the comparison with 0 turns away nan, and
         // isfinite the infinite.
         return ReadNumber(v, o.seconds.emplace()) && *o.seconds >= 0 && std::isfinite(*o.seconds);
     }},
    {"--screenshot", "FILE", "writes the last frame as PNG",
     [](Options& o, std::string_view v) { return CanWrite(o.screenshot = v); }},
    {"--popup", "NAME",
     "opens this popup in the lobby, or with --map over a battle; with --screenshot for its picture only",
     [](Options& o, std::string_view v) { return ReadName(v, o.popup, ""); }},
    {"--page", "NAME", "opens the lobby at this page, such as Shop; with --screenshot for its picture only",
     [](Options& o, std::string_view v) { return ReadName(v, o.page, "Page_"); }},
    {"--picking", "N", "opens the choice of heroes before a match of two, after N of nine choices, as --page does",
     [](Options& o, std::string_view v) {
         return ReadNumber(v, o.picking.emplace()) && *o.picking >= 0 && *o.picking <= 9;
     }},
    {"--match", "CODE", "meets the other game of this code and plays a match with it, by itself and in real time",
     [](Options& o, std::string_view v) { return !(o.match = v).empty(); }},
    {"--studio", "", "shows single fighters in large, for pictures and trailers",
     [](Options& o, std::string_view) { return o.studio = true; }},
    {"--developer", "", "with cheats; the game's own service allows them then",
     [](Options& o, std::string_view) { return o.developer = true; }},
    {"--verbose", "", "tells on standard error what it does",
     [](Options& o, std::string_view) { return o.verbose = true; }},
    {"--lan", "LANGUAGE", "the language of all texts, such as Korean",
     [](Options& o, std::string_view v) {
         // The name must match exactly, and one outside the translated languages sets nothing.
         for (const SystemLanguage language : UserOption::Translated_Language())
             if (SystemLanguageName(language) == v)
                 o.language = language;
         return o.language.has_value();
     }},
    {"--record", "FILE", "with --map, writes down what the player does",
     [](Options& o, std::string_view v) { return CanWrite(o.record = v); }},
    {"--replay", "FILE", "plays a recording again, as fast as the machine can",
     [](Options& o, std::string_view v) { return std::ifstream(o.replay = v).peek() != EOF; }},
    {"--check-assets", "", "looks for faults in the game's files",
     [](Options& o, std::string_view) { return o.checkAssets = true; }},
};

void PrintHelp()
{
    std::cout << "Usage: game [options]\n";
    for (const Option& option : kOptions) {
        std::string left = "  " + std::string(option.name) + " " + std::string(option.value);
        // Pads to a fixed column, so that the help texts line up: "  --map ID" has 10 characters
        // and gets 14 spaces. A longer left side would be cut at 24.
        left.resize(24, ' ');
        std::cout << left << option.help << "\n";
    }
}

} // namespace

// The order of the tests decides when several options are given. A match comes before battles, so
// --match with --map stays a match and the map only tells which kind.
Options::Run Options::GetRun() const
{
    if (studio)
        return Run::Studio;
    // `picking` is tested for being there, not for its number, so 0 choices count too. A popup
    // together with a map is no Look: it goes on to Battles and opens over the fight.
    if (picking || page != PageType::Max || (popup != PopUpState::None && map == 0))
        return Run::Look;
    if (!match.empty())
        return Run::Match;
    // --headless alone means battles as well; without a map they are played on the first stage.
    return headless || map > 0 || !replay.empty() ? Run::Battles : Run::Game;
}

std::optional<Options> Options::Read(int count, char** arguments, int& exitCode)
{
    Options options;
    // Stands for every return on a fault below; only the help and a complete reading set it to 0.
    exitCode = 2;
    for (int i = 1; i < count; ++i) {
        const std::string_view name = arguments[i];
        if (name == "--help") {
            PrintHelp();
            exitCode = 0;
            return std::nullopt;
        }
        const auto* option = std::ranges::find(kOptions, name, &Option::name);
        if (option == std::end(kOptions)) {
            std::cerr << "game: unknown option " << name << " (--help lists them)\n";
            return std::nullopt;
        }
        // Steps on to the value only for options that take one. For "--map 11" at 1 and 2, `i`
        // becomes 2 here and the loop goes on at 3.
        if (!option->value.empty() && ++i == count) {
            std::cerr << "game: " << name << " needs " << option->value << "\n";
            return std::nullopt;
        }
        const std::string_view value = option->value.empty() ? "" : arguments[i];
        if (!option->set(options, value)) {
            std::cerr << "game: " << name << " cannot be \"" << value << "\"\n";
            return std::nullopt;
        }
    }
    // A picture of a popup or page needs no window. GetRun gives the same afterwards, because
    // --headless by itself only turns Game into Battles, and neither case here is Game.
    options.headless |=
        (options.popup != PopUpState::None || options.GetRun() == Run::Look) && !options.screenshot.empty();
    // Only battles write a recording, and a replay reads one instead. So --record alone, which
    // would begin at the title, is refused, while with --map 11 it passes.
    if (!options.record.empty() && (options.GetRun() != Run::Battles || !options.replay.empty())) {
        std::cerr << "game: --record needs a battle that is played (--map ID)\n";
        return std::nullopt;
    }
    exitCode = 0;
    return options;
}
