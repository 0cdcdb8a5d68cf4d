#pragma once

#include <cstdlib>
#include <filesystem>

#include "BuildFolders.h"
#include "platform/testing/TemporaryInstallation.h"

// An installation with the built settings and texts and no other module. One for the process, because the modules keep
// what they have read.
inline void UseTestInstallation() {
    namespace fs = std::filesystem;
    static TemporaryInstallation* installation = nullptr;
    if (installation)
        return;
    installation = new TemporaryInstallation;
    const fs::path root = installation->Folder();
    fs::copy(fs::path(VELMORA_SOURCE_DIR) / "install", root, fs::copy_options::recursive);
    fs::create_directories(root / "bin");
    for (const char* module : {"Settara.so", "Lexicana.so"})
        fs::create_symlink(fs::path(VELMORA_INSTALLATION) / "bin" / module, root / "bin" / module);
    setenv("VELMORA_BIN", (root / "bin").c_str(), 1);
    std::atexit([] { delete installation; });
}
