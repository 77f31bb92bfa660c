#include "lobby/chat/chat_popup_controller.h"

#include "core/popups/toast_manager.h"
#include "core/widgets/ui_button.h"
#include "engine/input/first_look.h"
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

bool IsUpToDate() // the selected conversation. Its partner may have lifted his block meanwhile.
{
    return GameChatSession::HasSelectedWhisperTarget_Game() &&
           !GameChatSession::SelectedWhisperHistoryNeedsRefresh_Game() &&
           GameChatSession::SelectedWhisperSendRestriction_Game() == 0;
}

} // namespace

std::string ChatPopupController::NameOf(std::string_view nickname)
{
    std::string name = GameChatSession::GetSafeDisplayText(nickname);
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
    for (size_t i = 0; i < tabs.size(); ++i) {
        const auto tabChannel = static_cast<VisibleChannel>(i);
        Object* category = object->FindBelow(TabOf(tabChannel).category);
        if (!category)
            continue;
        Label* label = category->GetBelow<Label>();
        tabs[i] = {category, label, label->color};
        category->Get<Button>()->SetAction([this, tabChannel] { SelectChannel(tabChannel); });
    }
    if (indicator && tabs[0].category)
        indicatorOffset = indicator->LocalPosition() - tabs[0].category->LocalPosition();

    list = AddTo<ChatMessageList>(*object, "MessageScroll");
    composer = AddTo<ChatComposer>(*object, "InputBar");
    picker = object->GetBelow<ChatChannelPicker>();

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
    GameChatSession::RefreshAvailabilityFromProgress();
    if (!GameChatSession::CanShowChatUi_Game())
        return;
    UIPopUp::ShowUI();
    SelectChannel(VisibleChannel::Global);
    Connect();
}

void ChatPopupController::OnHidden()
{
    ++selections;
    picker->Close();
    composer->Unfocus();
    GameChatSession::SetWhisperConversationDesiredVisible_Game(false);
}

void ChatPopupController::CloseByBackKey()
{
    if (picker->IsOpen())
        picker->Close();
    else if (composer->IsFocused()) // the key has closed the keyboard
        composer->Unfocus();
    else
        HideUI();
}

void ChatPopupController::OnLateFrame()
{
    if (!GameChatSession::CanShowChatUi_Game())
        return HideUI();
    if (channel != VisibleChannel::Global && GameChatSession::IsBattleNoticeReadOnly_Game())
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

// ---- Tabs

void ChatPopupController::SelectChannel(VisibleChannel newChannel)
{
    if (newChannel != VisibleChannel::Global && GameChatSession::IsBattleNoticeReadOnly_Game())
        return;
    const bool isOther = newChannel != channel;
    channel = newChannel;
    if (chosen && chosen->channel != channel)
        chosen.reset();
    partner = GameChatSession::SelectedWhisperTargetUid_Game();
    ++selections;
    picker->Close();
    GameChatSession::SetWhisperConversationDesiredVisible_Game(channel == VisibleChannel::Whisper);
    GameChatSession::SetWhisperConversationVisible_Game(false); // until it has loaded
    if (isOther)
        list->StartAnew();
    else
        list->RequestRender();
    Refresh();
    if (isOther)
        composer->ForgetDrafts();
    MakeReady();
}

void ChatPopupController::Refresh()
{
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
        const bool isOpen = i == static_cast<size_t>(channel);
        label->text = TabOf(static_cast<VisibleChannel>(i)).label();
        label->color = isOpen ? kOpenLabel : color;
        category->Get<Button>()->interactable = i == 0 || !isReadOnly;
        if (isOpen && indicator)
            indicator->SetLocalPosition(category->LocalPosition() + indicatorOffset);
    }
    SetText(title, TabOf(channel).title());
    const int unread = GameChatSession::TotalUnreadWhispers_Game();
    SetText(unreadWhispers, CountText(unread));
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

std::function<bool()> ChatPopupController::StillOpen()
{
    return [self = Ref(this), selection = selections] {
        return self && self->ActiveAndEnabled() && self->selections == selection;
    };
}

bool ChatPopupController::IsSending() const
{
    return composer->IsSending();
}

ChatPopupController::Choice::Choice(ChatPopupController& window, std::optional<ChatReaders> partner) : chat(window)
{
    ++window.choices;
    if (partner)
        window.chosen = std::move(partner);
    readers = window.Readers();
    window.Refresh();
}

ChatPopupController::Choice::~Choice()
{
    if (!chat)
        return;
    if (--chat->choices == 0)
        chat->chosen.reset();
    chat->Refresh();
}

void ChatPopupController::Choice::TellFailure(const std::string& text) const
{
    ToastManager::SetText(text);
    chat->composer->TakeLinesBack(readers);
}

Task<> ChatPopupController::Connect()
{
    if (!GameChatSession::IsEnabled())
        co_return;
    co_await GameChatSession::EnsureGlobalAsync();
    co_await GameChatSession::EnsureGuildAsync_Game();
    co_await GameChatSession::EnsureWhisperAsync_Game();
}

Task<> ChatPopupController::MakeReady()
{
    if (channel == VisibleChannel::Guild)
        co_await GameChatSession::EnsureGuildAsync_Game();
    else if (channel == VisibleChannel::Coop)
        co_await GameChatSession::EnsureCoopAsync_Game();
    else if (channel == VisibleChannel::Whisper)
        co_await ShowConversation();
}

// A conversation on the screen counts as read, so it is first brought up to date.
Task<> ChatPopupController::ShowConversation()
{
    const Ref<ChatPopupController> self(this);
    const std::function<bool()> isLookedAt = StillOpen();
    const bool isReady = co_await GameChatSession::EnsureWhisperAsync_Game();
    if (!isReady || !isLookedAt())
        co_return;
    const std::function<bool()> isTurn = [self] { return !self || !self->IsBusy() || IsUpToDate(); };
    co_await Until(isTurn);
    if (!isLookedAt())
        co_return;
    if (!GameChatSession::HasSelectedWhisperTarget_Game())
        if (const auto writer = GameChatSession::TryGetLatestUnreadWhisperTarget_Game()) {
            co_await OpenConversation(writer->UserId, writer->Nickname);
            co_return;
        }
    std::optional<Choice> refreshing; // he can write meanwhile
    if (GameChatSession::HasSelectedWhisperTarget_Game() && !IsUpToDate()) {
        refreshing.emplace(*this, ReadersOf(channel));
        const bool isFresh = co_await GameChatSession::RefreshSelectedWhisperConversationAsync_Game();
        if (!isFresh)
            co_return;
    }
    if (isLookedAt())
        GameChatSession::SetWhisperConversationVisible_Game(true);
}

Task<bool> ChatPopupController::OpenConversation(std::string uid, std::string nickname)
{
    if (Trim(uid).empty() || uid == OV::UserId())
        co_return false;
    const std::function<bool()> isLookedAt = StillOpen();
    const Choice choice(*this, ChatReaders{VisibleChannel::Whisper, uid, nickname});
    const bool isOpen = co_await GameChatSession::OpenWhisperConversationAsync_Game(uid, nickname);
    if (!isLookedAt())
        co_return false;
    if (!isOpen) {
        choice.TellFailure(GameChatSession::WhisperStatusText_Game());
        FirstLook::LookOnly(*composer->object); // a finger may still mean the partner's field
        co_return false;
    }
    if (channel != VisibleChannel::Whisper)
        SelectChannel(VisibleChannel::Whisper);
    composer->ForgetDrafts();
    GameChatSession::SetWhisperConversationVisible_Game(true);
    list->ScrollToBottom(true);
    composer->Focus();
    co_return true;
}

// ---- Changes

void ChatPopupController::OnGlobalChannel()
{
    const int number = GameChatSession::CurrentGlobalChannelNumber();
    if (number < 1) // the player is changing channels, and may come back to the same one
        return;
    const int before = std::exchange(globalNumber, number);
    if (number != before && channel == VisibleChannel::Global)
        list->StartAnew();
}

void ChatPopupController::OnWhispers()
{
    const std::string before = std::exchange(partner, GameChatSession::SelectedWhisperTargetUid_Game());
    if (partner == before || channel != VisibleChannel::Whisper)
        return;
    list->StartAnew();
}
