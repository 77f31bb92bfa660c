// Friends and invitations, with a player's finger. The other players exist only in the service's database.
#include "core/badges/ui_ticker.h"
#include "core/platform/server_clock.h"
#include "core/widgets/ui_button.h"
#include "engine/widgets/scroll_view.h"
#include "engine/widgets/text_input.h"
#include "lobby/friends/friend_home.h"
#include "lobby/lobby_player.h"
#include "lobby/weak_line.h"
#include "session/ov/ov.h"

#include <fstream>

namespace {

using enum PopUpState;

// Plays the friends list, requests, search, gifts and invitation codes through taps, and checks
// rows, toasts, badges and currency. The helpers write straight into the service's database, so
// the client learns of a change when it next loads or is told of it. Hence the usual order: enter
// the lobby first, because Me() reads the signed-in account, then write the rows, then open the
// popup. Row() finds a line by its nickname on the open page, and Press() and CanPress() build on
// it.
class FriendsPopup : public LobbyPlayer
{
protected:
    Database File() { return Database(folder / "service.db"); }
    static std::string Me() { return Orvane::Account->UserId; }
    static int64_t Now() { return ServerClock::Now().Ticks(); }
    void Add(const std::string& name) // another player, whose name is also his id
    {
        File().Do("INSERT INTO account (id, kind, identity, nickname, created) VALUES (?1, 1, ?1, ?1, '')", name);
    }
    void AddFriend(const std::string& name)
    {
        Add(name);
        // A friendship is two rows, one for each direction, so both sides have to be written here
        // and both deleted to end it.
        File().Do("INSERT INTO friend VALUES (?1, ?2, 1), (?2, ?1, 1)", Me(), name);
    }
    void AddGift(const std::string& from, int dia)
    {
        // The plain marks take parameters 1 to 4, and ?5 puts dia into two columns. The third
        // value is the day as a whole number, ticks divided by the ticks of a day, which is what
        // makes a gift today's or yesterday's.
        File().Do("INSERT INTO friend_gift VALUES (?, ?, ?, ?, ?5, ?5, 0)", from, Me(), Now() / TimeSpan::kDay, Now(),
                  dia);
    }
    static void WinAStage(ServerData& save) // players who haven't won one can't give gifts
    {
        constexpr int kFirstStage = 11;
        MapData::Map& won = save.MapData.l_maps.emplace_back();
        won.id = kFirstStage;
        won.w = 1;
    }
    static void OpenFriends()
    {
        Open(Popup_Friend);
        WaitFor([] { return IsShown(Popup_Friend, "tabs") && IsShown(Popup_Friend, "pages"); });
        WaitForAnswer();
    }
    static void OpenTab(std::string_view name) { Tap(*In(Popup_Friend, "tabs").FindBelow(name)); }
    // Looks through the page that is active and whose list is visible, and skips hidden rows even
    // if they still bear a name. Null means the row isn't there, which WaitFor in Press() takes as
    // "not yet".
    static Object* Row(std::string_view nickname) // of the open page
    {
        for (Object* page : In(Popup_Friend, "pages").Children())
            if (Object* list = page->FindBelow("list"); page->ActiveSelf() && list->ActiveInHierarchy())
                for (Object* row : list->FindBelow("content")->Children())
                    if (row->ActiveSelf() && row->FindBelow("tNickname")->Get<Label>()->text == nickname)
                        return row;
        return nullptr;
    }
    // Looks the row up again after the pause, since the list may have changed in those frames, and
    // returns once the service has answered.
    static void Press(std::string_view nickname, std::string_view button)
    {
        WaitFor([nickname] { return Row(nickname); });
        for (int i = 0; i < 40; ++i) // he reads whose row it is by now
            Loop::Step();
        Tap(*Row(nickname)->FindBelow(button));
        WaitForAnswer();
    }
    // Doesn't wait: the row must already be on the open page.
    static bool CanPress(std::string_view nickname, std::string_view button)
    {
        return Row(nickname)->FindBelow(button)->Get<UiButton>()->interactable;
    }
    static int64_t Dia() { return CostData::info().GetReward(RewardType::Dia); }
    // Waits for the reward window, so call it only after something that pays; without a reward the
    // wait can't succeed.
    static void CloseRewards()
    {
        WaitFor([] { return IsOpen(Popup_AcquiredItem); });
        PopUpManager::GetPopup(Popup_AcquiredItem)->Close();
        Loop::Step();
    }
};

TEST_F(FriendsPopup, FindsAndAnswers)
{
    EnterLobby([](ServerData&) {});
    Add("Ann");
    Add("Bob");
    File().Do("INSERT INTO friend_request VALUES (?, 'Ann', 1)", Me());
    OpenFriends();
    EXPECT_TRUE(IsShown(Popup_Friend, "oNoFriends"));
    WaitFor([] { return UiTicker::GetTicker(TickerType::FriendRequest); });
    OpenTab("requests");
    Press("Ann", "btYes");
    EXPECT_TRUE(IsShown(Popup_Friend, "oNoRequests"));
    EXPECT_FALSE(UiTicker::GetTicker(TickerType::Friend));

    OpenTab("find");
    // Fills the input of whichever page has one. The spaces and the small b are on purpose: the
    // search must still find "Bob".
    for (Object* page : In(Popup_Friend, "pages").Children())
        if (TextInput* input = page->GetBelow<TextInput>())
            input->Set(" bob ");
    Tap(Popup_Friend, "btSearch");
    Press("Bob", "btYes");
    EXPECT_EQ(Toast(), Lan::Get("Str_Friend_RequestSent"));
    EXPECT_FALSE(CanPress("Bob", "btYes"));
    OpenTab("requests");
    // The request just sent to Bob is listed here too, and btNo takes it back.
    Press("Bob", "btNo");
    EXPECT_TRUE(IsShown(Popup_Friend, "oNoRequests"));

    File().Do("INSERT INTO friend_request VALUES (?, 'Bob', 1)", Me()); // arrives while he looks at the requests
    // A row written into the database announces itself to nobody, so the test raises the news
    // message by hand. The open list must then load again without a tap.
    ChatMessage word;
    word.Channel = ChatRules::kFriendNews;
    OV::OnChatMessage.Raise(word);
    WaitFor([] { return Row("Bob"); });
}

TEST_F(FriendsPopup, AnswersNobodyWhomHeHasNotRead)
{
    EnterLobby([](ServerData&) {});
    // Twelve requests with names of one letter, enough for the list to scroll and for rows to move
    // up when one goes.
    for (char name = 'A'; name <= 'L'; ++name) {
        Add({name});
        File().Do("INSERT INTO friend_request VALUES (?, ?, 1)", Me(), std::string{name});
    }
    OpenFriends();
    OpenTab("requests");
    WaitFor([] { return Row("L"); });
    const auto pass = [](int frames) {
        for (int i = 0; i < frames; ++i)
            Loop::Step();
    };
    // Gives a point on the screen, not a button: a click there hits whatever row has slid under
    // the finger by then.
    const auto placeOf = [](std::string_view name, std::string_view button) {
        return Row(name)->FindBelow(button)->Get<RectTransform>()->WorldBounds().Center();
    };
    Row("L")->GetAbove<ScrollView>()->SetVertical(0);
    pass(40);
    Player::Click(placeOf("L", "btNo"));
    WaitForAnswer();
    pass(20); // the list has slid down to its end
    // H has been in its new place for about 20 frames, half of the 40 that Press() allows for
    // reading, so this yes must not count.
    Player::Click(placeOf("H", "btYes"));
    WaitForAnswer();
    EXPECT_TRUE(Row("H"));

    pass(40);
    const Vec2 place = placeOf("G", "btNo");
    // The first tap refuses G. The next ones come 24 frames apart, again less than 40, and land
    // where G was, so neither neighbour F nor H may be answered.
    for (int tap = 0; tap < 4; ++tap) { // he taps on
        Player::Click(place);
        pass(24);
    }
    WaitForAnswer();
    EXPECT_FALSE(Row("G"));
    EXPECT_TRUE(Row("F") && Row("H"));
}

TEST_F(FriendsPopup, GivesAndTakesGifts)
{
    EnterLobby(&WinAStage);
    for (const char* name : {"Ann", "Bob", "Cyd"})
        AddFriend(name);
    AddGift("Ann", 7);
    AddGift("Bob", 9);
    AddGift("Cyd", 30);
    OpenFriends();
    WaitFor([] { return UiTicker::GetTicker(TickerType::FriendGift); });
    const int64_t before = Dia();
    Press("Ann", "btYes");
    CloseRewards();
    EXPECT_EQ(Dia(), before + 7);
    Tap(Popup_Friend, "btClaimAll");
    CloseRewards();
    // 7 from Ann alone, then 9 + 30 = 39 from the button for the rest: 46 since before.
    EXPECT_EQ(Dia(), before + 46);
    EXPECT_FALSE(UiTicker::GetTicker(TickerType::Friend));

    Press("Bob", "btNo");
    EXPECT_FALSE(CanPress("Bob", "btNo"));
    Tap(Popup_Friend, "btSendAll");
    WaitForAnswer();
    // Bob's gift and the two from the button make 3 sent today, while the message counts just the
    // button's 2.
    EXPECT_EQ(FriendHome::Get()->GiftSentToday, 3);
    EXPECT_EQ(Toast(), Format(Lan::Get("Str_Friend_SendAllDone"), 2));
}

TEST_F(FriendsPopup, AGiftOfYesterdayHasNoBadge)
{
    EnterLobby([](ServerData&) {});
    AddFriend("Ann");
    AddGift("Ann", 7);
    // The badge must light up from loading alone; the popup stays closed in this test.
    const Task<> load = FriendHome::Load();
    WaitFor([] { return UiTicker::GetTicker(TickerType::FriendGift); });
    // Moves the service's clock on by a day. The temporary stream closes at the end of this
    // statement, so the file is complete before the time is asked for again.
    std::ofstream(folder / "service.json") << R"({"days":1})";
    ServerManager::CalculateServerTime();
    WaitFor([] { return !UiTicker::GetTicker(TickerType::Friend); });
}

// When the service refuses, the list shows what the friend has done meanwhile.
TEST_F(FriendsPopup, PartsFromFriends)
{
    EnterLobby([](ServerData&) {});
    AddFriend("Ann");
    AddFriend("Bob");
    OpenFriends();
    WaitFor([] { return Row("Ann"); });
    // Done behind the client's back once the list is loaded: Ann's row is still there to press,
    // and the service then refuses.
    File().Do("DELETE FROM friend WHERE user = 'Ann' OR other = 'Ann'");
    Press("Ann", "btNo");
    EXPECT_EQ(Toast(), Lan::Get("Str_FriendError_NotFound"));
    EXPECT_FALSE(Row("Ann"));

    // Bob has moved up into Ann's place, so a click at once must do nothing, and the same tap 40
    // frames later opens his card.
    Player::Click(Row("Bob")->FindBelow("tNickname")->Get<RectTransform>()->WorldBounds().Center());
    EXPECT_FALSE(IsShown(Popup_Friend, "detail")) << "he has only just come to this row";
    for (int i = 0; i < 40; ++i)
        Loop::Step();
    Tap(*Row("Bob")->FindBelow("tNickname"));
    EXPECT_TRUE(IsShown(Popup_Friend, "detail"));
    // The first close takes away the card and leaves the friends popup open beneath it.
    PopUpManager::ClosePopUp();
    EXPECT_FALSE(IsShown(Popup_Friend, "detail"));
    EXPECT_TRUE(IsOpen(Popup_Friend));
    Tap(*Row("Bob")->FindBelow("tNickname"));
    Tap(Popup_Friend, "btDelete");
    Agree();
    WaitForAnswer();
    EXPECT_TRUE(IsShown(Popup_Friend, "oNoFriends"));
}

TEST_F(FriendsPopup, LooksAgainForSuggestionsThatDidNotCome)
{
    EnterLobby([](ServerData&) {});
    AddFriend("Ann");
    WeakLine line(*service);
    OpenFriends();
    const auto hasFailed = [] {
        Object* page = In(Popup_Friend, "pages").FindBelow("find");
        return page->FindBelow("tStatus")->Get<Label>()->text == Lan::Get("Str_Friend_LoadFailed");
    };
    // The line must break before the tab opens, for that is when the suggestions are fetched.
    // Leaving the tab and coming back is what asks again.
    line.isBroken = true;
    OpenTab("find");
    WaitFor(hasFailed);
    line.isBroken = false;
    OpenTab("friends");
    OpenTab("find");
    WaitFor([&] { return !hasFailed(); });
}

// The popup, closed while a friend's card was open, must stay closed.
TEST_F(FriendsPopup, OutlivesAConnection)
{
    EnterLobby([](ServerData&) {});
    AddFriend("Ann");
    OpenFriends();
    WaitFor([] { return Row("Ann"); });
    Tap(*Row("Ann")->FindBelow("tNickname"));
    PopUpManager::GetPopup(Popup_Friend)->Close();
    // With the service gone this load can't bring anything new. It must still finish, and must not
    // empty the friends loaded before.
    service.reset();
    const Task<> load = FriendHome::Load();
    WaitFor([&load] { return load.IsDone(); });
    EXPECT_TRUE(FriendHome::Get() && !FriendHome::Get()->Friends.empty()) << "what he saw stays";
    for (int i = 0; i < 200; ++i) // more than a second
        Loop::Step();
    EXPECT_FALSE(IsOpen(Popup_Friend));
}

TEST_F(FriendsPopup, PaysInvitations)
{
    EnterLobby([](ServerData& save) {
        save.CostData.SetReward({.t = RewardType::InviteFriend, .c = 1});
        WinAStage(save);
    });
    Add("Ann");
    // Ann gets a copy of the player's own save, with its won stage.
    File().Do("INSERT INTO save (user, data) VALUES ('Ann', ?)", Json::Write(ServerData::Current()));
    Open(Popup_InviteFriend);
    const int64_t before = Dia();
    Tap(Popup_InviteFriend, "oBtnGet");
    CloseRewards();
    EXPECT_EQ(Dia(), before + 500);
    EXPECT_FALSE(IsShown(Popup_InviteFriend, "oBtnGet"));
    Tap(Popup_InviteFriend, "btInvite");
    EXPECT_EQ(Toast(), Lan::Get("Str_CopyExplain")); // where the device has no window for sharing

    Tap(Popup_InviteFriend, "btCode");
    const auto enter = [](const std::string& name) {
        In(Popup_FriendCode, "input").Get<TextInput>()->Set(name);
        Tap(Popup_FriendCode, "btYes");
        WaitForAnswer();
    };
    enter("Nobody");
    EXPECT_TRUE(IsOpen(Popup_FriendCode));
    // Small letters find "Ann" as well. Her code brings 300 on top of the 500 for the invitation,
    // 800 in all, and a second code is then locked.
    enter("ann");
    CloseRewards();
    EXPECT_EQ(Dia(), before + 800);
    EXPECT_TRUE(IsShown(Popup_InviteFriend, "oLock"));
    Tap(Popup_InviteFriend, "btCode");
    EXPECT_FALSE(IsOpen(Popup_FriendCode));
}

} // namespace
