/*
 * Finds room codes in chat text and makes them links, and writes and sends invitations.
 * FormatLinks cuts the text into words with WordLength and puts each to TryNormalizeCode, the same
 * check that BuildMessage makes before it writes an invitation.
 */
#include "session/chat/chat_room_invite.h"

#include "engine/text/strings.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"
#include "session/chat/channels.h"
#include "session/ov/ov.h"

#include <fmt/core.h>

#include <cwctype>

namespace {

// How many bytes of letters, digits and "_" of any script the text begins with.
size_t WordLength(std::string_view text)
{
    static const locale_t anyScript = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
    size_t length = 0;
    // The length grows only after a character was accepted, so a break leaves out the refused one.
    // It counts bytes: "12가!" gives 1 + 1 + 3 = 5.
    for (std::string_view rest = text; !rest.empty(); length = text.size() - rest.size()) {
        const char32_t character = TakeCharacter(rest);
        if (character != '_' && !iswalnum_l(static_cast<wint_t>(character), anyScript))
            break;
    }
    return length;
}

} // namespace

ChatRoomInvite_Game::Links ChatRoomInvite_Game::FormatLinks(std::string_view text)
{
    // Done before the link tags are added, so that they aren't treated as part of the player's
    // text.
    const std::string safe = GameChatSession::GetSafeDisplayText(text);
    Links links{};
    for (std::string_view rest = safe; !rest.empty();) {
        // A separator has length 0, so at least one byte is taken or the loop would never end.
        // Only a whole word can be a code: "1234!" gives a link and "!", but "a1234" and "12345"
        // stay plain.
        const std::string_view word = rest.substr(0, std::max<size_t>(1, WordLength(rest)));
        rest.remove_prefix(word.size());
        if (TryNormalizeCode(word)) {
            links.hasLinks = true;
            links.text +=
                fmt::format(R"(<link="room:{0}"><color=#9DCFF2><u><nobr>{0}</nobr></u></color></link>)", word);
        } else
            links.text += word;
    }
    return links;
}

std::optional<std::string> ChatRoomInvite_Game::TryNormalizeCode(std::string_view value)
{
    const bool isCode = (value.size() == 4 || value.size() == 6) &&
                        std::ranges::all_of(value, [](char c) { return c >= '0' && c <= '9'; });
    return isCode ? std::optional(std::string(value)) : std::nullopt;
}

std::string ChatRoomInvite_Game::BuildMessage(std::string_view nickname, std::string_view code)
{
    if (!TryNormalizeCode(code))
        return "";
    return Format(Lan::Get("Str_RoomChatInvite"), Chat::ShownName(nickname), code);
}

Task<bool> GameChatSession::SendRoomInviteAsync_Game(std::string code, std::function<bool()> isRoomOpen)
{
    return SendCoopAsync_Game(ChatRoomInvite_Game::BuildMessage(OV::Nickname(), code), std::move(isRoomOpen));
}
