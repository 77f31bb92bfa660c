// MailPost: one mail of the mailbox, wherever it comes from, as its row shows it and as it is claimed.
#pragma once

#include "rules/quests/quest_types.h"
#include "rules/save/post_data.h"
#include "rules/shared/replies.h"
#include "rules/shop/reward.h"

struct MailPost
{
    std::string content; // the text of its row
    std::string inDate;  // identifies it
    std::vector<Reward> rewards{};
    PostType postType{};
    RankType rankType{}; // of a post for a place in a ranking
    int rank = 0;
    std::string orvaneMailId{}; // of a mail of the game's service

    static MailPost Read(const PrivatePost& post); // the goods of a purchase
    // As the backend lists it. Throws when what has to be there is missing.
    static MailPost Read(PostType type, const JsonValue& post);
    // None when any of its items can't be read, so that nobody claims half a gift.
    static std::optional<MailPost> Read(const Shared::Mail& mail);
};
