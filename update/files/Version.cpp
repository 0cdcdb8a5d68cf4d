#include "update/files/Version.h"

#include "platform/system/Files.h"
#include "platform/system/Machine.h"
#include "platform/system/Paths.h"
#include "platform/text/Language.h"
#include "update/files/Places.h"
#include "update/files/UpdateHelper.h"

namespace update {

std::optional<Version> ParseVersion(const CString& text) {
    std::vector<CString> parts;
    if (CUpdateHelper::SplitParam(text, parts, '.') != 4)
        return {};
    return Version{atoi(parts[0]), atoi(parts[1]), atoi(parts[2]), atoi(parts[3])};
}

Version LooseVersion(const CString& text) {
    std::vector<CString> parts;
    // Three parts hold the first two numbers in one, and the last digit is the second number:
    // "101.2.5" becomes 10.1.2.5.
    if (CUpdateHelper::SplitParam(text, parts, '.') == 3)
        return {atoi(parts[0]) / 10, atoi(parts[0]) % 10, atoi(parts[1]), atoi(parts[2])};
    return ParseVersion(text).value_or(Version{});
}

CString VersionText(const Version& version) {
    CString text;
    text.Format("%d.%d.%d.%d", version[0], version[1], version[2], version[3]);
    return text;
}

CString InstalledVersion() {
    VersionRecord record;
    // A copy of the installation in the user's own folder has no programs.
    if (!ReadVersionRecord(RealName("Verstamp.dll"), record) &&
        !ReadVersionRecord(paths::BinFolder() + "Verstamp.dll", record))
        ReadVersionRecord(paths::ProgramFile(), record);
    return record.version;
}

bool MayFollowInstalled(const Version& version) {
    const Version installed = ParseVersion(InstalledVersion()).value_or(Version{});
    return version > installed || (version == installed && !files::Exists(c_installedManifest));
}

bool IsSameVersion(const CString& one, const CString& other) {
    // All zero is also what LooseVersion gives for unreadable text; without this test two
    // different unreadable texts would count as one version.
    return one == other || (LooseVersion(one) != Version{} && LooseVersion(one) == LooseVersion(other));
}

std::vector<LOGITEM> ParseLog(std::string_view log) {
    constexpr size_t c_labelEnd = 10;  // "$$" and eight bytes
    log = log.substr(0, log.find('\xFF'));
    std::vector<LOGITEM> items;
    for (size_t at = log.find("$$"); at != log.npos;) {
        const size_t headerEnd = log.find('\r', at);
        if (headerEnd == log.npos || headerEnd + 2 >= log.size())
            break;
        const std::string_view header = log.substr(at, headerEnd - at);
        const size_t body = headerEnd + 2;
        // After the last entry `at` is npos; the length at - body is then larger than the rest,
        // and substr cuts it at the end of the log.
        at = log.find("$$", body);
        items.push_back({LooseVersion(CString(header.substr(std::min(c_labelEnd, header.size())))),
                         CString(log.substr(body, at - body))});
    }
    return items;
}

CString LogBetween(const std::vector<LOGITEM>& log, const Version& installed, const Version& offered) {
    CString text;
    for (const LOGITEM& item : log) {
        CString entry = text::InUsersCharacters("更新内容：\n") + item.text;
        // Line ends and trailing space are made alike first, as the search for a repeated entry
        // compares exact text. The line ends for the edit control come back at the end.
        entry.Replace("\r\n", "\n");
        entry.TrimRight();
        entry += "\n";
        // The announcement and the server's log may say the same of the newest version.
        if (installed < item.version && item.version <= offered && text.Find(entry) < 0)
            text += entry;
    }
    text.Replace("\n", "\r\n");
    return text + "\r\n";
}

}  // namespace update
