// What the game tells the global channel in the player's name. He can send few lines, so these go out slowly.
#include "engine/device/log.h"
#include "engine/text/strings.h"
#include "engine/time/time.h"
#include "session/chat/channels.h"
#include "session/cloud/cloud_manager.h"

namespace {

constexpr size_t kMostWaiting = 20;
constexpr double kLifeSeconds = 120, kPauseSeconds = 2.1;

struct Announcement
{
    std::string userId, text;
    double expiresAt = 0;
};
std::deque<Announcement> waiting;
Task<> sending;
double nextSend = 0;

Task<> Send(Announcement announcement)
{
    // Asked again around the sending, as another player may have signed in since the line was
    // queued.
    const std::function<bool()> isHis = [userId = announcement.userId] {
        return userId == CloudManager::ChatSessionUserId_Game();
    };
    const bool isSent = co_await Chat::SendGlobal(announcement.text, isHis);
    if (!isSent)
        Log::Warning("[Chat] Gameplay announcement could not be sent.");
    // The pause runs from the end of the attempt and follows a failed one too; the line itself
    // isn't tried again.
    nextSend = Time::RealNow() + kPauseSeconds;
}

} // namespace

void Chat::ResetAnnouncements()
{
    waiting.clear();
    nextSend = 0;
}

void GameChatSession::QueueLegacyAnnouncement_Game(std::string text)
{
    const std::string userId = CloudManager::ChatSessionUserId_Game();
    if (userId.empty() || Trim(text).empty())
        return;
    // When twenty wait, the oldest gives way to the new one.
    if (waiting.size() == kMostWaiting)
        waiting.pop_front();
    waiting.push_back({userId, std::move(text), Time::RealNow() + kLifeSeconds});
}

void GameChatSession::ServiceLegacyAnnouncements_Game()
{
    const double now = Time::RealNow();
    const std::string userId = CloudManager::ChatSessionUserId_Game();
    // Looking at the front is enough: all lines live equally long, so the first one expires first,
    // and another player's line is dropped once it gets there.
    while (!waiting.empty() && (waiting.front().userId != userId || waiting.front().expiresAt < now))
        waiting.pop_front();
    if (waiting.empty() || !sending.IsDone() || !IsReady() || IsSwitchingGlobalChannel() || now < nextSend ||
        !Chat::SendLimit().Refusal(now).empty())
        return;
    // One line goes out at a time. Send takes it by value, so removing the emptied entry
    // afterwards doesn't touch what is being sent.
    sending = Send(std::move(waiting.front()));
    waiting.pop_front();
}
