// The guild's collection: each entry is won by its first piece and raised with more of them, and some stand on display.
#include "engine/lists.h"
#include "rules/guild/guild_statue_helper.h"
#include "rules/main_ui_helper.h"
#include "rules/pick.h"
#include "service/account/cloud_functions.h"
#include "service/guilds/guild.h"

using Sort = GuildCollectionSort;

namespace {

// One row a guild, so a new draw overwrites the one before, and only the latest can be answered a
// second time.
const Schema schema{"guild_draw", R"(
    CREATE TABLE guild_draw ( -- the last one
        guild TEXT PRIMARY KEY REFERENCES guild (id) ON DELETE CASCADE,
        wish TEXT NOT NULL, -- by which its master asks for it again when the answer was lost
        results TEXT NOT NULL
    ) WITHOUT ROWID)"};

// Gives a reference into the collection itself, so what callers change there is changed in the
// guild. A sort that is neither Azit nor Profile leads to the statues.
std::vector<GuildCollectionItem>& ListOf(GuildStatueData& collection, Sort sort)
{
    return sort == Sort::Azit ? collection.a : sort == Sort::Profile ? collection.p : collection.s;
}

// The first piece wins the entry, later ones are kept to raise it.
void AddPieces(GuildStatueData& collection, int type, int count)
{
    GuildCollectionItem& item =
        FindOrAdd(ListOf(collection, GuildStatueHelper::GetSortByParserID(type)), type, &GuildCollectionItem::t);
    // Level 0 marks an entry not won yet. Three pieces of a new type give level 1 with 2 pieces
    // kept; three more then give level 1 with 5.
    if (item.l == 0) {
        item.l = 1;
        --count;
    }
    item.c += count;
}

int DrawPiece(Sort sort, int grade)
{
    return PickOne(GuildStatueHelper::GetParserIDs(sort, grade));
}

int DrawFromBox(RewardType box)
{
    using enum RewardType;
    // Rolled for each box but used only by the middle ones: a hit gives grade 2, a miss grade 3.
    // The same chance serves profiles, statues and Azit.
    const int betterGrade = MainUiHelper::Is_Lotto(GuildStatueHelper::PROFILE_BOX_RARE_PER) ? 2 : 3;
    switch (box) {
    case GuildProfileBox_1:
        return DrawPiece(Sort::Profile, 1);
    case GuildProfileBox_2:
        return DrawPiece(Sort::Profile, betterGrade);
    case GuildProfileBox_3:
        return DrawPiece(Sort::Profile, 3);
    case GuildStatueBox_1:
        return DrawPiece(Sort::Statue, 1);
    case GuildStatueBox_2:
        return DrawPiece(Sort::Statue, betterGrade);
    case GuildStatueBox_3:
        return DrawPiece(Sort::Statue, 3);
    case GuildAzitBox_1:
        return DrawPiece(Sort::Azit, 1);
    case GuildAzitBox_2:
        return DrawPiece(Sort::Azit, betterGrade);
    // GuildAzitBox_3 has no case of its own and ends here, as does a type not listed above.
    default:
        return DrawPiece(Sort::Azit, 3);
    }
}

// ---- What the guild's master does with the collection

struct Choice
{
    Sort sort{};
    int type = 0;
    RECORD(sort, type);
};

Choice ReadChoice(const JsonValue& parameters)
{
    return {static_cast<Sort>(parameters["sort"].ToInt()), parameters["type"].ToInt()};
}

// Owned means that the entry exists and has reached level 1. The reference points into the
// collection passed in, so it holds only while that lives and its list does not grow.
GuildCollectionItem& FindOwned(GuildStatueData& collection, const Choice& choice)
{
    GuildCollectionItem* item = FindEntry(ListOf(collection, choice.sort), choice.type, &GuildCollectionItem::t);
    if (!item || item->l < 1)
        throw Refusal{Shared::OVErrors::InvalidRequest};
    return *item;
}

std::string Display(Call& call, const JsonValue& parameters)
{
    Guild guild = Guild::Led(call);
    const Choice choice = ReadChoice(parameters);
    // Type -1 clears the display of this sort, so there is nothing to own. Other types must be
    // owned.
    if (choice.type != -1)
        FindOwned(guild.collection, choice);
    (choice.sort == Sort::Azit      ? guild.collection.ea
     : choice.sort == Sort::Profile ? guild.collection.ep
                                    : guild.collection.es) = choice.type;
    Guilds::Store(call, guild);
    return Json::Write(guild.collection);
}
const BridgeAction display{"SetGuildCollectionEquip", &Display};

std::string Improve(Call& call, const JsonValue& parameters)
{
    Guild guild = Guild::Led(call);
    GuildCollectionItem& item = FindOwned(guild.collection, ReadChoice(parameters));
    // The game sends the level it knows. If the entry is at 3 and the game says 2, the raise has
    // been made, and the answer is given again without taking more pieces. Without a level in the
    // call the entry's own is used, and the raise goes ahead.
    if (parameters["level"].ToInt(item.l) < item.l) // done, and the answer was lost
        return Json::Write(guild.collection);
    // The price depends on the present level, so it is worked out before the level goes up. Pieces
    // beyond it stay for the next raise.
    const int needed = GuildStatueHelper::GetNeedPiece(item.l, GuildStatueHelper::GetGrade(item.t));
    if (item.l >= GuildStatueHelper::MAX_LEVEL || item.c < needed)
        throw Refusal{Shared::OVErrors::NotEnoughItem};
    item.c -= needed;
    ++item.l;
    Guilds::Store(call, guild);
    return Json::Write(guild.collection);
}
const BridgeAction improve{"LvUpGuildCollection", &Improve};

// Takes the runes and adds the pieces in memory only; DrawForRunes has to store the guild
// afterwards. Both refusals come before the first change.
JsonList Draw(Guild& guild, int count)
{
    constexpr std::pair<Sort, int> kSorts[] = {{Sort::Statue, GuildStatueHelper::GACHA_WEIGHT_STATUE},
                                               {Sort::Profile, GuildStatueHelper::GACHA_WEIGHT_PROFILE},
                                               {Sort::Azit, GuildStatueHelper::GACHA_WEIGHT_AZIT}};
    // Only 1 and 5 have a price. Without this check another count would be charged as five below.
    if (count != 1 && count != 5)
        throw Refusal{Shared::OVErrors::InvalidRequest};
    const int cost = count == 1 ? GuildStatueHelper::GACHA_COST_X1 : GuildStatueHelper::GACHA_COST_X5;
    if (guild.runes < cost)
        throw Refusal{Shared::OVErrors::NotEnoughItem};
    guild.runes -= cost;
    JsonList results;
    for (int i = 0; i < count; ++i) {
        const Sort sort = PickByWeight(kSorts);
        // The pick is an index from 0, while grades start at 1: index 0 is grade 1.
        const int grade = 1 + MainUiHelper::Pick_Among_Possibility(GuildStatueHelper::GetGradeWeights(sort));
        const int type = DrawPiece(sort, grade);
        // Added at once, so a type drawn twice in one go wins its entry with the first piece and
        // keeps the second for raising.
        AddPieces(guild.collection, type, 1);
        results.push_back(JsonObject{{"sort", sort}, {"type", type}});
    }
    return results;
}

std::string DrawForRunes(Call& call, const JsonValue& parameters)
{
    Guild guild = Guild::Led(call);
    const std::string wish = parameters["actionId"].ToText();
    // A draw sent without an `actionId` is not looked up as a repeat, or two separate ones would
    // share an answer.
    const auto known = call.database.Get<std::string>(
        "SELECT results FROM guild_draw WHERE guild = ? AND wish = ? AND wish <> ''", guild.id, wish);
    // A known wish gets its old results and skips Draw, so no runes are taken again.
    std::string results = known ? *known : Json::Write(JsonValue(Draw(guild, parameters["count"].ToInt())));
    // Guild and results are written together: the results alone would promise pieces the guild
    // lacks, and the guild alone would let a repeat draw and pay anew.
    if (!known) {
        Guilds::Store(call, guild);
        call.database.Do("INSERT OR REPLACE INTO guild_draw VALUES (?, ?, ?)", guild.id, wish, results);
    }
    // On a repeat only the results are old; collection and runes are as the guild has them now.
    // The texts are parsed again so that they go in as JSON values and not as quoted strings.
    return Json::Write(JsonValue(JsonObject{{"gs", *Json::Parse<JsonValue>(Json::Write(guild.collection))},
                                            {"results", *Json::Parse<JsonValue>(results)},
                                            {"totalGoods3Amount", guild.runes}}));
}
const BridgeAction draw{"GachaGuildCollection", &DrawForRunes};

// A member's game asks for it when the answer to an action says that the collection has grown.
std::string GetCollection(Call& call, const JsonValue&)
{
    return Json::Write(Guild::Asked(call).collection);
}
const BridgeAction getCollection{"ApplyGuildCollectionRewards", &GetCollection};

} // namespace

std::vector<Reward> Guilds::Collect(Call& call, Guild& guild, const Reward& reward)
{
    // Bounds both the boxes opened for one reward and the pieces added from one entry. It also
    // keeps the 64-bit count within an int for AddPieces.
    constexpr int64_t kMostPieces = 1000;
    std::vector<Reward> pieces;
    if (reward.t == RewardType::GuildCollection)
        pieces.push_back(reward);
    else
        for (int64_t i = 0; i < std::min(reward.c, kMostPieces); ++i)
            pieces.push_back({.t = RewardType::GuildCollection, .id = DrawFromBox(reward.t), .c = 1});
    for (const Reward& piece : pieces)
        AddPieces(guild.collection, piece.id, static_cast<int>(std::min(piece.c, kMostPieces)));
    // Stored once after all pieces, so a caller need not store the collection again.
    Store(call, guild);
    return pieces;
}
