/*
 * Shows the guild's name, places and flag, and starts the changes that concern it as a whole. More
 * places and another country are each chosen in a second popup and then sent in a task, which goes
 * on only if API::TellFailure reports no failure. New places are announced with GuildChanged,
 * while a new country closes the popup. Leaving and disbanding are left to GuildLeaving, and a
 * change of name is answered with a toast alone.
 */
#include "lobby/guilds/popup_guild_manage.h"

#include "core/events/event_manager.h"
#include "core/popups/popup_common.h"
#include "core/popups/popup_manager.h"
#include "core/popups/popup_state.h"
#include "core/popups/toast_manager.h"
#include "core/shop/shop_helper.h"
#include "core/widgets/guild_pictures.h"
#include "engine/templates/type_builder.h"
#include "lobby/account/country_pickers.h"
#include "lobby/guilds/guild_leaving.h"
#include "rules/guild/guild_rules.h"
#include "rules/save/user_option.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"
#include "session/api/guild_actions.h"
#include "session/api/guilds.h"

const AtStart popupGuildManage{[] { Types::Add<Popup_GuildManage>(); }};

void Popup_GuildManage::Describe(TypeBuilder<Popup_GuildManage>& type)
{
    FIELDS(type, tGuildName, tMemberCount, flagImage, btPlus);
    OPERATIONS(type, OnClick_PlusMember, OnClick_ChangeGuildName, OnClick_ChangeCountry, OnClick_LeaveGuild,
               OnClick_DeleteGuild);
}

void Popup_GuildManage::UpdateUi(const GuildInfo& guild)
{
    tGuildName->text = guild.guildName;
    tMemberCount->text = Format("{0}/{1}", guild.memberCount, guild.maxMemberCount);
    GuildPictures::ApplyFlag(*flagImage, guild.countryCode);
    btPlus->interactable = guild.maxMemberCount < GuildRules::GUILD_MAX_MEMBER_COUNT;
}

void Popup_GuildManage::OnClick_PlusMember()
{
    const int places = GuildCache::Get()->maxMemberCount;
    // The button is only as recent as the last UpdateUi, so the limit is checked again against the
    // cache.
    if (places >= GuildRules::GUILD_MAX_MEMBER_COUNT)
        return;
    // The price depends on the places the guild has now. The callback keeps both numbers, so the
    // price checked after the answer is the one that was shown in the question.
    const int cost = GuildRules::GetExpandMemberCost(places);
    Popup_Common::Ask(
        Format(Lan::Get("Str_GuildExpandConfirm"), Format("{0:N0}", cost), places + GuildRules::kGuildPlaces),
        IfAlive(this, [this, cost, places] {
            if (ShopHelper::CanPay(RewardType::Dia, cost))
                Run(Expand(places), Alive);
        }));
}

Task<> Popup_GuildManage::Expand(int currentMax)
{
    // Sends the number of places that the price was worked out from, even if the cache has changed
    // while the question was open.
    const ApiCallBack done = co_await Waiting(API::ExpandMaxMember(currentMax));
    if (!API::TellFailure(done))
        EventManager::Invoke_Event(UEventType::GuildChanged);
}

void Popup_GuildManage::OnClick_ChangeGuildName()
{
    Toast("Str_FeatureNotSupported");
}

void Popup_GuildManage::OnClick_ChangeCountry()
{
    // The picker is hidden as soon as a language is chosen, so after a failure it has to be opened
    // again. IfAlive covers a choice made when this popup is already gone.
    const auto change = IfAlive(this, [this](SystemLanguage language) {
        PopUpManager::HidePopup(PopUpState::Popup_Country);
        Run(ChangeCountry(language), Alive);
    });
    PopUpManager::ShowPopUp<Popup_Country>()->SetUi(UserOption::AllCountryLanguages(), change);
}

Task<> Popup_GuildManage::ChangeCountry(SystemLanguage language)
{
    // The picker offers languages, but the guild keeps a country code.
    const ApiCallBack done = co_await Waiting(API::UpdateCountryCode(GuildRules::GetCountryCodeFromLanguage(language)));
    if (API::TellFailure(done))
        co_return;
    HideUI();
    Toast("Str_GuildCountryChangeSuccess");
}

void Popup_GuildManage::OnClick_LeaveGuild()
{
    GuildLeaving::Leave();
}

void Popup_GuildManage::OnClick_DeleteGuild()
{
    GuildLeaving::Disband();
}
