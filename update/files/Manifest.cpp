/*
 * Turns a signed release description into a Manifest and compares files with its entries. Load()
 * reads the file and its signature for Parse(), which checks the signature, reads the XML and
 * converts each path to the one the file has in the installation. One refused path refuses the
 * whole manifest, so a caller gets all of it or nothing.
 */
#include "update/files/Manifest.h"

#include <algorithm>

#include "platform/system/Files.h"
#include "platform/system/Paths.h"
#include "platform/text/Gbk.h"
#include "update/files/EncryptXMLDoc.h"
#include "update/files/Places.h"
#include "update/files/Signature.h"
#include "update/files/UpdateHelper.h"

bool FileEntry::Matches(std::string_view content) const {
    // A forced entry has no checksum to compare, but its SHA-256 must still match. For the others
    // the cheaper CRC comes first and spares the hash when the content differs.
    return (IsForced() || CFileCRC32::TextOf(content) == checksum) && update::Sha256(content) == sha256;
}

bool FileEntry::IsIn(const std::string& folder) const {
    std::string content;
    return !files::IsFolder(folder + path) && files::Read(folder + path, content) && Matches(content);
}

namespace update {

static std::optional<std::string> PathOf(const TiXmlElement& element, const char* nameAttribute) {
    const auto path = RelativePath(TextOf(element, "path"), TextOf(element, nameAttribute));
    // The links are looked for on the real name, as that is the path returned: "Foo.dll" in the
    // root becomes "bin/Foo.so".
    if (!path || LeadsThroughLink(RealName(*path)))
        return {};
    return RealName(*path);
}

// May leave the list partly filled on failure; Parse() then drops the manifest.
static bool ReadPaths(const TiXmlElement& root, const char* kind, std::vector<std::string>& list) {
    for (const TiXmlElement* element : ChildrenOf(&root, kind)) {
        const auto path = PathOf(*element, "file");
        if (!path)
            return false;
        list.push_back(*path);
    }
    return true;
}

std::optional<Manifest> Manifest::Parse(const std::string& name, const std::string& text,
                                        const std::string& signature) {
    CEncryptXMLDoc document;
    // The signature comes first, so text that fails it doesn't reach the XML parser.
    if (!IsSigned(name, text, signature) || !document.LoadFromBytes(text) || !document.RootElement())
        return {};
    const TiXmlElement& root = *document.RootElement();
    Manifest manifest;
    manifest.version = ParseVersion(TextOf(root, "version"));
    manifest.autorun = TextOf(root, "autorun");
    for (const TiXmlElement* file : ChildrenOf(&root, "file")) {
        const auto path = PathOf(*file, "name");
        if (!path)
            return {};
        // The values must follow the order of the fields in FileEntry. A missing size gives 0.
        manifest.files.push_back({*path, TextOf(*file, "checksum"), TextOf(*file, "sha256"),
                                  TextOf(*file, "servername"), TextOf(*file, "serverpath"),
                                  atoll(TextOf(*file, "size").c_str()), NumberOf(*file, "compressed") != 0,
                                  NumberOf(*file, "executable") != 0});
    }
    if (!ReadPaths(root, "exec", manifest.scripts) || !ReadPaths(root, "delete", manifest.deletions))
        return {};
    return manifest;
}

std::optional<Manifest> Manifest::Load(const std::string& file) {
    return Parse(paths::FileName(file), files::Read(file), files::Read(file + ".sig"));
}

const FileEntry* Manifest::Find(const std::string& path) const {
    // Case doesn't count. The pointer leads into `files` and holds only while that vector is
    // unchanged.
    const auto found = std::ranges::find_if(files, [&](auto& entry) { return text::EqualNoCase(entry.path, path); });
    return found == files.end() ? nullptr : &*found;
}

}  // namespace update
