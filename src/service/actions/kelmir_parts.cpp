// Kelmir parts: drawing, enhancing and giving them away.
#include "rules/kelmir/kelmir_helper.h"
#include "rules/pick.h"
#include "service/actions/action.h"

#include <set>

namespace {

using Part = KelmirData::Kelmir;

struct Draw
{
    int cnt = 0;
    bool isAd = false;
    RECORD(cnt, isAd);
};

Reward DrawPart()
{
    const KelmirGrade grade = KelmirHelper::GetRandomGrade();
    const std::vector<KelmirType> types =
        KelmirHelper::GetAllKelmirForDraw(PickByWeight(KelmirHelper::dictKelmirSortPer), static_cast<int>(grade));
    return {.t = RewardType::Kelmir, .id = static_cast<int>(PickOne(types)), .e = static_cast<int>(grade), .c = 1};
}

void DrawKelmir(Player& player, const Draw& body)
{
    player.Require(body.cnt == 1 || (body.cnt == 5 && !body.isAd));
    if (body.isAd) {
        player.UseTimer(TimerType::KelmirGatch);
        player.Count(Act::WatchAd);
    } else
        player.Charge(RewardType::Dia, KelmirHelper::GetDrawCost(player.save.KelmirData.seq, body.cnt));
    for (int i = 0; i < body.cnt; ++i)
        player.Grant(DrawPart());
    player.Count(Act::DrawPart, body.cnt);
}
const Action drawKelmir{"drawkelmir", &DrawKelmir};

struct Parts
{
    std::vector<int64_t> ids;
    std::optional<::UserEquipped> userEquipped;
    RECORD(ids, userEquipped);
};

void SellKelmir(Player& player, const Parts& body)
{
    player.CheckPrices();
    const ::UserEquipped& presets = player.Presets(body.userEquipped);
    KelmirData& owned = player.save.KelmirData;
    int64_t gold = 0;
    player.Require(!body.ids.empty() && std::set(body.ids.begin(), body.ids.end()).size() == body.ids.size());
    player.Require(body.ids.size() < owned.l_h3.size()); // who has none is given a first one again
    for (const int64_t id : body.ids) {
        const Part* part = owned.GetKelmir(id);
        player.Require(part && !presets.IsKelmirEquippedAnyPreset(id));
        gold += KelmirHelper::GetSellPrice(part->g);
    }
    owned.RemoveKelmir(body.ids);
    player.Grant({.t = RewardType::Gold, .c = gold});
}
const Action sellKelmir{"sellkelmir", &SellKelmir};

struct Level
{
    int64_t id = 0;
    int up = 0; // only for the level of the main stat
    RECORD(id, up);
};

void LvUpKelmir(Player& player, const Level& body)
{
    Part* part = player.save.KelmirData.GetKelmir(body.id);
    player.Require(part && KelmirHelper::GetCappedLevel(*part) < KelmirHelper::GetEnhanceCountByGrade(part->g));
    player.Charge(RewardType::Gold, KelmirHelper::GetEnhanceCostByGrade(KelmirHelper::GetSort(part->t),
                                                                        KelmirHelper::GetCappedLevel(*part)));
    part->LvUp();
    player.Count(Act::LevelPart);
}
const Action lvUpKelmir{"lvupkelmir", &LvUpKelmir};

void LvAccountUpKelmir(Player& player, const Level& body)
{
    Part* part = player.save.KelmirData.GetKelmir(body.id);
    player.Require(part && body.up > 0 && body.up <= player.save.HeroData.GetAccountLv() - part->a_l);
    player.Require(part->GetMainStatValue() > 0); // else the stones would be lost
    player.Charge(RewardType::Kelmir_LvUp, body.up);
    part->a_l += body.up;
}
const Action lvAccountUpKelmir{"lvaccountupkelmir", &LvAccountUpKelmir};

} // namespace
