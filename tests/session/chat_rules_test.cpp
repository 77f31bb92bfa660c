// How lines of the chat are kept, shown and limited, without a service.
#include "core/core.h"
#include "engine/engine.h"
#include "engine/storage/preferences.h"
#include "rules/text/lan.h"
#include "session/chat/chat_local_block.h"
#include "session/chat/chat_room_invite.h"
#include "session/chat/game_chat_session.h"
#include "session/chat/line_cache.h"
#include "session/chat/send_limit.h"

#include <gtest/gtest.h>

namespace {

// Feeds made-up lines, texts and times straight into the chat's rules: the cache that sorts lines
// and drops repeats, the cleaning of text, the links to rooms and the limit on sending. Times are
// plain numbers handed in, so nothing waits for a clock. Line builds a global message whose time,
// text and sender can be varied one by one, which is what the cache tells repeats by.
ChatMessage Line(int64_t time, std::string text, std::string uid = "ann")
{
    ChatMessage line;
    line.Channel = ChatRules::kGlobal;
    line.Uid = std::move(uid);
    line.Nickname = "Ann";
    line.Text = std::move(text);
    line.UnixMs = time;
    return line;
}

TEST(ChatRules, KeepsEachLineOnceByTime)
{
    LineCache<ChatMessage> lines;
    // The newest comes first, so from 100 downwards each line is older than the 500 kept. Add
    // still returns true for it, though it is dropped at once: 101 stays in front.
    for (int i = 600; i > 0; --i)
        EXPECT_TRUE(lines.Add(Line(i, "text")));
    EXPECT_EQ(lines.All().size(), 500u);
    EXPECT_EQ(lines.All().front().UnixMs, 101);
    EXPECT_FALSE(lines.Add(Line(300, "text")));
    EXPECT_TRUE(lines.Add(Line(300, "text", "bo"))); // somebody else at the same moment
    EXPECT_TRUE(std::ranges::is_sorted(lines.All(), {}, &ChatMessage::UnixMs));

    LineCache<WhisperMessage_Game> whispers;
    // "9" comes last and is greater as text, yet "10" is the newest: at equal times the ids count
    // as numbers.
    for (const char* id : {"10", "9"}) {
        WhisperMessage_Game whisper; // of the same moment
        whisper.MessageId = id;
        whispers.Add(whisper);
    }
    EXPECT_EQ(whispers.Newest()->MessageId, "10");
}

TEST(ChatRules, MakesTextSafeToShow)
{
    // The limit is 200 UTF-16 units. One more letter fits after these 199, but the emoji needs two
    // units and is left out whole.
    const std::string letters(199, 'a');
    const std::pair<std::string, std::string> cases[] = {
        {"", ""},
        {"<b>hi</b>\\n", "[b]hi[/b]/n"},
        {"a\nb\tc\x7F"
         "d",
         "a b c d"},
        {"\u2028안녕\u0085", " 안녕 "},
        {letters + "bcd", letters + "b"},
        {letters + "😀", letters}, // no half characters
    };
    for (const auto& [text, safe] : cases)
        EXPECT_EQ(GameChatSession::GetSafeDisplayText(text), safe);
}

TEST(ChatRules, LinksCodesOfRooms)
{
    // A code has exactly four or six ASCII digits. Letters, Korean ones too, digits and
    // underscores beside it spoil it; spaces, punctuation and brackets don't.
    const std::pair<std::string, int> cases[] = {
        {"1234", 1},   {"come to 123456!", 1}, {"1234 5678", 2}, {"방 1234, 빨리", 1},
        {"12345", 0},  {"1234567", 0},         {"room1234", 0},  {"1234_", 0},
        {"1234로", 0}, {"<1234>", 1},          {"１２３４", 0},
    };
    for (const auto& [text, count] : cases) {
        const auto [shown, hasLinks] = ChatRoomInvite_Game::FormatLinks(text);
        int found = 0;
        for (size_t at = shown.find("<link="); at != std::string::npos; at = shown.find("<link=", at + 1))
            ++found;
        EXPECT_EQ(found, count) << text;
        EXPECT_EQ(hasLinks, count > 0) << text;
    }
    EXPECT_EQ(ChatRoomInvite_Game::FormatLinks("a 0123").text,
              R"(a <link="room:0123"><color=#9DCFF2><u><nobr>0123</nobr></u></color></link>)");
    EXPECT_EQ(ChatRoomInvite_Game::BuildMessage("Ann", "12a4"), "");
}

TEST(ChatRules, LimitsWhatIsSent)
{
    ChatSendLimit limit;
    for (int second = 0; second < 5; ++second) {
        EXPECT_EQ(limit.Refusal(second), "");
        limit.Accepted(second);
    }
    // Five lines are allowed in ten seconds. The one sent at 0 still counts at 10, where a second
    // is shown as left, and no longer at 10.01.
    EXPECT_EQ(limit.Refusal(5), ChatSendLimit::kKnown);
    EXPECT_EQ(limit.SecondsLeft(5), 5);
    EXPECT_EQ(limit.Refused(5), ChatSendLimit::kKnown); // the count here explains the service's refusal
    EXPECT_EQ(limit.SecondsLeft(10), 1);
    EXPECT_EQ(limit.Refusal(10.01), "");
    EXPECT_EQ(limit.SecondsLeft(10.01), 0);

    // The last line went out at 4, so the count can't explain this refusal. It then holds for one
    // second, and the half second left at 20.5 is rounded up.
    EXPECT_EQ(limit.Refused(20), ChatSendLimit::kUnknown);
    EXPECT_EQ(limit.Refusal(20.5), ChatSendLimit::kUnknown);
    EXPECT_EQ(limit.SecondsLeft(20.5), 1);
    EXPECT_EQ(limit.Refusal(21), "");
}

} // namespace
