#include "drivers/quotes/Peers.h"

#include <signal.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <stdexcept>

#include "platform/system/Paths.h"

Peers::Peers(const std::string& installation) {
    int ends[2];
    if (pipe(ends) != 0)
        throw std::runtime_error("no pipe");
    m_output = ends[0];
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    posix_spawn_file_actions_adddup2(&actions, ends[1], STDOUT_FILENO);
    posix_spawn_file_actions_addclose(&actions, ends[0]);
    const std::string program = paths::Native(paths::Folder(paths::ProgramFile()) + "../peers/peers");
    char* arguments[] = {const_cast<char*>(program.c_str()), const_cast<char*>("--installation"),
                         const_cast<char*>(installation.c_str()), nullptr};
    const int failed = posix_spawn(&m_process, program.c_str(), &actions, nullptr, arguments, environ);
    posix_spawn_file_actions_destroy(&actions);
    close(ends[1]);
    std::string lines = "\n";
    char letter;
    while (!failed && !lines.ends_with("\nready\n") && read(m_output, &letter, 1) == 1)
        lines += letter;
    if (lines.ends_with("\nready\n"))
        return;
    close(m_output);
    if (!failed)
        waitpid(m_process, nullptr, 0);
    throw std::runtime_error("the servers of " + program + " do not start");
}

Peers::~Peers() {
    kill(m_process, SIGTERM);
    waitpid(m_process, nullptr, 0);
    close(m_output);
}
