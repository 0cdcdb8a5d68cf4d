#include "helpers/text/Paths.h"

#include <filesystem>

#include "platform/system/Files.h"
#include "platform/system/Paths.h"

CString GetModuleFilePath() {
    return paths::ProgramFile();
}
CString GetModuleFileTitle() {
    return paths::FileName(paths::ProgramFile());
}
CString GetModulePath() {
    return paths::InstallationFolder();
}

CString GetFolderByKind(int kind) {
    static constexpr const char* c_folders[] = {"system/lmrconfig/",
                                                "skin/",
                                                "system/lmrsetting/",
                                                "bin/Block/",
                                                "bin/lmrdata/",
                                                "bin/SourceData/",
                                                "public/supportmodule/",
                                                "User/",
                                                "system/",
                                                "bin/",
                                                "public/"};
    if (kind < 0 || kind >= static_cast<int>(std::size(c_folders)))
        return "";
    return GetModulePath() + c_folders[kind];
}

bool EnsureFileExists(const char* path) {
    if (!path || !*path)
        return false;
    return files::Exists(path) || files::Write(path, "");
}

bool DeleteFolderTree(const char* path) {
    if (!path || !*path)
        return false;
    std::string native = paths::Native(path);
    while (native.size() > 1 && native.ends_with('/'))
        native.pop_back();
    std::error_code error;
    if (std::filesystem::is_symlink(native, error))
        return false;
    if (!std::filesystem::exists(native, error))
        return true;
    // Resolved, so that neither ".." nor a link on the way leads out.
    const std::filesystem::path folder = std::filesystem::canonical(native, error);
    const std::filesystem::path root = std::filesystem::canonical(paths::Native(paths::InstallationFolder()), error);
    const std::string inside = root.string() + "/";
    if (error || !folder.string().starts_with(inside) || !std::filesystem::is_directory(folder))
        return false;
    std::filesystem::remove_all(folder, error);  // removes links, not what they point to
    return !error;
}
