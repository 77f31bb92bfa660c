// The relay, as used by honest games and by others.
#include "hub_fixture.h"
#include "rules/match/match_wire.h"

namespace {

using Kind = MatchMessage::Kind;
using enum ShutdownReason;

// Each partner has a link of his own to the relay and logs what he hears as short texts, so a test
// can compare the whole course of a session at once.
class MatchTest : public HubFixture
{
protected:
    // It is kept on the heap, because the handler of its link holds a pointer to it, which a move
    // would leave dangling.
    struct Partner : Player
    {
        std::shared_ptr<HubLink> link;
        std::vector<std::string> heard; // "2 Call hello"
        JsonValue value;                // of the last one
        // Messages are numbered from 1 in each direction: seen is the last one that came, said the
        // last one that was sent, and 0 means none yet.
        int seen = 0, said = 0;
        std::string session;

        void Hear(const MatchNews& news)
        {
            // The kind serves as the index, so the names have to stand in the order of its values.
            static constexpr const char* kNames[] = {"Joined", "Left", "Value", "Call", "Load", "Close"};
            for (const MatchMessage& message : news.messages) {
                heard.push_back(std::to_string(message.player) + " " + kNames[static_cast<int>(message.kind)] +
                                (message.text.empty() ? "" : " ") + message.text);
                value = message.value;
            }
            // News that begin with message 4 and hold two make this 5. Empty news leave it one
            // below their first number, so a fresh session gives 0.
            seen = news.first + static_cast<int>(news.messages.size()) - 1;
        }
    };

    static constexpr int kMap = 301;

    std::unique_ptr<Partner> NewPartner()
    {
        auto partner = std::make_unique<Partner>();
        // This fills just the part that is a Player; the link and the log stay as they were made.
        static_cast<Player&>(*partner) = NewPlayer();
        // The names count up within a test, so the first partner is Player1 and the second
        // Player2.
        Account(*partner, "nickname", R"({"nickname":"Player)" + std::to_string(++partners) + R"("})");
        Unlock(*partner, kMap);
        Connect(*partner);
        return partner;
    }
    // It also brings back a partner whose link was dropped: he gets a new token and a new link,
    // while seen, said and session stay, which is what a resumption needs.
    void Connect(Partner& partner)
    {
        const Shared::ChatIdentity identity = Identify(partner);
        partner.link = Open(MatchHub::kName);
        // The handler is in place before he signs in, so no early push is missed.
        partner.link->onPush = [to = &partner](int32_t, const JsonValue& news) {
            to->Hear(Packed::Read<MatchNews>(news));
        };
        EXPECT_TRUE(SignIn(*partner.link, partner.id, identity.Token).Ok);
    }
    // The log, the counter and the session are replaced before the reason is looked at, so a
    // refused start wipes them too. What the entry brings is heard at once and needs no waiting.
    static ShutdownReason Start(Partner& partner, const MatchStart& start)
    {
        const MatchEntry entry = Wait(partner.link->Call<MatchEntry>("Start", start));
        partner.said = 0;
        partner.session = entry.id;
        partner.heard.clear();
        partner.Hear(entry.news);
        return entry.reason;
    }
    // True makes the room of that name and false joins it. With an empty name and no choice a
    // player meets whoever waits with the same properties.
    static MatchStart Named(const std::string& name, std::optional<bool> create)
    {
        return {.session = {.Name = name, .Region = "", .Properties = {{"roomType", "multi"}}, .MaxPlayers = 2},
                .create = create,
                .version = "1",
                .tables = "same"};
    }
    // The counter also moves on for messages that are refused, so the next ones follow without a
    // gap. With them goes the number of the last message that he has heard.
    static ShutdownReason Say(Partner& partner, const std::vector<MatchMessage>& messages)
    {
        const MatchNews news{.first = partner.said + 1, .messages = messages};
        partner.said += static_cast<int>(messages.size());
        return Wait(partner.link->Call<ShutdownReason>("Say", news, partner.seen));
    }
    // The sender is left at 0, since the relay puts in the number of the player whose link it came
    // by.
    static MatchMessage Chat(const std::string& text)
    {
        return {.kind = Kind::Call, .player = 0, .text = text, .value = static_cast<int>(RPCType::Chat)};
    }

    // Before both players have chosen, the relay refuses to load the battle.
    static void Choose(Partner& partner) // something in each phase
    {
        PickInfo picks{.id = 1, .l = {}};
        for (int phase = 0; phase < static_cast<int>(PickPhase::Max); ++phase)
            picks.l.push_back({.phase = static_cast<PickPhase>(phase), .id = 1});
        EXPECT_EQ(Say(partner, {{.kind = Kind::Value, .text = "pick", .value = SimpleJson::Write(picks)}}), Ok);
    }

    using Heard = std::vector<std::string>;
    int partners = 0;
};

TEST_F(MatchTest, PlayersMeetByNameOrAnybody)
{
    const auto anna = NewPartner(), ben = NewPartner(), eve = NewPartner();
    EXPECT_EQ(Start(*ben, Named("room", false)), GameNotFound);
    EXPECT_EQ(Start(*anna, Named("room", true)), Ok);
    EXPECT_EQ(Start(*ben, Named("room", true)), GameNameTaken);
    // He knows the name, but his tables differ from hers, so he is kept out before they could play
    // by different rules.
    MatchStart other = Named("room", false);
    other.tables = "other";
    EXPECT_EQ(Start(*ben, other), IncompatibleConfiguration);
    other = Named("", {});
    other.charts = "an older list"; // nobody would ever come
    EXPECT_EQ(Start(*ben, other), IncompatibleConfiguration);
    other = Named("room", false);
    other.session.Region = "us";
    EXPECT_EQ(Start(*ben, other), InvalidRegion);
    // The refused starts have left no rooms behind, so hers is the one that is listed.
    const auto list = Wait(ben->link->Call<MatchList>("List", std::string("kr")));
    ASSERT_EQ(list.sessions.size(), 1u);
    EXPECT_EQ(list.sessions[0].Name + list.sessions[0].Properties.at("roomType"), "roommulti");

    EXPECT_EQ(Start(*ben, Named("room", false)), Ok);
    EXPECT_EQ(ben->heard, Heard{"1 Joined"});
    // Ben learns of her from the answer to his start, but she learns of him by a push, which has
    // to be waited for.
    WaitUntil([&] { return anna->heard == Heard{"2 Joined"}; });
    EXPECT_EQ(Start(*eve, Named("room", false)), GameIsFull);
    EXPECT_EQ(Say(*ben, {{.kind = Kind::Close}}), InvalidArguments) << "the room is hers";
    // His last words travel with the call that ends his stay, so she hears them before she hears
    // that he left.
    Wait(ben->link->Call<void>("Leave", ben->session, MatchNews{ben->said + 1, {Chat("\"bye\"")}}));
    WaitUntil([&] { return anna->heard == Heard{"2 Joined", "2 Call \"bye\"", "2 Left"}; });
    EXPECT_EQ(Say(*anna, {{.kind = Kind::Close}}), Ok);
    // A room that was closed is still known by its name, unlike one that never was, which would
    // give GameNotFound.
    EXPECT_EQ(Start(*eve, Named("room", false)), GameClosed);

    // Without a name. A player who starts again leaves his session first, so he can't meet himself.
    const MatchStart any = Named("", {});
    MatchStart different = any;
    different.session.Properties["roomType"] = "other";
    // Her second start leaves the first session, and an empty log shows that she is alone in the
    // new one.
    EXPECT_EQ(Start(*anna, any), Ok);
    EXPECT_EQ(Start(*anna, any), Ok);
    EXPECT_EQ(anna->heard, Heard());
    // The room type differs from hers, so Eve waits apart, and Ben then meets Anna.
    EXPECT_EQ(Start(*eve, different), Ok);
    EXPECT_EQ(Start(*ben, any), Ok);
    EXPECT_EQ(ben->heard, Heard{"1 Joined"});
    EXPECT_EQ(eve->heard, Heard());
    EXPECT_EQ(Start(*eve, any), Ok); // that one is full
    EXPECT_EQ(eve->heard, Heard());
    EXPECT_EQ(Start(*anna, different), Ok);
    // Eve still waits when her link goes. For a moment she may be met all the same, so Ben starts
    // again and again until he finds himself alone.
    eve->link.reset();
    WaitUntil([&] { // nobody joins a player who is gone
        for (int frame = 0; frame < 100; ++frame)
            Step();
        EXPECT_EQ(Start(*ben, any), Ok);
        return ben->heard.empty();
    });
}

TEST_F(MatchTest, NobodyBearsAnothersName)
{
    const auto anna = NewPartner(), ben = NewPartner();
    FusionPlayerInfo info;
    // Anna is Player1 by her account, but claims the name of Ben.
    info.n = "Player2";
    EXPECT_EQ(Start(*anna, Named("", {})), Ok);
    EXPECT_EQ(Say(*anna, {{.kind = Kind::Value, .text = "Info", .value = SimpleJson::Write(info)}}), Ok);
    EXPECT_EQ(Start(*ben, Named("", {})), Ok);
    // The value is the last thing he heard on joining, and the relay has put her real name into
    // it.
    EXPECT_EQ(SimpleJson::Parse<FusionPlayerInfo>(ben->value.Text()).value().n, "Player1");
}

TEST_F(MatchTest, WhoWaitsIsMetWhileHisStreamIsBrokenForAMoment)
{
    const auto anna = NewPartner(), ben = NewPartner();
    EXPECT_EQ(Start(*anna, Named("", {})), Ok);
    anna->link.reset();
    // Twenty steps let the relay notice the break, yet they are too few for it to give her up.
    for (int frame = 0; frame < 20; ++frame)
        Step();
    EXPECT_EQ(Start(*ben, Named("", {})), Ok); // else both would wait
    EXPECT_EQ(ben->heard, Heard{"1 Joined"});
}

TEST_F(MatchTest, AGuildsDungeonIsForItsMembers)
{
    const auto anna = NewPartner(), ben = NewPartner(), eve = NewPartner();
    // The guild is written straight into the database, with Anna and Ben as members and Eve as a
    // stranger.
    Database database(folder / "service.db");
    database.Do("INSERT INTO guild (id, name, master, country, places) VALUES ('oaks', 'Oaks', ?, 0, 30)", anna->id);
    for (const Partner* member : {anna.get(), ben.get()})
        database.Do("INSERT INTO guild_member (user, guild, joined) VALUES (?, 'oaks', '')", member->id);
    const auto room = [](const std::string& guild, bool create) {
        MatchStart start = Named("dungeon", create);
        start.session.Properties = {{"roomType", "guild"}, {"guildId", guild}};
        return start;
    };
    // She is refused whether she names no guild or one that isn't hers, and the answer doesn't
    // tell whether there is such a room.
    for (const char* guild : {"", "oaks"})
        EXPECT_EQ(Start(*eve, room(guild, true)), GameNotFound);
    EXPECT_EQ(Start(*anna, room("elms", true)), GameNotFound);
    EXPECT_EQ(Start(*anna, room("oaks", true)), Ok);
    EXPECT_EQ(Start(*eve, Named("dungeon", false)), GameNotFound); // though she names it like any room
    EXPECT_EQ(Start(*ben, room("oaks", false)), Ok);
}

TEST_F(MatchTest, ABrokenStreamLosesAndDoublesNothing)
{
    const auto anna = NewPartner(), ben = NewPartner();
    ASSERT_EQ(Start(*anna, Named("room", true)), Ok);
    EXPECT_EQ(Say(*anna, {{.kind = Kind::Value, .text = "seed", .value = 5}}), Ok);
    ASSERT_EQ(Start(*ben, Named("room", false)), Ok);
    // The value was set before he came and is told to him on joining, so his count stands at 2.
    EXPECT_EQ(ben->heard, (Heard{"1 Joined", "1 Value seed"}));

    ben->link.reset();
    Say(*anna, {Chat("1"), Chat("2")});
    // The seed was her message 1, so the repeat begins again with 2. The relay knows 2 and 3
    // already and takes just 4, the text "3".
    anna->said -= 2; // as if the answer had been lost with the stream
    Say(*anna, {Chat("1"), Chat("2"), Chat("3")});
    Connect(*ben);
    const auto resume = [&](int seen) { return Wait(ben->link->Call<MatchEntry>("Resume", ben->session, seen)); };
    // He had heard two messages, and three came while he was away. Asked from 3 on, the relay
    // brings the two that begin with 4.
    EXPECT_EQ(resume(2).news.messages.size(), 3u);
    const MatchEntry again = resume(3);
    EXPECT_EQ(again.news.first, 4);
    EXPECT_EQ(again.news.messages.size(), 2u);
    EXPECT_EQ(again.player, 2);
    ben->heard.clear();
    Say(*anna, {Chat("4")});
    WaitUntil([&] { return ben->heard == Heard{"1 Call 4"}; });
    // The new message is his sixth, after 1 and 2 before the break and 3 to 5 during it.
    EXPECT_EQ(ben->seen, 6);

    ben->session = "another";
    EXPECT_EQ(resume(0).reason, GameNotFound);
}

TEST_F(MatchTest, AnEntryPaysForOneBattle)
{
    constexpr int kTicket = 3;
    const auto anna = NewPartner(), ben = NewPartner();
    int paid = 0;
    // It tells what an entry took from her tickets: three for a new one, nothing while the last is
    // still unused.
    const auto enter = [&] {
        const int64_t before = anna->save.CostData.GetReward(RewardType::Ticket);
        Act(*anna, "gamestart", ServiceTest::Start(kMap));
        paid = static_cast<int>(before - anna->save.CostData.GetReward(RewardType::Ticket));
    };
    // Both start anew, which leaves their former session. She pays on the loading screen, then
    // both choose, and it ends when his choice has reached her, so the battle lacks nothing but
    // his payment.
    const auto meet = [&] {
        ASSERT_EQ(Start(*anna, Named("room", true)), Ok);
        ASSERT_EQ(Start(*ben, Named("room", false)), Ok);
        ASSERT_EQ(Say(*anna, {{Kind::Load, 0, "05.Loading_PvP", {}}}), Ok);
        enter();
        EXPECT_EQ(Say(*anna, {{Kind::Load, 0, "11.PvE", {}}}), InvalidArguments) << "he has nothing to fight with yet";
        Choose(*anna);
        Choose(*ben);
        WaitUntil([&] { return anna->heard.back().starts_with("2 Value"); });
    };
    meet();
    EXPECT_EQ(paid, kTicket);
    Wait(ben->link->Call<void>("Leave", ben->session, MatchNews{}));
    EXPECT_EQ(Say(*anna, {{Kind::Load, 0, "11.PvE", {}}}), InvalidArguments) << "there is nobody to fight along";
    // Another battle begun in between doesn't use up the entry for this map.
    Act(*anna, "gamestart", ServiceTest::Start(11)); // something else meanwhile
    meet();
    EXPECT_EQ(paid, 0) << "he has left before the battle";
    anna->heard.clear();
    // She has paid and both have chosen, but he hasn't entered the map. The attempt removes him
    // from the session, so she hears that he left.
    EXPECT_EQ(Say(*anna, {{Kind::Load, 0, "11.PvE", {}}}), InvalidArguments) << "he has paid nothing";
    WaitUntil([&] { return anna->heard == Heard{"2 Left"}; });
    meet();
    EXPECT_EQ(paid, 0) << "and has cost her nothing";
    Act(*ben, "gamestart", ServiceTest::Start(kMap));
    ben->link.reset();
    // The time is real, so the loop keeps stepping for three and a half seconds, until the relay
    // takes him for gone.
    for (const double end = Time::RealNow() + 3.5; Time::RealNow() < end;)
        Step();
    EXPECT_EQ(Say(*anna, {{Kind::Load, 0, "11.PvE", {}}}), InvalidArguments) << "his game is dead";
    WaitUntil([&] { return anna->heard.back() == "2 Left"; });
    Connect(*ben);
    meet();
    EXPECT_EQ(paid, 0) << "nor has that";
    // His own entry from before the break still counts, so now both have paid and the battle
    // begins. That uses up hers, and the next one costs tickets again.
    ASSERT_EQ(Say(*anna, {{Kind::Load, 0, "11.PvE", {}}}), Ok);
    enter(); // she has left it
    EXPECT_EQ(paid, kTicket);
    Act(*anna, "playmap", Won(kMap)); // without the relay
    EXPECT_EQ(anna->save.QuestData.p, 0) << "she has fought nobody";
    // The result sent without the relay has used up the entry as well.
    enter();
    EXPECT_EQ(paid, kTicket);
}

TEST_F(MatchTest, TakesOnlyWhatTheRulesAllow)
{
    const auto anna = NewPartner(), ben = NewPartner();
    ASSERT_EQ(Start(*anna, Named("room", true)), Ok);
    ASSERT_EQ(Start(*ben, Named("room", false)), Ok);
    // His arrival is awaited and then wiped from her log, so that it holds nothing but what the
    // cases below bring.
    WaitUntil([&] { return anna->heard.size() == 1; });
    anna->heard.clear();

    const int chat = static_cast<int>(RPCType::Chat);
    // The size includes both quotes, so text(492) is the longest chat that is taken and text(493)
    // is one too long.
    const auto text = [](size_t size) { return '"' + std::string(size - 2, 'x') + '"'; };
    struct
    {
        MatchMessage message;
        bool isTaken;
    } const cases[] = {
        {{Kind::Call, 1, text(492), chat}, true}, // he says that he is somebody else
        {{Kind::Call, 0, text(493), chat}, false},
        {{Kind::Call, 0, "{", chat}, false},
        {{Kind::Call, 0, "", static_cast<int>(RPCType::GameResult)}, true},
        {{Kind::Call, 0, "{}", static_cast<int>(RPCType::Pick)}, false},
        {{Kind::Call, 0, "{}", 8}, false},
        {{Kind::Call, 0, "{}", "5"}, false},
        {{Kind::Value, 1, "heroHp", 0.5}, true},
        {{Kind::Value, 0, "heroHp", "0.5"}, false},
        {{Kind::Value, 0, "pick", std::string(512, 'x')}, true},
        {{Kind::Value, 0, "pick", std::string(513, 'x')}, false},
        {{Kind::Value, 0, "gold", 1}, false},
        {{Kind::Load, 1, "11.PvE", {}}, false}, // only the first player does
        {{Kind::Joined, 1, "", {}}, false},
        {{Kind::Left, 1, "", {}}, false},
        {{static_cast<Kind>(99), 1, "", {}}, false},
    };
    size_t taken = 0;
    for (const auto& [message, isTaken] : cases) {
        EXPECT_EQ(Say(*ben, {message}), isTaken ? Ok : InvalidArguments) << message.text;
        taken += isTaken;
    }
    for (Partner* player : {anna.get(), ben.get()})
        Act(*player, "gamestart", ServiceTest::Start(kMap));
    // Her own choice isn't told to her, but his is, so it counts as one more message taken.
    Choose(*anna);
    Choose(*ben);
    ++taken;
    EXPECT_EQ(Say(*anna, {{Kind::Load, 0, "03.Lobby", {}}}), InvalidArguments);
    EXPECT_EQ(Say(*anna, {{Kind::Load, 0, "11.PvE", {}}}), Ok);
    EXPECT_EQ(Say(*anna, {{Kind::Load, 0, "05.Loading_PvP", {}}}), InvalidArguments); // there is no way back
    // Four cases are taken and his choice makes five, so her log is complete when the order to
    // load arrives as the sixth.
    WaitUntil([&] { return anna->heard.size() > taken && ben->heard.size() > 1; });
    // One message claimed to come from player 1, yet each of them is logged under 2, the number of
    // his link.
    for (size_t i = 0; i < taken; ++i)
        EXPECT_EQ(anna->heard[i][0], '2') << anna->heard[i];
    EXPECT_EQ(anna->heard.back(), "1 Load 11.PvE");
    EXPECT_EQ(ben->heard.back(), "1 Load 11.PvE");

    // A player who floods the others is removed, and they play on.
    ben->link->onPush = {};
    // Each message is allowed by itself, but a batch holds 40 times 1024 letters.
    const std::vector<MatchMessage> flood(40, {Kind::Value, 0, "Info", std::string(1024, 'x')});
    // She acknowledges nothing more, so what he sends piles up for her at the relay.
    anna->seen = 0; // she falls behind
    anna->link->onPush = {};
    ShutdownReason reason = Ok;
    // Twenty batches, some 800 KB, are the most that is tried. If the relay took them all, the
    // reason would still be Ok and the test would fail.
    for (int i = 0; i < 20 && reason == Ok; ++i)
        reason = Say(*ben, flood);
    EXPECT_EQ(reason, GameClosed);
    // He belongs to no session any more, while hers goes on.
    EXPECT_EQ(Say(*ben, {}), GameNotFound);
    EXPECT_EQ(Say(*anna, {}), Ok);
}

} // namespace
