/*
 * Hands out the gifts of three events: robots slain, apples gathered and friends invited. Each
 * handler passes its gift table, its first claim counter and the progress reached to Claim, which
 * checks and pays a single gift. A gift's place in its table also selects its counter, so
 * reordering a table would mix up claims already saved. When the month ends, EndRobots pays the
 * robots' gifts that are still owed and clears their counters and kills.
 */
#include "rules/quests/event_gifts.h"

#include "service/actions/month.h"
#include "service/remote_config.h"

#include <span>

namespace {

void Claim(Player& player, std::span<const EventGift> gifts, EtcType first, int64_t reached, int id,
           const std::vector<Reward>& chosen)
{
    // The id comes from the client and is used as an index below. The signed size keeps the
    // comparison with it correct.
    player.Require(id >= 0 && id < std::ssize(gifts));
    const EventGift& gift = gifts[static_cast<size_t>(id)];
    const EtcType claimed = EventGifts::ClaimCounter(first, id);
    // A counter of zero means that the gift hasn't been claimed. The next step sets it to one, so
    // each gift is paid once until the counter is cleared.
    player.Require(reached >= gift.need && player.save.CostData.GetEtc(claimed) == 0);
    player.save.CostData.DoEtc(claimed, 1);
    player.GrantChosen({gift.reward}, chosen);
}

void GetRobotGift(Player& player, int id, const std::vector<Reward>& chosen)
{
    Claim(player, EventGifts::robots, EtcType::EventShop2_Reward_1,
          player.save.QuestData.GetMissionCount(Act::KillBossWithRobots), id, chosen);
}
const Action getRobotGift{"getevent2reward", &GetRobotGift, "id", "rewards"};

// The robots' gifts begin anew with the month, as their shop does.
std::vector<Reward> EndRobots(ServerData& save)
{
    std::vector<Reward> owed;
    // Read before the mission is erased below, or nothing would be owed.
    const int slain = save.QuestData.GetMissionCount(Act::KillBossWithRobots);
    for (int id = 0; const EventGift& gift : EventGifts::robots) {
        // The id must advance with each gift, whether owed or not, to select the same counter as
        // Claim does for that place.
        const EtcType claimed = EventGifts::ClaimCounter(EtcType::EventShop2_Reward_1, id++);
        if (slain >= gift.need && save.CostData.GetEtc(claimed) == 0)
            owed.push_back(gift.reward);
        // Cleared for every gift, but only after the test above has read it.
        save.CostData.SetEtc(claimed, 0);
    }
    // Without this, last month's kills would earn the gifts again at once, as their counters are
    // now zero.
    std::erase_if(save.QuestData.l_m, [](const auto& mission) { return mission.m == Act::KillBossWithRobots; });
    return owed;
}
const Monthly month{"Str_MonthEnd_Robots", &EndRobots};

void GetApologyGift(Player& player, int id, const std::vector<Reward>& chosen)
{
    // Unlike the other two handlers, this one also refuses claims once its event has ended.
    player.Require(!ServiceConfig::HasEnded("EvApologyEnd", player.now));
    Claim(player, EventGifts::apology, EtcType::EventApology_Reward_1,
          player.save.CostData.GetReward(RewardType::Apple), id, chosen);
}
const Action getApologyGift{"geteventapologyreward", &GetApologyGift, "id", "rewards"};

void GetInvitationGift(Player& player, int id, const std::vector<Reward>& chosen)
{
    Claim(player, EventGifts::invitations, EtcType::Friend_Reward_1,
          player.save.CostData.GetReward(RewardType::InviteFriend), id, chosen);
}
const Action getInvitationGift{"getinvitereward", &GetInvitationGift, "id", "rewards"};

} // namespace
