// Guilds: their levels' shop, and their countries.
#include "rules/guild/guild_rules.h"
#include "rules/guild/guild_shop.h"
#include "rules/main_ui_helper.h"

#include <gtest/gtest.h>

#include <set>

namespace {

TEST(GuildShopRules, DrawsEachDaysGoodsFromGuildAndDate)
{
    // The first two times are the ends of one day and must give the same goods; the third is the
    // midnight that follows.
    const DateTime morning(2026, 3, 5, 0, 0, 1), evening(2026, 3, 5, 23, 59, 59), next(2026, 3, 6);
    // The seeds are pinned as exact numbers, so a change in how they are computed shows here even
    // if the goods still look valid.
    EXPECT_EQ(GuildShop::GetGuildShopSeed("", morning), -710097028);
    EXPECT_EQ(GuildShop::GetGuildShopSeed("2026-01-01T00:00:00.0000001", morning), 720306227);
    const std::vector<GuildShopProduct> goods = GuildShop::GetGuildShopProducts("oaks", morning);
    ASSERT_EQ(goods.size(), 12u);
    EXPECT_EQ(GuildShop::GetGuildShopProducts("oaks", evening), goods);
    EXPECT_NE(GuildShop::GetGuildShopProducts("oaks", next), goods);
    EXPECT_NE(GuildShop::GetGuildShopProducts("elms", morning), goods);

    // Over many guilds every good comes, and none twice or without what it names.
    std::set<int> seen;
    // One guild shows 12 of the 25 goods, so it takes many to see them all. The date stays fixed
    // and only the guild's id varies the draw.
    for (int guild = 0; guild < 300; ++guild) {
        std::set<int> today;
        for (const GuildShopProduct& good : GuildShop::GetGuildShopProducts(std::to_string(guild), morning)) {
            EXPECT_TRUE(today.insert(good.p_id).second);
            EXPECT_GT(good.c, 0) << good.p_id;
            EXPECT_GT(good.GetPrice(), 0) << good.p_id;
            EXPECT_FALSE(good.GetReward().GetName().empty()) << good.p_id;
            EXPECT_TRUE(good.e == 0 || good.id > 0) << good.p_id;
        }
        // Ids seen before stay behind in today, which does no harm because each guild starts with
        // a new set.
        seen.merge(today);
    }
    EXPECT_EQ(seen.size(), 25u);
    // Slots count from 0, so 11 is the last of the twelve. An index outside them, on either side,
    // gives 99.
    EXPECT_EQ(GuildShop::GetGuildShopSlotRequiredLevel(11), 25);
    EXPECT_EQ(GuildShop::GetGuildShopSlotRequiredLevel(12), 99);
    EXPECT_EQ(GuildShop::GetGuildShopSlotRequiredLevel(-1), 99);
}

TEST(GuildShopRules, ShowsTheFlagOfACountry)
{
    // A language of -1 gets the same country as 10, so the US is the fallback.
    const std::tuple<int, int, std::string> cases[] = {{23, 21, "KR"},  {28, 78, "BR"}, {53, 190, "PT"}, {10, 55, "US"},
                                                       {55, 125, "AU"}, {56, 55, "US"}, {-1, 55, "US"}};
    for (const auto& [language, code, letters] : cases) {
        EXPECT_EQ(GuildRules::GetCountryCodeFromLanguage(static_cast<SystemLanguage>(language)), code);
        EXPECT_EQ(GuildRules::GetCountryLetters(code), letters);
    }
    // A code without a country gives no letters, and no letters lead to the default flag, so the
    // two calls can be chained without a check.
    EXPECT_EQ(GuildRules::GetCountryLetters(1), "");
    EXPECT_EQ(GuildRules::GetFlagISO("KR"), "kr");
    EXPECT_EQ(GuildRules::GetFlagISO(""), "DefaultFlag");
}

} // namespace
