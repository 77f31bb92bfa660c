/*
 * Runs the list of global channels or whisper partners and the button that opens it. Open looks at
 * the chat's tab and starts ListChannels or ListConversations, which turn what the session knows
 * into entries. ShowList draws these and fits the panel to them, and a tap runs the entry's
 * choose. While the whisper list is open, each change of the whispers builds it again, and
 * partners remembers the order of the rows between two drawings. Refresh touches only the button.
 */
#include "lobby/chat/chat_channel_picker.h"

#include "core/popups/toast_manager.h"
#include "core/widgets/show_rows.h"
#include "engine/input/first_look.h"
#include "engine/text/strings.h"
#include "engine/widgets/parts.h"
#include "lobby/chat/chat_popup_controller.h"
#include "rules/text/as_seen.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"
#include "session/chat/game_chat_session.h"
#include "session/ov/ov.h"

namespace {

const AtStart picker{[] { Types::Add<ChatChannelPicker>(); }};

constexpr float kMostRows = 5.5f; // in view: half a row tells that there are more
constexpr size_t kLongestName = 40;
constexpr Color kOpenRow{1, 0.76f, 0.18f}, kOtherRow{0.48f, 0.44f, 0.69f}, kFullRow{0.3f, 0.27f, 0.42f};

// The arrow is added only where a list can be chosen from. Other tabs, and the global one while it
// is read-only for battle notices, show the plain label of their tab.
std::string PillText(const ChatReaders& readers)
{
    constexpr const char* kOpens = " ▼";
    const VisibleChannel channel = readers.channel;
    if (channel == VisibleChannel::Whisper) {
        // The name may be blank once it has been made fit for display. The button then asks for a
        // partner instead.
        const std::string partner = GameChatSession::GetSafeDisplayText(readers.nickname);
        return (IsBlank(partner) ? Lan::Get("Str_ChatWhisperSelectTarget") : partner) + kOpens;
    }
    if (channel != VisibleChannel::Global || GameChatSession::IsBattleNoticeReadOnly_Game())
        return TabOf(channel).label();
    if (GameChatSession::IsSwitchingGlobalChannel())
        return Lan::Get("Str_ChatMoving");
    const int number = GameChatSession::CurrentGlobalChannelNumber();
    const std::string text = Lan::Get("Str_ChatChannel");
    // A number below 1 stands for no channel, and shows as dots without an arrow.
    return number < 1 ? Format(text, "...") : Format(text, number) + kOpens;
}

} // namespace

void ChatChannelPicker::Describe(TypeBuilder<ChatChannelPicker>& type)
{
    FIELDS(type, scroll, search, nickname, status, rows);
    OPERATIONS(type, OnClick_Search);
}

void ChatChannelPicker::OnCreated()
{
    chat = object->GetAbove<ChatPopupController>();
    object->SetActive(false);
    // A template without this button leaves pill empty, and Refresh then does nothing. Open does
    // need pill, and within this class it is called only from the button's action.
    if (Object* button = object->Parent()->FindBelow("PartyChannel")) {
        pill = button->Get<Button>();
        pill->AddAction([this] { IsOpen() ? Close() : Open(); });
    }
    nickname->limit = kLongestName;
    nickname->Submitted.Add(this, [this](const std::string&) { OnClick_Search(); });
    // A closed list ignores the change, because Open loads the conversations anew.
    GameChatSession::WhisperChanged_Game.Add(this, [this] {
        if (IsOpen() && chat->Channel() == VisibleChannel::Whisper)
            ShowConversations("Str_ChatWhisperNoConversations");
    });
}

void ChatChannelPicker::Refresh()
{
    if (!pill)
        return;
    const VisibleChannel channel = chat->Channel();
    SetText(pill->object->GetBelow<Label>(), PillText(chat->Readers()));
    const bool canMove = GameChatSession::IsReady() && !GameChatSession::IsSwitchingGlobalChannel();
    // In all other tabs the button is only a label. During a switch of channels it is locked, so
    // that no second one can be started from the list.
    pill->interactable = (channel == VisibleChannel::Global && canMove) ||
                         (channel == VisibleChannel::Whisper && GameChatSession::IsEnabled());
}

// ---- The list

void ChatChannelPicker::Open()
{
    chat->EndTyping();               // so that the back key closes the list
    FirstLook::Begin(*pill->object); // which closes it again
    object->SetActive(true);
    object->SetAsLast();
    Run(chat->Channel() == VisibleChannel::Whisper ? ListConversations() : ListChannels());
}

void ChatChannelPicker::Close()
{
    FirstLook::Begin(*object);
    object->SetActive(false);
}

Task<> ChatChannelPicker::ListChannels()
{
    // Drawn without entries, the list shows only the loading text until the channels arrive.
    ShowList({}, "Str_ChatLoadingChannels");
    std::vector<ChatGlobalChannelInfo> channels = co_await GameChatSession::GetGlobalChannelsAsync();
    std::ranges::sort(channels, {}, &ChatGlobalChannelInfo::ChannelNumber);
    std::vector<Entry> entries;
    for (const auto& [number, population] : channels) {
        // A full channel shows a word instead of its count, and ShowList makes its row
        // unpressable.
        const bool isFull = population >= ChatRules::kMostPlayers;
        entries.push_back(
            {.name = Format(Lan::Get("Str_ChatChannel"), number),
             .note = isFull ? Lan::Get("Str_ChatChannelFull") : Format("{0}/{1}", population, ChatRules::kMostPlayers),
             .isOpen = number == GameChatSession::CurrentGlobalChannelNumber(),
             .isFull = isFull,
             .choose = [this, number = number] { MoveTo(number); }});
    }
    ShowList(entries, "Str_ChatNoOpenChannels");
}

Task<> ChatChannelPicker::ListConversations()
{
    // Forgetting the old order makes this a fresh list: ShowConversations then keeps the session's
    // order and stays at the top.
    partners.clear();
    // Shows at once what the session already has. The loading text appears only if that is
    // nothing, and the second call adds what the refresh has brought.
    ShowConversations("Str_ChatWhisperLoadingConversations");
    co_await GameChatSession::RefreshWhisperConversationsAsync_Game();
    ShowConversations("Str_ChatWhisperNoConversations");
}

// The newest is at the top when the list opens. From then on no row leaves its place under the finger: who is new comes
// above all others, and the list grows upwards.
void ChatChannelPicker::ShowConversations(const char* emptyKey)
{
    std::vector<WhisperConversationSummary_Game> list = GameChatSession::GetWhisperConversations_Game();
    // Known partners sort by their former place and new ones by -1. With A, B on show and B, C, A
    // coming in, the result is C, A, B. The sort is stable, so several new ones keep the session's
    // order among themselves.
    std::ranges::stable_sort(list, {}, [this](const WhisperConversationSummary_Game& one) {
        const auto place = std::ranges::find(partners, one.TargetUid);
        return place == partners.end() ? -1 : place - partners.begin();
    });
    // Must follow the sort, which still reads the old order. It empties partners for the loop to
    // refill, and is true if rows were on show before.
    const bool isRead = !std::exchange(partners, {}).empty();
    // The height hidden below the view, which stays the same when rows are added above. With an
    // overflow of 200 at 0.75 it is 150. If a new row makes the overflow 250, the position becomes
    // 150 / 250 = 0.6, and the same rows stay in view.
    const float below = scroll->Vertical() * scroll->Overflow().y;
    std::vector<Entry> entries;
    for (const auto& one : list) {
        partners.push_back(one.TargetUid);
        entries.push_back(
            {.name = ChatPopupController::NameOf(one.TargetNickname),
             .note = one.UnreadCount < 1 ? "" : ChatPopupController::CountText(one.UnreadCount),
             .isOpen = chat->Readers() == ChatReaders{VisibleChannel::Whisper, one.TargetUid, one.TargetNickname},
             .isFull = false,
             .choose = [this, uid = one.TargetUid, name = one.TargetNickname] { chat->OpenWhisper(uid, name); }});
    }
    ShowList(entries, emptyKey);
    // Only after ShowList, which goes to the top and lays out the new overflow. The lower bound of
    // 1 prevents a division by zero when all rows fit.
    if (isRead)
        scroll->SetVertical(below / std::max(scroll->Overflow().y, 1.0f));
}

void ChatChannelPicker::ShowList(const std::vector<Entry>& entries, const char* emptyKey)
{
    search->SetActive(chat->Channel() == VisibleChannel::Whisper);
    status->object->SetActive(entries.empty());
    status->text = Lan::Get(emptyKey);
    // The present channel or partner keeps its own colour even when full. Neither it nor a full
    // one can be pressed.
    ShowRows(rows, entries, [](UiSimple& row, const Entry& entry) {
        row.SetText(entry.isOpen ? entry.name + "  ✓" : entry.name);
        row.SetText2(entry.note);
        row.image->color = entry.isOpen ? kOpenRow : entry.isFull ? kFullRow : kOtherRow;
        row.object->Get<UiButton>()->interactable = !entry.isOpen && !entry.isFull;
        row.AddCallBack(entry.choose);
    });

    auto& panel = *object->Get<RectTransform>();
    const RectTransform& list = *scroll->content;
    // The sizes and row places read below are valid only after a layout with the new rows.
    LayoutNow(*object);
    const float frame = panel.Size().y - LocalRect(*scroll->object).Size().y;
    float height = list.Size().y;
    // Takes off the rows beyond kMostRows, each as high as the distance between the first two.
    // With 8 rows 50 apart, 2.5 rows or 125 go. More than 5.5 entries means at least six, so
    // rows[1] exists here.
    if (const float below = static_cast<float>(entries.size()) - kMostRows; below > 0)
        height -= below * (rows[0]->object->LocalPosition().y - rows[1]->object->LocalPosition().y);
    panel.SetHeight(frame + height);
    // Laid out again at the new height, so that the position set next, and the overflow that
    // ShowConversations reads, fit the resized panel.
    LayoutNow(*object);
    scroll->SetVertical(1);
}

// ---- Choices

Task<> ChatChannelPicker::MoveTo(int channelNumber)
{
    // Closed before the wait, so that no other channel can be tapped while the switch is under
    // way.
    Close();
    const bool hasMoved = co_await GameChatSession::SwitchGlobalChannelAsync(channelNumber);
    if (!hasMoved)
        ToastManager::SetText(GameChatSession::StatusText());
}

void ChatChannelPicker::OnClick_Search()
{
    // Spaces around the name don't count, neither for an empty field nor when it is compared with
    // the player's own. Only a name is known here, so OpenWhisper gets an empty id.
    const std::string name(Trim(nickname->Text()));
    if (name.empty())
        Toast("Str_InputNickName");
    else if (Length16(name) > kLongestName || name == Trim(OV::Nickname()))
        Toast("Str_ChatWhisperInvalidTarget");
    else
        chat->OpenWhisper("", name);
}
