// A save comes from outside: no single number in it may crash or stop the game. What a rule can't work with is mended
// by Check or refused with an exception.
#include "engine/assets/asset_root.h"
#include "engine/json/json.h"
#include "paths.h"
#include "rules/charts/chart_manager.h"
#include "rules/heroes/hero_helper.h"
#include "rules/items/item_helper.h"
#include "rules/kelmir/kelmir_helper.h"
#include "rules/save/counter_types.h"
#include "rules/save/server_data.h"

#include <gtest/gtest.h>

#include <ctime>

namespace {

// One fixed moment for both filling and using the save, so its timers are the same on every run.
const DateTime now{2026, 10, 14, 12};

// Each call gets a Try of its own, so that a refusal doesn't skip the calls after it. A
// std::exception counts as a proper refusal; a crash or a thrown value of another type still fails
// the test.
template <class Call>
void Try(Call call)
{
    try {
        call();
    } catch (const std::exception&) { // refused
    }
}

// Only numbers that stand in the written text can be damaged, so the save is filled with at least
// one entry of many kinds.
ServerData RichSave()
{
    ServerData save;
    save.InitializeNewAccount(now, "1.7.0");
    // Left unset, the options would have no numbers in the text and Use would pass over them.
    save.UserOption.emplace();
    save.HeroData.AddHero(UnitType::Hero_102, 1);
    save.HeroData.LearnAbility(1, 1);
    save.ItemData.AddItem(ItemType::Axe, ItemGrade::Mystic, 1);
    save.KelmirData.AddKelmir(KelmirType::Kelmir_1, KelmirGrade::Legendary, 5).LvUp();
    save.CostData.ResetDailyShop(now, false, 50);
    save.CostData.DoTimer(TimerType::Ticket, now, 1);
    save.CostData.AddShopTimer(ShopID::AutoPack, now);
    save.QuestData._n.Attend(now);
    save.QuestData.AchieveMission(std::array{std::pair{MissionType{1}, 5}}, now);
    save.UserEquipped->ChangeUnion(0, UnitType::Hero_102);
    return save;
}

// What pages and battles ask of a save, and what actions do to it.
void Use(ServerData& save)
{
    // Check comes first because it does the mending. Should it throw, the calls below still run,
    // on the save as it was left.
    Try([&] { save.Check(now); });
    CostData& cost = save.CostData;
    Try([&] { cost.KillMon(1, now); });
    Try([&] { cost.GetTicket(now), cost.GetSotang(now), cost.BuyPiggyBank(); });
    for (const CostData::DailyShop::Product& product : cost.dailyShop.l_p)
        Try([&] { product.GetPrice(); });
    for (CostData::Timer& timer : cost.l_timer)
        Try([&] { timer.GetCount(now); });
    HeroData& heroes = save.HeroData;
    Try([&] { heroes.GetUnionGlobalDmgPer(), heroes.GetAbilityLeftCount(); });
    for (const HeroData::Ability& ability : heroes.l_ab2)
        Try([&] { ability.GetStatType(), ability.GetValue(); });
    for (ItemData::Item& item : save.ItemData.l_items2) {
        // Reading comes before Reroll, which draws new abilities and would hide the damaged ones.
        Try([&] { item.GetExtraAbilities(); });
        Try([&] { ItemHelper::GetName(item.t, item.g), ItemHelper::GetMainWeaponAtk(item.t, item.g, item.l, 0); });
        Try([&] { item.Reroll(); });
    }
    for (KelmirData::Kelmir& part : save.KelmirData.l_h3) {
        Try([&] { KelmirHelper::GetCappedExtraAbilities(part), part.GetMainStatValue(); });
        Try([&] { part.LvUp(), part.Reroll(); });
    }
    QuestData& quests = save.QuestData;
    Try([&] { quests.bingo_26_10.DrawBingo(), quests.bingo_26_10.GetBingoRewards(); });
    Try([&] { quests.bingo_26_10.ResetBingo(); });
    // Stands outside Try on purpose: a negative index must have been mended by now, and no
    // exception excuses it.
    EXPECT_GE(quests.board_26_10.idx, 0);
    for (QuestData::Attendance* attendance : {&quests._n, &quests._c}) {
        // 7 is a valid answer too: all seven gifts are taken and the day isn't over.
        const int day = attendance->GetDay(now); // a cell of the week
        EXPECT_TRUE(day >= 0 && day <= 7) << day;
    }
    for (const QuestSort sort : {QuestSort::Daily, QuestSort::SeasonPass, QuestSort::GuideMission})
        if (QuestData::Quest* quest = quests.GetQuest(sort))
            Try([&] { quest->GetAllReward(); });
    Try([&] { quests.seasonPass_26_10.GetLvAndMax(), quests.seasonPass_26_10.GetExtraBoxRewards(); });
    if (save.UserOption) {
        // Not wrapped either: options must always be mended into their ranges, never refused.
        save.UserOption->Check();
        const UserOption& option = *save.UserOption;
        EXPECT_TRUE(option.speed >= BattleSpeed::x1 && option.speed <= BattleSpeed::x3);
        EXPECT_TRUE(option.bgm >= 0 && option.bgm <= 1 && option.sfx >= 0 && option.sfx <= 1);
    }
    if (save.UserEquipped) {
        Try([&] { save.UserEquipped->SanitizeForServerData(save); });
        Try([&] { save.UserEquipped->GetEquippedUnits(save.UserEquipped->GetPreset().heroType); });
        Try([&] { save.UserEquipped->EquipUnit(UnitType{201}, UnitType{202}, UnitType::Hero_205); });
    }
}

// Every place in a text where a number is a value.
std::vector<std::pair<size_t, size_t>> Numbers(const std::string& json)
{
    std::vector<std::pair<size_t, size_t>> places;
    // Starts at 1 because the character before the number is looked at. In {"a":-12,"b":[3]} the
    // places are (5, 3) and (14, 1); the 12 alone is no place, as a minus stands before it.
    // Minutes and seconds in a time such as 12:00:00 follow a colon, so they count as well.
    for (size_t at = 1; at < json.size(); ++at) {
        const size_t length = json.find_first_not_of("-.0123456789", at) - at;
        if (length > 0 && std::string_view(":[,").find(json[at - 1]) != std::string_view::npos)
            places.emplace_back(at, length);
    }
    return places;
}

} // namespace

// Writes one full save as text, then replaces each number in turn by -1 and by 100000000, with all
// others left intact, reads the text back and runs the whole of Use on it.
TEST(DamagedSave, NoSingleNumberBreaksTheGame)
{
    // The game's own tables are wanted here; Reset drops what an earlier test has read.
    SetAssetRoot(GAME_ASSETS);
    ChartManager::Reset();
    const std::string json = Json::Write(RichSave());
    const auto places = Numbers(json);
    // If the text's form changed and few numbers were found, the loop would pass without testing
    // anything.
    ASSERT_GT(places.size(), 300u);
    for (const auto& [at, length] : places)
        for (const char* wrong : {"-1", "100000000"}) {
            const std::string damaged = json.substr(0, at) + wrong + json.substr(at + length);
            // Up to 60 characters before the number tell in a failure which value was damaged.
            const std::string place = json.substr(at < 60 ? 0 : at - 60, 60) + wrong;
            SCOPED_TRACE(place);
            const std::clock_t start = std::clock(); // of the processor: other programs don't count
            // A text that isn't accepted at all gives no save, which is a refusal too. An
            // exception from Parse is not caught here.
            if (std::optional<ServerData> save = Json::Parse<ServerData>(damaged))
                Use(*save);
            // A loop that runs as often as a damaged count says would show up here.
            EXPECT_LT(std::clock() - start, CLOCKS_PER_SEC);
        }
    ChartManager::Reset();
}
