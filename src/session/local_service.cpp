/*
 * Runs the service as a child process with two pipes: one to its standard input, held open here
 * for as long as it shall live, and one from its standard output, read for a single line. `output`
 * tells the state: while it is open the service is starting; once it is -1, `process` tells
 * whether the service still runs. Either the constructor waits for that line, or Watch, set going
 * by Serve, looks for it each frame; Watch also restarts a service that has ended.
 */
#include "session/local_service.h"

#include "engine/device/application.h"
#include "engine/device/log.h"
#include "engine/objects/world.h"
#include "engine/time/loop.h"
#include "session/backend/orvane_config.h"

#include <fcntl.h>
#include <poll.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <climits>
#include <stdexcept>
#include <system_error>

namespace {

struct Pipe
{
    int read = -1, write = -1;

    Pipe()
    {
        int ends[2];
        // The child gets only the copies made by dup2, which lack this flag. If it inherited the
        // writing end of its own input, it would never see that input end.
        if (pipe2(ends, O_CLOEXEC) != 0)
            throw std::system_error(errno, std::generic_category(), "pipe");
        read = ends[0];
        write = ends[1];
    }
    ~Pipe()
    {
        close(read);
        close(write);
    }
};

} // namespace

LocalService::LocalService(const std::filesystem::path& dataFolder, bool waits) : folder(dataFolder)
{
    Start();
    while (waits && !HasStarted()) {
        pollfd more{.fd = output, .events = POLLIN, .revents = 0};
        poll(&more, 1, -1);
    }
}

void LocalService::Start()
{
    const std::string program = std::filesystem::read_symlink("/proc/self/exe").replace_filename("service");
    std::vector<std::string> words{program, "--data", folder, "--port", port};
    if (Application::isEditor || Application::isTest)
        words.emplace_back("--developer");
    std::vector<char*> arguments;
    for (std::string& word : words)
        arguments.push_back(word.data());
    arguments.push_back(nullptr);
    Pipe toChild, fromChild;
    posix_spawn_file_actions_t files;
    posix_spawn_file_actions_init(&files);
    posix_spawn_file_actions_adddup2(&files, toChild.read, STDIN_FILENO);
    posix_spawn_file_actions_adddup2(&files, fromChild.write, STDOUT_FILENO);
    const int failure = posix_spawn(&process, program.c_str(), &files, nullptr, arguments.data(), environ);
    posix_spawn_file_actions_destroy(&files);
    if (failure != 0) {
        // After a failed spawn the id is unspecified, and Kill or waitpid must not use it.
        process = 0;
        throw std::system_error(failure, std::generic_category(), program);
    }
    // Keeps this program's ends and sets them to -1 in the pipes, whose destructors then close
    // just the child's ends. Were the child's writing end left open here, its death would not show
    // as the end of `output`.
    close(std::exchange(input, std::exchange(toChild.write, -1)));
    output = std::exchange(fromChild.read, -1);
    said.clear();
    // Watch reads once a frame and must not block; the constructor waits with poll instead.
    fcntl(output, F_SETFL, O_NONBLOCK);
}

// Whether its first line has come. Throws when that says, or its end, that the service doesn't start.
bool LocalService::HasStarted()
{
    char text[PIPE_BUF];
    const ssize_t size = read(output, text, sizeof text);
    if (size < 0 && (errno == EAGAIN || errno == EINTR))
        return false;
    said.append(text, std::max<ssize_t>(size, 0));
    const size_t end = said.find('\n');
    if (size > 0 && end == said.npos)
        return false;
    // From here on only the first line counts. "8123 none" gives port 8123 and `mended` "none";
    // "8123" alone leaves `mended` as it was; "0 disk full" throws with "disk full".
    close(std::exchange(output, -1));
    const std::string line = said.substr(0, end);
    const size_t space = std::min(line.find(' '), line.size());
    const std::string more = line.substr(std::min(space + 1, line.size()));
    if (line.empty() || line.starts_with("0 ")) {
        Kill();
        throw std::runtime_error("the game's service does not start: " + more);
    }
    port = line.substr(0, space);
    if (!more.empty())
        mended = more;
    address = "http://127.0.0.1:" + port;
    return true;
}

LocalService::~LocalService()
{
    // Stopped first, so that the service isn't started again while it ends.
    watch.Stop();
    if (output >= 0) // nobody has used it yet, and it would finish its start first
        Kill(SIGTERM);
    close(output);
    // This ends the service's input, which is its sign to finish; waiting before it would last
    // forever.
    close(input);
    if (process > 0)
        waitpid(process, nullptr, 0);
}

void LocalService::Kill(int signal)
{
    // kill with 0 or -1 would signal a whole group of processes, or every one it may.
    if (process <= 0)
        return;
    kill(process, signal);
    waitpid(std::exchange(process, 0), nullptr, 0);
}

// ---- While the program runs

void LocalService::Serve()
{
    OrvaneConfig::Instance().ServerDomainLocal = address;
    watch = EveryFrame(&World::PersistentRoot(), [this] { Watch(); }); // `mended` is set before any answer comes
}

// Never waits for the service, as the player plays on meanwhile.
void LocalService::Watch()
try {
    if (output >= 0) {
        if (HasStarted())
            OrvaneConfig::Instance().ServerDomainLocal = address;
    } else if (HasEnded() && Time::RealNow() >= nextStart) {
        Log::Error("The game's service has ended and is started again");
        Start();
    }
} catch (const std::exception& failure) {
    constexpr double kPause = 5; // seconds, after a start that failed
    // It has never been ready, so there is nothing to go on with. Otherwise the game continues,
    // and a new start is tried after the pause on any free port, as the old one may be what
    // failed.
    if (address.empty()) {
        fault = failure.what();
        watch.Stop();
        Loop::Quit();
        return;
    }
    Log::Error("{}", failure.what());
    port = "0";
    nextStart = Time::RealNow() + kPause;
}

bool LocalService::HasEnded()
{
    // Collects the ended child once; clearing the id keeps later calls from waiting for a number
    // that may belong to another process.
    if (process > 0 && waitpid(process, nullptr, WNOHANG) == process)
        process = 0;
    return process <= 0;
}
