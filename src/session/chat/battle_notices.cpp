// Notices of a battle for two, shown among the chat's lines on this device only.
#include "engine/text/strings.h"
#include "rules/text/lan.h"
#include "session/chat/channels.h"

#include <fmt/core.h>

#include <set>

namespace {

constexpr size_t kMostNotices = 100;
constexpr const char* kUid = "local:coop-notice";

const void* battle = nullptr;
std::vector<ChatMessage> notices;
int startTick = 0, newestTick = 0;
std::set<std::string> told; // events at the newest tick

void Begin(const void* newBattle, int tick)
{
    battle = newBattle;
    // Notices up to and including this tick are refused: after a start at tick 30, the first one
    // accepted is of tick 31.
    startTick = newestTick = tick;
    notices.clear();
    told.clear();
    GameChatSession::BattleNoticesChanged_Game.Raise();
}

} // namespace

void Chat::ClearNotices()
{
    if (battle)
        Begin(nullptr, 0);
}

Chat::Preview Chat::NoticePreview()
{
    if (notices.empty())
        return {};
    return {notices.back().UnixMs, fmt::format("[{}] {}", Lan::Get("Str_ChatCoopNotice"), notices.back().Text)};
}

void GameChatSession::BeginBattleNotices_Game(const void* context, int verifiedTick)
{
    // A repeated call for the same battle keeps its notices.
    if (context && context != battle)
        Begin(context, verifiedTick);
}

bool GameChatSession::AppendBattleNotice_Game(const void* context, int tick, const std::string& eventKey,
                                              const std::string& text, int64_t unixMs)
{
    if (!context || context != battle || tick <= startTick || tick < newestTick || eventKey.empty() ||
        Trim(text).empty())
        return false;
    // Older ticks were refused above, so only the keys of the newest one are needed. A first event
    // at tick 41 after 40 clears them; a second one at 41 is checked against the first.
    if (tick > std::exchange(newestTick, tick))
        told.clear();
    if (!told.insert(eventKey).second)
        return false;
    ChatMessage notice;
    notice.Channel = "local-coop";
    notice.Uid = kUid;
    notice.Nickname = Lan::Get("Str_ChatCoopNotice");
    notice.Text = GetSafeDisplayText(text);
    // Each notice is later than the one before: after 1000, a time of 990 becomes 1001. The merge
    // with the chat's lines relies on this order.
    notice.UnixMs = notices.empty() ? unixMs : std::max(unixMs, notices.back().UnixMs + 1);
    notices.push_back(notice);
    if (notices.size() > kMostNotices)
        notices.erase(notices.begin());
    BattleNoticesChanged_Game.Raise();
    return true;
}

void GameChatSession::EndBattleNotices_Game(const void* context)
{
    // A late end of an earlier battle must not clear the notices of the present one.
    if (context == battle)
        Chat::ClearNotices();
}

bool GameChatSession::HasBattleNoticeContext_Game()
{
    return battle;
}

bool GameChatSession::IsBattleNoticeReadOnly_Game()
{
    return battle && !IsEnabled();
}

bool GameChatSession::IsBattleSystemMessage_Game(const ChatMessage& message)
{
    return battle && message.Uid == kUid;
}

std::vector<ChatMessage> GameChatSession::GetGlobalDisplayMessages_Game()
{
    // Without the chat, a battle still shows its own notices.
    if (IsBattleNoticeReadOnly_Game())
        return notices;
    const std::vector<ChatMessage> lines = GetGlobalMessages();
    std::vector<ChatMessage> all;
    // Both lists have to be sorted by time; at equal times the chat's line comes before the
    // notice.
    std::ranges::merge(lines, notices, std::back_inserter(all), {}, &ChatMessage::UnixMs, &ChatMessage::UnixMs);
    return all;
}
