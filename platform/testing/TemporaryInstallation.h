#pragma once

#include <stdlib.h>

#include <filesystem>
#include <string>

#include "platform/system/Paths.h"

// An empty installation of its own for a test; gone afterwards. Relative paths begin there.
class TemporaryInstallation {
public:
    TemporaryInstallation() : m_before(paths::InstallationFolder()) {
        m_folder = std::filesystem::temp_directory_path() / "velmora-test-XXXXXX";
        mkdtemp(m_folder.data());
        paths::SetInstallationFolder(paths::FromNative(m_folder));
    }
    ~TemporaryInstallation() {
        paths::SetInstallationFolder(m_before);
        std::error_code ignored;
        std::filesystem::remove_all(m_folder, ignored);
    }
    const std::string& Folder() const { return m_folder; }  // without a separator at its end

private:
    TemporaryInstallation(const TemporaryInstallation&) = delete;
    std::string m_before, m_folder;
};
