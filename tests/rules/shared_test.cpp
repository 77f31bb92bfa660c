/*
 * Checks the rules that lie in the Shared namespace: reply envelopes, friends' gifts, names of
 * languages, weapon awakening and the tables read from CSV. Most tests feed fixed times and
 * numbers to functions and compare the results. The one for DataTables works on state of the whole
 * process, namely the loaded sets, the default version and the logger, so its steps depend on
 * their order.
 */
#include "engine/json/json.h"
#include "engine/time/loop.h"
#include "rules/shared/api_user.h"
#include "rules/shared/data_tables.h"
#include "rules/shared/extensions.h"
#include "rules/shared/friends.h"
#include "rules/shared/game_language.h"
#include "rules/shared/weapon_awakening.h"

#include <gtest/gtest.h>

#include <cmath>

using namespace Shared;

TEST(SharedReplies, ErrorsCompareByName)
{
    EXPECT_EQ(OVError(), OVErrors::None);
    // Equal errors must have equal hashes, or a hashed container would not find them.
    EXPECT_EQ(std::hash<OVError>()(OVError()), std::hash<OVError>()(OVErrors::None));
    // Names are compared with their case, unlike the keys of a reply.
    EXPECT_NE(OVError("none"), OVErrors::None);
    EXPECT_EQ(Json::Write(OVErrors::FriendSelf), R"({"Name":"FriendSelf"})");
}

TEST(SharedReplies, EnvelopeReadsInAnyCase)
{
    // There is no code in this reply, which counts as None, and no user, which leaves User empty.
    const auto reply = Json::Parse<RemoteResponse<GameActionResult>>(
        R"({"result":{"updateCount":5,"data":"{}"},"guild":{"POINT":3},"message":{"a":[1]}})");
    ASSERT_TRUE(reply);
    EXPECT_EQ(reply->Code, OVErrors::None);
    EXPECT_EQ(reply->Result->UpdateCount, 5);
    EXPECT_EQ(reply->Guild->Point, 3);
    EXPECT_FALSE(reply->User);
    EXPECT_EQ(reply->Message["a"][size_t(0)].ToInt(), 1);

    RemoteResponse<std::string> sent;
    sent.Code = OVErrors::Banned;
    EXPECT_EQ(Json::Write(sent), R"({"Code":{"Name":"Banned"},"User":null,"Guild":null,"Message":null,"Result":null})");
    // 03:04:05 at nine hours ahead of UTC is 18:04:05 on the day before, so the offset is applied
    // and not dropped.
    const auto time = Json::Parse<RemoteResponse<DateTime>>(R"({"Result":"2036-01-02T03:04:05+09:00"})");
    EXPECT_EQ(time->Result, DateTime(2036, 1, 1, 18, 4, 5));
}

TEST(SharedReplies, UserDataKeepsWhatItDoesNotKnow)
{
    auto user = Json::Parse<UserData>(R"({"Gold":7,"costData":{"rewards":[{"t":0,"c":90},{"t":3,"c":5},)"
                                      R"({"t":3,"c":50}],"x":1},"Pets":[{"id":1}]})");
    ASSERT_TRUE(user);
    // Only the first entry of type 3 counts, and it holds 5. So 6 is too many although the next
    // entry has 50, and zero or less is refused, since a negative amount would add tickets.
    for (const int refused : {6, 0, -1})
        EXPECT_FALSE(user->TryUseTicket(refused));
    EXPECT_TRUE(user->TryUseTicket(4));
    // Keys that the type doesn't know, such as x and Pets, survive the round trip. Known ones take
    // their proper case, and missing ones are written with their defaults.
    EXPECT_EQ(Json::Write(*user), R"({"Gold":7,"ArenaScore":0,"CostData":{"rewards":[{"t":0,"c":90},{"t":3,"c":1},)"
                                  R"({"t":3,"c":50}],"x":1},"RefreshTime":"0001-01-01T00:00:00.0000000",)"
                                  R"("Pets":[{"id":1}]})");
    // An object where a list belongs must count as no tickets and not break the call.
    user->CostDataJson.Set("rewards", JsonObject{{"t", 3}, {"c", 9}});
    EXPECT_FALSE(user->TryUseTicket(1));
}

TEST(Friends, GiftsRunByKoreanDays)
{
    // One second apart, yet on different days: a limit of 24 hours would fail the checks with
    // midnight.
    const DateTime late(2030, 5, 1, 23, 59, 59), midnight(2030, 5, 2);
    FriendInfo info;
    EXPECT_TRUE(info.CanSendGift(late));
    info.LastGiftSentTicks = info.LastGiftReceivedTicks = late.Ticks();
    info.PendingDia = 5;
    EXPECT_FALSE(info.CanSendGift(late));
    EXPECT_TRUE(info.CanSendGift(midnight));
    EXPECT_EQ(info.GetClaimableDia(late), 5);
    // A gift that isn't claimed on the day it came is lost.
    EXPECT_EQ(info.GetClaimableDia(midnight), 0);
    // These ticks lie beyond what a DateTime can hold, so they must be compared without building a
    // date from them.
    EXPECT_FALSE(FriendRule::IsSameDay(INT64_MAX, DateTime::MaxValue()));
    EXPECT_EQ(FriendRule::TimeUntilDayReset(late), TimeSpan::FromSeconds(1));
    // Midnight already belongs to the new day, so a whole day is left and not zero.
    EXPECT_EQ(FriendRule::TimeUntilDayReset(midnight), TimeSpan::FromDays(1));
}

TEST(Friends, HistoryAndRecommendationsAreLimited)
{
    std::vector<FriendGiftRecord> history(25);
    for (int i = 0; i < 25; ++i)
        history[i].Dia = i;
    // Twenty records are kept. Of 0 to 24 the last one left is 19, or 18 when a new record takes
    // the front.
    EXPECT_EQ(FriendRule::PushHistory(history, std::nullopt).back().Dia, 19);
    EXPECT_EQ(FriendRule::PushHistory(history, FriendGiftRecord{}).back().Dia, 18);

    const auto candidate = [](const char* name) {
        FriendCandidate user;
        user.UserId = user.Nickname = name;
        return user;
    };
    std::vector<FriendCandidate> pool;
    for (const char* name : {"UNKNOWN", " UNKNOWN ", "  ", "unknown", "Ann", "Me", "Bob"})
        pool.push_back(candidate(name));
    SeededRandom rng(1);
    const auto picked = FriendRule::PickRecommendations(pool, "Me", std::vector<std::string>{"Bob"}, &rng);
    // The placeholder name, also with spaces around it, the blank name, the player himself and the
    // excluded Bob drop out. \"unknown\" in small letters is an ordinary name, so it stays beside
    // Ann.
    EXPECT_EQ(picked.size(), 2u);
    pool.assign(30, candidate("a"));
    EXPECT_EQ(FriendRule::PickRecommendations(pool, "", {}).size(), 10u);
    for (int i = 0; i < 200; ++i) {
        const int dia = FriendRule::RollGiftDia(&rng);
        EXPECT_TRUE(dia >= 1 && dia <= 30);
    }
}

TEST(GameLanguage, KnowsManySpellings)
{
    // Spaces around a name, its case, and underscores for hyphens make no difference.
    EXPECT_EQ(GameLanguage::TryNormalize(" ZH_Hant_TW "), "ChineseTraditional");
    EXPECT_EQ(GameLanguage::TryNormalize("korean"), "Korean");
    EXPECT_FALSE(GameLanguage::TryNormalize("pt-pt"));
    EXPECT_FALSE(GameLanguage::TryNormalize(""));
    EXPECT_EQ(GameLanguage::NormalizeOrOriginal(" Klingon "), "Klingon");
    const std::vector<std::string> cultures = {"en-US", "fil-PH"};
    // English from the device is a weak hint, like an unknown name: the cultures are asked, and a
    // more telling one than en-US wins. Any other known language, such as Japanese below, is kept.
    EXPECT_EQ(GameLanguage::ResolveDeviceDefault("English", cultures), "Filipino");
    EXPECT_EQ(GameLanguage::ResolveDeviceDefault("unknown", cultures), "Filipino");
    EXPECT_EQ(GameLanguage::ResolveDeviceDefault("Japanese", cultures), "Japanese");
    for (const std::string_view alias : GameLanguage::SupportedAliases)
        EXPECT_TRUE(GameLanguage::TryNormalize(alias)) << alias;

    // The limit of 200 applies after trimming, so 203 characters pass here.
    EXPECT_TRUE(ChatTranslationRules::IsValidText("  " + std::string(200, 'a') + " "));
    EXPECT_FALSE(ChatTranslationRules::IsValidText(std::string(201, 'a')));
    EXPECT_FALSE(ChatTranslationRules::IsValidText("  "));
}

TEST(WeaponAwakening, ValuesFollowTheirCurves)
{
    // Each case is item, stat, parameter, baseline, level and the expected value. The curve never
    // makes a weapon worse: 181 at level 5 lifts 2.0 and 2.5 to 3.0 but leaves 4.0, while 185,
    // where less is better, lowers 2.0 to 1.0 but leaves 0.8. An item without a curve, such as
    // 999, returns its baseline.
    const std::tuple<int, int, int, float, int, float> cases[] = {
        {185, -1, 3, 2.0f, 5, 1.0f},     {185, -1, 3, 1.5f, 5, 1.0f},  {185, -1, 3, 0.8f, 5, 0.8f},
        {181, -1, 1, 2.0f, 1, 2.2f},     {181, -1, 1, 2.0f, 5, 3.0f},  {181, -1, 1, 2.5f, 5, 3.0f},
        {181, -1, 1, 4.0f, 5, 4.0f},     {114, 510, 0, 7.0f, 5, 7.0f}, {127, 1060, 0, 10.0f, 7, 210.0f},
        {127, 1060, 0, 10.0f, 0, 10.0f}, {999, 1, 0, 10.0f, 5, 10.0f}, {1112, 603, 0, 10.0f, 5, 20.0f},
    };
    for (const auto& [item, stat, parameter, baseline, level, value] : cases)
        EXPECT_FLOAT_EQ(WeaponAwakeningEffectRule::GetValue(item, stat, parameter, baseline, level), value)
            << item << ":" << stat << ":" << parameter << " level " << level;
    // NaN equals nothing, so it needs a check of its own; it must come out again and not be
    // replaced by the curve's value.
    EXPECT_TRUE(std::isnan(WeaponAwakeningEffectRule::GetValue(181, -1, 1, NAN, 5)));
}

TEST(WeaponAwakening, Costs)
{
    int materials = 0, scrolls = 0;
    // The loop runs past both ends on purpose: a price for a level that doesn't exist would raise
    // the sums.
    for (int level = -1; level <= 6; ++level) {
        materials += WeaponAwakeningRule::MaterialCount(level);
        scrolls += WeaponAwakeningRule::ScrollCost(level);
    }
    EXPECT_EQ(materials, 31);
    EXPECT_EQ(scrolls, 77500);
    EXPECT_EQ(WeaponAwakeningRule::Multiplier(2), 2.2f);
    EXPECT_EQ(WeaponAwakeningRule::Multiplier(6), 1);
    EXPECT_TRUE(WeaponAwakeningRule::IsEligible(8, 1));
    EXPECT_FALSE(WeaponAwakeningRule::IsEligible(8, 2));
}

TEST(DataTables, OneSetPerVersion)
{
    using DataTable::Tables;
    std::string log;
    Logger::AddEvent([&log](const std::string& line) { log += line + "\n"; }, nullptr);
    // This has to come before the first Load(), while there is no set to fall back on.
    EXPECT_THROW(Tables::Instance(), std::runtime_error);

    // The first line names the columns and the second gives their types. The data holds a number
    // that doesn't parse, a second row for level 1, a blank line, a quoted number and a row that
    // ends early.
    Tables::Load({{"AccountExpTable", "Level,~Note,Exp\r\nint,,int\r\n1,x,10\r\n12x,,5\n1,,7\n\n2,,\"20\"\r\n3\n"}},
                 "Server");
    Tables::DefaultVersion = "Server";
    const auto& table = Tables::Instance().AccountExpTable;
    EXPECT_EQ(table.GetCount(), 3);
    // The first row for level 1 wins over the later one with 7, which is logged.
    EXPECT_EQ(table.GetValue(1).Exp, 10);
    EXPECT_EQ(table.GetValue(2).Exp, 20);
    EXPECT_EQ(table.GetValue(3).Level, 3);
    EXPECT_NE(log.find("[Tables] AccountExpTable: lines=9, headers=3"), std::string::npos) << log;
    EXPECT_NE(log.find("파싱 에러! file:AccountExpTable line:3 data:12x,,5"), std::string::npos) << log;
    EXPECT_NE(log.find("line:4 data:1,,7"), std::string::npos);

    Tables::Load({}, "New");
    // The version is taken by value, so the coroutine keeps its own copy while it waits.
    const auto count = [](std::string version, std::vector<int>* counts) -> Task<> {
        Tables::VersionContext.Set(version);
        for (int i = 0; i < 2; ++i) {
            counts->push_back(Tables::Instance().AccountExpTable.GetCount());
            co_await NextFrame(); // the other task goes on with its version
        }
    };
    std::vector<int> known, unloaded;
    const Task<> first = count("New", &known), second = count("Unloaded", &unloaded);
    // What the tasks set for themselves must not reach the caller, who still gets the default set.
    EXPECT_EQ(Tables::Instance().AccountExpTable.GetCount(), 3);
    while (!first.IsDone() || !second.IsDone())
        Loop::Step(0);
    EXPECT_EQ(known, (std::vector{0, 0}));
    // A version that was never loaded falls back to the default one, while the empty set of
    // \"New\" counts as loaded.
    EXPECT_EQ(unloaded, (std::vector{3, 3}));
    // The logger's callback refers to the local log, so it must be removed before the test
    // returns.
    Logger::AddEvent(nullptr, nullptr);

    // A quoted comma doesn't split, #n stands for a line break, and the carriage return at the end
    // is no part of the last column.
    EXPECT_EQ(DataTable::CsvUtil::LineToColumn(" \"a, b\",x#ny ,\r"), (std::vector<std::string>{"a, b", "x\ny ", ""}));
}

TEST(Extensions, ConvertCells)
{
    // An empty part counts as 0, so even an empty text gives one element.
    EXPECT_EQ(Extensions::IntArray("1||3"), (std::vector{1, 0, 3}));
    EXPECT_EQ(Extensions::IntArray(""), std::vector{0});
    EXPECT_EQ(Extensions::Int(" 7 "), 7);
    EXPECT_THROW(Extensions::Long(""), std::invalid_argument);
    EXPECT_TRUE(Extensions::Bool("tRue"));
    EXPECT_FALSE(Extensions::Bool("1"));
}
