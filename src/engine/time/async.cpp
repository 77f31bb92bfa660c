#include "engine/time/async.h"

#include <condition_variable>
#include <mutex>
#include <thread>

// ---- AsyncLock

Task<AsyncLock::Guard> AsyncLock::Enter()
{
    Completion<Guard> entered;
    if (std::exchange(state->taken, true))
        state->waiting.push_back(entered);
    else
        entered.Complete(state);
    return entered;
}

AsyncLock::Guard::~Guard()
{
    if (!state)
        return;
    if (state->waiting.empty()) {
        state->taken = false;
        return;
    }
    // The next one enters a little later, not inside the scope that is just ending. Should nobody await it any more,
    // or the call be dropped, its guard goes at once and lets in the one after it.
    const Completion<Guard> next = std::move(state->waiting.front());
    state->waiting.pop_front();
    Post([next, turn = std::make_shared<Guard>(state)] { next.Complete(std::move(*turn)); });
}

// ---- Threads

namespace {

const std::thread::id mainThread = std::this_thread::get_id();

// A few threads, started with the first work. At the end of the process running work is finished, waiting work dropped.
class Workers
{
public:
    void Add(std::function<void()> work)
    {
        {
            const std::lock_guard lock(mutex);
            queue.push_back(std::move(work));
        }
        wake.notify_one();
    }

private:
    void Work(const std::stop_token& stop)
    {
        for (;;) {
            std::function<void()> work;
            {
                std::unique_lock lock(mutex);
                if (!wake.wait(lock, stop, [this] { return !queue.empty(); }) || stop.stop_requested())
                    return;
                work = std::move(queue.front());
                queue.pop_front();
            }
            work();
        }
    }

    std::mutex mutex;
    std::condition_variable_any wake;
    std::deque<std::function<void()>> queue;
    std::jthread threads[4] = {Start(), Start(), Start(), Start()}; // last: they use the members above

    std::jthread Start()
    {
        return std::jthread([this](const std::stop_token& stop) { Work(stop); });
    }
};

} // namespace

bool OnMainThread()
{
    return std::this_thread::get_id() == mainThread;
}

void MainThreadAwaiter::await_suspend(std::coroutine_handle<>) const
{
    const auto task = TaskCore::Current();
    TaskCore::Suspend(); // first: the main thread may take it up at once
    Post([task] { TaskCore::Resume(task); });
}

void RunOnWorker(std::function<void()> work)
{
    static Workers workers;
    workers.Add(std::move(work));
}
