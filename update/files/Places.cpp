/*
 * Decides where the files of an update may lie, whether this user can update, and what to do about
 * an update that was broken off. Paths pass through RelativePath(), RealName() and
 * LeadsThroughLink() before they are used. The state between runs is kept in files: a journal
 * marks an installation to be resumed, the manifest is moved aside and back, and a note remembers
 * an obstacle. Named locks show whether another process is at work.
 */
#include "update/files/Places.h"

#include <unistd.h>

#include <filesystem>

#include "platform/system/Files.h"
#include "platform/system/Paths.h"
#include "platform/system/Process.h"
#include "platform/system/Sync.h"
#include "platform/text/Gbk.h"
#include "platform/text/Language.h"
#include "update/files/Manifest.h"
#include "update/files/UpdateHelper.h"
#include "update/install/FileExchange.h"

namespace update {

// Takes both separators and drops empty parts: "Skin\Dark//" with "a.xml" gives "Skin/Dark/a.xml".
// The result is empty when a part is not a plain name or the path leads into the update's own
// folders.
std::optional<std::string> RelativePath(std::string_view folder, std::string_view name) {
    // A lone separator stands for the installation folder and must not count as an absolute path.
    if (folder == "/" || folder == "\\")
        folder = {};
    if (paths::IsAbsolute(folder) || !paths::IsPlainName(name))
        return {};
    std::string path;
    for (const std::string& piece : text::Split(folder, "\\")) {
        for (const std::string& part : text::Split(piece, "/")) {
            if (part.empty())
                continue;
            if (!paths::IsPlainName(part))
                return {};
            path += part + "/";
        }
    }
    path += name;
    // Only the path is lowered, so these constants must be lower case. The added slash also
    // catches a path that is one of the folders itself.
    for (const char* work : {c_workFolder, c_configWorkFolder, c_backupFolder}) {
        if (text::Lower(path + "/").starts_with(work))
            return {};
    }
    return path;
}

bool LeadsThroughLink(const std::string& relative) {
    const std::string path = relative + "/";
    std::error_code unknown;
    // Tests each leading part: for "a/b.txt" first "a", then "a/b.txt". A part that doesn't exist
    // is no link.
    for (size_t end = path.find('/'); end != path.npos; end = path.find('/', end + 1)) {
        if (std::filesystem::is_symlink(paths::Native(path.substr(0, end)), unknown))
            return true;
    }
    return false;
}

std::string RealName(const std::string& relative) {
    const std::string extension = text::Lower(paths::Extension(relative));
    if (!paths::Folder(relative).empty() || (extension != ".exe" && extension != ".dll"))
        return relative;
    return "bin/" + paths::Stem(relative) + (extension == ".dll" ? ".so" : "");
}

bool IsAmongPrograms(std::string_view relative) {
    return text::Lower(relative).starts_with("bin/");
}

// Null when the path is refused. A handle that is returned has to be closed by the caller.
HANDLE StartInstalled(const std::string& program, const std::vector<std::string>& arguments) {
    const auto path = RelativePath(paths::Folder(program), paths::FileName(program));
    if (!path || LeadsThroughLink(RealName(*path)))
        return nullptr;
    return process::Start(RealName(*path), arguments, paths::InstallationFolder());
}

// "/opt/App/UpdaterMutex" gives "optappupdatermutex". The folder in the name keeps installations
// apart.
static std::string MutexName(const CString& path) {
    CString name = text::Lower(path.Str());
    for (const char* separator : {"\\", "/", ".", ":"})
        name.Replace(separator, "");
    return name.Str();
}

std::string NamedLock::OfUpdate() {
    return MutexName(CUpdateHelper::GetCurrentDir() + "UpdaterMutex");
}

std::string NamedLock::OfClient() {
    return MutexName(CUpdateHelper::GetCurrentDir() + "/bin/Velmora");
}

NamedLock::~NamedLock() {
    if (m_mutex)
        CloseHandle(m_mutex);
}

// The lock is the existence of the name, not ownership of the mutex, so it is free again when the
// last handle is closed.
bool NamedLock::TryTake(const std::string& name) {
    const HANDLE mutex = CreateMutex(nullptr, FALSE, name.c_str());
    // To be asked straight after CreateMutex(), before another call changes it. The handle is
    // valid in this case too and would keep the name alive if left open.
    if (GetLastError() == ERROR_ALREADY_EXISTS) {
        CloseHandle(mutex);
        return false;
    }
    m_mutex = mutex;
    return mutex != nullptr;
}

// The programs' folder tells where the installation is: the client may be working in a copy of the rest.
static bool MayWriteInstallation() {
    const std::string programs = paths::Native(paths::BinFolder());
    // Replacing a file needs rights in the folder that holds it, so both bin and the folder above
    // it are tested.
    return access(programs.c_str(), W_OK) == 0 && access((programs + "..").c_str(), W_OK) == 0;
}

CString ObstacleToUpdate() {
    if (!MayWriteInstallation())
        return text::InUsersCharacters("没有写入安装目录的权限，无法升级，请联系管理员。");
    if (!files::Exists(c_publicKey))
        return text::InUsersCharacters("缺少用于校验升级文件的密钥，无法升级，请重新安装。");
    return ObstacleTo({c_installedManifest});
}

CString ObstacleTo(const std::vector<std::string>& paths) {
    const std::string obstacle = exchange::FindObstacle(paths);
    if (obstacle.empty())
        return "";
    return text::InUsersCharacters("没有修改“%s”的权限，无法升级，请联系管理员。", obstacle);
}

void NoteObstacle(const CString& version, const CString& obstacle, const std::vector<std::string>& paths) {
    std::string note = version.Str() + "\n" + obstacle.Str();
    for (const std::string& path : paths)
        note += "\n" + path;
    files::Write(c_obstacleNote, note);
}

bool IsObstacleKnown(const CString& version, const CString& present) {
    const std::vector<std::string> note = text::Split(files::Read(c_obstacleNote), "\n");
    if (note.size() < 2 || !IsSameVersion(note[0], version))
        return false;
    const CString obstacle = note[1];
    // Known if it is the one met now, or if testing the noted paths again gives the same text.
    // Once the obstacle is gone, it no longer does.
    return present == obstacle || ObstacleTo({note.begin() + 2, note.end()}) == obstacle;
}

void SetManifestAside() {
    files::Move(c_installedManifest, c_formerManifest);
}

static void RemoveUselessDownload() {
    const auto manifest = Manifest::Load(c_workManifest);
    if (!manifest || !MayFollowInstalled(manifest->version.value_or(Version{})))
        CUpdateHelper::RemoveDir(c_workFolder);
}

void BringManifestBack() {
    // A manifest in place is not overwritten, and while there is a journal the installer still has
    // work to do.
    if (!files::Exists(c_installedManifest) && !files::Exists(c_journal) &&
        files::Move(c_formerManifest, c_installedManifest))
        RemoveUselessDownload();
}

// An installer that was ended while it tidied up has left the whole old version there.
static void RemoveLeftovers() {
    NamedLock lock;
    // The journal is looked for again under the lock, since an installer may have begun after the
    // caller's test.
    if (!lock.TryTake(NamedLock::OfUpdate()) || files::Exists(c_journal))
        return;
    BringManifestBack();
    for (const char* folder : {c_workFolder, c_backupFolder})
        CUpdateHelper::RemovePutAside(folder);
    if (!files::Exists(c_backupFolder))
        return;
    RemoveUselessDownload();
    // Comes last: while this folder exists, the next run gets past the test above and repeats the
    // tidying.
    CUpdateHelper::RemoveDir(c_backupFolder);
}

// Who may not write there can neither finish nor undo it.
bool ResumeInstallation() {
    if (!MayWriteInstallation())
        return false;
    if (!files::Exists(c_journal)) {
        RemoveLeftovers();
        return false;
    }
    const HANDLE installer = StartInstalled("Mendora.exe");
    // True means that the installer was started, not that it has finished.
    return installer && CloseHandle(installer);
}

}  // namespace update
