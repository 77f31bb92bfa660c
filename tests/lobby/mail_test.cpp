// The mailbox and limited offers, used by a player's finger.
#include "core/badges/ui_ticker.h"
#include "core/local/brand_new.h"
#include "core/local/local_saving.h"
#include "core/local/stored_list.h"
#include "core/sdk/store_sdk.h"
#include "core/shop/prices.h"
#include "engine/widgets/scroll_view.h"
#include "lobby/lobby_player.h"
#include "lobby/mail/mail_post.h"
#include "lobby/shop/page_shop.h"
#include "lobby/weak_line.h"
#include "rules/save/server_data.h"
#include "rules/shared/posts.h"
#include "session/api/posts.h"
#include "session/clock/server_manager.h"
#include "session/ov/ov.h"

#include <fstream>

namespace {

// Plays a signed-in player who opens the mailbox, taps mails and is paid, against the real service
// that the fixture runs in its folder. Mails come from three places: purchases kept in the save,
// rows of the service's post table, and the mails in service.json. EnterLobby has to come before
// rows are inserted, since they need his user id. The tests then open the popup, wait until Row
// finds a mail by its words, tap it, and look at the diamonds, the badge or the list. The test of
// MailPosts at the end only reads posts, without any player.
class Mailbox : public LobbyPlayer
{
protected:
    // Gives null while no such mail is shown, so that a WaitFor can ask again until it comes or
    // goes. Rows that are switched off don't count, and of several that match, the first in the
    // list is taken.
    static Object* Row(std::string_view words) // the shown mail with these words in its line
    {
        // Two objects go by the name content: the one below the list holds the rows, the one in a
        // row holds its label.
        for (Object* row : In(PopUpState::Popup_Post, "list").FindBelow("content")->Children())
            if (row->ActiveSelf() && row->FindBelow("content")->Get<Label>()->text.find(words) != std::string::npos)
                return row;
        return nullptr;
    }
    // The mail must be in the list already, as a null from Row isn't checked here. The reward
    // popup is closed directly, not tapped away as in CloseReward, and one more frame runs before
    // the caller looks at the list again.
    static void Claim(std::string_view words)
    {
        Tap(*Row(words)->FindBelow("oBtnGet"));
        WaitFor([] { return IsOpen(PopUpState::Popup_AcquiredItem); });
        PopUpManager::GetPopup(PopUpState::Popup_AcquiredItem)->Close();
        Loop::Step();
    }
    static int64_t Dia() { return CostData::info().GetReward(RewardType::Dia); }
};

// A purchase and a prize of a ranking wait in the mailbox; its badge goes with the last of them.
TEST_F(Mailbox, GivesWhatWaits)
{
    EnterLobby([](ServerData& save) {
        save.PostData.AddPrivatePost({.postType = PostType::InApp, .shopID = ShopID::PiggyBank_1, .inDate = "InApp_1"});
    });
    Database(folder / "service.db")
        .Do("INSERT INTO post (user, kind, title, reward, ranking, rank) VALUES (?, 2, 'Str_Okay (2)', 1002, 1, 2)",
            Orvane::Account->UserId);
    // No frame has run since the row was inserted, so the badge is lit by the purchase in the save
    // alone.
    EXPECT_TRUE(UiTicker::GetTicker(TickerType::Post));
    Open(PopUpState::Popup_Post);
    WaitFor([] { return Row("Piggy") && Row("rank 2"); });

    const int64_t before = Dia();
    Claim("Piggy");
    // The piggy bank gives 3000 diamonds, and reward 1002 adds 2500, which makes the 5500 below.
    EXPECT_EQ(Dia(), before + 3000);
    Claim("rank 2");
    EXPECT_EQ(Dia(), before + 5500);
    EXPECT_TRUE(IsShown(PopUpState::Popup_Post, "oEmpty"));
    EXPECT_FALSE(UiTicker::GetTicker(TickerType::Post));
    // A claim still noted here would be taken up again when the mailbox is next opened, as
    // GrantsWhatWasReceivedBefore shows.
    EXPECT_TRUE(API::LoadPendingBackndPostClaims().empty());
}

// He already holds the most diamonds allowed, so the 3000 of the piggy bank find no room and come
// back as a mail with other words. Claim isn't used, since it would wait for a reward popup that
// isn't the point here.
TEST_F(Mailbox, TellsWhereDiamondsAreThatCannotBeHeld)
{
    EnterLobby([](ServerData& save) {
        save.CostData.SetReward({.t = RewardType::Dia, .c = CostData::MAX_DIA_TOTAL});
        save.PostData.AddPrivatePost({.postType = PostType::InApp, .shopID = ShopID::PiggyBank_1, .inDate = "InApp_1"});
    });
    Open(PopUpState::Popup_Post);
    WaitFor([] { return Row("Piggy"); });
    Tap(*Row("Piggy")->FindBelow("oBtnGet"));
    WaitFor([] { return Row("beyond what you can hold"); });
    WaitFor([] { return Toast() == Lan::Get("Str_RestByMail"); });
}

TEST_F(Mailbox, KeepsItsPlaceWhenMoreComesDuringAClaim)
{
    EnterLobby([](ServerData&) {});
    // Writes the whole file anew with the Ids 0 to count - 1, so send(21) after send(20) adds just
    // Mail 20. The stream is a temporary, closed at the end of the statement, so the file is
    // complete before the next frame. The dot in the title keeps "Mail 1." from matching Mail 10.
    const auto send = [this](int count) {
        JsonList mails;
        for (int i = 0; i < count; ++i)
            mails.push_back(JsonObject{{"Id", std::to_string(i)},
                                       {"Title", "Mail " + std::to_string(i) + "."},
                                       {"Items", JsonList{JsonObject{{"Id", "2/5"}, {"Count", 1}}}}});
        std::ofstream(folder / "service.json") << Json::Write(JsonValue(JsonObject{{"mails", mails}}));
    };
    send(20);
    Open(PopUpState::Popup_Post);
    WaitFor([] { return Row("Mail 10."); });
    // A click goes to a point on the screen, so the row has to be scrolled into view before its
    // button can be hit.
    In(PopUpState::Popup_Post, "list").Get<ScrollView>()->Reveal(*Row("Mail 10.")->Get<RectTransform>());
    Loop::Step();
    const Vec2 place = Row("Mail 10.")->Position();
    send(21);
    // Clicked without Tap, which would run 20 frames afterwards: the news has to arrive while the
    // claim is still on its way.
    Player::Click(Row("Mail 10.")->FindBelow("oBtnGet")->Get<RectTransform>()->WorldBounds().Center());
    ChatMessage word;
    word.Channel = ChatRules::kMailNews;
    OV::OnChatMessage.Raise(word);
    WaitFor([] { return Row("Mail 20."); });
    CloseReward();
    EXPECT_FALSE(Row("Mail 10."));
    // The claimed row is gone and a new one has come, yet the next mail stands exactly where his
    // finger was.
    EXPECT_EQ(Row("Mail 11.")->Position(), place);
}

TEST_F(Mailbox, WhatWasClaimedStaysAwayThoughNewsHasAskedForTheList)
{
    EnterLobby([](ServerData&) {});
    Database(folder / "service.db")
        .Do("INSERT INTO post (user, kind, title, reward) VALUES (?, 2, 'Str_Okay (2)', 1002)", Orvane::UserId());
    WeakLine line(*service);
    Open(PopUpState::Popup_Post);
    WaitFor([] { return Row("rank 2"); });
    // Only requests for the list are held up, not the claim. The list that the news asks for may
    // thus be answered after the claim, and must not bring the claimed mail back.
    line.late = Shared::PostRequest::kList;
    line.delay = 5;
    Player::Click(Row("rank 2")->FindBelow("oBtnGet")->Get<RectTransform>()->WorldBounds().Center());
    ChatMessage word;
    word.Channel = ChatRules::kMailNews;
    OV::OnChatMessage.Raise(word);
    WaitFor([] { return !Row("rank 2"); });
    WaitForAnswer();
    // Looked at a second time, since the row had already gone before the last answers were in.
    EXPECT_FALSE(Row("rank 2"));
}

// The mail has expired, or the player has claimed it on another device.
TEST_F(Mailbox, WhatIsGoneMeanwhileLeavesTheList)
{
    EnterLobby([](ServerData&) {});
    Database file(folder / "service.db");
    file.Do("INSERT INTO post (user, kind, title, reward) VALUES (?, 2, 'Str_Okay (2)', 1002)",
            Orvane::Account->UserId);
    std::ofstream(folder / "service.json") << R"({"mails":[{"Id":"a","Title":"Hi","Items":[{"Id":"2/5","Count":1}]}]})";
    Open(PopUpState::Popup_Post);
    WaitFor([] { return Row("Hi") && Row("rank 2"); });
    // Both mails are taken away behind the game's back. Its list still shows them, so each tap
    // asks for something that the service no longer gives: the row must go, and he is told why.
    std::ofstream(folder / "service.json") << "{}";
    file.Execute("UPDATE post SET state = 2");
    for (const char* words : {"rank 2", "Hi"}) {
        for (int i = 0; i < 40; ++i) // he reads what has come to that place
            Loop::Step();
        Tap(*Row(words)->FindBelow("oBtnGet"));
        WaitFor([words] { return !Row(words); });
        EXPECT_EQ(Toast(), Lan::Get("Str_Refused"));
    }
}

TEST_F(Mailbox, AMailWhoseAnswerWasLostGoesWithTheNextClaim)
{
    WeakLine line(*service);
    EnterLobby([](ServerData& save) {
        for (const char* id : {"InApp_1", "InApp_2"})
            save.PostData.AddPrivatePost({.postType = PostType::InApp, .shopID = ShopID::PiggyBank_1, .inDate = id});
    });
    Open(PopUpState::Popup_Post);
    WaitFor([] { return Row("Piggy"); });
    const int64_t before = Dia();
    // The first claim is sent over a broken line, so the game gets no answer to it. WaitForAnswer
    // lets that attempt end before the line is mended.
    line.isBroken = true;
    Tap(*Row("Piggy")->FindBelow("oBtnGet"));
    WaitForAnswer();
    line.isBroken = false;
    const Object& list = *In(PopUpState::Popup_Post, "list").FindBelow("content");
    // Both mails read the same and Row would find the first, so the second is taken by its place.
    // Its claim brings the first one's gift too: 2 * 3000 = 6000.
    Tap(*list.Children()[1]->FindBelow("oBtnGet"));
    WaitFor([&] { return Dia() == before + 6000; });
    WaitFor([] { return IsShown(PopUpState::Popup_Post, "oEmpty"); });
}

TEST_F(Mailbox, ShowsTheNextMailWhenTheFirstIsClaimed)
{
    constexpr int kListed = 10;
    EnterLobby([](ServerData&) {});
    // Counts up to and including kListed, so eleven mails are sent, one more than kListed. All
    // read alike, and each Claim takes whichever stands first.
    for (int i = 0; i <= kListed; ++i)
        Database(folder / "service.db")
            .Do("INSERT INTO post (user, kind, title, reward, ranking, rank) VALUES (?, 2, 'Str_Okay (200)', 1008, 1, "
                "200)",
                Orvane::Account->UserId);
    Open(PopUpState::Popup_Post);
    for (int i = 0; i <= kListed; ++i) {
        WaitFor([] { return Row("rank 200"); });
        Claim("rank 200");
    }
    EXPECT_FALSE(UiTicker::GetTicker(TickerType::Post));
}

TEST_F(Mailbox, IsSoonEmptyForWhoTapsOn)
{
    constexpr int kMails = 4;
    EnterLobby([](ServerData& save) {
        for (int i = 0; i < kMails; ++i)
            save.PostData.AddPrivatePost(
                {.postType = PostType::InApp, .shopID = ShopID::PiggyBank_1, .inDate = "InApp_" + std::to_string(i)});
    });
    Open(PopUpState::Popup_Post);
    WaitFor([] { return Row("Piggy"); });
    // The place is taken once and tapped from then on, whatever is there: the button of the next
    // mail or the popup of the last reward.
    const Vec2 place = Row("Piggy")->FindBelow("oBtnGet")->Get<RectTransform>()->WorldBounds().Center();
    int taps = 0;
    for (; !IsShown(PopUpState::Popup_Post, "oEmpty"); ++taps) {
        Player::Click(place);
        // With the one frame that WaitForAnswer runs at least, a tap comes after 19 frames or
        // more, which may be sooner than the 25 that Tap keeps between two. Four mails may take 20
        // taps at most.
        for (int frame = 0; frame < 18; ++frame)
            Loop::Step();
        WaitForAnswer();
    }
    EXPECT_LE(taps, 5 * kMails); // the rewards are seen in between
}

// The title forgets all badges, since another player may sign in there.
TEST_F(Mailbox, TellsOfWhatWaitsAfterEachSignIn)
{
    constexpr auto kPriest = static_cast<UnitType>(106);
    EnterLobby([](ServerData& save) { save.HeroData.AddHero(kPriest, 1); });
    // One badge depends on what is kept on the device, the other on the service's table. Both have
    // to be found again in each round, after Clear has put them out.
    LocalSaving::GetBrandNew().AddHero(kPriest);
    Database(folder / "service.db")
        .Do("INSERT INTO post (user, kind, title, reward) VALUES (?, 2, 'Str_Okay (2)', 1002)",
            Orvane::Account->UserId);
    for (int i = 0; i < 2; ++i) {
        SignIn();
        UiTicker::Clear(); // again: an answer from before may have come since
        SceneManager::ChangeScene_Sync(eSceneType::Lobby);
        WaitFor([] { return UiTicker::GetTicker(TickerType::Post) && UiTicker::GetTicker(TickerType::NewHero); });
    }
}

TEST_F(Mailbox, TellsOfWhatComesWithANewDay)
{
    EnterLobby([](ServerData&) {});
    Database(folder / "service.db")
        .Do("INSERT INTO post (user, kind, title, reward) VALUES (?, 2, 'Str_Okay (2)', 1002)",
            Orvane::Account->UserId);
    // The mail was inserted after he had entered the lobby, and the mailbox is never opened here.
    // Asking for the time again, with the service a day further on, has to be enough to light the
    // badge.
    std::ofstream(folder / "service.json") << R"({"days":1})";
    ServerManager::CalculateServerTime();
    WaitFor([] { return UiTicker::GetTicker(TickerType::Post); });
}

// Boxes for a guild's collection go to its master: the others aren't promised any.
TEST_F(Mailbox, ShowsWhatAMemberGets)
{
    constexpr int kDungeonWinners = 2501;
    EnterLobby([](ServerData&) {});
    Database(folder / "service.db")
        .Do("INSERT INTO post (user, kind, title, content, reward, ranking, rank) "
            "VALUES (?, 2, 'Str_Okay (1)', 'Member', ?, 201, 1)",
            Orvane::Account->UserId, kDungeonWinners);
    Open(PopUpState::Popup_Post);
    WaitFor([] { return Row("rank 1"); });
    // Counts the rewards that are switched on in the row. It needs the row to be there, which is
    // why Row is asked first in the condition below.
    const auto count = [] {
        return std::ranges::count_if(Row("rank 1")->FindBelow("listElements")->Children(), &Object::ActiveSelf);
    };
    EXPECT_EQ(count(), 1);
    Database(folder / "service.db").Execute("UPDATE post SET content = 'Guild'"); // he has become the guild's master
    Open(PopUpState::Popup_Post);
    WaitFor([&] { return Row("rank 1") && count() == 3; });
}

// Gifts lead to offers, which open above the mailbox.
TEST_F(Mailbox, ShowsWhatIsBoughtMeanwhile)
{
    constexpr int kPriest = 106;
    EnterLobby([](ServerData& save) { save.HeroData.AddHero(static_cast<UnitType>(kPriest), 1); });
    Open(PopUpState::Popup_Post);
    WaitFor([] { return IsShown(PopUpState::Popup_Post, "oEmpty"); });
    Page_Shop::BuyInApp(ShopID::Hero_Legend_First, kPriest);
    // The mailbox stays open and isn't opened again: the purchase was made in the game itself,
    // whereas Ann's gift below is known to the service alone and needs the news to be noticed.
    WaitFor([] { return Row("purchase"); });
    EXPECT_FALSE(IsShown(PopUpState::Popup_Post, "oEmpty"));

    Database(folder / "service.db")
        .Do("INSERT INTO post (user, kind, title, content, reward) VALUES (?, 1, 'Ann', 'Str_InviteFriendReward', "
            "3011)",
            Orvane::Account->UserId);
    ChatMessage word;
    word.Channel = ChatRules::kMailNews;
    OV::OnChatMessage.Raise(word);
    WaitFor([] { return Row("Ann"); });
}

// A player who still taps away his rewards doesn't mean to press the price that comes in their place.
TEST_F(Mailbox, AnOfferIsSeenBeforeItIsBought)
{
    struct Till : LocalStore
    {
        // Counts how often a purchase is asked for and completes none, so the offer is still there
        // for the second tap.
        Task<std::optional<StorePurchase>> Buy(std::string, std::string) override
        {
            ++asked;
            co_return std::nullopt;
        }
        int asked = 0;
    };
    auto own = std::make_unique<Till>();
    // Stays valid after the store has been moved into Sdk::store, which owns it until the old
    // store is put back at the end. It must not be read after that.
    const Till& till = *own;
    EnterLobby([](ServerData&) {});
    std::unique_ptr<StoreSdk> before = std::exchange(Sdk::store, std::move(own));
    const auto tapPrice = [] {
        Tap(*In(PopUpState::Popup_NewPackage, "trPack").GetBelow<UiPrice>()->object);
        WaitForAnswer();
    };
    PopUpManager::ShowPopUp(PopUpState::Popup_NewPackage)->ShowExample();
    // Tap waits 25 frames more before it clicks, so the first click comes 40 frames after the
    // offer at the earliest and must not buy. The second comes after 146 or more: 40 + 20 + 1 + 60
    // + 25.
    for (int i = 0; i < 15; ++i) // a quarter of a second
        Loop::Step();
    tapPrice();
    EXPECT_EQ(till.asked, 0);
    for (int i = 0; i < 60; ++i)
        Loop::Step();
    tapPrice();
    EXPECT_EQ(till.asked, 1);
    Sdk::store = std::move(before);
}

TEST_F(Mailbox, APackForWhoIsGonePaysItsWorth)
{
    constexpr int kGone = 301; // no row of the unit table
    EnterLobby([](ServerData& save) {
        save.PostData.AddPrivatePost(
            {.postType = PostType::InApp, .shopID = ShopID::Unit_Legend_First, .etc = kGone, .inDate = "InApp_1"});
    });
    Open(PopUpState::Popup_Post);
    WaitFor([] { return Row("Ally Bundle"); });
    const int64_t before = Dia();
    Claim("Ally Bundle");
    EXPECT_EQ(Dia(), before + 1600); // as many diamonds as the same money buys
    // Guards the test's own premise: if the unit table ever got a row 301, the pack would no
    // longer be for someone who is gone.
    EXPECT_FALSE(UnitData::info().IsUnit(UnitType{kGone}));
}

TEST_F(Mailbox, WhatIsInNoTableAnyMoreIsPaidAllTheSame)
{
    constexpr int kGone = 999'999;
    EnterLobby([](ServerData& save) {
        save.PostData.AddPrivatePost({.postType = PostType::InApp, .shopID = ShopID{kGone}, .inDate = "InApp_1"});
    });
    Database(folder / "service.db")
        .Do("INSERT INTO post (user, kind, title, reward, ranking, rank) VALUES (?, 2, 'Str_Okay (2)', ?, 1, 2)",
            Orvane::Account->UserId, kGone);
    std::ofstream(folder / "service.json")
        << R"({"mails":[{"Id":"a","Title":"Hi","Items":[{"Id":"45/1/999999","Count":1},{"Id":"2/5","Count":1}]}]})";
    Open(PopUpState::Popup_Post);
    WaitFor([] { return Row("rank 2") && Row("Hi") && Row("Shop Product"); });
    const int64_t before = Dia();
    Claim("Hi");
    EXPECT_EQ(Dia(), before + 5);
    Claim("Shop Product");
    // 5 from the known item of Hi, whose unknown item adds no diamonds, and 300 for the unknown
    // product. The ranking's 2500 then make 2805.
    EXPECT_EQ(Dia(), before + 305);
    Claim("rank 2"); // the place brings what today's table gives for it
    EXPECT_EQ(Dia(), before + 2805);
}

// The program ended between the backend's answer and the service's: the next look into the mailbox brings the gift.
TEST_F(Mailbox, GrantsWhatWasReceivedBefore)
{
    EnterLobby([](ServerData&) {});
    Database(folder / "service.db")
        .Do("INSERT INTO post (id, user, kind, title, reward, ranking, rank, state) "
            "VALUES (7, ?, 2, 'Str_Okay (2)', 1002, 1, 2, 1)",
            Orvane::Account->UserId);
    // The note names the row inserted above: its id ends in 7, as does inDate. The list is stored
    // under the player's user id, so it has to be saved after he has signed in.
    const std::vector<API::PendingBackndPostClaim> claims{
        {.id = "direct:2:7", .postType = PostType::Rank, .inDate = "7"}};
    StoredList<API::PendingBackndPostClaim>("PendingBackndPostClaimQueue_" + Orvane::Account->UserId).Save(claims);
    const int64_t before = Dia();
    Open(PopUpState::Popup_Post);
    // No mail is tapped: opening the mailbox is enough to finish the claim. Its note must then be
    // gone, or the gift would be due again.
    WaitFor([] { return IsOpen(PopUpState::Popup_AcquiredItem); });
    EXPECT_EQ(Dia(), before + 2500);
    EXPECT_TRUE(API::LoadPendingBackndPostClaims().empty());
}

TEST(MailPosts, RankingIsTheOneThatPaysTheRank)
{
    const auto read = [](const char* title, std::initializer_list<int> rows) {
        JsonList items;
        for (int row : rows)
            items.push_back(JsonObject{{"item", JsonObject{{"ParserID", row}}}, {"itemCount", 1}});
        const JsonObject post{{"title", title}, {"inDate", "1"}, {"items", items}};
        return MailPost::Read(PostType::Rank, post);
    };
    EXPECT_EQ(read("Str_Okay (1)", {1001}).rank, 1);
    EXPECT_EQ(read("Str_Okay (900000)", {1001}).rank, 0); // no place for which that row pays
    EXPECT_EQ(read("Str_Okay", {1001}).rank, 0);
    // A title without a place costs the mail its rank, not its rewards.
    EXPECT_FALSE(read("Str_Okay", {1001}).rewards.empty());
}

} // namespace
