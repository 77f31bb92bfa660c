/*
 * Runs a player's request against his save: opens it, lets the handler work on it through Player,
 * writes it and builds the reply. A refusal is an exception that leaves before the write, so
 * nothing of the action is stored. An Action also keeps its id and answer in the save, and a
 * request with the same id gets that answer instead of a second run. Goods that grow with time are
 * brought up to date before they are charged.
 */
#include "service/actions/action.h"

#include "engine/device/log.h"
#include "engine/lists.h"
#include "rules/charts/chart_table.h"
#include "rules/maps/map_locks.h"
#include "rules/shared/account_reply.h"
#include "rules/shop/shop_rules.h"
#include "service/actions/month.h"
#include "service/actions/weekly_rank.h"
#include "service/charts.h"
#include "service/saves.h"
#include "service/settings.h"

namespace {

constexpr size_t kLongestId = 64;

// The first answer to the last action, with the save as it is now. Without data when `id` isn't that of the last one.
Shared::GameActionResult FindAnswer(const Saves::Open& save, const std::string& id)
{
    Shared::GameActionResult answer;
    // An action without an id stores an empty one, so two empty ids must not count as a repeat.
    if (save && !id.empty() && id == save.lastAction.id) {
        Json::Read(save.lastAction.answer, answer);
        // The stored answer was written before it had a save or a count; both are filled in from
        // the save as it stands.
        answer.Data = Json::Write(*save);
        answer.UpdateCount = save->updateCount;
    }
    return answer;
}

std::string Reply(Shared::GameActionResult result)
{
    Shared::RemoteResponse<Shared::GameActionResult> reply;
    reply.Result = std::move(result);
    return Json::Write(reply);
}

// For a game that got no answer to an action, and asks what became of it without repeating it.
Shared::GameActionResult GetAnswer(Call& call, const std::string& actionId)
{
    return FindAnswer(Saves::Open(call), actionId);
}
const Route getAnswer{"/user/getanswer", &GetAnswer, "actionId"};

// Who asks for something that the tables lack may have older ones: CheckPrices then has his game load the new tables.
void Run(const Action::Handler& run, Player& player)
{
    try {
        run(player);
    } catch (const ChartError& missing) {
        // Comes before the refusal below: it throws ChartsChanged if the game has other tables,
        // and only a game with the right ones is told that its request is invalid.
        player.CheckPrices();
        Log::Warning("{} is refused: {}", player.call.request.path, missing.what());
        player.Require(false);
    } catch (const Refusal& refusal) {
        // Other refusals, such as too few goods, pass on unchanged, since newer tables wouldn't
        // explain them.
        if (refusal.code == Shared::OVErrors::InvalidRequest)
            player.CheckPrices();
        throw;
    }
}

} // namespace

Action::Action(std::string_view name, Handler run)
{
    Route("/user/" + std::string(name), Route::Key, [run = std::move(run)](Call& call) {
        const std::string id = call.Header(Shared::kActionId);
        Saves::Open save(call);
        // Looked up before the count is compared, so a repeat gets its answer whatever count it
        // brings.
        Shared::GameActionResult result = FindAnswer(save, id);
        if (!result.Data.empty()) // a repeat: the first answer was lost
            return Reply(std::move(result));
        // Compared as text: for a count of 7 only "7" will do, not "07". A game that works from
        // another state of the save is refused before anything changes.
        if (!save || call.Header("UpdateCount") != std::to_string(save->updateCount))
            throw Refusal{Shared::OVErrors::UpdateCountMismatch};
        Monthly::Check(call, *save);
        Player player(call, *save);
        player.Require(id.size() <= kLongestId);
        Run(run, player);
        // A result that the handler set itself wins over the granted rewards; with neither the
        // text stays empty.
        result.Result = !player.result.empty()    ? player.result
                        : !player.granted.empty() ? Json::Write(player.granted)
                                                  : std::string();
        result.Etc = player.etc;
        result.RestByMail = player.hasRestByMail;
        // Made from the count before the save is written: at 41 it is {"nonce":"41"}.
        const std::string proof = R"({"nonce":")" + std::to_string(save->updateCount) + "\"}";
        result.GuildContributionProof = player.hasContributed ? proof : "";
        result.GuildCollectionProof = player.hasCollected ? proof : "";
        // Must stand before the write, so that the answer is stored together with what the action
        // did, and before Data is set, or the save would contain a copy of itself.
        save.lastAction = {id, id.empty() ? std::string() : Json::Write(result)};
        result.Data = save.Write();
        result.UpdateCount = save->updateCount;
        return Reply(std::move(result));
    });
}

// Leaves the last action as it is: a game that repeats it afterwards still gets its answer, along
// with the goods as changed here.
Shared::UserData OVAction::Change(Call& call, const std::function<void(Player&)>& run)
{
    Saves::Open save(call);
    if (!save)
        throw Refusal{Shared::OVErrors::UserNotExist};
    Monthly::Check(call, *save);
    Player player(call, *save);
    run(player);
    save.Write();
    Shared::UserData user;
    // The field is an int, so 3,000,000,000 gold is shown as 2,147,483,647. The save keeps the
    // full number.
    user.Gold = static_cast<int>(std::min<int64_t>(save->CostData.GetReward(RewardType::Gold), INT32_MAX));
    user.CostDataJson = Json::Parse<JsonValue>(Json::Write(save->CostData)).value();
    user.RefreshTime = call.now;
    return user;
}

void Player::Require(bool isFulfilled, std::string detail) const
{
    if (!isFulfilled)
        throw Refusal{Shared::OVErrors::InvalidRequest, std::move(detail)};
}

namespace {

// Goods that come back with time.
struct Growth
{
    RewardType type;
    TimerType timer;
    int full, minutes;
};
constexpr Growth kGrowing[] = {
    {RewardType::Ticket, TimerType::Ticket, ShopRules::TICKET_FULL, ShopRules::TICKET_Min},
    {RewardType::Sotang, TimerType::Sotang, ShopRules::SOTANG_FULL, ShopRules::SOTANG_Min},
};

} // namespace

// Other goods are returned as stored. For those that grow, count and time are both worked out from
// the old state before either is replaced.
int64_t Player::StoreGrown(RewardType type)
{
    CostData& goods = save.CostData;
    const auto* growth = FindEntry(kGrowing, type, &Growth::type);
    if (!growth)
        return goods.GetReward(type);
    const int held = type == RewardType::Ticket ? goods.GetTicket(now) : goods.GetSotang(now);
    // At full or above, the interval starts now, so time spent with full goods doesn't count
    // towards the next one.
    const DateTime since = held >= growth->full ? now : goods.GetAdjustedTime(now, growth->timer, growth->minutes);
    goods.SetReward({.t = type, .c = held});
    // The 0 moves the timer's time without counting a use, unlike the 1 in UseTimer.
    goods.DoTimer(growth->timer, since, 0);
    return held;
}

bool Player::MayFight(int mapId) const
{
    const MapHelper::Data* map = MapHelper::FindData(mapId);
    // An unknown map is refused to developers too; only the lock is lifted for them.
    return map && (Settings::isDeveloper || MapLocks::IsOpen(*map, save.MapData));
}

void Player::CheckPrices(bool areShown) const
{
    if (!areShown || !ServiceCharts::AreShown(call.Header("Charts")))
        throw Refusal{Shared::OVErrors::ChartsChanged};
}

void Player::Charge(RewardType type, int64_t cost)
{
    // A negative cost would add goods. Zero passes, and the prices are still checked.
    Require(cost >= 0);
    CheckPrices();
    // What has grown must be stored first, as the cost is taken from the stored count. Holding 5,
    // a cost of 5 passes and 6 is refused.
    if (StoreGrown(type) < cost)
        throw Refusal{Shared::OVErrors::NotEnoughItem};
    save.CostData.UseCost(type, cost);
    save.QuestData.weeklyRank.Track(type, cost, now);
    FollowWeeklySpending(*this);
    if (type == RewardType::Ticket)
        Count(Act::SpendTicket, static_cast<int>(cost));
}

void Player::GiveBackGold(int64_t count)
{
    Grant({.t = RewardType::Gold, .c = count});
    save.QuestData.weeklyRank.returned += count;
}

void Player::UseTimer(TimerType type, int most)
{
    // With `most` at 1, a count of 0 passes and is then raised, so the next use in the period is
    // refused.
    Require(save.CostData.GetTimerCount(type, now) < most);
    save.CostData.DoTimer(type, now, 1);
}

void Player::Count(MissionType mission, int count)
{
    const std::pair<MissionType, int> counted[] = {{mission, count}};
    save.QuestData.AchieveMission(counted, now);
}

const UserEquipped& Player::Presets(const std::optional<UserEquipped>& sent) const
{
    // Static because a reference to it is returned. One to `sent` lasts only as long as the
    // caller's own object.
    static const UserEquipped none;
    Require(!sent || sent->presets.size() <= UserEquipped::kMostPresets);
    return sent ? *sent : save.UserEquipped ? *save.UserEquipped : none;
}
