// Kelmir parts: drawing, enhancing and giving them away.
#include "rules/kelmir/kelmir_helper.h"
#include "rules/pick.h"
#include "service/actions/action.h"

#include <unordered_set>

namespace {

using Part = KelmirData::Kelmir;

// The grade is rolled first and a sort is picked by weight; together they narrow the list from
// which one type is taken. The grade then goes into the reward as `e`, so that the part is granted
// in the grade its type was chosen for.
Reward DrawPart()
{
    const KelmirGrade grade = KelmirHelper::GetRandomGrade();
    const std::vector<KelmirType> types =
        KelmirHelper::GetAllKelmirForDraw(PickByWeight(KelmirHelper::dictKelmirSortPer), static_cast<int>(grade));
    return {.t = RewardType::Kelmir, .id = static_cast<int>(PickOne(types)), .e = static_cast<int>(grade), .c = 1};
}

void DrawKelmir(Player& player, int count, bool isAd)
{
    // An ad brings a single part, so five with `isAd` set is refused, as is any count other than 1
    // or 5.
    player.Require(count == 1 || (count == 5 && !isAd));
    if (isAd) {
        player.UseTimer(TimerType::KelmirGatch);
        player.Count(Act::WatchAd);
    } else
        player.Charge(RewardType::Dia, KelmirHelper::GetDrawCost(player.save.KelmirData.seq, count));
    for (int i = 0; i < count; ++i)
        player.Grant(DrawPart());
    // Passes the number of parts, so a draw of five reports 5 and not 1.
    player.Count(Act::DrawPart, count);
}
const Action drawKelmir{"drawkelmir", &DrawKelmir, "cnt", "isAd"};

// All or nothing: the loop just checks and adds up, and the save changes after the last Require.
void SellKelmir(Player& player, const std::vector<int64_t>& ids, const std::optional<::UserEquipped>& userEquipped)
{
    player.CheckPrices();
    const ::UserEquipped& presets = player.Presets(userEquipped);
    KelmirData& owned = player.save.KelmirData;
    const std::unordered_set<int64_t> chosen(ids.begin(), ids.end());
    size_t sold = 0;
    int64_t gold = 0;
    for (const Part& part : owned.l_h3) {
        if (!chosen.contains(part.id))
            continue;
        // One part that is worn in a preset or locked refuses the whole sale; it is not merely
        // skipped.
        player.Require(!presets.IsKelmirEquippedAnyPreset(part.id) && !owned.IsLocked(part.id));
        gold += KelmirHelper::GetSellPrice(part.g);
        ++sold;
    }
    // Catches ids that he doesn't own and ids sent twice: {7, 7} matches one part, and 1 is not 2.
    // An empty list fails at `sold > 0`.
    player.Require(sold > 0 && sold == ids.size());
    player.Require(sold < owned.l_h3.size()); // one must stay: a player without any gets a new first one
    // Must come after the loop, which walks the same list.
    owned.RemoveKelmir(ids);
    player.Grant({.t = RewardType::Gold, .c = gold});
}
const Action sellKelmir{"sellkelmir", &SellKelmir, "ids", "userEquipped"};

void LockKelmir(Player& player, int64_t id, bool isLocked)
{
    player.Require(player.save.KelmirData.GetKelmir(id));
    player.save.SetLocks({}, {id}, isLocked);
}
const Action lockKelmir{"lockkelmir", &LockKelmir, "id", "isLocked"};

void LvUpKelmir(Player& player, int64_t id)
{
    Part* part = player.save.KelmirData.GetKelmir(id);
    // The null check has to stay first, since the rest reads the part.
    player.Require(part && KelmirHelper::GetCappedLevel(*part) < KelmirHelper::GetEnhanceCountByGrade(part->g));
    // The cost is taken from the level before LvUp; after it, he would pay the price of the next
    // step.
    player.Charge(RewardType::Gold, KelmirHelper::GetEnhanceCostByGrade(KelmirHelper::GetSort(part->t),
                                                                        KelmirHelper::GetCappedLevel(*part)));
    part->LvUp();
    if (player.save.PendingKelmirReroll && player.save.PendingKelmirRerollId == id)
        player.save.PendingKelmirReroll->LvUp(); // so that the player sees what he would get
    player.Count(Act::LevelPart);
}
const Action lvUpKelmir{"lvupkelmir", &LvUpKelmir, "id"};

// Raises the level of the part's main stat.
void LvAccountUpKelmir(Player& player, int64_t id, int up)
{
    Part* part = player.save.KelmirData.GetKelmir(id);
    // Compares `up` with what is left rather than adding it to `a_l`, so a huge number from the
    // client can't overflow. At account level 30 with `a_l` at 12, at most 18 can be added.
    player.Require(part && up > 0 && up <= player.save.HeroData.GetAccountLv() - part->a_l);
    player.Require(part->GetMainStatValue() > 0); // else the stones would be lost
    player.Charge(RewardType::Kelmir_LvUp, up);
    part->a_l += up;
}
const Action lvAccountUpKelmir{"lvaccountupkelmir", &LvAccountUpKelmir, "id", "up"};

} // namespace
