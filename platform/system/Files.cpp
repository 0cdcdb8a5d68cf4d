/*
 * Answers questions about files and reads, replaces, appends to, moves, sets aside and lists them
 * through POSIX calls, turning the program's paths into native ones first. Write is the core: it
 * resolves links, makes the folder, clears leftovers, fills a fresh file beside the target and
 * renames it over the target. Save and Copy go through it, and Move does so when a plain rename
 * cannot cross file systems. Save and SetAside also note what happened in one shared record under
 * a lock, which TakeUnsaved and TakeSetAside empty.
 */
#include "platform/system/Files.h"

#include <dirent.h>
#include <fcntl.h>
#include <signal.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <cstdio>
#include <cstdlib>
#include <mutex>
#include <set>
#include <utility>

#include "platform/system/Paths.h"
#include "platform/text/Gbk.h"

namespace files {
namespace {

// Owns one open descriptor, or -1 when opening failed or Close has run. Copies are forbidden, as
// two owners would close the same number twice.
class Descriptor {
public:
    Descriptor(const std::string& path, int flags, mode_t mode = 0666)
        : m_file(open(path.c_str(), flags | O_CLOEXEC, mode)) {}
    ~Descriptor() { Close(); }
    Descriptor(const Descriptor&) = delete;
    Descriptor& operator=(const Descriptor&) = delete;

    operator int() const { return m_file; }
    // The number is given up before closing, so the destructor does nothing after an explicit call
    // and cannot close a number that another thread has since been given. With nothing open it
    // answers true.
    bool Close() {
        const int file = std::exchange(m_file, -1);
        return file < 0 || close(file) == 0;
    }
    // A call of write may take only part of the content, so the loop goes on with the rest. An
    // interrupted call is repeated; an answer of 0 counts as failure, or the loop might never end.
    bool WriteAll(std::string_view content) {
        while (!content.empty()) {
            const ssize_t written = write(m_file, content.data(), content.size());
            if (written < 0 && errno == EINTR)
                continue;
            if (written <= 0)
                return false;
            content.remove_prefix(written);
        }
        return true;
    }

private:
    int m_file;
};

// Follows links, so a link whose file is gone counts as missing.
bool Status(std::string_view path, struct stat& status) {
    return !path.empty() && stat(paths::Native(path).c_str(), &status) == 0;
}

// Makes each level in turn: "/a/b/" gives "/a", then "/a/b". The search starts at 1 to skip the
// leading slash. Failures of mkdir are ignored because a level may exist already; the closing stat
// decides, and an empty path fails there.
bool MakeNativeFolders(const std::string& path) {
    for (size_t at = path.find('/', 1); at != std::string::npos; at = path.find('/', at + 1))
        mkdir(path.substr(0, at).c_str(), 0777);
    if (!path.ends_with('/'))
        mkdir(path.c_str(), 0777);
    struct stat status;
    return stat(path.c_str(), &status) == 0 && S_ISDIR(status.st_mode);
}

// Through a link: the file behind it is replaced, not the link.
std::string Target(std::string_view path) {
    const std::string native = paths::Native(path);
    if (char* real = realpath(native.c_str(), nullptr)) {
        const std::string target = real;
        free(real);
        return target;
    }
    return native;
}

// The process that wrote "name.PROCESS-NUMBER.new"; 0 for any other name.
int WriterOf(std::string_view name) {
    constexpr std::string_view extension = ".new";
    if (!name.ends_with(extension))
        return 0;
    name.remove_suffix(extension.size());
    const size_t dot = name.rfind('.');
    int process = 0, number = 0;
    char more = 0;
    const std::string mark(dot == name.npos ? std::string_view() : name.substr(dot + 1));
    // "a.ini.1234-7.new" has been cut to "1234-7", which fills exactly two fields and gives 1234.
    // Anything behind the second number fills `more` as a third and gives 0. At most nine
    // characters each keep both numbers within int.
    return sscanf(mark.c_str(), "%9d-%9d%c", &process, &number, &more) == 2 ? std::max(process, 0) : 0;
}

// What killed saves left behind, before this process first writes into the folder. It may have their number now.
void RemoveLeftovers(const std::string& folder) {
    static std::mutex& lock = *new std::mutex;
    static auto& cleaned = *new std::set<std::string>;
    char* real = realpath(folder.c_str(), nullptr);
    const std::string name = real ? real : folder;
    free(real);
    // Held during the whole scan: a second thread that saves into this folder waits here, so its
    // fresh file, which will bear this process number, does not exist yet and cannot be removed.
    const std::lock_guard guard(lock);
    DIR* directory = cleaned.insert(name).second ? opendir(folder.c_str()) : nullptr;
    if (!directory)
        return;
    while (const dirent* item = readdir(directory)) {
        const int writer = WriterOf(item->d_name);
        // Signal 0 only asks whether the process exists. ESRCH means it is gone; EPERM would mean
        // that it lives under another user and may still be writing.
        if (writer == getpid() || (writer > 0 && kill(writer, 0) != 0 && errno == ESRCH))
            unlinkat(dirfd(directory), item->d_name, 0);
    }
    closedir(directory);
}

// What the user is yet to hear of. Lives as long as any thread may save.
struct Mishaps {
    std::mutex lock;
    std::vector<std::string> aside, unsaved;
    std::set<std::string> failing;  // since their last good save
};

Mishaps& TheMishaps() {
    static Mishaps& mishaps = *new Mishaps;
    return mishaps;
}

// Compares by whole characters, so `?` stands for a two-byte one as well. Letter case counts here;
// Find hands in both texts in small letters.
bool Matches(std::string_view name, std::string_view pattern) {
    const char* const nameEnd = name.data() + name.size();
    while (!pattern.empty()) {
        if (pattern[0] == '*') {
            pattern.remove_prefix(1);
            // Tries the remaining pattern at every character and at the end: "*.xml" fails on
            // "ab.xml" and "b.xml", then matches at ".xml".
            for (const char* at = name.data();; at += text::CharBytes(at, nameEnd)) {
                if (Matches({at, static_cast<size_t>(nameEnd - at)}, pattern))
                    return true;
                if (at >= nameEnd)
                    return false;
            }
        }
        if (name.empty())
            return false;
        const size_t nameStep = text::CharBytes(name.data(), nameEnd);
        const size_t step = text::CharBytes(pattern.data(), pattern.data() + pattern.size());
        if (pattern[0] != '?' && name.substr(0, nameStep) != pattern.substr(0, step))
            return false;
        name.remove_prefix(nameStep);
        pattern.remove_prefix(step);
    }
    return name.empty();
}

}  // namespace

bool Exists(std::string_view path) {
    struct stat status;
    return Status(path, status);
}

bool IsFolder(std::string_view path) {
    struct stat status;
    return Status(path, status) && S_ISDIR(status.st_mode);
}

int64_t Size(std::string_view path) {
    struct stat status;
    return Status(path, status) ? status.st_size : -1;
}

int64_t ModifiedSeconds(std::string_view path) {
    struct stat status;
    return Status(path, status) ? status.st_mtime : 0;
}

bool Read(std::string_view path, std::string& content) {
    content.clear();
    const Descriptor file(paths::Native(path), O_RDONLY);
    struct stat status;
    // Opening a folder for reading can succeed, so folders are refused here.
    if (file < 0 || fstat(file, &status) != 0 || S_ISDIR(status.st_mode))
        return false;
    // The size only spares reallocations; the end is where read answers 0.
    content.reserve(status.st_size);
    char part[65536];
    while (true) {
        const ssize_t length = read(file, part, sizeof part);
        if (length == 0)
            return true;
        if (length < 0 && errno != EINTR) {
            content.clear();
            return false;
        }
        // An interrupted read arrives with -1, adds nothing and is tried again.
        content.append(part, std::max<ssize_t>(length, 0));
    }
}

std::string Read(std::string_view path) {
    std::string content;
    Read(path, content);
    return content;
}

bool Write(std::string_view path, std::string_view content, bool secret) {
    static std::atomic<unsigned> counter;
    const std::string target = Target(path);
    const std::string folder = target.substr(0, target.rfind('/') + 1);
    if (target.empty() || !MakeNativeFolders(folder))
        return false;
    RemoveLeftovers(folder);
    // Lies beside the target because rename works only within one file system. The process number
    // and the counter keep the names of simultaneous saves apart.
    const std::string fresh = target + "." + std::to_string(getpid()) + "-" + std::to_string(++counter) + ".new";
    Descriptor file(fresh, O_WRONLY | O_CREAT | O_EXCL, secret ? 0600 : 0666);
    if (file < 0)
        return false;
    struct stat old;
    // The rename brings in a new file, so the old rights must be carried over. A secret file skips
    // this, or it would inherit wider rights.
    if (!secret && stat(target.c_str(), &old) == 0)
        fchmod(file, old.st_mode & 07777);
    // The order matters: the data must be on the disk before the name points to it, or a power cut
    // could leave an incomplete file under the old name.
    if (file.WriteAll(content) && fsync(file) == 0 && file.Close() && rename(fresh.c_str(), target.c_str()) == 0)
        return true;
    unlink(fresh.c_str());
    return false;
}

bool Save(std::string_view path, std::string_view content, bool secret) {
    const bool isSaved = Write(path, content, secret);
    const std::string file = paths::FromNative(paths::Native(path));
    Mishaps& mishaps = TheMishaps();
    const std::lock_guard lock(mishaps.lock);
    if (isSaved) {
        mishaps.failing.erase(file);
        std::erase(mishaps.unsaved, file);
    } else if (mishaps.failing.insert(file).second) {
        // Reached only when the file was not failing yet. TakeUnsaved empties `unsaved` but not
        // `failing`: fail, take, fail again names the file once; after a good save the next
        // failure names it anew.
        mishaps.unsaved.push_back(file);
    }
    return isSaved;
}

std::vector<std::string> TakeUnsaved() {
    const std::lock_guard lock(TheMishaps().lock);
    return std::exchange(TheMishaps().unsaved, {});
}

bool Append(std::string_view path, std::string_view content) {
    const std::string target = paths::Native(path);
    if (target.empty() || !MakeNativeFolders(target.substr(0, target.rfind('/') + 1)))
        return false;
    // Writes into the file itself, not through a fresh one, so existing content stays and O_APPEND
    // puts each piece at the current end.
    Descriptor file(target, O_WRONLY | O_CREAT | O_APPEND);
    return file >= 0 && file.WriteAll(content) && file.Close();
}

std::string SetAside(std::string_view path) {
    const std::string native = Target(path);
    for (int number = 1; number < 1000; ++number) {
        const std::string aside = native + ".damaged" + std::to_string(number);
        // An empty file takes the name first: rename replaces what is there, and not every file system has links.
        const Descriptor place(aside, O_WRONLY | O_CREAT | O_EXCL);
        // A taken number leads to the next: with ".damaged1" present, ".damaged2" is tried. Any
        // other failure ends the search.
        if (place < 0 && errno == EEXIST)
            continue;
        if (place >= 0 && rename(native.c_str(), aside.c_str()) == 0) {
            const std::lock_guard lock(TheMishaps().lock);
            return TheMishaps().aside.emplace_back(paths::FromNative(aside));
        }
        // The rename failed, so the empty placeholder must not stay behind.
        if (place >= 0)
            unlink(aside.c_str());
        break;
    }
    return {};
}

std::vector<std::string> TakeSetAside() {
    const std::lock_guard lock(TheMishaps().lock);
    return std::exchange(TheMishaps().aside, {});
}

bool Delete(std::string_view path) {
    return !path.empty() && unlink(paths::Native(path).c_str()) == 0;
}

bool Copy(std::string_view from, std::string_view to) {
    std::string content;
    struct stat status;
    // All that is needed from the source is fetched before Write, so an unreadable source leaves
    // the destination untouched.
    if (!Read(from, content) || !Status(from, status) || !Write(to, content))
        return false;
    chmod(paths::Native(to).c_str(), status.st_mode & 0777);  // some file systems know no rights
    return true;
}

bool Move(std::string_view from, std::string_view to) {
    const std::string target = paths::Native(to);
    if (from.empty() || target.empty() || !MakeNativeFolders(target.substr(0, target.rfind('/') + 1)))
        return false;
    if (rename(paths::Native(from).c_str(), target.c_str()) == 0)
        return true;
    // EXDEV means two file systems. The source is deleted only after the copy is complete; if that
    // deletion fails, the answer is false and both files exist.
    return errno == EXDEV && Copy(from, to) && Delete(from);
}

bool MakeFolders(std::string_view path) {
    return !path.empty() && MakeNativeFolders(paths::Native(path));
}

std::vector<Entry> Find(std::string_view pattern) {
    std::vector<Entry> found;
    const std::string folder = paths::Folder(pattern);
    std::string names = text::Lower(paths::FileName(pattern));
    if (names == "*.*")
        names = "*";
    DIR* directory = opendir(paths::Native(folder.empty() ? "./" : folder).c_str());
    if (!directory)
        return found;
    while (const dirent* item = readdir(directory)) {
        const std::string name = paths::FromNative(item->d_name);
        struct stat status;
        // Flag 0 follows links: an entry describes the file behind the link, and a link that leads
        // nowhere is left out.
        if (name == "." || name == ".." || !Matches(text::Lower(name), names) ||
            fstatat(dirfd(directory), item->d_name, &status, 0) != 0)
            continue;
        found.push_back({name, folder + name, S_ISDIR(status.st_mode), status.st_size, status.st_mtime});
    }
    closedir(directory);
    std::sort(found.begin(), found.end(), [](const Entry& a, const Entry& b) {
        const int order = text::CompareNoCase(a.name.c_str(), b.name.c_str());
        // Names that differ only in letter case compare as equal above; the exact comparison gives
        // them a fixed order.
        return order ? order < 0 : a.name < b.name;
    });
    return found;
}

}  // namespace files
