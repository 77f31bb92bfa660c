// Whispers: a conversation with each partner, kept in full, and one of them selected. They have a connection of their
// own, which restores itself. The conversations may be out of date after that: the list is loaded anew at once, and
// each conversation before it is shown again.
//
// What has been on the screen counts as read at once. The service is told a little later, and again until it answers.
#include "engine/device/log.h"
#include "engine/lists.h"
#include "engine/text/strings.h"
#include "engine/time/async.h"
#include "session/chat/channels.h"
#include "session/chat/chat_local_block.h"
#include "session/ov/ov.h"

namespace {

// Holds for one conversation and for the sum of all.
constexpr int kMostUnread = 999;
constexpr float kOpenAgain = 1.05f;                                    // seconds, after too many requests
constexpr float kReadDelay = 0.3f, kReadRetry = 1, kLongestRetry = 15; // seconds

using namespace WhisperError;

constexpr int kUnheard[] = {kNoConnection, kNoAnswer, kTooMany, kEmptyAnswer}; // the call can be repeated

// The text for an error. Some numbers come only from other services, which tell more cases apart.
std::string_view KeyOf(int error, bool isSending)
{
    switch (error) {
    case kNoConnection:
    case kNoAnswer:
    case 3:
        return "Str_ChatWhisperConnectionFailed";
    case 4:
    case 9:
        return "Str_ChatWhisperUnavailable";
    case kNoPartner:
    case 6:
        return "Str_ChatWhisperInvalidTarget";
    case kPartnerGone:
    case 8:
        return "Str_ChatWhisperUserChanged";
    case kTooMany:
        return "Str_ChatWhisperRateLimited";
    case kBlocked:
        return "Str_ChatWhisperBlocked";
    default:
        return isSending ? "Str_ChatWhisperSendFailed" : "Str_ChatWhisperLoadFailed";
    }
}

bool IsLasting(int error) // a repeat would get the same answer
{
    return error == 4 || error == 9 || error == kBlocked;
}

struct ReadMark // the last message that the player has read
{
    std::string messageId;
    int64_t unixMs = 0;
    // True at first, so that a conversation in which nothing was read yet is not reported to the
    // service.
    bool isTold = true;
};
struct Conversation
{
    WhisperConversationSummary_Game summary;
    LineCache<WhisperMessage_Game> lines;
    // Connections count from 1, so 0 fits none and the history counts as not loaded.
    int loadedOn = 0; // the connection that brought its history
    ReadMark read;
};
std::map<std::string, Conversation> conversations; // by the partner's id

struct Selection
{
    std::string uid, nickname;
    std::optional<int> restriction; // the error that a send would get; none until the conversation has loaded
    // Goes up when another partner is selected and at a reset. A task keeps the number across its
    // waits and compares it, to see whether its result is still wanted.
    int version = 0;
};
Selection selected;
// isWanted is the wish of the screen and outlasts a break. isShown is granted only with a selected
// partner and a ready connection.
bool isWanted = false, isShown = false; // whether the selected conversation is on the screen

// Goes up before a connect, at a break and at a reset. What was loaded under an earlier number is
// out of date, even if it is still there.
int connection = 1; // its number
int listedOn = 0;   // the connection that brought the list
std::string language;
// Kept so that a later caller can join the task under way instead of starting a second one.
Task<bool> connecting, listing, opening;
Task<> telling; // the service what was read

bool IsListed() // and connected
{
    // After a break the number has moved on, so this stays false until LoadList has succeeded on
    // the new connection, even if the hub is connected again.
    return GameChatSession::IsWhisperReady_Game() && listedOn == connection;
}

Conversation* FindSelected()
{
    return FindValue(conversations, selected.uid);
}

std::string_view FittingKey()
{
    if (selected.uid.empty())
        return "Str_ChatWhisperChooseUser";
    if (!selected.restriction)
        return "Str_ChatWhisperLoadingConversation";
    // 0 means that he may send, and goes on to the last case. The check above must come first, as
    // there is no value to read before the conversation has loaded.
    if (*selected.restriction)
        return KeyOf(*selected.restriction, false);
    const Conversation* conversation = FindSelected();
    return conversation && conversation->lines.Newest() ? "" : "Str_ChatWhisperNoMessages";
}
ChatStatus status(GameChatSession::WhisperChanged_Game, FittingKey);

void Changed()
{
    GameChatSession::WhisperChanged_Game.Raise();
}

// The service's answer; without one, an answer with the error kEmptyAnswer.
template <class Answer>
Task<Answer> Ask(Task<Answer> call)
{
    Answer answer;
    try {
        answer = co_await call;
    } catch (const std::exception& failure) {
        Log::Warning("[Whisper] No answer: {}", failure.what());
        // The service may have done what was asked all the same. The callers for sending and
        // blocking therefore treat this number apart: one looks for the line in the history, the
        // other repeats the call.
        answer.Error = kEmptyAnswer;
    }
    co_return answer;
}

bool IsValidTarget(const std::string& uid, const std::string& nickname)
{
    const auto isClean = [](const std::string& text, size_t most) {
        // Compared as unsigned: where char is signed, the bytes above 0x7F would be negative and
        // pass for control characters.
        return !text.empty() && Length16(text) <= most && Trim(text) == text &&
               std::ranges::none_of(text, [](unsigned char c) { return c < 0x20 || c == 0x7F; });
    };
    return isClean(uid, 128) && isClean(nickname, 40) && uid.find('/') == std::string::npos && uid != OV::UserId();
}

// ---- Conversations

// Takes over what the service's list says of a conversation, unless newer lines are here already.
void Take(const WhisperConversationSummary_Game& listed)
{
    if (Trim(listed.TargetUid).empty() || listed.TargetUid == OV::UserId())
        return;
    Conversation& conversation = conversations[listed.TargetUid];
    WhisperConversationSummary_Game& summary = conversation.summary;
    // The service may not know yet what was read here. With a mark at time 100, a listed
    // conversation whose newest line is of time 100 has nothing unread, whatever its count says;
    // one of time 120 keeps the count.
    const int unread = conversation.read.unixMs >= listed.LastUnixMs ? 0 : listed.UnreadCount;
    // Worked out before the summary is overwritten below. The larger count wins, as pushes may
    // have come that the list does not contain: 3 here and 1 in the list give 3.
    const int most = std::clamp(std::max(summary.UnreadCount, unread), 0, kMostUnread);
    if (listed.LastUnixMs >= summary.LastUnixMs)
        summary = listed;
    summary.TargetNickname = listed.TargetNickname;
    summary.UnreadCount = most;
}

void Summarise(Conversation& conversation, const std::string& uid, const std::string& nickname)
{
    // Tell takes the partner's id from here, so it must be set even when there are no lines. Text
    // and time then stay as the list gave them.
    conversation.summary.TargetUid = uid;
    conversation.summary.TargetNickname = nickname;
    if (const WhisperMessage_Game* newest = conversation.lines.Newest()) {
        conversation.summary.LastText = newest->Text;
        conversation.summary.LastUnixMs = newest->UnixMs;
        conversation.summary.LastMessageId = newest->MessageId;
        conversation.summary.IsLastMine = newest->FromUid == OV::UserId();
    }
}

// ---- What was read

Conversation* FindUntold()
{
    for (auto& [uid, conversation] : conversations)
        if (!conversation.read.isTold)
            return &conversation;
    return nullptr;
}

// Tells the service how far a conversation was read. Gives an error that is worth another try, or 0.
Task<int> Tell(const Conversation& conversation)
{
    // Copies, as the conversation can be erased or its mark moved during the call. It is looked up
    // anew afterwards.
    const std::string uid = conversation.summary.TargetUid;
    const ReadMark mark = conversation.read;
    const auto answer = co_await Ask(OV::WhisperMarkRead_Game(uid, mark.messageId));
    // Any other refusal counts as told, since asking again would not change it.
    const bool isUnheard = !answer.Ok && Contains(kUnheard, answer.Error);
    // If message 7 was told and he has read message 8 meanwhile, the ids differ: the mark stays
    // untold and 8 gets its own turn.
    if (Conversation* told = FindValue(conversations, uid); told && !isUnheard) // else the partner's account is gone
        told->read.isTold = told->read.messageId == mark.messageId;
    co_return isUnheard ? answer.Error : 0;
}

Task<> TellRead(int request)
{
    float pause = kReadRetry;
    while (true) {
        co_await Delay(kReadDelay, Clock::Real);     // more may be read at once
        const bool isOpening = isWanted && !isShown; // it will be read right away
        // Ends the task while the wanted conversation is still loading. MarkSelectedRead begins
        // anew when it is shown, and SetWhisperConversationDesiredVisible_Game when it is no
        // longer wanted.
        const Conversation* const conversation = isOpening ? nullptr : FindUntold();
        if (!conversation || !Chat::IsCurrent(request) || !GameChatSession::IsWhisperReady_Game())
            co_return;
        const int error = co_await Tell(*conversation);
        if (!Chat::IsCurrent(request) || error == kNoConnection || error == kNoAnswer)
            co_return; // the next connection tells it anew
        if (error)
            co_await Delay(pause, Clock::Real);
        // Failures in a row wait 1, 2, 4, 8, 15 and then 15 seconds each, besides the short delay
        // at the start of each turn. One success brings the pause back to 1.
        pause = error ? std::min(2 * pause, kLongestRetry) : kReadRetry;
    }
}

void BeginTelling()
{
    // One task is enough: it looks for an untold mark at every turn, and so finds those added
    // while it runs.
    if (telling.IsDone() && FindUntold())
        telling = TellRead(Chat::Generation());
}

void MarkSelectedRead()
{
    if (Conversation* conversation = FindSelected()) {
        WhisperConversationSummary_Game& summary = conversation->summary;
        summary.UnreadCount = 0;
        // The mark only moves forward, and needs an id that can be named to the service. When
        // nothing new has come, isTold stays as it is and the same message is not told again.
        if (summary.LastUnixMs > conversation->read.unixMs && !summary.LastMessageId.empty())
            conversation->read = {summary.LastMessageId, summary.LastUnixMs, false};
    }
    BeginTelling();
}

// ---- Connection

void CountConnection()
{
    ++connection;
    // Lets List start a load for the new connection. The old load runs on, finds its number out of
    // date and gives false.
    listing = {};
}

void Restore();

Task<bool> LoadList()
{
    const int asked = connection;
    // First what he read just as the connection broke: the list would still count it as unread.
    int error = 0;
    // An error ends the telling but not the loading: Take compares with the marks here, so what
    // could not be told still does not come back as unread.
    for (const Conversation* untold = FindUntold(); untold && !error && asked == connection; untold = FindUntold())
        error = co_await Tell(*untold);
    const auto answer = co_await Ask(OV::WhisperGetConversations_Game());
    if (asked != connection)
        co_return false;
    if (answer.Ok) {
        listedOn = connection;
        for (const WhisperConversationSummary_Game& listed : answer.Conversations)
            Take(listed);
        // The list may just have given the shown conversation an unread count again.
        if (isShown)
            MarkSelectedRead();
        Changed();
    } else
        status.Set(KeyOf(answer.Error, false));
    co_return answer.Ok;
}

Task<bool> List()
{
    // Callers during a load share its task, and so its answer.
    if (listing.IsDone())
        listing = LoadList();
    return listing;
}

Task<bool> Connect(int request)
{
    // The language is handed over only when connecting, so another one needs a new connection.
    if (language != OV::Language())
        OV::WhisperDisconnect_Game();
    if (!OV::WhisperConnected_Game()) {
        status.Set("Str_ChatWhisperConnecting");
        language = OV::Language();
        // Counted before the wait, so that nothing loaded earlier passes for part of the new
        // connection.
        CountConnection();
        const bool isConnected = co_await OV::WhisperConnect_Game(language);
        if (!Chat::IsCurrent(request))
            co_return false;
        if (!isConnected) {
            status.Set("Str_ChatWhisperConnectionFailed");
            co_return false;
        }
    }
    // Also reached without a connect, when the connection has restored itself and only the list is
    // out of date.
    const bool isListed = co_await List();
    if (!isListed || !Chat::IsCurrent(request))
        co_return false;
    status.Settle();
    // Comes after the list: the opening asks EnsureWhisperAsync_Game, which now answers at once
    // instead of waiting for this very task.
    Restore();
    BeginTelling();
    co_return true;
}

void OnConnectionChanged(bool isConnected)
{
    if (isConnected) {
        // While Connect is running, it goes on to the list by itself. Otherwise the connection
        // came back on its own, and the list has to be asked for here.
        if (connecting.IsDone())
            GameChatSession::EnsureWhisperAsync_Game();
        return;
    }
    CountConnection();
    // What was on the screen is marked as read by this, and told after the reconnect. isWanted
    // stays, so that Restore can show the conversation again.
    GameChatSession::SetWhisperConversationVisible_Game(false);
    status.Set("Str_ChatReconnectingServer");
}

void OnWhisper(const WhisperMessage_Game& whisper);

const Subscription subscriptions[] = {
    OV::OnWhisperMessage_Game.Add(&OnWhisper),
    OV::OnWhisperConnectionChanged_Game.Add(&OnConnectionChanged),
};

// ---- Opening

bool IsSelected(int request, int version)
{
    return Chat::IsCurrent(request) && version == selected.version;
}

Task<bool> Open(int request, int version)
{
    const bool isReady = co_await GameChatSession::EnsureWhisperAsync_Game();
    if (!isReady || !IsSelected(request, version))
        co_return false;
    // Taken only now, as the wait above may itself have counted a new connection.
    const int asked = connection;
    auto answer = co_await Ask(OV::WhisperOpenConversation_Game(selected.uid, selected.nickname));
    // Repeated once only. The selection is checked before the pause, to spare it, and again after
    // it, as the player may have chosen somebody else.
    if (answer.Error == kTooMany && IsSelected(request, version)) {
        co_await Delay(kOpenAgain, Clock::Real);
        if (IsSelected(request, version))
            answer = co_await Ask(OV::WhisperOpenConversation_Game(selected.uid, selected.nickname));
    }
    if (!IsSelected(request, version) || asked != connection)
        co_return false;
    // A failed opening forbids sending as well, with its error as the reason.
    selected.restriction = answer.Ok ? answer.SendRestriction : answer.Error;
    if (answer.Ok) {
        // The service's own form of id and name replaces the one asked with, and the conversation
        // is filed under it.
        selected.uid = answer.TargetUid;
        selected.nickname = answer.TargetNickname;
        Conversation& conversation = conversations[selected.uid];
        // Lines that a push has brought already are left out by the cache, so the history can be
        // laid over them.
        for (const WhisperMessage_Game& whisper : answer.History)
            conversation.lines.Add(whisper);
        conversation.loadedOn = connection;
        Summarise(conversation, selected.uid, selected.nickname);
    } else if (answer.Error == kPartnerGone)
        conversations.erase(selected.uid); // and its unread lines with it
    status.Settle();
    Changed();
    co_return answer.Ok;
}

// Shows the conversation again that the player was looking at when the connection was lost.
Task<> RestoreShown()
{
    // If he picks another partner during the wait, the numbers differ and this must not put that
    // one on the screen.
    const int version = selected.version;
    const bool isOpen = co_await GameChatSession::RefreshSelectedWhisperConversationAsync_Game();
    if (isOpen && version == selected.version)
        GameChatSession::SetWhisperConversationVisible_Game(true);
}

void Restore()
{
    // Not awaited: the opening that it joins may itself be waiting for Connect, which calls this,
    // and neither would end.
    if (isWanted && !selected.uid.empty())
        RestoreShown();
}

// ---- Whispers

void Add(const WhisperMessage_Game& whisper)
{
    const bool isMine = whisper.FromUid == OV::UserId();
    const std::string& partner = isMine ? whisper.ToUid : whisper.FromUid;
    // Drops a whisper without a partner, and one that is neither from him nor to him.
    if (partner.empty() || (!isMine && whisper.ToUid != OV::UserId()))
        return;
    Conversation& conversation = conversations[partner];
    // His own line can come both as the answer to sending and as a push, and a push can repeat
    // what the history brought. Only the first arrival may count as unread.
    if (!conversation.lines.Add(whisper))
        return;
    const std::string& nickname = isMine ? whisper.ToNickname : whisper.FromNickname;
    // Must come before MarkSelectedRead, which takes the newest id and time from the summary.
    Summarise(conversation, partner, nickname);
    if (partner == selected.uid && !nickname.empty())
        selected.nickname = nickname; // the partner may have changed it
    if (isShown && partner == selected.uid)
        MarkSelectedRead();
    else if (!isMine)
        conversation.summary.UnreadCount = std::min(conversation.summary.UnreadCount + 1, kMostUnread);
}

void OnWhisper(const WhisperMessage_Game& whisper)
{
    Add(whisper);
    if (whisper.FromUid == selected.uid &&
        selected.restriction.value_or(0)) // the partner can write to him: perhaps he can answer now
        GameChatSession::RefreshSelectedWhisperConversationAsync_Game();
    Changed();
}

} // namespace

void Chat::ResetWhispers()
{
    CountConnection();
    connecting = opening = {}; // the old tasks run on, and find that they are no longer wanted
    conversations.clear();
    // The version goes on instead of starting at 0 again, or an old task could find its number
    // valid once more.
    selected = {{}, {}, {}, selected.version + 1};
    isWanted = isShown = false;
    status.Settle();
    Changed();
}

Chat::Preview Chat::WhisperPreview()
{
    const std::vector<WhisperConversationSummary_Game> list = GameChatSession::GetWhisperConversations_Game();
    if (list.empty())
        return {};
    const WhisperConversationSummary_Game& last = list.front();
    ChatMessage newest;
    // Author and name are the player's own when the last line is his, else the partner's.
    newest.Uid = last.IsLastMine ? OV::UserId() : last.TargetUid;
    newest.Nickname = last.IsLastMine ? OV::Nickname() : last.TargetNickname;
    newest.Text = last.LastText;
    return {last.LastUnixMs, PreviewOf(newest, "Str_ChatWhisper")};
}

// ---- The list

Task<bool> GameChatSession::EnsureWhisperAsync_Game()
{
    if (!IsEnabled() || !Chat::HasPlayer(status))
        co_return false;
    if (IsListed())
        co_return true;
    // A second attempt would count another connection and make the list of the first one
    // worthless, so everybody waits for the same one.
    if (connecting.IsDone())
        connecting = Connect(Chat::Generation());
    co_return co_await connecting;
}

bool GameChatSession::IsWhisperReady_Game()
{
    // After a change of language this is false even while connected, which leads the next caller
    // to Connect and a new connection.
    return IsEnabled() && OV::WhisperConnected_Game() && language == OV::Language();
}

bool GameChatSession::IsWhisperConnecting_Game()
{
    return !connecting.IsDone();
}

std::string GameChatSession::WhisperStatusText_Game()
{
    return status.Text();
}

Task<bool> GameChatSession::RefreshWhisperConversationsAsync_Game()
{
    // Connecting loads the list by itself, so only one of the two is needed.
    return IsListed() ? List() : EnsureWhisperAsync_Game();
}

std::vector<WhisperConversationSummary_Game> GameChatSession::GetWhisperConversations_Game()
{
    std::vector<WhisperConversationSummary_Game> list;
    for (const auto& [uid, conversation] : conversations)
        list.push_back(conversation.summary);
    // Newest first; those of equal time stay in the order of their ids, so that they do not change
    // places from call to call.
    std::ranges::stable_sort(list, std::greater(), &WhisperConversationSummary_Game::LastUnixMs);
    return list;
}

int GameChatSession::TotalUnreadWhispers_Game()
{
    int total = 0;
    for (const auto& [uid, conversation] : conversations)
        total = std::min(total + conversation.summary.UnreadCount, kMostUnread);
    return total;
}

std::optional<ChatCandidate_Game> GameChatSession::TryGetLatestUnreadWhisperTarget_Game()
{
    // The list is sorted newest first, so the first hit is the latest.
    for (const WhisperConversationSummary_Game& summary : GetWhisperConversations_Game())
        if (summary.UnreadCount > 0)
            return ChatCandidate_Game{summary.TargetUid, summary.TargetNickname};
    return std::nullopt;
}

// ---- The selected conversation

Task<bool> GameChatSession::OpenWhisperConversationAsync_Game(std::string targetUid, std::string targetNickname)
{
    if (!IsValidTarget(targetUid, targetNickname)) {
        status.Set("Str_ChatWhisperInvalidTarget");
        co_return false;
    }
    if (!IsEnabled() || !Chat::HasPlayer(status))
        co_return false;
    if (targetUid != selected.uid) {
        // Must happen while the old partner is still selected: hiding marks the selected
        // conversation as read, and that has to be his.
        SetWhisperConversationVisible_Game(false);
        ++selected.version;
    } else if (!opening.IsDone())
        co_return co_await opening;
    // The restriction goes back to none, so that CanSendSelectedWhisper_Game says no until the
    // service has answered. The same partner keeps his version when he is opened again.
    selected = {targetUid, targetNickname, std::nullopt, selected.version};
    status.Settle();
    Changed();
    opening = Open(Chat::Generation(), selected.version);
    co_return co_await opening;
}

Task<bool> GameChatSession::RefreshSelectedWhisperConversationAsync_Game()
{
    if (selected.uid.empty())
        co_return false;
    co_return co_await OpenWhisperConversationAsync_Game(selected.uid, selected.nickname);
}

bool GameChatSession::HasSelectedWhisperTarget_Game()
{
    return !selected.uid.empty();
}

std::string GameChatSession::SelectedWhisperTargetUid_Game()
{
    return selected.uid;
}

std::string GameChatSession::SelectedWhisperTargetNickname_Game()
{
    return GetSafeDisplayText(selected.nickname);
}

int GameChatSession::SelectedWhisperSendRestriction_Game()
{
    // 0 also while the conversation is loading; it does not say that he may send.
    return selected.restriction.value_or(0);
}

bool GameChatSession::CanSendSelectedWhisper_Game()
{
    // None is not equal to 0, so this is false until the conversation has loaded.
    return IsWhisperReady_Game() && isShown && selected.restriction == 0;
}

bool GameChatSession::SelectedWhisperHistoryNeedsRefresh_Game()
{
    if (selected.uid.empty())
        return false;
    const Conversation* conversation = FindSelected();
    // True again after each break, even though the old lines can still be shown.
    return !conversation || conversation->loadedOn != connection;
}

std::vector<ChatMessage> GameChatSession::GetSelectedWhisperMessages_Game()
{
    std::vector<ChatMessage> lines;
    const Conversation* conversation = FindSelected();
    if (!conversation)
        return lines;
    for (const WhisperMessage_Game& whisper : conversation->lines.All()) {
        ChatMessage& line = lines.emplace_back();
        // Id 17 gives "whisper:17", so two whispers of the same time and text still differ.
        line.Channel = "whisper:" + whisper.MessageId;
        line.Uid = whisper.FromUid;
        line.Nickname = whisper.FromNickname;
        line.Text = whisper.Text;
        line.UnixMs = whisper.UnixMs;
        line.SourceLanguage = whisper.SourceLanguage;
        line.HeroId = whisper.HeroId;
    }
    return lines;
}

void GameChatSession::SetWhisperConversationDesiredVisible_Game(bool visible)
{
    isWanted = visible;
    // Only hiding acts at once. A wish to show waits for SetWhisperConversationVisible_Game, which
    // checks the rest.
    if (!visible) {
        SetWhisperConversationVisible_Game(false);
        BeginTelling();
    }
}

void GameChatSession::SetWhisperConversationVisible_Game(bool visible)
{
    // Asking for it is not enough: without the wish, a partner or a ready connection it stays
    // hidden. The old value decides below whether anything has changed.
    const bool wasShown = std::exchange(isShown, visible && isWanted && !selected.uid.empty() && IsWhisperReady_Game());
    if (wasShown || isShown)
        MarkSelectedRead();
    if (wasShown != isShown)
        Changed();
}

// ---- Sending and blocking

Task<bool> GameChatSession::SendWhisperAsync_Game(std::string text)
{
    if (selected.uid.empty()) {
        status.Settle();
        co_return false;
    }
    const bool isReady = co_await EnsureWhisperAsync_Game();
    if (!isReady)
        co_return false;
    // Checked after the wait, during which the conversation may have been hidden or its
    // restriction changed.
    if (!isShown || selected.restriction.value_or(0)) {
        status.Set(isShown ? KeyOf(*selected.restriction, true) : "Str_ChatWhisperLoadingConversation");
        co_return false;
    }
    co_return co_await SendWhisperToAsync_Game(selected.uid, selected.nickname, text);
}

Task<bool> GameChatSession::SendWhisperToAsync_Game(std::string targetUid, std::string targetNickname, std::string text)
{
    text = Chat::Sendable(text, status);
    if (text.empty())
        co_return false;
    const bool isReady = co_await EnsureWhisperAsync_Game();
    if (!isReady)
        co_return false;
    const int request = Chat::Generation();
    const Conversation* conversation = FindValue(conversations, targetUid);
    // The time of the newest line known before sending. If no answer comes, it tells this line
    // from an older one with the same words: with 1000 here, "hi" of time 900 does not count, "hi"
    // of 1500 does.
    const int64_t before = conversation ? conversation->summary.LastUnixMs : 0;
    auto answer = co_await Ask(OV::WhisperSend_Game(targetUid, targetNickname, text));
    // The line may have arrived although the answer was lost. Sending it again could show it
    // twice, so the history is searched for it once the list is loaded again.
    if (answer.Error == kEmptyAnswer) {
        const std::function<bool()> isAway = [request] { return Chat::IsCurrent(request) && !IsListed(); };
        co_await Chat::WhileAway(isAway);
        const auto opened = co_await Ask(OV::WhisperOpenConversation_Game(targetUid, targetNickname));
        answer.Ok = std::ranges::any_of(opened.History, [&](const WhisperMessage_Game& line) {
            return line.UnixMs > before && line.Text == text && line.FromUid == OV::UserId();
        });
    }
    // After a reset the result belongs to a session that has ended, and must not touch the count,
    // the status or the conversations.
    if (!Chat::IsCurrent(request))
        co_return false;
    if (answer.Ok) {
        Chat::SendLimit().Accepted(Time::RealNow());
        if (answer.Message)
            Add(*answer.Message);
        status.Settle();
        Changed();
    } else {
        // Kept only for the partner still selected. SendWhisperAsync_Game then refuses the next
        // line without asking the service.
        if (IsLasting(answer.Error) && targetUid == selected.uid)
            selected.restriction = answer.Error;
        // For too many lines the limit picks the text, as it knows whether its own count explains
        // the refusal.
        status.Set(answer.Error == kTooMany ? Chat::SendLimit().Refused(Time::RealNow()) : KeyOf(answer.Error, true));
    }
    co_return answer.Ok;
}

Task<bool> GameChatSession::SetWhisperBlockedAsync_Game(std::string targetUid, std::string targetNickname, bool blocked)
{
    if (!IsValidTarget(targetUid, targetNickname)) {
        status.Set("Str_ChatWhisperInvalidTarget");
        co_return false;
    }
    const bool isReady = co_await EnsureWhisperAsync_Game();
    if (!isReady)
        co_return false;
    const int request = Chat::Generation();
    auto answer = co_await Ask(OV::WhisperSetBlocked_Game(targetUid, targetNickname, blocked));
    if (answer.Error == kEmptyAnswer && Chat::IsCurrent(request)) { // a repeat does no harm if it was done
        const bool isBack = co_await EnsureWhisperAsync_Game();
        if (isBack && Chat::IsCurrent(request))
            answer = co_await Ask(OV::WhisperSetBlocked_Game(targetUid, targetNickname, blocked));
    }
    if (!Chat::IsCurrent(request))
        co_return false;
    // A lost answer gets a text of its own; KeyOf would say that loading has failed.
    if (!answer.Ok)
        status.Set(answer.Error == kEmptyAnswer ? "Str_ChatWhisperBlockFailed" : KeyOf(answer.Error, false));
    else if (targetUid == selected.uid && blocked) {
        // The service need not be asked: blocking ends his own sending too.
        selected.restriction = kBlocked;
        status.Settle();
        Changed();
    } else if (targetUid == selected.uid)
        RefreshSelectedWhisperConversationAsync_Game(); // tells whether the partner still blocks him
    co_return answer.Ok;
}

int GameChatSession::WhisperSendContextGeneration_Game()
{
    return Chat::Generation();
}

int GameChatSession::WhisperSendContextSelectionVersion_Game()
{
    return selected.version;
}

bool GameChatSession::IsCurrentWhisperSendContext_Game(int generation, int selectionVersion, const std::string& userId,
                                                       const std::string& targetUid)
{
    // The id is compared besides the version, because an opening can replace it with the service's
    // form without raising the version.
    return IsSelected(generation, selectionVersion) && userId == OV::UserId() && targetUid == selected.uid;
}
