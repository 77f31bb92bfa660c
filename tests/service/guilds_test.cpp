// Players of one service found a guild, lead it and leave it, bring it goods and get theirs.
#include "rules/guild/guild_rules.h"
#include "rules/guild/guild_shop.h"
#include "rules/guild/guild_statue_data.h"
#include "rules/main_ui_helper.h"
#include "rules/shared/guilds.h"
#include "rules/text/server_zone.h"
#include "service_fixture.h"

#include <fstream>

namespace {

// Plays the life of guilds through the service's calls: founding, joining, leading, donating,
// buying, the weekly dungeon and its prizes. Account calls are judged by their HTTP status, guild
// functions called with Ask by their text, and game actions by their error or by what they change
// in the member's save. Several deeds take two steps, where Ask returns a proof and a game action
// then uses it up. The clock is part of most tests, so days and service.json have to change
// together through GoTo. Some states are written straight into service.db.
class GuildServiceTest : public ServiceTest
{
protected:
    struct Member : Player
    {
        std::string inDate, name; // the id by which others know him
    };

    // Has to equal the number in service.json, since Now reckons with it. It starts at 1, so
    // NewMember can step back to 0.
    int days = 1;
    GuildServiceTest() { GoTo(1); } // today's accounts may not join

    // Takes an absolute number, so callers write days + 7 for a week later. A smaller one turns
    // the clock back, which some tests do on purpose.
    void GoTo(int newDays)
    {
        days = newDays;
        std::ofstream(folder / "service.json") << R"({"days":)" << days << "}";
    }
    // The service's time as the test reckons it, in the server's zone. Shop days and weeks have to
    // be taken from here and not from the real clock.
    DateTime Now() const { return ServerZone::FromUtc(DateTime::UtcNow()).AddDays(days); }

    // Has an account since yesterday, and diamonds.
    Member NewMember(const std::string& name)
    {
        // The account is made a day early and the clock then put back, for instance from 5 to 4 to
        // 5, so the day is unchanged for the caller.
        GoTo(days - 1);
        Member member{NewPlayer(), "", name};
        GoTo(days + 1);
        // A player from NewPlayer alone won't do: he gets GuildForbidden when he tries to found a
        // guild.
        Account(member, "change-to-federation", R"({"provider":"google","token":")" + name + "\"}");
        Account(member, "nickname", R"({"nickname":")" + name + "\"}");
        member.inDate = Account(member, "user")["json"]["row"]["inDate"].Text();
        Change(member, [](ServerData& save) { save.CostData.SetReward({.t = RewardType::Dia, .c = 1'000'000}); });
        return member;
    }
    // Serves for guilds as well as members, as both are named by an inDate.
    static std::string In(const std::string& inDate) { return R"({"inDate":")" + inDate + "\"}"; }
    int Status(const Player& player, const std::string& call, const std::string& body = "{}")
    {
        return Account(player, call, body)["statusCode"].ToInt();
    }
    JsonValue Guild(const Player& player) { return Account(player, "guild")["json"]; }
    std::string GuildId(const Player& player) { return std::string(Guild(player)["guild"]["inDate"].Text()); }
    std::string Master(const Player& player) { return std::string(Guild(player)["guild"]["masterNickname"].Text()); }
    // The parameters go right behind the action, so they must begin with a comma, as in ,"idx":0.
    // A refusal comes back as text beginning with ERROR:, and parsing that as JSON yields nothing
    // useful.
    std::string Ask(const Player& player, const std::string& action, const std::string& parameters = "")
    {
        return Function(player, "GetKeyNew", R"({"action":")" + action + "\"" + parameters + "}");
    }

    void Found(Member& master, const std::string& name = "Oaks")
    {
        Act(master, "createguildgame", R"({"name":")" + name + "\"}");
    }
    // The first player must be the guild's master. The ASSERTs leave this helper but not the test,
    // so a failed join also shows in what follows.
    void Join(Player& master, const Member& member)
    {
        // The activity is a JSON text inside JSON, hence the escaped quotes. It claims hero 104,
        // which IsJoinedLedAndLeft finds replaced by the one he has.
        const std::string look = R"("{\"hero\":104,\"lan\":23}")";
        ASSERT_EQ(Status(member, "guild-apply", R"({"inDate":")" + GuildId(master) + R"(","activity":)" + look + "}"),
                  200);
        ASSERT_EQ(Status(master, "guild-answer", R"({"approve":true,"inDate":")" + member.inDate + "\"}"), 200);
    }
    int64_t Dia(const Player& player) { return player.save.CostData.GetReward(RewardType::Dia); }
};

TEST_F(GuildServiceTest, FoundsAGuildForItsPriceOrNotAtAll)
{
    Player guest = NewPlayer();
    Member ann = NewMember("Ann"), bo = NewMember("Bo"), cy = NewMember("Cy");
    Found(ann);
    EXPECT_EQ(Dia(ann), 1'000'000 - GuildRules::GUILD_CREATE_COST);
    // Less than a guild costs, but all else is in order, so his case can fail for the price alone.
    Change(cy, [](ServerData& save) { save.CostData.SetReward({.t = RewardType::Dia, .c = 29'999}); });
    // Each case breaks one rule: a guest, a founder who already has a guild, a name that differs
    // from Oaks in case only, markup, a leading space, a single letter, and too few diamonds.
    struct
    {
        Player& player;
        std::string name, error;
    } const cases[] = {
        {guest, "Elms", "GuildForbidden"}, {ann, "Elms", "GuildAlreadyJoined"}, {bo, "OAKS", "GuildNameDuplicate"},
        {bo, "<b>Elms", "InvalidRequest"}, {bo, " Elms", "InvalidRequest"},     {bo, "E", "InvalidRequest"},
        {cy, "Elms", "NotEnoughItem"},
    };
    for (const auto& [player, name, error] : cases) {
        EXPECT_EQ(Send(player, "createguildgame", R"({"name":")" + name + "\"}").error, error) << name;
        // A refused founding leaves no guild behind, whichever check stopped it.
        EXPECT_EQ(Status(ann, "guild-info", R"({"name":"Elms"})"), 404) << error;
    }
}

TEST_F(GuildServiceTest, IsJoinedLedAndLeft)
{
    Member ann = NewMember("Ann"), bo = NewMember("Bo"), cy = NewMember("Cy");
    Found(ann);
    const std::string guild = In(GuildId(ann));
    EXPECT_EQ(Account(bo, "guild-list")["json"]["rows"].List().size(), 1u);

    EXPECT_EQ(Status(bo, "guild-apply", guild), 200);
    EXPECT_EQ(Status(bo, "guild-apply", guild), 409);
    EXPECT_EQ(Status(bo, "guild-apply", In("none")), 404);
    // Matches the start of a name whatever its case: "oa" finds Oaks, "aks" doesn't, and an empty
    // text finds nothing rather than everything.
    const auto found = [&](const char* start) {
        return Account(bo, "guild-search", R"({"name":")" + std::string(start) + "\"}")["json"]["rows"].List().size();
    };
    EXPECT_EQ(found("oa"), 1u);
    EXPECT_EQ(found("aks"), 0u);
    EXPECT_EQ(found(""), 0u);
    EXPECT_EQ(Status(bo, "guild-applicants"), 404);
    EXPECT_EQ(Account(ann, "guild-applicants")["json"]["rows"].List().size(), 1u);
    // Refusing removes the application, so approving it afterwards finds none.
    EXPECT_EQ(Status(ann, "guild-answer", R"({"approve":false,"inDate":")" + bo.inDate + "\"}"), 200);
    EXPECT_EQ(Status(ann, "guild-answer", R"({"approve":true,"inDate":")" + bo.inDate + "\"}"), 404);
    Join(ann, bo);
    // Approving somebody who is already a member succeeds again, so a master whose connection
    // broke can repeat the call.
    EXPECT_EQ(Status(ann, "guild-answer", R"({"approve":true,"inDate":")" + bo.inDate + "\"}"), 200)
        << "the first answer was lost";
    Join(ann, cy);
    EXPECT_EQ(Guild(cy)["members"].List().size(), 3u);
    // The looks are one JSON text kept with the guild, by nickname, so they are parsed a second
    // time here.
    const JsonValue looks = *Json::Parse<JsonValue>(Guild(ann)["guild"]["act"].Text());
    EXPECT_EQ(looks["Cy"]["lan"].ToInt(), 23) << "already before he looks at it";
    EXPECT_EQ(looks["Cy"]["hero"].ToInt(), 101) << "the one he has";
    EXPECT_EQ(Status(bo, "guild-apply", guild), 412);

    // Only the master leads, and he can't just go.
    for (const char* call : {"guild-applicants", "guild-expel", "guild-nominate", "guild-country"})
        EXPECT_EQ(Status(bo, call, In(cy.inDate)), 403) << call;
    // While others remain, the master has to name a successor first. Afterwards he leaves like any
    // member.
    EXPECT_EQ(Status(ann, "guild-leave"), 412);
    EXPECT_EQ(Status(ann, "guild-expel", In(ann.inDate)), 404);
    EXPECT_EQ(Status(ann, "guild-nominate", In(bo.inDate)), 200);
    EXPECT_EQ(Master(cy), "Bo");
    EXPECT_EQ(Status(ann, "guild-leave"), 200);
    EXPECT_EQ(Status(ann, "guild"), 404);
    EXPECT_EQ(Status(ann, "guild-apply", guild), 403) << "not on the same day";
    // Leaving keeps Ann from applying for the rest of the day. Being expelled doesn't do that to
    // Cy.
    EXPECT_EQ(Status(bo, "guild-expel", In(cy.inDate)), 200);
    EXPECT_EQ(Status(cy, "guild-apply", guild), 200) << "he did not leave by himself";
    EXPECT_EQ(Status(bo, "guild-leave"), 200);
    // Cy's application is still open here and doesn't keep the guild alive.
    EXPECT_EQ(Status(cy, "guild-info", guild), 404) << "the last takes it with him";
    GoTo(days + 1);
    // A day later Ann may have a guild again, and the name Oaks is free.
    Found(ann, "Oaks");
}

TEST_F(GuildServiceTest, AlwaysHasAMasterWhoIsThere)
{
    Member ann = NewMember("Ann"), bo = NewMember("Bo"), cy = NewMember("Cy");
    Found(ann);
    Join(ann, bo);
    Join(ann, cy);
    // The service is down while the eight days pass, and a new one then opens the same folder.
    // Days on which nobody could come must not count against the master.
    service.reset();
    GoTo(days + 8);
    service = std::make_unique<LocalService>(folder);
    Refresh(cy);
    EXPECT_EQ(Master(cy), "Ann") << "nobody could come";
    // Renews Ann's last visit. The six days that follow are too few to lose the lead.
    Refresh(ann);
    GoTo(days + 6);
    Refresh(cy);
    EXPECT_EQ(Master(cy), "Ann") << "she may be on holiday";
    // Eight days are enough, but Cy's last Refresh is as old, so there is nobody to take over.
    GoTo(days + 8);
    EXPECT_EQ(Master(cy), "Ann") << "nobody else was there either";
    // Bo has been away for long as well. He still keeps the lead at first, because he has only
    // just been chosen.
    EXPECT_EQ(Status(ann, "guild-nominate", In(bo.inDate)), 200);
    EXPECT_EQ(Master(ann), "Bo") << "she may want to leave";
    GoTo(days + 8);
    // Now somebody was there while the master stayed away, and the lead passes to him.
    Refresh(cy);
    EXPECT_EQ(Master(ann), "Cy");
    Refresh(ann);
    Refresh(bo);
    EXPECT_EQ(Master(ann), "Cy") << "it stays his";
    // When the master's account goes, the guild stays and another member leads it.
    EXPECT_EQ(Status(cy, "withdraw"), 200);
    EXPECT_EQ(Master(bo), "Ann");
    EXPECT_EQ(Guild(bo)["members"].List().size(), 2u);
    Status(ann, "withdraw");
    Status(bo, "withdraw");
    // With its last members gone the guild is gone too, so a newcomer finds the list empty.
    Member dee = NewMember("Dee");
    EXPECT_TRUE(Account(dee, "guild-list")["json"]["rows"].List().empty());
}

TEST_F(GuildServiceTest, GrowsByWhatMembersBring)
{
    Member ann = NewMember("Ann"), bo = NewMember("Bo");
    EXPECT_EQ(Send(bo, "guilddonate", R"({"cnt":1})").error, "NotGuildMember");
    EXPECT_EQ(Send(bo, "dotimer", R"({"timerType":47})").error, "NotGuildMember");
    Found(ann);
    Join(ann, bo);
    const int64_t before = Dia(bo);
    const Answer donated = Send(bo, "guilddonate", R"({"cnt":9})");
    // The answer carries a proof of the donation, made by the service.
    EXPECT_FALSE(donated.result.GuildContributionProof.empty());
    Take(bo, donated);
    EXPECT_EQ(Dia(bo), before - 9 * GuildRules::GUILD_DONATE_COST);
    // 9 were accepted, yet 2 more are not, so the limit counts what he has already given. The last
    // number is the largest int, where adding those 9 would overflow.
    for (const char* count : {"-1", "0", "2", "2147483647"})
        EXPECT_EQ(Send(bo, "guilddonate", R"({"cnt":)" + std::string(count) + "}").error, "InvalidRequest") << count;
    Act(bo, "dotimer", R"({"timerType":47})");
    EXPECT_EQ(Send(bo, "dotimer", R"({"timerType":47})").error, "InvalidRequest");
    Act(bo, "getquestelementreward", R"({"sort":13,"questType":1301})"); // for the check-in

    // Ann's call brings nothing herself and just returns the totals. Bo's donation makes 900, his
    // check-in and the quest reward 10 each.
    const JsonValue totals = *Json::Parse<JsonValue>(Ask(ann, "ApplyGuildContribution"));
    EXPECT_EQ(totals["totalGoods1Amount"].ToInt(), 900 + 10 + 10);
    EXPECT_EQ(totals["totalGoods3Amount"].ToInt(), 900);
    EXPECT_EQ(totals["guildQuestPoint"].ToInt(), 5);
    EXPECT_EQ(Guild(ann)["members"].List()[1]["totalGoods1Amount"].ToInt(), 920);

    // He can only show what he owns, and his attendance is counted by the guild.
    const auto look = Json::Parse<GuildMemberActivity>(
        Ask(bo, "UpdateGuildActivity", R"(,"activity":"{\"hero\":104,\"att\":99,\"lv\":99,\"mw\":111,\"sw\":5}")"));
    ASSERT_TRUE(look);
    EXPECT_EQ(look->hero, 101);
    EXPECT_EQ(look->att, 1);
    EXPECT_LT(look->lv, 9);
    EXPECT_EQ(look->mw, 111);
    EXPECT_EQ(look->sw, 0);
    // What the guild keeps for others to see is the corrected look, not the one he sent.
    const auto looks = *Json::Parse<JsonValue>(Guild(ann)["guild"]["act"].Text());
    EXPECT_EQ(looks["Bo"]["att"].ToInt(), 1);

    Status(bo, "guild-leave");
    // Once he is out, his contribution can't be applied again.
    EXPECT_EQ(Ask(bo, "ApplyGuildContribution"), "ERROR:ProofAlreadyUsed");
    EXPECT_EQ(Guild(ann)["guild"]["totalGoods1Amount"].ToInt(), 920) << "what he brought stays";
}

TEST_F(GuildServiceTest, GivesWhatWasClaimedOnce)
{
    Member ann = NewMember("Ann"), bo = NewMember("Bo");
    Found(ann);
    Join(ann, bo);

    // A good of the shop can only be bought on the day for which it was claimed.
    const std::string today = Now().ToText("yyyy-MM-dd");
    const std::string slot = R"(,"idx":0,"day":")" + today + "\"";
    const auto buy = [](const std::string& proof, int idx = 0) {
        return R"({"idx":)" + std::to_string(idx) + R"(,"proof":")" + proof + "\"}";
    };
    // A proof holds for one member, one place in the shop and one day. The lines below try it
    // without coins, with another place and by another member.
    const std::string proof = Ask(bo, "BuyGuildShop", slot);
    // Being refused for lack of coins doesn't use up the proof, since the same one buys the good
    // further down.
    EXPECT_EQ(Send(bo, "buyguildshop", buy(proof)).error, "NotEnoughItem");
    for (Member* member : {&ann, &bo})
        Change(*member, [](ServerData& save) { save.CostData.SetReward({.t = RewardType::GuildShopCoin, .c = 1000}); });
    EXPECT_EQ(Send(bo, "buyguildshop", buy("")).error, "InvalidRequest");
    EXPECT_EQ(Send(bo, "buyguildshop", buy(proof, 1)).error, "InvalidRequest");
    EXPECT_EQ(Send(ann, "buyguildshop", buy(proof)).error, "InvalidRequest");
    EXPECT_EQ(Ask(bo, "BuyGuildShop", R"(,"idx":3,"day":")" + today + "\""), "ERROR:InvalidRequest") << "level 3";
    EXPECT_EQ(Ask(bo, "BuyGuildShop", R"(,"idx":-1,"day":")" + today + "\""), "ERROR:InvalidRequest");
    EXPECT_EQ(Ask(bo, "BuyGuildShop", R"(,"idx":0,"day":"2020-01-01")"), "ERROR:GuildShopDayOver");
    Act(bo, "buyguildshop", buy(proof));
    // The goods follow from the guild's id and the day, so the test can work out the price itself.
    // This has to happen before the clock moves on.
    const GuildShopProduct good = GuildShop::GetGuildShopProducts(GuildId(bo), Now())[0];
    EXPECT_EQ(bo.save.CostData.GetReward(RewardType::GuildShopCoin), 1000 - good.GetPrice());
    EXPECT_EQ(Send(bo, "buyguildshop", buy(proof)).error, "InvalidRequest") << "once a day";
    GoTo(days + 1);
    EXPECT_EQ(Send(bo, "buyguildshop", buy(proof)).error, "InvalidRequest") << "another good stands there now";

    // More places: the game action takes the price and adds them at once.
    const auto expand = [](const std::string& claim) { return R"({"cnt":10,"proof":")" + claim + "\"}"; };
    EXPECT_EQ(Ask(bo, "ExpandGuildMember", R"(,"currentMax":10)"), "ERROR:NotGuildMaster");
    // The claim alone changes nothing: there are still 10 places until the game action has taken
    // the 30,000 diamonds, and then there are 20.
    const std::string places = Ask(ann, "ExpandGuildMember", R"(,"currentMax":10)");
    EXPECT_EQ(Guild(ann)["guild"]["maxMemberCount"].ToInt(), 10);
    const int64_t before = Dia(ann);
    Act(ann, "expandguildmembergame", expand(places));
    EXPECT_EQ(Dia(ann), before - 30'000);
    EXPECT_EQ(Guild(bo)["guild"]["maxMemberCount"].ToInt(), 20);
    EXPECT_EQ(Send(ann, "expandguildmembergame", expand(places)).error, "InvalidRequest");

    // Gifts for the week's points.
    EXPECT_EQ(Ask(bo, "ClaimGuildQuestScoreReward", R"(,"idx":0)"), "ERROR:InvalidRequest");
    // Writes the points directly. Before this the same claim was refused.
    Database(folder / "service.db").Do("UPDATE guild SET points = 60");
    // The body has the same form as for the shop, an idx and a proof. The proofs are not
    // interchangeable: the shop's is refused here.
    const std::string score = buy(Ask(bo, "ClaimGuildQuestScoreReward", R"(,"idx":0)"));
    EXPECT_EQ(Send(bo, "getguildquestscorereward", buy(proof)).error, "InvalidRequest");
    Act(bo, "getguildquestscorereward", score);
    EXPECT_EQ(Send(bo, "getguildquestscorereward", score).error, "InvalidRequest");
    // The points belong to their week, so a week later there is nothing to claim.
    GoTo(days + 7);
    EXPECT_EQ(Ask(bo, "ClaimGuildQuestScoreReward", R"(,"idx":0)"), "ERROR:InvalidRequest") << "a new week";
}

TEST_F(GuildServiceTest, CollectsStatuesForItsRunes)
{
    Member ann = NewMember("Ann"), bo = NewMember("Bo");
    Found(ann);
    Join(ann, bo);
    // Returns the guild's collection as this player sees it. The result is dereferenced unchecked,
    // so the player must be in a guild.
    const auto collection = [this](const Player& player) {
        return *Json::Parse<GuildStatueData>(Ask(player, "ApplyGuildCollectionRewards"));
    };
    Database file(folder / "service.db");
    // Five draws take 1500 and leave 299, one short of the 300 for another.
    file.Do("UPDATE guild SET runes = 1799");
    EXPECT_EQ(Ask(bo, "GachaGuildCollection", R"(,"count":5)"), "ERROR:NotGuildMaster");
    // Refused for its count before the runes matter, otherwise the error would be NotEnoughItem.
    EXPECT_EQ(Ask(ann, "GachaGuildCollection", R"(,"count":1000)"), "ERROR:InvalidRequest");
    const JsonValue drawn = *Json::Parse<JsonValue>(Ask(ann, "GachaGuildCollection", R"(,"count":5)"));
    EXPECT_EQ(drawn["results"].List().size(), 5u);
    EXPECT_EQ(drawn["totalGoods3Amount"].ToInt(), 299);
    EXPECT_EQ(Ask(ann, "GachaGuildCollection", R"(,"count":1)"), "ERROR:NotEnoughItem");
    // Adds up the entries of the three lists instead of counting them, since the same piece may be
    // drawn twice. The sum has to be the five drawn.
    GuildStatueData owned = collection(bo);
    int pieces = 0;
    for (const auto* list : {&owned.s, &owned.p, &owned.a})
        for (const GuildCollectionItem& item : *list)
            pieces += item.l + item.c;
    EXPECT_EQ(pieces, 5);

    const auto choose = [](int type) { return R"(,"sort":0,"type":)" + std::to_string(type); };
    // Puts a known collection in place of the drawn one, so that the numbers below are fixed.
    file.Do("UPDATE guild SET collection = ?", R"({"s":[{"t":1001,"l":1,"c":4}],"es":-1,"ep":-1,"ea":-1})");
    EXPECT_EQ(Ask(ann, "SetGuildCollectionEquip", choose(1002)), "ERROR:InvalidRequest");
    EXPECT_EQ(Ask(bo, "SetGuildCollectionEquip", choose(1001)), "ERROR:NotGuildMaster");
    Ask(ann, "SetGuildCollectionEquip", choose(1001));
    EXPECT_EQ(collection(bo).es, 1001);
    // Choosing -1 clears the choice again.
    Ask(ann, "SetGuildCollectionEquip", choose(-1));
    EXPECT_EQ(collection(bo).es, -1);
    // Raises l from 1 to 2 and lowers c from 4 to 1. What is left doesn't pay for another level,
    // so the second try is refused.
    Ask(ann, "LvUpGuildCollection", choose(1001));
    EXPECT_EQ(Ask(ann, "LvUpGuildCollection", choose(1001)), "ERROR:NotEnoughItem");
    EXPECT_EQ(collection(bo).s[0].l, 2);
    EXPECT_EQ(collection(bo).s[0].c, 1);
}

TEST_F(GuildServiceTest, PlaysTheDungeonForThisWeeksPlace)
{
    constexpr int kDungeon = 302;
    Member ann = NewMember("Ann"), bo = NewMember("Bo"), cy = NewMember("Cy"), eve = NewMember("Eve");
    GoTo(days + 7 - static_cast<int>((MainUiHelper::GetSundayNight(Now()) - Now()).TotalDays()) % 7); // a Monday
    EXPECT_EQ(Send(ann, "gamestart", Start(kDungeon)).error, "NotGuildMember");
    Found(ann);
    Found(bo, "Elms");
    Join(ann, cy);
    Join(ann, eve);
    // The battle id is made from the points, so one player's games get different ids as long as
    // their points differ.
    const auto play = [this](Player& player, int points) {
        Begin(player, kDungeon);
        GameResult result;
        result.mapID = kDungeon;
        result.record = points;
        result.battleId = std::to_string(points);
        Act(player, "playmap", R"({"result":)" + Json::Write(result) + "}");
    };
    play(ann, 40);
    play(bo, 50);
    play(cy, 30);
    // Far more than can be won. The game counts, but with its points cut to its length in seconds.
    play(cy, 1'000'000);
    const auto rank = [this](const Player& player, const std::string& call) {
        const JsonValue reply = Account(player, call, R"({"board":"GuildDungeon_1","count":50})");
        std::string text;
        for (const JsonValue& row : reply["json"]["rows"].List())
            text += row["rank"].ToText() + " " + row["guildName"].ToText() + " " + row["score"].ToText() + "; ";
        return text;
    };
    play(cy, 1);
    EXPECT_EQ(Send(cy, "gamestart", Start(kDungeon)).error, "InvalidRequest") << "three a day";
    // Oaks has 40 + 30 + 600 + 1 = 671, where 600 is what remains of the million. One more second
    // makes it 672.
    const std::string best = rank(bo, "guild-rank"); // a point a second at most, and a second may pass on the way
    EXPECT_TRUE(best == "1 Oaks 671; 2 Elms 50; " || best == "1 Oaks 672; 2 Elms 50; ") << best;
    EXPECT_EQ(rank(bo, "guild-own-rank"), "2 Elms 50; ");
    Begin(ann, kDungeon);
    // Ann can make a row of her own in the table, but can't put its score on the guilds' board.
    const std::string row = Account(ann, "board-insert", R"({"table":"GuildDungeon"})")["json"]["inDate"].ToText();
    EXPECT_EQ(Status(ann, "board-update",
                     R"({"table":"GuildDungeon","board":"GuildDungeon_1","score":40,"extraData":"{}","inDate":")" +
                         row + "\"}"),
              400)
        << "only guilds get its prizes";

    // Each member who was there when the week ended gets the prize, once; boxes for the guild only its master.
    GoTo(days + 7);
    EXPECT_EQ(rank(bo, "guild-rank"), "");
    Refresh(ann);
    Member dee = NewMember("Dee");
    // Dee joins after the week has ended and gets nothing, while Cy leaves after it and keeps his
    // prize.
    Join(ann, dee);
    Status(cy, "guild-leave");
    const auto posts = [this](const Player& player) {
        return Account(player, "posts", R"({"kind":2,"limit":10})")["json"]["postList"].List();
    };
    EXPECT_TRUE(posts(dee).empty());
    for (Member* member : {&cy, &eve, &ann}) {
        ASSERT_EQ(posts(*member).size(), 1u) << member->name;
        const std::string id = posts(*member)[0]["inDate"].ToText();
        EXPECT_EQ(posts(*member)[0]["items"].List()[0]["item"]["ParserID"].ToInt(), 2501);
        Status(*member, "post-receive", R"({"kind":2,"inDate":")" + id + "\"}");
        const int64_t before = Dia(*member);
        Act(*member, "claimbackndpostdirect", R"({"claimId":"direct:2:)" + id + "\"}");
        EXPECT_EQ(Dia(*member), before + 2000);
        EXPECT_TRUE(posts(*member).empty());
    }
    // Ann's one letter held the boxes beside her diamonds, and opening it put a piece into the
    // guild's collection.
    const auto collection = *Json::Parse<GuildStatueData>(Ask(ann, "ApplyGuildCollectionRewards"));
    ASSERT_EQ(collection.p.size(), 1u);
    EXPECT_EQ(collection.p[0].l + collection.p[0].c, 1);
    ASSERT_EQ(posts(bo).size(), 1u);

    // The clock was ahead for a moment. This week still ends on its Sunday.
    GoTo(days + 70);
    // Any call will do: it lets the service work at a date 70 days ahead before the clock returns.
    Guild(ann);
    GoTo(days - 70);
    // Bo plays first and Ann reaches the same 20 points after him, which decides the order of the
    // two guilds.
    play(bo, 20);
    play(ann, 20);
    EXPECT_EQ(rank(bo, "guild-rank"), "1 Elms 20; 2 Oaks 20; ") << "of equals the first";
    EXPECT_EQ(rank(bo, "guild-own-rank"), "1 Elms 20; ");
    GoTo(days + 7);
    EXPECT_EQ(rank(bo, "guild-rank"), "");
    // She leaves after the end of the week, before she has looked at her post. The letter stays
    // hers.
    Status(eve, "guild-leave");
    EXPECT_EQ(posts(eve).size(), 1u) << "she has earned it";

    // The clock goes back over that Sunday, and the same week ends again.
    ASSERT_EQ(posts(bo).size(), 2u);
    GoTo(days - 7);
    play(bo, 30);
    GoTo(days + 7);
    EXPECT_EQ(posts(bo).size(), 2u);
}

// Boxes for the guild's collection wait in its master's post, and he may never open it.
TEST_F(GuildServiceTest, ItsPrizeIsForWhoeverLeadsIt)
{
    using Way = std::function<void(Member & ann, Member & bo)>;
    // Four ways in which the lead passes from Ann to Bo while the boxes are still unclaimed: she
    // names him, she names him after receiving the letter, she withdraws, or she stays away.
    const Way ways[] = {
        [this](Member& ann, Member& bo) { EXPECT_EQ(Status(ann, "guild-nominate", In(bo.inDate)), 200); },
        [this](Member& ann, Member& bo) { // her connection broke between the receipt and the claim
            const JsonValue posts = Account(ann, "posts", R"({"kind":2})")["json"]["postList"];
            Status(ann, "post-receive", R"({"kind":2,"inDate":")" + posts.List().at(0)["inDate"].ToText() + "\"}");
            EXPECT_EQ(Status(ann, "guild-nominate", In(bo.inDate)), 200);
        },
        [this](Member& ann, Member&) { EXPECT_EQ(Status(ann, "withdraw"), 200); },
        [this](Member&, Member& bo) {
            // Eight days without Ann, then Bo comes, and the lead passes to him as in
            // AlwaysHasAMasterWhoIsThere.
            GoTo(days + 8);
            Refresh(bo);
        },
    };
    int games = 0;
    for (const Way& changeMaster : ways) {
        // Players and guilds of earlier rounds remain in the same service, so each round needs
        // names of its own.
        const std::string number = std::to_string(++games);
        Member ann = NewMember("Ann" + number), bo = NewMember("Bo" + number);
        Found(ann, "Oaks" + number);
        Join(ann, bo);
        // The comparison yields 1 for this guild and 0 for the others. Guilds of earlier rounds
        // thus don't compete for this week's place.
        Database(folder / "service.db").Do("UPDATE guild SET dungeon = (id = ?)", GuildId(ann));
        GoTo(days + 7);
        // Both come after the week's end, so neither counts as away before the change of master.
        Refresh(ann);
        Refresh(bo);
        // Receives and claims whatever waits in the post and returns the contents of the letters
        // in order, each followed by a semicolon.
        const auto open = [&](Player& player) {
            std::string contents;
            const JsonValue posts = Account(player, "posts", R"({"kind":2})")["json"]["postList"];
            for (const JsonValue& post : posts.List()) {
                const std::string id = post["inDate"].ToText();
                contents += post["content"].ToText() + ";";
                Status(player, "post-receive", R"({"kind":2,"inDate":")" + id + "\"}");
                Act(player, "claimbackndpostdirect", R"({"claimId":"direct:2:)" + id + "\"}");
            }
            return contents;
        };
        const int64_t before = Dia(bo);
        // Opened before the change, so that the next letter can have come only through it.
        EXPECT_EQ(open(bo), "Member;") << number;
        changeMaster(ann, bo);
        EXPECT_EQ(Master(bo), bo.name);
        EXPECT_EQ(open(bo), "Guild;") << number;
        // The letter that passes to him brings boxes but no second 2000 diamonds.
        EXPECT_EQ(Dia(bo), before + 2000) << number;
        const auto owned = *Json::Parse<GuildStatueData>(Ask(bo, "ApplyGuildCollectionRewards"));
        EXPECT_EQ(owned.s.size() + owned.p.size() + owned.a.size(), 3u) << number;
    }
}

TEST_F(GuildServiceTest, SharesAPackWithAll)
{
    Member ann = NewMember("Ann"), bo = NewMember("Bo");
    // The name serves as purchase id, so the two purchases differ.
    const auto buyPack = [this](Member& member) {
        Act(member, "buyproduct", R"({"shopId":50002,"purchaseId":")" + member.name + "\"}");
    };
    const int64_t had = Dia(bo);
    buyPack(bo);
    EXPECT_EQ(Dia(bo), had + 1600) << "he left his guild while he paid: the diamonds that $4.99 buy";
    Found(ann);
    Join(ann, bo);
    // This time the buyer has a guild, so the other member gets a letter with the buyer's name as
    // its title.
    buyPack(ann);
    const JsonValue letters = Account(bo, "posts", R"({"kind":1})")["json"]["postList"];
    ASSERT_EQ(letters.List().size(), 1u);
    EXPECT_EQ(letters.List()[0]["title"].Text(), "Ann");
    EXPECT_EQ(letters.List()[0]["content"].Text(), "GuildBox_2");
    const std::string id = letters.List()[0]["inDate"].ToText();
    Status(bo, "post-receive", R"({"kind":1,"inDate":")" + id + "\"}");
    // Read after the receipt, as it is the claim that brings the 60 diamonds.
    const int64_t before = Dia(bo);
    Act(bo, "claimbackndpostdirect", R"({"claimId":"direct:1:)" + id + "\"}");
    EXPECT_EQ(Dia(bo), before + 60);
}

} // namespace
