/*
 * Fills the popup with one guild, either from a GuildInfo at hand or by loading it by its inDate.
 * SetGuildInDate hides the content and starts Load, which ends in SetGuildInfo, where the content
 * is shown again. If the guild can't be read, a toast says so and the popup closes.
 */
#include "lobby/guilds/popup_guild_info.h"

#include "core/popups/popup_manager.h"
#include "core/popups/toast_manager.h"
#include "core/widgets/guild_pictures.h"
#include "engine/templates/type_builder.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"
#include "session/api/guilds.h"

const AtStart popupGuildInfo{[] { Types::Add<Popup_GuildInfo>(); }};

void Popup_GuildInfo::Describe(TypeBuilder<Popup_GuildInfo>& type)
{
    FIELDS(type, tGuildName, tMemberCount, tMasterName, flag, imageProfile, imageStatue, imageGround, content);
}

void Popup_GuildInfo::SetGuildInfo(GuildInfo guild, int levelAtLeast)
{
    // A positive contribution replaces the recorded level, and levelAtLeast can then only raise
    // the result. A record of level 3 whose contribution gives 5 shows 5 with levelAtLeast 4;
    // without a contribution it shows 4.
    if (guild.totalContribution > 0)
        guild.level = GuildInfo::GetLevelFromContribution(guild.totalContribution);
    guild.level = std::max(guild.level, levelAtLeast);
    tGuildName->text = Format("{0} (Lv.{1})", guild.guildName, guild.level);
    tMemberCount->text = Format(Lan::Get("Str_GuildMemberCount"), guild.memberCount, guild.maxMemberCount);
    tMasterName->text = Format(Lan::Get("Str_GuildMasterName"), guild.masterNickname);
    GuildPictures::ApplyFlag(*flag, guild.countryCode);
    const GuildStatueData* collection = guild.statueData ? &*guild.statueData : nullptr;
    GuildPictures::ApplyToImage(*imageProfile, collection, GuildCollectionSort::Profile);
    GuildPictures::ApplyToImage(*imageStatue, collection, GuildCollectionSort::Statue);
    GuildPictures::ApplyToImage(*imageGround, collection, GuildCollectionSort::Azit);
    content->SetActive(true);
}

void Popup_GuildInfo::SetGuildInDate(const std::string& guildInDate, int fallbackLevel, int fallbackContribution)
{
    // Otherwise the guild shown before would stay on screen during the wait.
    content->SetActive(false);
    Run(Load(guildInDate, fallbackLevel, fallbackContribution));
}

// The text is taken by value because the task may outlive the string that the caller passed by
// reference.
Task<> Popup_GuildInfo::Load(std::string guildInDate, int fallbackLevel, int fallbackContribution)
{
    std::optional<GuildInfo> guild = co_await Waiting(API::GetGuildInfo(guildInDate));
    if (!guild) {
        Toast("Str_GuildNotFound");
        HideUI();
        co_return;
    }
    // Zero counts as a known contribution and replaces the recorded one; only a negative value
    // leaves it alone.
    if (fallbackContribution >= 0)
        guild->totalContribution = fallbackContribution;
    SetGuildInfo(std::move(*guild), fallbackLevel);
}

void Popup_GuildInfo::ShowExample()
{
    if (const GuildInfo* own = GuildCache::Get())
        SetGuildInfo(*own);
}
