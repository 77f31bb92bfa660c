// Mail of the makers, which whoever runs the service writes into its settings.
#include "service_fixture.h"

#include <fstream>

namespace {

// The mails go into service.json while the service runs, so the tests also rest on its reading
// that file again without a restart.
class MailTest : public ServiceTest
{
protected:
    // The text is pasted in as it is, so it has to be JSON objects with commas between them. The
    // whole file is replaced, and with it the mails of an earlier call.
    void WriteMails(const std::string& mails)
    {
        std::ofstream(folder / "service.json") << R"({"mails":[)" << mails << "]}";
    }
    // A reply without a result makes value() throw, so a refusal is never counted as no mail.
    size_t Listed(const Player& player)
    {
        Shared::RemoteResponse<std::vector<Shared::Mail>> reply;
        Json::Read(PostAs(player, "/user/getmails", "{}").body, reply);
        return reply.Result.value().size();
    }
};

TEST_F(MailTest, EachPlayerGetsItOnce)
{
    Player player = NewPlayer(), other = NewPlayer();
    const int64_t before = player.save.CostData.GetReward(RewardType::Dia);
    // One of the three is in force, as the second has run out and the third isn't sent yet. It
    // holds 2/100 twice, which makes the 200 diamonds expected below.
    WriteMails(R"({"Id":"a","Title":"Hello","Items":[{"Id":"2/100","Count":2},{"Id":"Reward:1","Count":50}]},
                  {"Id":"old","Title":"Over","ExpireTime":"2020-01-01T00:00:00","Items":[{"Id":"2/1","Count":1}]},
                  {"Id":"soon","Title":"Not yet","SendTime":"2999-01-01T00:00:00","Items":[{"Id":"2/1","Count":1}]})");
    EXPECT_EQ(Listed(player), 1u);
    // The request names a million as its reward, and the gain of 200 shows that this isn't
    // believed.
    Act(player, "claimorvanegamemail", R"({"mailId":"a","rewards":[{"t":2,"c":1000000}]})");
    EXPECT_EQ(player.save.CostData.GetReward(RewardType::Dia), before + 200);
    EXPECT_EQ(Listed(player), 0u);
    EXPECT_EQ(Listed(other), 1u);
    EXPECT_EQ(Send(player, "claimorvanegamemail", R"({"mailId":"a"})").error, "MailAlreadyRead");
    EXPECT_EQ(Send(player, "claimorvanegamemail", R"({"mailId":"old"})").error, "MailExpired");
    EXPECT_EQ(Send(player, "claimorvanegamemail", R"({"mailId":"none"})").error, "MailNotFound");
    EXPECT_EQ(Send(player, "claimorvanegamemail", R"({"mailId":"soon"})").error, "MailNotFound");
}

// What doesn't fit any more comes by a mail, which takes the place of such an earlier one.
TEST_F(MailTest, AllAreReadAlthoughTheyBringMoreThanHeCanHold)
{
    Player player = NewPlayer();
    Change(player, [](ServerData& save) { save.CostData.SetReward({.t = RewardType::Dia, .c = 9'999'999}); });
    // The balance is full, so the 100 diamonds of the first mail are left over. Those of the
    // second join them, and the mail then tells of 200. The slash after the number tells it from
    // the mail written here.
    for (const auto& [id, rest] : {std::pair("a", "\"2/100/"), {"b", "\"2/200/"}}) {
        WriteMails(std::string(R"({"Id":")") + id + R"(","Items":[{"Id":"2/100","Count":1}]})");
        PostAs(player, "/user/readallmails", "{}");
        const std::string left = PostAs(player, "/user/getmails", "{}").body;
        EXPECT_NE(left.find(rest), left.npos) << left;
    }
}

TEST_F(MailTest, OfWhatNobodyCanBeGivenReachesNobody)
{
    const Player player = NewPlayer();
    const std::pair<const char*, bool> kItems[] = {
        {"12/1", false},                        // a hero without a grade
        {"12/1/2", true},                       //
        {"20/1/111", false},                    // an axe without a grade
        {"20/1/111/8", true}, {"110/1", false}, // a product of the shop
        {"24/1/99", false},   {"50/1/101/9", false}, {"15/5/7", false}, {"2/0", false},
        {"16/1", true},       {"401/1", true},       {"95/10", true},   {"45/1/1011", true},
    };
    // The item stands beside one that can be given, so a count of zero means that the whole mail
    // is held back.
    for (const auto& [item, isGiven] : kItems) {
        const std::string other = R"({"Id":"2/100","Count":1},)";
        WriteMails(R"({"Id":"a","Title":"Hello","Items":[)" + other + R"({"Id":")" + item + R"(","Count":1}]})");
        EXPECT_EQ(Listed(player), isGiven) << item;
    }

    service.reset();
    WriteMails(R"({"Id":"a","Items":[{"Id":"2/1","Count":1}]},
                  {"Id":"b","Items":[{"Id":"2/0","Count":1}]})");
    testing::internal::CaptureStderr();
    service = std::make_unique<LocalService>(folder);
    const std::string told = testing::internal::GetCapturedStderr();
    EXPECT_NE(told.find("service.json, line 2: the mail \"b\""), told.npos) << told;
}

} // namespace
