// Which rows of the quest and pass charts belong together, and until when the events of the month run.
//
// The ends stand in the remote configuration, from which SetEndTexts takes them; before that every event is over. They
// are compared with the service's clock, which the caller passes in: at its end an event still runs.
#pragma once

#include "rules/quests/quest_types.h"
#include "rules/shop/reward.h"
#include "rules/text/date_time.h"
#include "rules/units/unit_types.h"

#include <optional>
#include <string_view>
#include <vector>

class QuestHelper
{
public:
    static std::vector<QuestType> GetMissionQuest(MissionType mission); // in table order
    static std::vector<QuestType> GetChartQuests(QuestSort sort);
    static std::vector<int> GetPassIds(PassKind passKind);
    static std::vector<Reward> GetReward(PassSort sort, int passID); // none for a row that isn't there

    // A hero's pass has the number of his unit type, whatever the names say.
    static constexpr bool IsHeroPassKind(PassKind kind) { return int(kind) >= 100 && int(kind) < 200; }
    static constexpr PassKind GetHeroPassKind(UnitType hero) { return static_cast<PassKind>(hero); }
    static constexpr UnitType GetHeroTypeFromPassKind(PassKind kind) { return static_cast<UnitType>(kind); }
    static std::vector<PassKind> GetAllHeroPassKinds(); // of the pass chart, lowest first

    // ---- Events

    enum class End
    {
        Event, // bingo, dice board and their shops
        Shop2,
        Pass,
        Apology
    };
    using EndTexts = std::string (*)(End); // as configured; "" for none
    static void SetEndTexts(EndTexts texts);
    static DateTime GetEnd(End end);                               // the minimum date when it is missing or no date
    static std::optional<DateTime> ReadEnd(std::string_view text); // on the service's clock; none for what is no date

    static constexpr MonthlyEventType eType = MonthlyEventType::Both; // the month's
    static DateTime GetEventTime(MonthlyEventType type);
    static DateTime GetEventShopEndDate(MonthlyEventType type) { return GetEventTime(type); }
    static TimeSpan GetEventLeftTime(MonthlyEventType type, DateTime now) { return GetEventTime(type) - now; }

    static bool IsEventEnd(MonthlyEventType type, DateTime now) { return GetEventTime(type) < now; }
    static bool IsEventEnd(DateTime now) { return IsEventEnd(eType, now); }
    static bool IsEventShopEnd(MonthlyEventType type, DateTime now) { return GetEventShopEndDate(type) < now; }
    static bool IsEventShopEnd(DateTime now) { return IsEventShopEnd(eType, now); }
    static bool IsPassEnd(DateTime now) { return GetEnd(End::Pass) < now; }
    static bool IsApologyEnd(DateTime now) { return GetEnd(End::Apology) < now; }
    static bool IsNewHeroEventOpen(DateTime now) { return !IsEventEnd(now); }
};
