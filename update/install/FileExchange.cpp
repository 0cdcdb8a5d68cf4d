/*
 * Replaces files of the installation in steps that can be repeated or undone. Begin keeps the old
 * state and then writes the journal, Put places the new files, and either Commit or Undo ends the
 * exchange by deleting the journal. Paths outside the programs' folder change one at a time in
 * place; those inside it change in a copy of the folder, which then trades places with the real
 * one. Errors of the file system travel as exceptions up to Try, which makes a Failure with an
 * errno of them.
 */
#include "update/install/FileExchange.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cerrno>
#include <cstdio>
#include <filesystem>
#include <set>

#include "platform/system/Files.h"
#include "platform/system/Paths.h"
#include "platform/text/Gbk.h"
#include "update/files/Places.h"
#include "update/files/UpdateHelper.h"

namespace update::exchange {
namespace {

namespace fs = std::filesystem;

// These lie inside the installation because neither a hard link nor a rename can cross file
// systems.
constexpr char c_oldFolder[] = "updatebackup/old/", c_nextFolder[] = "updatebackup/next/";
constexpr char c_freshFile[] = "updatebackup/fresh";

// Changes one path below `base`, which is the installation ("") or the copy of its programs.
using Change = std::function<void(const std::string& base, const std::string& path)>;

fs::path At(const std::string& relative) {
    return paths::Native(relative);
}

// Catches filesystem_error alone; another exception, such as one for lack of memory, passes
// through to the caller.
template <class Action>
Failure Try(const std::string& path, const Action& action) {
    try {
        action();
        return {};
    } catch (const fs::filesystem_error& error) {
        return {path, error.code().value()};
    }
}

void Flush() {
    const int folder = open(At(paths::InstallationFolder()).c_str(), O_RDONLY | O_CLOEXEC);
    syncfs(folder);
    close(folder);
}

// Whatever umask the one who updates has: whom a file or folder served, it serves afterwards.
void GiveRights(const fs::path& to, const struct stat& rights) {
    // An ordinary user gives nothing away, but to his groups.
    [[maybe_unused]] const bool isGiven =
        lchown(to.c_str(), rights.st_uid, rights.st_gid) == 0 || lchown(to.c_str(), -1, rights.st_gid) == 0;
    // Comes after lchown, since a change of owner can clear the set-user-ID and set-group-ID bits.
    chmod(to.c_str(), rights.st_mode & 07777);
}

void MakeFolders(const fs::path& folder) {
    if (fs::is_directory(folder))
        return;
    MakeFolders(folder.parent_path());
    fs::create_directory(folder);
    // create_directory obeys the umask: under 077 the folder would get 0700 and be closed to other
    // users.
    fs::permissions(folder, fs::perms(0755), fs::perm_options::add);
}

// The client keeps caches and logs beside its programs. What its user cannot read there is no part of the release,
// whose files have been checked.
enum class Unreadable { Fails, StaysBehind };

// Makes a second tree whose files are hard links to the first, so it costs hardly any space or
// time. Linked files share their content: they must be replaced by a rename and never written in
// place, or the kept old state would change too. Where a link is refused, the file is copied.
// Symbolic links are taken as links, not followed.
void LinkTree(const fs::path& from, const fs::path& to, Unreadable unreadable = Unreadable::Fails) {
    const bool takesAll = unreadable == Unreadable::Fails;
    fs::create_directories(to.parent_path());
    if (fs::is_directory(fs::symlink_status(from))) {
        if (!takesAll && access(from.c_str(), R_OK | X_OK) != 0)
            return;
        fs::create_directory(to);
        if (struct stat rights; stat(from.c_str(), &rights) == 0)
            GiveRights(to, rights);
        // A folder its owner may not write to could not take the entries that follow.
        fs::permissions(to, fs::perms::owner_all, fs::perm_options::add);
        for (const fs::directory_entry& entry : fs::directory_iterator(from))
            LinkTree(entry.path(), to / entry.path().filename(), unreadable);
    } else if (link(from.c_str(), to.c_str()) != 0 &&
               (takesAll || (fs::is_regular_file(from) && access(from.c_str(), R_OK) == 0))) {
        fs::copy(from, to, fs::copy_options::copy_symlinks);
    }
}

// The topmost thing that changes with the path: a folder that is missing or is a file as yet, else the file itself.
std::string FirstChanged(const std::string& base, const std::string& path) {
    // With path "a/b/c.txt" and only "a" present as a folder, the answer is "a/b": creating or
    // removing that one thing covers the whole change.
    for (size_t end = path.find('/'); end != path.npos; end = path.find('/', end + 1)) {
        if (!files::IsFolder(base + path.substr(0, end)))
            return path.substr(0, end);
    }
    return path;
}

void Place(const std::string& source, const std::string& base, const std::string& path) {
    const fs::path fresh = At(c_freshFile);
    // Something may be left here: a rename between two links to the same file succeeds without
    // doing anything, so the name `fresh` stays.
    fs::remove_all(fresh);
    LinkTree(At(source), fresh);
    const std::string first = FirstChanged(base, path);
    // A rename replaces a file by a file in one step, so in that case nothing is deleted
    // beforehand and the name is never missing. A folder on either side, or a file where a parent
    // folder must be, has to go first.
    if (first != path || files::IsFolder(base + path) || fs::is_directory(fresh))
        fs::remove_all(At(base + first));
    const fs::path target = At(base + path);
    MakeFolders(target.parent_path());
    fs::rename(fresh, target);
}

void PlaceNew(const std::string& source, const std::string& base, const std::string& path) {
    const fs::path file = At(source);
    struct stat fresh, old;
    if (stat(file.c_str(), &fresh) == 0) {
        // The rights are set on the source, before it is linked, so that the file has them from
        // the moment it takes its place.
        if (stat(At(base + path).c_str(), &old) == 0 && S_ISREG(old.st_mode)) {
            // Shifting by 2 turns read bits into execute bits. For an old 0640 and a new 0755 this
            // adds 0110 and gives 0750: the group may run it, and others still have no access.
            old.st_mode |= fresh.st_mode & 0111 & (old.st_mode >> 2);  // a program for all who read it
            GiveRights(file, old);
        } else {
            chmod(file.c_str(), fresh.st_mode | 0644);
        }
    }
    Place(source, base, path);
}

// Stops at the first failure and leaves the earlier paths changed; putting them back is the task
// of Undo.
Failure ChangeEach(const std::string& base, const std::vector<std::string>& paths, const Change& change) {
    for (const std::string& path : paths) {
        if (const Failure failure = Try(path, [&] { change(base, path); }))
            return failure;
    }
    return {};
}

// For a file system that cannot exchange folders; answers an errno. Between the renames there is no program at all,
// so a process of its own makes them, which goes on when this one is killed.
int ExchangeInTwoSteps(const fs::path& fresh, const fs::path& target, const fs::path& aside) {
    const pid_t child = fork();
    if (child == 0) {
        // In a session of its own the child is not reached by signals sent to the parent's group
        // or terminal.
        setsid();
        if (rename(target.c_str(), aside.c_str()) == 0 && rename(fresh.c_str(), target.c_str()) == 0)
            _exit(0);
        // Saved at once, because the rename back would overwrite errno. If the first rename was
        // the one that failed, there is nothing under `aside` and the second attempt has no
        // effect.
        const int error = errno;
        rename(aside.c_str(), target.c_str());
        _exit(error);
    }
    int status = 0;
    if (child < 0 || TEMP_FAILURE_RETRY(waitpid(child, &status, 0)) < 0)
        return errno;
    if (WIFEXITED(status))
        return WEXITSTATUS(status);
    // The child was killed by a signal, perhaps between its renames, so the former folder is put
    // back. If it is still in place, or the new one already is, this rename fails and changes
    // nothing.
    rename(aside.c_str(), target.c_str());
    return EINTR;
}

Failure ChangePrograms(const std::vector<std::string>& paths, const Change& change) {
    if (paths.empty())
        return {};
    // The copy keeps the name "bin" below the base, so a path such as bin/x is changed at
    // updatebackup/next/bin/x.
    const std::string copy = c_nextFolder + std::string("bin");
    CUpdateHelper::RemoveDir(c_nextFolder);
    if (const Failure failure = Try("bin", [&] { LinkTree(At("bin"), At(copy), Unreadable::StaysBehind); }))
        return failure;
    if (const Failure failure = ChangeEach(c_nextFolder, paths, change))
        return failure;
    // The finished copy must be on disk before it becomes the programs' folder, or a power cut
    // could leave incomplete files there.
    Flush();
    if (renameat2(AT_FDCWD, At(copy).c_str(), AT_FDCWD, At("bin").c_str(), RENAME_EXCHANGE) == 0)
        return {};
    return {"bin", ExchangeInTwoSteps(At(copy), At("bin"), At(c_nextFolder + std::string("former")))};
}

struct Parts {
    std::vector<std::string> programs, others;
};

// Without a "bin" folder there is nothing to copy and exchange, so its paths are then placed one
// by one like the others.
Parts Divide(const std::vector<std::string>& paths) {
    Parts parts;
    for (const std::string& path : paths)
        (IsAmongPrograms(path) && files::IsFolder("bin") ? parts.programs : parts.others).push_back(path);
    return parts;
}

std::vector<std::string> ReadJournal() {
    std::vector<std::string> paths = text::Split(files::Read(c_journal), "\n");
    std::erase(paths, "");
    return paths;
}

// Another user's file could not be linked, only copied.
bool IsAsBefore(const std::string& path) {
    const std::string old = c_oldFolder + path;
    // Begin keeps a copy of whatever existed; no copy means the path was not there, and being as
    // before means being absent.
    if (!files::Exists(old))
        return !files::Exists(path);
    std::error_code unknown;
    std::string before, now;
    return fs::equivalent(At(old), At(path), unknown) ||
           (files::Read(old, before) && files::Read(path, now) && before == now);
}

// An immutable or append-only file cannot be replaced by a rename, even in a folder the user may
// write to.
bool IsLocked(const fs::path& file) {
    struct statx status;
    return statx(AT_FDCWD, file.c_str(), AT_SYMLINK_NOFOLLOW, 0, &status) == 0 &&
           (status.stx_attributes & (STATX_ATTR_IMMUTABLE | STATX_ATTR_APPEND));
}

}  // namespace

std::string FindObstacle(const std::vector<std::string>& paths) {
    const std::string top = paths::InstallationFolder();
    if (access(At(top).c_str(), W_OK | X_OK) != 0)
        return top;
    for (const std::string& path : paths) {
        const bool isProgram = IsAmongPrograms(path);  // changes in a copy of its folder
        // Replacing a file needs write access to its folder, not to the file. The folder checked
        // is the one that holds the topmost thing to change, since deeper ones may not exist yet.
        const std::string file = top + FirstChanged("", path);
        const std::string folder = isProgram ? top + "bin" : paths::Folder(file);
        if (access(At(folder).c_str(), W_OK | X_OK) != 0)
            return folder;
        // The file must be readable because Begin may have to copy it where it cannot link it.
        if (files::Exists(file) && (access(At(file).c_str(), R_OK) != 0 || (!isProgram && IsLocked(At(file)))))
            return file;
    }
    return {};
}

Failure Begin(const std::vector<std::string>& paths) {
    // With a journal the files may be half changed already; keeping them now would overwrite the
    // true old state with a mixture.
    if (files::Exists(c_journal))
        return {};
    if (const int error = CUpdateHelper::DelTree(c_backupFolder))
        return {c_backupFolder, error};
    // The set merges paths: two new files in one missing folder "a" give the single line "a".
    std::set<std::string> changed;
    for (const std::string& path : paths)
        changed.insert(FirstChanged("", path));
    std::string journal;
    for (const std::string& path : changed) {
        if (files::Exists(path)) {
            if (const Failure failure = Try(path, [&] { LinkTree(At(path), At(c_oldFolder + path)); }))
                return failure;
        }
        // Paths that do not exist are listed too; Undo finds no old copy of them and deletes what
        // was put there.
        journal += path + "\n";
    }
    // The old state must reach the disk before the journal that promises it, and the journal
    // before the first change; hence a flush on either side.
    Flush();
    // An error of 0 would read as success, so EIO stands in when errno says nothing.
    if (!files::Write(c_journal, journal))
        return {c_journal, errno ? errno : EIO};
    Flush();
    return {};
}

// Undoes nothing on failure. The work folder keeps its files, as they are linked out of it, so a
// run that was broken off can start again from the first path.
Failure Put(const std::vector<std::string>& paths, const Done& done) {
    size_t count = 0;
    const Change put = [&](const std::string& base, const std::string& path) {
        PlaceNew(c_workFolder + path, base, path);
        done(std::min(++count, paths.size()));
    };
    const auto [programs, others] = Divide(paths);
    const Failure failure = ChangeEach("", others, put);
    return failure ? failure : ChangePrograms(programs, put);
}

Failure PutOne(const std::string& source, const std::string& target) {
    return Try(target, [&] { PlaceNew(source, "", target); });
}

Failure Undo(const std::function<void(int)>& progress) {
    // On a full disk there is room only for what must be done.
    CUpdateHelper::RemoveDir(c_nextFolder);
    std::vector<std::string> paths = ReadJournal();
    // Paths that were never reached, or are restored already, drop out, which also makes a second
    // Undo after a partial one short.
    std::erase_if(paths, IsAsBefore);
    size_t left = paths.size();
    const Change restore = [&](const std::string& base, const std::string& path) {
        if (files::Exists(c_oldFolder + path))
            Place(c_oldFolder + path, base, path);
        else
            fs::remove_all(At(base + path));
        left -= left > 0;
        // With four paths to restore this reports 75, 50, 25 and 0.
        progress(static_cast<int>(left * 100 / paths.size()));
    };
    const auto [programs, others] = Divide(paths);
    Failure failure;
    for (const std::string& path : others) {  // one that cannot be restored does not keep the rest
        const Failure one = ChangeEach("", {path}, restore);
        failure = failure ? failure : one;
    }
    const Failure inPrograms = ChangePrograms(programs, restore);
    failure = failure ? failure : inPrograms;
    // The journal goes last, after the restored files are on disk; until then a later run can
    // repeat the whole.
    if (!failure) {
        Flush();
        files::Delete(c_journal);
    }
    return failure;
}

void Commit() {
    // Read before the deletion, as the paths are needed below. Once the journal is gone, Undo
    // finds nothing to restore.
    const std::vector<std::string> paths = ReadJournal();
    Flush();
    files::Delete(c_journal);
    // A folder that had to make room for a file may hold the user's own.
    for (const std::string& path : paths) {
        if (files::IsFolder(c_oldFolder + path))
            files::Move(c_oldFolder + path, path + ".old");
    }
}

}  // namespace update::exchange
