/*
 * Loads a file list and its signature from a server, works out which files the installation lacks
 * and stores those in a work folder. LoadList must succeed first: it sets m_server and m_changed,
 * from which GetDownloadFiles and DownloadFiles take their work. The mode decides the names, the
 * folders, the time for the list and the rules for accepting it; only a program update keeps its
 * manifest and a ready mark on disk. A failed download leaves its text in m_error, and a full disk
 * also one in m_obstacle.
 */
#include "update/transfer/UpdateList.h"

#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <filesystem>
#include <utility>

#include "platform/system/Files.h"
#include "platform/system/Paths.h"
#include "platform/text/Gbk.h"
#include "update/files/Lzma.h"
#include "update/files/Places.h"
#include "update/files/UpdateHelper.h"

using namespace update;

constexpr int c_listSeconds = 60, c_configListSeconds = 5, c_fileSeconds = 86400;

// Uses lstat, so a symbolic link is judged by its own owner and not by that of its target. A
// folder that is absent or cannot be read to its end counts as not own.
static bool IsOwn(const std::string& folder) {
    std::error_code unreadable;
    std::filesystem::recursive_directory_iterator entry(paths::Native(folder), unreadable);
    for (; !unreadable && entry != end(entry); entry.increment(unreadable)) {
        struct stat status;
        if (lstat(entry->path().c_str(), &status) != 0 || status.st_uid != geteuid())
            return false;
    }
    return !unreadable;
}

CUpdateList::CUpdateList(Mode mode)
    : m_mode(mode),
      m_workFolder(mode == c_program ? c_workFolder : c_configWorkFolder),
      m_serverFolder(mode == c_program ? "" : "/config_update") {}

bool CUpdateList::LoadList(CConnection& connection, const UP_SERVER_CFG& server) {
    // Cleared first, so that after a failed load DownloadFiles finds no server and refuses.
    m_server = {};
    m_obstacle.Empty();
    const std::string name = m_mode == c_program ? "update.xml" : "config_update.xml";
    const int seconds = m_mode == c_program ? c_listSeconds : c_configListSeconds;
    const auto text = connection.Download(server, m_serverFolder + "/" + name, seconds);
    // Each step runs only if the one before gave a result; without a signature nothing is parsed.
    const auto signature = text ? connection.Download(server, m_serverFolder + "/" + name + ".sig", seconds) : text;
    const auto manifest = signature ? Manifest::Parse(name, *text, *signature) : std::nullopt;
    if (!manifest || !IsAcceptable(*manifest))
        return false;
    m_changed = manifest->files;
    std::erase_if(m_changed, [](const FileEntry& entry) { return !entry.IsForced() && entry.IsIn(""); });
    // Has to follow the erase above, because MayBegin looks for obstacles to the paths left in
    // m_changed. The work folder is touched only when there are none.
    if (m_mode == c_program && !(MayBegin(*manifest->version) && KeepManifest(*text, *signature)))
        return false;
    m_server = server;
    return true;
}

// The user hears of it before he has waited for a download.
bool CUpdateList::MayBegin(const Version& version) {
    std::vector<std::string> paths = {c_installedManifest};
    for (const FileEntry& entry : m_changed)
        paths.push_back(entry.path);
    m_obstacle = ObstacleTo(paths);
    if (!m_obstacle.IsEmpty())
        NoteObstacle(VersionText(version), m_obstacle, paths);
    return m_obstacle.IsEmpty();
}

// A configuration has no version, so an old one can be played again: it must bring neither programs nor a key.
bool CUpdateList::IsAcceptable(const Manifest& manifest) const {
    if (m_mode == c_program)
        return manifest.version && MayFollowInstalled(*manifest.version);
    return std::ranges::none_of(manifest.files, [](const FileEntry& entry) {
        return IsAmongPrograms(entry.path) || text::EqualNoCase(entry.path, c_publicKey);
    });
}

// What an earlier attempt fetched stays as long as it belongs to the same manifest, and to this user.
bool CUpdateList::KeepManifest(const std::string& text, const std::string& signature) {
    if (files::Read(c_workManifest) != text || !IsOwn(c_workFolder))
        CUpdateHelper::RemoveDir(c_workFolder);
    // Goes before the new manifest is written, so that no mark from an earlier run vouches for
    // files that are still to come.
    files::Delete(c_readyMark);
    return Keep(c_workManifest, text) && Keep(c_workManifest + std::string(".sig"), signature);
}

std::vector<FileEntry> CUpdateList::GetDownloadFiles() const {
    std::vector<FileEntry> needed = m_changed;
    // Files that an earlier attempt has already brought to the work folder are left out, which
    // lets a broken download resume. Forced entries are fetched again each time.
    std::erase_if(needed, [this](const FileEntry& entry) { return !entry.IsForced() && entry.IsIn(m_workFolder); });
    return needed;
}

bool CUpdateList::DownloadFiles(CConnection& connection, const Percent& tell) {
    m_error.Empty();
    if (m_server.address.IsEmpty())
        return Fail("升级服务地址为空");
    const std::vector<FileEntry> needed = GetDownloadFiles();
    int64_t total = 0, completed = 0;
    for (const FileEntry& entry : needed)
        total += entry.size;
    int told = -1;
    const auto progress = [&](int64_t received) {
        // With a total of 200, 50 completed and 30 received this gives 80 * 100 / 200 = 40. The
        // minimum keeps an overlong transfer from showing more than 100, and a total of 0 is not
        // divided by.
        const int percent = total > 0 ? static_cast<int>(std::min(total, completed + received) * 100 / total) : 100;
        // Tells a percentage only when it changes; told starts at -1 so that even 0 is told once.
        if (tell && std::exchange(told, percent) != percent)
            tell(percent);
    };
    for (const FileEntry& entry : needed) {
        if (!DownloadFile(connection, entry, progress))
            return false;
        completed += entry.size;
    }
    // By now completed equals total, so this tells 100, also when no file was needed.
    progress(0);
    // A new installer waits here with the rest: it needs the new libraries.
    if (m_mode == c_program && !Keep(c_readyMark, ""))
        return Fail("升级服务下载文件失败：" + paths::InstallationFolder() + c_readyMark);
    return true;
}

// Only what has passed all checks reaches the disk.
bool CUpdateList::DownloadFile(CConnection& connection, const FileEntry& entry, const CConnection::Progress& progress) {
    const std::string source =
        m_serverFolder + (entry.serverpath.starts_with('/') ? "" : "/") + entry.serverpath + entry.servername;
    const std::string target = paths::InstallationFolder() + m_workFolder + entry.path;
    const std::string stored = target + (entry.compressed ? ".lzma.zip" : "");
    // The limit leaves 16 MiB above the expected size, so a file that is somewhat too long still
    // arrives and gets the size message below.
    auto content =
        connection.Download(m_server, source, c_fileSeconds, entry.size + CConnection::c_documentLimit, progress);
    if (!content)
        return Fail("升级服务下载文件出错：" + stored);
    // The size is that of the file as transferred, so it is compared before decompression; Matches
    // then judges the unpacked content.
    if (static_cast<int64_t>(content->size()) != entry.size) {
        return Fail("文件大小有效性校验失败：" + stored + "-" + CConnection::UrlOf(m_server, source) + "-" +
                    entry.servername + "-" + entry.serverpath);
    }
    if (entry.compressed && !(content = Decompress(*content)))
        return Fail("升级服务解压下载的文件出错：" + target);
    if (!entry.Matches(*content))
        return Fail("下载文件CRC有效性校验失败：" + target);
    if (!Keep(target, *content))
        return Fail("升级服务下载文件出错：" + target);
    return true;
}

bool CUpdateList::Keep(const std::string& path, std::string_view content) {
    // Cleared so that an old ENOSPC from some other call is not taken for the reason of this
    // failure.
    errno = 0;
    if (files::Write(path, content))
        return true;
    if (errno == ENOSPC || errno == EDQUOT)
        m_obstacle = "磁盘空间不足，无法升级。";
    return false;
}

bool CUpdateList::Fail(const std::string& error) {
    m_error = error;
    return false;
}
