// What players are given. Boxes are opened here, so the player sees what was in them and nobody else draws.
#include "engine/lists.h"
#include "rules/charts/chart_manager.h"
#include "rules/guild/guild_rules.h"
#include "rules/heroes/hero_helper.h"
#include "rules/items/item_helper.h"
#include "rules/kelmir/kelmir_helper.h"
#include "rules/pick.h"
#include "rules/shop/reward_choices.h"
#include "rules/shop/shop_rules.h"
#include "rules/units/unit_helper.h"
#include "service/actions/action.h"
#include "service/guilds/guilds.h"
#include "service/mail/posts.h"

namespace {

// Bounds the loops of a single reward, both for boxes and, in Give, for items and parts, which are
// made one by one. A reward of 1500 boxes runs 1000 draws.
constexpr int64_t kMostBoxes = 1000; // opened at once

Reward Named(RewardType type, int id, int grade = 0, int64_t count = 1)
{
    return {.t = type, .id = id, .e = grade, .c = count};
}

// The id of the reward is the number of the chosen kind. An empty list gives no reward instead of
// reaching PickOne, and CanGive relies on this to tell a box that can hold nothing.
template <class T>
std::optional<Reward> OneOf(RewardType type, const std::vector<T>& kinds, int grade = 0)
{
    return kinds.empty() ? std::nullopt : std::optional(Named(type, static_cast<int>(PickOne(kinds)), grade));
}

// ItemSort::None stands for every slot. The grade in the tables is only a lower bound for a kind:
// DrawBoxItem hands it out at the higher grade that it asked for.
std::vector<ItemType> ItemsUpTo(ItemGrade grade, ItemSort sort = ItemSort::None)
{
    return ItemHelper::GetAllItems([&](ItemType type) {
        const ItemHelper::Data& item = ItemHelper::GetData(type);
        return item.Available && item.Grade <= grade && (sort == ItemSort::None || item.Sort == sort);
    });
}

// The grade does two things: it selects the candidates and becomes the grade of the item.
std::optional<Reward> DrawItem(ItemGrade grade)
{
    return OneOf(RewardType::Item, ItemHelper::GetCandidates(ItemAcquisition::Box, grade), static_cast<int>(grade));
}

// The grade is drawn first and without regard to the slot, which only narrows the kinds.
std::optional<Reward> DrawBoxItem(ItemSort sort)
{
    const ItemGrade grade = ItemHelper::GetItemBoxGrade();
    return OneOf(RewardType::Item, ItemsUpTo(grade, sort), static_cast<int>(grade));
}

// One grade is drawn for all the sorts, then their kinds go into one pool. The sort is not drawn
// by itself, and one without kinds of this grade just adds none.
std::optional<Reward> DrawPart(std::initializer_list<KelmirSort> sorts, int box)
{
    const KelmirGrade grade = PickByWeight(KelmirHelper::GetKelmirRandBoxPer(box));
    std::vector<KelmirType> parts;
    for (const KelmirSort sort : sorts)
        std::ranges::copy(KelmirHelper::GetAllKelmirForDraw(sort, static_cast<int>(grade)), std::back_inserter(parts));
    return OneOf(RewardType::Kelmir, parts, static_cast<int>(grade));
}

Reward WorthOfSkin()
{
    return ShopRules::GetWorth(ShopID::RandSkin);
}

// With no skin missing, the box pays the worth of one, so it is never empty. Grant hands over each
// skin before the next draw: if one is missing, two boxes bring that skin and then the worth of
// another.
std::optional<Reward> DrawSkin(const HeroData& heroes, bool isAny)
{
    const std::vector<int> missing = heroes.GetMissingSkins(isAny);
    return missing.empty() ? WorthOfSkin() : Named(RewardType::Skin, PickOne(missing));
}

// What one box holds; nothing for a reward that is no box.
using Draw = std::optional<Reward> (*)(const ServerData& save, const Reward& box);
// Grant opens a box with the function from here and CanGive tests it with the same one, so a new
// kind of box needs its case here for both. The lambdas must capture nothing, or they could not
// become plain function pointers.
Draw DrawOf(RewardType type)
{
    using enum RewardType;
    switch (type) {
    case RandScroll:
        return [](const ServerData&, const Reward&) { return OneOf(ItemScroll, ItemHelper::GetAllItemSorts()); };
    case RandItem:
        // The meaning of box.id changes with the type: a grade for items, heroes and units, the
        // choice of weights for parts, and a slot for ItemBox_Part.
        return [](const ServerData&, const Reward& box) { return DrawItem(static_cast<ItemGrade>(box.id)); };
    case RandHero:
        return [](const ServerData&, const Reward& box) {
            return OneOf(Hero, HeroHelper::GetGradeHeroes(static_cast<HeroGrade>(box.id)));
        };
    case RandUnit:
        return [](const ServerData&, const Reward& box) {
            return OneOf(Unit, UnitHelper::GetGradeUnits(static_cast<UnitGrade>(box.id)));
        };
    case RandKelmir:
        return [](const ServerData&, const Reward& box) { return DrawPart({KelmirSort::Kelmir}, box.id); };
    case RandCreature:
        return [](const ServerData&, const Reward& box) { return DrawPart({KelmirSort::Creature}, box.id); };
    case RandPipe:
        return [](const ServerData&, const Reward& box) { return DrawPart({KelmirSort::Pipe}, box.id); };
    case RandKelmirCreaturePipe:
        return [](const ServerData&, const Reward& box) {
            return DrawPart({KelmirSort::Kelmir, KelmirSort::Creature, KelmirSort::Pipe}, box.id);
        };
    case ItemBox_Part:
        return [](const ServerData&, const Reward& box) { return DrawBoxItem(static_cast<ItemSort>(box.id)); };
    case ItemBox_All:
        return [](const ServerData&, const Reward&) { return DrawBoxItem(ItemSort::None); };
    case RandSkin:
        return [](const ServerData& save, const Reward&) { return DrawSkin(save.HeroData, false); };
    case RandSkinAll:
        return [](const ServerData& save, const Reward&) { return DrawSkin(save.HeroData, true); };
    default:
        return nullptr;
    }
}

} // namespace

// Opens what can be opened and leaves the storing to Give. Drawn and chosen rewards go straight to
// Give and are not opened any further; only the contents of guild boxes come back through Grant.
void Player::Grant(const Reward& reward)
{
    const int64_t boxes = std::min(reward.c, kMostBoxes);
    if (const Draw draw = DrawOf(reward.t)) {
        for (int64_t i = 0; i < boxes; ++i)
            if (std::optional<Reward> drawn = draw(save, reward))
                Give(std::move(*drawn));
    } else if (reward.t >= RewardType::GuildBox_1 && reward.t <= RewardType::GuildBox_4) {
        // The range test above needs the values from GuildBox_1 to GuildBox_4 to stay free of
        // other types.
        for (int64_t i = 0; i < boxes; ++i)
            Grant(ShopRules::GetContentsReward(GuildRules::GetGiftRow(reward.t)));
    } else if (const std::vector<Reward> choices = RewardChoices::Of(reward); !choices.empty()) {
        for (int64_t i = 0; i < boxes; ++i) // the player wasn't asked, so chance chooses
            Give(PickOne(choices));
    } else
        Give(reward);
}

bool Player::CanGive(const Reward& reward)
{
    using enum RewardType;
    if (reward.IsGone())
        return false;
    // There is no player here, so the box is tried on an empty save and the result is dropped.
    // Only whether something came out counts.
    if (const Draw draw = DrawOf(reward.t))
        return draw(ServerData(), reward).has_value();
    // Each choice goes through this same check, and a single good one is enough.
    if (RewardChoices::IsChoice(reward.t))
        return std::ranges::any_of(RewardChoices::Of(reward), &Player::CanGive);
    switch (reward.t) {
    case Item: {
        const auto grade = static_cast<ItemGrade>(reward.e);
        // Divine is itself a grade and allowed. KelmirGrade::Max in the next case is only a bound,
        // hence the strict comparison there.
        return grade >= ItemHelper::GetMinimumItemGrade(static_cast<ItemType>(reward.id)) && grade <= ItemGrade::Divine;
    }
    case Kelmir: {
        const auto grade = static_cast<KelmirGrade>(reward.e);
        return grade >= KelmirHelper::GetMinimumGrade(static_cast<KelmirType>(reward.id)) && grade < KelmirGrade::Max;
    }
    case ItemScroll:
        return Contains(ItemHelper::GetAllItemSorts(), static_cast<ItemSort>(reward.id));
    case RandPuzzle: // prices and products, which nobody can hold
    case Money:
    case AD:
    case Box_Item:
    case Box_Tower:
    case InApp:
        return false;
    default:
        return ChartManager::IsIDExist(Chart::Chart_Reward, reward.t);
    }
}

void Player::Grant(const std::vector<Reward>& rewards)
{
    for (const Reward& reward : rewards)
        Grant(reward);
}

void Player::GrantChosen(const std::vector<Reward>& rewards, std::vector<Reward> chosen)
{
    const auto isSame = [](const Reward& good) {
        return [&good](const Reward& other) { return other.t == good.t && other.id == good.id; };
    };
    // `chosen` also names the rewards that leave no choice. They must not pass for chosen ones.
    for (const Reward& reward : rewards)
        if (const auto named = std::ranges::find_if(chosen, isSame(reward));
            named != chosen.end() && named->c == reward.c && RewardChoices::Of(reward).empty())
            chosen.erase(named);
    // Picks are matched by type and id, and their count says how many boxes to spend on them.
    // Picks left over at the end are ignored.
    for (const Reward& reward : rewards) {
        const std::vector<Reward> choices = RewardChoices::Of(reward);
        if (choices.empty()) {
            Grant(reward);
            continue;
        }
        int64_t left = std::min(reward.c, kMostBoxes);
        for (Reward& pick : chosen) {
            const auto* choice = FindIf(choices, isSame(pick));
            // A pick that is not among the choices takes nothing, nor does a negative count. For 3
            // boxes and picks of 2 and 5, the first takes 2 and the second 1.
            const int64_t taken = choice ? std::clamp<int64_t>(pick.c, 0, left) : 0;
            // What is given is the entry from the tables, not the pick, so its amount does not
            // come from the request.
            for (int64_t i = 0; i < taken; ++i)
                Give(*choice);
            // Counted down, so that the same pick can't pay for a later reward as well; in the
            // example, 4 of the second remain for that.
            pick.c -= taken;
            left -= taken;
        }
        Require(left == 0, "Choice");
    }
}

// Stores one reward as it is, without opening it. Cases that break are shown by the last line;
// those that return must skip it, as their goods have been shown already or there are none.
void Player::Give(Reward reward)
{
    if (reward.c <= 0 || reward.IsGone())
        return;
    if (GuildRules::IsForGuild(reward.t))
        return Guilds::Give(*this, reward);
    // For the calls and counters that take a plain number. Exp and the default case use the whole
    // reward.c.
    const auto count = static_cast<int>(std::min<int64_t>(reward.c, 1'000'000));
    switch (reward.t) {
    case RewardType::Exp:
        save.HeroData.AddExp(reward.c);
        break;
    case RewardType::ItemScroll:
        // MigrateSortLv can get here with an item that has no slot.
        if (static_cast<ItemSort>(reward.id) == ItemSort::None) // for an item that the tables lack
            return;
        save.ItemData.AddItemScroll(static_cast<ItemSort>(reward.id), count);
        break;
    case RewardType::Item:
        // Here e2 is the level, and anything below 1 becomes level 1.
        for (int i = 0; i < std::min<int>(count, kMostBoxes); ++i) // each is an item of its own
            Show(save.ItemData.AddItem(static_cast<ItemType>(reward.id), static_cast<ItemGrade>(reward.e),
                                       std::max(reward.e2, 1)));
        return;
    case RewardType::Unit:
        save.UnitData.AddUnit(static_cast<UnitType>(reward.id), count);
        break;
    case RewardType::Hero:
        save.HeroData.AddHero(static_cast<UnitType>(reward.id), count);
        break;
    case RewardType::Skin:
        // The return keeps the skin itself out of the list, as the inner call shows the payment.
        if (save.HeroData.IsSkin(reward.id)) // a second one is paid out
            return Give(WorthOfSkin());
        save.HeroData.AddSkin(reward.id);
        break;
    case RewardType::Kelmir:
        for (int i = 0; i < std::min<int>(count, kMostBoxes); ++i) {
            const KelmirData::Kelmir& part = save.KelmirData.AddKelmir(
                static_cast<KelmirType>(reward.id), static_cast<KelmirGrade>(reward.e), save.HeroData.GetAccountLv());
            // Added directly, because Show would join parts of the same type and id, and each has
            // values of its own in e2 and e3.
            granted.push_back(
                {.t = reward.t, .id = reward.id, .e = reward.e, .e2 = part.a_l - 1, .e3 = part.r, .c = 1});
        }
        return;
    case RewardType::BingoTicket:
        save.QuestData.bingo_26_10.ticket += count;
        break;
    case RewardType::BingoFlower:
        save.QuestData.bingo_26_10.seed += count;
        break;
    case RewardType::BoardDice:
        save.QuestData.board_26_10.d += count;
        break;
    case RewardType::BoardStar:
        save.QuestData.board_26_10.s += count;
        break;
    case RewardType::PassPoint: // the pass has counted them with its mission
        break;
    default:
        StoreGrown(reward.t); // first, as nothing comes back with time while he holds more than the limit
        const int64_t held = save.CostData.AddReward(reward);
        // If 100 are given and 70 fit, 30 go by mail and the player is shown 70.
        if (held < reward.c) {
            Posts::KeepRest(call, {.t = reward.t, .c = reward.c - held});
            hasRestByMail = true;
        }
        reward.c = held;
    }
    Show(reward);
}

void Player::Show(const Reward& reward)
{
    // Sums up by type and id, so 3 scrolls and then 2 for the same slot become one entry of 5. If
    // nothing was held, no new entry appears.
    auto* same = FindIf(granted, [&](const Reward& other) { return other.t == reward.t && other.id == reward.id; });
    if (same)
        same->c += reward.c;
    else if (reward.c > 0)
        granted.push_back(reward);
}

void Player::Show(const ItemData::Item& item)
{
    // Each item keeps its own entry, even beside one of the same type, since the whole item
    // travels in data with its id and abilities.
    granted.push_back({.t = RewardType::Item,
                       .id = static_cast<int>(item.t),
                       .e = static_cast<int>(item.g),
                       .e2 = item.l,
                       .c = 1,
                       .data = Json::Write(item)});
}
