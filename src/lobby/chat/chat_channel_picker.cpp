#include "lobby/chat/chat_channel_picker.h"

#include "core/popups/toast_manager.h"
#include "core/widgets/show_rows.h"
#include "engine/device/device.h"
#include "engine/input/first_look.h"
#include "engine/text/strings.h"
#include "engine/widgets/parts.h"
#include "lobby/chat/chat_popup_controller.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"
#include "session/chat/game_chat_session.h"
#include "session/ov/ov.h"

namespace {

const AtStart picker{[] { Types::Add<ChatChannelPicker>(); }};

constexpr float kMostRows = 5.5f; // in view: half a row tells that there are more
constexpr size_t kLongestName = 40;
constexpr Color kOpenRow{1, 0.76f, 0.18f}, kOtherRow{0.48f, 0.44f, 0.69f}, kFullRow{0.3f, 0.27f, 0.42f};

std::string PillText(const ChatReaders& readers)
{
    constexpr const char* kOpens = " ▼";
    const auto& [channel, id, partner] = readers;
    if (channel == VisibleChannel::Whisper)
        return (Trim(partner).empty() ? Lan::Get("Str_ChatWhisperSelectTarget") : partner) + kOpens;
    if (channel != VisibleChannel::Global || GameChatSession::IsBattleNoticeReadOnly_Game())
        return TabOf(channel).label();
    if (GameChatSession::IsSwitchingGlobalChannel())
        return Lan::Get("Str_ChatMoving");
    const int number = GameChatSession::CurrentGlobalChannelNumber();
    const std::string text = Lan::Get("Str_ChatChannel");
    return number < 1 ? Format(text, "...") : Format(text, number) + kOpens;
}

// The one player of exactly this name, or the key of the text that tells why there is none.
std::variant<ChatCandidate_Game, const char*> Choose(const std::vector<ChatCandidate_Game>& found,
                                                     const std::string& name)
{
    if (found.size() != 1 || found[0].Nickname != name || Trim(found[0].UserId).empty())
        return "Str_Friend_SearchEmpty";
    if (found[0].UserId == OV::UserId())
        return "Str_ChatWhisperInvalidTarget";
    return found[0];
}

} // namespace

void ChatChannelPicker::Describe(TypeBuilder<ChatChannelPicker>& type)
{
    FIELDS(type, scroll, search, nickname, btSearch, status, rows);
    OPERATIONS(type, OnClick_Search);
}

void ChatChannelPicker::OnCreated()
{
    chat = object->GetAbove<ChatPopupController>();
    object->SetActive(false);
    if (Object* button = object->Parent()->FindBelow("PartyChannel")) {
        pill = button->Get<Button>();
        pill->AddAction([this] { IsOpen() ? Close() : Open(); });
    }
    nickname->limit = kLongestName;
    nickname->Submitted.Add(this, [this](const std::string&) { OnClick_Search(); });
    GameChatSession::WhisperChanged_Game.Add(this, [this] {
        if (!IsOpen() || !isListed)
            return;
        const float place = scroll->Vertical();
        ShowConversations();
        scroll->SetVertical(place);
    });
}

void ChatChannelPicker::Refresh()
{
    const VisibleChannel channel = chat->Channel();
    const bool canChoose = !chat->IsBusy() && !GameChatSession::IsSwitchingGlobalChannel();
    if (pill) {
        SetText(pill->object->GetBelow<Label>(), PillText(chat->Readers()));
        pill->interactable = canChoose && ((channel == VisibleChannel::Global && GameChatSession::IsReady()) ||
                                           (channel == VisibleChannel::Whisper && GameChatSession::IsEnabled()));
    }
    for (const Ref<UiSimple>& row : rows)
        row->object->Get<UiButton>()->interactable = canChoose && row->etc;
    nickname->interactable = btSearch->interactable = canChoose;
}

// ---- The list

void ChatChannelPicker::Open()
{
    chat->EndTyping(); // so that the back key closes the list
    ++openings;
    isListed = false;
    FirstLook::Begin(*pill->object); // which closes it again
    object->SetActive(true);
    object->SetAsLast();
    Run(Load());
}

void ChatChannelPicker::Close()
{
    ++openings;
    FirstLook::Begin(*object);
    object->SetActive(false);
}

Task<> ChatChannelPicker::Load()
{
    const int opening = openings;
    if (chat->Channel() == VisibleChannel::Whisper) {
        ShowStatus("Str_ChatWhisperLoadingConversations");
        co_await GameChatSession::RefreshWhisperConversationsAsync_Game();
        if (opening == openings)
            ShowConversations();
    } else {
        ShowStatus("Str_ChatLoadingChannels");
        std::vector<ChatGlobalChannelInfo> channels = co_await GameChatSession::GetGlobalChannelsAsync();
        if (opening == openings)
            ShowChannels(std::move(channels));
    }
}

void ChatChannelPicker::ShowChannels(std::vector<ChatGlobalChannelInfo> channels)
{
    std::ranges::sort(channels, {}, &ChatGlobalChannelInfo::ChannelNumber);
    std::vector<Entry> entries;
    for (const auto& [number, population] : channels) {
        const bool isFull = population >= ChatRules::kMostPlayers;
        entries.push_back(
            {.name = Format(Lan::Get("Str_ChatChannel"), number),
             .note = isFull ? Lan::Get("Str_ChatChannelFull") : Format("{0}/{1}", population, ChatRules::kMostPlayers),
             .isOpen = number == GameChatSession::CurrentGlobalChannelNumber(),
             .isFull = isFull,
             .choose = [this, number = number] { Run(MoveTo(number), Alive); }});
    }
    ShowList(entries, "Str_ChatNoOpenChannels");
}

void ChatChannelPicker::ShowConversations()
{
    isListed = true;
    std::vector<Entry> entries;
    for (const WhisperConversationSummary_Game& one : GameChatSession::GetWhisperConversations_Game()) {
        entries.push_back(
            {.name = ChatPopupController::NameOf(one.TargetNickname),
             .note = one.UnreadCount < 1 ? "" : ChatPopupController::CountText(one.UnreadCount),
             .isOpen = one.TargetUid == GameChatSession::SelectedWhisperTargetUid_Game(),
             .isFull = false,
             .choose = [this, uid = one.TargetUid, name = one.TargetNickname] { Run(WhisperTo(uid, name), Alive); }});
    }
    ShowList(entries, "Str_ChatWhisperNoConversations");
}

void ChatChannelPicker::ShowList(const std::vector<Entry>& entries, const char* emptyKey)
{
    search->SetActive(chat->Channel() == VisibleChannel::Whisper);
    status->object->SetActive(entries.empty());
    status->text = Lan::Get(emptyKey);
    ShowRows(rows, entries, [](UiSimple& row, const Entry& entry) {
        row.SetText(entry.isOpen ? entry.name + "  ✓" : entry.name);
        row.SetText2(entry.note);
        row.image->color = entry.isOpen ? kOpenRow : entry.isFull ? kFullRow : kOtherRow;
        row.etc = !entry.isOpen && !entry.isFull;
        row.AddCallBack(entry.choose);
    });
    Refresh();

    auto& panel = *object->Get<RectTransform>();
    const RectTransform& list = *scroll->content;
    LayoutNow(*object);
    const float frame = panel.Size().y - LocalRect(*scroll->object).Size().y;
    float height = list.Size().y;
    if (const float below = static_cast<float>(entries.size()) - kMostRows; below > 0)
        height -= below * (rows[0]->object->LocalPosition().y - rows[1]->object->LocalPosition().y);
    panel.SetHeight(frame + height);
    LayoutNow(*object);
    scroll->SetVertical(1);
}

// ---- Choices

Task<> ChatChannelPicker::MoveTo(int channelNumber)
{
    const Ref<ChatChannelPicker> self(this);
    const ChatPopupController::Choice moving(*chat);
    const bool hasMoved = co_await GameChatSession::SwitchGlobalChannelAsync(channelNumber);
    if (!self)
        co_return;
    if (hasMoved)
        Close();
    else {
        moving.TellFailure(GameChatSession::StatusText());
        if (IsOpen())
            Open(); // reloads the list: other players may have moved, too
    }
}

Task<> ChatChannelPicker::WhisperTo(std::string uid, std::string name)
{
    const Ref<ChatChannelPicker> self(this);
    const bool isOpen = co_await chat->OpenConversation(uid, name);
    if (self && isOpen)
        Close();
    else if (self && IsOpen())
        ShowConversations();
}

void ChatChannelPicker::OnClick_Search()
{
    const std::string name(Trim(nickname->Text()));
    if (chat->IsBusy())
        return;
    if (name.empty())
        Toast("Str_InputNickName");
    else if (Length16(name) > kLongestName || name == Trim(OV::Nickname()))
        Toast("Str_ChatWhisperInvalidTarget");
    else
        Run(FindAndWhisper(name), Alive);
}

Task<> ChatChannelPicker::FindAndWhisper(std::string name)
{
    const Ref<ChatChannelPicker> self(this);
    const int opening = openings;
    const std::string user = OV::UserId();
    std::optional<ChatPopupController::Choice> choice(std::in_place, *chat,
                                                      ChatReaders{VisibleChannel::Whisper, "", name});
    const auto found = (co_await OV::SearchChatUser_Game(name)).first;
    if (!self || user != OV::UserId() || (opening != openings && !chat->IsSending()))
        co_return;
    if (!found)
        co_return choice->TellFailure(Lan::Get("Str_ChatWhisperLoadFailed"));
    const auto chosen = Choose(*found, name);
    if (const auto* key = std::get_if<const char*>(&chosen)) {
        choice->TellFailure(Lan::Get(*key));
        choice.reset(); // the field answers again
        if (!Device::HasScreenKeyboard())
            nickname->Activate(true); // for another try
        co_return;
    }
    const auto& [uid, exactName] = std::get<ChatCandidate_Game>(chosen);
    if (chat->ActiveAndEnabled() && chat->Channel() == VisibleChannel::Whisper)
        co_await WhisperTo(uid, exactName);
    else // the player has left, but what he wrote to him before goes out
        co_await GameChatSession::OpenWhisperConversationAsync_Game(uid, exactName);
}
