/*
 * Stores blocks in the device's preferences as keys whose mere presence counts, and replaces the
 * text of blocked players' lines. Set changes the keys and announces it, while both forms of Mask
 * rely on IsBlocked for each line.
 */
#include "session/chat/chat_local_block.h"

#include "engine/storage/preferences.h"
#include "rules/text/lan.h"
#include "session/chat/game_chat_session.h"
#include "session/ov/ov.h"

#include <fmt/core.h>

namespace {

// Holds the player's own id too, so accounts on one device have separate lists: 7 blocking 12
// gives "chat_ban_uid_7_12". The name key below has no such part and holds for every account.
std::string KeyOf(const std::string& uid)
{
    return fmt::format("chat_ban_uid_{}_{}", OV::UserId(), uid);
}

// For players who were blocked on a leaderboard's card, where only their names are known.
std::string NameKeyOf(const std::string& nickname)
{
    return "ban_" + nickname;
}

} // namespace

bool ChatLocalBlock_Game::IsBlocked(const std::string& uid, const std::string& nickname)
{
    return (!uid.empty() && Preferences::Has(KeyOf(uid))) ||
           (!nickname.empty() && Preferences::Has(NameKeyOf(nickname)));
}

void ChatLocalBlock_Game::Set(const std::string& uid, const std::string& nickname, bool blocked)
{
    if (uid.empty())
        return;
    if (blocked)
        Preferences::Set(KeyOf(uid), 1);
    else {
        // Both keys must go, since either one alone keeps the player blocked.
        Preferences::Delete(KeyOf(uid));
        Preferences::Delete(NameKeyOf(nickname));
    }
    Preferences::FlushSoon();
    GameChatSession::NotifyLocalBlockChanged_Game();
}

ChatMessage ChatLocalBlock_Game::Mask(ChatMessage message)
{
    if (IsBlocked(message.Uid, message.Nickname)) {
        message.Text = Lan::Get("Str_ChatBlocked");
        message.SourceLanguage = OV::Language();
        message.HeroId = 0;
    }
    return message;
}

std::vector<ChatMessage> ChatLocalBlock_Game::Mask(std::vector<ChatMessage> messages)
{
    for (ChatMessage& message : messages)
        message = Mask(std::move(message));
    return messages;
}
