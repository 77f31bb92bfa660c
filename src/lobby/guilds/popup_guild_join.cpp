/*
 * Lets the player find a guild, ask to join it or found his own. Popup_GuildJoin collects pages of
 * guilds in _allGuilds and shows a random pick as UiGuildElement rows; a search puts its finds in
 * the same rows but leaves the collected guilds alone. Both use the one task in loading, so
 * neither starts while the other runs. A row hands back its guild's inDate, and MayJoin is asked
 * both before joining and before Popup_GuildCreate opens. When GuildChanged arrives and GuildCache
 * holds a guild, both popups close.
 */
#include "lobby/guilds/popup_guild_join.h"

#include "core/account/account.h"
#include "core/events/event_manager.h"
#include "core/platform/server_clock.h"
#include "core/popups/popup_common.h"
#include "core/popups/popup_manager.h"
#include "core/popups/popup_state.h"
#include "core/popups/toast_manager.h"
#include "core/shop/shop_helper.h"
#include "core/widgets/guild_pictures.h"
#include "core/widgets/show_rows.h"
#include "engine/device/application.h"
#include "engine/lists.h"
#include "engine/templates/type_builder.h"
#include "engine/text/markup.h"
#include "engine/text/strings.h"
#include "lobby/guilds/popup_guild_info.h"
#include "rules/guild/guild_rules.h"
#include "rules/main_ui_helper.h"
#include "rules/save/server_data.h"
#include "rules/text/lan.h"
#include "session/api/guilds.h"

const AtStart popupGuildJoin{[] { Types::Add<Popup_GuildCreate, Popup_GuildJoin, UiGuildElement>(); }};

namespace {

constexpr int DISPLAY_COUNT = 100;
constexpr int MAX_PREFETCH_PAGE = 10; // of one refresh
// Counted from the moment the collected guilds were last cleared, not from the last refresh.
constexpr double CACHE_SECONDS = 300;

using Reasons = std::map<int, const char*>; // by status

void TellFailure(const ApiCallBack& done, const Reasons& reasons)
{
    // The status in done.etc selects a reason of the caller's own; a status that isn't listed gets
    // the general message.
    const auto* reason = FindValue(reasons, done.etc);
    if (!reason)
        API::TellFailure(done);
    else
        Toast(*reason);
}

// As the service will decide, but with the reason, and for a guest the way to link his account.
bool MayJoin()
{
    // With isTest set, none of the checks below apply.
    if (Application::isTest)
        return true;
    const DateTime now = ServerClock::Now();
    const char* reason = nullptr;
    // The first check that applies gives the reason. For a new account only the day is compared:
    // it has to wait while Indate starts with the server's date of today, so the wait ends with
    // the change of day and not after 24 hours.
    if (Account::SavedAccountType() == Account::AccountType::Guest) {
        reason = "Str_GuildCreateGuestBlock";
        PopUpManager::ShowPopUp(PopUpState::Popup_Account);
    } else if (Orvane::Account && Orvane::Account->Indate.starts_with(now.ToText("yyyy-MM-dd")))
        reason = "Str_GuildJoinNewAccount";
    else if (CostData::info().GetTimerCount(TimerType::GuildLeaveCooldown, now) > 0)
        reason = "Str_GuildJoinCooldown";
    if (reason)
        Toast(reason);
    return !reason;
}

} // namespace

// ---- One guild

void UiGuildElement::Describe(TypeBuilder<UiGuildElement>& type)
{
    FIELDS(type, guildName, guildMemberCount, guildLevel, flag, guildIcon);
    OPERATIONS(type, OnClick_JoinGuild, OnClick_Detail);
}

void UiGuildElement::SetGuild(GuildInfo guild, std::function<void(const std::string&)> onJoin)
{
    // The row keeps its own copy, since the list given to Show may be gone by the time a button is
    // clicked.
    guildInfo = std::move(guild);
    onJoinGuild = std::move(onJoin);
    guildName->text = guildInfo.guildName;
    guildMemberCount->text = Format(Lan::Get("Str_GuildMemberCount"), guildInfo.memberCount, guildInfo.maxMemberCount);
    guildLevel->text = MainUiHelper::GetLvString(guildInfo.level, 70);
    GuildPictures::ApplyFlag(*flag, guildInfo.countryCode);
    GuildPictures::ApplyToImage(*guildIcon, guildInfo.statueData ? &*guildInfo.statueData : nullptr,
                                GuildCollectionSort::Profile);
}

void UiGuildElement::OnClick_JoinGuild()
{
    // The count dates from when the guild was read. If it has filled up since, the request goes
    // out and Join gives the same reason on status 429.
    if (guildInfo.memberCount >= guildInfo.maxMemberCount)
        Toast("Str_GuildMemberFull");
    else
        onJoinGuild(guildInfo.inDate);
}

void UiGuildElement::OnClick_Detail()
{
    PopUpManager::ShowPopUp<Popup_GuildInfo>()->SetGuildInfo(guildInfo);
}

// ---- All guilds

void Popup_GuildJoin::Describe(TypeBuilder<Popup_GuildJoin>& type)
{
    FIELDS(type, inputField, listElements, oEmpty);
    OPERATIONS(type, OnClick_Refresh, OnClick_SearchGuild, OnClick_CreateGuild);
}

void Popup_GuildJoin::OnCreated()
{
    inputField->Submitted.Add(this, [this](const std::string&) { OnClick_SearchGuild(); });
}

void Popup_GuildJoin::OnShown()
{
    inputField->SetSilently("");
    // Clears the rows of the last visit. Show also switches oEmpty on for an empty list, which is
    // why it is switched off again after this.
    Show({});
    oEmpty->SetActive(false); // whether there are any isn't known yet
    OnClick_Refresh();
}

void Popup_GuildJoin::OnEnabled()
{
    EventManager::Listen(UEventType::GuildChanged, this, &Popup_GuildJoin::OnGuildChanged);
}

// The player has founded a guild, or a master has let him in.
void Popup_GuildJoin::OnGuildChanged()
{
    // The event alone doesn't mean that he is in a guild; without one in the cache the popup stays
    // open.
    if (!GuildCache::Get())
        return;
    // The form for founding may still be open as well, and is of no more use.
    PopUpManager::HidePopup(PopUpState::Popup_GuildCreate);
    HideUI();
}

void Popup_GuildJoin::OnClick_Refresh()
{
    // A refresh during a list or a search is ignored, as two tasks at once would both change the
    // rows, and two lists also _allGuilds and _nextPage.
    if (loading.IsDone())
        loading = Run(PrefetchPages());
}

Task<> Popup_GuildJoin::PrefetchPages()
{
    // A negative time means that nothing has been read yet. Refreshes after 100 and 200 seconds
    // add to the known guilds; one after 300 seconds drops them and starts at the first page.
    if (_cacheTime < 0 || Time::RealNow() - _cacheTime >= CACHE_SECONDS) {
        _allGuilds.clear();
        _nextPage.clear();
        _cacheTime = Time::RealNow();
    }
    std::optional<API::GuildPage> read;
    {
        // One wait covers all the pages and ends with this block, before the rows are drawn.
        const NetworkWait wait;
        // Ends the loop if a key comes back within one refresh. Starting at a, if a leads to b and
        // b to itself, two pages are read and the third round doesn't begin.
        std::set<std::string> visited;
        for (int page = 0; page < MAX_PREFETCH_PAGE && visited.insert(_nextPage).second; ++page) {
            // A failed read leaves _nextPage as it was, so the next refresh asks for that page
            // again unless the cache has expired. The guilds read before it are kept and shown.
            read = co_await API::GetGuildList(_nextPage);
            if (!read)
                break;
            _nextPage = read->firstKey;
            // Guilds are keyed by inDate, so one that is read again replaces its older record and
            // isn't listed twice.
            for (GuildInfo& guild : read->guilds)
                _allGuilds.insert_or_assign(guild.inDate, std::move(guild));
            if (read->guilds.empty() || _nextPage.empty())
                break;
        }
    }
    ShowRandomWindow();
    if (!read) {
        oEmpty->SetActive(false); // there may be guilds all the same
        ShopHelper::NetworkError();
    }
}

void Popup_GuildJoin::ShowRandomWindow()
{
    // Pointers into the map are enough here, since _allGuilds doesn't change before the picked
    // guilds are copied into shown.
    std::vector<const GuildInfo*> withRoom;
    for (const auto& [inDate, guild] : _allGuilds)
        if (guild.memberCount < guild.maxMemberCount)
            withRoom.push_back(&guild);
    const int all = static_cast<int>(withRoom.size());
    std::vector<GuildInfo> shown;
    // Of 250 guilds with room 100 are asked for, of 30 all 30.
    for (const int picked : MainUiHelper::PickRand(all, std::min(all, DISPLAY_COUNT)))
        shown.push_back(*withRoom[static_cast<size_t>(picked)]);
    Show(shown);
}

void Popup_GuildJoin::Show(const std::vector<GuildInfo>& guilds)
{
    ShowRows(listElements, guilds, [this](UiGuildElement& row, const GuildInfo& guild) {
        row.SetGuild(guild, [this](const std::string& guildInDate) {
            // Asked at the click and not when the row is drawn, because the day or the cooldown
            // may have changed in between.
            if (MayJoin())
                Run(Join(guildInDate), Alive);
        });
    });
    oEmpty->SetActive(guilds.empty());
}

void Popup_GuildJoin::OnClick_SearchGuild()
{
    const std::string name(Trim(inputField->Text()));
    if (!name.empty() && loading.IsDone())
        loading = Run(Search(name));
}

Task<> Popup_GuildJoin::Search(std::string name)
{
    std::optional<std::vector<GuildInfo>> found;
    {
        const NetworkWait wait;
        // The exact name is tried first and gives a single row. Only without a hit does
        // SearchGuilds decide, and if that gets no answer either, the rows stay as they are.
        const std::optional<GuildInfo> guild = co_await API::GetGuildInfoByName(name);
        if (guild)
            found = {*guild};
        else
            found = co_await API::SearchGuilds(name);
    }
    if (!found) // no answer
        co_return;
    // The finds aren't filtered by room as the random list is, so a full guild can appear; its row
    // then refuses the join.
    Show(*found);
    oEmpty->SetActive(false); // which would say that there are no guilds
    if (found->empty())
        Toast("Str_GuildSearchEmpty");
}

Task<> Popup_GuildJoin::Join(std::string guildInDate)
{
    static const Reasons kReasons = {{403, "Str_GuildJoinForbidden"},
                                     {404, "Str_GuildNotFound"},
                                     {409, "Str_GuildAlreadyRequested"},
                                     {412, "Str_GuildAlreadyJoined"},
                                     {429, "Str_GuildMemberFull"}};
    const ApiCallBack done = co_await Waiting(API::JoinGuild(guildInDate));
    if (done.success) {
        Toast("Str_GuildApplySuccess");
        // Closes without a look at GuildCache, since a master may still have to let the player in.
        HideUI();
    } else
        TellFailure(done, kReasons);
}

void Popup_GuildJoin::OnClick_CreateGuild()
{
    if (MayJoin())
        PopUpManager::ShowPopUp(PopUpState::Popup_GuildCreate);
}

// ---- A new one

void Popup_GuildCreate::Describe(TypeBuilder<Popup_GuildCreate>& type)
{
    FIELDS(type, inputField, price);
    OPERATIONS(type, OnClick_CreateGuild);
}

void Popup_GuildCreate::OnShown()
{
    inputField->SetSilently("");
    price->SetPrice(RewardType::Dia, GuildRules::GUILD_CREATE_COST);
}

void Popup_GuildCreate::OnClick_CreateGuild()
{
    const std::string name(Trim(inputField->Text()));
    // Checked before the question, so that he isn't asked to confirm what can't go ahead.
    if (name.empty() || !ShopHelper::CanPay(RewardType::Dia, GuildRules::GUILD_CREATE_COST))
        return;
    // The name is escaped only for the question, where markup in it could change the text; Found
    // sends it as typed, without the outer spaces. The callback holds its own copy because the
    // answer comes after this method has returned.
    Popup_Common::Ask(
        Format(Lan::Get("Str_GuildCreateConfirm"), Format("{0:N0}", GuildRules::GUILD_CREATE_COST), EscapeMarkup(name)),
        IfAlive(this, [this, name] { Run(Found(name), Alive); }));
}

Task<> Popup_GuildCreate::Found(std::string name)
{
    static const Reasons kReasons = {
        {403, "Str_GuildCreateForbidden"}, {409, "Str_GuildNameDuplicate"}, {412, "Str_NickWarning"}};
    const ApiCallBack done = co_await Waiting(API::CreateGuild(name));
    if (!done.success) {
        TellFailure(done, kReasons);
        co_return;
    }
    // This popup isn't hidden here: Popup_GuildJoin does it in OnGuildChanged, once the guild is
    // in GuildCache.
    Toast("Str_GuildCreateSuccess");
}
