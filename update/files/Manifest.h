#pragma once

#include <optional>
#include <string>
#include <vector>

#include "update/files/Version.h"

struct FileEntry {
    std::string path;  // from the installation, with the name
    std::string checksum, sha256;
    std::string servername, serverpath;
    int64_t size = 0;  // as stored on the server
    bool compressed = false, executable = false;

    bool IsForced() const { return checksum == "force"; }
    bool Matches(std::string_view content) const;
    bool IsIn(const std::string& folder) const;  // the folder with its separator; empty: the installation
};

namespace update {

// What a release consists of. One exists only when it is signed and all its paths stay inside the installation.
struct Manifest {
    std::optional<Version> version;
    std::string autorun;
    std::vector<FileEntry> files;
    std::vector<std::string> scripts, deletions;

    static std::optional<Manifest> Parse(const std::string& name, const std::string& text,
                                         const std::string& signature);
    static std::optional<Manifest> Load(const std::string& file);
    const FileEntry* Find(const std::string& path) const;
};

}  // namespace update
