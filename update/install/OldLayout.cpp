/*
 * Moves an installation from the "config" folder to system/lmrconfig and clears away the old
 * folders. Settings are copied first, then unpacked at their new place, and the old folders are
 * emptied last, so the originals exist until all copies have succeeded. The manifest decides what
 * belongs to the release and stays.
 */
#include "update/install/OldLayout.h"

#include <unistd.h>

#include "outside/sharedon/PackedText.h"
#include "platform/system/Files.h"
#include "platform/system/Paths.h"
#include "update/files/Places.h"

// A file that Unpack does not accept is left untouched.
void DecompressConfigFile(const char* path) {
    std::string text;
    if (packed::Unpack(files::Read(path), text))
        files::Write(path, text);
}

namespace update {
namespace {

// The name in the old folder, then the name in the new one; the two QxSystem files are renamed on
// the way.
constexpr std::pair<const char*, const char*> c_settings[] = {{"DispColumn.xml", "DispColumn.xml"},
                                                              {"QxSystem.xml", "KZRSystem.xml"},
                                                              {"QxSystemUser.xml", "KZRSystemUser.xml"},
                                                              {"KLinePositionLayout.xml", "KLinePositionLayout.xml"},
                                                              {"ReportColumn.xml", "ReportColumn.xml"},
                                                              {"ReportTab.xml", "ReportTab.xml"},
                                                              {"Server.xml", "Server.xml"},
                                                              {"ServerUser.xml", "ServerUser.xml"},
                                                              {"sysconfig.xml", "sysconfig.xml"},
                                                              {"TechKLineUser.xml", "TechKLineUser.xml"}};
constexpr const char* c_folders[] = {"attachmodules", "Block",   "Dump", "h5data", "H5LOG",
                                     "InfoData",      "InitDat", "Lang", "layout", "locales",
                                     "Setting",       "Cert",    "Data", "face",   "config"};

void RemoveUnlisted(const std::string& path, const Manifest& manifest) {
    // Links are handled like files: the link itself is removed if unlisted, and what it points to
    // is not entered.
    if (LeadsThroughLink(path) || !files::IsFolder(path)) {
        if (!manifest.Find(path))
            unlink(paths::Native(path).c_str());
        return;
    }
    for (const files::Entry& entry : files::Find(path + "/*"))
        RemoveUnlisted(path + "/" + entry.name, manifest);
    // rmdir refuses a folder that is not empty, and so folders holding listed files survive.
    rmdir(paths::Native(path).c_str());
}

}  // namespace

void LeaveOldLayout(const Manifest& manifest) {
    const std::string oldFolder = "config/", newFolder = "system/lmrconfig/";
    bool isOld = false;
    for (const auto& [from, to] : c_settings) {
        // A file the manifest lists here comes with the release and is no sign of an old
        // installation.
        if (!files::Exists(oldFolder + from) || manifest.Find(oldFolder + from))
            continue;
        if (!files::Copy(oldFolder + from, newFolder + to))
            return;  // the only copy must stay
        isOld = true;
    }
    // After a completed run the old settings are gone, so a repeated call ends here.
    if (!isOld)
        return;
    for (const auto& [from, to] : c_settings)
        DecompressConfigFile((newFolder + to).c_str());
    DecompressConfigFile((newFolder + "MenuBar.xml").c_str());
    // "config" is among these folders, so the originals of the copied settings are removed here.
    for (const char* folder : c_folders)
        RemoveUnlisted(folder, manifest);
}

}  // namespace update
