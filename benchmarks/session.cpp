// The way of a player who comes back, from the first question at a start to his save, at 60 frames a second as in the
// game: aim under 0.3 s.
#include "engine/storage/preferences.h"
#include "engine/storage/user_folder.h"
#include "engine/time/loop.h"
#include "session/account/sign_in.h"
#include "session/account/start_up.h"
#include "session/backend/orvane_config.h"
#include "session/clock/server_manager.h"
#include "session/cloud/cloud_manager.h"
#include "session/local_service.h"
#include "session/user/user.h"

#include <benchmark/benchmark.h>

#include <thread>

namespace {

// The && chain runs the steps in order, and the first that fails ends it with false, so no later
// request is sent. CheckMaintenance has to give 0 for the chain to go on.
Task<bool> ComeBack()
{
    const bool isBack = co_await Orvane::InitializeBackEnd() && co_await Orvane::CheckVersion() &&
                        co_await Orvane::CheckMaintenance() == 0 && (co_await SignIn::WithToken()).IsSuccess() &&
                        co_await SignIn::GetUserInfo() && co_await CloudManager::GetKey() &&
                        co_await Orvane::GetUserData(ServerManager::GetServerTime());
    co_return isBack;
}

bool Wait(Task<bool> task)
{
    // The deadline moves by 16,667 µs from the last deadline, not from the end of a step, so a
    // slow step shortens the next sleep and the pace stays at 60 a second. The end of a task is
    // noticed after the sleep, so times come in whole frames.
    auto frame = std::chrono::steady_clock::now();
    while (!task.IsDone()) {
        Loop::Step();
        std::this_thread::sleep_until(frame += std::chrono::microseconds(16'667));
    }
    bool result = false;
    // A plain function cannot co_await, so a small coroutine fetches the result. `result` is read
    // right after the call, which relies on the task being done by then.
    const auto take = [](Task<bool> from, bool* to) -> Task<> { *to = co_await from; };
    take(task, &result);
    return result;
}

void SignInToSave(benchmark::State& state)
{
    const std::filesystem::path folder = std::filesystem::temp_directory_path() / "sign-in-benchmark";
    std::filesystem::remove_all(folder);
    Preferences::Close(); // those of another benchmark know a guest of another service
    SetUserFolder(folder / "player");
    {
        const LocalService service(folder / "service");
        OrvaneConfig::Instance().ServerDomainLocal = service.Address();
        // The guest signs in once before the timing, so that each timed round is a return to an
        // existing account.
        const auto reply = SignIn::Login(Account::AccountType::Guest);
        while (!reply.IsDone())
            Loop::Step();
        for (auto _ : state)
            if (!Wait(ComeBack()))
                state.SkipWithError("no save");
        Orvane::User.reset();
        Loop::Reset();
    }
    Preferences::Close();
    std::filesystem::remove_all(folder);
}
// Most of a round is spent asleep, which processor time would leave out.
BENCHMARK(SignInToSave)->Name("SignIn")->Unit(benchmark::kMillisecond)->UseRealTime()->Iterations(15);

} // namespace
