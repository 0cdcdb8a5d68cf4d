#include "update/release/UpdateReleaseBase.h"

#include <unistd.h>

#include <algorithm>
#include <filesystem>

#include "platform/system/Files.h"
#include "platform/system/Machine.h"
#include "platform/system/OwnFolder.h"
#include "platform/system/Paths.h"
#include "platform/text/Gbk.h"
#include "update/files/EncryptXMLDoc.h"
#include "update/files/Lzma.h"
#include "update/files/Places.h"
#include "update/files/Signature.h"
#include "update/files/UpdateHelper.h"

using namespace update;

namespace {

constexpr char c_configFile[] = "config.xml";
constexpr std::pair<const char*, CString RELEASE_PARAM::*> c_texts[] = {
    {"ReleaseDir", &RELEASE_PARAM::releaseDir}, {"SrcDir", &RELEASE_PARAM::sourceDir},
    {"Version", &RELEASE_PARAM::version},       {"Autorun", &RELEASE_PARAM::autorun},
    {"ExName", &RELEASE_PARAM::extension},      {"KeyFile", &RELEASE_PARAM::keyFile}};
constexpr std::pair<const char*, std::vector<CString> RELEASE_PARAM::*> c_lists[] = {
    {"Filter", &RELEASE_PARAM::filters},
    {"Script", &RELEASE_PARAM::scripts},
    {"DeleteFile", &RELEASE_PARAM::deletions}};

std::string PackerFile() {
    return paths::Folder(paths::ProgramFile()) + c_configFile;
}

bool IsSameFile(const std::string& one, const std::string& other) {
    std::error_code missing;
    return std::filesystem::equivalent(paths::Native(one), paths::Native(other), missing);
}

bool IsVersion(const CString& version) {
    return ParseVersion(version) && version.Str().find_first_not_of("0123456789.") == std::string::npos;
}

std::string WithoutFirstDot(const CString& version) {
    return std::string(version.Str()).erase(version.Str().find('.'), 1);
}

std::string Escaped(CString name) {
    name.Replace("P", "PP");
    name.Replace(" ", "PS");
    return name.Str();
}

CString FromTop(CString path) {
    path.Replace("\\", "/");
    return path.TrimLeft('/');
}

void AddPaths(TiXmlElement& root, const char* kind, const std::vector<CString>& list) {
    for (const CString& path : list) {
        CString name, folder;
        CUpdateHelper::sliceFilePath(FromTop(path), name, folder);
        TiXmlElement& element = AddChild(root, kind);
        element.SetAttribute("file", name.GetString());
        element.SetAttribute("path", folder.GetString());
    }
}

void AddFile(TiXmlElement& root, const FileEntry& entry) {
    const std::string folder = paths::Folder(entry.path);
    TiXmlElement& file = AddChild(root, "file");
    file.SetAttribute("name", paths::FileName(entry.path).c_str());
    file.SetAttribute("path", folder.empty() ? "/" : folder.c_str());
    file.SetAttribute("checksum", entry.checksum.c_str());
    file.SetAttribute("sha256", entry.sha256.c_str());
    file.SetAttribute("size", std::to_string(entry.size).c_str());
    file.SetAttribute("servername", entry.servername.c_str());
    file.SetAttribute("serverpath", entry.serverpath.c_str());
    file.SetAttribute("compressed", entry.compressed);
    file.SetAttribute("executable", entry.executable);
}

}  // namespace

void UpdateReleaseBase::init() {
    m_param.date = CTime::GetCurrentTime().Format("%Y-%m-%d");
    ReadConfig();
}

void UpdateReleaseBase::ReadConfig() {
    CEncryptXMLDoc document;
    if (!document.LoadFromFile(PackerFile().c_str(), 0) || !document.RootElement()) {
        m_param.extension = "zip";
        return;
    }
    const TiXmlElement& root = *document.RootElement();
    for (const auto& [name, member] : c_texts) {
        if (const TiXmlElement* element = root.FirstChildElement(name))
            m_param.*member = TextOf(*element, "value");
    }
    if (const TiXmlElement* element = root.FirstChildElement("Zip"))
        m_param.zipThreshold = NumberOf(*element, "value");
    for (const auto& [name, member] : c_lists) {
        for (const TiXmlElement* item : ChildrenOf(root.FirstChildElement(name), "Item")) {
            if (CString path = TextOf(*item, "path"); !path.Trim().IsEmpty())
                (m_param.*member).push_back(path);
        }
    }
}

void UpdateReleaseBase::SaveConfig() const {
    CEncryptXMLDoc document;
    TiXmlElement& root = AddChild(document, "UiData");
    for (const auto& [name, member] : c_texts) {
        if (member == &RELEASE_PARAM::extension)
            AddChild(root, "Zip").SetAttribute("value", m_param.zipThreshold);
        AddChild(root, name).SetAttribute("value", (m_param.*member).GetString());
    }
    for (const auto& [name, member] : c_lists) {
        TiXmlElement& list = AddChild(root, name);
        for (const CString& path : m_param.*member)
            AddChild(list, "Item").SetAttribute("path", path.GetString());
    }
    document.SaveFile(PackerFile(), 0);
}

const char* UpdateReleaseBase::CheckParam() const {
    if (m_param.releaseDir.IsEmpty())
        return "发布目录不能为空。";
    if (m_param.sourceDir.IsEmpty())
        return "源目录不能为空。";
    if (m_param.extension.IsEmpty())
        return "后缀名不能为空。";
    if (text::EqualNoCase(m_param.releaseDir.Str(), m_param.sourceDir.Str()) ||
        IsSameFile(m_param.releaseDir.Str(), m_param.sourceDir.Str()))
        return "源目录必须发布目录不同。";
    if (!IsVersion(m_param.version))
        return "版本号必须为\"x.x.x.x\"格式，其中\"x\"为正整数。";
    if (m_param.autorun.IsEmpty())
        return "Auto Run字段不能为空。";
    if (m_param.zipThreshold < 0)
        return "压缩阈值必须为0或正整数。";
    // Clients would be offered such a release for ever.
    if (VersionRecord stamp; ReadVersionRecord(m_param.sourceDir.Str() + "/" + RealName("Verstamp.dll"), stamp) &&
                             !IsSameVersion(stamp.version, m_param.version))
        return "版本号与源目录中程序的版本不一致。";
    if (!files::Exists(m_param.keyFile.Str()))
        return "找不到签名私钥。";
    return files::IsFolder(m_param.sourceDir.Str()) ? nullptr : "拷贝临时文件时发生错误。";
}

ReturnResult UpdateReleaseBase::doRelease() {
    if (const char* wrong = CheckParam())
        return {0, wrong};
    m_param.extension.Replace(".", "");
    SaveConfig();
    CUpdateHelper::CheckPath(m_param.releaseDir);
    CUpdateHelper::RemoveDir(Staging().c_str());
    m_files.clear();
    PrepairFiles("");
    for (FileEntry& entry : m_files) {
        if (const char* wrong = StageFile(entry))
            return {0, wrong};
    }
    if (!WriteXml())
        return {0, "写入清单文件发生错误。"};
    if (!CopyDir())
        return {0, "拷贝文件时出错。"};
    CUpdateHelper::RemoveDir(Staging().c_str());
    return writeFlagFile() ? ReturnResult{1, "成功"} : ReturnResult{0, "写入旗标文件失败。"};
}

void UpdateReleaseBase::PrepairFiles(const std::string& folder) {
    const std::string stamp = CTime::GetCurrentTime().Format(".%Y%m%d%H%M%S").Str();
    const std::string extension = m_param.extension.IsEmpty() ? "" : "." + m_param.extension.Str();
    for (const files::Entry& found : files::Find(m_param.sourceDir.Str() + "/" + folder + "*")) {
        const std::string path = folder + found.name;
        if (!RelativePath(folder, found.name) || text::EqualNoCase(path, c_installedManifest) ||
            IsSameFile(found.path, m_param.releaseDir.Str()) || IsSameFile(found.path, m_param.keyFile.Str()))
            continue;
        if (found.folder) {
            PrepairFiles(path + "/");
        } else if (!ShouldFilter(path)) {
            FileEntry& entry = m_files.emplace_back();
            entry.path = path;
            entry.compressed = found.size >= int64_t{1024} * m_param.zipThreshold;
            entry.servername = Escaped(found.name + (entry.compressed ? ".lzma" : "") + stamp + extension);
            entry.serverpath = folder.empty() ? "/" : Escaped(folder);
        }
    }
}

bool UpdateReleaseBase::ShouldFilter(const std::string& path) const {
    const auto is = [&](const CString& filter) { return text::EqualNoCase(FromTop(filter).Str(), path); };
    return paths::IsUsersFile(path) || std::ranges::any_of(m_param.filters, is);
}

const char* UpdateReleaseBase::StageFile(FileEntry& entry) const {
    const std::string source = m_param.sourceDir.Str() + "/" + entry.path;
    std::optional<std::string> content(std::in_place);
    if (!files::Read(source, *content))
        return "拷贝临时文件时发生错误。";
    entry.checksum = CFileCRC32::TextOf(*content);
    entry.sha256 = Sha256(*content);
    entry.executable = access(paths::Native(source).c_str(), X_OK) == 0;
    if (entry.compressed && !(content = Compress(*content)))
        return "压缩文件时发生错误，可能丢失了\"lzma.exe\"程序。";
    entry.size = static_cast<int64_t>(content->size());
    return files::Write(Staging() + entry.serverpath + entry.servername, *content) ? nullptr
                                                                                   : "拷贝临时文件时发生错误。";
}

bool UpdateReleaseBase::WriteXml() const {
    CEncryptXMLDoc document;
    TiXmlElement& root = AddChild(document, "files");
    root.SetAttribute("sysversion", WithoutFirstDot(m_param.version).c_str());
    root.SetAttribute("version", m_param.version.GetString());
    root.SetAttribute("autorun", m_param.autorun.GetString());
    root.SetAttribute("date", m_param.date.GetString());
    for (const FileEntry& entry : m_files)
        AddFile(root, entry);
    AddPaths(root, "exec", m_param.scripts);
    AddPaths(root, "delete", m_param.deletions);
    const std::string file = Staging() + "update.xml";
    return document.SaveFile(file, 0) && SignFile(file, m_param.keyFile.Str());
}

// The manifest comes last: clients may be reading the folder.
bool UpdateReleaseBase::CopyDir() const {
    const auto publish = [this](const std::string& path) {
        return files::Move(Staging() + path, m_param.releaseDir.Str() + "/" + path);
    };
    return std::ranges::all_of(m_files, [&](auto& entry) { return publish(entry.serverpath + entry.servername); }) &&
           publish("update.xml.sig") && publish("update.xml");
}

// Only the element itself is written: behind a declaration no client would take the server for one.
bool UpdateReleaseBase::writeFlagFile() const {
    const std::string file = m_param.releaseDir.Str() + "/update_flag.xml";
    CEncryptXMLDoc old, document;
    const TiXmlElement* kept = old.LoadFromFile(file.c_str(), 0) ? old.FirstChildElement("last_version") : nullptr;
    TiXmlElement& flag = kept ? *document.InsertEndChild(*kept)->ToElement() : AddChild(document, "last_version");
    flag.SetAttribute("version", m_param.version.GetString());
    flag.SetAttribute("ver", WithoutFirstDot(m_param.version).c_str());
    flag.SetAttribute("update_type", m_param.updateType);
    return document.SaveFile(file, 0) && SignFile(file, m_param.keyFile.Str());
}
