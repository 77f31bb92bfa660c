/*
 * Runs the chat window: what is open, for whom the player writes, and when the parts have to read
 * the session again. SelectChannel works out the readers and hands them to WriteTo, which stores
 * them, opens or leaves the whisper conversation, refreshes the window and has the list drawn.
 * Changes in the session take a shorter way, through Refresh and a queued render, and only while
 * the window is active. A partner known by name alone gets his id later from LookForPartner, which
 * runs beside all this and must check that he is still the one wanted.
 */
#include "lobby/chat/chat_popup_controller.h"

#include "core/popups/toast_manager.h"
#include "core/widgets/ui_button.h"
#include "engine/lists.h"
#include "engine/text/strings.h"
#include "engine/widgets/parts.h"
#include "lobby/chat/chat_channel_picker.h"
#include "lobby/chat/chat_composer.h"
#include "lobby/chat/chat_layout.h"
#include "lobby/chat/chat_message_list.h"
#include "rules/text/lan.h"
#include "session/chat/game_chat_session.h"
#include "session/ov/ov.h"

namespace {

const AtStart chatPopup{[] { Types::Add<ChatPopupController>(); }};

constexpr Color kOpenLabel{1, 1, 1};

template <class T>
Ref<T> AddTo(Object& window, std::string_view part)
{
    Object* found = window.FindBelow(part);
    return found ? &found->GetOrAdd<T>() : nullptr;
}

} // namespace

std::string ChatPopupController::NameOf(std::string_view nickname)
{
    std::string name = GameChatSession::GetSafeDisplayText(nickname);
    // Trimming only decides whether there is anything to see; the name itself is returned as it
    // was. One of nothing but spaces gets the general name.
    return Trim(name).empty() ? Lan::Get("Str_ChatAdventurer") : name;
}

void ChatPopupController::OnCreated()
{
    CompleteChatLayout(*object);
    if (const Object* backdrop = object->FindBelow("Backdrop"))
        backdrop->Get<Button>()->AddAction([this] { HideUI(); });
    if (const Object* found = object->FindBelow("Title"))
        title = found->Get<Label>();
    if (const Object* found = object->FindBelow("UnreadWhispers"))
        unreadWhispers = found->GetBelow<Label>();
    indicator = object->FindBelow("SelectionIndicator");
    // The index is the value of VisibleChannel, here and in ShowTabs, so the tabs have to stay in
    // the order of that enum.
    for (size_t i = 0; i < tabs.size(); ++i) {
        const auto tabChannel = static_cast<VisibleChannel>(i);
        Object* category = object->FindBelow(TabOf(tabChannel).category);
        if (!category)
            continue;
        Label* label = category->GetBelow<Label>();
        // The label's own colour is kept for when the tab isn't open, since ShowTabs overwrites
        // it.
        tabs[i] = {category, label, label->color};
        category->Get<Button>()->SetAction([this, tabChannel] { SelectChannel(tabChannel); });
    }
    // The template has to show the indicator at the first tab. If it stands 10 to the right of
    // that one, it is put at 210 for a tab at 200.
    if (indicator && tabs[0].category)
        indicatorOffset = indicator->LocalPosition() - tabs[0].category->LocalPosition();

    // Both parts have to exist in the window: AddTo gives null for a missing one, and the list and
    // composer are used without a check.
    list = AddTo<ChatMessageList>(*object, "MessageScroll");
    composer = AddTo<ChatComposer>(*object, "InputBar");
    picker = object->GetBelow<ChatChannelPicker>();

    // A hidden window skips the event, and catches up when ShowUI selects a channel. `read` comes
    // before Refresh, so that what it changes in the readers is shown at once. Several events in a
    // frame cost the list one render.
    const auto onChange = [this](Event<>& event, void (ChatPopupController::*read)()) {
        event.Add(this, [this, read] {
            if (!ActiveAndEnabled())
                return;
            if (read)
                (this->*read)();
            Refresh();
            list->RequestRender();
        });
    };
    onChange(GameChatSession::EnabledChanged, nullptr);
    onChange(GameChatSession::MessagesChanged, nullptr);
    onChange(GameChatSession::StatusChanged, nullptr);
    onChange(GameChatSession::CoopChanged_Game, nullptr);
    onChange(GameChatSession::GuildChanged_Game, nullptr);
    onChange(GameChatSession::BattleNoticesChanged_Game, nullptr);
    onChange(GameChatSession::GlobalChannelChanged, &ChatPopupController::OnGlobalChannel);
    onChange(GameChatSession::WhisperChanged_Game, &ChatPopupController::OnWhispers);
}

// ---- Life

void ChatPopupController::ShowUI()
{
    // Brought up to date first, as the check below depends on it.
    GameChatSession::RefreshAvailabilityFromProgress();
    if (!GameChatSession::CanShowChatUi_Game())
        return;
    UIPopUp::ShowUI();
    SelectChannel(VisibleChannel::Global);
    // Not waited for, so the window is there before the session has answered.
    Connect();
}

void ChatPopupController::OnHidden()
{
    picker->Close();
    composer->Unfocus();
    // A conversation that was open is no longer wanted on the screen.
    GameChatSession::SetWhisperConversationDesiredVisible_Game(false);
}

void ChatPopupController::CloseByBackKey()
{
    // Each press undoes one thing: first the picker closes, then the typing ends, and only then
    // does the window go.
    if (picker->IsOpen())
        picker->Close();
    else if (composer->IsFocused()) // the key has closed the keyboard
        composer->Unfocus();
    else
        HideUI();
}

void ChatPopupController::OnLateFrame()
{
    // Asked in each frame, so the window also closes when the chat becomes unavailable while it is
    // open.
    if (!GameChatSession::CanShowChatUi_Game())
        return HideUI();
    // Battle notices leave only the global tab, and WriteTo refuses the others meanwhile.
    if (Channel() != VisibleChannel::Global && GameChatSession::IsBattleNoticeReadOnly_Game())
        SelectChannel(VisibleChannel::Global);
    GameChatSession::RefreshChatRateLimitFeedback_Game();
}

void ChatPopupController::ShowExample()
{
    if (!IsActive()) { // it didn't open, as nobody is signed in
        GameChatSession::SetEnabled(true);
        UIPopUp::ShowUI();
        SelectChannel(VisibleChannel::Global);
    }
    // Each line is a millisecond later than the one before, so they have different keys and a
    // clear order. They are raised as the service's own messages are, and take the same way to the
    // list.
    int64_t time = Time::UtcMilliseconds();
    const auto say = [&time](const std::string& uid, const char* nickname, const char* text, int hero) {
        OV::OnChatMessage.Raise({.Channel = ChatRules::kGlobal,
                                 .Uid = uid,
                                 .Nickname = nickname,
                                 .Text = text,
                                 .UnixMs = ++time,
                                 .GlobalChannelNumber = 0,
                                 .SourceLanguage = "",
                                 .GuildId = "",
                                 .HeroId = hero});
    };
    say("a", "초록모자", "안녕하세요! 다들 몇 스테이지인가요?", 101);
    say(OV::UserId(), "Me", "47. That boss with his three stones has kept me for days, and my hero is still too slow",
        102);
    say("b", "さくら", "一緒に遊びませんか？ 131234", 104);
    say(std::string(GameChatSession::SystemMessageUid), "", "서버 점검이 곧 시작됩니다.", 0);
}

// ---- For whom the player writes

void ChatPopupController::SelectChannel(VisibleChannel channel)
{
    if (channel != VisibleChannel::Whisper)
        return WriteTo({channel});
    // Who has written last counts only while no partner is selected; otherwise an unread whisper
    // from somebody else doesn't replace him. With neither, the target stays empty, which
    // OnWhispers takes as idle.
    const auto writer = GameChatSession::TryGetLatestUnreadWhisperTarget_Game();
    if (writer && !GameChatSession::HasSelectedWhisperTarget_Game())
        WriteTo({channel, writer->UserId, writer->Nickname});
    else
        WriteTo({channel, GameChatSession::SelectedWhisperTargetUid_Game(),
                 GameChatSession::SelectedWhisperTargetNickname_Game()});
}

void ChatPopupController::WriteTo(ChatReaders newReaders)
{
    if (newReaders.channel != VisibleChannel::Global && GameChatSession::IsBattleNoticeReadOnly_Game())
        return;
    const ChatReaders before = std::exchange(readers, std::move(newReaders));
    picker->Close();
    // Comes before Refresh, which takes the nickname from the session's selected partner.
    ShowConversation();
    Refresh();
    // Compared only after Refresh has filled in what the caller left out. Choosing the guild tab
    // again starts with an empty id, gets the guild's, and so equals what was there before: the
    // list keeps its place and doesn't jump to the end.
    if (before == readers)
        list->RequestRender();
    else
        list->StartAnew();
    if (Channel() == VisibleChannel::Guild)
        GameChatSession::EnsureGuildAsync_Game();
    else if (Channel() == VisibleChannel::Coop)
        GameChatSession::EnsureCoopAsync_Game();
    else if (readers.IsName())
        looking = LookForPartner();
}

// ---- What the window shows

void ChatPopupController::Refresh()
{
    // Read anew each time, as the player's guild can change while its tab is open.
    if (Channel() == VisibleChannel::Guild)
        readers.id = OV::GuildId();
    else if (IsSelected(readers)) // he may have a new name
        readers.nickname = GameChatSession::SelectedWhisperTargetNickname_Game();
    ShowTabs();
    composer->Refresh();
    picker->Refresh();
}

void ChatPopupController::ShowTabs()
{
    const bool isReadOnly = GameChatSession::IsBattleNoticeReadOnly_Game();
    for (size_t i = 0; i < tabs.size(); ++i) {
        auto& [category, label, color] = tabs[i];
        if (!category)
            continue;
        const bool isOpen = i == static_cast<size_t>(Channel());
        label->text = TabOf(static_cast<VisibleChannel>(i)).label();
        label->color = isOpen ? kOpenLabel : color;
        // The first tab is the global one, which stays open to him even when read-only.
        category->Get<Button>()->interactable = i == 0 || !isReadOnly;
        if (isOpen && indicator)
            indicator->SetLocalPosition(category->LocalPosition() + indicatorOffset);
    }
    SetText(title, TabOf(Channel()).title());
    const int unread = GameChatSession::TotalUnreadWhispers_Game();
    SetText(unreadWhispers, CountText(unread));
    // The whole badge is hidden at zero, not just its number.
    if (unreadWhispers)
        unreadWhispers->object->Parent()->SetActive(unread > 0);
}

void ChatPopupController::ScrollToBottom()
{
    list->ScrollToBottom(false);
}

void ChatPopupController::CloseChannelPicker()
{
    picker->Close();
}

void ChatPopupController::EndTyping()
{
    composer->Unfocus();
}

// ---- Asking the session

Task<> ChatPopupController::Connect()
{
    if (!GameChatSession::IsEnabled())
        co_return;
    // One after the other, with the global channel first, as that is the tab the window opens
    // with. No member is used after a wait, so it doesn't matter if the window is gone by then.
    co_await GameChatSession::EnsureGlobalAsync();
    co_await GameChatSession::EnsureGuildAsync_Game();
    co_await GameChatSession::EnsureWhisperAsync_Game();
}

Task<> ChatPopupController::LookForPartner()
{
    // The search may outlast the window, so `self` has to be tested before any member is touched.
    // `sought` is a copy, since the readers can change during the wait.
    const Ref<ChatPopupController> self(this);
    const ChatReaders sought = readers;
    const FoundPartner found = co_await FindPartner(sought.nickname);
    if (!self || !readers.id.empty() || !(readers == sought)) // he has chosen somebody else since
        co_return;
    readers.id = found.id;
    readers.isNobody = found.isNobody;
    // Even a failed search is shown. The readers may then still be a mere name, and OnWhispers can
    // start another one.
    Refresh();
    if (found.trouble)
        Toast(found.trouble);
    else
        ShowConversation();
}

// Selects it at once. On the screen it counts as read, so it is first brought up to date.
Task<> ChatPopupController::ShowConversation()
{
    // Without an id there is no conversation to open yet; LookForPartner comes back here once it
    // has searched without trouble.
    const bool isWanted = ActiveAndEnabled() && Channel() == VisibleChannel::Whisper && !readers.id.empty();
    GameChatSession::SetWhisperConversationDesiredVisible_Game(isWanted);
    // Wanted and visible are told apart: it is wanted from now on, but visible only once it has
    // loaded, so lines that aren't there yet don't count as read.
    GameChatSession::SetWhisperConversationVisible_Game(false);
    if (!isWanted)
        co_return;
    const bool isLoaded = co_await GameChatSession::OpenWhisperConversationAsync_Game(readers.id, readers.nickname);
    if (isLoaded)
        GameChatSession::SetWhisperConversationVisible_Game(true);
}

// ---- Changes

void ChatPopupController::OnGlobalChannel()
{
    const int number = GameChatSession::CurrentGlobalChannelNumber();
    if (number < 1) // the player is changing channels, and may come back to the same one
        return;
    // The number is noted on other tabs, too. Going from 3 through 0 back to 3 leaves the list
    // alone, while 3, 0, 5 starts it anew if the global tab is open.
    const int before = std::exchange(globalNumber, number);
    if (number != before && Channel() == VisibleChannel::Global)
        list->StartAnew();
}

// A new search needs the last one to have ended, so that a burst of whispers doesn't start several
// at once.
void ChatPopupController::OnWhispers()
{
    // Idle means the whisper tab without a partner or a name. An open picker counts as the player
    // choosing for himself, and nobody is chosen for him.
    const bool isIdle = readers == ChatReaders{VisibleChannel::Whisper} && !picker->IsOpen();
    if (isIdle && GameChatSession::TotalUnreadWhispers_Game() > 0)
        SelectChannel(VisibleChannel::Whisper); // with who has written
    // He wasn't found, as without a connection, but by now there are lines of that name.
    if (readers.IsName() && looking.IsDone() &&
        Contains(GameChatSession::GetWhisperConversations_Game(), readers.nickname,
                 &WhisperConversationSummary_Game::TargetNickname))
        looking = LookForPartner();
}
