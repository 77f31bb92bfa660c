// What members do for their guild, and what that brings them.
#include "rules/charts/chart_manager.h"
#include "rules/guild/guild_rules.h"
#include "rules/items/item_helper.h"
#include "rules/main_ui_helper.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"
#include "service/account/cloud_functions.h"
#include "service/account/secrets.h"
#include "service/actions/action.h"
#include "service/guilds/guild.h"
#include "service/guilds/notices.h"
#include "service/mail/posts.h"
#include "service/saves.h"

namespace {

// ---- Founding, checking in, donating

void CreateGuild(Player& player, const std::string& name)
{
    Guilds::Found(player.call, name, GuildRules::GetCountryCodeFromLanguage(player.save.lan));
    player.Charge(RewardType::Dia, GuildRules::GUILD_CREATE_COST);
    // Describe comes after Found, so that the answer shows the new guild.
    player.result = Json::Write(JsonValue(Guilds::Describe(player.call)));
}
const Action createGuild{"createguildgame", &CreateGuild, "name"};

std::string CreateGuildByOV(Player& player, const std::string& name)
{
    // The same founding and the same price as by the action; only the answer differs, being the
    // guild's id.
    CreateGuild(player, name);
    return Guilds::Of(player.call.database, player.call.userId);
}
const OVAction createGuildByOV{"/guild/createguild", &CreateGuildByOV, "guildName"};

void Donate(Player& player, int count)
{
    CostData& goods = player.save.CostData;
    const Guild guild = Guild::Of(player.call);
    const int done = goods.GetTimerCount(TimerType::GuildDonate, player.now);
    // What is left for the current period limits the count: if 5 were allowed and 3 done, 1 or 2
    // would pass. The lower bound matters as well, since a count below 1 would turn price and
    // points around.
    player.Require(count >= 1 && count <= GuildRules::MAX_DONATE_COUNT - done);
    // Widened before multiplying, so that the product is worked out in 64 bits.
    player.Charge(RewardType::Dia, int64_t{GuildRules::GUILD_DONATE_COST} * count);
    goods.DoTimer(TimerType::GuildDonate, player.now, count);
    const int points = GuildRules::GUILD_DONATE_POINT * count;
    Guilds::Bring(player.call, guild, {.exp = points, .runes = GuildRules::GUILD_DONATE_RUNE * count});
    player.hasContributed = true;
    player.Count(Act::DonateToGuild, count);
    // Handed over as a function, because the text depends on a language known only when it is
    // called. `points` is copied in, so it does not hang on this call's variables.
    GuildNotices::Expect(player.call, [points](auto& name, auto language) {
        return Format(Lan::Get("Str_GuildDonateSys", language), name, points);
    });
}
const Action donate{"guilddonate", &Donate, "cnt"};

// ---- What the guild gives

std::string ClaimText(const Call& call, const Guild& guild, std::string_view claim, const std::string& what)
{
    // The text that is signed: claim, player, guild and detail, one to a line. A claim of 30
    // places reads Places, the player's id, the guild's id, 30. A proof therefore fits neither
    // another player or guild nor another kind of claim.
    std::string text(claim);
    for (const std::string& part : {call.userId, guild.id, what})
        text += "\n" + part;
    return text;
}

std::string Step(DateTime now, int idx)
{
    // The date ties a proof to its week: once GetSundayNight gives another day, the text differs
    // and an earlier proof no longer matches. The step follows, so each step needs a proof of its
    // own.
    return MainUiHelper::GetSundayNight(now).ToText("yyyy-MM-dd") + "\n" + std::to_string(idx);
}

std::string ClaimScoreReward(Call& call, const JsonValue& parameters)
{
    const Guild guild = Guild::Of(call);
    const int idx = parameters["idx"].ToInt();
    // Asked of a blank quest, not the player's, so what counts here is the guild's points. Whether
    // he has already taken this step is for GetScoreReward, which has his save.
    if (!QuestData::GuildQuest().IsScoreRewardGetAble(idx, static_cast<int>(guild.points)))
        throw Refusal{Shared::OVErrors::InvalidRequest};
    return Guilds::Prove(call, guild, "Score", Step(call.now, idx));
}
const BridgeAction claimScoreReward{"ClaimGuildQuestScoreReward", &ClaimScoreReward};

void GetScoreReward(Player& player, int step, const std::string& proof)
{
    const Guild guild = Guild::Of(player.call);
    QuestData::GuildQuest& quest = player.save.QuestData.guildQuest;
    // Brings the quest up to the present time before it is asked about the step; the other way
    // round, the answer could rest on an earlier period.
    quest.CheckTimer(player.now);
    // The proof alone is not enough: the player's own quest is asked too, with the guild's points
    // as they are now. GetReward then changes that quest before the reward is granted.
    player.Require(Guilds::IsProven(player.call, guild, "Score", Step(player.now, step), proof) &&
                   quest.IsScoreRewardGetAble(step, static_cast<int>(guild.points)));
    quest.GetReward(step);
    player.Grant(QuestData::GuildQuest::SCORE_REWARDS()[static_cast<size_t>(step)]);
}
const Action getScoreReward{"getguildquestscorereward", &GetScoreReward, "idx", "proof"};

// ---- More places

void CheckMayExpand(const Guild& guild, int places)
{
    // The caller must name the present number of places. A request made before the guild grew
    // names the old one and is refused, so the same enlargement is not paid for twice.
    if (places != guild.places || places >= GuildRules::GUILD_MAX_MEMBER_COUNT)
        throw Refusal{Shared::OVErrors::InvalidRequest};
}

std::string ClaimPlaces(Call& call, const JsonValue& parameters)
{
    const Guild guild = Guild::Led(call);
    const int places = parameters["currentMax"].ToInt();
    // With 30 places, a claim of 30 goes through the check, 35 is refused as it differs from the
    // guild's number, and 25 is signed without a check.
    if (places >= guild.places) // fewer are proven, too: they may have been paid for by an action whose answer was lost
        CheckMayExpand(guild, places);
    return Guilds::Prove(call, guild, "Places", std::to_string(places));
}
const BridgeAction claimPlaces{"ExpandGuildMember", &ClaimPlaces};

void AddPlaces(Player& player, int places, const std::string& proof)
{
    const Guild guild = Guild::Led(player.call);
    // Stricter than ClaimPlaces: here a smaller number is refused too. After the UPDATE below, the
    // proof just used names too few places and fails at this line.
    CheckMayExpand(guild, places);
    player.Require(Guilds::IsProven(player.call, guild, "Places", std::to_string(places), proof));
    // The price goes by the size before the enlargement.
    player.Charge(RewardType::Dia, GuildRules::GetExpandMemberCost(guild.places));
    // `etc` holds the new total, which the UPDATE then writes, so the stored number and the
    // player's are the same.
    player.etc = guild.places + GuildRules::kGuildPlaces;
    player.call.database.Do("UPDATE guild SET places = ? WHERE id = ?", player.etc, guild.id);
    Guilds::TellOthers(player.call, guild.id);
}
const Action addPlaces{"expandguildmembergame", &AddPlaces, "cnt", "proof"};

// ---- What the others see

// Stores how the caller looks to the others. How often he has checked in comes from the guild's own count.
std::string UpdateActivity(Call& call, const JsonValue& parameters)
{
    Guild::Of(call); // refuses a player without a guild
    std::optional<GuildMemberActivity> look = Guilds::ReadLook(call, parameters["activity"].ToText());
    if (!look)
        throw Refusal{Shared::OVErrors::InvalidRequest};
    // Replaces whatever number the game sent. The row must exist to be read like this, which the
    // membership check at the top ensures.
    look->att = *call.database.Get<int>("SELECT checks FROM guild_member WHERE user = ?", call.userId);
    std::string text = Json::Write(*look);
    call.database.Do("UPDATE guild_member SET activity = ? WHERE user = ?", text, call.userId);
    // The answer is the text as stored, so the game gets the corrected look and not the one it
    // sent.
    return text;
}
const BridgeAction updateActivity{"UpdateGuildActivity", &UpdateActivity};

// Game actions credit the guild by themselves, so this call only returns its totals.
std::string GetTotals(Call& call, const JsonValue&)
{
    const Guild guild = Guild::Asked(call);
    return Json::Write(JsonValue(JsonObject{{"totalGoods1Amount", guild.exp},
                                            {"totalGoods3Amount", guild.runes},
                                            {"guildQuestPoint", guild.points},
                                            {"guildQuestDate", MainUiHelper::DateTimeToString(call.now)}}));
}
const BridgeAction getTotals{"ApplyGuildContribution", &GetTotals};

std::string GetLevel(Call& call, const JsonValue&)
{
    return std::to_string(Guild::Of(call).Level());
}
const BridgeAction getLevel{"SyncGuildLevel", &GetLevel};

} // namespace

// Holds the look sent by a game against the player's save. Text that cannot be parsed, or a save
// that cannot be opened, gives nothing; a wrong detail is replaced instead of refused. `att` is
// not looked at here, and UpdateActivity sets it.
std::optional<GuildMemberActivity> Guilds::ReadLook(Call& call, const std::string& activity)
{
    auto look = Json::Parse<GuildMemberActivity>(activity);
    if (!look)
        return std::nullopt;
    const Saves::Open save(call);
    if (!save)
        return std::nullopt;
    // Takes the weapon by reference and sets it to 0 unless it is of the right sort and among the
    // player's items. Without the test of the sort, an owned sub weapon could pass as the main
    // one.
    const auto checkWeapon = [&save](int& weapon, ItemSort sort) {
        const auto isIt = [&weapon](const ItemData::Item& item) { return static_cast<int>(item.t) == weapon; };
        if (ItemHelper::GetItemSort(static_cast<ItemType>(weapon)) != sort ||
            std::ranges::none_of(save->ItemData.l_items2, isIt))
            weapon = 0;
    };
    checkWeapon(look->mw, ItemSort::MainWeapon);
    checkWeapon(look->sw, ItemSort::SubWeapon);
    // A hero he does not have becomes the first in his list, which must therefore not be empty.
    if (!save->HeroData.GetHero(static_cast<UnitType>(look->hero)))
        look->hero = static_cast<int>(save->HeroData.l_h.front().t);
    if (!save->HeroData.IsSkin(look->sk))
        look->sk = 0;
    // Forces the language into the known range: -3 becomes 0, and a number past the upper end
    // becomes AustralianEnglish.
    look->lan = std::clamp(look->lan, 0, static_cast<int>(SystemLanguage::AustralianEnglish));
    // The level comes from the save, whatever the game sent.
    look->lv = save->HeroData.GetAccountLv();
    return look;
}

std::string Guilds::Prove(Call& call, const Guild& guild, std::string_view claim, const std::string& what)
{
    return Secrets::Sign(call.database, ClaimText(call, guild, claim, what));
}

bool Guilds::IsProven(Call& call, const Guild& guild, std::string_view claim, const std::string& what,
                      const std::string& proof)
{
    // Builds the text anew from what the caller expects, so claim and detail must be put together
    // exactly as they were for Prove. Nothing is noted here about a proof being used: stopping a
    // second use is up to the caller, as AddPlaces does by the number of places and GetScoreReward
    // by the quest.
    return Secrets::IsSigned(call.database, ClaimText(call, guild, claim, what), proof);
}

void Guilds::CheckIn(Player& player)
{
    const Guild guild = Guild::Of(player.call);
    player.UseTimer(TimerType::GuildDailyCheck);
    // This is the count that UpdateActivity puts into the player's look.
    player.call.database.Do("UPDATE guild_member SET checks = checks + 1 WHERE user = ?", player.call.userId);
    Bring(player.call, guild, {.exp = GuildRules::GUILD_DAILY_CHECK_POINT});
    player.hasContributed = true;
    player.Count(Act::CheckInAtGuild);
    GuildNotices::Expect(player.call, [](auto& name, auto language) {
        return Format(Lan::Get("Str_GuildDailyCheckSys", language), name, GuildRules::GUILD_DAILY_CHECK_POINT);
    });
}

// ---- Rewards that belong to the guild

void Guilds::Give(Player& player, const Reward& reward)
{
    // Without a guild the reward lapses quietly and the rest of the action goes on. It has to come
    // before Guild::Of, which refuses such a player.
    if (Of(player.call.database, player.call.userId).empty())
        return;
    Guild guild = Guild::Of(player.call);
    Goods goods;
    switch (reward.t) {
    case RewardType::GuildExp:
        goods.exp = reward.c;
        break;
    case RewardType::GuildQuestPoint:
        goods.questPoints = reward.c;
        break;
    case RewardType::GuildPoint:
        goods.dungeonPoints = reward.c;
        GuildNotices::Expect(player.call, [points = reward.c](auto& name, auto language) {
            return Format(Lan::Get("Str_GuildDungeonSys", language), name, points);
        });
        break;
    // What is not one of the three kinds of points counts as pieces or boxes for the collection.
    // The player is shown the pieces that came out, not the box. Collect has stored the guild by
    // then, so this leaves without Bring.
    default:
        std::ranges::move(Collect(player.call, guild, reward), std::back_inserter(player.granted));
        player.hasCollected = true;
        return;
    }
    Bring(player.call, guild, goods);
    player.hasContributed = true;
    player.Show(reward);
}

void Guilds::SendGifts(Player& player, int size)
{
    // `size` counts from 0 and is added to the first box and the first pack, so both enums must
    // list their sizes one after another. Size 1 gives the box after GuildBox_1, the text
    // GuildBox_2 and the pack after GuildPack_1.
    const auto gift = static_cast<RewardType>(static_cast<int>(RewardType::GuildBox_1) + size);
    const std::string guild = Of(player.call.database, player.call.userId);
    const std::string sender = Accounts::GetNickname(player.call.database, player.call.userId);
    // The buyer himself is left out; each other member gets a letter of his own.
    for (const auto& [member] : player.call.database.All<std::string>(
             "SELECT user FROM guild_member WHERE guild = ? AND user <> ?", guild, player.call.userId))
        Posts::SendLetter(player.call, member, sender, "GuildBox_" + std::to_string(size + 1),
                          GuildRules::GetGiftRow(gift));
    const int pack = static_cast<int>(ShopID::GuildPack_1) + size;
    GuildNotices::Expect(player.call, [pack](auto& name, auto language) {
        return Format(Lan::Get("Str_GuildShopPackageSys", language), name,
                      Lan::Get(ChartManager::GetData(Chart::Chart_Shop, pack, "Name"), language));
    });
}
