// What a player can do to the others with a program of his own and any number of new accounts.
#include "rules/shop/shop_id.h"
#include "service_fixture.h"

#include <fstream>

namespace {

// Plays a player with his own program: requests go to the service as raw JSON, and the HTTP status
// or error of the reply is what counts. LogIn asks for a guest account, where an empty secret
// makes a new one and a known secret returns to an old one; StatusOf shows whether a player's
// sign-in still holds. Where a state would take too long to reach by playing, the tests write it
// into service.db or into the player's save.
class StrangersTest : public ServiceTest
{
protected:
    JsonValue LogIn(const std::string& secret) { return Account({}, "guest", R"({"guest":")" + secret + "\"}"); }
    int StatusOf(const Player& player) { return Account(player, "user")["statusCode"].ToInt(); }
};

TEST_F(StrangersTest, NewAccountsHaveALimitThatOldOnesDontFeel)
{
    std::ofstream(folder / "service.json") << R"({"newAccounts": 3})";
    const std::string secret = LogIn("")["json"]["guest"].ToText();
    int refused = 0;
    for (int i = 0; i < 10; ++i)
        refused += LogIn("")["statusCode"].ToInt() == 429;
    // With the first login that is eleven new accounts. Within one minute 3 pass, so 8 of the ten
    // here are refused; if a second minute begins, 3 more pass and 5 are left.
    EXPECT_GE(refused, 5) << "even if another minute begins meanwhile";
    EXPECT_EQ(LogIn(secret)["statusCode"].ToInt(), 200);
}

TEST_F(StrangersTest, WhoNeverFoughtIsForgottenWhenHeStaysAwayAndAThousandCameLater)
{
    Player idle = NewPlayer(), fighter = NewPlayer(), recent = NewPlayer(), last = NewPlayer();
    Begin(fighter, 11);
    Act(fighter, "playmap", Won(11));
    {
        Database database(folder / "service.db");
        Database::Transaction transaction(database);
        // Counts from 2 to 1000, so 999 accounts are added, all seen at 2 and thus later than the
        // 0 and 1 set below. The empty creation date is what the second insert finds them by.
        database.Execute("WITH RECURSIVE number (n) AS (SELECT 2 UNION ALL SELECT n + 1 FROM number WHERE n < 1000) "
                         "INSERT INTO account (id, kind, identity, created) SELECT n, 1, n, '' FROM number;"
                         "INSERT INTO newcomer SELECT id, 2 FROM account WHERE created = ''");
        database.Do("UPDATE newcomer SET seen = 0 WHERE user IN (?, ?)", idle.id, fighter.id);
        database.Do("UPDATE newcomer SET seen = 1 WHERE user = ?", last.id);
        transaction.Commit();
    }
    const auto start = std::chrono::steady_clock::now();
    // Forgetting takes its time, so idle is asked until he gets a 401, for 20 seconds at most. The
    // others are asked only afterwards, when the same cleaning could have taken them too.
    while (StatusOf(idle) != 401 && std::chrono::steady_clock::now() - start < std::chrono::seconds(20))
        Loop::Step();
    EXPECT_EQ(StatusOf(idle), 401);
    EXPECT_EQ(StatusOf(fighter), 200);
    EXPECT_EQ(StatusOf(recent), 200);
    EXPECT_EQ(StatusOf(last), 200);
}

TEST_F(StrangersTest, NobodyIsCalledByThousandsOfAccents)
{
    Player player = NewPlayer();
    std::string name;
    // Each round adds two marks of two bytes, about 500,000 marks in all. Their canonical order is
    // the reverse of this one, so normalizing has to sort the whole run, and quadratic work would
    // show in the time.
    while (name.size() < 1'000'000)
        name += "\u0301\u0327";
    const auto start = std::chrono::steady_clock::now();
    EXPECT_EQ(PostAs(player, "/user/searchfriend", R"({"nickname":")" + name + "\"}").status, 200);
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(3));
}

TEST_F(StrangersTest, OnlyItsOwnerReadsTheStore)
{
    NewPlayer();
    // SQLite keeps recent data in the two companion files, so they need the same protection. A
    // file that doesn't exist has unknown permissions, with all these bits set, and fails as well.
    for (const char* file : {"service.db", "service.db-wal", "service.db-shm"})
        EXPECT_EQ(std::filesystem::status(folder / file).permissions() & std::filesystem::perms(077),
                  std::filesystem::perms::none)
            << file;
}

TEST_F(StrangersTest, ListsAreAsLongAsTheRulesKnowThem)
{
    Player player = NewPlayer();
    std::string presets = "{}";
    // Makes 21 presets with the one from above, refused by their number; further down the same
    // list is refused by its size in bytes.
    for (int i = 0; i < 20; ++i)
        presets += ",{}";
    EXPECT_EQ(Send(player, "sellitem", R"({"ids":[0],"userEquipped":{"presets":[)" + presets + "]}}").error,
              "InvalidRequest");
    while (presets.size() < 200'000)
        presets += ",{}";
    EXPECT_EQ(Send(player, "sellitem", R"({"ids":[0],"userEquipped":{"presets":[)" + presets + "]}}").status, 413);
    // With the private posts full, the purchase is put off.
    Change(player, [](ServerData& save) {
        save.PostData.privatePosts.assign(PostData::MaxPrivatePosts, {.inDate = "InApp_"});
    });
    const std::string pack = std::to_string(static_cast<int>(ShopID::MapPack_Normal_1));
    EXPECT_EQ(Send(player, "buyproduct", R"({"purchaseId":"another","shopId":)" + pack + "}").detail,
              "BuyProduct.Later");
}

} // namespace
