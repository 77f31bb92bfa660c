// pay: fights battles of all modes with strong teams at full speed, has the real service pay each as soon as it can be
// over, and fails when one is paid less than it has shown.
//
// The service believes what was found as far as one battle in ten thousand gets (service/actions/finds.h). Who changes
// what lies on the maps runs some hundreds of these; the tests run a few.
#include "app/battles.h"
#include "battle/session/game_manager.h"
#include "battle/session/unsent_results.h"
#include "core/core.h"
#include "core/local/local_saving.h"
#include "core/popups/popup_manager.h"
#include "core/scenes/scene_manager.h"
#include "economy/client.h"
#include "engine/engine.h"
#include "engine/lists.h"
#include "engine/random/random.h"
#include "engine/storage/user_folder.h"
#include "engine/time/loop.h"
#include "rules/heroes/hero_helper.h"
#include "rules/items/item_helper.h"
#include "rules/maps/battle_pay.h"
#include "rules/maps/map_helper.h"
#include "rules/maps/map_levels.h"
#include "rules/pick.h"
#include "rules/units/unit_helper.h"

#include <fmt/format.h>
#include <unistd.h>

#include <iostream>

namespace {

constexpr std::string_view kHelp = R"(Usage: pay [--battles N] [--map ID] [--seed S]
Fights N battles (10), of all modes in turn or on one map, and prints for each how long it took and what was found.
)";

constexpr int kHeroLevel = 20, kUnitLevel = 25;
constexpr auto kBestGrade = ItemGrade::Divine;

// Any hero with any gear and units, each as strong as it gets.
OutGameData AnyStrongTeam(int mapId)
{
    OutGameData team;
    team.mapId = mapId;
    team.level = Random::Int(0, CountLevels(MapHelper::GetData(mapId).Type));
    team._hero = {PickOne(HeroHelper::GetAllHeroes()), kHeroLevel};
    for (const ItemSort sort : ItemHelper::GetAllItemSorts()) {
        const auto fits = [sort](ItemType type) { return ItemHelper::GetItemSort(type) == sort; };
        if (const std::vector<ItemType> types = ItemHelper::GetAllItems(fits); !types.empty())
            team.l_items.push_back({.id = 0, .t = PickOne(types), .g = kBestGrade, .l = 1, .e = {}});
        team.l_sortLevels.push_back({.sort = sort, .l = ItemHelper::GetMaxLv(kBestGrade)});
    }
    std::vector<UnitData::Unit> units;
    std::vector<UnitType> deck, types = UnitHelper::GetAllUnitsBySort(UnitSort::Unit, false);
    for (const UnitType type : types)
        units.push_back({type, kUnitLevel, 1});
    std::erase_if(types, [](UnitType type) { return UnitHelper::GetUnitGrade(type) != UnitGrade::Normal; });
    for (int slots = UnitHelper::GetEquippedUnitCount(team._hero.t); slots > 0 && !types.empty(); --slots) {
        deck.push_back(PickOne(types));
        std::erase(types, deck.back());
    }
    team.SetUnits(std::move(units), std::move(deck));
    return team;
}

constexpr std::pair<RewardType, const char*> kNames[] = {
    {RewardType::Exp, "exp"}, {RewardType::Gold, "gold"}, {RewardType::Dia, "diamonds"}};

// Of each mode in turn.
int AnyMap(int turn)
{
    std::vector<MapType> modes;
    for (const MapHelper::Data& map : MapHelper::GetAll())
        if (map.Type != MapType::None && map.Type != MapType::Arena && map.Type != MapType::PillBug &&
            map.Type != MapType::GuildDungeon) // which guests can't enter
            AddOnce(modes, map.Type);
    std::vector<int> maps;
    for (const MapHelper::Data& map : MapHelper::GetAll())
        if (map.Type == modes[static_cast<size_t>(turn) % modes.size()])
            maps.push_back(map.id);
    return PickOne(maps);
}

class Days
{
public:
    explicit Days(const std::filesystem::path& folder) : player(folder) {}

    // Whether it was paid whole.
    bool Fight(int mapId)
    {
        Prepare();
        if (!player.Act("gamestart", fmt::format(R"({{"mapId":{}}})", mapId)))
            throw std::runtime_error(fmt::format("map {} is not open", mapId));

        GameManager::SetOutData(AnyStrongTeam(mapId));
        OutGameData& team = GameManager::outData();
        team._speed = team._isApology = true;
        LocalSaving::GetOption().speed = BattleSpeed::x3;
        SceneManager::ChangeScene_Sync(eSceneType::InGame);
        std::optional<GameResult> result;
        for (int frame = 0; frame < kLongest && !result; ++frame) {
            Loop::Step();
            result = UnsentResults::Oldest();
        }
        if (!result)
            throw std::runtime_error(fmt::format("the battle on map {} finds no end", mapId));
        const double seconds = Time::RealNow() - team.startTime;
        UnsentResults::Delete(result->battleId);
        PopUpManager::HideAll();

        result->ads = Random::Int(0, 2);
        player.now = player.now.AddSeconds(seconds);
        const auto shown =
            BattlePay::GetPay(*result, {player.save.QuestData.p, MapHelper::GetMaxClearedNormalStageExp()});
        if (!player.Act("playmap", R"({"result":)" + Json::Write(*result) + "}"))
            throw std::runtime_error(fmt::format("the battle on map {} is refused", mapId));
        const std::string missing = GetMissing(shown);
        std::cout << fmt::format("{:4} {:3} {:5} {:4.0f} s {:2} waves {:2} rooms  {}{}", mapId,
                                 static_cast<int>(team._hero.t), result->clear ? "won" : "lost", seconds, result->wave,
                                 result->room, Describe(result->found), missing.empty() ? "" : "  NOT PAID: " + missing)
                  << std::endl;
        return missing.empty();
    }

private:
    static constexpr int kLongest = 60 * 60 * 60; // frames

    // Has won all that opens something, and can pay for all.
    void Prepare()
    {
        player.Change([](ServerData& save) {
            save.MapData.l_maps.clear();
            for (const MapHelper::Data& map : MapHelper::GetAll())
                for (int level = 0; map.Type != MapType::Tuto && level < CountLevels(map.Type); ++level) {
                    MapData::Map& won = save.MapData.l_maps.emplace_back();
                    won.id = map.id;
                    won.level = level;
                    won.w = 1;
                }
            save.CostData = {};
            save.CostData.SetReward({.t = RewardType::Ticket, .c = 80});
        });
    }

    std::string GetMissing(const std::vector<Reward>& shown) const
    {
        const std::vector<Reward> paid = ReadPaid();
        std::string missing;
        for (const Reward& reward : Reward::Combine(shown)) {
            if (reward.t == RewardType::RandScroll) // is opened at once
                continue;
            int64_t left = reward.c;
            for (const Reward& one : paid)
                if (one.t == reward.t && one.id == reward.id && (one.t != RewardType::Item || one.e == reward.e))
                    left -= one.c;
            if (left > 0)
                missing += fmt::format("{} of {} {} ", left, reward.c, Name(reward));
        }
        return missing;
    }

    std::vector<Reward> ReadPaid() const
    {
        struct Paid
        {
            std::vector<Reward> rewards;
            RECORD(rewards);
        } paid;
        Json::Read(player.result, paid);
        return paid.rewards;
    }

    static std::string Name(const Reward& reward)
    {
        const auto* known = FindEntry(kNames, reward.t, &std::pair<RewardType, const char*>::first);
        return reward.t == RewardType::Item ? fmt::format("item/{}", reward.e)
               : known                      ? known->second
                                            : fmt::format("good {}", static_cast<int>(reward.t));
    }

    static std::string Describe(const std::vector<Reward>& found)
    {
        std::map<std::string, int64_t> counts;
        for (const Reward& reward : found)
            counts[Name(reward)] += reward.c;
        std::string text;
        for (const auto& [name, count] : counts)
            text += fmt::format("{} {}  ", count, name);
        return text;
    }

    Client player;
};

} // namespace

int main(int count, char** arguments)
{
    int battles = 10, onlyMap = 0, seed = 1;
    for (int i = 1; i < count; i += 2) {
        const std::string_view name = arguments[i];
        int* value = name == "--battles" ? &battles : name == "--map" ? &onlyMap : name == "--seed" ? &seed : nullptr;
        if (!value || i + 1 == count) {
            std::cerr << kHelp;
            return 2;
        }
        *value = std::atoi(arguments[i + 1]);
    }
    setenv("SDL_AUDIODRIVER", "dummy", 1);
    const std::filesystem::path folder = std::filesystem::temp_directory_path() / fmt::format("pay-{}", getpid());
    SetUserFolder(folder);
    Random::Seed(static_cast<uint32_t>(seed));
    int exitCode = 0;
    try {
        RegisterEngineTypes();
        StartCore();
        SceneManager::insteadOfLobby = [] {};
        PlayByItself(Thumb::Clever, [] {});
        Days days(folder);
        for (int i = 0; i < battles; ++i)
            exitCode |= !days.Fight(onlyMap > 0 ? onlyMap : AnyMap(i));
    } catch (const std::exception& failure) {
        std::cerr << "pay: " << failure.what() << "\n";
        exitCode = 1;
    }
    std::filesystem::remove_all(folder);
    return exitCode;
}
