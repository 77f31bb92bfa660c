// New extra abilities for items and Kelmir parts: at once for one cube, or, for the other cube, shown first, and the
// player keeps the old ones if he likes them better.
#include "service/actions/action.h"

namespace {

struct OfItems
{
    static constexpr RewardType kAtOnce = RewardType::ItemCubeRandom, kShown = RewardType::ItemCubeSelect;
    static constexpr auto kOfferedFor = &ServerData::PendingItemRerollId;
    static constexpr auto kOffer = &ServerData::PendingItemReroll;
    static auto* Find(ServerData& save, int64_t id) { return save.ItemData.GetItem(id); }
    static bool HasAbilities(const ItemData::Item& item) { return !item.e.empty(); }
    static void Take(ItemData::Item& item, const ItemData::Item& offer) { item.Reroll(offer); }
};

struct OfParts
{
    static constexpr RewardType kAtOnce = RewardType::KelmirCubeRandom, kShown = RewardType::KelmirCubeSelect;
    static constexpr auto kOfferedFor = &ServerData::PendingKelmirRerollId;
    static constexpr auto kOffer = &ServerData::PendingKelmirReroll;
    static auto* Find(ServerData& save, int64_t id) { return save.KelmirData.GetKelmir(id); }
    static bool HasAbilities(const KelmirData::Kelmir& part) { return !part.l_e.empty(); }
    static void Take(KelmirData::Kelmir& part, const KelmirData::Kelmir& offer)
    {
        part.Reroll(offer);
        part.CheckExtraAbility(); // the part may have been enhanced since the offer
    }
};

template <class Kind>
auto& FindRerollable(Player& player, int64_t id)
{
    auto* thing = Kind::Find(player.save, id);
    player.Require(thing && Kind::HasAbilities(*thing)); // else the cube would be lost
    return *thing;
}

template <class Kind>
void Reroll(Player& player, int64_t id)
{
    auto& thing = FindRerollable<Kind>(player, id);
    player.Charge(Kind::kAtOnce, 1);
    thing.Reroll();
}
const Action rerollItem{"rerollitem", &Reroll<OfItems>, "id"};
const Action rerollPart{"rerollkelmir", &Reroll<OfParts>, "id"};

template <class Kind>
void Issue(Player& player, int64_t id)
{
    auto offer = FindRerollable<Kind>(player, id);
    player.Charge(Kind::kShown, 1);
    offer.Reroll();
    player.result = Json::Write(offer);
    player.save.*Kind::kOfferedFor = id;
    player.save.*Kind::kOffer = std::move(offer);
}
const Action issueItem{"issuererollitemad", &Issue<OfItems>, "id"};
const Action issuePart{"issuererollkelmirad", &Issue<OfParts>, "id"};

template <class Kind>
void Apply(Player& player, int64_t id)
{
    auto& offer = player.save.*Kind::kOffer;
    if (!offer || player.save.*Kind::kOfferedFor != id)
        return; // taken already: a repeat
    auto* thing = Kind::Find(player.save, id);
    player.Require(thing);
    Kind::Take(*thing, *offer);
    offer.reset();
    player.save.*Kind::kOfferedFor = 0;
}
const Action applyItem{"applyrerollitemad", &Apply<OfItems>, "id"};
const Action applyPart{"applyrerollkelmirad", &Apply<OfParts>, "id"};

} // namespace
