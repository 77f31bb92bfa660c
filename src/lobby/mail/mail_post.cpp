/*
 * Turns mail of three shapes into MailPost: a purchase from the save, a post that the backend
 * lists as JSON, and a mail of the game's own service. The JSON way splits by type. A User post
 * takes its text and rewards from title and content alone; the others gather rewards from their
 * items, and a Rank post then reads its place and ranking as well. Fields that must be there go
 * through Need, which throws.
 */
#include "lobby/mail/mail_post.h"

#include "engine/text/strings.h"
#include "rules/charts/chart_manager.h"
#include "rules/guild/guild_rules.h"
#include "rules/shop/mail_rewards.h"
#include "rules/shop/shop_rules.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"

#include <algorithm>

namespace {

constexpr std::string_view kContentsReward = "ContentsReward_", kGuildBox = "GuildBox_";

const JsonValue& Need(const JsonValue& post, std::string_view name)
{
    const JsonValue* value = post.Find(name);
    if (!value)
        throw JsonError("a post without " + std::string(name));
    return *value;
}

std::optional<int> NumberAfter(std::string_view text, std::string_view start)
{
    // With the start "GuildBox_", the text "GuildBox_2" gives 2; another start or a rest that is
    // no number gives nothing.
    return text.starts_with(start) ? ParseInt(text.substr(start.size())) : std::nullopt;
}

// The row of the contents rewards that a post of the game's server names.
std::optional<int> ContentsRow(std::string_view content)
{
    const std::optional<int> row = NumberAfter(content, kContentsReward);
    // Rows count from 1, so "ContentsReward_12" names row 12 and "ContentsReward_0" none.
    return row && *row > 0 ? row : std::nullopt;
}

// The backend sends numbers as numbers or as text.
int Number(const JsonValue& value)
{
    // Text that is no number counts as 0 and doesn't make the post unreadable.
    return value.IsText() ? ParseInt(value.Text()).value_or(0) : value.ToInt();
}

// ---- Posts of the makers and for rankings

void AddItem(std::vector<Reward>& rewards, const JsonValue& entry)
{
    const JsonValue& item = entry["item"];
    const auto add = [&rewards](std::vector<Reward> more) { std::ranges::move(more, std::back_inserter(rewards)); };
    // An item comes in one of two forms: without "_t" it only names a row of the contents rewards,
    // with it the reward is spelled out field by field.
    if (!item.Has("_t"))
        return add(ShopRules::GetContentsReward(Number(item["ParserID"])));
    const Reward reward{.t = static_cast<RewardType>(Number(item["_t"])),
                        .id = Number(item["_id"]),
                        .e = Number(item["_e"]),
                        .e2 = Number(item["_e2"]),
                        .e3 = Number(item["_e3"]),
                        .c = Number(entry["itemCount"])};
    if (reward.t == RewardType::InApp)
        add(ShopRules::GetRewards(Chart::Chart_Shop, reward.id));
    rewards.push_back(reward);
}

// The place stands in parentheses behind the ranking's name, as in "Name_Rank (3)".
int RankIn(std::string_view title)
{
    const size_t open = title.find('(');
    if (open == title.npos)
        return 0;
    const std::string_view rest = title.substr(open + 1);
    // For "Name_Rank (3)" the rest is "3)", which is cut at the first character that is no digit
    // and gives 3. The result 0 means that the title has no place.
    return ParseInt(rest.substr(0, rest.find_first_not_of("0123456789"))).value_or(0);
}

// The ranking whose rewards the post brings; none when they belong to several.
RankType RankingOf(const JsonValue& post, int rank)
{
    int found = 0;
    for (const JsonValue& entry : post["items"].List()) {
        const JsonValue& item = entry["item"];
        const ChartRow* row = item.Has("_t")
                                  ? nullptr
                                  : ChartManager::GetChart(Chart::Chart_ContentsReward).Find(Number(item["ParserID"]));
        const int ranking = row ? row->Int("Etc1") : 0;
        // An item spelled out by itself has no row and gets ranking 0, so this first test also
        // keeps the null row from being read.
        if (ranking == 0 || rank < std::max(row->Int("Min"), 1) || rank > row->Int("Max"))
            continue;
        // For place 3, two rows of ranking 2 that cover places 1 to 3 and 1 to 10 agree on 2. A
        // further row of ranking 5 that covers place 3 makes the answer none.
        if (found != 0 && found != ranking)
            return {};
        found = ranking;
    }
    return static_cast<RankType>(found);
}

void ReadRank(MailPost& post, const JsonValue& from, std::string_view title)
{
    const int rank = RankIn(title);
    post.rankType = rank > 0 ? RankingOf(from, rank) : RankType{};
    // Rank and ranking are set together or not at all; the text below still tells the place from
    // the title.
    post.rank = post.rankType == RankType{} ? 0 : rank;
    // Works on the rewards gathered so far, so the items have to be read before.
    GuildRules::KeepShare(post.rewards, from["content"].Text());
    // The part of the title before the first space is the key of the ranking's name: "Map_PillBug"
    // in "Map_PillBug (3)".
    post.content = Format(Lan::Get("Str_PostRankReward"), Lan::Get(title.substr(0, title.find(' '))), rank);
}

// ---- Posts that players cause

void ReadGift(MailPost& post, std::string_view title, std::string_view content)
{
    if (const std::optional<int> row = ContentsRow(content)) {
        post.content = title;
        post.rewards = ShopRules::GetContentsReward(*row);
    } else if (content.starts_with(kGuildBox)) {
        const int box = NumberAfter(content, kGuildBox).value_or(0);
        post.content = Format(Lan::Get("Str_PostGuildBox"), title);
        // The box types follow each other from GuildBox_1 on, so box 1 is GuildBox_1 itself and
        // box 3 lies two behind it.
        post.rewards = {{.t = static_cast<RewardType>(static_cast<int>(RewardType::GuildBox_1) - 1 + box), .c = 1}};
    } else {
        // Content of no known form counts as the gift for an invited friend.
        post.content = Format(Lan::Get("Str_PostInviteFriend"), title);
        post.rewards = {{.t = RewardType::InviteFriend, .c = 1}};
    }
}

} // namespace

MailPost MailPost::Read(const PrivatePost& from)
{
    const std::string content = from.IsInvite()
                                    ? Lan::Get("Str_InviteFriend")
                                    : Format(Lan::Get("Str_InAppComplete"), ShopRules::GetName(from.shopID, from.etc));
    return {.content = content,
            .inDate = from.inDate,
            .rewards = ShopRules::GetPostRewards(from),
            .postType = PostType::InApp};
}

MailPost MailPost::Read(PostType type, const JsonValue& from)
{
    const std::string_view title = Need(from, "title").Text();
    MailPost post{.content = {}, .inDate = Need(from, "inDate").ToText(), .postType = type};
    // Leaves before the items are asked for, as a User post may come without them.
    if (type == PostType::User) {
        ReadGift(post, title, from["content"].Text());
        return post;
    }
    for (const JsonValue& entry : Need(from, "items").List())
        AddItem(post.rewards, entry);
    if (type == PostType::Rank)
        ReadRank(post, from, title);
    else
        post.content = Lan::Get(Need(from, "content").Text());
    return post;
}

std::optional<MailPost> MailPost::Read(const Shared::Mail& mail)
{
    std::vector<Reward> rewards = ReadMailRewards(mail);
    if (rewards.empty())
        return std::nullopt;
    // The prefix sets these ids apart from those of other sources, since the popup finds, sorts
    // and drops mail by inDate. The claim uses the bare id.
    return MailPost{.content = Lan::Get(mail.Title),
                    .inDate = "OrvaneMail_" + mail.Id,
                    .rewards = std::move(rewards),
                    .orvaneMailId = mail.Id};
}
