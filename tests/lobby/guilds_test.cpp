// The guild's screens, with a player's finger. The other players exist only in the service's database.
#include "core/badges/ui_ticker.h"
#include "core/platform/server_clock.h"
#include "engine/crypto/crypto.h"
#include "engine/http/http.h"
#include "engine/widgets/text_input.h"
#include "lobby/lobby_player.h"
#include "lobby/weak_line.h"
#include "rules/guild/guild_rules.h"
#include "session/api/guilds.h"
#include "session/chat/chat_manager.h"
#include "session/guild/guild_cache.h"
#include "session/ov/ov.h"

namespace {

using enum PopUpState;

// Two sides meet here: the player taps through the popups, while the deeds of others are written
// straight into the database or sent through Do. A row written by hand is announced to nobody, so
// a test must have the guild read again, or open a popup anew, before it expects the screens to
// follow.
class GuildScreens : public LobbyPlayer
{
protected:
    // Must pay for founding a guild and enlarging it once, but not for a second enlargement:
    // ManageItAndShowItsHall expects that one to be refused for want of diamonds.
    static constexpr int64_t kDia = 100'000;

    // Opens the service's own file anew for each statement; the temporary is gone when the
    // statement ends, so no connection is held through the waits between them.
    Database File() { return Database(folder / "service.db"); }
    static std::string Me() { return Orvane::Account->UserId; }
    static int64_t Dia() { return CostData::info().GetReward(RewardType::Dia); }

    void EnterLobbyAsGuest()
    {
        EnterLobby([](ServerData& save) { save.CostData.SetReward({.t = RewardType::Dia, .c = kDia}); });
        for (int i = 0; i < 60; ++i) // the lobby goes on asking for news once nothing is open
            Loop::Step();
        WaitForAnswer();
        // Later checks such as IsAnyPopupShowing must see only what the test itself has opened.
        PopUpManager::HideAll();
    }
    // With an account that may join a guild: a linked one that is old enough.
    void EnterLobbyAsMemberToBe()
    {
        EnterLobbyAsGuest();
        WaitFor(GuildCache::IsOutside); // an answer for the account as it was doesn't count for the one that it becomes
        Link();
        BeOld();
    }
    void Link()
    {
        // The account type is kept twice, in the service's row and in the client's own saving.
        // Both have to change, or the screens and the service would judge him differently.
        File().Do("UPDATE account SET kind = 2 WHERE id = ?", Me());
        Account::SaveAccountType(Account::AccountType::Google);
    }
    void BeOld()
    {
        // One text goes to both sides because it does more than give an age: FindAGuildToJoin puts
        // Indate into the calls that approve and expel him, as the only thing there that names
        // him.
        Orvane::Account->Indate = "2020-01-01T00:00:00.000Z";
        File().Do("UPDATE account SET created = ? WHERE id = ?", Orvane::Account->Indate, Me());
    }
    void Add(const std::string& name)
    {
        // One bound value fills four columns: Add("Ann") gives an account whose id, identity,
        // nickname and creation time are all "Ann". The kind is the same one that Link sets.
        File().Do("INSERT INTO account (id, kind, identity, nickname, created) VALUES (?1, 2, ?1, ?1, ?1)", name);
    }
    void AddMember(const std::string& name, const std::string& guild)
    {
        Add(name);
        // The plain marks take the numbers 1 and 2, and ?1 points back to the first, so
        // AddMember("Ann", guild) writes Ann, the guild, and Ann again as the time of joining.
        File().Do("INSERT INTO guild_member (user, guild, joined) VALUES (?, ?, ?1)", name, guild);
        File().Do("INSERT INTO presence (user, time) VALUES (?, ?)", name, ServerClock::Now().Ticks());
    }
    // The master gets an account and a member's row of his own and so takes up a place:
    // AddGuild("Firs", 1) makes a guild that is full from the start. The guild's name is also its
    // id, which is why later statements can say 'Elms' for the guild.
    void AddGuild(const std::string& name, int places)
    {
        Add(name + "Master");
        File().Do("INSERT INTO guild (id, name, master, country, places) VALUES (?1, ?1, ?2, 1, ?3)", name,
                  name + "Master", places);
        File().Do("INSERT INTO guild_member (user, guild, joined) VALUES (?, ?, '')", name + "Master", name);
        File().Do("INSERT INTO presence (user, time) VALUES (?, ?)", name + "Master", ServerClock::Now().Ticks());
    }
    // Calls the service as one of the added players.
    int Do(const std::string& name, const std::string& call, const std::string& body)
    {
        // The row holds the hash while the header carries the plain token, here simply the
        // player's name. It is written at each call, so an added player needs no login first.
        File().Do("UPDATE account SET token = ? WHERE id = ?", Crypto::Sha256(name), name);
        const HttpReply reply =
            Wait(Http::Post(service->Address() + "/account/" + call, {{Shared::kAccountToken, name}}, body));
        // The result is the status inside the JSON body, which the tests compare with 200.
        return Json::Parse<JsonValue>(reply.body)->Find("statusCode")->ToInt();
    }
    // Needs Popup_GuildJoin to be open. It doesn't check whether the founding succeeded, so the
    // tests use it for refused names as well; the toast tells them apart.
    static void Found(const std::string& name)
    {
        Tap(Popup_GuildJoin, "btCreate");
        In(Popup_GuildCreate, "input").Get<TextInput>()->Set(name);
        Tap(Popup_GuildCreate, "btCreate");
        if (IsOpen(Popup_Common)) {
            EXPECT_NE(In(Popup_Common, "text").Get<Label>()->text.find(name), std::string::npos) << "it stays for good";
            Agree();
        }
        WaitForAnswer();
    }
    static void OpenAndWait(PopUpState popup)
    {
        Open(popup);
        WaitForAnswer();
    }
    // Guild lists have a guildName and member lists a tNickname, so both are tried and a row
    // without the label is passed over. Hidden rows don't count, whatever text they still hold.
    // The name must match exactly; nullptr means that no such row is shown, which lets callers
    // wait for a row or check that it has gone.
    static Object* Row(PopUpState popup, std::string_view name) // the row that shows this name
    {
        for (Object* row : In(popup, "list").FindBelow("content")->Children())
            for (const char* label : {"guildName", "tNickname"})
                if (const Object* shown = row->FindBelow(label);
                    row->ActiveSelf() && shown && shown->Get<Label>()->text == name)
                    return row;
        return nullptr;
    }
    static void Press(PopUpState popup, std::string_view row, std::string_view button)
    {
        // The list fills only after an answer, hence the wait for the row. The steps after it
        // matter too: a tap on a row that has just appeared is ignored, as FindAGuildToJoin shows.
        // The row is then looked up again, since the list may have been rebuilt in the meantime.
        WaitFor([&] { return Row(popup, row); });
        for (int i = 0; i < 40; ++i) // he reads whose row it is by now
            Loop::Step();
        Tap(*Row(popup, row)->FindBelow(button));
        WaitForAnswer();
    }
    // Compares the whole text of the latest toast, so a message with a name filled in needs Format
    // instead, as with Str_GuildMemberNow.
    static bool IsTold(const char* key) { return Toast() == Lan::Get(key); }
};

// The obstacles come one after another, and each is cleared before the next is tried: a guest's
// account, an account that is too new, and a name already taken.
TEST_F(GuildScreens, FoundAGuild)
{
    EnterLobbyAsGuest();
    OpenAndWait(Popup_GuildJoin);
    EXPECT_TRUE(IsShown(Popup_GuildJoin, "oEmpty"));
    Tap(Popup_GuildJoin, "btCreate");
    EXPECT_TRUE(IsTold("Str_GuildCreateGuestBlock"));
    EXPECT_TRUE(IsOpen(Popup_Account)) << "where he can link it";
    PopUpManager::HidePopup(Popup_Account);
    Link();
    Tap(Popup_GuildJoin, "btCreate");
    EXPECT_TRUE(IsTold("Str_GuildJoinNewAccount"));
    BeOld();

    AddGuild("Elms", 10);
    // "elms" collides with "Elms", so case makes no difference to a name, and the refused attempt
    // costs nothing.
    Found("elms");
    EXPECT_TRUE(IsTold("Str_GuildNameDuplicate"));
    EXPECT_EQ(Dia(), kDia);
    // A refusal leaves the popup open; it must go before Found can tap btCreate on the one
    // beneath.
    PopUpManager::HidePopup(Popup_GuildCreate);
    Found("Oaks");
    EXPECT_TRUE(IsTold("Str_GuildCreateSuccess"));
    EXPECT_EQ(Dia(), kDia - GuildRules::GUILD_CREATE_COST);
    EXPECT_FALSE(IsOpen(Popup_GuildJoin) || IsOpen(Popup_GuildCreate));
}

TEST_F(GuildScreens, WithoutAnAnswerNobodyIsToldThatThereAreNone)
{
    EnterLobbyAsMemberToBe();
    // The lobby has to be entered before this, because from here on no call gets an answer. An
    // empty list then only means that nothing is known, so the sign for "none" must stay hidden.
    service.reset();
    OpenAndWait(Popup_GuildJoin);
    EXPECT_FALSE(IsShown(Popup_GuildJoin, "oEmpty"));
    EXPECT_TRUE(IsTold("Network_Error") || IsTold("Str_NetworkUnstable")) << "the lobby's own calls are lost, too";
    PopUpManager::HideAll();
    OpenAndWait(Popup_Post);
    EXPECT_FALSE(IsShown(Popup_Post, "oEmpty"));
}

TEST_F(GuildScreens, FindAGuildToJoin)
{
    EnterLobbyAsMemberToBe();
    AddGuild("Elms", 10);
    AddGuild("Firs", 1);
    OpenAndWait(Popup_GuildJoin);
    EXPECT_TRUE(Row(Popup_GuildJoin, "Elms"));
    EXPECT_FALSE(Row(Popup_GuildJoin, "Firs")) << "has no room";
    const auto placeOf = [](const Object& object) { return object.Get<RectTransform>()->WorldBounds().Center(); };
    // Measured now and used after the popup has been closed and reopened, so that a tap can land
    // where the button is going to be. Player::Click hits whatever lies at that place, which is
    // the point of these checks.
    const Vec2 join = placeOf(*Row(Popup_GuildJoin, "Elms")->FindBelow("btJoin"));
    PopUpManager::HidePopup(Popup_GuildJoin);
    {
        WeakLine line(*service);
        // With the line slowed, the first click comes before the list does. The second one, after
        // this block, comes just as the row has appeared. Neither may send an application.
        line.delay = 1;
        Open(Popup_GuildJoin);
        Player::Click(join);
        WaitForAnswer();
    }
    Player::Click(join);
    WaitForAnswer();
    EXPECT_FALSE(IsTold("Str_GuildApplySuccess")) << "it has just come under his finger";

    const auto find = [](const char* name) {
        In(Popup_GuildJoin, "input").Get<TextInput>()->Set(name);
        Tap(Popup_GuildJoin, "btSearch");
        WaitForAnswer();
    };
    find("Oaks");
    EXPECT_TRUE(IsTold("Str_GuildSearchEmpty"));
    EXPECT_FALSE(IsShown(Popup_GuildJoin, "oEmpty")) << "there are others";
    // Part of a name is enough and case is ignored: "el" finds Elms. Below, the spaces around "
    // Firs " are dropped, and the search shows a full guild that the open list leaves out.
    find("el");
    EXPECT_TRUE(Row(Popup_GuildJoin, "Elms"));
    find(" Firs ");
    EXPECT_FALSE(Row(Popup_GuildJoin, "Elms"));
    Press(Popup_GuildJoin, "Firs", "btJoin");
    EXPECT_TRUE(IsTold("Str_GuildMemberFull"));

    // Refreshing puts Elms back where Firs stood, and the click follows at once, without the pause
    // that Press makes. It must not count as a request to Elms.
    Player::Click(placeOf(In(Popup_GuildJoin, "btRefresh")));
    WaitForAnswer();
    Player::Click(placeOf(*Row(Popup_GuildJoin, "Elms")->FindBelow("btJoin")));
    WaitForAnswer();
    EXPECT_FALSE(IsTold("Str_GuildApplySuccess")) << "another guild stood there when he aimed";
    Tap(*Row(Popup_GuildJoin, "Elms")->FindBelow("guildName"));
    EXPECT_TRUE(IsShown(Popup_GuildInfo, "tMasterName"));
    PopUpManager::HidePopup(Popup_GuildInfo);
    Press(Popup_GuildJoin, "Elms", "btJoin");
    EXPECT_TRUE(IsTold("Str_GuildApplySuccess"));
    EXPECT_TRUE(File().First<int>("SELECT 1 FROM guild_application WHERE guild = 'Elms' AND activity LIKE '%hero%'"));
    OpenAndWait(Popup_GuildJoin);
    Press(Popup_GuildJoin, "Elms", "btJoin");
    EXPECT_TRUE(IsTold("Str_GuildAlreadyRequested"));

    // Other players act, and his game hears of it on whatever page he is.
    const std::string me = R"({"approve":true,"inDate":")" + Orvane::Account->Indate + "\"}";
    // The lobby's button to join a guild is there only while he has none, so it shows whether the
    // game has noticed a change of membership.
    const auto isOffered = [] { return World::SceneRoot().FindBelow("oBtnGuild")->ActiveSelf(); };
    EXPECT_TRUE(isOffered());
    // The master acts only once the chat stands, as the test expects the news to arrive without
    // the player asking for it.
    WaitFor(OV::ChatConnected);
    ASSERT_EQ(Do("ElmsMaster", "guild-answer", me), 200);
    WaitFor([] { return !IsOpen(Popup_GuildJoin); });
    EXPECT_EQ(Toast(), Format(Lan::Get("Str_GuildMemberNow"), "Elms"));
    EXPECT_FALSE(isOffered());
    WaitFor([] { return ChatManager::Connected(); });
    ASSERT_EQ(Do("ElmsMaster", "guild-expel", me), 200);
    WaitFor(isOffered);
    EXPECT_TRUE(IsTold("Str_GuildMemberNoMore"));

    OpenAndWait(Popup_GuildJoin);
    File().Do("INSERT INTO guild_member (user, guild, joined) VALUES (?, 'Elms', '')", Me()); // his game isn't told
    // Asking to join is what makes the game find out that he is already a member: the popup closes
    // and the lobby's button goes.
    Press(Popup_GuildJoin, "Elms", "btJoin");
    WaitFor([] { return !IsOpen(Popup_GuildJoin); });
    EXPECT_FALSE(isOffered());
}

TEST_F(GuildScreens, LeadItsMembers)
{
    EnterLobbyAsMemberToBe();
    Wait(API::CreateGuild("Oaks"));
    // The guild's inDate serves as its id in the database, so it fits the guild columns below and
    // the body of guild-apply.
    const std::string guild = GuildCache::Get()->inDate;
    AddMember("Ann", guild);
    AddMember("Bob", guild);
    for (const char* name : {"Cyd", "Dee", "Fay"}) {
        Add(name);
        // The time takes the name as well, and these texts sort as Cyd, Dee, Fay.
        File().Do("INSERT INTO guild_application (user, guild, time) VALUES (?, ?, ?1)", name, guild);
    }
    OpenAndWait(Popup_GuildWon);
    Press(Popup_GuildWon, "Cyd", "btApprove");
    EXPECT_TRUE(IsTold("Str_GuildApproveSuccess"));
    ASSERT_TRUE(Row(Popup_GuildWon, "Cyd"));
    EXPECT_TRUE(Row(Popup_GuildWon, "Cyd")->FindBelow("tGoods")) << "is a member now";
    // The player himself, Ann, Bob and now Cyd.
    EXPECT_EQ(GuildCache::Get()->memberCount, 4);
    const Vec2 place = Row(Popup_GuildWon, "Dee")->FindBelow("btReject")->Get<RectTransform>()->WorldBounds().Center();
    // Clicks fall on frames 40, 60, 80 and 100, all on one spot. Dee is rejected, and Fay moves up
    // under the finger; the remaining clicks must not reject her as well.
    for (int frame = 0; frame < 120; ++frame) // he reads, and taps on
        if (frame >= 40 && frame % 20 == 0)
            Player::Click(place);
        else
            Loop::Step();
    WaitForAnswer();
    EXPECT_FALSE(Row(Popup_GuildWon, "Dee"));
    ASSERT_TRUE(Row(Popup_GuildWon, "Fay")) << "he hasn't read her";
    Press(Popup_GuildWon, "Fay", "btReject");
    Add("Eve");
    WaitFor(OV::ChatConnected);
    // Eve applies through the service and not by a row, so the open popup must gain her row and
    // the badge must light up by themselves.
    ASSERT_EQ(Do("Eve", "guild-apply", R"({"inDate":")" + guild + "\"}"), 200);
    WaitFor([] { return Row(Popup_GuildWon, "Eve"); });
    WaitFor([] { return UiTicker::GetTicker(TickerType::GuildApplicant); });
    Wait(API::GetApplyList());                  // the popup has asked before, and goes on showing her
    File().Do("DELETE FROM guild_application"); // she has joined another
    Press(Popup_GuildWon, "Eve", "btApprove");
    EXPECT_TRUE(IsTold("Str_GuildRequestGone"));
    EXPECT_FALSE(Row(Popup_GuildWon, "Eve"));
    WaitFor([] { return !UiTicker::GetTicker(TickerType::GuildApplicant); });

    Press(Popup_GuildWon, "Ann", "tNickname");
    Tap(Popup_GuildMemberProfile, "btKick");
    Agree();
    WaitForAnswer();
    EXPECT_TRUE(IsTold("Str_GuildKickSuccess"));
    EXPECT_FALSE(Row(Popup_GuildWon, "Ann"));

    // Bob and Cyd are still members, so the master can't just go; he has to hand the guild over
    // first.
    Tap(Popup_GuildWon, "btLeave");
    EXPECT_TRUE(IsTold("Str_GuildMasterMustDelegate"));
    Press(Popup_GuildWon, "Bob", "tNickname");
    Tap(Popup_GuildMemberProfile, "btTransferMaster");
    Agree();
    WaitForAnswer();
    EXPECT_FALSE(IsShown(Popup_GuildWon, "btManage"));

    // No WHERE is needed as Oaks is the only guild here. Bob comes last so that the player ends as
    // a plain member, who may leave further down. The wait allows for a popup that first shows the
    // guild as it was.
    for (const std::string& master : {Me(), std::string("Bob")}) { // others hand it over while he is elsewhere
        File().Do("UPDATE guild SET master = ?", master);
        PopUpManager::HideAll();
        OpenAndWait(Popup_GuildWon);
        WaitFor([&] { return IsShown(Popup_GuildWon, "btManage") == (master == Me()); });
    }

    const auto leave = [] {
        Tap(Popup_GuildWon, "btLeave");
        Agree();
        WaitForAnswer();
        EXPECT_FALSE(IsOpen(Popup_GuildWon));
        EXPECT_FALSE(GuildCache::Get());
    };
    Press(Popup_GuildWon, "Bob", "tNickname");
    // With a popup on top of the profile and the member list, the expulsion has to clear a whole
    // stack and not just the uppermost.
    Open(Popup_GuildStatueInfo);
    File().Do("DELETE FROM guild_member WHERE user = ?", Me()); // Bob expels him
    API::RefreshGuildCache();
    WaitFor([] { return !PopUpManager::IsAnyPopupShowing(); });
    EXPECT_TRUE(IsTold("Str_GuildMemberNoMore"));
    WaitFor([] { return OV::GuildId().empty(); }); // the chat has heard it, too, and has the guild read once more
    Loop::Step();
    Wait(API::RefreshGuildCache());
    // Now that he is in no guild, a popup about one has to close by itself even if it is opened
    // after the news.
    PopUpManager::ShowPopUp(Popup_GuildProfileInfo)->ShowExample();
    WaitFor([] { return !PopUpManager::IsAnyPopupShowing(); });
    // He is put back by hand so that he can leave by the button, and it is after leaving that
    // joining is refused for a while.
    File().Do("INSERT INTO guild_member (user, guild, joined) VALUES (?, ?, '')", Me(), guild);
    Wait(API::RefreshGuildCache());
    OpenAndWait(Popup_GuildWon);
    leave();
    OpenAndWait(Popup_GuildJoin);
    Press(Popup_GuildJoin, "Oaks", "btJoin");
    EXPECT_TRUE(IsTold("Str_GuildJoinCooldown"));
}

TEST_F(GuildScreens, ManageItAndShowItsHall)
{
    EnterLobbyAsMemberToBe();
    PageManager::GoTo(PageType::Guild, 0);
    WaitForAnswer();
    const auto isInHall = [] { return World::SceneRoot().FindBelow("hall")->ActiveInHierarchy(); };
    EXPECT_FALSE(isInHall());
    // The page is already open when the guild comes into being, so the hall has to appear without
    // the page being entered again.
    Wait(API::CreateGuild("Oaks"));
    EXPECT_TRUE(isInHall());
    WaitForAnswer();

    Tap(*World::SceneRoot().FindBelow("btMember"));
    WaitForAnswer();
    Tap(Popup_GuildWon, "btManage");
    Tap(Popup_GuildManage, "btPlus");
    Agree();
    WaitForAnswer();
    EXPECT_EQ(In(Popup_GuildManage, "tMemberCount").Get<Label>()->text, "1/20");
    // Founding and the first enlargement cost the same, hence twice the one constant. The second
    // enlargement is more than what is left.
    EXPECT_EQ(Dia(), kDia - 2 * GuildRules::GUILD_CREATE_COST);
    Tap(Popup_GuildManage, "btPlus");
    Agree();
    EXPECT_TRUE(IsMissing({.t = RewardType::Dia}));

    const std::string before = GuildCache::Get()->countryCode;
    Tap(Popup_GuildManage, "btCountry");
    Tap(In(Popup_Country, "uiElement"));
    WaitForAnswer();
    EXPECT_TRUE(IsTold("Str_GuildCountryChangeSuccess"));
    EXPECT_NE(GuildCache::Get()->countryCode, before);

    Open(Popup_GuildManage);
    Tap(Popup_GuildManage, "btDelete");
    Agree();
    WaitForAnswer();
    EXPECT_TRUE(IsTold("Str_GuildDeleteSuccess"));
    EXPECT_FALSE(PopUpManager::IsAnyPopupShowing());
    EXPECT_FALSE(isInHall());

    AddGuild("Elms", 10);
    File().Do("INSERT INTO guild_member (user, guild, joined) VALUES (?, 'Elms', '')", Me());
    API::RefreshGuildCache();
    WaitFor(isInHall);
    File().Do("DELETE FROM guild_member WHERE user = ?", Me()); // he is expelled while he is away
    // With the cache emptied, the lobby can't learn from it that he was a member; it must still
    // know and tell him once.
    GuildCache::Clear();
    SceneManager::ChangeScene_Sync(eSceneType::Lobby);
    WaitFor([] { return IsTold("Str_GuildMemberNoMore"); });
    ::Toast("Str_Guild");
    // The toast above replaces the message, so a second telling would show here as a changed
    // toast.
    GuildCache::Clear();
    Wait(API::RefreshGuildCache());
    EXPECT_TRUE(IsTold("Str_Guild")) << "he has heard it";
}

TEST_F(GuildScreens, DrawForItsCollection)
{
    EnterLobbyAsMemberToBe();
    Wait(API::CreateGuild("Oaks"));
    OpenAndWait(Popup_GuildEdit);
    Tap(Popup_GuildEdit, "btDraw");
    EXPECT_EQ(Toast(), Format(Lan::Get("Str_NotEnough"), Lan::Get("Str_GuildRune")));
    Tap(In(Popup_GuildEdit, "card"));
    EXPECT_TRUE(IsOpen(Popup_RewardInfo)) << "tells about what the guild doesn't own";
    PopUpManager::HidePopup(Popup_RewardInfo);

    File().Do("UPDATE guild SET runes = 1600");
    API::RefreshGuildCache();
    // The runes are written past the service, so the draw must wait until the cache has them. Five
    // draws then take 1500 of the 1600 and leave 100.
    WaitFor([] { return GuildCache::Get()->totalGoods3 == 1600; });
    Tap(Popup_GuildEdit, "btDraw5");
    WaitFor([] { return IsOpen(Popup_AcquiredItem); });
    EXPECT_EQ(In(Popup_GuildEdit, "tGuildRuneCount").Get<Label>()->text, "100");
    EXPECT_TRUE(GuildCache::Get()->statueData);
}

} // namespace
