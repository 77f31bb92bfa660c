/*
 * Handles the event actions that need more than a one-line Operation. RollDice unpacks the
 * action's own JSON into the general fields of ApiCallBack, AchieveMission checks the missions
 * before it sends them, and the pass functions work on the local quest data without a call.
 */
#include "session/api/event_actions.h"

#include "engine/lists.h"
#include "rules/quests/acts.h"
#include "rules/save/server_data.h"

#include <algorithm>

Task<ApiCallBack> API::RollDice(int cnt)
{
    const JsonObject body{{"cnt", cnt}};
    ApiCallBack done = co_await TryRunOrvaneGameAction("rolldice", body);
    // A result of {"path": [4, 5, 6], "dice": [2, 3]} gives a list of 4, 5 and 6 and an etc of 3.
    // Without a readable result both stay as they came.
    if (const std::optional<JsonValue> roll = Json::Parse<JsonValue>(done.result)) {
        for (const JsonValue& square : (*roll)["path"].List())
            done.list.push_back(square.ToInt());
        const JsonList& dice = (*roll)["dice"].List();
        done.etc = dice.empty() ? 0 : dice.back().ToInt();
    }
    co_return done;
}

Task<ApiCallBack> API::AchieveMission(std::map<MissionType, int> quests)
{
    constexpr MissionType kSeenByClient[] = {Act::LockItem, Act::EquipItem, Act::LogIn, Act::ShareInvitation,
                                             Act::LinkAccount};
    // One mission of another type, or with a count other than 1, stops the whole map. Emptiness is
    // tested apart, because all_of is true for an empty range.
    const bool isAllowed = !quests.empty() && std::ranges::all_of(quests, [&](const auto& quest) {
        return quest.second == 1 && Contains(kSeenByClient, quest.first);
    });
    if (!isAllowed)
        co_return ApiCallBack();
    JsonList missions;
    for (const auto& [type, count] : quests)
        missions.push_back(JsonObject{{"type", type}, {"count", count}});
    const JsonObject body{{"missions", missions}};
    co_return co_await TryRunOrvaneGameAction("achieveclientmission", body);
}

bool API::IsPassRewardAllGet(PassKind kind)
{
    const Quests::Pass* pass = QuestData::info().GetPass(kind);
    // A pass that isn't found counts as not finished; otherwise all three sorts must be fully
    // collected.
    return pass && std::ranges::all_of(std::array{PassSort::Normal, PassSort::Battle, PassSort::Dark},
                                       [&](PassSort sort) { return pass->IsAllRewardGet(kind, sort); });
}

void API::CheckPassClear(PassKind kind)
{
    const bool isOfEvent = kind == PassKind::Medusa || kind == PassKind::Penguin || kind == PassKind::Desert;
    // The check also proves that the pass exists, so the pointer can be used below without another
    // test.
    if (isOfEvent && IsPassRewardAllGet(kind))
        QuestData::info().GetPass(kind)->ClearPass();
}
