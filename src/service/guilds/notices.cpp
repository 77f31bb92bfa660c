/*
 * Holds recent deeds of players in memory and compares the marked lines of their games with them.
 * Expect adds a deed, at once or when a call commits; Check spends the deed whose text equals the
 * line, or gives the line back without its marks. All share one queue, which Expect keeps short.
 */
#include "service/guilds/notices.h"

#include "engine/text/strings.h"
#include "engine/time/time.h"
#include "rules/shared/guild_marks.h"

#include <deque>

namespace {

constexpr double kMemory = 60; // seconds
constexpr int kMost = 20;      // of one player: each is compared in all languages

struct Deed
{
    std::string userId;
    GuildNotices::Text text;
    double until;
};
std::deque<Deed> deeds; // the oldest first

bool Fits(const Deed& deed, const std::string& nickname, std::string_view told)
{
    // Nothing tells in which language the line was written, so the text is built in each one until
    // it fits.
    for (int i = 0; i < static_cast<int>(SystemLanguage::Unknown); ++i)
        if (deed.text(nickname, static_cast<SystemLanguage>(i)) == told)
            return true;
    return false;
}

} // namespace

void GuildNotices::Expect(const std::string& userId, Text text)
{
    const double now = Time::RealNow();
    // All entries last equally long and are added at the end, so the first one that still counts
    // ends the search.
    while (!deeds.empty() && deeds.front().until < now)
        deeds.pop_front();
    if (std::ranges::count(deeds, userId, &Deed::userId) >= kMost)
        deeds.erase(std::ranges::find(deeds, userId, &Deed::userId));
    deeds.push_back({userId, std::move(text), now + kMemory});
}

void GuildNotices::Expect(Call& call, Text text)
{
    call.OnCommit([userId = call.userId, text = std::move(text)] { Expect(userId, text); });
}

std::string GuildNotices::Check(const std::string& userId, const std::string& nickname, const std::string& line)
{
    const std::string_view mark = GuildMarks::Of(line);
    if (mark.empty() || mark == GuildMarks::kRefresh)
        return line;
    std::string_view told = Trim(std::string_view(line).substr(mark.size()));
    const auto deed =
        std::ranges::find_if(deeds, [&](const Deed& one) { return one.userId == userId && Fits(one, nickname, told); });
    if (deed != deeds.end()) {
        deeds.erase(deed); // each is told once
        return line;
    }
    // Marks can stand one behind another: with only the first gone, the next would make it a
    // marked line again.
    while (!GuildMarks::Of(told).empty())
        told = Trim(told.substr(GuildMarks::Of(told).size()));
    return std::string(told);
}
