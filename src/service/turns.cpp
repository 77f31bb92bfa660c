#include "service/turns.h"

#include "engine/time/async.h"

namespace {

std::map<std::string, std::deque<Completion<>>> waiting; // by who
std::string last;                                        // whose turn it was

// One at a time, as what else has come meanwhile is not to wait for all of them.
void Next()
{
    auto next = waiting.upper_bound(last);
    if (next == waiting.end())
        next = waiting.begin();
    last = next->first;
    const Completion<> turn = next->second.front();
    next->second.pop_front();
    if (next->second.empty())
        waiting.erase(next);
    if (!waiting.empty())
        Post(Next);
    turn.Complete();
}

} // namespace

Task<> Turns::Wait(const std::string& who, size_t most)
{
    if (waiting.empty())
        Post(Next);
    std::deque<Completion<>>& calls = waiting[who];
    if (calls.size() >= most)
        throw TaskEnded();
    return calls.emplace_back();
}
