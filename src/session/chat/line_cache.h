// LineCache: the newest lines of one conversation, by time, each once however often it arrives.
#pragma once

#include "rules/shared/chat_records.h"

#include <algorithm>
#include <string_view>
#include <tuple>

inline auto OrderOf(const ChatMessage& line)
{
    return std::tie(line.UnixMs, line.Channel, line.GlobalChannelNumber, line.GuildId, line.Uid, line.Text);
}
inline auto OrderOf(const WhisperMessage_Game& line)
{
    // Ids are numbers: the longer one is the later.
    return std::tuple(line.UnixMs, line.MessageId.size(), std::string_view(line.MessageId),
                      std::string_view(line.FromUid), std::string_view(line.ToUid), std::string_view(line.Text));
}

template <class Line>
class LineCache
{
public:
    bool Add(const Line& line) // false: it is there already
    {
        const auto isBefore = [](const Line& a, const Line& b) { return OrderOf(a) < OrderOf(b); };
        const auto place = std::lower_bound(lines.begin(), lines.end(), line, isBefore);
        if (place != lines.end() && !isBefore(line, *place))
            return false;
        lines.insert(place, line);
        if (lines.size() > kMost)
            lines.erase(lines.begin());
        return true;
    }
    void Clear() { lines.clear(); }
    const std::vector<Line>& All() const { return lines; }
    const Line* Newest() const { return lines.empty() ? nullptr : &lines.back(); }

private:
    static constexpr size_t kMost = 500;
    std::vector<Line> lines;
};
