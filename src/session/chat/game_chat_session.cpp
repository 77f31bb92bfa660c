// What all channels share: whose chat it is, whether there is one, and how a line may look.
#include "session/chat/game_chat_session.h"

#include "core/local/local_saving.h"
#include "engine/lists.h"
#include "engine/text/strings.h"
#include "rules/text/lan.h"
#include "session/chat/channels.h"
#include "session/chat/chat_local_block.h"
#include "session/chat/hooks.h"
#include "session/cloud/cloud_manager.h"
#include "session/ov/ov.h"

#include <fmt/core.h>

#include <deque>

namespace {

constexpr size_t kMostTranslations = 1000;

bool isEnabled = false;
// Counts the resets. An asynchronous call keeps the number it began with, and IsCurrent refuses it
// once a reset has raised this.
int generation = 0;
std::string owner; // whose lines are kept; empty: nobody's

using Original = std::pair<std::string, std::string>; // key of the line, language
std::map<Original, std::string> translations;
// Holds each key of `translations` once, in the order of first storing, so the two must change
// together.
std::deque<Original> translationOrder;

// The chat ends with the player's session, whatever comes next.
const Subscription endsWithSession = CloudManager::SessionCleared.Add([] { GameChatSession::SetEnabled(false); });

char32_t Safe(char32_t character)
{
    switch (character) {
    case '<':
        return '[';
    case '>':
        return ']';
    case '\\':
        return '/';
    case 0x2028: // these two end a line
    case 0x2029:
        return ' ';
    default:
        // A control character becomes a space: a tab (0x09) or 0x85 does, while 0xA0 stays as it
        // is.
        return character < 0x20 || (character >= 0x7F && character < 0xA0) ? U' ' : character;
    }
}

} // namespace

// ---- On and off

bool GameChatSession::IsEnabled()
{
    return isEnabled;
}

void GameChatSession::SetEnabled(bool enabled)
{
    if (isEnabled == enabled)
        return;
    isEnabled = enabled;
    // The reset comes before the event, so whoever listens to EnabledChanged finds the chat
    // emptied already.
    if (!enabled)
        ResetForLogout();
    EnabledChanged.Raise();
}

void GameChatSession::RefreshAvailabilityFromProgress()
{
    SetEnabled(IsAllowedBySettings_Game() && !CloudManager::ChatSessionUserId_Game().empty());
}

bool GameChatSession::IsAllowedBySettings_Game()
{
    // An unset hook counts as "not in a lesson"; calling an empty std::function would throw.
    return LocalSaving::GetOption().chat && !(SessionHooks::isPlayerTaught && SessionHooks::isPlayerTaught());
}

bool GameChatSession::CanShowChatUi_Game()
{
    return IsAllowedBySettings_Game() && (isEnabled || HasBattleNoticeContext_Game());
}

void GameChatSession::ResetForLogout()
{
    // Raised first, so that whatever the lines below set off already finds older requests
    // outdated.
    ++generation;
    owner.clear();
    translations.clear();
    translationOrder.clear();
    OV::WhisperDisconnect_Game();
    OV::ChatDisconnect();
    Chat::ResetWhispers();
    Chat::ResetGuild();
    Chat::ResetCoop();
    Chat::ResetGlobal();
    Chat::ClearNotices();
}

void GameChatSession::ResetFeatureToggle()
{
    for (Event<>* event : {&EnabledChanged, &MessagesChanged, &StatusChanged, &GlobalChannelChanged, &GuildChanged_Game,
                           &CoopChanged_Game, &WhisperChanged_Game, &BattleNoticesChanged_Game})
        *event = {};
    // Set directly, because SetEnabled(false) returns early when the chat is off already and would
    // then skip the reset.
    isEnabled = false;
    ResetForLogout();
    Chat::ResetAnnouncements();
    Chat::SendLimit() = {};
}

bool Chat::HasPlayer(ChatStatus& status)
{
    const std::string player = OV::UserId();
    if (player.empty()) {
        status.Set("Str_ChatLoginRequired");
        return false;
    }
    // Only a change from one known player to another resets. That raises the generation, so a
    // caller must take Generation() after this call, as EnsureGlobalAsync does.
    if (!owner.empty() && owner != player)
        GameChatSession::ResetForLogout();
    owner = player;
    return true;
}

int Chat::Generation()
{
    return generation;
}

bool Chat::IsCurrent(int asked)
{
    // The owner is compared as well, because the player may change before HasPlayer has noticed it
    // and made the reset.
    return isEnabled && asked == generation && owner == OV::UserId();
}

// ---- How lines look

bool GameChatSession::IsMine(const ChatMessage& message)
{
    // Without the first test, a line without a sender would count as his while nobody is signed in
    // and both IDs are empty.
    return !message.Uid.empty() && message.Uid == OV::UserId();
}

std::string GameChatSession::GetSafeDisplayText(std::string_view text)
{
    std::string safe;
    // The text is cut first, and each character is then replaced by exactly one, so the loop adds
    // no characters to what the cut left.
    for (std::string_view rest = Cut16(text, MaxMessageTextLength); !rest.empty();)
        AppendCharacter(safe, Safe(TakeCharacter(rest)));
    return safe;
}

std::string Chat::ShownName(std::string_view nickname)
{
    const std::string name = GameChatSession::GetSafeDisplayText(nickname);
    // A nickname of nothing but control characters has become spaces by now, is trimmed to
    // nothing, and gets the general name instead.
    return Trim(name).empty() ? Lan::Get("Str_ChatAdventurer") : std::string(Trim(name));
}

std::string Chat::PreviewOf(const ChatMessage& line, std::string_view label)
{
    const ChatMessage shown = ChatLocalBlock_Game::Mask(line);
    const std::string start = label.empty() ? "" : fmt::format("[{}] ", Lan::Get(label));
    const std::string text = GameChatSession::GetGuildDisplayText_Game(shown);
    // A text that differs from the masked line has lost a guild mark, and such a line is shown
    // without a sender.
    const std::string name = text == shown.Text ? ShownName(shown.Nickname) + "  " : ""; // system lines hold it
    return start + name + GameChatSession::GetSafeDisplayText(text);
}

std::string GameChatSession::PreviewText()
{
    if (IsBattleNoticeReadOnly_Game()) {
        const Chat::Preview notice = Chat::NoticePreview();
        return notice.unixMs ? notice.text : Lan::Get("Str_ChatCoopNoticeEmpty");
    }
    Chat::Preview newest; // of two at the same time, the later in this list
    // A time of 0 means that there is no line. With the global channel and a whisper both at 500,
    // the whisper wins.
    for (const auto& preview :
         {Chat::GlobalPreview(), Chat::GuildPreview(), Chat::WhisperPreview(), Chat::NoticePreview()})
        if (preview.unixMs && preview.unixMs >= newest.unixMs)
            newest = preview;
    return newest.unixMs ? newest.text : StatusText();
}

// ---- Translations

std::optional<std::string> GameChatSession::TryGetTranslation(const std::string& messageKey,
                                                              const std::string& targetLanguage)
{
    const auto* found = FindValue(translations, std::pair(messageKey, targetLanguage));
    return found ? std::optional(*found) : std::nullopt;
}

void GameChatSession::StoreTranslation(const std::string& messageKey, const std::string& targetLanguage,
                                       const std::string& translated)
{
    const std::string safe = GetSafeDisplayText(translated);
    if (messageKey.empty() || targetLanguage.empty() || Trim(safe).empty())
        return;
    const Original original(messageKey, targetLanguage);
    // `.second` is true only for a new key. Storing a translation again replaces its text but
    // keeps its old place in the queue.
    if (translations.insert_or_assign(original, std::string(Trim(safe))).second)
        translationOrder.push_back(original);
    // One call adds at most one key, so removing one is enough: 1001 become 1000 again.
    if (translationOrder.size() > kMostTranslations) {
        translations.erase(translationOrder.front());
        translationOrder.pop_front();
    }
}

void GameChatSession::NotifyLocalBlockChanged_Game()
{
    MessagesChanged.Raise();
    GuildChanged_Game.Raise();
    CoopChanged_Game.Raise();
    WhisperChanged_Game.Raise();
}

void GameChatSession::RefreshChatRateLimitFeedback_Game()
{
    ChatStatus::CountDown();
}
