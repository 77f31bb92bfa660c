// economy: plays many days of a new player and prints how he gets on, to find stages that are too hard or too easy.
//
// Service, prices, chances and battles are the real ones. Only his decisions are made up: he tries new stages while he
// wins, repeats the last won one after a defeat, and puts all that he gets into his fighters.
#include "client.h"
#include "engine/random/random.h"
#include "engine/storage/user_folder.h"
#include "fight.h"
#include "rules/abilities/ability_grid.h"
#include "rules/abilities/ability_helper.h"
#include "rules/heroes/hero_helper.h"
#include "rules/items/item_helper.h"
#include "rules/kelmir/kelmir_helper.h"
#include "rules/maps/map_helper.h"
#include "rules/pick.h"
#include "rules/shop/shop_rules.h"
#include "rules/units/unit_helper.h"

#include <fmt/format.h>
#include <unistd.h>

#include <iostream>
#include <map>
#include <thread>

namespace {

constexpr std::string_view kHelp = R"(Usage: economy [--days N] [--battles N] [--seed S] [--tries N] [--worth N]
Plays a new player through N days (30) with so many battles a day (12), and prints his state at each day's end, and at
last where he lost first, when he won the last stage, how long he ever went without a new one, how many battles
each stage took him, and how many he lost.
With --tries he first fights N battles that don't count for each stage he comes to, and prints how they went.
With --worth a player for each core of the machine goes through the days; then they fight N battles in all, around the
stage they have reached, with any hero and any weapon, and it prints how many each of these has won.
)";

struct Setting
{
    // Zero switches tries and worth off; a worth above zero makes main run many players instead of
    // one.
    int days = 30, battles = 12, seed = 1, tries = 0, worth = 0;
};

// Travels as raw bytes through the pipe in TellWorth, so it must stay trivially copyable: no
// strings, containers or pointers.
struct Trial
{
    UnitType hero{};
    ItemType weapon{};
    bool won = false;
};

// One player's whole course. PlayDay alternates battles with Spend, and each step asks the service
// through Do, whose reply renews player.save. What he wears is not part of that exchange: it is
// kept in equipped, changed here directly, and sent along with each gamestart.
class Simulation
{
public:
    Simulation(const std::filesystem::path& folder, int newBattles, int newTries)
        : player(folder), battles(newBattles), tries(newTries)
    {
    }

    void PlayDay()
    {
        won = lost = 0;
        ++day;
        TakeDailyGifts();
        Spend();
        int gathered = kGatherings; // the first battle of a day is for a new stage
        // A won new stage sets gathered back to kGatherings, so the next battle is for a new stage
        // again. A defeat sets it to 0, and three gatherings must follow first. With 12 battles
        // that are all lost when new, the 1st, 5th and 9th are for the new stage. isNew is tested
        // together with lastWon because a gathering also sets lastWon.
        for (int i = 0; i < battles; ++i) {
            const bool isNew = gathered >= kGatherings && stage < MapHelper::GetMaxStage();
            if (!(isNew ? PlayNew() : Gather()))
                break; // no tickets
            gathered = isNew && lastWon ? kGatherings : isNew ? 0 : gathered + 1;
            Spend();
        }
        // Days since the last new stage: with the last one won on day 4, day 9 gives 5. It stops
        // growing once no stage is left.
        if (stage < MapHelper::GetMaxStage())
            longestStand = std::max(longestStand, day - lastNewDay);
        // Battles have moved the clock on by their length, so the next morning is set from the
        // date alone.
        player.now = player.now.Date().AddDays(1).AddHours(8);
    }

    std::string Row()
    {
        // The columns have to match kHeads in order and width. The day in front of them is printed
        // by the caller.
        ServerData& save = player.save;
        const HeroData::Hero& hero = *save.HeroData.GetHero(Preset().heroType);
        int unitLevels = 0;
        for (const UnitType t : UnitHelper::GetBasicUnits())
            unitLevels += save.UnitData.GetUnit(t)->l;
        const ItemData::Item* weapon = save.ItemData.GetItem(Preset().items[0]);
        const auto held = [&](RewardType type) { return save.CostData.GetReward(type); };
        int heroLevels = 0;
        for (const HeroData::Hero& owned : save.HeroData.l_h)
            heroLevels += owned.l;
        return fmt::format("{:5} {:4} {:4} {:4}  {:3} lv {:2} {:3}/{:3} {:5.1f}  {}/{:3} {:3} {:4} {:9} {:7} {:5} {:5}",
                           stage, won, lost, save.HeroData.GetAccountLv(), static_cast<int>(hero.t), hero.l,
                           save.HeroData.l_h.size(), heroLevels, unitLevels / 7.0, static_cast<int>(weapon->g),
                           save.ItemData.GetSortLv(ItemSort::MainWeapon), save.ItemData.GetSortLv(ItemSort::Armor),
                           save.HeroData.l_ab2.size(), held(RewardType::Gold), held(RewardType::Dia),
                           save.ItemData.l_items2.size(), save.KelmirData.l_h3.size());
    }
    std::string Summary() const
    {
        return fmt::format("First defeat at stage {}; {} stages by day {}; longest time without a new one: {} days\n"
                           "Battles for each stage: {}\n"
                           "Lost {} battles, {} of them to the full field",
                           firstDefeat, stage, lastNewDay, longestStand, fmt::join(battlesFor, " "), defeatsInAll,
                           overrun);
    }
    static constexpr const char* kHeads =
        "  day stage  won lost acct  hero     all/lvs units  weapon armr abil      gold    dia items parts";

    // A battle with a random hero at his hero's level, and a random weapon of his weapon's grade.
    Trial TryAny()
    {
        constexpr int kAround = 4;
        Trial trial{PickOne(HeroHelper::GetAllHeroes()), PickOne(ItemHelper::GetAllItems([](ItemType type) {
                        return ItemHelper::GetItemSort(type) == ItemSort::MainWeapon;
                    }))};
        // GetHero finds nothing for a hero he doesn't own, so one is added to the local save; the
        // service is not told.
        if (!player.save.HeroData.GetHero(trial.hero))
            player.save.HeroData.l_h.push_back({trial.hero, 1});
        Preset().heroType = trial.hero;
        // Only the type of the worn item changes, so its id and grade stay as they were. As no
        // action follows in a trial, these edits stay in the local save until the next trial
        // overwrites them.
        player.save.ItemData.GetItem(Preset().items[0])->t = trial.weapon;
        // With 20 stages won the bounds are 17 and 25. The clamp below keeps early and late
        // players within the existing stages.
        const int next = Random::Int(stage + 1 - kAround, stage + 1 + kAround);
        const int mapId = MapHelper::GetMapID(MapType::Normal, std::clamp(next, 1, MapHelper::GetMaxStage()));
        const std::optional<Fought> fought = Fight(player.save, equipped, mapId);
        // A battle that doesn't end counts as not won.
        trial.won = fought && fought->result.clear;
        return trial;
    }

private:
    static constexpr int kGatherings = 3; // after a defeat, until he tries again
    static constexpr size_t kChoices = 3; // heroes and weapons that he tries in turn

    bool Do(const std::string& action, const std::string& body = "{}") { return player.Act(action, body); }

    // ---- Battles

    bool Play(int mapId, const std::function<std::optional<GameResult>()>& fight)
    {
        // New stages and gatherings both come through here, and fight only supplies the result.
        // The service must accept gamestart first; its refusal is the only case that returns
        // false, and then nothing is counted. Failures after that point throw and end the
        // simulation.
        if (!Do("gamestart", fmt::format(R"({{"mapId":{},"userEquipped":{}}})", mapId, Json::Write(equipped))))
            return false;
        std::optional<GameResult> result = fight();
        if (!result)
            throw std::runtime_error(fmt::format("the battle on map {} does not end", mapId));
        // The clock moves before the result is sent, so the service sees it at a later time than
        // the start. A battle of 300 seconds takes 360.
        player.now = player.now.AddSeconds(result->time + 60);
        if (!Do("playmap", R"({"result":)" + Json::Write(*result) + "}"))
            throw std::runtime_error("the service refuses a result");
        lastWon = result->clear;
        reached = {result->wave, result->time};
        // Gatherings count here as well, so the won column of a day is more than its new stages.
        ++(lastWon ? won : lost);
        if (lastWon)
            best = *result;
        return true;
    }

    bool PlayNew()
    {
        const int mapId = MapHelper::GetMapID(MapType::Normal, stage + 1);
        // Try sets triedStages to stage + 1, so a stage is tried out once, however often he loses
        // it afterwards.
        if (stage >= triedStages)
            Try(mapId);
        if (!Play(mapId, [&]() -> std::optional<GameResult> {
                const std::optional<Fought> fought = Fight(player.save, equipped, mapId);
                if (!fought)
                    return {};
                // Counted inside the callback, so neither the battles of Try nor gatherings get
                // into these two sums.
                overrun += fought->feel.end == EndResult::MonNumExceed;
                defeatsInAll += fought->feel.end != EndResult::Win;
                return fought->result;
            }))
            return false;
        // The index is the number of stages won before: with 3 won, the size becomes 4 and the
        // last entry counts the battles for stage 4. Resizing adds a zero when he comes to a new
        // stage and changes nothing when he repeats one.
        battlesFor.resize(static_cast<size_t>(stage) + 1);
        ++battlesFor.back();
        if (lastWon) {
            ++stage;
            defeats = 0;
            lastNewDay = day;
            // A new stage is measured afresh, and the pair of hero and weapon that has just won
            // becomes the preferred one.
            farthest = {};
            Prefer();
        } else {
            ++defeats;
            if (firstDefeat == 0)
                firstDefeat = stage + 1;
            // Pairs compare the wave first and the seconds only when the waves are equal: {12,
            // 300} is farther than {11, 900}. An equal result keeps the earlier preference.
            if (reached > farthest) {
                farthest = reached;
                Prefer();
            }
        }
        Do("getnormalmapreward", fmt::format(R"({{"mapId":{}}})", mapId));
        return true;
    }
    // Fights without gamestart and playmap, so the service learns nothing of these battles and
    // they cost and earn nothing. With no tries asked for, it only marks the stage as tried.
    void Try(int mapId)
    {
        triedStages = stage + 1;
        int victories = 0, full = 0, waves = 0, seconds = 0, levels = 0;
        float monsters = 0, calm = 0;
        for (int i = 0; i < tries; ++i)
            if (const std::optional<Fought> fought = Fight(player.save, equipped, mapId)) {
                victories += fought->result.clear;
                full += fought->feel.end == EndResult::MonNumExceed;
                waves += fought->result.wave;
                seconds += fought->result.time;
                levels += fought->feel.levels;
                monsters += fought->feel.monsters;
                calm += fought->feel.calm;
            }
        // Also guards the divisions below. The whole-number averages are cut off, not rounded: 25
        // waves in 10 tries print as 2.
        if (tries > 0)
            std::cout << fmt::format(
                             "      stage {:2}: wins {} of {}, loses {} to the full field; on average {} waves, "
                             "{} s, {} levels, {:.0f} monsters, {:.0f} % of the time three or fewer",
                             stage + 1, victories, tries, full, waves / tries, seconds / tries, levels / tries,
                             monsters / static_cast<float>(tries), 100 * calm / static_cast<float>(tries))
                      << std::endl;
    }
    bool Gather() // takes the pay of the best victory again, without the battle
    {
        // Before the first victory there is nothing to repeat, so he tries the new stage once
        // more.
        if (!best)
            return PlayNew();
        return Play(best->mapID, [&] {
            // Each repetition gets an id of its own, "gathered 1", "gathered 2" and so on, while
            // the rest of the result stays the same.
            best->battleId = fmt::format("gathered {}", ++count);
            return best;
        });
    }

    // ---- Gifts

    void TakeDailyGifts()
    {
        // Refusals are expected here and ignored, since a refused action leaves the save as it
        // was. The loops below repeat an action until it is refused, so the service's own limits
        // decide how often he gets a gift.
        Do("loginmission");
        for (const int track : {0, 1})
            Do("attend", fmt::format(R"({{"sort":{}}})", track));
        for (const auto& [product, timer] : {std::pair{2000, 1}, {2200, 3}, {2300, 34}})
            while (Do("shopad", fmt::format(R"({{"shopId":{},"timerType":{}}})", product, timer))) {
            }
        while (Do("openboxitem", R"({"shopId":110,"costType":100,"isAd":true,"count":1})")) {
        }
        while (Do("openboxherounit", R"({"shopId":120,"costType":100,"isAd":true,"count":1})")) {
        }
        Do("drawkelmir", R"({"cnt":1,"isAd":true})");
        for (const auto& [product, timer] : {std::pair{96010, 4}, {97000, 33}})
            Do("shopad", fmt::format(R"({{"shopId":{},"timerType":{}}})", product, timer));
        Do("questad", R"({"sort":7,"questType":606,"timerType":5})");
        Do("questad", R"({"sort":9,"questType":632,"timerType":9})");
        Do("resetdailyshop");
        for (int draws = 0; draws < 3; ++draws) {
            for (int good = 0; good < 6; ++good) { // for gold, or for an ad
                // The reference is taken anew for each good, because a purchase that succeeds
                // replaces the save and with it this list.
                const CostData::DailyShop::Product& product = player.save.CostData.dailyShop.l_p[good];
                if (product.IsFree() || product.GetPriceType() == RewardType::Gold)
                    Do("buydailyshop", fmt::format(R"({{"idx":{}}})", good));
            }
            Do("resetdailyshop", R"({"isAds":true})");
        }
    }

    // ---- Spending

    void Spend()
    {
        // Income comes before spending: rewards, passes, bingo, board and boxes first, then what
        // they brought goes into fighters, items, abilities and parts. Each sort of quest is asked
        // for again until nothing more is given.
        for (const QuestSort sort :
             {QuestSort::Daily, QuestSort::Weekly, QuestSort::Achievement, QuestSort::GuideMission,
              QuestSort::SeasonPass, QuestSort::EventPass, QuestSort::BingoMission, QuestSort::BoardMission})
            while (Do("getquestallreward", fmt::format(R"({{"sort":{}}})", static_cast<int>(sort)))) {
            }
        ClaimPasses();
        PlayBingo();
        PlayBoard();
        OpenBoxes();
        RaiseFighters();
        RaiseItems();
        LearnAbilities();
        RaiseParts();
    }

    int64_t Held(RewardType type) const { return player.save.CostData.GetReward(type); }

    void ClaimPasses() // their free gifts
    {
        for (const PassKind kind : {PassKind::Season, PassKind::Event})
            Do("getallpassreward", fmt::format(R"({{"kind":{}}})", static_cast<int>(kind)));
        while (Do("getseasonpassextrabox")) {
        }
    }

    void PlayBingo()
    {
        // Refers into the save that Act overwrites in place, so each round sends the ticket count
        // from the latest reply. The loop ends when neither a reset nor a draw is accepted.
        const Quests::Bingo& bingo = player.save.QuestData.bingo_26_10;
        while (Do("resetbingo") || Do("drawbingo", fmt::format(R"({{"ticket":{}}})", bingo.ticket))) {
        }
        for (const int grade : {5, 6})
            Do("getbingostepreward", fmt::format(R"({{"grade":{}}})", grade));
        for (const int good : {23, 21, 22, 19, 20, 18, 17}) // the dear ones first
            while (Do("bingoshopexchange", fmt::format(R"({{"id":{}}})", good))) {
            }
    }

    void PlayBoard()
    {
        const Quests::Board& board = player.save.QuestData.board_26_10;
        while (Do("rolldice", fmt::format(R"({{"cnt":{}}})", board.d))) { // dice bring dice
        }
        // Goes on past gifts that he took on earlier days, and stops at the first one that is
        // neither given now nor already taken. Without the second test it would end at gift 0 as
        // soon as that one was taken.
        for (int gift = 0; Do("getboardstackreward", fmt::format(R"({{"id":{}}})", gift)) || board.IsAlreadyGet(gift);
             ++gift) {
        }
    }

    void OpenBoxes()
    {
        constexpr const char* kDraw = R"({{"shopId":{},"costType":{},"count":{}}})";
        // Box 110 goes to openboxitem and any other one to openboxherounit; both take the same
        // body.
        const auto buy = [&](int box, RewardType currency, int draws) {
            return Do("open" + std::string(box == 110 ? "boxitem" : "boxherounit"),
                      fmt::format(kDraw, box, static_cast<int>(currency), draws));
        };
        // All keys are used in a single request; with none, no request is made.
        if (const int64_t keys = Held(RewardType::ItemKeyA))
            Do("openboxitem", fmt::format(kDraw, 110, 111, keys));
        if (const int64_t keys = Held(RewardType::HeroUnitKeyA))
            Do("openboxherounit", fmt::format(kDraw, 120, 121, keys));
        // The cost is read from the renewed save before each draw, so he draws for as long as the
        // next one is free.
        while (KelmirHelper::GetDrawCost(player.save.KelmirData.seq, 1) == 0)
            Do("drawkelmir", R"({"cnt":1})");
        // Buys only while he has more than eight times the price, which leaves gold for levels and
        // abilities.
        while (Held(RewardType::Gold) > 8 * ShopRules::GetPrice(ShopID::Box_Item) && buy(110, RewardType::Gold, 1)) {
        }
        // The turn is kept between calls: purchase 0 is a draw of parts, 1 and 2 are boxes, 3 is
        // parts again. A refusal leaves the loop without counting, so the same kind is next in
        // turn.
        for (; Held(RewardType::Dia) >= 1500; ++purchases) // in turn
            if (!(purchases % 3 == 0 ? Do("drawkelmir", R"({"cnt":5})") : buy(120, RewardType::Dia, 10)))
                break;
    }

    void RaiseFighters()
    {
        const auto raise = [&](const char* action, UnitType type) {
            while (Do(action, fmt::format(R"({{"type":{}}})", static_cast<int>(type)))) {
            }
        };
        // A copy, because each accepted action replaces the save, and a loop over its own list
        // would then run over freed memory. The heroes below are copied for the same reason.
        const std::vector<UnitData::Unit> units = player.save.UnitData.units;
        for (const UnitData::Unit& unit : units)
            if (unit.c > 0)
                raise("lvupunit", unit.t);
        const std::vector<HeroData::Hero> heroes = player.save.HeroData.l_h;
        for (const HeroData::Hero& hero : heroes)
            if (hero.c > 0)
                raise("lvuphero", hero.t);
        // Follows the raising, as both choices go by the new levels.
        ChooseHero();
        ChooseUnits();
    }

    void ChooseUnits() // those of the highest level
    {
        std::vector<UnitData::Unit> units = player.save.UnitData.units;
        std::erase_if(units,
                      [](const UnitData::Unit& u) { return UnitHelper::GetUnitGrade(u.t) != UnitGrade::Normal; });
        // Stable, so units of equal level keep their order in the save.
        std::ranges::stable_sort(units, std::greater(), &UnitData::Unit::l);
        std::vector<UnitType>& deck = Preset().units;
        // With fewer units than places, the remaining places keep what they had.
        for (size_t i = 0; i < std::min(deck.size(), units.size()); ++i)
            deck[i] = units[i].t;
    }

    // Makes the pair he wears now choice 0 of GetChoice. It is called after a new stage is won and
    // after a defeat that got farther than the ones before it.
    void Prefer()
    {
        bestHero = Preset().heroType;
        bestWeapon = player.save.ItemData.GetItem(Preset().items[0])->t;
    }

    // 0 is the hero and the weapon with which he has got farthest; after every other defeat he tries another pair.
    size_t GetChoice() const { return defeats % 2 == 0 ? 0 : static_cast<size_t>(defeats + 1) / 2; }

    void ChooseHero()
    {
        // Sorted by attack first, then the preferred hero is moved to the front; as both steps are
        // stable, the others stay ordered by attack behind him. The list must not be empty, or the
        // remainder below divides by zero.
        std::vector<HeroData::Hero> heroes = player.save.HeroData.l_h;
        const auto worth = [](const HeroData::Hero& hero) { return UnitHelper::GetUnitAtk(hero.t, hero.l); };
        std::ranges::stable_sort(heroes, std::greater(), worth);
        std::ranges::stable_partition(heroes, [&](const HeroData::Hero& hero) { return hero.t == bestHero; });
        // Defeats 0, 1, 2, 3, 4, 5 give the choices 0, 1, 0, 2, 0, 3. The remainder by three picks
        // the hero here, and the quotient picks the weapon in ChooseWeapon. So choices 1 and 2
        // change only the hero, and choice 3 returns to the first hero with the second weapon.
        Preset().heroType = heroes[GetChoice() % std::min(kChoices, heroes.size())].t;
    }

    std::vector<ItemData::Item> GetBestItems(ItemSort sort) const // of several types, the best first
    {
        std::vector<ItemData::Item> items = player.save.ItemData.l_items2, choices;
        std::ranges::stable_sort(items, std::greater(), &ItemData::Item::g);
        // As the best grades come first, the first item met of a type is the best of that type,
        // and later ones of it are skipped. At most kChoices are kept.
        for (const ItemData::Item& item : items)
            if (choices.size() < kChoices && ItemHelper::GetItemSort(item.t) == sort &&
                std::ranges::find(choices, item.t, &ItemData::Item::t) == choices.end())
                choices.push_back(item);
        return choices;
    }

    void ChooseWeapon()
    {
        std::vector<ItemData::Item> weapons = GetBestItems(ItemSort::MainWeapon);
        // Needs at least one main weapon in the save, since the index below is a remainder by
        // their number.
        std::ranges::stable_partition(weapons, [&](const ItemData::Item& item) { return item.t == bestWeapon; });
        Preset().ChangeItem(ItemSort::MainWeapon, weapons[GetChoice() / kChoices % weapons.size()].id);
    }

    void RaiseItems()
    {
        Do("mergeallitem", R"({"grade":7})");
        for (const ItemSort sort : ItemHelper::GetAllItemSorts()) {
            // Read after the merge, so that the ids belong to items he still has. These are copies
            // and outlast the actions below.
            const std::vector<ItemData::Item> choices = GetBestItems(sort);
            if (choices.empty())
                continue;
            Preset().ChangeItem(sort, choices.front().id);
            // The level belongs to the sort and not to the single item, but the best item's grade
            // sets how far he raises it.
            const int top = ItemHelper::GetMaxLv(choices.front().g);
            while (player.save.ItemData.GetSortLv(sort) < top &&
                   Do("lvupsort", fmt::format(R"({{"sort":{},"cnt":1}})", static_cast<int>(sort)))) {
            }
        }
        // The loop has put on the best weapon by grade; this replaces it with the one whose turn
        // it is, so it has to come last.
        ChooseWeapon();
    }

    void LearnAbilities() // those next to the learned ones, in the order of the grid
    {
        const HeroData& heroes = player.save.HeroData;
        bool learned = true;
        // Each round learns one ability and then starts again from the first cell, because a newly
        // learned one can open cells that were refused before. It ends when a whole pass is
        // refused, or when points or gold don't reach for one more.
        while (learned && heroes.GetAbilityLeftCount() >= AbilityHelper::GetPrice(1) &&
               Held(RewardType::Gold) >= AbilityHelper::GetNeedGold(1)) {
            learned = false;
            const AbilityGrid grid(heroes.seed);
            for (int cell = 0; cell < AbilityGrid::kCells && !learned; ++cell)
                learned =
                    Do("learnability", fmt::format(R"({{"list":[{{"id":{},"type":{}}}]}})", cell, grid.KindOf(cell)));
        }
    }

    void RaiseParts()
    {
        // A copy, as the actions below replace the save. The strongest parts come first and so get
        // the slots.
        std::vector<KelmirData::Kelmir> parts = player.save.KelmirData.l_h3;
        std::ranges::sort(parts, std::greater(), &KelmirHelper::GetMainStatValue);
        const int level = player.save.HeroData.GetAccountLv();
        for (const KelmirSort sort : {KelmirSort::Kelmir, KelmirSort::Creature}) {
            std::vector<int64_t>& worn = *Preset().GetEquippedIds(sort);
            // Takes all parts of this sort off; -1 marks an empty slot.
            std::ranges::fill(worn, -1);
            auto slots = static_cast<size_t>(KelmirHelper::GetEquipAbleCount(sort, level));
            for (const KelmirData::Kelmir& part : parts)
                if (slots > 0 && KelmirHelper::GetSort(part.t) == sort) {
                    // Slots fill from the last usable one down: with 3 of them the strongest part
                    // goes to index 2, the next to 1, then 0.
                    worn[--slots] = part.id;
                    // The account's level is the limit, as far as the material lasts: at level 20
                    // a part with a_l 15 wants 5, but with 3 held it gets 3.
                    const int64_t up = std::min<int64_t>(level - part.a_l, Held(RewardType::Kelmir_LvUp));
                    Do("lvaccountupkelmir", fmt::format(R"({{"id":{},"up":{}}})", part.id, up));
                    // At most one level for each part in a call, and only if the gold is more than
                    // five times the cost.
                    if (KelmirHelper::GetEnhanceCostByGrade(sort, part.l) * 5 < Held(RewardType::Gold))
                        Do("lvupkelmir", fmt::format(R"({{"id":{}}})", part.id));
                }
        }
    }

    UserEquipped::Preset& Preset() { return equipped.GetPreset(); }

    Client player;
    // Initialised from the save that the constructor of player has fetched, so it must be declared
    // after player.
    UserEquipped equipped = *player.save.UserEquipped; // kept by the player's game, and only sent to the service
    const int battles, tries;
    int triedStages = 0;
    int stage = 0, won = 0, lost = 0, count = 0, purchases = 0;
    int defeats = 0;                   // since he won the last stage
    int defeatsInAll = 0, overrun = 0; // … and defeats by a full field
    std::pair<int, int> reached;       // wave and seconds of the last battle
    std::pair<int, int> farthest;      // … of his defeats at this stage
    UnitType bestHero{};
    ItemType bestWeapon{};
    int day = 0, lastNewDay = 0, firstDefeat = 0, longestStand = 0;
    std::vector<int> battlesFor; // each stage
    bool lastWon = false;
    std::optional<GameResult> best; // of the last won stage
};

// A player's days, and what he does after them.
int Play(const Setting& setting, const std::function<void(Simulation&)>& after)
{
    // The process id keeps the players that TellWorth forks out of each other's folders.
    const std::filesystem::path folder = std::filesystem::temp_directory_path() / fmt::format("economy-{}", getpid());
    SetUserFolder(folder);
    Random::Seed(static_cast<uint32_t>(setting.seed));
    int exitCode = 0;
    try {
        PrepareFights();
        // Lives only inside the try block, so the service and its database are gone before the
        // folder is removed, also after an exception.
        Simulation simulation(folder, setting.battles, setting.tries);
        const bool isShown = setting.worth == 0;
        if (isShown)
            std::cout << Simulation::kHeads << std::endl;
        for (int day = 1; day <= setting.days; ++day) {
            simulation.PlayDay();
            if (isShown)
                std::cout << fmt::format("{:5} ", day) << simulation.Row() << std::endl;
        }
        after(simulation);
    } catch (const std::exception& failure) {
        std::cerr << "economy: " << failure.what() << "\n";
        exitCode = 1;
    }
    std::filesystem::remove_all(folder);
    return exitCode;
}

// Groups the same trials by whichever member thing points to, so one function prints both tables.
template <class T>
void PrintWins(const char* name, const std::vector<Trial>& trials, T Trial::*thing)
{
    std::map<T, std::pair<int, int>> all; // won, fought
    for (const Trial& trial : trials) {
        all[trial.*thing].first += trial.won;
        ++all[trial.*thing].second;
    }
    // An entry only exists if a trial made it, so count.second is at least 1. The percentage is
    // cut off: 3 of 8 print as 37.
    for (const auto& [which, count] : all)
        std::cout << fmt::format("{} {:4} wins {:3} of {:3}: {:3} %\n", name, static_cast<int>(which), count.first,
                                 count.second, 100 * count.first / count.second);
}

// Each player has a process of his own, as a battle needs all of one.
int TellWorth(Setting setting)
{
    // hardware_concurrency may return 0 when the number is unknown.
    const int players = static_cast<int>(std::max(1U, std::thread::hardware_concurrency()));
    int ends[2];
    if (pipe(ends) != 0)
        return 1;
    // The parent raises the seed in each round, so each child starts with its own.
    for (int i = 0; i < players; ++i, ++setting.seed)
        if (fork() == 0) {
            const int exitCode = Play(setting, [&](Simulation& simulation) {
                // Shares the battles out in steps: with 4 players and 10 battles, player 0 fights
                // numbers 0, 4 and 8, and player 3 fights 3 and 7.
                for (int fought = i; fought < setting.worth; fought += players) {
                    const Trial trial = simulation.TryAny();
                    // All children write to one pipe. A write this small is atomic there, so their
                    // records don't get mixed.
                    if (write(ends[1], &trial, sizeof trial) != sizeof trial)
                        throw std::runtime_error("nobody listens");
                }
            });
            // Leaves without running the exit handlers and stream buffers that were inherited from
            // the parent.
            _exit(exitCode);
        }
    // The parent has to give up its own writing end, or the read below would never see the end of
    // the pipe. It comes when the last child has exited.
    close(ends[1]);
    std::vector<Trial> trials;
    for (Trial trial; read(ends[0], &trial, sizeof trial) == sizeof trial;)
        trials.push_back(trial);
    PrintWins("hero  ", trials, &Trial::hero);
    PrintWins("weapon", trials, &Trial::weapon);
    // A child that fails only means fewer trials; the run fails when there are none at all.
    return trials.empty() ? 1 : 0;
}

} // namespace

int main(int count, char** arguments)
{
    Setting setting;
    // Options come in pairs of name and value. An unknown name or a missing value prints the help,
    // and a value that is no number counts as 0.
    for (int i = 1; i < count; i += 2) {
        const std::string_view name = arguments[i];
        int* value = name == "--days"      ? &setting.days
                     : name == "--battles" ? &setting.battles
                     : name == "--seed"    ? &setting.seed
                     : name == "--tries"   ? &setting.tries
                     : name == "--worth"   ? &setting.worth
                                           : nullptr;
        if (!value || i + 1 == count) {
            std::cerr << kHelp;
            return 2;
        }
        *value = std::atoi(arguments[i + 1]);
    }
    // Set before any engine code runs, so that SDL opens no real sound device; children inherit
    // it.
    setenv("SDL_AUDIODRIVER", "dummy", 1);
    if (setting.worth > 0)
        return TellWorth(setting);
    return Play(setting, [](Simulation& simulation) { std::cout << simulation.Summary() << std::endl; });
}
