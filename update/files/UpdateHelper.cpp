/*
 * Holds the updater's small tools for splitting text, deleting folders, writing log lines and
 * computing CRC-32 checksums. Deletion works in layers: DelTree repeats RemoveAll and renames what
 * resists, so that the wanted name becomes free, and RemovePutAside later looks for the renamed
 * things and tries again. Checksums are taken of content in memory, so a file is read whole first.
 */
#include "update/files/UpdateHelper.h"

#include <zlib.h>

#include <cerrno>
#include <cstdio>
#include <filesystem>

#include "platform/system/Files.h"
#include "platform/system/Paths.h"
#include "platform/text/Gbk.h"

int CUpdateHelper::SplitParam(const char* text, std::vector<CString>& parts, char separator) {
    parts.clear();
    if (!text)
        return 0;
    const char* begin = text;
    // A part ends at the separator, a tab or the end of the text and is kept if it has a length:
    // "3..1" split at '.' gives "3" and "1", and the answer is 2.
    for (const char* at = text;; at = text::NextChar(at)) {
        if (*at && *at != separator && *at != '\t')
            continue;
        if (at > begin)
            parts.emplace_back(begin, static_cast<int>(at - begin));
        if (!*at)
            return static_cast<int>(parts.size());
        begin = at + 1;
    }
}

CString CUpdateHelper::GetCurrentDir() {
    const std::string folder = paths::InstallationFolder();
    return folder.substr(0, folder.size() - 1);
}

void CUpdateHelper::CheckPath(const char* path) {
    files::MakeFolders(path);
}

// One thing that cannot be deleted does not keep the rest.
static bool RemoveAll(const std::filesystem::path& path) {
    std::error_code failure, unreadable;
    std::filesystem::remove_all(path, failure);
    if (!failure)
        return true;
    // remove_all may give up at an error, so the entries are tried one by one. The answer stays
    // false even if this empties the folder; DelTree then renames what is left.
    std::filesystem::directory_iterator entry(path, unreadable);
    for (; !unreadable && entry != end(entry); entry.increment(unreadable))
        RemoveAll(entry->path());
    return false;
}

constexpr char c_aside[] = ".old";

int CUpdateHelper::DelTree(const char* path) {
    std::string native = paths::Native(path ? path : "");
    while (native.ends_with('/'))  // with it a link would stand for its target
        native.pop_back();
    for (int number = 1; !RemoveAll(native); ++number) {
        const std::string aside = native + c_aside + std::to_string(number);
        // After a successful rename the next RemoveAll finds nothing under the old name, and the
        // loop ends. If x.old1 exists and is not empty, the rename fails with ENOTEMPTY or EEXIST
        // and x.old2 is tried.
        if (rename(native.c_str(), aside.c_str()) != 0 && errno != ENOTEMPTY && errno != EEXIST)
            return errno;
    }
    return 0;
}

void CUpdateHelper::RemovePutAside(const char* path) {
    const std::string name = path;
    for (const files::Entry& entry : files::Find(name.substr(0, name.find_last_not_of('/') + 1) + c_aside + "*"))
        RemoveAll(paths::Native(entry.path));
}

void CUpdateHelper::sliceFilePath(const CString& full, CString& name, CString& folder) {
    const std::string above = paths::Folder(full.Str());
    name = paths::FileName(full.Str());
    folder = above.substr(0, above.empty() ? 0 : above.size() - 1) + "\\";
}

void CUpdateHelper::AppendLog(const char* file, const CString& line) {
    files::Append(file, CTime::GetCurrentTime().Format("%m/%d/%y %H:%M:%S ").Str() + line.Str() + "\n");
}

unsigned CFileCRC32::GetFileCRC32(const char* path) {
    return Of(files::Read(path));
}

unsigned CFileCRC32::Of(std::string_view content) {
    return static_cast<unsigned>(crc32_z(0, reinterpret_cast<const Bytef*>(content.data()), content.size()));
}

std::string CFileCRC32::TextOf(std::string_view content) {
    CString text;
    // Leading zeros are kept: 0x1A2B becomes "00001A2B".
    text.Format("%08X", Of(content));
    return text.Str();
}
