/*
 * Turns accounts, saves and battle results into short key=value texts and writes them under the
 * tag [LevelUp]. The summaries only build strings, and a caller passes them on as arguments of Log
 * or Warning, which end in Write. A null or empty input gets a text of its own, so the line still
 * shows that something was absent.
 */
#include "core/diagnostics/level_up_diagnostics.h"

#include "core/account/account.h"
#include "engine/device/application.h"
#include "engine/device/device.h"
#include "engine/device/log.h"
#include "engine/device/screen.h"
#include "engine/text/strings.h"
#include "rules/quests/acts.h"
#include "rules/save/game_result.h"
#include "rules/save/server_data.h"

#include <algorithm>

// The text goes in as an argument and not as the pattern, so braces in a nickname or an error
// can't be read as placeholders. The leading :: is needed because Log inside this class names its
// own method.
void LevelUpDiagnostics::Write(bool isWarning, std::string_view area, const std::string& text)
{
    ::Log::Write(isWarning ? ::Log::Kind::Warning : ::Log::Kind::Info, fmt::format("[LevelUp][{}] {}", area, text));
}

void LevelUpDiagnostics::LogRuntime(std::string_view area)
{
    const Vec2 screen = Screen::Pixels();
    Log(area,
        "runtime appId={0} version={1} platform={2} debug={3} device=\"{4}\" os=\"{5}\" screen={6}x{7}@{8:0.#} "
        "gfx={9}/\"{10}\"",
        Application::kIdentifier, Application::kVersion, Application::kPlatform, !Application::isStore,
        Clean(Device::Model()), Clean(Device::SystemText()), static_cast<int>(screen.x), static_cast<int>(screen.y),
        Device::DotsPerInch(), Device::GraphicsInterface(), Clean(Device::VideoDriver()));
}

std::string LevelUpDiagnostics::AccountSummary()
{
    if (!Orvane::Account)
        return "account=null";
    return Format("uid={0} type={1} nickname={2}", Clean(Orvane::Account->UserId),
                  EnumName(Account::SavedAccountType()), Clean(Orvane::Account->Nickname));
}

std::string LevelUpDiagnostics::Clean(std::string_view value)
{
    // Without this a missing value would leave "uid= type=", which is hard to tell from a cut
    // line.
    if (value.empty())
        return "(empty)";
    std::string line(value);
    // Each break character becomes one space, so "a\r\nb" keeps its length and gets two spaces.
    std::ranges::replace_if(
        line, [](char c) { return c == '\n' || c == '\r'; }, ' ');
    return line;
}

std::string LevelUpDiagnostics::PayloadSummary(std::string_view json)
{
    // Only the length is noted, never the content.
    return json.empty() ? "payload=empty" : Format("payloadLength={0}", Length16(json));
}

std::string LevelUpDiagnostics::ServerDataSummary(const ServerData* data)
{
    if (!data)
        return "serverData=null";
    const QuestData& quest = data->QuestData;
    const MapData& maps = data->MapData;
    int wins = 0;
    int highestClear = 0;
    for (const MapData::Map& map : maps.l_maps) {
        // Maps without a win count neither for the sum nor for the highest id. With wins of 2 on
        // map 3, 0 on map 7 and 1 on map 5, the line says wins=3 and highestClear=5.
        if (map.w < 1)
            continue;
        wins += map.w;
        highestClear = std::max(highestClear, map.id);
    }
    // Each Format call numbers its placeholders from 0 again, so a field can be added to one group
    // without touching the others. Option and equipped tell only whether the save has them.
    return Format("serverData version={0} joinVersion={1} updateCount={2} join={3} ", Clean(data->Version),
                  Clean(data->Version_Join), data->updateCount, Clean(data->join)) +
           Format("quest(p={0},w={1},l={2}) ", quest.p, quest.w, quest.l) +
           Format("missions(kill={0},boss={1},clear={2}) ", quest.GetMissionCount(Act::KillMonster),
                  quest.GetMissionCount(Act::KillBoss), quest.GetMissionCount(Act::WinStage)) +
           Format("maps(count={0},wins={1},highestClear={2},last={3}/{4}) ", maps.l_maps.size(), wins, highestClear,
                  maps.p_s, maps.p_s_level) +
           Format("gameStart(map={0},ticks={1}) option={2} equipped={3}", data->GameStartMapId, data->GameStartTicks,
                  data->UserOption.has_value(), data->UserEquipped.has_value());
}

std::string LevelUpDiagnostics::GameResultSummary(const GameResult* result)
{
    if (!result)
        return "result=null";
    const GameResult& r = *result;
    // Missions, rewards and etc are the sizes of their lists, not what is in them.
    return Format("mapID={0} level={1} clear={2} wave={3} room={4} ", r.mapID, r.level, r.clear, r.wave, r.room) +
           Format("time={0} record={1} ads={2} revive={3} hero={4}/{5} ", r.time, r.record, r.ads, r.revive,
                  static_cast<int>(r.heroType), r.heroLv) +
           Format("accountLv={0} missions={1} rewards={2} etc={3}", r.accountLv, r.listMission.size(), r.found.size(),
                  r.listEtc.size());
}
