/*
 * Answers quest and pass questions by scanning chart rows for a matching column, so results keep
 * table order unless sorted. Event ends take another path: a replaceable function supplies the
 * text, ReadEnd turns it into a time, and GetEnd falls back to the minimum date, which the
 * comparisons in the header then treat as over. That function pointer is the state shared here.
 */
#include "rules/quests/quest_helper.h"

#include "rules/charts/chart_manager.h"
#include "rules/heroes/hero_helper.h"
#include "rules/text/server_zone.h"

#include <algorithm>

namespace {

template <class Id>
std::vector<Id> Rows(Chart chart, std::string_view column, int value)
{
    std::vector<Id> ids;
    for (const ChartRow& row : ChartManager::GetChart(chart))
        if (row.Int(column) == value)
            ids.push_back(static_cast<Id>(row.id));
    return ids;
}

// Holds a callable default, so GetEnd needs no null check before SetEndTexts has run.
QuestHelper::EndTexts endTexts = [](QuestHelper::End) { return std::string(); };

// The dark pass has a fighter on top in one of its rows.
struct Extra
{
    int passID;
    RewardType kind;
    int fighter;
};
constexpr Extra kDarkExtras[] = {{301, RewardType::Unit, 645},
                                 {201, RewardType::Hero, static_cast<int>(HeroHelper::NEW_HERO)}};

} // namespace

std::vector<QuestType> QuestHelper::GetMissionQuest(MissionType mission)
{
    return Rows<QuestType>(Chart::Chart_Quest, "Mission", static_cast<int>(mission));
}

std::vector<int> QuestHelper::GetPassIds(PassKind passKind)
{
    return Rows<int>(Chart::Chart_Pass, "Type", static_cast<int>(passKind));
}

std::vector<QuestType> QuestHelper::GetChartQuests(QuestSort sort)
{
    return Rows<QuestType>(Chart::Chart_Quest, "Kind", static_cast<int>(sort));
}

std::vector<Reward> QuestHelper::GetReward(PassSort sort, int passID)
{
    // Each sort reads its own column of the same row; an empty cell adds no reward.
    const char* column = sort == PassSort::Battle ? "BP_Reward" : sort == PassSort::Dark ? "DP_Reward" : "Reward";
    const ChartRow* row = ChartManager::GetChart(Chart::Chart_Pass).Find(passID);
    std::vector<Reward> rewards;
    if (row && row->HasValue(column))
        rewards.push_back(Reward::GetReward(row->Text(column)));
    // Extras follow the chart's own reward: Dark with pass 301 lists that reward first, then one
    // unit 645.
    if (sort == PassSort::Dark)
        for (const auto& [id, kind, fighter] : kDarkExtras)
            if (id == passID)
                rewards.push_back(Reward::GetReward(kind, 1, fighter, 0, 0, 0));
    return rewards;
}

std::vector<PassKind> QuestHelper::GetAllHeroPassKinds()
{
    std::vector<PassKind> kinds;
    for (const ChartRow& row : ChartManager::GetChart(Chart::Chart_Pass))
        if (const auto kind = static_cast<PassKind>(row.Int("Type")); IsHeroPassKind(kind))
            kinds.push_back(kind);
    // unique drops only neighbouring duplicates, so the kinds must be sorted first; a pass has
    // many rows of one kind.
    std::ranges::sort(kinds);
    kinds.erase(std::ranges::unique(kinds).begin(), kinds.end());
    // Used when the chart has no hero rows: the three ranges, ends included, give 2 + 8 + 4 = 14
    // kinds, already ascending.
    if (kinds.empty())
        for (const auto& [first, last] : {std::pair{106, 107}, {113, 120}, {122, 125}})
            for (int kind = first; kind <= last; ++kind)
                kinds.push_back(static_cast<PassKind>(kind));
    return kinds;
}

// ---- Events

void QuestHelper::SetEndTexts(EndTexts texts)
{
    endTexts = texts;
}

DateTime QuestHelper::GetEnd(End end)
{
    return ReadEnd(endTexts(end)).value_or(DateTime());
}

// A text with a zone is that instant, on the service's clock; one without is written for that clock.
std::optional<DateTime> QuestHelper::ReadEnd(std::string_view text)
{
    // The search for a zone starts at index 10, behind the date, because the hyphens within
    // yyyy-MM-dd would otherwise count as an offset sign.
    constexpr size_t kDate = std::string_view("yyyy-MM-dd").size();
    const std::optional<DateTime> date = DateTime::Parse(text);
    if (!date)
        return std::nullopt;
    const bool hasZone = text.find_first_of("Zz+-", kDate) != text.npos;
    return hasZone ? ServerZone::FromUtc(*date) : DateTime(date->Ticks());
}

DateTime QuestHelper::GetEventTime(MonthlyEventType type)
{
    const bool runs =
        type == MonthlyEventType::Bingo || type == MonthlyEventType::Board || type == MonthlyEventType::Both;
    // Roulette gets the minimum date, so its event counts as over.
    return runs ? GetEnd(End::Event) : DateTime();
}
