// What players are given and sold: drops, draws, shop, quests, passes, events, abilities and the guild's goods.
#include "engine/lists.h"
#include "engine/text/strings.h"
#include "rules/checks/data_report.h"
#include "rules/items/item_helper.h"
#include "rules/pick.h"
#include "rules/quests/quest_helper.h"
#include "rules/save/monthly_events.h"
#include "rules/shop/reward_type.h"
#include "rules/shop/shop_id.h"
#include "rules/shop/shop_rules.h"
#include "rules/units/unit_helper.h"

#include <algorithm>
#include <iterator>
#include <set>
#include <utility>

namespace {

// Counts released items from this source, or from All, whose Grade is at most the one asked for.
// Grade 2 thus takes in items of grades 0, 1 and 2. A Box_Rand of 0 leaves an item out.
int ItemCount(ItemAcquisition source, int grade)
{
    return static_cast<int>(
        std::ranges::count_if(ChartManager::GetChart(Chart::Chart_Item), [source, grade](const ChartRow& row) {
            const auto names = Split(row.Text("Acquisition"), '/');
            // The table lists sources by name with a slash between them, so the enum value is
            // turned into its name before it is looked for.
            const auto comesFrom = [&names](ItemAcquisition from) { return Contains(names, EnumName(from)); };
            return row.Int("Available") == 1 && row.Int("Grade") <= grade && row.Int("Box_Rand") != 0 &&
                   (comesFrom(source) || comesFrom(ItemAcquisition::All));
        }));
}

bool HasCollection(int sort, int grade)
{
    return std::ranges::any_of(ChartManager::GetChart(Chart::Chart_GuildStatue), [=](const ChartRow& row) {
        return row.Int("Type") == sort && row.Int("Grade") == grade;
    });
}

void CheckDrops(DataReport& report)
{
    // A misspelled source would match nothing in ItemCount and the item would silently be missing
    // there, so the names are compared with those of the enum first.
    for (const ChartRow& row : ChartManager::GetChart(Chart::Chart_Item))
        for (const std::string_view source : Split(row.Text("Acquisition"), '/'))
            report.Expect(std::ranges::any_of(kEnumNames<ItemAcquisition>,
                                              [source](const auto& known) { return known.first == source; }),
                          row, "Acquisition", "no source \"{}\"", source);
    for (const ChartRow& map : ChartManager::GetChart(Chart::Chart_MapManager)) {
        // Maps give their source as the enum's number, while items give it by name.
        const auto source = static_cast<ItemAcquisition>(map.Int("ItemAcquisition"));
        // These two sources need three items to draw from, the others one.
        const bool choice = source == ItemAcquisition::Stage_Strategy || source == ItemAcquisition::Stage_Tarkov;
        const auto weights = ReadWeights(map.Text("ItemGrade"));
        // The position of a weight is its grade. With weights 0, 0 and 5, only grade 2 is looked
        // at, since a grade without weight is never drawn. A map whose source is None draws
        // nothing.
        for (int grade = 0; grade < static_cast<int>(weights.size()); ++grade)
            if (weights[static_cast<size_t>(grade)] > 0 && source != ItemAcquisition::None)
                report.Expect(ItemCount(source, grade) >= (choice ? 3 : 1), map, "ItemGrade",
                              "too few items of grade {} to draw here", grade);
    }
    // Collects the items that at least one source can give. Boxes have a list of their own, the
    // other sources share GetFoundItems. A released item that is in none of these lists is
    // reported below.
    std::set<int> found;
    for (const auto& [name, source] : kEnumNames<ItemAcquisition>)
        for (const ItemType item :
             source == ItemAcquisition::Box ? ItemHelper::GetAllItems(source) : ItemHelper::GetFoundItems(source))
            found.insert(static_cast<int>(item));
    for (const ChartRow& row : ChartManager::GetChart(Chart::Chart_Item))
        report.Expect(row.Int("Available") != 1 || found.contains(row.id), row, "Grade",
                      "where it comes from, no item reaches this grade");
    for (int grade = 0; grade <= static_cast<int>(ItemGrade::Divine); ++grade)
        report.Expect(ItemCount(ItemAcquisition::Box, grade) > 0, ChartFile("Chart_Item"),
                      "boxes find no item of grade {}", grade);
}

void CheckBoxes(DataReport& report)
{
    const ChartTable& boxes = ChartManager::GetChart(Chart::Chart_BoxPer);
    // The same number names the odds in Chart_BoxPer and the product in Chart_Shop. Box 110 draws
    // items; box 120 draws units and heroes.
    for (const int id : {110, 120}) {
        const ChartRow& box = boxes.Row(id);
        const int levels = box.Int("MaxLv");
        const auto draws = ReadWeights(box.Text("Exp"));
        // One number of draws belongs to each level. Equal neighbours are accepted: 10, 10, 20
        // passes, 10, 5 does not.
        report.Expect(box.PartCount("Exp") == levels && std::ranges::is_sorted(draws), box, "Exp",
                      "every level needs a rising number of draws");
        const ChartRow& product = ChartManager::GetChart(Chart::Chart_Shop).Row(id);
        // The price also has one part per level, so a new level needs an entry in both tables.
        report.Expect(product.PartCount("Price") == levels, product, "Price", "the box has {} levels", levels);
        for (int lv = 1; lv <= levels; ++lv) {
            const std::string column = fmt::format("Lv_{}", lv);
            // HasKey comes first because the number of Lv_ columns is fixed by the table and MaxLv
            // may ask for more. A level without odds is noted and skipped, since the steps below
            // read its text.
            if (!box.HasKey(column) || !box.HasValue(column)) {
                report.Add(box, "MaxLv", fmt::format("{} is missing", column));
                continue;
            }
            const auto odds = Split(box.Text(column), 'H'); // unit grades, then the chance of a hero
            // Box 120 has exactly one H and so two parts; box 110 has none and stays in one part.
            report.Expect(odds.size() == (id == 120 ? 2 : 1), box, column, "wrong form of odds");
            const auto weights = ReadWeights(odds[0]);
            for (int grade = 0; grade < static_cast<int>(weights.size()); ++grade) {
                // Asks the source that the box draws from: candidates among units for 120, items
                // found in boxes for 110. The result matters only for grades with a weight above
                // 0.
                const bool isThere = id == 120 ? !ShopRules::GetCandidates(RewardType::Unit, grade).empty()
                                               : ItemCount(ItemAcquisition::Box, grade) > 0;
                report.Expect(weights[static_cast<size_t>(grade)] == 0 || isThere, box, column,
                              "nothing of grade {} to draw", grade);
            }
        }
    }
}

// What one of these costs elsewhere, in diamonds; 0 for what is not sold for them.
int GetDiamondPrice(const Reward& good)
{
    // Takes the first row of the daily shop that sells this type and grade for diamonds. Rows with
    // another currency are passed over, and 0 is the answer when none fits.
    const auto ofFighter = [](RewardType type, int grade) {
        for (const ChartRow& row : ChartManager::GetChart(Chart::Chart_DailyShop))
            if (row.Int("Reward") == static_cast<int>(type) && row.Int("Grade") == grade &&
                row.Int("CostType") == static_cast<int>(RewardType::Dia))
                return row.Int("Price");
        return 0;
    };
    switch (good.t) {
    case RewardType::Dia:
        // A diamond is the measure itself, so its amount counts as it stands.
        return 1;
    case RewardType::Ticket:
        return 5;
    case RewardType::HeroUnitKeyA:
        return ChartManager::GetChart(Chart::Chart_Shop).Row(static_cast<int>(ShopID::Box_HeroUnit)).Int("Price", 0);
    case RewardType::BingoTicket:
        return Quests::Bingo::TICKET_COST;
    case RewardType::BoardDice:
        return Quests::Board::TICKET_COST;
    // For these random goods the id of the reward is a grade, which can be looked up as it is. A
    // certain unit, further down, has its grade fetched first.
    case RewardType::RandUnit:
        return ofFighter(RewardType::Unit, good.id);
    case RewardType::RandHero:
        return ofFighter(RewardType::Hero, good.id);
    case RewardType::Unit:
        return ofFighter(RewardType::Unit, static_cast<int>(UnitHelper::GetUnitGrade(static_cast<UnitType>(good.id))));
    // Goods without a known price add nothing, so a bundle's worth is counted too low rather than
    // too high. A new kind of good has to get a case here before it can support a Pack_Value.
    default:
        return 0;
    }
}

// The bundle's worth, as a multiple of the diamonds that the same money buys.
float GetBundleValue(ShopID bundle)
{
    // Each amount is multiplied by the price of one piece: 100 diamonds and 10 tickets are worth
    // 100 * 1 + 10 * 5 = 150. If the same money buys 100 diamonds, the result is 1.5.
    int64_t worth = 0;
    for (const Reward& good : ShopRules::GetRewards(Chart::Chart_Shop, static_cast<int>(bundle)))
        worth += good.c * GetDiamondPrice(good);
    // Both numbers are converted before the division, as a division of integers would drop the
    // fraction.
    return static_cast<float>(worth) / static_cast<float>(ShopRules::GetWorth(bundle).c);
}

void CheckShop(DataReport& report)
{
    const ChartTable& shop = ChartManager::GetChart(Chart::Chart_Shop);
    std::set<int> packs;
    for (const ChartRow& row : shop) {
        const int pack = row.Int("Pack_Type");
        packs.insert(pack);
        // Comparing the two conditions with each other covers both directions: a money product
        // without an id and an id on a product that is not sold for money.
        report.Expect((row.Int("PriceType") == static_cast<int>(RewardType::Money)) == row.HasValue("pID"), row, "pID",
                      "products for real money, and only they, have a store id");
        report.Expect(row.HasValue("pID") == (row.Float("USD") > 0), row, "USD", "a store product has a price");
        // A Pack_Limit of 0 or less sets no limit, and then Limit_Lv may be empty.
        report.Expect(row.Int("Pack_Limit") <= 0 || row.Int("Limit_Lv") > 0, row, "Limit_Lv",
                      "the offer would vanish at once");
        const bool offer = (pack >= 1 && pack <= 9) || pack == 20;
        report.Expect(!offer || row.HasValue("Prefab"), row, "Prefab", "an offer needs its card");
        report.Expect(pack != 20 || row.Int("Etc") > 0, row, "Etc", "a map pack names its mode");
        // Rows that claim no value are not valued at all. If a row claims 3 while its goods are
        // worth 250 diamonds and the money buys 100, the value is 2.5 and the claim is reported.
        if (row.Float("Pack_Value") > 0)
            report.Expect(row.Float("Pack_Value") <= GetBundleValue(static_cast<ShopID>(row.id)), row, "Pack_Value",
                          "the bundle holds only {:.2f} times its price", GetBundleValue(static_cast<ShopID>(row.id)));
    }
    // Whether a type has a product is known only after all rows were read, so this stands behind
    // the loop.
    for (const int pack : {11, 16, 17})
        report.Expect(packs.contains(pack), ChartFile("Chart_Shop"), "no product of Pack_Type {}", pack);
    report.Expect(ShopRules::GetRewards(Chart::Chart_Shop, 86001).size() == 3, shop.Row(86001), "Reward_1",
                  "one gift for each of three days");
    // The text is compared directly. The slash belongs to the comparison, since a type such as 20
    // begins with a 2 as well.
    for (int stage = 91001; stage <= 91004; ++stage)
        report.Expect(shop.Row(stage).Text("Reward_1").starts_with("2/"), shop.Row(stage), "Reward_1",
                      "the piggy bank holds diamonds");
    for (const int id : {static_cast<int>(ShopID::Box_Item), static_cast<int>(ShopID::Box_HeroUnit),
                         static_cast<int>(ShopID::Shop_Dia_AD), static_cast<int>(ShopID::Shop_Ticket_AD),
                         static_cast<int>(ShopID::Shop_Account_LvUp)})
        report.Expect(shop.Row(id).Int("AD") > 0, shop.Row(id), "AD", "this is also given for an ad");
}

// The column "Get" tells players where to get a good that they lack. What it sends to the shop has to be sold there.
void CheckPlaces(DataReport& report)
{
    // Mixes two kinds of numbers, reward types and product ids, because the rows of Chart_Reward
    // are looked up in it by id and may be either. InApp is entered by hand.
    std::set<int> sold{static_cast<int>(RewardType::InApp)};
    for (const ChartRow& row : ChartManager::GetChart(Chart::Chart_Shop)) {
        sold.insert(row.id); // boxes are named by their products
        for (const Reward& reward : ShopRules::GetRewards(Chart::Chart_Shop, row.id))
            sold.insert(static_cast<int>(reward.t));
    }
    // Goods of the daily shop count as sold too, so they have to be added before the rows are
    // judged below.
    for (const ChartRow& row : ChartManager::GetChart(Chart::Chart_DailyShop))
        sold.insert(row.Int("Reward"));
    for (const ChartRow& row : ChartManager::GetChart(Chart::Chart_Reward))
        report.Expect(!Contains(Split(row.Text("Get"), '/'), "Get_Shop") || sold.contains(row.id), row, "Get",
                      "the shop has none");
}

// Goods that change every day: a fixed row, or one drawn by grade.
void CheckDailyGoods(DataReport& report)
{
    bool early = false;
    int weighted = 0;
    for (const Chart chart : {Chart::Chart_DailyShop, Chart::Chart_GuildShop})
        for (const ChartRow& row : ChartManager::GetChart(chart)) {
            const auto type = static_cast<RewardType>(row.Int("Reward"));
            const bool daily = chart == Chart::Chart_DailyShop;
            constexpr RewardType kDrawn[] = {RewardType::ItemScroll, RewardType::Item,   RewardType::Unit,
                                             RewardType::Hero,       RewardType::Kelmir, RewardType::GuildCollection};
            // A number in RewardID is a fixed good and needs no candidates. Anything else is drawn
            // by grade, which is checked for the types listed above.
            if (!ParseInt(row.Text("RewardID")) && Contains(kDrawn, type))
                report.Expect(!ShopRules::GetCandidates(type, row.Int("Grade")).empty(), row, "Grade",
                              "nothing of this grade to draw");
            const auto count = ReadWeights(row.Text("Reward_value"));
            // daily adds 1 to the lower limit, so a count of 5 to 5 fails in the daily shop (6 >
            // 5) but passes in the guild shop. A single number instead of two limits is accepted
            // in the guild shop only.
            report.Expect(count.size() == 2 ? count[0] + daily <= count[1] : !daily && count.size() == 1, row,
                          "Reward_value", "the count needs a lowest and a higher limit");
            if (daily)
                early = early || (row.Int("Limit") <= 1 && row.Float("Per") > 0);
            else
                weighted += row.Float("Per") > 0;
        }
    report.Expect(early, ChartFile("Chart_DailyShop"), "new players find no goods");
    report.Expect(weighted >= 12, ChartFile("Chart_GuildShop"), "a day offers 12 goods");
}

void CheckQuests(DataReport& report)
{
    const ChartTable& quests = ChartManager::GetChart(Chart::Chart_Quest);
    std::set<int> kinds, guideMissions;
    // guide is the id that the next guide mission has to have.
    int growth = 0, guide = 1700;
    for (const ChartRow& row : quests) {
        const auto kind = static_cast<QuestSort>(row.Int("Kind"));
        const int mission = row.Int("Mission");
        kinds.insert(row.Int("Kind"));
        report.CheckText(row, "Mission", fmt::format("Quest_Ex_{}", mission), 1);
        report.Expect(row.Int("Value_1") >= 1, row, "Value_1", "a mission needs a target");
        // Missions 2 and 3 need exactly the text "1" in Max; all others pass.
        report.Expect(mission != 2 && mission != 3 ? true : row.Text("Max") == "1", row, "Max",
                      "this mission counts the highest map, not a sum");
        growth += kind == QuestSort::HNewGrowth ? row.Int("Score") : 0;
        if (kind == QuestSort::GuideMission) {
            // guide grows with every guide mission, whether the check holds or not, because
            // arguments are evaluated before the call. After 1700, 1701 and 1703, the row 1703 is
            // compared with 1702, and all later ones are reported as well.
            report.Expect(row.id == guide++, row, "ParserID", "guide missions follow each other from 1700");
            guideMissions.insert(mission);
        }
    }
    const std::string file = ChartFile("Chart_Quest");
    for (const int kind : {0, 1, 2, 4, 5, 7, 9, 10, 11, 13, 14})
        report.Expect(kinds.contains(kind), file, "the list of kind {} is empty", kind);
    report.Expect(growth >= 100, file, "the growth list gives only {} of 100 points", growth);
    // Missions are collected from guide rows alone, so a mission 31 or 32 of another kind does not
    // count here.
    report.Expect(guideMissions.contains(31) && guideMissions.contains(32), file,
                  "the guide teaches to lock and equip");
    // Both rows are asked for by number, so their kind, target and rewards have to stay as they
    // are.
    for (const int id : {606, 632})
        report.Expect(quests.Row(id).Int("Kind") == 8 && quests.Row(id).Int("Value_1") == 1 &&
                          ShopRules::GetRewards(Chart::Chart_Quest, id).size() == 2,
                      file, "the ad mission {} needs Kind 8, target 1 and two rewards", id);
}

void CheckPasses(DataReport& report)
{
    const ChartTable& passes = ChartManager::GetChart(Chart::Chart_Pass);
    std::set<int> types;
    // Gathers the types first, so that each pass is checked once and not once per level.
    for (const ChartRow& row : passes)
        types.insert(row.Int("Type"));
    for (const int type : types) {
        const auto kind = static_cast<PassKind>(type);
        const bool fixedSteps = kind == PassKind::Season || kind == PassKind::Event;
        // Passes that are neither of fixed steps nor of a hero are left out of the checks on
        // levels.
        if (!fixedSteps && !QuestHelper::IsHeroPassKind(kind))
            continue;
        const std::vector<int> ids = QuestHelper::GetPassIds(kind);
        for (size_t i = 0; i < ids.size(); ++i) {
            const ChartRow& row = passes.Row(ids[i]);
            // Ids are compared with the first one and levels with the position. If a pass starts
            // at 301, its third row has to be 303 with PassLv 3.
            report.Expect(row.id == ids[0] + static_cast<int>(i) && row.Int("PassLv") == static_cast<int>(i) + 1, row,
                          "PassLv", "ids and levels of a pass have no gaps");
            report.Expect(row.Int("Max") == static_cast<int>(ids.size()), row, "Max", "the pass has {} levels",
                          ids.size());
            // Score is a running total, so a step is the difference from the level before. The
            // first level is measured from 0.
            const int step = row.Int("Score") - (i ? passes.Row(ids[i - 1]).Int("Score") : 0);
            // Season and event passes may start at any score and then rise by 50, such as 0, 50,
            // 100. Hero passes need a first score above 0 and then any rise. The form is "{}"
            // because fmt checks forms while compiling, and this text is chosen at run time.
            report.Expect(fixedSteps ? i == 0 || step == 50 : step > 0, row, "Score", "{}",
                          fixedSteps ? "levels are 50 points apart" : "every level needs more points");
        }
        if (!fixedSteps)
            report.Expect(ChartManager::IsIDExist(Chart::Chart_Unit, type) &&
                              UnitHelper::GetUnitGrade(QuestHelper::GetHeroTypeFromPassKind(kind)) == UnitGrade::Unique,
                          passes.Row(ids[0]), "Type", "no Legend hero {}", type); // heroes' top grade is their third
    }
    for (const auto& [id, type] : {std::pair(201, 2), std::pair(301, 5)})
        report.Expect(passes.Row(id).Int("Type") == type, ChartFile("Chart_Pass"), "row {} is not of Type {}", id,
                      type);
    for (const char* column : {"Reward", "BP_Reward", "DP_Reward"})
        report.Expect(passes.Row(299).HasValue(column), passes.Row(299), column,
                      "the season's extra box has three rewards");
}

void CheckEvents(DataReport& report)
{
    for (const auto& [id, count] : {std::pair(200, 7), std::pair(201, 7), std::pair(901, 5)})
        report.Expect(ShopRules::GetContentsReward(id).size() == static_cast<size_t>(count),
                      ChartFile("Chart_ContentsReward"), "row {} needs {} rewards", id, count);

    int squares = 0, lines = 0, products = 0;
    // The condition picks the counter that Max is added to: Sort 0 cells, Sort 1 lines, anything
    // else products. One row can therefore stand for several cells.
    for (const ChartRow& row : ChartManager::GetChart(Chart::Chart_Bingo))
        (row.Int("Sort") == 0 ? squares : row.Int("Sort") == 1 ? lines : products) += row.Int("Max");
    // A card of 5 by 5 has 25 cells and 12 lines: 5 rows, 5 columns and 2 diagonals.
    report.Expect(squares >= 25 && lines >= 12 && products > 0, ChartFile("Chart_Bingo"),
                  "a card needs 25 cells and 12 lines, the shop a product; there are {}, {} and {}", squares, lines,
                  products);

    int step = 0, stars = 0;
    for (const ChartRow& row : ChartManager::GetChart(Chart::Chart_Board)) {
        // stars starts at 0, so the first row already needs an Etc of 1 or more. The rows have to
        // stand in the order of their ids.
        report.Expect(row.id == step++ && row.Int("Etc") > stars, row, "Etc", "steps count from 0, stars rise");
        stars = row.Int("Etc");
    }

    const ChartTable& cells = ChartManager::GetChart(Chart::Chart_BoardCell);
    // Follows Next from the start cell and counts the cells passed. A ring of 4 cells ends with
    // steps at 4. If the way turns in a circle that misses the start, such as 0, 1, 2, 1, the
    // limit stops it at 5, more than there are cells.
    size_t steps = 1;
    for (int cell = cells.Row(Quests::Board::STRAT).Int("Next"); cell != Quests::Board::STRAT && steps <= cells.size();
         cell = cells.Row(cell).Int("Next"))
        ++steps;
    report.Expect(steps <= cells.size(), cells.Row(Quests::Board::STRAT), "Next", "the way does not lead back here");

    int least = 0, most = 0;
    for (const ChartRow& row : ChartManager::GetChart(Chart::Chart_AbilityPage)) {
        const int from = row.Int("Min"), to = row.Int("Max");
        report.Expect(from >= 1 && from <= to, row, "Min", "1 <= Min <= Max");
        // The sums are the fewest and the most cells that all pages can fill together. Pages of
        // 100 to 150 and 50 to 100 give 150 to 250, and 225 lies between them.
        least += from;
        most += to;
    }
    report.Expect(least <= 225 && most >= 225, ChartFile("Chart_AbilityPage"),
                  "{} to {} abilities cannot fill the 225 cells", least, most);
}

void CheckGuild(DataReport& report)
{
    // The division drops the last three digits: 2005 gives 2, which belongs to Type 1.
    for (const ChartRow& row : ChartManager::GetChart(Chart::Chart_GuildStatue))
        report.Expect(row.id / 1000 == row.Int("Type") + 1, row, "Type", "ids begin with the sort: 1, 2 or 3 thousand");
    // Every one of the three sorts needs a row for each of the grades 1 to 3, nine pairs in all.
    for (int sort = 0; sort < 3; ++sort)
        for (int grade = 1; grade <= 3; ++grade)
            report.Expect(HasCollection(sort, grade), ChartFile("Chart_GuildStatue"), "no row of Type {}, Grade {}",
                          sort, grade);
}

} // namespace

// No step uses the results of another; they meet only in the report. A step that throws ends the
// whole run, as nothing is caught here.
void CheckGoods(DataReport& report)
{
    CheckDrops(report);
    CheckBoxes(report);
    CheckShop(report);
    CheckPlaces(report);
    CheckDailyGoods(report);
    CheckQuests(report);
    CheckPasses(report);
    CheckEvents(report);
    CheckGuild(report);
}
