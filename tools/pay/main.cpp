// pay: fights battles of all modes with the strongest teams at full speed, has the real service pay each as soon as it
// can be over, and fails when one is paid less than it has shown, or when less is counted for missions and boards. That
// may take luck, so it also fails when a battle had more chances to find something than the service believes.
// Beside each it prints what the service would pay a cheat who does nothing for hours, and then reports a hoard and all
// deeds.
#include "app/battles.h"
#include "battle/fighters/battle_entity.h"
#include "battle/game/game_manager.h"
#include "battle/maps/map_manager.h"
#include "core/core.h"
#include "core/events/event_manager.h"
#include "core/local/local_saving.h"
#include "core/popups/popup_common.h"
#include "core/popups/popup_manager.h"
#include "core/popups/popup_state.h"
#include "core/scenes/scene_manager.h"
#include "economy/client.h"
#include "engine/engine.h"
#include "engine/lists.h"
#include "engine/objects/world.h"
#include "engine/random/random.h"
#include "engine/storage/user_folder.h"
#include "engine/time/loop.h"
#include "field/records/team.h"
#include "field/records/unsent_results.h"
#include "rules/charts/chart_manager.h"
#include "rules/guild/guild_statue_helper.h"
#include "rules/heroes/hero_helper.h"
#include "rules/items/item_helper.h"
#include "rules/kelmir/kelmir_helper.h"
#include "rules/kelmir/room.h"
#include "rules/maps/battle_pay.h"
#include "rules/maps/map_helper.h"
#include "rules/pick.h"
#include "rules/quests/acts.h"
#include "rules/units/unit_helper.h"
#include "service/actions/finds.h"
#include "service/actions/reports.h"

#include <fmt/format.h>
#include <unistd.h>

#include <iostream>

namespace {

constexpr std::string_view kHelp = R"(Usage: pay --battles N [--map ID] [--seed S]
Fights N battles of each mode, or on one map, and prints for each how long it took by its own clock, how many rooms,
barrels and monsters it had of those that the service believes, what was found, and what would be paid to a patient liar.
Three teams take turns: any, one that lives on barrels, and one that brings gold. The end tells for each mode how near
its battles came to the limits.
)";

// Owned units get this level whichever team fights, so teams differ only in what they equip.
constexpr int kUnitLevel = 25;
constexpr auto kBestGrade = ItemGrade::Divine;

// Teams that gain the most of what the service limits. What a team leaves open is random, and all of the first team is.
struct Team
{
    // A hero left at None, a skin of 0 and an empty list mean that Equip draws at random. Of
    // `items`, only the first that fits a sort is worn.
    const char* name;
    UnitType hero{}; // an ally of his own, too
    int skin = 0;
    std::vector<UnitType> units{};
    std::vector<ItemType> items{};
    int itemAbility = 0; // on all items
    KelmirType body{};   // in every place
};
// Chosen by battle number modulo the size of this list, so a run needs at least three battles for
// each mode to see every team.
const Team kTeams[] = {
    {.name = "any"},
    {.name = "barrels",
     .hero = UnitType{107},
     .skin = 3021,
     .units = {UnitType{204}, UnitType{210}, UnitType{231}},
     .items = {ItemType{206}, ItemType{405}, ItemType{502}}},
    {.name = "gold", .items = {ItemType{405}}, .itemAbility = 22, .body = KelmirType{104}},
};

// Replaces all owned items by one new item for each sort that has any, and wears it. The preset
// refers to items by id, so each must be owned before it is worn.
void EquipItems(ItemData& owned, UserEquipped::Preset& worn, const Team& team)
{
    owned.l_items2.clear();
    owned.l_sortLevels.clear();
    for (const ItemSort sort : ItemHelper::GetAllItemSorts()) {
        // Serves twice: it lists all types of this sort, and finds the one that the team wants
        // among them.
        const auto fits = [sort](ItemType type) { return ItemHelper::GetItemSort(type) == sort; };
        const std::vector<ItemType> types = ItemHelper::GetAllItems(fits);
        if (types.empty())
            continue;
        const auto* wanted = FindIf(team.items, fits);
        ItemData::Item& item = owned.AddItem(wanted ? *wanted : PickOne(types), kBestGrade, 1);
        // The grade's own number is the strength of the ability here, so the best grade gives the
        // highest.
        if (team.itemAbility > 0)
            item.e = {{team.itemAbility, static_cast<int>(kBestGrade)}};
        worn.ChangeItem(sort, item.id);
        owned.SetSortLv(sort, ItemHelper::GetMaxLv(kBestGrade));
    }
}

// Fills each place of the three sorts with a new part. `place` is a reference into the preset, so
// storing the part's id there is what equips it.
void EquipParts(KelmirData& owned, UserEquipped::Preset& worn, const Team& team)
{
    constexpr int kBestRoll = 4;
    owned.l_h3.clear();
    for (const KelmirSort sort : {KelmirSort::Kelmir, KelmirSort::Creature, KelmirSort::Pipe})
        for (int64_t& place : *worn.GetEquippedIds(sort)) {
            const std::vector<KelmirType> types = KelmirHelper::GetAllKelmir(sort);
            if (types.empty())
                continue;
            // The team's body goes only into places of its own sort; the others get a random part
            // even for the gold team.
            const bool isWanted = KelmirHelper::GetSort(team.body) == sort;
            KelmirData::Kelmir& part = owned.AddKelmir(isWanted ? team.body : PickOne(types), KelmirGrade::Legendary,
                                                       HeroData::MAX_ACCOUNT_LV);
            part.r = kBestRoll;
            place = part.id;
        }
}

// Gives the player all that there is, at its strongest, and equips what the team says.
void Equip(ServerData& save, const Team& team)
{
    // Starting from empty data keeps heroes, skins and abilities from piling up, as this runs
    // again before every report.
    save.HeroData = {};
    save.HeroData.exp = 1'000'000'000;
    for (const UnitType hero : HeroHelper::GetAllHeroes())
        save.HeroData.l_h.push_back({hero, HeroHelper::HERO_MAX_LV, 0, 0});
    for (const int skin : HeroHelper::GetAllSkins())
        save.HeroData.l_s.push_back({skin});
    // Runs on across abilities, so that every point has a node of its own: an ability with a Max
    // of 3 takes nodes 1 to 3, and the next, with 2, takes 4 and 5.
    int node = 0;
    for (const ChartRow& ability : ChartManager::GetChart(Chart::Chart_AbilityPage))
        for (int i = 0; i < ability.Int("Max"); ++i)
            save.HeroData.LearnAbility(++node, ability.id);
    save.UnitData.units.clear();
    for (const UnitType type : UnitHelper::GetAllUnitsBySort(UnitSort::Unit, false))
        save.UnitData.units.push_back({type, kUnitLevel, 1});

    UserEquipped::Preset worn;
    worn.heroType = team.hero != UnitType::None ? team.hero : PickOne(HeroHelper::GetAllHeroes());
    // A hero without skins is left as he is, since there would be nothing to pick from.
    if (const std::vector<int> skins = HeroHelper::GetSkinList(worn.heroType); !skins.empty())
        worn.EquipSkin(worn.heroType, team.skin > 0 ? team.skin : PickOne(skins));
    // The pool for the free places: units of normal grade that the team doesn't name already.
    std::vector<UnitType> units = UnitHelper::GetAllUnitsBySort(UnitSort::Unit, false);
    std::erase_if(units, [&team](UnitType type) {
        return UnitHelper::GetUnitGrade(type) != UnitGrade::Normal || Contains(team.units, type);
    });
    worn.units = team.units;
    // The team's own units come first and random ones fill up. Each pick leaves the pool, so none
    // comes twice, and an empty pool ends the loop early. With three named units and room for
    // five, two are drawn.
    for (size_t count = UnitHelper::GetEquippedUnitCount(worn.heroType); worn.units.size() < count && !units.empty();) {
        worn.units.push_back(PickOne(units));
        std::erase(units, worn.units.back());
    }
    if (team.hero != UnitType::None)
        worn.l_u.push_back(team.hero);
    // A hero drawn twice is added once, so the list may end up shorter than the number of draws.
    for (int left = HeroHelper::UNION_EQUIP_MAX; left > 0; --left)
        AddOnce(worn.l_u, PickOne(HeroHelper::GetAllHeroes()));
    worn.Check();
    EquipItems(save.ItemData, worn, team);
    EquipParts(save.KelmirData, worn, team);
    // Stored last, because the preset is complete only after items and parts have put their ids
    // into it. It becomes the only preset.
    save.UserEquipped = UserEquipped();
    save.UserEquipped->presets = {worn};
}

// Names for the printed lines. Other rewards are named by grade or number in Name().
constexpr std::pair<RewardType, const char*> kNames[] = {
    {RewardType::Exp, "exp"}, {RewardType::Gold, "gold"}, {RewardType::Dia, "diamonds"}, {RewardType::Apple, "apples"}};

// Lists each mode that has a map at all, once and in the order of the maps, so AnyMap() finds at
// least one map for each.
std::vector<MapType> GetModes()
{
    std::vector<MapType> modes;
    for (const MapHelper::Data& map : MapHelper::GetAll())
        if (map.Type != MapType::None && map.Type != MapType::Arena && map.Type != MapType::PillBug)
            AddOnce(modes, map.Type);
    return modes;
}

int AnyMap(MapType mode)
{
    std::vector<int> maps;
    for (const MapHelper::Data& map : MapHelper::GetAll())
        if (map.Type == mode)
            maps.push_back(map.id);
    return PickOne(maps);
}

// Pointers to members, so that one loop can compare, print and tally the three counts.
constexpr std::pair<int Sources::*, const char*> kSources[] = {
    {&Sources::rooms, "rooms"}, {&Sources::barrels, "barrels"}, {&Sources::monsters, "monsters"}};

// The pairs are kept apart for each source: rooms may stem from one battle and barrels from
// another.
struct Tally // of one mode
{
    int battles = 0, unpaid = 0;
    Sources had, most; // each from the battle that came nearest to what the service believes
};

// Counts what the limits rest on. Who stays in an extraction run wins the most rooms.
class Chances final : public Component
{
public:
    // The counts are static so that Fight() can read them without holding the component. A new one
    // is created for each battle, which sets them back to zero.
    void OnCreated() override
    {
        barrels = rooms = 0;
        monsters = 0;
        EventManager::Add_Event(UEventType::OakBarrel_Broken, this, &Chances::BarrelBroken);
        EventManager::Add_Event(UEventType::KelmirOpen, this, &Chances::RoomWon);
        EventManager::Add_Event(UEventType::UnitReturned, this, &Chances::Fallen);
        EventManager::Add_Event(UEventType::ShowPopup, this, &Chances::Stay);
    }
    static inline int barrels, rooms;
    static inline float monsters;

private:
    void BarrelBroken() { ++barrels; }
    void RoomWon(RoomType, bool wasCleared)
    {
        // Adds one for a room that wasn't cleared before. In an extraction run a cleared room
        // counts again.
        rooms += !wasCleared || GameManager::mode().rooms == ModeRules::Rooms::Extraction; // where it is won once more
    }
    void Fallen(const BattleEntity* fighter)
    {
        // Only enemies that fall while there is a battle map count. One with a drop counts by its
        // worth, which may be a fraction, hence the float; others count as one.
        if (fighter->team == kEnemy && MapManager::battle())
            monsters += fighter->GetExtraData().drop ? fighter->GetExtraData().worth : 1;
    }
    void Stay(PopUpState popup, bool isShown)
    {
        // Declines the question whether to leave, one frame after it appears. The cast gives null
        // if the popup is gone by then or is of another type, and nothing happens.
        if (isShown && popup == PopUpState::Popup_WantExit)
            NextFrame(this, 1, [] {
                if (auto* question = dynamic_cast<Popup_Common*>(PopUpManager::GetPopup(PopUpState::Popup_WantExit)))
                    question->OnClick_No();
            });
    }
};
const AtStart chances{[] { Types::Add<Chances>(); }};

// Holds one player for the whole run. Fight() refits his save for each battle, while his clock
// runs on from report to report and the tallies grow until PrintTallies().
class Days
{
public:
    explicit Days(const std::filesystem::path& folder) : player(folder)
    {
        constexpr int kOwl = 1003; // brings gold
        // The service's guild gets this collection here and each team gets the same one in
        // Outfit(), so the battle and its pay rest on the same statues.
        collection.s = {{kOwl, GuildStatueHelper::MAX_LEVEL, 0}};
        collection.es = kOwl;
        player.FoundGuild(collection);
    }

    // Fights, and returns whether all was paid.
    bool Fight(int mapId, const Team& kind)
    {
        // Must come first: it fills the save from which Outfit() takes the loadout, and has the
        // service open the battle that is reported later.
        Enter(mapId, kind);
        GameManager::SetOutData(Outfit(mapId));
        // A reference, read again after the battle for the start time, the hero and the mode.
        const OutGameData& team = GameManager::outData();
        UserOption& option = LocalSaving::GetOption();
        option.speed = BattleSpeed::x3;
        option.dmgTxt = false; // which take a fifth of the time
        option.hideMonHp = true;
        SceneManager::ChangeScene_Sync(eSceneType::InGame);
        Loop::Step();
        World::SceneRoot().Add<Chances>();
        std::optional<GameResult> result;
        // Steps until the battle leaves a result. After kPatience frames the player gives up, and
        // the remaining frames give the result time to appear; without one the run ends with an
        // error.
        for (int frame = 0; frame < kLongest && !result; ++frame) {
            if (frame == kPatience)
                GameManager::GameEnd(EndResult::UserExit);
            Loop::Step();
            result = UnsentResults::Oldest();
        }
        if (!result)
            throw std::runtime_error(fmt::format("the battle on map {} finds no end", mapId));
        const double seconds = Time::RealNow() - team.startTime;
        // Without this the next battle would find this result as the oldest at its first step, and
        // end at once.
        UnsentResults::Delete(result->battleId);
        PopUpManager::HideAll();

        // Set before the pay is worked out and reported, so that both sides reckon with the same
        // number of ads.
        result->ads = Random::Int(0, 2);
        // Worked out before the report, because that changes the quests and victories on which the
        // pay depends.
        const auto shown =
            BattlePay::GetPay(*result, {player.save.QuestData.p, MapHelper::GetMaxClearedNormalStageExp()});
        // A copy, against which GetUncounted() measures what the report has added.
        const QuestData before = player.save.QuestData;
        std::string missing = GetMissing(shown, Report(*result, seconds));
        missing += GetUncounted(*result, before);
        // The cast drops fractions, so monsters worth 7.5 in all count as 7.
        const Sources had{Chances::rooms, Chances::barrels, static_cast<int>(Chances::monsters)};
        // The limits follow from the longest time that the service grants for these seconds, not
        // from the battle's own clock in the result.
        const Sources most = GetMostSources(*result, static_cast<int>(GetMostSeconds(mapId, seconds)));
        std::cout << fmt::format("{:4} {:7} {:3} {:4} {:4} s {:2} waves ", mapId, kind.name,
                                 static_cast<int>(team._hero.t), result->clear ? "won" : "lost", result->time,
                                 result->wave);
        Tally& tally = tallies[team.mapType()];
        for (const auto& [source, name] : kSources) {
            std::cout << fmt::format("{:3}/{} {} ", had.*source, most.*source, name);
            // More than the service believes possible counts as a failure, even if all was paid.
            if (had.*source > most.*source)
                missing += fmt::format("{} {} of {} ", had.*source - most.*source, name, had.*source);
            // Compares the shares had/most by cross-multiplying, which needs no division by a
            // limit of zero. 3 of 10 replaces 2 of 8, since 3 * 8 = 24 is at least 2 * 10 = 20. A
            // tally of 0 of 0 gives way to any battle.
            if (had.*source * tally.most.*source >= tally.had.*source * most.*source) {
                tally.had.*source = had.*source;
                tally.most.*source = most.*source;
            }
        }
        ++tally.battles;
        tally.unpaid += !missing.empty();
        std::cout << " " << Describe(result->found);
        // The honest report is done, so the liar starts a battle of his own, from a freshly
        // prepared save.
        Enter(mapId, kind);
        const int bosses = player.save.QuestData.GetMissionCount(Act::KillBoss);
        // Kept in a variable because the report must be over before the bosses are counted below;
        // the order in which arguments of one call are evaluated isn't fixed. What the liar gets
        // is only printed and never fails the run.
        const std::string hoard = Describe(Report(Invent(*result), kHours));
        std::cout << fmt::format("| a liar: {}{} bosses{}", hoard,
                                 player.save.QuestData.GetMissionCount(Act::KillBoss) - bosses,
                                 missing.empty() ? "" : "  NOT PAID: " + missing)
                  << std::endl;
        return missing.empty();
    }

    void PrintTallies() const
    {
        for (const auto& [mode, tally] : tallies) {
            std::cout << fmt::format("{}: {} battles, {} paid short", EnumName(mode), tally.battles, tally.unpaid);
            for (const auto& [source, name] : kSources)
                if (tally.had.*source > 0)
                    std::cout << fmt::format(", {} of {} {}", tally.had.*source, tally.most.*source, name);
            std::cout << "\n";
        }
    }

private:
    // In seconds: 14,400, by which the liar's clock moves on.
    static constexpr double kHours = 4 * 3600;
    // 432,000 frames, or two hours at 60 frames a second.
    static constexpr int kPatience = 2 * 60 * 60 * 60; // frames: the strongest team may never fall
    // Leaves 3,600 more frames after giving up for the result to arrive.
    static constexpr int kLongest = kPatience + 60 * 60;

    OutGameData Outfit(int mapId)
    {
        OutGameData team;
        team.mapId = mapId;
        team.level = Random::Int(0, team.mode().levels);
        // Assigns only the Loadout part, so the map and level set above remain. The map must be
        // set first, as mapType() is asked here.
        static_cast<Loadout&>(team) = Loadout::Equipped(*player.save.UserEquipped, team.mapType());
        team._speed = team._isApology = true;
        if (team.mode().isForTwo) { // where players bring two plain weapons and nothing else
            // Relies on the order of ItemSort: whatever comes after SubWeapon is taken off.
            std::erase_if(team.l_items, [](const ItemData::Item& item) {
                return ItemHelper::GetItemSort(item.t) > ItemSort::SubWeapon;
            });
            // Keeps nothing of the item but its type, so the best grade and the team's ability are
            // gone.
            for (ItemData::Item& item : team.l_items)
                item = {0, item.t, ItemGrade::Normal, 1, 0, {}};
            team.l_kelmir.clear();
            team.l_ab.clear();
            team.l_union.clear();
        }
        team.SetGuildStatues(collection, team.mapType());
        return team;
    }

    // The same battle as a cheat would report it, with the best of everything.
    static GameResult Invent(GameResult battle)
    {
        // How many items of each grade are claimed, and the id that each of them bears.
        constexpr int kMany = 100, kAnywhere = 121;
        battle.ads = 0;
        // Makes the id differ from that of the battle already reported.
        battle.battleId += "?";
        battle.record = std::numeric_limits<int64_t>::max();
        for (GameResult::Mission& mission : battle.listMission)
            mission.c = 1'000'000;
        // Added to the missions of the real battle, so bosses are claimed even where there were
        // none.
        battle.listMission.push_back({Act::KillBoss, 1'000'000});
        battle.found = {{.t = RewardType::Gold, .c = 1'000'000},
                        {.t = RewardType::Dia, .c = 1'000'000},
                        {.t = RewardType::Apple, .c = 1'000'000}};
        // Goes from the best grade down to 0, with a hundred single items for each.
        for (int grade = static_cast<int>(kBestGrade); grade >= 0; --grade)
            battle.found.insert(battle.found.end(), kMany,
                                {.t = RewardType::Item, .id = kAnywhere, .e = grade, .c = 1});
        return battle;
    }

    void Enter(int mapId, const Team& kind)
    {
        Prepare(kind);
        // Doubled braces stand for plain ones in the format, so map 7 gives {"mapId":7}.
        if (!player.Act("gamestart", fmt::format(R"({{"mapId":{}}})", mapId)))
            throw std::runtime_error(fmt::format("map {} is not open", mapId));
        if (MapHelper::GetData(mapId).mode().isForTwo)
            player.MeetPartner(mapId);
    }

    // Reports the result, and returns what was paid.
    std::vector<Reward> Report(const GameResult& result, double seconds)
    {
        // The clock must move before the report, so that the service sees the time as passed: 300
        // seconds for a battle of that length, or kHours for the liar.
        player.now = player.now.AddSeconds(seconds);
        // A refusal throws and so ends the whole run, unlike short pay, which is noted while the
        // battles go on.
        if (!player.Act("playmap", R"({"result":)" + Json::Write(result) + "}"))
            throw std::runtime_error(fmt::format("the battle on map {} is refused", result.mapID));
        // Names just the field that is read from the service's answer.
        struct Paid
        {
            std::vector<Reward> rewards;
            RECORD(rewards);
        } paid;
        Json::Read(player.result, paid);
        return paid.rewards;
    }

    // Gives the player every victory that opens something, and enough to pay for everything.
    void Prepare(const Team& kind)
    {
        player.Change([&kind](ServerData& save) {
            save.MapData.l_maps.clear();
            // Wins every level of every map except lessons, so that a start isn't refused for want
            // of an earlier victory.
            for (const MapHelper::Data& map : MapHelper::GetAll())
                for (int level = 0; !map.mode().isLesson && level < map.mode().levels; ++level) {
                    MapData::Map& won = save.MapData.l_maps.emplace_back();
                    won.id = map.id;
                    won.level = level;
                    won.w = 1;
                }
            // Emptied before each battle, so earlier pay doesn't pile up and each start has the
            // same tickets.
            save.CostData = {};
            save.CostData.SetReward({.t = RewardType::Ticket, .c = 80});
            Equip(save, kind);
        });
    }

    std::string GetUncounted(const GameResult& battle, const QuestData& before)
    {
        // Battles that don't count for missions and boards have nothing to compare.
        if (!BattlePay::Counts(battle))
            return "";
        std::string uncounted;
        // Compares the growth of each mission with what the battle did. If a mission went from 10
        // to 14 and the battle did 6, then 2 of 6 are missing.
        for (const auto& [mission, done] : battle.listMission)
            if (const int counted = player.save.QuestData.GetMissionCount(mission) - before.GetMissionCount(mission);
                counted >= 0 && counted < done) // an event that ends takes its count along
                uncounted += fmt::format("{} of {} for mission {} ", done - counted, done, static_cast<int>(mission));
        // The save keeps the record as a float, so the battle's is converted too. Both sides then
        // round alike, and large records don't fail for lost digits.
        const float record = player.save.MapData.GetMap(battle.mapID, battle.level)->r;
        if (record < static_cast<float>(battle.record))
            uncounted += fmt::format("a record of {}, kept as {:.0f} ", battle.record, record);
        return uncounted;
    }

    static std::string GetMissing(const std::vector<Reward>& shown, const std::vector<Reward>& paid)
    {
        std::string missing;
        // Like rewards are combined first, because each entry is set against the whole payment:
        // two entries of 30 gold would otherwise both be met by a single payment of 30.
        for (const Reward& reward : Reward::Combine(shown)) {
            if (reward.t == RewardType::RandScroll) // it is opened at once
                continue;
            int64_t left = reward.c;
            // Items must agree in grade as well; for other rewards type and id are enough. With 50
            // gold shown and 30 and 15 paid, 5 are missing. Paying more than was shown is no
            // failure.
            for (const Reward& one : paid)
                if (one.t == reward.t && one.id == reward.id && (one.t != RewardType::Item || one.e == reward.e))
                    left -= one.c;
            if (left > 0)
                missing += fmt::format("{} of {} {} ", left, reward.c, Name(reward));
        }
        return missing;
    }

    static std::string Name(const Reward& reward)
    {
        // Null for a type that isn't in kNames, which is then shown by its number.
        const auto* known = FindEntry(kNames, reward.t, &std::pair<RewardType, const char*>::first);
        return reward.t == RewardType::Item ? fmt::format("item/{}", reward.e)
               : known                      ? known->second
                                            : fmt::format("good {}", static_cast<int>(reward.t));
    }

    static std::string Describe(const std::vector<Reward>& found)
    {
        // Rewards with the same name add up, so items are counted by grade, whatever their id. The
        // map also sorts the names.
        std::map<std::string, int64_t> counts;
        for (const Reward& reward : found)
            counts[Name(reward)] += reward.c;
        std::string text;
        for (const auto& [name, count] : counts)
            text += fmt::format("{} {}  ", count, name);
        return text;
    }

    GuildStatueData collection;
    Client player;
    std::map<MapType, Tally> tallies;
};

} // namespace

int main(int count, char** arguments)
{
    // Battles start at 0, so leaving out that option prints the help.
    int battles = 0, onlyMap = 0, seed = 1;
    for (int i = 1; i < count; i += 2) {
        const std::string_view name = arguments[i];
        int* value = name == "--battles" ? &battles : name == "--map" ? &onlyMap : name == "--seed" ? &seed : nullptr;
        // An unknown name, or a last name without a value, ends with the help and exit code 2.
        if (!value || i + 1 == count) {
            std::cerr << kHelp;
            return 2;
        }
        *value = std::atoi(arguments[i + 1]);
    }
    // Also catches a value that is no number, which atoi turns into 0.
    if (battles < 1) {
        std::cerr << kHelp;
        return 2;
    }
    // Lets SDL run without a sound device. It must be set before SDL opens its audio.
    setenv("SDL_AUDIODRIVER", "dummy", 1);
    // The process id gives each run a folder of its own, so runs side by side don't share saves.
    const std::filesystem::path folder = std::filesystem::temp_directory_path() / fmt::format("pay-{}", getpid());
    SetUserFolder(folder);
    // Seeded before the first draw, as teams, maps, levels and ads all come from this generator.
    Random::Seed(static_cast<uint32_t>(seed));
    int exitCode = 0;
    try {
        RegisterEngineTypes();
        StartCore();
        // Nothing takes the place of the lobby, so the tool itself goes from one battle to the
        // next.
        SceneManager::insteadOfLobby = [] {};
        PlayByItself(Thumb::Clever, [] {});
        Days days(folder);
        // With --map there is one mode, and that very map is fought each time instead of a random
        // one.
        const std::vector<MapType> modes = onlyMap > 0 ? std::vector{MapHelper::GetData(onlyMap).Type} : GetModes();
        // One team fights all modes before the next takes its turn: battle 0 has "any", 1
        // "barrels", 2 "gold", and 3 "any" again.
        for (int i = 0; i < battles; ++i)
            for (const MapType mode : modes)
                exitCode |= !days.Fight(onlyMap > 0 ? onlyMap : AnyMap(mode),
                                        kTeams[static_cast<size_t>(i) % std::size(kTeams)]);
        // Reached only if no battle threw; after an error no tallies are printed.
        days.PrintTallies();
    } catch (const std::exception& failure) {
        std::cerr << "pay: " << failure.what() << "\n";
        exitCode = 1;
    }
    // Runs after success and after a caught error alike, when `days` with its player is already
    // destroyed.
    std::filesystem::remove_all(folder);
    return exitCode;
}
