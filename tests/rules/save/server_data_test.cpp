/*
 * Checks how a stored save is read, filled in, watched and written back. Text becomes a
 * ServerData, Check fills its gaps from the small tables of SaveCharts, and Json::Write gives text
 * that can be compared as a whole. InitializeNewAccount is the other way to a full save and also
 * sets the version and the equipment. An observer hears of changes only while their save is the
 * current one, so the order of Notes, SetCurrent and Check matters.
 */
#include "engine/json/json.h"
#include "rules/save/save_observer.h"
#include "save_charts.h"

namespace {

// Turns an observer's calls into lines, so a test can compare what was told and in which order. It
// registers itself and clears the place when it dies, so one at a time can listen.
class Notes final : public SaveObserver
{
public:
    Notes() { Set(this); }
    ~Notes() { Set(nullptr); }

    void ItemAdded(int64_t id) override { Note("item", id); }
    // Just the first id is noted, and front() needs a list that isn't empty.
    void ItemsRemoved(const std::vector<int64_t>& ids) override { Note("items gone", ids.front()); }
    void KelmirAdded(int64_t id) override { Note("part", id); }
    void KelmirsRemoved(const std::vector<int64_t>& ids) override { Note("parts gone", ids.front()); }
    void UnitAdded(UnitType t) override { Note("unit", static_cast<int64_t>(t)); }
    void HeroAdded(UnitType t) override { Note("hero", static_cast<int64_t>(t)); }
    void SaveChecked(const ServerData& save, const StarterGoods& starterGoods) override
    {
        // Taken during the call, since lists filled in after it would look just the same to a test
        // that reads the save later.
        complete = !save.KelmirData.l_h3.empty() && !save.QuestData.l_r3.empty();
        // Packs both ids into one number, with -1 for a missing one: weapon 0 and kelmir 0 give 0,
        // and neither gives -1 * 10 - 1 = -11.
        Note("checked", starterGoods.weapon.value_or(-1) * 10 + starterGoods.kelmir.value_or(-1));
    }

    void Note(const std::string& what, int64_t id) { lines.push_back(what + " " + std::to_string(id)); }

    std::vector<std::string> lines;
    bool complete = false;
};

} // namespace

class Save : public SaveCharts
{
};

TEST_F(Save, EmptyBecomesComplete)
{
    const ServerData save = Checked(*Json::Parse<ServerData>("{}"));
    EXPECT_EQ(save.lan, SystemLanguage::Korean);
    EXPECT_EQ(save.join, "05/15/2024 12:00:00");
    EXPECT_EQ(save.Version_Join, "1.7.0");
    // Check notes the version of joining but leaves this one, which InitializeNewAccount sets.
    EXPECT_EQ(save.Version, "");
    EXPECT_EQ(save.CostData.GetReward(RewardType::Ticket), 80);
    EXPECT_EQ(save.CostData.GetReward(RewardType::Sotang), 1);
    EXPECT_TRUE(save.HeroData.IsHero(UnitType::Hero_101));
    EXPECT_TRUE(save.HeroData.v_p);
    EXPECT_NE(save.HeroData.seed, 0);
    EXPECT_EQ(save.UnitData.units.size(), 7u);
    EXPECT_TRUE(save.UnitData.v2);
    EXPECT_EQ(save.ItemData.seq, 1);
    EXPECT_EQ(save.ItemData.l_items2.at(0).t, ItemType::Weapon_Basic);
    EXPECT_EQ(save.KelmirData.l_h3.at(0).t, KelmirType::Kelmir_1);
    EXPECT_EQ(save.QuestData.g_m.parserID, QuestType{1700});
    EXPECT_EQ(save.QuestData.bingo_26_10.l_b.size(), 25u);
    EXPECT_EQ(save.QuestData.board_26_10.idx, 48);
    EXPECT_EQ(save.QuestData.weeklyRank.tc, RewardType::Ticket);
    EXPECT_EQ(save.QuestData.GetTier(RankType::Rank_Ghost), RankTier::Bronze);
    EXPECT_FALSE(save.UserEquipped);

    // A second check changes nothing.
    EXPECT_EQ(Json::Write(Checked(save)), Json::Write(save));
}

// Gaps, unknown names and nulls must not fail the read. What the save holds wins over the starting
// goods, so five tickets stay five and don't become 80.
TEST_F(Save, OlderOneKeepsWhatItHas)
{
    const auto read = Json::Parse<ServerData>(
        R"({"join":"01/02/2023 03:04:05","lan":10,"Version_Join":"1.4.8","future":{"a":[1]},"PostData":null,)"
        R"("CostData":{"rewards":[{"t":3,"c":5,"new":1}],"piggy":null},"HeroData":{"l_h":[{"t":102,"l":3}],"v_p":false},)"
        R"("UnitData":{"units":[{"t":208,"l":9}]},"ItemData":{"seq":5,"Storage":3,"l_items2":[{"id":4,"t":201,"e":null}]},)"
        R"("KelmirData":{"seq":9,"l_h3":[{"id":7,"t":0},{"id":8,"t":1}]},)"
        R"("QuestData":{"l_r3":[{"t":2,"ti":3}],"daily":{"sort":7,"l_q":[{"t":999,"c":1},{"t":1,"c":4}],)"
        R"("l":"05/15/2024 00:00:01"}}})");
    ASSERT_TRUE(read);
    ServerData save = Checked(*read);
    EXPECT_EQ(save.lan, SystemLanguage::English);
    EXPECT_EQ(save.join, "01/02/2023 03:04:05");
    EXPECT_EQ(save.CostData.GetReward(RewardType::Ticket), 5);
    // Owning hero 102 is enough, so 101 isn't given as it is to an empty save.
    EXPECT_EQ(save.HeroData.l_h.size(), 1u);
    EXPECT_FALSE(save.HeroData.v_p);
    // The saved 208 keeps its place in front and the seven first units join it: 1 + 7 = 8.
    EXPECT_EQ(save.UnitData.units.size(), 8u);
    EXPECT_EQ(save.UnitData.units[0].l, 9);
    EXPECT_EQ(save.ItemData.l_items2.size(), 1u);
    // The saved Storage of 3 would leave 2; it is raised to 9999999, and one item takes one place.
    EXPECT_EQ(save.ItemData.GetStorageLeft(), 9999998);
    // Type 0 has no row in Chart_Kelmir, so one of the two parts is left.
    EXPECT_EQ(save.KelmirData.l_h3.size(), 1u);
    EXPECT_EQ(save.QuestData.GetTier(RankType::Rank_Infinity), RankTier::Dia);
    EXPECT_EQ(save.QuestData.GetTier(RankType::Rank_Multi), RankTier::Platinum);
    EXPECT_EQ(save.QuestData.daily.sort, QuestSort::Daily);
    // The list was stamped one second past midnight on the same day as now, so its counts aren't
    // started afresh.
    EXPECT_EQ(save.QuestData.daily.GetElement(QuestType{1}).c, 4);
    EXPECT_EQ(save.QuestData.daily.GetElement(QuestType{999}).c, 1) << "its row may come back";
    // Quest 1 stands at 4 of the 10 in its Value_1, and 999 has no row to take a reward from.
    EXPECT_TRUE(save.QuestData.daily.GetAllReward().empty());
}

TEST_F(Save, WrongTypesFailAsAWhole)
{
    // Wrong kinds at several depths, then a list at the top and text that breaks off.
    for (const char* text : {R"({"CostData":[]})", R"({"updateCount":"3"})", R"({"ItemData":{"l_items2":[7]}})",
                             R"({"join":"x","HeroData":{"l_h":[{"t":101,"l":"high"}]}})", "[]", "{"}) {
        ServerData save;
        save.join = "kept";
        EXPECT_EQ(Json::Read(text, save), JsonRead::Failed) << text;
        // The fourth text has a good join before the bad level, so a reader that wrote members as
        // it met them would leave x here.
        EXPECT_EQ(save.join, "kept");
    }
}

TEST_F(Save, NewAccountCanFight)
{
    ServerData save;
    EXPECT_THROW(save.InitializeNewAccount(now, ""), std::invalid_argument);
    save.InitializeNewAccount(now, "1.6.4");
    EXPECT_EQ(save.Version, "1.6.4");
    // A new account starts at Silver, while a save that Check fills in gets Bronze.
    EXPECT_EQ(save.QuestData.GetTier(RankType::Rank_Ghost), RankTier::Silver);
    const UserEquipped::Preset& preset = save.UserEquipped->GetPreset();
    EXPECT_EQ(preset.heroType, UnitType::Hero_101);
    EXPECT_EQ(preset.items[0], save.ItemData.l_items2[0].id);
    EXPECT_EQ(preset.kelmirs[0], save.KelmirData.l_h3[0].id);
    EXPECT_FALSE(save.UserEquipped->SanitizeForServerData(save));
}

TEST_F(Save, VersionsCompareByNumber)
{
    ServerData save;
    EXPECT_FALSE(save.IsVersionEqualOrHigher("1.2.3"));
    // As text 1.10.0 would come before 1.2.3; by number its 10 beats the 2. The first pair is
    // spelled out because the list takes its element type from it.
    for (const auto& [joined, newer] : {std::pair{"1.2.3", true}, {"1.10.0", true}, {"1.2.2", false}, {"1.2", false}}) {
        save.Version_Join = joined;
        EXPECT_EQ(save.IsVersionEqualOrHigher("1.2.3"), newer) << joined;
    }
}

TEST_F(Save, OnlyTheCurrentOneTellsAndOnceComplete)
{
    Notes notes;
    // No save is current yet, so neither this check nor the added item is told.
    ServerData others = Checked();
    others.ItemData.AddItem(ItemType::Axe, ItemGrade::Normal, 0);
    EXPECT_TRUE(notes.lines.empty());

    ServerData save;
    ServerData::SetCurrent(&save);
    save.Check(now);
    EXPECT_TRUE(notes.complete);
    EXPECT_EQ(notes.lines, std::vector<std::string>{"checked 0"});
    notes.lines.clear();

    others.HeroData.AddHero(UnitType::Hero_102, 1);
    // info() reaches the hero data of the current save. The second call finds the hero there and
    // adds no line.
    HeroData::info().AddHero(UnitType::Hero_102, 1);
    HeroData::info().AddHero(UnitType::Hero_102, 1);
    save.UnitData.AddUnit(UnitType{208}, 1);
    // The starting weapon took id 0, so this axe gets 1, the id removed next.
    save.ItemData.AddItem(ItemType::Axe, ItemGrade::Normal, 0);
    save.ItemData.RemoveItem({1});
    save.KelmirData.AddKelmir(KelmirType{1}, KelmirGrade::Normal, 1);
    save.Check(now);
    // Eight calls since the clear make six lines: the one on others and the repeated hero are
    // missing. The last check gives no goods, hence -11.
    EXPECT_EQ(notes.lines,
              (std::vector<std::string>{"hero 102", "unit 208", "item 1", "items gone 1", "part 1", "checked -11"}));
}

// The member names are a contract with stored saves and with the server.
TEST_F(Save, MemberNamesStay)
{
    // No check runs here, so the text shows plain defaults. An optional or a list needs one
    // element before the names inside it appear.
    ServerData save;
    save.PendingItemReroll.emplace().e.emplace_back();
    save.PendingKelmirReroll.emplace().l_e.emplace_back();
    save.UserEquipped.emplace().presets.emplace_back().skins.emplace_back();
    save.UserOption.emplace();
    save.UnitData.units.emplace_back();
    CostData& cost = save.CostData;
    cost.rewards.emplace_back();
    cost.l_Shop.emplace_back();
    cost.l_timer.emplace_back();
    cost.l_guildBox.emplace_back();
    cost.dailyShop.l_p.emplace_back();
    save.ItemData.l_collections.emplace_back();
    save.ItemData.l_itemScrolls.emplace_back();
    save.HeroData.l_h.emplace_back();
    save.HeroData.l_ab2.emplace_back();
    save.MapData.l_maps.emplace_back();
    save.MapData.arena.l_def.emplace_back().l_units.emplace_back();
    save.PostData.privatePosts.emplace_back();
    QuestData& quest = save.QuestData;
    quest.l_m.emplace_back();
    quest.l_r3.emplace_back();
    quest.l_hp.emplace_back();
    quest.daily.l_q.emplace_back();
    quest.bingo_26_10.shop.l_p.emplace_back();

    const std::string pass = R"({"score":0,"isD":false,"isB":false,"l_n":[],"l_b":[],"l_d":[]})";
    // Text of a quest list: elements go inside l_q, and more follows sort, where a list's extra
    // members are written. Without arguments it is {"l":"","l_q":[],"l_g":[],"sort":0}.
    const auto list = [](const char* more = "", const char* elements = "") {
        return std::string(R"({"l":"","l_q":[)") + elements + R"(],"l_g":[],"sort":0)" + more + "}";
    };
    const std::string withPass = R"(,"p":)" + pass + R"(,"last":)" + pass;
    // Whole text is compared, so the order of members counts too. Defaults other than zero show as
    // well, such as 300 for worth and -1 for the board's idx.
    const std::string expected =
        R"({"join":"","lan":0,"hasLan":false,"updateCount":0,"Version_Join":"","Version":"",)"
        R"("UnitData":{"units":[{"t":0,"l":0,"c":0}],"v2":false},)"
        R"("CostData":{"rewards":[{"t":0,"id":0,"e":0,"e2":0,"e3":0,"c":0,"data":""}],"l_Shop":[{"t":0,"c":0}],)"
        R"("l_Etc":[],"l_timer":[{"t":0,"l":"","c":0}],"l_period":[],)"
        R"("l_guildBox":[{"guildInDate":"","sender":"","idx":0,"time":""}],"l_shownPack":[],)"
        R"("piggy":{"l_p":"","k":0,"v":0},)"
        R"("dailyShop":{"i":0,"l_p":[{"p_id":0,"id":0,"id2":0,"id3":0,"c":0,"e":0,"b":0}],"l":"","r_c":0}},)"
        R"("ItemData":{"l_items2":[],"seq":0,"l_collections":[{"t":0,"e":0}],"l_itemScrolls":[{"sort":0,"c":0}],)"
        R"("l_sortLevels":[],"l_lock":[],"migrated_sortLv":false,"Storage":9999999},)"
        R"("QuestData":{"p":0,"w":0,"l":0,"login":"","l_m":[{"m":0,"c":0}],"l_r3":[{"t":0,"ti":0}],)"
        R"("rankRewardClaims":[],"weeklyRank":{"wk":0,"tc":0,"ts":0,"last":"","shop":{"l_p":[]},)"
        R"("claimedSeasons":[],"returned":0},)"
        R"("g_m":)" +
        list(R"(,"parserID":0)") + R"(,"seasonPass_26_10":)" + list((withPass + R"(,"extraBox":0)").c_str()) +
        R"(,"eventPass_26_03":)" + list(withPass.c_str()) + R"(,"n_h_26_10":)" + list() + R"(,"l_hp":[{"h":0,"p":)" +
        pass + R"(}],"guildQuest":)" + list() + R"(,"guildDailyQuest":)" + list() + R"(,"daily":)" +
        list("", R"({"t":0,"c":0,"g":false,"l":0})") + R"(,"weekly":)" + list() + R"(,"achievement":)" + list() +
        R"(,"bingo_26_10":{"MAX":25,"ticket":0,"seed":0,"l_p":[],"l_b":[],"r_cnt":0,"l_r":[],"i":0,"mission":)" +
        list(R"(,"buyTicket":0)") +
        R"(,"shop":{"l_p":[{"id":0,"cnt":0}]}},)"
        R"("board_26_10":{"d":0,"s":0,"idx":-1,"l_g":[],"mission":)" +
        list(R"(,"buyTicket":0)") +
        R"(},"_n":{"sort":0,"l":"","d":0},"_c":{"sort":0,"l":"","d":0},"month":0,"lastMonth":0},)"
        R"("MapData":{"l_maps":[{"id":0,"level":0,"w":0,"l":0,"wv":0,"rc":0,"p":0,"l_r":[],"r":0,"r_p":0,"e":0}],)"
        R"("p_s":0,"p_s_level":0,"m":0,)"
        R"("arena":{"score":0,"l_def":[{"idx":0,"l_units":[{"t":0,"l":0,"x":0,"y":0}]}],"l_atk":[]}},)"
        R"("HeroData":{"exp":0,"l_h":[{"t":0,"l":0,"c":0,"p":0}],"l_s":[],"l_ab2":[{"id":0,"t":0}],"seed":0,"r_c":0,)"
        R"("v_p":false},"KelmirData":{"seq":0,"l_h3":[],"l_lock":[]},)"
        R"("PostData":{"privatePosts":[{"postType":0,"shopID":0,"etc":0,"inDate":"","diaDoubled":false,"worth":300,)"
        R"("rewards":[]}],)"
        R"("claimedOrvaneMailIds":[],"claimedBackndDirectPostIds":[]},)"
        R"("UserOption":{"bgm":1,"sfx":1,"dmgTxt":true,"hideMonHp":false,"lan":10,"vibe":true,"low":false,"chat":true,)"
        R"("heroSelf":true,"autoKelmir":false,"autoBuff":false,"autoMerge":false,"speed":0,"map":[]},)"
        R"("UserEquipped":{"preset":0,"presets":[{"id":0,"heroType":0,"skins":[{"h":0,"s":0}],"units":[],"items":[],)"
        R"("kelmirs":[],"creatures":[],"pipes":[],"l_u":[]}]},"GameStartTicks":0,"GameStartMapId":0,"GameStartMoreGold":0,)"
        R"("PendingItemRerollId":0,"PendingItemReroll":{"id":0,"t":0,"g":0,"l":0,"awakening":0,"e":[{"i":0,"l":0}]},)"
        R"("PendingKelmirRerollId":0,)"
        R"("PendingKelmirReroll":{"id":0,"t":0,"g":0,"l":0,"m":0,"a_l":0,"r":0,"l_e":[{"m":0,"l":0}]}})";
    EXPECT_EQ(Json::Write(save), expected);
}
