/*
 * Finds private posts and remembers which mails were claimed. The two kinds of mail have separate
 * id lists with separate limits, both handled by the shared HasClaimed and Claim.
 */
#include "rules/save/post_data.h"

#include "rules/save/claimed_ids.h"
#include "rules/save/server_data.h"

PostData& PostData::info()
{
    return ServerData::Current().PostData;
}

bool PostData::IsExist(ShopID shopID, int etc) const
{
    // Both keys must match: the same product with another etc is a different post.
    return std::ranges::any_of(privatePosts, [&](const PrivatePost& p) { return p.shopID == shopID && p.etc == etc; });
}

bool PostData::HasClaimedOrvaneMail(std::string_view mailId) const
{
    return HasClaimed(claimedOrvaneMailIds, mailId);
}

void PostData::MarkOrvaneMailClaimed(std::string_view mailId)
{
    Claim(claimedOrvaneMailIds, mailId, MaxClaimedOrvaneMailIds);
}

bool PostData::HasClaimedBackndDirectPost(std::string_view claimId) const
{
    return HasClaimed(claimedBackndDirectPostIds, claimId);
}

void PostData::MarkBackndDirectPostClaimed(std::string_view claimId)
{
    Claim(claimedBackndDirectPostIds, claimId, MaxClaimedBackndDirectPostIds);
}
