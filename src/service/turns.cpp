// Fair queueing: a call's place in the line is where it would end if all who wait were answered at once, each at the
// same speed.
#include "service/turns.h"

#include "engine/time/async.h"

namespace {

constexpr size_t kCall = 8 << 10;         // bytes: reading them takes as long as answering a short call
constexpr size_t kMostWaiting = 16 << 20; // 2,000 short calls, which take a second

struct Caller
{
    uint64_t end = 0; // place of his last call
    int calls = 0;
};
struct Waiting
{
    std::string who;
    size_t weight;
    Completion<> turn;
};

std::map<std::string, Caller> callers; // who have calls that wait
std::multimap<uint64_t, Waiting> line; // by their places
uint64_t reached = 0;                  // the place where the line would be if all were answered at once
size_t waiting = 0;                    // weight of the line

Waiting TakeOut(std::multimap<uint64_t, Waiting>::iterator place)
{
    Waiting call = std::move(line.extract(place).mapped());
    waiting -= call.weight;
    if (--callers[call.who].calls == 0)
        callers.erase(call.who);
    return call;
}

// Answers one call at a time, so that new ones need not wait for all that are in the line.
void Next()
{
    const size_t count = callers.size();
    const Waiting call = TakeOut(line.begin());
    reached += call.weight / count;
    if (!line.empty())
        Post(Next);
    call.turn.Complete();
}

} // namespace

Task<> Turns::Wait(const std::string& who, size_t bytes)
{
    if (line.empty())
        Post(Next);
    const Completion<> turn;
    const size_t weight = kCall + bytes;
    Caller& caller = callers[who];
    ++caller.calls;
    caller.end = std::max(caller.end, reached) + weight;
    line.emplace(caller.end, Waiting{who, weight, turn});
    waiting += weight;
    if (waiting > kMostWaiting) {
        const auto last = std::prev(line.end());
        callers[last->second.who].end -= last->second.weight;
        TakeOut(last).turn.Fail(std::make_exception_ptr(TaskEnded()));
    }
    return turn;
}
