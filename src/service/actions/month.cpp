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
    int& month = save.QuestData.month;
    const bool hasEnded = month != 0 && month < now;
    month = std::max(month, now);
    if (hasEnded)
        for (const auto& [title, end] : Ends())
            if (const std::vector<Reward> owed = Reward::Combine(end(save, call.now)); !owed.empty())
                Posts::SendGifts(call.database, call.userId, title, owed);
}
