/*
 * Shows the guild's hall and keeps the guild badges up to date. ShowPage starts Refresh, which
 * renews GuildCache and calls UpdateUi; this switches the view, fills GuildLobby from the cache
 * and recomputes the badges. GuildInfoUpdated leads to the same UpdateUi, so changes made
 * elsewhere appear as well. GuildLobby follows the chat on its own and previews the latest line.
 */
#include "lobby/guilds/page_guild.h"

#include "core/badges/ui_ticker.h"
#include "core/events/event_manager.h"
#include "core/local/brand_new.h"
#include "core/local/local_saving.h"
#include "core/platform/server_clock.h"
#include "core/popups/popup_manager.h"
#include "core/popups/popup_state.h"
#include "core/popups/toast_manager.h"
#include "core/widgets/guild_pictures.h"
#include "engine/templates/type_builder.h"
#include "lobby/chat/chat_popup_controller.h"
#include "lobby/frame/lobby.h"
#include "lobby/frame/unlocks.h"
#include "lobby/guilds/guild_role.h"
#include "rules/main_ui_helper.h"
#include "rules/save/counter_types.h"
#include "rules/save/server_data.h"
#include "rules/text/lan.h"
#include "session/api/guild_actions.h"
#include "session/api/guilds.h"
#include "session/chat/chat_manager.h"
#include "session/chat/game_chat_session.h"

const AtStart pageGuild{[] {
    Types::Add<GuildLobby, Page_Guild>();
    // CheckTicker is static, so the lobby can update the badges without an instance of this page.
    Lobby::CheckTickers.Add(Page_Guild::CheckTicker);
}};

// ---- The hall

void GuildLobby::Describe(TypeBuilder<GuildLobby>& type)
{
    FIELDS(type, guildName, guildMemberCount, guildLevel, tChatPreview, flag, imageStatue, imageProfile, imageGround);
    OPERATIONS(type, OnClick_GuildChat);
}

void GuildLobby::OnCreated()
{
    ChatManager& chat = ChatManager::instance();
    chat.OnHistoryLoaded.Add(this, [this] { ShowLastMessage(); });
    chat.OnMessageReceived.Add(this, [this](const ChatMessageData& message) { ShowMessage(message); });
}

void GuildLobby::OnEnabled()
{
    ChatManager::instance().JoinGuildChannel();
    // Shows what the history already holds; the handlers set in OnCreated replace it when the
    // history or a new line arrives.
    ShowLastMessage();
}

void GuildLobby::SetGuildInfo(const GuildInfo& guild)
{
    guildName->text = guild.guildName;
    guildMemberCount->text = Format(Lan::Get("Str_GuildMemberCount"), guild.memberCount, guild.maxMemberCount);
    guildLevel->text = MainUiHelper::GetLvString(guild.level, 70);
    GuildPictures::ApplyFlag(*flag, guild.countryCode);
    // Null stands for a guild without statue data. The pointer refers into guild and is used just
    // for the calls below.
    const GuildStatueData* collection = guild.statueData ? &*guild.statueData : nullptr;
    GuildPictures::ApplyToImage(*imageStatue, collection, GuildCollectionSort::Statue);
    GuildPictures::ApplyToImage(*imageProfile, collection, GuildCollectionSort::Profile);
    GuildPictures::ApplyToImage(*imageGround, collection, GuildCollectionSort::Azit);
}

void GuildLobby::ShowLastMessage()
{
    const std::vector<ChatMessageData>& lines = ChatManager::instance().messageHistory();
    if (lines.empty())
        tChatPreview->text = ChatManager::Connected() ? Lan::Get("Str_ChatGuildNoMessages") : ""; // else nobody knows
    else
        ShowMessage(lines.back());
}

void GuildLobby::ShowMessage(const ChatMessageData& message)
{
    tChatPreview->text = message.isSystem ? message.message : message.nickname + " : " + message.message;
}

void GuildLobby::OnClick_GuildChat()
{
    // Brings the availability up to date before it is asked for in the next line.
    GameChatSession::RefreshAvailabilityFromProgress();
    if (!GameChatSession::CanShowChatUi_Game()) {
        const bool isOff = !LocalSaving::GetOption().chat;
        return Toast(isOff ? "Str_ChatSwitchedOff" : "Str_ChatLoginRequired");
    }
    // The cast gives null if no popup came up or it is of another class, and then the tap does
    // nothing more.
    if (auto* chat = dynamic_cast<ChatPopupController*>(PopUpManager::ShowPopUp(PopUpState::Popup_Chatting)))
        chat->OpenGuild();
}

// ---- The page

void Page_Guild::Describe(TypeBuilder<Page_Guild>& type)
{
    FIELDS(type, view, guildLobby);
}

void Page_Guild::OnEnabled()
{
    LobbyPage::OnEnabled();
    EventManager::Listen(UEventType::GuildInfoUpdated, this, &Page_Guild::UpdateUi);
}

void Page_Guild::ShowPage(int newSort, float scrollPosition)
{
    using enum PopUpState;
    // newSort is the index: 1 opens the daily check, 2 the dungeon, 3 the shop. With 0, a negative
    // or a larger number the page opens alone.
    constexpr PopUpState kPlaces[] = {None, Popup_GuildDailyCheck, Popup_GuildDungeon, Popup_GuildShop};
    LobbyPage::ShowPage(newSort, scrollPosition);
    if (newSort > 0 && newSort < std::ssize(kPlaces)) // missions lead there
        PopUpManager::ShowPopUp(kPlaces[newSort]);
    // While one refresh is running, showing the page again doesn't start a second one.
    if (refreshing.IsDone())
        refreshing = Run(Refresh());
}

Task<> Page_Guild::Refresh()
{
    {
        // Declared in its own block so that the wait ends with the request, before the page is
        // drawn. With a guild in the cache the hall stays usable meanwhile.
        std::optional<NetworkWait> wait; // only without a guild on the screen
        if (!GuildCache::Get())
            wait.emplace();
        co_await API::RefreshGuildCache();
    }
    GuildCache::CheckLevelUp();
    UpdateUi();
    // Not awaited: the page is already drawn and doesn't depend on the answer.
    API::UpdateMyGuildActivity();
}

void Page_Guild::UpdateUi()
{
    const GuildInfo* guild = GuildCache::Get();
    view->Set(guild);
    if (guild) {
        // Has to precede CheckTicker below, which asks the same record whether something in the
        // collection is new.
        if (guild->statueData)
            LocalSaving::GetBrandNew().InitGuildCollectionIfNeeded(*guild->statueData);
        guildLobby->SetGuildInfo(*guild);
    }
    CheckTicker(ServerClock::Now());
}

// ---- Badges

void Page_Guild::CheckTicker(DateTime serverTime)
{
    // Without membership each badge is set to off rather than left as it was, so none outlives
    // leaving the guild. It also guards the access to GuildCache::Get() for the applicants.
    const bool isMember = Unlocks::IsOpen(PageType::Guild) && GuildCache::Get();
    const auto hasNews = [](QuestSort sort) { return QuestData::info().GetQuest(sort)->IsTicker(); };
    UiTicker::SetTicker(TickerType::GuildMission, isMember && hasNews(QuestSort::Guild));
    UiTicker::SetTicker(TickerType::GuildDailyMission, isMember && hasNews(QuestSort::GuildDaily));
    UiTicker::SetTicker(TickerType::GuildCollection, isMember && HasNewGuildCollection());
    UiTicker::SetTicker(TickerType::GuildDailyCheck,
                        isMember && CostData::info().GetTimerCount(TimerType::GuildDailyCheck, serverTime) < 1);
    UiTicker::SetTicker(TickerType::GuildApplicant,
                        isMember && GuildRole::IsMasterOrVice() && GuildCache::Get()->applicantCount > 0);
}

std::optional<GuildCollectionSort> Page_Guild::FindNewGuildCollection()
{
    using enum GuildCollectionSort;
    const GuildInfo* guild = GuildCache::Get();
    const auto isNew = [](const GuildCollectionItem& item) {
        return item.l >= 1 && LocalSaving::GetBrandNew().IsGuildCollectionNew(item.t);
    };
    // The order decides: with news in both Statue and Azit the result is Statue. Without a guild
    // or statue data the result is empty.
    for (const GuildCollectionSort sort : {Statue, Profile, Azit})
        if (guild && guild->statueData && std::ranges::any_of(guild->statueData->GetList(sort), isNew))
            return sort;
    return {};
}
