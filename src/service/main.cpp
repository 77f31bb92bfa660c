// service: answers the game on a port of the loopback address. It prints the port when it is ready, and behind it what
// Storage::Mend had to do; or 0 and why it can't start. Where its standard input is a pipe, it ends with that: whoever
// started it holds the other end, so it ends with the starter, however that ends.
#include "engine/http/listen.h"
#include "engine/objects/world.h"
#include "engine/random/random.h"
#include "engine/storage/user_folder.h"
#include "engine/time/loop.h"
#include "engine/time/timer.h"
#include "service/account/accounts.h"
#include "service/actions/month.h"
#include "service/charts.h"
#include "service/guilds/guilds.h"
#include "service/hubs/hub.h"
#include "service/remote_config.h"
#include "service/service.h"
#include "service/settings.h"
#include "service/storage.h"
#include "service/turns.h"

#include <malloc.h>
#include <sys/stat.h>
#include <unistd.h>

#include <charconv>
#include <csignal>
#include <iostream>
#include <thread>

namespace {

constexpr std::string_view kHelp = R"(Usage: service [--data FOLDER] [--port PORT] [--developer]
Keeps the players' accounts and saves in FOLDER (by default the game's own). Ends with the pipe that it reads from, if any.
It answers on this computer only, at PORT and, for chat and matches, the next one. Games know a service by its address,
so give it the same PORT at each start, or its players begin anew.
--developer lets players change their saves at will.
)";

void EndWithInput()
{
    struct stat input = {};
    if (fstat(STDIN_FILENO, &input) != 0 || !S_ISFIFO(input.st_mode))
        return;
    std::thread([] {
        char rest[64];
        while (read(STDIN_FILENO, rest, sizeof rest) > 0) {
        }
        Post(Loop::Quit);
    }).detach();
}

// In order, or the last changes would lie beside service.db, not in it.
void EndWithSignals()
{
    for (const int signal : {SIGINT, SIGTERM, SIGHUP})
        if (std::signal(signal, [](int) { Loop::Quit(); }) == SIG_IGN) // by nohup or a script's &, to outlive them
            std::signal(signal, SIG_IGN);
}

// Has the process keep the memory that it frees. Requests and saves are long and short-lived, and getting fresh pages
// from the system for each takes ten times as long as reading them.
void KeepMemory()
{
    constexpr int kLargest = 32 << 20, kMost = 256 << 20; // bytes
    mallopt(M_MMAP_THRESHOLD, kLargest);
    mallopt(M_TRIM_THRESHOLD, kMost);
}

std::string CallerOf(Service& service, const HttpRequest& request)
{
    try {
        return Accounts::FindCaller(service.Data(), request);
    } catch (const DatabaseError&) { // the answer meets the same fault, and deals with it
        return "";
    }
}

Task<HttpReply> Answer(Service* service, HttpRequest request)
{
    const std::string caller = CallerOf(*service, request);
    if (caller.empty() && request.body.size() > kMostOfStrangers) {
        request.body.resize(kMostOfStrangers + 1); // still too long, so refused later, but small until then
        request.body.shrink_to_fit();
    }
    const std::string who = caller.empty() ? std::to_string(request.address) : caller;
    co_await Turns::Wait(who, request.body.size());
    co_return service->Answer(request);
}

bool ReadPort(std::string_view text, int& port)
{
    uint16_t number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    port = number;
    return error == std::errc() && end == text.data() + text.size();
}

bool ReadFolder(const std::filesystem::path& folder)
{
    const bool isUsable = CanStoreIn(folder);
    if (isUsable)
        SetUserFolder(folder);
    return isUsable;
}

int Run(int port)
{
    Http::AllowManyFiles(); // each player has two streams, each with two files
    KeepMemory();
    Random::Unseed();
    const std::filesystem::path file = UserFolder() / "service.db";
    const bool isNew = !std::filesystem::exists(file);
    std::string mended = Storage::Mend(file);
    ServiceCharts::Load();
    ServiceConfig::Load();
    Settings::Load(); // logs what is wrong in them
    Service service(file);
    if (mended.empty())
        mended = Storage::MendSaves(service.Data(), file);
    ServiceCharts::KeepLostMaps(service.Data());
    Guilds::ExcuseMasters(service.Data());
    Monthly::KeepTables(service.Data());
    constexpr float kHour = 3600;
    Every(&World::PersistentRoot(), {.period = kHour, .first = isNew ? kHour : 0, .clock = Clock::Real},
          [file] { Storage::KeepCopy(file); });
    const HttpServer server([&service](HttpRequest request) { return Answer(&service, std::move(request)); }, port);
    const Hubs::Server hubs(service.Data(), server.Port() + 1);
    std::cout << server.Port() << " " << mended << std::endl;
    EndWithInput();
    EndWithSignals();
    Loop::Run(Loop::Pace::OnCall);
    return Storage::isDamaged;
}

} // namespace

int main(int count, char** arguments)
{
    try {
        int port = 0; // any free one
        for (int i = 1; i < count; ++i) {
            const std::string name = arguments[i];
            if (name == "--developer") {
                Settings::isDeveloper = true;
                continue;
            }
            if ((name != "--data" && name != "--port") || ++i == count) {
                std::cerr << kHelp;
                return 2;
            }
            const std::string value = arguments[i];
            if (name == "--data" ? !ReadFolder(value) : !ReadPort(value, port))
                throw std::invalid_argument(name + " cannot be \"" + value + '"');
        }
        return Run(port);
    } catch (const std::exception& failure) {
        std::cerr << "service: " << failure.what() << "\n";
        std::cout << "0 " << failure.what() << std::endl;
        return 1;
    }
}
