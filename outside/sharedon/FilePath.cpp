/*
 * Gives other modules the paths of the installation, a search for files, and the start and end of
 * other programs, all through one shared object behind IFilePath. Callers get it from instance()
 * or from the exported getFilePathObject. Paths are computed anew on each call and the object
 * holds no state of its own. Results go into the caller's buffers or come back as strings.
 */
#include "outside/sharedon/FilePath.h"

#include <cstring>

#include "outside/sharedon/TimeLimits.h"
#include "outside/sharedon/VersionDefine.h"
#include "platform/system/Files.h"
#include "platform/system/Paths.h"
#include "platform/system/Process.h"
#include "platform/system/Sync.h"
#include "platform/text/Gbk.h"

namespace {

// The order is part of the interface, because callers pass these as plain numbers. GetFolderString
// takes every kind except 0 as the installation folder.
enum { CLIENT_PROGRAM, INSTALLATION_FOLDER };

std::string WithoutSeparator(std::string folder) {
    // The size test keeps a lone "/" whole, while "/a//" becomes "/a".
    while (folder.size() > 1 && folder.back() == '/')
        folder.pop_back();
    return folder;
}

// The suffix must already be in lower case, as only the entry's name is lowered here; FindFiles
// sees to that.
void FindBelow(const std::string& folder, const std::string& suffix, std::vector<std::string>& found) {
    for (const files::Entry& entry : files::Find(folder + "/*")) {
        if (entry.folder)
            FindBelow(entry.path, suffix, found);
        else if (text::EndsWith(text::Lower(entry.name), suffix))
            found.push_back(entry.path);
    }
}

class FilePath : public IFilePath {
public:
    int GetFolderPath(char* buffer, int size, int kind) override {
        if (!buffer || size <= 0)
            return 0;
        const CString path = GetFolderString(kind);
        // Strictly less, since the terminating zero needs a byte too: a path of 9 bytes wants a
        // buffer of 10.
        const bool fits = path.GetLength() < size;
        strcpy(buffer, fits ? path.GetString() : "");
        return fits ? path.GetLength() : 0;
    }

    CString GetFolderString(int kind) override {
        if (kind == CLIENT_PROGRAM)
            return paths::FromNative(
                paths::Native(paths::BinFolder() + IVersionDefine::instance()->GetProgramName().Str()));
        return WithoutSeparator(paths::InstallationFolder());
    }

    CString GetCachePath() override {
        const std::string folder = paths::InstallationFolder() + "bin/webcache";
        files::MakeFolders(folder);
        return folder;
    }

    bool StartProgram(const char* path, const char* arguments, int) override {
        const HANDLE started = process::Start(path ? path : "", process::SplitArguments(arguments ? arguments : ""));
        CloseHandle(started);
        return started != nullptr;
    }

    bool EndProgram(const char* path, int) override {
        bool ended = true;
        // End stands before "&& ended" so that it is called for every process found, even after
        // one has failed. When no process runs from the path the result is true.
        for (const int id : process::FindByPath(path ? path : ""))
            ended = process::End(id, TimeLimits::Get().programEnd) && ended;
        return ended;
    }

    int FindFiles(const char* folder, const char* suffix, char (*paths)[260], int count) override {
        std::vector<std::string> found;
        if (folder && suffix)
            FindBelow(WithoutSeparator(folder), text::Lower(suffix), found);
        int given = 0;
        for (const std::string& path : found) {
            // A path of 260 bytes or more is left out, not cut, and takes no slot. The result
            // therefore counts the slots filled, not the files found.
            if (given < count && path.size() < sizeof paths[0])
                strcpy(paths[given++], path.c_str());
        }
        return given;
    }

    bool WriteLines(const CString& file, const std::vector<CString>& lines) override {
        std::string content;
        for (const CString& line : lines)
            content += line.Str() + "\n";
        return files::Write(file.Str(), content);
    }
};

}  // namespace

IFilePath* IFilePath::instance() {
    static FilePath& instance = *new FilePath;
    return &instance;
}

IFilePath* getFilePathObject() {
    return IFilePath::instance();
}
