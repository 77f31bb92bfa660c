#include "session/local_service.h"

#include "engine/device/application.h"

#include <fcntl.h>
#include <signal.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <stdexcept>
#include <system_error>

namespace {

struct Pipe
{
    int read = -1, write = -1;

    Pipe()
    {
        int ends[2];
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

std::string ReadLine(int file)
{
    std::string line;
    for (char c; read(file, &c, 1) == 1 && c != '\n';)
        line += c;
    return line;
}

} // namespace

LocalService::LocalService(const std::filesystem::path& dataFolder)
{
    const std::string program = std::filesystem::read_symlink("/proc/self/exe").replace_filename("service");
    const std::string folder = dataFolder;
    char* const arguments[] = {
        const_cast<char*>(program.c_str()), const_cast<char*>("--data"), const_cast<char*>(folder.c_str()),
        Application::isEditor || Application::isTest ? const_cast<char*>("--developer") : nullptr, nullptr};
    Pipe toChild, fromChild;
    posix_spawn_file_actions_t files;
    posix_spawn_file_actions_init(&files);
    posix_spawn_file_actions_adddup2(&files, toChild.read, STDIN_FILENO);
    posix_spawn_file_actions_adddup2(&files, fromChild.write, STDOUT_FILENO);
    const int failure = posix_spawn(&process, program.c_str(), &files, nullptr, arguments, environ);
    posix_spawn_file_actions_destroy(&files);
    if (failure != 0)
        throw std::system_error(failure, std::generic_category(), program);
    close(std::exchange(fromChild.write, -1)); // else a child that ends at once would not end the reading
    input = std::exchange(toChild.write, -1);

    const std::string port = ReadLine(fromChild.read);
    if (port.empty()) {
        Kill();
        throw std::runtime_error("the game's service does not start");
    }
    address = "http://127.0.0.1:" + port;
}

LocalService::~LocalService()
{
    close(input);
    if (process > 0)
        waitpid(process, nullptr, 0);
}

void LocalService::Kill()
{
    kill(process, SIGKILL);
    waitpid(std::exchange(process, 0), nullptr, 0);
}
