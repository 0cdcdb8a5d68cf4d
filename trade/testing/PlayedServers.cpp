/*
 * Builds a private installation and runs the played servers on it in a thread of their own. The
 * constructor copies the files, writes the settings and server addresses over them, and only then
 * starts the thread.
 */
#include "trade/testing/PlayedServers.h"

#include <cstdlib>
#include <filesystem>
#include <stdexcept>

#include "peers/Installation.h"
#include "platform/system/Files.h"

namespace {

namespace fs = std::filesystem;

constexpr peers::Moment c_start{20240619, 10 * 3600, 0};

// Without what a user of the built client has left there.
void CopyInstallation(const fs::path& to) {
    const fs::path from = fs::canonical(paths::Native(paths::BinFolder())).parent_path();
    for (const char* folder : {"system", "TradeDayFile", "public/supportmodule"}) {
        // With an error code a missing folder gives an empty walk instead of an exception.
        std::error_code missing;
        for (const fs::directory_entry& entry : fs::recursive_directory_iterator(from / folder, missing)) {
            const fs::path copy = to / entry.path().lexically_relative(from);
            if (!entry.is_regular_file() || copy.string().ends_with("User.xml"))
                continue;
            fs::create_directories(copy.parent_path());
            fs::copy_file(entry, copy);
        }
    }
}

}  // namespace

CPlayedServers::CPlayedServers() : m_peers({.ports = peers::Ports::Free(), .start = c_start}) {
    setenv("XDG_CONFIG_HOME", Folder().c_str(), 1);
    CopyInstallation(Folder());
    // After the copy, because copy_file throws when its target already exists.
    const bool written = files::Write("system/lmrconfig/KZRSystem.xml",
                                      "<root><QxSystem><IsProfitMonitor value=\"1\" /></QxSystem></root>");
    if (!written || !peers::WriteAddresses(Folder(), Ports()))
        throw std::runtime_error("the installation cannot be copied");
    // Last, since an exception with a running thread in m_thread would end the program.
    m_thread = std::thread([this] { m_peers.Run(); });
}

CPlayedServers::~CPlayedServers() {
    // Run has to be told to return before the join, which would otherwise wait for it.
    m_peers.Stop();
    m_thread.join();
}
