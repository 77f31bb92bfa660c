// What actions bring to the player's guild, and how the guild's numbers are read.
#include "core/account/account.h"
#include "core/local/brand_new.h"
#include "core/local/local_saving.h"
#include "core/local/stored_list.h"
#include "core/platform/server_clock.h"
#include "engine/json/json.h"
#include "rules/charts/chart_manager.h"
#include "rules/main_ui_helper.h"
#include "rules/text/lan.h"
#include "session/guild/guild_cache.h"
#include "session/guild/pending_proofs.h"
#include "session/session_fixture.h"

namespace {

// Sets only what the cache compares when a newer state arrives: which guild it is, its quest
// points and their date. The rest keeps its defaults.
GuildInfo Guild(std::string inDate, int points = 0, std::string date = "")
{
    GuildInfo guild;
    guild.inDate = std::move(inDate);
    guild.guildQuestPoint = points;
    guild.guildQuestDate = std::move(date);
    return guild;
}

constexpr const char* kContribution = "ApplyGuildContribution";

// Proofs are queued on the device and sent to a bridge, which is played here by intercept. A test
// fills answers, queues or drains, and then compares what was sent, what is still pending and what
// reached the cached guild.
class ProofTest : public SessionTest
{
protected:
    // What the bridge answers to each proof; for others it can't be reached.
    std::map<std::string, std::string> answers;
    // Every attempt in order, including those that got no answer.
    std::vector<std::string> sent;

    ProofTest()
    {
        intercept = [this](const HttpRequest& request) -> std::optional<HttpReply> {
            const std::optional<JsonValue> body = Json::Parse<JsonValue>(request.body);
            const std::string proof = (*body)["parameters"]["proof"].ToText();
            // Requests that carry no proof are none of the bridge's business and go through.
            if (proof.empty())
                return std::nullopt;
            // Noted before the answer is looked up, so that attempts without a connection count
            // too.
            sent.push_back(proof);
            const auto answer = answers.find(proof);
            if (answer == answers.end())
                return HttpReply{.status = 502};
            const JsonObject result{{"result", answer->second}};
            // A refusal comes the same way as a success, with status 200 and a result that starts
            // with "ERROR:". Only a missing answer shows as an HTTP error.
            return HttpReply{.body = Json::Write(JsonValue(JsonObject{{"statusCode", 200}, {"json", result}}))};
        };
        // No sign-in is needed: the queue only asks for the user's id, under which it is stored.
        Orvane::Account.emplace().UserId = "player";
        GuildCache::Set(Guild("guild"));
    }
    // The cache is shared by all tests in the program.
    ~ProofTest() override { GuildCache::Clear(); }

    // Empties the list as well, so each check sees only the attempts since the last one.
    std::vector<std::string> TakeSent() { return std::exchange(sent, {}); }
    using Texts = std::vector<std::string>;
};

// A proof leaves the queue when it is accepted or refused for good. It stays when the bridge can't
// be reached or isn't ready.
TEST_F(ProofTest, KeepsProofsUntilTheyAreTaken)
{
    const std::string first = R"({"nonce":"1"})", second = R"({"nonce":"2"})", third = R"({"nonce":"3"})";
    EXPECT_FALSE(Wait(API::QueueBackndProofAndDrain(kContribution, first)));
    EXPECT_FALSE(Wait(API::QueueBackndProofAndDrain(kContribution, second)));
    // Each call starts with the oldest proof and stops at the first that gets no answer. So the
    // first was tried twice and the second not at all.
    EXPECT_EQ(TakeSent(), (Texts{first, first})); // without a connection the others wait
    Preferences::Close();                         // the program ends and starts anew
    ASSERT_EQ(API::LoadPendingBackndProofs().size(), 2u);
    EXPECT_EQ(API::LoadPendingBackndProofs()[0].attempts, 2);

    // One of each kind: not ready, so kept; accepted, with the guild's new total; expired, so
    // dropped.
    answers = {{first, "ERROR:TableNotReady"}, {second, R"({"totalGoods1Amount":700})"}, {third, "ERROR:ProofExpired"}};
    // False, because the proof queued by this very call was refused, although another one got
    // through.
    EXPECT_FALSE(Wait(API::QueueBackndProofAndDrain(kContribution, third)));
    EXPECT_EQ(TakeSent(), (Texts{first, second, third})); // one that is turned down holds up no other
    EXPECT_EQ(GuildCache::Get()->totalContribution, 700);
    ASSERT_EQ(API::LoadPendingBackndProofs().size(), 1u);
    // The reason is kept without the "ERROR:" before it.
    EXPECT_EQ(API::LoadPendingBackndProofs()[0].lastError, "TableNotReady");

    // Another player on this device sends nothing of it.
    Orvane::Account->UserId = "other";
    Wait(API::DrainPendingBackndProofs());
    EXPECT_TRUE(TakeSent().empty());
    Orvane::Account->UserId = "player";
    answers[first] = "ERROR:ProofAlreadyUsed:yesterday";
    // A proof that was already used has done its work, so this counts as success. What follows the
    // second colon doesn't matter.
    EXPECT_TRUE(Wait(API::QueueBackndProofAndDrain(kContribution, first))); // the same proof once more
    EXPECT_TRUE(API::LoadPendingBackndProofs().empty());
}

// Both calls begin before the player changes. The first proof is on its way by then; the second
// must not go out under the other id, but has to wait for its owner.
TEST_F(ProofTest, StopsWhenAnotherPlayerSignsIn)
{
    answers = {{"a", "{}"}, {"b", "{}"}};
    const Task<bool> a = API::QueueBackndProofAndDrain(kContribution, "a");
    const Task<bool> b = API::QueueBackndProofAndDrain(kContribution, "b");
    Orvane::Account->UserId = "other";
    Wait(a);
    EXPECT_FALSE(Wait(b)); // the backend would refuse it for good
    EXPECT_EQ(TakeSent(), Texts{"a"});
    Orvane::Account->UserId = "player";
    Wait(API::DrainPendingBackndProofs());
    // It was still in the first player's queue, and goes out once he is back.
    EXPECT_EQ(TakeSent(), Texts{"b"});
}

// The queue holds 100 proofs. It is filled directly in storage, under the key that ends with the
// player's id, and one more is then queued in the usual way.
TEST_F(ProofTest, LosesTheOldestOfTooMany)
{
    std::vector<API::PendingBackndProof> list;
    for (int i = 0; i < 100; ++i) {
        const std::string proof = std::to_string(i);
        list.push_back({.id = proof, .action = kContribution, .proof = proof, .createdAtUnixMs = i});
    }
    StoredList<API::PendingBackndProof>("PendingBackndProofQueue_player").Save(list);
    // Neither answer removes a proof, so only the limit can shorten the list: 100 and one new make
    // 101, and "0" has to go.
    answers = {{"0", "ERROR:TableNotReady"}}; // and no connection for the next
    EXPECT_FALSE(Wait(API::QueueBackndProofAndDrain(kContribution, "new")));
    list = API::LoadPendingBackndProofs();
    ASSERT_EQ(list.size(), 100u);
    EXPECT_EQ(list.front().proof, "1");
    EXPECT_EQ(list.back().proof, "new");
}

// What a guild owned when the player joined is not new to him, whichever guild it is.
TEST_F(ProofTest, KnowsTheCollectionOfEachGuildThatHeJoins)
{
    // If the marks were set up only once, 1001 would be known, but 1002 would show as new in the
    // second guild.
    for (const int owned : {1001, 1002}) {
        GuildCache::Set(Guild(std::to_string(owned)));
        GuildStatueData collection;
        collection.s = {{.t = owned, .l = 1}};
        BrandNew& marks = LocalSaving::GetBrandNew();
        marks.InitGuildCollectionIfNeeded(collection);
        EXPECT_FALSE(marks.IsGuildCollectionNew(owned));
        EXPECT_TRUE(marks.IsGuildCollectionNew(1003));
        // He leaves this guild before he joins the next.
        GuildCache::Set(std::nullopt);
    }
}

// ---- Rules

class GuildRules : public testing::Test
{
protected:
    GuildRules() { GuildCache::Clear(); }
    ~GuildRules() override { GuildCache::Clear(); }

    // In the week that runs, and in the one before.
    const DateTime now = ServerClock::Now();
    const std::string thisWeek = MainUiHelper::DateTimeToString(now);
    const std::string lastWeek = MainUiHelper::DateTimeToString(now.AddDays(-7));

    // Adds the fields without which there is no guild. What is passed in must start with a comma,
    // or be empty.
    std::optional<GuildInfo> Parse(const std::string& more) const
    {
        const std::string required = R"("memberCount":"3","masterNickname":"Ann","inDate":"1","guildName":"Oaks")";
        return GuildInfo::Parse(*Json::Parse<JsonValue>("{" + required + more + "}"), now);
    }
};

TEST_F(GuildRules, ReadsWhatTheBackendTells)
{
    // The guild's name and its master are missing.
    EXPECT_FALSE(GuildInfo::Parse(*Json::Parse<JsonValue>(R"({"memberCount":"3","inDate":"1"})"), now));
    // The amount inside "goods" wins over the one outside, 700 over 500. Only "True" in exactly
    // this spelling means true, and a level that is no number becomes 1. Some fields hold JSON
    // within a text: the entry for Cy, which is no object, doesn't spoil Bo's, and the broken
    // statue text gives empty data rather than no guild.
    const auto guild = Parse(R"(,"totalGoods1Amount":"500","goods":{"totalGoods1Amount":"700"},
        "_immediateRegistration":"TRUE","level":"x","viceMasterList":["Bo"],"act":"{\"Bo\":{\"lv\":4},\"Cy\":7}",
        "gs":"{broken","gb":"{\"list\":[{\"idx\":2,\"sender\":\"Bo\"}]}")");
    ASSERT_TRUE(guild);
    EXPECT_EQ(guild->totalContribution, 700);
    EXPECT_FALSE(guild->immediateRegistration);
    EXPECT_TRUE(Parse(R"(,"_immediateRegistration":"True")")->immediateRegistration);
    EXPECT_EQ(guild->level, 1);
    EXPECT_EQ(guild->viceMasterList, std::vector<std::string>{"Bo"});
    EXPECT_EQ(guild->memberActivities.at("Bo").lv, 4);
    ASSERT_TRUE(guild->statueData);
    EXPECT_EQ(guild->statueData->es, -1);
    ASSERT_EQ(guild->guildBoxList.size(), 1u);
}

TEST_F(GuildRules, CountsQuestPointsForAWeek)
{
    EXPECT_EQ(Parse(R"(,"gqp":"40","gqd":")" + thisWeek + "\"")->guildQuestPoint, 40);
    const auto old = Parse(R"(,"gqp":"40","gqd":")" + lastWeek + "\"");
    // Points from last week no longer count, but their date is kept as it came.
    EXPECT_EQ(old->guildQuestPoint, 0);
    EXPECT_EQ(old->guildQuestDate, lastWeek);

    // The cached guild has 120 points in each case. Within the same week the higher number stays,
    // since points only grow: 80 leaves 120, while 150 replaces it. A missing or unreadable date
    // is treated the same way if the cached one is of this week. If the weeks differ, the new
    // number is taken, even a lower one.
    struct
    {
        std::string cachedDate;
        int points;
        std::string date;
        int expected;
    } const cases[] = {
        {thisWeek, 80, thisWeek, 120}, // an older state of the same week
        {thisWeek, 80, "", 120},        {thisWeek, 80, "soon", 120},  {thisWeek, 80, lastWeek, 80},
        {thisWeek, 150, thisWeek, 150}, {lastWeek, 80, thisWeek, 80}, {"", 80, thisWeek, 80},
    };
    for (const auto& [cachedDate, points, date, expected] : cases) {
        const GuildInfo cached = Guild("1", 120, cachedDate);
        const std::string text = "cached " + cachedDate + ", then " + std::to_string(points) + " of " + date;
        GuildCache::Set(cached);
        // The week is checked on reading, too: 120 points from last week, or without a date, count
        // as 0.
        EXPECT_EQ(GuildCache::GetQuestPoints(), cachedDate == thisWeek ? 120 : 0) << text; // for gifts
        GuildCache::ApplyQuestPoint(points, date);
        EXPECT_EQ(GuildCache::Get()->guildQuestPoint, expected) << text;

        // The same change arrives in the other way, as a whole guild. Without clearing, the result
        // from above would still take part.
        GuildCache::Clear();
        GuildCache::Set(cached);
        GuildCache::Set(Guild("1", points, date));
        EXPECT_EQ(GuildCache::Get()->guildQuestPoint, expected) << text;
        // The higher number stays only within one guild; for another, 5 replaces even 120.
        GuildCache::Set(Guild("2", 5, date)); // another guild
        EXPECT_EQ(GuildCache::Get()->guildQuestPoint, 5);
        GuildCache::Clear();
    }
}

TEST_F(GuildRules, RisesWithContributions)
{
    // Guild_Exp is what a level needs to reach the next: 100 for level 2, and 200 more, so 300 in
    // all, for level 3. The 0 marks the last level.
    ChartManager::SetServerChart(ChartTable::FromJson(
        "Chart_Lv", Json::Parse<JsonValue>(R"([{"ParserID":1,"Guild_Exp":100},{"ParserID":2,"Guild_Exp":200},
                                               {"ParserID":3,"Guild_Exp":0}])")
                        ->List()));
    struct
    {
        int total, level, exp;
    } const cases[] = {{0, 1, 0}, {99, 1, 99}, {100, 2, 0}, {299, 2, 199}, {300, 3, 0}, {10000, 3, 9700}};
    // What counts towards the next level is the total less what the levels before have used: 299 -
    // 100 = 199. At the last level it goes on growing: 10000 - 300 = 9700.
    for (const auto& [total, level, exp] : cases) {
        EXPECT_EQ(GuildInfo::GetLevelFromContribution(total), level) << total;
        GuildInfo guild;
        guild.totalContribution = total;
        EXPECT_EQ(guild.GetCurrentExp(), exp) << total;
    }
    // The chart is shared, and other tests must not find this one.
    ChartManager::Reset();
}

TEST_F(GuildRules, TellsWhenAMemberWasThere)
{
    struct
    {
        int minutes;
        std::string text;
    } const cases[] = {{29, "Str_GuildOnlineNow"},
                       {59, "Str_GuildLoginMinutesAgo"},
                       {60, "Str_GuildLoginHoursAgo"},
                       {25 * 60, "Str_GuildLoginDaysAgo"}};
    for (const auto& [minutes, text] : cases) {
        // Whole units, cut off and not rounded: 25 hours are 1500 minutes, and 1500 / 60 / 24
        // gives 1 day.
        const int count = minutes < 60 ? minutes : minutes < 24 * 60 ? minutes / 60 : minutes / 60 / 24;
        GuildMemberInfo member;
        // The extra second puts the login just past the full minute, so the count stays right even
        // if a little time goes by before the text is asked for.
        member.lastLogin = ServerZone::ToUtc(now).AddSeconds(-60.0 * minutes - 1).ToText("yyyy-MM-ddTHH:mm:ss.fffZ");
        EXPECT_EQ(member.GetLastLoginText(), Format(Lan::Get(text), count)) << minutes;
    }
    GuildMemberInfo member;
    // A date that can't be read gives no text at all, rather than a wrong time.
    member.lastLogin = "never";
    EXPECT_EQ(member.GetLastLoginText(), "");
}

} // namespace
