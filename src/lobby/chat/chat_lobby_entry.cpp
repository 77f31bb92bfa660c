/*
 * Runs the chat bar of the lobby, which shows the newest line and the number of unread whispers
 * and opens the chat window. Session events lead to RefreshUnread, which sets the texts and ends
 * in RefreshVisibility. That one shows or folds the bar and has it placed at the guide mission. A
 * change of the chat option or of the session's enabled state needs only the second step.
 */
#include "lobby/chat/chat_lobby_entry.h"

#include "core/events/event_manager.h"
#include "core/popups/popup_manager.h"
#include "core/popups/popup_state.h"
#include "core/popups/toast_manager.h"
#include "engine/text/strings.h"
#include "lobby/chat/chat_popup_controller.h"
#include "rules/text/lan.h"
#include "session/chat/chat_manager.h"
#include "session/chat/game_chat_session.h"

namespace {

const AtStart entry{[] { Types::Add<ChatLobbyEntry_Game>(); }};

} // namespace

void ChatLobbyEntry_Game::Describe(TypeBuilder<ChatLobbyEntry_Game>& type)
{
    FIELDS(type, visibility, guideMissionGap, button, label, unreadLabel);
    OPTIONAL_FIELDS(type, guideMission);
}

void ChatLobbyEntry_Game::OnCreated()
{
    // Read before RefreshVisibility can set the height to 0, or the bar could not be unfolded to
    // its full size again.
    expandedHeight = object->Get<RectTransform>()->Size().y;
    button->AddAction([this] { Open(); });
    // The label shows lines from the chat, so markup in them stays plain text.
    label->rich = false;
    GameChatSession::EnabledChanged.Add(this, [this] { RefreshVisibility(); });
    for (Event<>* event :
         {&GameChatSession::WhisperChanged_Game, &GameChatSession::MessagesChanged, &GameChatSession::StatusChanged,
          &GameChatSession::GuildChanged_Game, &GameChatSession::BattleNoticesChanged_Game})
        event->Add(this, [this] { RefreshUnread(); });
}

void ChatLobbyEntry_Game::OnEnabled()
{
    ChatManager::instance().Init();
    EventManager::Listen(UEventType::OptionChanged, this, &ChatLobbyEntry_Game::OnOptionChanged);
    RefreshVisibility();
    RefreshUnread();
}

void ChatLobbyEntry_Game::OnOptionChanged(OptionType option)
{
    if (option == OptionType::Chat)
        RefreshVisibility();
}

void ChatLobbyEntry_Game::RefreshVisibility()
{
    const bool isShown = GameChatSession::CanShowChatUi_Game();
    // The bar is folded and made invisible, but its object stays active. The height comes before
    // the placing, which reckons from the rectangle's upper edge.
    object->Get<RectTransform>()->SetHeight(isShown ? expandedHeight : 0);
    UpdateGuideMissionPosition();
    visibility->alpha = isShown ? 1.0f : 0.0f;
    visibility->interactable = visibility->hits = isShown;
    unreadLabel->object->Parent()->SetActive(isShown && GameChatSession::TotalUnreadWhispers_Game() > 0);
}

void ChatLobbyEntry_Game::RefreshUnread()
{
    const std::string newest = GameChatSession::PreviewText();
    // A preview of nothing but spaces counts as none, and the bar invites to open the chat
    // instead.
    label->text = Trim(newest).empty() ? Lan::Get("Str_ChatOpen") : newest;
    unreadLabel->text = ChatPopupController::CountText(GameChatSession::TotalUnreadWhispers_Game());
    RefreshVisibility();
}

void ChatLobbyEntry_Game::UpdateGuideMissionPosition()
{
    if (!guideMission)
        return;
    // The mission may have another parent, so its corners are turned from world coordinates into
    // those of the bar's parent.
    const Transform& parent = object->Parent()->World();
    const auto corners = guideMission->Corners();
    const Vec2 bottomLeft = parent.Inverse(corners[0]), topLeft = parent.Inverse(corners[1]),
               topRight = parent.Inverse(corners[2]);
    // Below a visible mission the gap is kept; a hidden one gives up its place. With its bottom at
    // 100, its top at 180 and a gap of 10, the bar's upper edge is at 90 or at 180.
    const float top = guideMission->object->ActiveInHierarchy() ? bottomLeft.y - guideMissionGap : topLeft.y;
    auto& rect = *object->Get<RectTransform>();
    rect.SetWidth(topRight.x - topLeft.x);
    const Vec2 middle{(topLeft.x + topRight.x) / 2, top};
    // Takes off the distance from the pivot to the middle of the upper edge, read after the width
    // is set. With a centred pivot and a height of 60, an edge at 90 puts the pivot at 60.
    object->SetLocalPosition(middle - Vec2{rect.Local().Center().x, rect.Local().max.y});
}

void ChatLobbyEntry_Game::Open()
{
    // Availability is worked out anew before it is asked for, so that a tap doesn't go by an
    // outdated answer.
    GameChatSession::RefreshAvailabilityFromProgress();
    if (!GameChatSession::CanShowChatUi_Game())
        return Toast("Str_ChatLoginRequired");
    auto* chat = dynamic_cast<ChatPopupController*>(PopUpManager::ShowPopUp(PopUpState::Popup_Chatting));
    if (!chat || !GameChatSession::IsEnabled())
        return;
    // An unread whisper goes before guild news. If there is neither, the window stays as it
    // opened.
    if (const auto partner = GameChatSession::TryGetLatestUnreadWhisperTarget_Game())
        chat->OpenWhisper(partner->UserId, partner->Nickname);
    else if (GameChatSession::IsGuildPreviewLatest_Game())
        chat->OpenGuild();
}
