// What a player does with his account, by its popup.
#include "core/local/local_saving.h"
#include "core/local/pending_ranks.h"
#include "core/platform/server_clock.h"
#include "core/sdk/identity_sdk.h"
#include "engine/device/clipboard.h"
#include "engine/http/http_server.h"
#include "engine/widgets/text_input.h"
#include "field/records/unsent_results.h"
#include "lobby/lobby_player.h"
#include "lobby/tutorials/lobby_tuto_manager.h"
#include "rules/main_ui_helper.h"
#include "rules/maps/map_locks.h"
#include "session/api/api.h"
#include "session/guild/guild_cache.h"

#include <fstream>

namespace {

using enum PopUpState;
using AccountType = Account::AccountType;

// Tests that need a service in trouble put an HttpServer between game and service, point
// ServerDomainLocal at it and let Pass forward the rest. They have to set the address back
// themselves.
class AccountPopup : public LobbyPlayer
{
protected:
    static void Rename(const std::string& nickname)
    {
        // Emptied first, so that the field holds the new name alone.
        In(Popup_Account, "input").Get<TextInput>()->Set("");
        Tap(Popup_Account, "input");
        Player::Type(nickname);
        Tap(Popup_Account, "btChange");
    }
    static const std::string& Nickname() { return Orvane::Account->Nickname; }

    // Takes the request by value, since the coroutine still needs it after the caller has gone on.
    // Of the headers only those named here are copied, and one that is absent is left out rather
    // than sent empty.
    Task<HttpReply> Pass(HttpRequest request) // hands a gateway's request on to the service
    {
        HttpHeaders headers;
        for (const char* name : {"AccountToken", "Token", "UserId", "Version", "UpdateCount", "ActionId"})
            if (const std::string* value = FindHeader(request.headers, name))
                headers.push_back({name, *value});
        co_return co_await Http::Post(service->Address() + request.path, headers, request.body);
    }
};

// Linking keeps the player: the id from the guest's sign-in has to come back through Google, both
// after the linking and after a logout, which clears the saved account type but not the account on
// the service.
TEST_F(AccountPopup, AGuestLinksLogsOutAndComesBack)
{
    SignIn();
    const std::string id = Orvane::Account->UserId;
    Open(Popup_Account);
    EXPECT_FALSE(IsShown(Popup_Account, "oLogout"));
    Tap(Popup_Account, "oGoogleLogin");
    WaitFor(IsAtTitle);
    EXPECT_EQ(Toast(), Lan::Get("Str_LinkDone"));
    EXPECT_EQ(Account::SavedAccountType(), AccountType::Google);

    SignIn("btGoogle");
    EXPECT_EQ(Orvane::Account->UserId, id);
    Open(Popup_Account);
    EXPECT_FALSE(IsShown(Popup_Account, "oGoogleLogin"));
    EXPECT_FALSE(IsShown(Popup_Account, "oAppleLogin"));
    Tap(Popup_Account, "oLogout");
    WaitFor(IsAtTitle);
    EXPECT_EQ(Account::SavedAccountType(), AccountType::None);

    SignIn("btGoogle");
    EXPECT_EQ(Orvane::Account->UserId, id);
}

TEST_F(AccountPopup, LinksNothingUntilThePlayerAgrees)
{
    // Stands for a player who says no when the provider asks, so the account must still be a
    // guest's afterwards.
    struct Refused : LocalProviders
    {
        Task<bool> Ask() override { co_return false; }
    };
    SignIn();
    Open(Popup_Account);
    Sdk::providers = std::make_unique<Refused>();
    Tap(Popup_Account, "oGoogleLogin");
    WaitForAnswer();
    // The providers are shared by whatever runs in this process, so those that agree are put back.
    Sdk::providers = std::make_unique<LocalProviders>();
    EXPECT_EQ(Account::SavedAccountType(), AccountType::Guest);
}

// The Google identity already belongs to a first player when a second one, a guest, wants to link
// it. The game may switch only after he agrees; then Google leads to the first player's id.
TEST_F(AccountPopup, OffersTheOtherJourneyOfALinkedAccount)
{
    SignIn("btGoogle");
    const std::string other = Orvane::Account->UserId;
    Open(Popup_Account);
    Tap(Popup_Account, "oLogout");
    WaitFor(IsAtTitle);
    SignIn();
    Open(Popup_Account);
    Tap(Popup_Account, "oGoogleLogin");
    WaitFor([] { return IsOpen(Popup_Common); });
    WaitForAnswer();
    EXPECT_FALSE(IsAtTitle());
    Agree();
    WaitFor(IsAtTitle);
    SignIn("btGoogle");
    EXPECT_EQ(Orvane::Account->UserId, other);
}

TEST_F(AccountPopup, DeletesOneOfTwoPlayersOfADevice)
{
    // Leaves one trace of a player in each of four places. The last two calls are given no id, so
    // this has to run while that player is signed in.
    const auto leaveSomething = [](const std::string& id) {
        RankDataSave record;
        record.data.uid = id;
        PendingRanks::Store(record);
        GameResult result;
        result.battleId = id;
        UnsentResults::Store(result);
        LocalSaving::GetEtc().AddP2(ShopID::Starter, ServerClock::Now(), 1, 0);
        LobbyTutoManager::TeachMode(MapLocks::GetOpeningStage(MapType::Strategy));
    };
    // The flags stand for pending ranks, UserEtc, NewMode and unsent results, in this order. The
    // results of all players share one text, so it is searched for the id instead of asking
    // whether the key exists.
    const auto hasLeft = [](const std::string& id) {
        return std::array{!PendingRanks::Of(id).empty(), Preferences::Has(id + "_UserEtc"),
                          Preferences::Has("NewMode_" + id),
                          Preferences::GetText("GameResult").find(id) != std::string::npos};
    };
    constexpr std::array kAll = {true, true, true, true}, kNothing = {false, false, false, false};
    const auto signIn = [&](const char* button) {
        SignIn(button);
        leaveSomething(Orvane::Account->UserId);
        return Orvane::Account->UserId;
    };
    // Deleting takes two agreements. After the first there is another dialog and the service still
    // knows the user; the second one deletes and leads to the title.
    const auto remove = [] {
        Open(Popup_Account);
        Tap(Popup_Account, "btDelete");
        Agree();
        ASSERT_TRUE(IsOpen(Popup_Common));
        EXPECT_TRUE(Wait(SignIn::GetUserInfo())); // the account is still there
        Agree();
        WaitFor(IsAtTitle);
    };
    // The Google player logs out and is not deleted, so his four traces must outlast the removal
    // of the guest who follows him on the same device.
    const std::string google = signIn("btGoogle");
    Open(Popup_Account);
    Tap(Popup_Account, "oLogout");
    WaitFor(IsAtTitle);
    const std::string guest = signIn("btGuest");
    remove();
    EXPECT_EQ(hasLeft(guest), kNothing);
    EXPECT_EQ(hasLeft(google), kAll);

    // The guest button must now make a new player, as the id of the deleted one may not come back.
    // The roles are then swapped: the Google player is deleted and the guest's traces must stay.
    const std::string next = signIn("btGuest");
    EXPECT_NE(next, guest);
    ASSERT_TRUE(Wait(SignIn::Logout())); // as a guest who finds out that his Google account has a save
    SignIn("btGoogle");
    EXPECT_EQ(Orvane::Account->UserId, google);
    remove();
    EXPECT_EQ(hasLeft(google), kNothing);
    EXPECT_EQ(hasLeft(next), kAll);
    // Neither the logout nor the removal of the Google player may cost the device its guest.
    SignIn();
    EXPECT_EQ(Orvane::Account->UserId, next);
}

TEST_F(AccountPopup, WhoeverBeginsAnewIsTaughtAnew)
{
    SignIn();
    // This key carries no user id, unlike the traces above, so it would pass to the next player if
    // deleting left it alone.
    Preferences::Set("CheckTuto_Lobby_Unit", 1);
    ASSERT_TRUE(Wait(SignIn::DeleteAccount()));
    EXPECT_FALSE(Preferences::Has("CheckTuto_Lobby_Unit"));
}

// The sign-in buttons of the title would lead a player who has an account into a new game.
TEST_F(AccountPopup, WhoIsKnownIsNotAskedAgainWhileTheServiceIsInTrouble)
{
    SignIn("btGoogle");
    const std::string id = Orvane::Account->UserId;
    bool isBroken = true;
    // Only the login fails, and only while isBroken is set; other requests get through, so the
    // trouble is no complete loss of the connection.
    HttpServer gateway([&](HttpRequest request) -> Task<HttpReply> {
        if (isBroken && request.path == "/account/login")
            co_return HttpReply{.status = 404}; // as a gateway that finds no service
        co_return co_await Pass(std::move(request));
    });
    OrvaneConfig::Instance().ServerDomainLocal = gateway.Address();
    SceneManager::ChangeScene_Sync(eSceneType::Title);
    const auto isShown = [](std::string_view name) {
        const Object* object = World::SceneRoot().FindBelow(name);
        return object && object->ActiveInHierarchy();
    };
    // Waits for either outcome, so that a wrongly shown guest button fails the next check at once
    // and not after a long wait.
    WaitFor([&] { return IsOpen(Popup_Common) || isShown("btGuest"); });
    EXPECT_FALSE(isShown("btGuest"));
    isBroken = false;
    for (int i = 0; i < 20; ++i) // until the dialog stands still
        Loop::Step();
    // Agreeing to the dialog makes the title try again, now with a working login, and it must
    // offer the start to the same user.
    Agree();
    WaitFor([&] { return isShown("oStart") || isShown("btGuest"); });
    EXPECT_TRUE(isShown("oStart"));
    EXPECT_EQ(Orvane::UserId(), id);
    // The gateway ends with this test, so the address may not go on naming it.
    OrvaneConfig::Instance().ServerDomainLocal = service->Address();
}

TEST_F(AccountPopup, TheTitleTellsOfAMaintenanceAlsoWhenItWasToldOnTheWayThere)
{
    SignIn();
    std::ofstream(folder / "service.json") << R"({"serverStatus": "2"})";
    SceneManager::ChangeScene_Sync(eSceneType::Title);
    // Raised before the title has had a frame, when it cannot show a popup yet. The dialog has to
    // come all the same.
    Backend::Troubled.Raise(Backend::Trouble::Maintenance);
    for (int i = 0; i < 3; ++i) // until the title is there, which begins without popups
        Loop::Step();
    WaitFor([] { return IsOpen(Popup_Common); });
}

// The answer comes when his save is gone and the next one is on its way.
TEST_F(AccountPopup, WhoHasLeftTheLobbyMayStillGetAnAnswerToIt)
{
    // Holds back the answer about the guild until Complete is called. It is declared before the
    // gateway, whose handler refers to it, and so outlives it.
    const Completion<> released;
    HttpServer gateway([&](HttpRequest request) -> Task<HttpReply> {
        if (request.path == "/account/guild")
            co_await released;
        co_return co_await Pass(std::move(request));
    });
    OrvaneConfig::Instance().ServerDomainLocal = gateway.Address();
    EnterLobby([](ServerData&) {});
    EXPECT_FALSE(GuildCache::IsOutside());
    // The order makes the case: first the lobby goes, then the user's data, and only then is the
    // answer let through. It must still be taken in, which IsOutside shows, without needing either
    // of them.
    Scene::Load("Nowhere");
    Loop::Step();
    Orvane::User.reset();
    released.Complete();
    WaitFor(GuildCache::IsOutside);
    Loop::Step();
    OrvaneConfig::Instance().ServerDomainLocal = service->Address();
}

TEST_F(AccountPopup, KeepsEverythingWhenDeletingFails)
{
    SignIn();
    Preferences::Set("Anything", 1);
    Open(Popup_Account);
    // Killed when the popup is already open, so both agreements can be given and the request
    // itself is what fails.
    service->Kill();
    Tap(Popup_Account, "btDelete");
    Agree();
    Agree();
    WaitForAnswer();
    EXPECT_FALSE(IsAtTitle());
    EXPECT_TRUE(Preferences::Has("Anything"));
}

TEST_F(AccountPopup, RenamesFreeThenForDiamonds)
{
    SignIn();
    Open(Popup_Account);
    EXPECT_FALSE(IsShown(Popup_Account, "oNeedDia"));
    const std::string before = Nickname();
    Rename("");
    EXPECT_EQ(Toast(), Lan::Get("Str_NickWarning3"));
    Rename("theGMhero");
    EXPECT_EQ(Toast(), Lan::Get("Str_NickWarning"));
    EXPECT_FALSE(IsOpen(Popup_Common));

    // With no diamonds at all, the first change can succeed only if it is free.
    Change([](ServerData& save) { save.CostData.SetReward(Reward::GetReward(RewardType::Dia, 0, 0, 0, 0, 0)); });
    Rename("Wanderer");
    EXPECT_EQ(Nickname(), before); // it asks first
    EXPECT_NE(In(Popup_Common, "text").Get<Label>()->text.find("Wanderer"), std::string::npos);
    Agree();
    WaitForAnswer();
    EXPECT_EQ(Nickname(), "Wanderer");
    EXPECT_EQ(Toast(), Lan::Get("Str_NickChanged"));
    EXPECT_TRUE(IsShown(Popup_Account, "oNeedDia"));

    // Sets the balance and, if mayChange, clears the timer that the last change of name started.
    const auto give = [this](int diamonds, bool mayChange) {
        Change([&](ServerData& save) {
            save.CostData.SetReward(Reward::GetReward(RewardType::Dia, diamonds, 0, 0, 0, 0));
            if (mayChange)
                save.CostData.GetTimer(TimerType::NickChange)->l.clear();
        });
    };
    // One diamond short of the price of 100. The waiting time is still running too, but the
    // missing diamonds are what he is told of.
    give(99, false);
    Rename("Hero");
    EXPECT_TRUE(IsMissing({.t = RewardType::Dia}));
    give(100, false);
    Rename("Hero");
    EXPECT_FALSE(IsOpen(Popup_Common)); // too soon after the last change
    // Now both conditions hold, and 100 - 100 leaves the balance of 0 that is checked below.
    give(100, true);
    Rename("Hero");
    Agree();
    WaitForAnswer();
    EXPECT_EQ(Nickname(), "Hero");
    EXPECT_EQ(CostData::info().GetReward(RewardType::Dia), 0);
}

TEST_F(AccountPopup, ChangesTheCountryAndKeepsThePickerWhenThatFails)
{
    SignIn();
    Open(Popup_Account);
    Tap(Popup_Account, "country");
    ASSERT_TRUE(IsOpen(Popup_Country));
    // Fetched once and used through several openings of the picker. A cell's index is the number
    // of its language: 0 is Afrikaans.
    const auto cells = In(Popup_Country, "content").Children();
    EXPECT_EQ(cells.size(), 55u);
    const int chosen = static_cast<int>(SystemLanguage::Bulgarian);
    Tap(*cells[0]); // its number, 0, could be taken for no country
    WaitForAnswer();
    // Loads the user's data anew, so the value compared is the one that the service has stored.
    ASSERT_TRUE(Wait(API::RefreshOrvaneUserData()));
    EXPECT_EQ(ServerData::Current().lan, SystemLanguage::Afrikaans);
    Tap(Popup_Account, "country");
    Tap(*cells[chosen]);
    WaitForAnswer();
    EXPECT_FALSE(IsOpen(Popup_Country));
    EXPECT_EQ(ServerData::Current().lan, SystemLanguage::Bulgarian);

    Tap(Popup_Account, "country");
    service->Kill();
    // Another country than the current one, so that a change kept in spite of the failure would
    // show.
    Tap(*cells[chosen + 1]);
    WaitForAnswer();
    EXPECT_TRUE(IsOpen(Popup_Country));
    EXPECT_EQ(ServerData::Current().lan, SystemLanguage::Bulgarian);
}

} // namespace
