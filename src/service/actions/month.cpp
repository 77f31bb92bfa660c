#include "service/actions/month.h"

#include "service/mail/posts.h"

#include <utility>

namespace {

std::vector<std::pair<const char*, Monthly::End>>& Ends()
{
    static std::vector<std::pair<const char*, Monthly::End>> ends;
    return ends;
}

} // namespace

Monthly::Monthly(const char* title, End end)
{
    Ends().emplace_back(title, end);
}

void Monthly::Check(Call& call, ServerData& save)
{
    const int now = call.now.Year() * 100 + call.now.Month();
    const int last = std::exchange(save.QuestData.month, now); // a later one if the clock was ahead
    const bool hasEnded = last != 0 && last < now;
    if (hasEnded)
        for (const auto& [title, end] : Ends())
            if (const std::vector<Reward> owed = Reward::Combine(end(save, call.now)); !owed.empty())
                Posts::SendGifts(call.database, call.userId, title, owed);
}
