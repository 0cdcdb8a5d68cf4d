#include "config/objects/UrlMng.h"

#include "outside/sharedon/References.h"
#include "outside/sharedon/XmlHelper.h"

namespace {

std::string WithBackup(std::string address, const std::string& base, const std::string& backup) {
    const size_t place = address.find(base);
    return place == std::string::npos ? address : address.replace(place, base.size(), backup);
}

}  // namespace

CUrlMng::CUrlMng() {
    XmlHelper file;
    if (!file.LoadFromFile("system/lmrconfig/Url.xml", false))
        return;
    m_api = Load(file, "/Url/API");
    m_web = Load(file, "/Url/WEB");
}

CUrlMng::List CUrlMng::Load(XmlHelper& file, const char* path) {
    std::map<std::string, std::string> written;
    for (TiXmlElement* entry : file.GetChildNode(path)) {
        const std::string url = file.GetNodeAttrString(entry, "url");
        if (!url.empty())
            written.emplace(entry->ValueStr(), url);
    }
    const auto find = [&](const std::string& name) {
        const auto entry = written.find(name);
        return entry == written.end() ? nullptr : &entry->second;
    };
    const std::string* base = find("Base");
    const std::string* backup = find("BaseBak");
    List list;
    for (const auto& [name, text] : written) {
        const std::string address = FillReferences(text, find);
        list[name] = {address, base && backup
                                   ? WithBackup(address, FillReferences(*base, find), FillReferences(*backup, find))
                                   : address};
    }
    return list;
}

std::string CUrlMng::Expand(std::string text, const List& list) const {
    return FillReferences(std::move(text), [&](const std::string& name) {
        const auto entry = list.find(name);
        return entry == list.end() ? nullptr : m_backup ? &entry->second.backup : &entry->second.primary;
    });
}

const char* CUrlMng::Text(const List& list, const std::string& name) const {
    const auto entry = list.find(name);
    return entry == list.end() ? "" : m_backup ? entry->second.backup.c_str() : entry->second.primary.c_str();
}

void CUrlMng::SwitchToBackupBase() {
    m_backup = true;
}
