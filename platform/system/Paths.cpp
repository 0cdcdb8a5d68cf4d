/*
 * Resolves the program's paths to files on disk and takes paths apart as text. Native() is the way
 * to the disk: it unifies the slashes, puts the installation folder before a relative path,
 * converts to UTF-8, matches the letter case and, when nothing is found, tries the path as a
 * module or program. The functions from FileName() on look only at the text. The one thing that
 * changes at run time is the replaced installation folder, which SetInstallationFolder() writes
 * and NativeInstallation() reads under the same lock.
 */
#include "platform/system/Paths.h"

#include <dirent.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cstdlib>
#include <mutex>
#include <vector>

#include "platform/text/Convert.h"
#include "platform/text/Gbk.h"

namespace paths {
namespace {

std::mutex g_lock;

// In place of the real one, in UTF-8. Like all texts here it outlives the last thread.
std::string& OtherInstallation() {
    static std::string& folder = *new std::string;
    return folder;
}

// lstat does not follow links, so a link counts as existing even when its target is gone.
bool Exists(const std::string& native) {
    struct stat status;
    return lstat(native.c_str(), &status) == 0;
}

std::string NativeProgram() {
    // readlink writes no zero at the end, so the length it returns must bound the string.
    std::vector<char> buffer(4096);
    const ssize_t length = readlink("/proc/self/exe", buffer.data(), buffer.size());
    return length > 0 ? std::string(buffer.data(), length) : std::string();
}

std::string NativeFolder(const std::string& path) {
    return path.substr(0, path.rfind('/') + 1);
}

// Programs lie in bin/ of the installation. Tests and drivers of a build folder use the installation beside theirs.
std::string FindInstallation() {
    const std::string folder = NativeFolder(NativeProgram());
    // The slash at the end goes first, or the search would find it again: "/a/build/" becomes
    // "/a/build" and then "/a/".
    const std::string above = folder.empty() ? "/" : NativeFolder(folder.substr(0, folder.size() - 1));
    if (folder.ends_with("/bin/"))
        return above;
    if (Exists(above + "Velmora/bin"))
        return above + "Velmora/";
    return folder;
}

std::string NativeInstallation() {
    // Searched for once, at the first call. The replacement is asked for at each call, so a change
    // takes effect at once.
    static const std::string& found = *new std::string(FindInstallation());
    const std::lock_guard lock(g_lock);
    return OtherInstallation().empty() ? found : OtherInstallation();
}

std::string NativeBin() {
    if (const char* given = getenv("VELMORA_BIN"))
        return std::string(given) + "/";
    const std::string folder = NativeFolder(NativeProgram());
    return folder.ends_with("/bin/") ? folder : FindInstallation() + "bin/";
}

// The name in `folder` that differs only by letter case; the first in byte order when there are several.
std::string FindInAnyCase(const std::string& folder, const std::string& name) {
    // readdir promises no order; taking the smallest name keeps the answer the same from run to
    // run.
    std::string found;
    if (DIR* directory = opendir(folder.c_str())) {
        while (const dirent* entry = readdir(directory)) {
            const std::string other = entry->d_name;
            if (text::EqualNoCase(other, name) && (found.empty() || other < found))
                found = other;
        }
        closedir(directory);
    }
    return found;
}

std::string MatchCase(const std::string& path) {
    if (Exists(path))
        return path;
    // Goes down from the root name by name, so the path must be absolute. With "/g/save" on disk,
    // "/g/SAVE/new.txt" keeps "g", turns "SAVE" into "save" and finds nothing for "new.txt".
    std::string found = "/";
    size_t at = 1;
    while (at < path.size()) {
        const size_t end = std::min(path.find('/', at), path.size());
        const std::string name = path.substr(at, end - at);
        if (!Exists(found + name)) {
            const std::string other = FindInAnyCase(found, name);
            // The rest stays as written, so a new file lands in the folder that exists:
            // "/g/save/new.txt".
            if (other.empty())
                return found + path.substr(at);
            found += other;
        } else {
            found += name;
        }
        if (end == path.size())
            break;
        found += '/';
        at = end + 1;
    }
    return found;
}

std::string WithSlashes(std::string_view gbk) {
    std::string path(gbk);
    char* const end = path.data() + path.size();
    // Goes by whole characters, because the second byte of a GBK character can have the value of a
    // backslash.
    for (char* at = path.data(); at < end; at += text::CharBytes(at, end)) {
        if (*at == '\\')
            *at = '/';
    }
    std::string single;
    for (const char c : path) {  // "/" is never a second byte
        if (c != '/' || !single.ends_with('/'))
            single += c;
    }
    return single;
}

// "X.dll" and "X.exe" under their names on this system, or empty. They are named as lying in the installation folder
// or beside the programs; elsewhere a file of that name is just a file.
std::string FindProgramFile(const std::string& path) {
    const std::string extension = text::Lower(Extension(path));
    const std::string folder = NativeFolder(path);
    if ((extension != ".dll" && extension != ".exe") || (folder != NativeInstallation() && folder != NativeBin()))
        return {};
    // Both extensions have four bytes: "/inst/Foo.DLL" has 13, less 6 for the folder and 4 for the
    // extension, which leaves the 3 of "Foo".
    const std::string name = path.substr(folder.size(), path.size() - folder.size() - 4);
    const std::string file = MatchCase(NativeBin() + name + (extension == ".dll" ? ".so" : ""));
    return Exists(file) ? file : std::string();
}

}  // namespace

std::string Native(std::string_view path) {
    // Without this an empty path would mean the installation folder itself.
    if (path.empty())
        return {};
    const std::string slashes = WithSlashes(path);
    const std::string start = slashes[0] == '/' ? std::string() : NativeInstallation();
    const std::string whole = start + text::GbkToUtf8(slashes);
    const std::string found = MatchCase(whole);
    if (Exists(found))
        return found;
    const std::string program = FindProgramFile(found);
    return program.empty() ? found : program;
}

std::string FromNative(std::string_view native) {
    return text::Utf8ToGbk(native);
}

std::string InstallationFolder() {
    return FromNative(NativeInstallation());
}
std::string BinFolder() {
    return FromNative(NativeBin());
}
std::string ProgramFile() {
    return FromNative(NativeProgram());
}

void SetInstallationFolder(std::string_view folder) {
    std::string native = text::GbkToUtf8(WithSlashes(folder));
    // Native() puts relative paths directly behind this text, so it needs the slash. Empty stays
    // empty, since that brings back the real folder.
    if (!native.empty() && !native.ends_with('/'))
        native += '/';
    const std::lock_guard lock(g_lock);
    OtherInstallation() = native;
}

std::string FileName(std::string_view path) {
    const size_t last = text::FindLast(path, "\\/");
    return std::string(last == std::string_view::npos ? path : path.substr(last + 1));
}

std::string Folder(std::string_view path) {
    const size_t last = text::FindLast(path, "\\/");
    return last == std::string_view::npos ? std::string() : std::string(path.substr(0, last + 1));
}

std::string Stem(std::string_view path) {
    const std::string name = FileName(path);
    // Takes off exactly what Extension() answers: "a.tar.gz" gives "a.tar", and ".conf" stays
    // whole.
    return name.substr(0, name.size() - Extension(name).size());
}

std::string Extension(std::string_view path) {
    const std::string name = FileName(path);
    const size_t dot = name.rfind('.');  // never a second byte
    return dot == std::string::npos || dot == 0 ? std::string() : name.substr(dot);
}

bool IsAbsolute(std::string_view path) {
    return path.starts_with('/') || path.starts_with('\\');
}

bool IsPlainName(std::string_view name) {
    // A name that holds a separator differs from its own FileName(). The limit of 200 counts
    // bytes, not characters.
    if (name.empty() || name == "." || name == ".." || name.size() > 200 || FileName(name) != name)
        return false;
    for (const char c : name) {
        // Where char is signed, the bytes of GBK characters are negative and would count as
        // control characters without the cast.
        if (static_cast<unsigned char>(c) < 0x20)
            return false;
    }
    return true;
}

}  // namespace paths
