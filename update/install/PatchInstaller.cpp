/*
 * Installs a downloaded version from the work folder, or finishes or undoes an installation that
 * was broken off. Install first checks the manifest and gathers the files, then exchanges the
 * files and after them the manifest, runs scripts and deletions, and commits. Up to the commit the
 * journal exists, so a failure in the exchange leads to RollBack and a crash leaves work that
 * HasWork reports. Progress and errors reach the user through Tell and m_notify.
 */
#include "update/install/PatchInstaller.h"

#include <sys/stat.h>

#include <cerrno>

#include "platform/system/Files.h"
#include "platform/system/Paths.h"
#include "platform/system/Process.h"
#include "platform/system/Sync.h"
#include "update/files/Places.h"
#include "update/files/UpdateHelper.h"
#include "update/install/OldLayout.h"

using namespace update;

namespace {

constexpr char c_incomplete[] = "升级文件未下载完全，无法进行安装。";
constexpr DWORD c_scriptMilliseconds = 10 * 60 * 1000;

// `pattern` serves for errors without a sentence of their own and may do without a %d.
CString ReasonOf(const exchange::Failure& failure, const char* pattern) {
    CString reason;
    reason.Format(pattern, failure.error);
    if (failure.error == ENOSPC || failure.error == EDQUOT)
        return "磁盘空间不足。";
    return failure.error == EACCES || failure.error == EPERM ? "没有修改的权限。" : reason;
}

void RunAndWait(const std::string& program) {
    const HANDLE script = process::Start(program, {});
    if (!script)
        return;
    if (WaitForSingleObject(script, c_scriptMilliseconds) == WAIT_TIMEOUT) {
        // The script has had its ten minutes; whatever still runs from its path is ended, so that
        // a hanging script cannot block the installation.
        for (const int id : process::FindByPath(program))
            process::End(id, 5000);
    }
    CloseHandle(script);
}

}  // namespace

bool CPatchInstaller::HasWork() {
    return files::Exists(c_oldReadyMark) || files::Exists(c_readyMark) || files::Exists(c_journal);
}

void CPatchInstaller::Install() {
    Tell(c_text, "正在检查升级文件 ....");
    if (!LoadManifest() || !CollectFiles()) {
        // Work that failed its check would fail again, so the marks go and it is not offered at
        // the next start. When the exchange itself fails they stay, and it can be tried again.
        files::Delete(c_readyMark);
        files::Delete(c_oldReadyMark);
        return RollBack();
    }
    if (!InstallFiles() || !InstallManifest())
        return RollBack();
    m_step = 3;
    // Runs before the commit: if the process dies here, the journal remains and the next run
    // repeats the scripts, so they may run more than once.
    RunScripts();
    m_step = 4;
    LeaveOldLayout(m_manifest);
    exchange::Commit();
    files::Delete(c_formerManifest);
    m_step = 5;
    m_isDone = true;
    Tell(c_text, "正在删除临时文件 ....");
    // The mark goes before the folder, so that a work folder deleted halfway is not taken for a
    // ready one.
    files::Delete(c_readyMark);
    CUpdateHelper::RemoveDir(c_workFolder);
    CUpdateHelper::RemoveDir(c_backupFolder);
}

bool CPatchInstaller::LoadManifest() {
    m_manifestFile = files::Exists(c_workManifest) ? c_workManifest : c_oldWorkManifest;
    if (!files::Exists(m_manifestFile))
        return Refuse(m_manifestFile, c_incomplete);
    const auto manifest = Manifest::Load(m_manifestFile);
    if (!manifest || !manifest->version)
        return Refuse(m_manifestFile, "升级清单的签名无效。");
    // A run that was broken off may have brought the new version's number already.
    if (!files::Exists(c_journal) && !MayFollowInstalled(*manifest->version))
        return Refuse(m_manifestFile, "升级版本不高于当前版本。");
    m_manifest = *manifest;
    return true;
}

// Only what the manifest vouches for is taken from the work folder, and nothing of the release may be lacking.
bool CPatchInstaller::CollectFiles() {
    for (const FileEntry& entry : m_manifest.files) {
        const std::string source = c_workFolder + entry.path;
        // A release file comes from the work folder if it matches there; otherwise the
        // installation must hold the matching file already, as with files that did not change
        // between versions.
        if (!LeadsThroughLink(source) && entry.IsIn(c_workFolder)) {
            // Set on the source, because the exchange passes its execute bits on to the installed
            // file.
            if (entry.executable && chmod(paths::Native(source).c_str(), 0755) != 0)
                return Refuse(entry.path, ReasonOf({source, errno}, "错误码:%d"));
            m_files.push_back(entry.path);
        } else if (!entry.IsIn("")) {
            return Refuse(entry.path, c_incomplete);
        }
    }
    return true;
}

bool CPatchInstaller::InstallFiles() {
    m_step = 1;
    Tell(c_text, "正在安装升级文件 ....");
    std::vector<std::string> changed = m_files;
    // The manifest is replaced later, in InstallManifest, but its old state must be kept now along
    // with the files.
    changed.emplace_back(c_installedManifest);
    // With a journal the installation is half changed, and an obstacle must not stop it from being
    // finished.
    if (const CString obstacle = files::Exists(c_journal) ? "" : ObstacleTo(changed); !obstacle.IsEmpty()) {
        Tell(c_error, obstacle);
        return false;
    }
    exchange::Failure failure = exchange::Begin(changed);
    // Of three files this reports 33, 66 and 100. With no files the function is not called, so
    // there is no division by zero.
    if (!failure)
        failure = exchange::Put(m_files, [this](size_t count) { m_notify(c_percent, count * 100 / m_files.size()); });
    return !failure || Refuse(failure.path, ReasonOf(failure, "错误码:%d"));
}

// Follows the files, so that the new manifest does not stand beside files that are still to be
// replaced.
bool CPatchInstaller::InstallManifest() {
    m_step = 2;
    const exchange::Failure failure = exchange::PutOne(m_manifestFile, c_installedManifest);
    if (!failure)
        return true;
    const bool isOldLayout = m_manifestFile == c_oldWorkManifest;
    CString message;
    message.Format("在安装\"%s\"时出错。\r\n错误原因：%s\r\n现在执行回滚操作。",
                   CString(paths::InstallationFolder() + failure.path),
                   ReasonOf(failure, isOldLayout ? "拷贝update.xml失败" : "未知。错误代码：%d"));
    Tell(c_error, message);
    return false;
}

void CPatchInstaller::RunScripts() {
    if (!m_manifest.scripts.empty() || !m_manifest.deletions.empty())
        Tell(c_text, "正在执行脚本文件 ...");
    for (const std::string& script : m_manifest.scripts) {
        const FileEntry* entry = m_manifest.Find(script);
        // Runs a script only if the installed file is the one the manifest describes.
        if (entry && entry->IsIn(""))
            RunAndWait(entry->path);
    }
    // Deletions follow the scripts, so a script can still use files that are about to go, or be
    // one of them.
    for (const std::string& path : m_manifest.deletions) {
        if (!LeadsThroughLink(path))
            files::Delete(path);
    }
}

// The user has heard why. What cannot be restored now is tried again at the client's next start.
void CPatchInstaller::RollBack() {
    // Without a journal no file was exchanged, and only the manifest that was set aside has to
    // return.
    if (files::Exists(c_journal)) {
        Tell(c_text, "正在执行回滚操作 ....");
        exchange::Undo([this](int left) { m_notify(c_percent, left); });
    }
    BringManifestBack();
}

// Returns false in every case, so that a check can report and fail in one statement.
bool CPatchInstaller::Refuse(const std::string& path, const CString& reason) {
    CString message;
    message.Format("在安装\"%s\"时出错\r\n错误原因：%s", CString(paths::InstallationFolder() + path), reason);
    Tell(c_error, message);
    return false;
}
