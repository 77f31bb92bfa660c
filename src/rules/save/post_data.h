// Mails that the server keeps for the player, and which mails he has claimed.
#pragma once

#include "engine/json/record.h"
#include "rules/shop/reward.h"
#include "rules/shop/shop_id.h"

#include <string>
#include <string_view>
#include <vector>

enum class PostType : int32_t
{
    Admin,
    User,
    Rank,
    InApp,
    GuildBox
};

struct PrivatePost
{
    PostType postType{};
    ShopID shopID{};               // the product it delivers
    int etc = 0;                   // second key beside shopID
    std::string inDate;            // the post's id
    bool diaDoubled = false;       // the delivered diamonds were doubled
    int worth = 300;               // in diamonds, in case newer tables lack the product; older posts don't tell
    std::vector<Reward> rewards{}; // as they were sold; older posts don't tell
    RECORD(postType, shopID, etc, inDate, diaDoubled, worth, rewards);

    // The gift for a friend's invitation, in place of a product.
    bool IsInvite() const { return shopID == static_cast<ShopID>(990001) || inDate.starts_with("InviteFriend_"); }
};

struct PostData
{
    static constexpr size_t MaxPrivatePosts = 200;
    static constexpr size_t MaxClaimedOrvaneMailIds = 200;
    static constexpr size_t MaxClaimedBackndDirectPostIds = 200;

    std::vector<PrivatePost> privatePosts;
    std::vector<std::string> claimedOrvaneMailIds; // oldest first
    std::vector<std::string> claimedBackndDirectPostIds;
    RECORD(privatePosts, claimedOrvaneMailIds, claimedBackndDirectPostIds);

    static PostData& info();

    void AddPrivatePost(PrivatePost post) { privatePosts.push_back(std::move(post)); }
    bool IsExist(ShopID shopID, int etc) const;
    bool HasClaimedOrvaneMail(std::string_view mailId) const;
    void MarkOrvaneMailClaimed(std::string_view mailId);
    bool HasClaimedBackndDirectPost(std::string_view claimId) const;
    void MarkBackndDirectPostClaimed(std::string_view claimId);
};
