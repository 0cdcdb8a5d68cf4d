#include <cstdlib>

#include "helpers/text/Programs.h"
#include "platform/system/Files.h"
#include "platform/system/Ini.h"
#include "platform/system/Paths.h"
#include "platform/system/Process.h"
#include "platform/text/Convert.h"
#include "platform/text/Gbk.h"

namespace {

// Entries name programs by path or as the shell would find them.
std::string FindOnPath(const std::string& program) {
    if (program.empty() || paths::IsAbsolute(program))
        return program;
    const char* const path = getenv("PATH");
    for (const std::string& folder : text::Split(path ? path : "", ":")) {
        const std::string file = paths::FromNative(folder) + "/" + program;
        if (!folder.empty() && files::Exists(file))
            return file;
    }
    return {};
}

CString ProgramName(const std::string& path) {
    return text::Lower(text::Lower(paths::Extension(path)) == ".exe" ? paths::Stem(path) : paths::FileName(path));
}

}  // namespace

bool ResolveShortcut(const char* shortcut, CString& target) {
    const std::string command = text::Utf8ToGbk(ini::GetString(shortcut ? shortcut : "", "Desktop Entry", "Exec"));
    const std::vector<std::string> words = process::SplitArguments(command);
    const std::string program = words.empty() ? std::string() : FindOnPath(words.front());
    if (program.empty())
        return false;
    target = program;
    return true;
}

void SearchShortcuts(const char* folder, CMapStringToString& pending, CMapStringToString& found) {
    for (const files::Entry& entry : files::Find(std::string(folder) + "/*")) {
        if (entry.folder) {
            SearchShortcuts(entry.path.c_str(), pending, found);
            continue;
        }
        CString target;
        const bool isShortcut = text::EqualNoCase(paths::Extension(entry.name), ".desktop");
        if (!isShortcut || !ResolveShortcut(entry.path.c_str(), target))
            continue;
        CString name, program;
        for (POSITION next = pending.GetStartPosition(); next;) {
            pending.GetNextAssoc(next, name, program);
            const bool isNamed = text::Find(entry.path, name) != std::string::npos;
            if (!isNamed || ProgramName(target.Str()) != ProgramName(program.Str()))
                continue;
            found.SetAt(name, target);
            pending.RemoveKey(name);
        }
    }
}

bool FindProgramShortcuts(const CMapStringToString& wanted, CMapStringToString& found) {
    if (wanted.IsEmpty())
        return false;
    CMapStringToString pending = wanted;
    const char* const own = getenv("XDG_DATA_HOME");
    const char* const home = getenv("HOME");
    const std::string user = own && *own ? own : std::string(home ? home : "") + "/.local/share";
    const std::vector<std::string> folders = {paths::FromNative(user), "/usr/local/share", "/usr/share"};
    for (const std::string& folder : folders) {
        if (!pending.IsEmpty())
            SearchShortcuts((folder + "/applications").c_str(), pending, found);
    }
    return true;
}
