/*
 * Keeps what differs between the four chat tabs in one table of functions: captions, the right to
 * write, hints, lines and sending. TabOf picks the row of a channel, and its functions get the
 * readers for whom the player writes. Sending ends in a text that is empty when the line went out;
 * for a failure it is the session's status or a fallback. The session holds the state of one
 * selected whisper partner, so the whisper functions compare with him before they show it.
 */
#include "lobby/chat/chat_tabs.h"

#include "engine/text/strings.h"
#include "rules/text/as_seen.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"
#include "session/chat/game_chat_session.h"
#include "session/ov/ov.h"

#include <array>

namespace {

using Chat = GameChatSession;

// Why a line didn't go out, as the player is told; empty: it did.
Task<std::string> Outcome(Task<bool> sending, std::string (*status)(), const char* failure)
{
    // The status is asked for after the sending has ended, so it is the one that the attempt left
    // behind. If it is blank, the text under the failure key is given instead, because an empty
    // result would mean success.
    const bool isSent = co_await sending;
    const std::string reason = isSent ? "" : status();
    co_return isSent || !IsBlank(reason) ? reason : Lan::Get(failure);
}

// ---- The numbered channels. During a battle for two without a chat, their tab shows the battle's notices alone.

std::string NoticeOr(const char* notice, const char* key)
{
    return Lan::Get(Chat::IsBattleNoticeReadOnly_Game() ? notice : key);
}

// What he says on the way to another channel is for those in there.
Task<bool> SendThere(std::string text)
{
    // The channel is noted before the wait, and 0 means that no switch was under way. In that case
    // the wait ends at once and the line goes to the current channel.
    const int left = Chat::IsSwitchingGlobalChannel() ? Chat::CurrentGlobalChannelNumber() : 0;
    const std::function<bool()> isOnTheWay = &Chat::IsSwitchingGlobalChannel;
    co_await While(isOnTheWay);
    // Still the same number after the wait means that the switch came to nothing, and the line
    // isn't sent to the channel he wanted to leave. Leaving 3 and arriving in 5 sends to 5; being
    // in 3 still gives false.
    if (left && left == Chat::CurrentGlobalChannelNumber())
        co_return false;
    co_return co_await Chat::SendGlobalAsync(std::move(text));
}

// ---- The guild

std::string GuildHint(const ChatReaders&)
{
    // The status replaces the usual hint just when the player can't send and there is a text that
    // says why.
    const std::string status = Chat::GuildStatusText_Game();
    return Chat::CanSendGuild_Game() || IsBlank(status) ? Lan::Get("Str_ChatGuildInputPlaceholder") : status;
}

Task<bool> SendToGuild(std::string id, std::string text)
{
    // The line was written for the guild with this id. If the player belongs to another by now, it
    // must not reach the new one.
    if (id != OV::GuildId())
        co_return false;
    co_return co_await Chat::SendGuildAsync_Game(std::move(text));
}

// ---- Whispers

std::string WhisperHint(const ChatReaders& partner)
{
    if (partner.nickname.empty())
        return Lan::Get("Str_ChatWhisperChooseUser");
    // Restriction and status belong to the selected partner. For another one they would tell about
    // the wrong conversation, so he gets the usual hint with his name.
    if (IsSelected(partner) && Chat::SelectedWhisperSendRestriction_Game())
        return Chat::WhisperStatusText_Game();
    return Format(Lan::Get("Str_ChatWhisperInputPlaceholder"), Chat::GetSafeDisplayText(partner.nickname));
}

Task<std::string> Whisper(ChatReaders partner, std::string text)
{
    // A partner known by name alone is looked up first, and the id that was found is used for this
    // sending. If the search fails, its reason is returned and nothing is sent.
    if (partner.id.empty()) {
        const FoundPartner found = co_await FindPartner(partner.nickname);
        if (found.trouble)
            co_return Lan::Get(found.trouble);
        partner.id = found.id;
    }
    co_return co_await Outcome(Chat::SendWhisperToAsync_Game(partner.id, partner.nickname, std::move(text)),
                               &Chat::WhisperStatusText_Game, "Str_ChatWhisperSendFailed");
}

// The rows must stand in the order of VisibleChannel, since TabOf uses its value as the index:
// Global 0, Guild 1, Whisper 2, Coop 3. A new channel needs its row at the same place.
const std::array kTabs{
    ChatTab{.category = "전체_Category",
            .label = [] { return NoticeOr("Str_ChatCoopNotice", "Str_ChatGlobal"); },
            .title = [] { return NoticeOr("Str_ChatCoopNotice", "Str_ChatGlobalTitle"); },
            .canWrite = [](const ChatReaders&) { return !Chat::IsBattleNoticeReadOnly_Game(); },
            .placeholder =
                [](const ChatReaders&) { return NoticeOr("Str_ChatCoopNoticeReadOnly", "Str_ChatInputPlaceholder"); },
            .empty =
                [](const ChatReaders&) {
                    return Chat::HasBattleNoticeContext_Game() ? Lan::Get("Str_ChatCoopNoticeEmpty")
                                                               : Chat::StatusText();
                },
            .messages = [](const ChatReaders&) { return Chat::GetGlobalDisplayMessages_Game(); },
            .send =
                [](ChatReaders, std::string text) {
                    return Outcome(SendThere(std::move(text)), &Chat::StatusText, "Str_ChatSendFailed");
                }},
    ChatTab{.category = "길드_Category",
            .label = [] { return Lan::Get("Str_ChatGuild"); },
            .title = [] { return Lan::Get("Str_ChatGuildTitle"); },
            .canWrite = [](const ChatReaders& guild) { return !guild.id.empty(); },
            .placeholder = &GuildHint,
            .empty = [](const ChatReaders&) { return Chat::GuildStatusText_Game(); },
            .messages = [](const ChatReaders&) { return Chat::GetGuildMessages_Game(); },
            .send =
                [](ChatReaders guild, std::string text) {
                    return Outcome(SendToGuild(std::move(guild.id), std::move(text)), &Chat::GuildStatusText_Game,
                                   "Str_ChatGuildSendFailed");
                }},
    ChatTab{.category = "귓속말_Category",
            .label = [] { return Lan::Get("Str_ChatWhisper"); },
            .title = [] { return Lan::Get("Str_ChatWhisper"); },
            .canWrite = [](const ChatReaders& partner) { return !partner.nickname.empty(); },
            .placeholder = &WhisperHint,
            .empty =
                [](const ChatReaders& partner) {
                    // The status is that of the selected conversation or, without a name, of
                    // having no partner yet. A named partner who isn't selected gets an empty
                    // text.
                    return IsSelected(partner) || partner.nickname.empty() ? Chat::WhisperStatusText_Game() : "";
                },
            .messages =
                [](const ChatReaders& partner) {
                    // The session gives the lines of the selected partner, so for another one the
                    // list stays empty instead of showing a stranger's conversation.
                    return IsSelected(partner) ? Chat::GetSelectedWhisperMessages_Game() : std::vector<ChatMessage>();
                },
            .send = &Whisper},
    ChatTab{.category = "Coop_Category",
            .label = [] { return Lan::Get("Str_ChatCoopRecruitment"); },
            .title = [] { return Lan::Get("Str_ChatCoopRecruitment"); },
            .canWrite = [](const ChatReaders&) { return Chat::IsEnabled(); },
            .placeholder = [](const ChatReaders&) { return Lan::Get("Str_ChatCoopPlaceholder"); },
            .empty = [](const ChatReaders&) { return Chat::CoopStatusText_Game(); },
            .messages = [](const ChatReaders&) { return Chat::GetCoopMessages_Game(); },
            .send =
                [](ChatReaders, std::string text) {
                    return Outcome(Chat::SendCoopAsync_Game(std::move(text)), &Chat::CoopStatusText_Game,
                                   "Str_ChatSendFailed");
                }},
};

} // namespace

bool IsSelected(const ChatReaders& partner)
{
    // Without the first test, a partner who has no id yet would count as selected whenever the
    // session's target is empty too.
    return !partner.id.empty() && partner.id == Chat::SelectedWhisperTargetUid_Game();
}

Task<FoundPartner> FindPartner(std::string nickname)
{
    const auto found = (co_await OV::SearchChatUser_Game(nickname)).first;
    // A failed search doesn't prove that the name is free, so isNobody stays false here.
    if (!found)
        co_return FoundPartner{"", "Str_ChatWhisperLoadFailed"};
    // The search may return other names than the one typed, so one hit with exactly this name and
    // a usable id is required. If "Ann" finds just "Anna", there is nobody of that name.
    if (found->size() != 1 || found->front().Nickname != nickname || Trim(found->front().UserId).empty())
        co_return FoundPartner{"", "Str_Friend_SearchEmpty", true};
    // The player found himself: the name exists, so isNobody stays false, but he can't be the
    // partner.
    if (found->front().UserId == OV::UserId())
        co_return FoundPartner{"", "Str_ChatWhisperInvalidTarget"};
    co_return FoundPartner{found->front().UserId};
}

const ChatTab& TabOf(VisibleChannel channel)
{
    return kTabs[static_cast<size_t>(channel)];
}
