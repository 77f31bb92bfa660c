// OV's calls over HTTP, with the real service.
#include "core/sdk/identity_sdk.h"
#include "core/sdk/push_sdk.h"
#include "engine/device/application.h"
#include "engine/storage/database.h"
#include "rules/save/server_data.h"
#include "rules/shared/data_tables.h"
#include "session/guild/guild_info.h"
#include "session/ov/ov.h"
#include "session/session_fixture.h"

using Shared::OVError;
namespace OVErrors = Shared::OVErrors;

namespace {

using Texts = std::vector<std::string>;

// Drives the static interface of `OV` against the local service and compares three things: the
// error a call returns, what the error handler is told, and the state kept afterwards, such as
// user, guild and nickname. The constructor subscribes to the error and busy events and writes
// them down in `errors` and `busy`; the destructor takes back what would outlast a test. `Forge`
// replaces every answer, `change` alters a real one, and some tests write rows straight into the
// service's database to bring in other players.
class OVTest : public SessionTest
{
protected:
    OVTest()
    {
        // Calls that choose the live domain should end at the test's own service, too.
        OrvaneConfig::Instance().ServerDomainLive = OrvaneConfig::Instance().ServerDomainLocal;
        onError = OV::OnError.Add([this](const OVError& error, const JsonValue& detail) {
            // Name and detail are joined by a space, so an error without detail ends in one:
            // "DuplicatedLogin ".
            errors.push_back(error.ToString() + " " + detail.ToText());
        });
        onBusy = OV::OnBusy.Add([this](bool isBusy) { busy += isBusy ? '+' : '-'; });
    }
    // The handlers refer to this object, and the retry prompt of a test refers to its locals,
    // while `OV` lives on. The table version and the push service are global as well, and the next
    // test expects them fresh.
    ~OVTest() override
    {
        onError.Stop();
        onBusy.Stop();
        OV::OnRetryPrompt = {};
        DataTable::Tables::DefaultVersion.clear();
        Sdk::push = std::make_unique<LocalPush>();
    }
    void Forge(HttpReply reply)
    {
        // The reply is copied into the hook and given to every request, whatever its path, until
        // `intercept` is set again.
        intercept = [reply](const HttpRequest&) { return reply; };
    }

    Subscription onError, onBusy;
    Texts errors;
    // A plus when `OV` becomes busy and a minus when it is free again, so the order of calls can
    // be read from it: "+-+-" is one after the other, "++--" would be two at once.
    std::string busy;
};

TEST_F(OVTest, TellsHowACallWent)
{
    // `error` is what the caller gets and `told` what the handler hears. They differ on purpose:
    // 409 returns Unknown but is told as DuplicatedLogin, and 426 is returned without a word to
    // the handler.
    struct Case
    {
        HttpReply reply;
        std::string error;
        Texts told;
    };
    const Case cases[] = {
        {{.body = "{}"}, "None", {}},
        {{.body = R"({"code":{"name":"Banned"},"message":"cheats"})"}, "Banned", {"Banned cheats"}},
        {{.status = 426, .body = "{}"}, "VersionMismatch", {}},
        {{.status = 409}, "Unknown", {"DuplicatedLogin "}},
        {{.status = 401, .body = R"({"Code":{"Name":"SignInFail"}})"}, "SignInFail", {"SignInFail ", "SignInFail "}},
        {{.status = 500, .body = "{}"}, "Unknown", {"Unknown InternalServerError"}},
    };
    for (const Case& test : cases) {
        errors.clear();
        Forge(test.reply);
        EXPECT_EQ(Wait(OV::RemoteUser("Anything")).ToString(), test.error);
        EXPECT_EQ(errors, test.told) << test.error;
    }
    errors.clear();
    // A success by its status, but not JSON: the caller gets Unknown, and the handler hears of it
    // once.
    Forge({.body = "<html>"});
    EXPECT_EQ(Wait(OV::RemoteUser("Anything")), OVErrors::Unknown);
    EXPECT_EQ(errors.size(), 1u);

    // One at a time, and what the service tells of the player is kept.
    busy.clear();
    Forge({.body = R"({"User":{"Gold":70},"Guild":{"Point":3}})"});
    // Both calls are started before either is waited for, so only `OV` itself can keep them apart.
    // The same forged answer serves both and carries a user and a guild.
    const Task<OVError> first = OV::RemoteUser("One"), second = OV::RemoteGuild("Two");
    Wait(first);
    Wait(second);
    EXPECT_EQ(busy, "+-+-");
    EXPECT_EQ(OV::User()->Gold, 70);
    EXPECT_EQ(OV::Guild()->Point, 3);
    // The name of the call is put into the path in lower case: "Two" becomes "two".
    EXPECT_EQ(passed.back(), "/guild/two");

    // Without an answer the player decides.
    std::string& domain = OrvaneConfig::Instance().ServerDomainLocal;
    // Nothing listens at that port, so the connection itself fails. The old address is kept, to be
    // put back at the end.
    const std::string address = std::exchange(domain, "http://127.0.0.1:1");
    OrvaneConfig::Instance().ServerDomainLive = domain;
    errors.clear();
    int asked = 0;
    // Says yes at the first and second question and no at the third, hence `asked` is 3. The
    // counter is passed as a parameter because a coroutine keeps its parameters in its own frame,
    // while captures would live in the lambda.
    const auto ask = [](int* count) -> Task<bool> { co_return ++*count < 3; };
    OV::OnRetryPrompt = [&](OVError, std::string) { return ask(&asked); };
    EXPECT_EQ(Wait(OV::RemoteUser("Anything")), OVErrors::NetworkError);
    EXPECT_EQ(asked, 3);
    // A player who was asked about the failure isn't told of it a second time by the error
    // handler.
    EXPECT_TRUE(errors.empty());
    // `domain` refers to the shared configuration, from which the next constructor copies the live
    // domain, too.
    domain = address;
}

TEST_F(OVTest, Starts)
{
    const std::string own = Application::kVersion;
    Set(R"({"minVersion":"9.0.0"})");
    EXPECT_EQ(Wait(OV::Init()), OVErrors::VersionMismatch);
    EXPECT_EQ(errors, Texts{"VersionMismatch min=9.0.0, app=" + own});
    Set(R"({"version":"1.0"})"); // this one is ahead: to the makers' server, which isn't set here
    EXPECT_EQ(Wait(OV::Init()), OVErrors::None);
    EXPECT_EQ(Wait(OV::Connect()), OVErrors::Unknown);
    Set("{}");
    EXPECT_EQ(Wait(OV::Init()), OVErrors::None);

    EXPECT_NE(Wait(OV::Start()), OVErrors::None); // nobody has signed in
    EXPECT_EQ(DataTable::Tables::DefaultVersion, "");
    // Ends whatever identity the device still holds, so that the guest below signs in from
    // nothing.
    Sdk::identity->SignOut();
    ASSERT_EQ(Wait(OV::SignIn(SignInType::Guest)), OVErrors::None);
    // The service does its work as usual and only this answer is exchanged, so the start gets as
    // far as the tables and fails there.
    change = [](HttpReply& reply, const std::string& path) {
        if (path == "/user/gettables")
            reply.body = R"({"Code":{"Name":"TableNotReady"}})";
    };
    EXPECT_EQ(Wait(OV::Start()), OVErrors::TableNotReady);
    EXPECT_TRUE(DataTable::Tables::VersionExist("Server")); // as the program brings them
    change = {};
    EXPECT_EQ(Wait(OV::Start()), OVErrors::None);
    EXPECT_FALSE(Wait(OV::GetTables()).first->at("AccountExpTable").empty());
    const auto [time, error] = Wait(OV::GetServerTime());
    EXPECT_LT(std::abs((*time - ServerClock::Now()).TotalSeconds()), 60);

    // Even an unreachable bootstrap is told as a network error, with a detail that says which step
    // came back empty.
    Forge({.status = 404});
    errors.clear();
    EXPECT_EQ(Wait(OV::Init()), OVErrors::NetworkError);
    EXPECT_EQ(errors, Texts{"NetworkError Bootstrap empty"});
}

TEST_F(OVTest, SignsInAndLinks)
{
    Sdk::identity->SignOut();
    EXPECT_EQ(Wait(OV::QuickSignIn()), OVErrors::SignInFail);
    EXPECT_EQ(Wait(OV::SignIn(SignInType::None)), OVErrors::SignInFail);
    // Having no one to sign in quietly is an ordinary result, so the handler hears nothing.
    EXPECT_TRUE(errors.empty());
    EXPECT_EQ(Wait(OV::LinkAccount(SignInType::Google)), OVErrors::LinkAlreadyLinked);

    ASSERT_EQ(Wait(OV::SignIn(SignInType::Guest)), OVErrors::None);
    EXPECT_TRUE(OV::IsGuest());
    EXPECT_EQ(Wait(OV::Connect()), OVErrors::None);
    EXPECT_EQ(Wait(OV::ChangeNickname("<b>")), OVErrors::InvalidRequest);
    EXPECT_EQ(OV::Nickname(), "");
    // The invisible U+200B between the letters is dropped, and the name is kept without it on both
    // sides.
    EXPECT_EQ(Wait(OV::ChangeNickname("오크\u200B나무")), OVErrors::None); // as it is seen, here and there
    EXPECT_EQ(Wait(OV::ChangeNickname("Elm")), OVErrors::InvalidRequest);  // not before a week
    EXPECT_EQ(OV::Nickname(), "오크나무");

    const std::string guest = OV::UserId();
    EXPECT_EQ(Wait(OV::LinkAccount(SignInType::Google)), OVErrors::None);
    EXPECT_FALSE(OV::IsGuest());
    // Linking adds a way to sign in to the same account; the id must stay, or the guest's progress
    // would be left behind.
    EXPECT_EQ(OV::UserId(), guest);
    Sdk::identity->SignOut();
    ASSERT_EQ(Wait(OV::SignIn(SignInType::Guest)), OVErrors::None);
    // The first guest now belongs to Google, so a new guest account is made. Google can't be
    // linked to it, being taken already.
    EXPECT_NE(OV::UserId(), guest);
    errors.clear();
    EXPECT_EQ(Wait(OV::LinkAccount(SignInType::Google)), OVErrors::LinkFail);
    EXPECT_EQ(errors, Texts{"LinkCredentialAlreadyInUse "});
    Sdk::identity->SignOut();
    ASSERT_EQ(Wait(OV::SignIn(SignInType::Google)), OVErrors::None);
    // Signing in with Google leads back to the first account, as its nickname shows.
    EXPECT_EQ(OV::Nickname(), "오크나무");

    EXPECT_EQ(Wait(OV::DeleteUser()), OVErrors::None);
    EXPECT_NE(Wait(OV::Connect()), OVErrors::None);
    Sdk::identity->SignOut();
    // The token names a real id but has a wrong ending, so the service must not accept it on the
    // strength of the id.
    Wait(Sdk::identity->SignInWithCustomToken(guest + ".forged"));
    EXPECT_EQ(Wait(OV::QuickSignIn()), OVErrors::SignInFail);
}

TEST_F(OVTest, RemembersWhoWantsMessages)
{
    auto local = std::make_unique<LocalPush>();
    // Moving the pointer leaves the object where it is, so this reference stays good until the
    // destructor replaces `Sdk::push`.
    LocalPush& push = *local;
    Sdk::push = std::move(local);
    push.isAllowed = false;
    Wait(OV::InitPush());
    // The player's wish and the permission of the system are kept apart: he counts as subscribed
    // although the system allows no messages.
    EXPECT_TRUE(OV::IsPushSubscribed() && !OV::IsOsPushAuthorized() && push.topics.contains("all"));
    push.fails = true;
    // The result tells whether the change succeeded, not the new state. When it fails the
    // subscription stays; the successful call below returns true and ends it.
    EXPECT_FALSE(Wait(OV::TogglePushSubscribed()));
    EXPECT_TRUE(OV::IsPushSubscribed());
    push.fails = false;
    EXPECT_TRUE(Wait(OV::TogglePushSubscribed()));
    EXPECT_FALSE(OV::IsPushSubscribed() || push.topics.contains("all"));
}

TEST_F(OVTest, LeadsAGuildAndReadsMail)
{
    ASSERT_TRUE(Wait(SignIn::Login(Account::AccountType::Google)));
    ASSERT_TRUE(Wait(SignIn::GetUserInfo()) && Wait(SignIn::SetNickname()) && LoadSave());
    ServerData save = ServerData::Current();
    save.CostData.SetReward({.t = RewardType::Dia, .c = 30'000});
    Database database(folder / "service.db");
    // Written straight into the service's database, so the service itself knows of the 30,000 Dia
    // before the guild is founded.
    database.Do("UPDATE save SET data = ?", Json::Write(save));
    Set(R"({"days":1, "mails":[{"Id":"summer","Title":"Sun","Items":[{"Id":"1/100","Count":2}]}],
            "notices":[{"Id":"n","Contents":[{"Language":"English","Content":"Hello"}]}]})");
    // Gives the device the identity of the player who is signed in to the session, so
    // `QuickSignIn` finds the same account and not a new one.
    ASSERT_TRUE(Wait(CloudManager::EnsureChatIdentity_Game()));
    ASSERT_EQ(Wait(OV::QuickSignIn()), OVErrors::None);
    EXPECT_EQ(OV::UserId(), Orvane::Account->UserId);

    EXPECT_EQ(Wait(OV::GetGuildInfo()).second, OVErrors::NotGuildMember);
    const auto [guild, error] = Wait(OV::CreateGuild("Oaks"));
    ASSERT_EQ(error, OVErrors::None);
    EXPECT_EQ(OV::GuildId(), *guild);
    EXPECT_EQ(Wait(OV::CreateGuild("Elms")).second, OVErrors::GuildAlreadyJoined);
    EXPECT_EQ(Wait(OV::GetGuildInfo()).first->guildName, "Oaks");
    EXPECT_EQ(Wait(OV::GetGuildList("", "")).first->size(), 1u);
    EXPECT_TRUE(Wait(OV::GetGuildList(*guild, "")).first->empty());
    // The search doesn't mind the case of letters: "oaks" finds "Oaks".
    EXPECT_EQ(Wait(OV::SearchGuild("", "oaks")).first->at(0).inDate, *guild);
    EXPECT_EQ(Wait(OV::SearchGuild("", "Elms")).second, OVErrors::GuildNotFound);
    EXPECT_EQ(Wait(OV::RequestJoinGuild(*guild)), OVErrors::GuildAlreadyJoined);

    for (const char* name : {"Ann", "Bob"}) {
        // The name also serves as id, identity and time. Times are compared as text here, so "Bob"
        // is later than "Ann" and comes first among the applicants.
        database.Do("INSERT INTO account (id, kind, identity, nickname, created) VALUES (?, 2, ?, ?, ?)", name, name,
                    name, name);
        database.Do("INSERT INTO guild_application (user, guild, time) VALUES (?, ?, ?)", name, *guild, name);
    }
    const auto applicants = Wait(OV::GetGuildRequests()).first.value();
    ASSERT_EQ(applicants.size(), 2u);
    EXPECT_EQ(applicants[0].UserId, "Bob"); // the newest
    EXPECT_EQ(Wait(OV::HandleGuildRequest("Ann", true)), OVErrors::None);
    EXPECT_EQ(Wait(OV::HandleGuildRequest("Bob", false)), OVErrors::None);
    // An answered request is gone, even if the answer was no, and can't be granted afterwards.
    EXPECT_EQ(Wait(OV::HandleGuildRequest("Bob", true)), OVErrors::GuildRequestNotFound);
    EXPECT_EQ(Wait(OV::LeaveGuild()), OVErrors::GuildMasterCannotLeave);
    // The refused attempt must not clear the guild on this side. Only when Ann is out can the
    // master leave, and then id and guild are both empty.
    EXPECT_EQ(OV::GuildId(), *guild);
    EXPECT_EQ(Wait(OV::KickGuildMember("Ann")), OVErrors::None);
    EXPECT_EQ(Wait(OV::KickGuildMember("Ann")), OVErrors::NotGuildMember);
    EXPECT_EQ(Wait(OV::LeaveGuild()), OVErrors::None);
    EXPECT_TRUE(OV::GuildId().empty() && !OV::Guild());

    const int gold = OV::User()->Gold;
    EXPECT_EQ(Wait(OV::GetMails()).first->size(), 1u);
    EXPECT_EQ(Wait(OV::ReadMail("summer")).first->Title, "Sun");
    // The mail holds the item "1/100" twice, so 2 times 100 is added.
    EXPECT_EQ(OV::User()->Gold, gold + 200);
    EXPECT_EQ(Wait(OV::ReadMail("summer")).second, OVErrors::MailAlreadyRead);
    // The only mail has been read, so there is nothing left to collect, which is an empty list and
    // not an error.
    EXPECT_TRUE(Wait(OV::ReadAllMails()).first->empty());
    EXPECT_EQ(Wait(OV::GetNotices()).first->at(0).Contents[0].Content, "Hello");
    EXPECT_EQ(Wait(OV::GetRanks("nothing")).second, OVErrors::LeaderboardNotFound);
}

} // namespace
