/*
 * Manages the servers a user can connect to: a list of sites for each service, one set shipped and
 * one the user's, and the name of the default site. Site lists are read from the settings file at
 * the first request and kept, and callers get pointers into them. Trade services are stored
 * differently from the others: they share one path and are told apart by the number of their cell,
 * while another service has a path made from its name. Storing a user's list writes the file and
 * drops the kept list, so the next request reads it back.
 */
#include "config/objects/Communication.h"

#include <set>

#include "config/core/Entry.h"
#include "config/core/ShownText.h"
#include "config/objects/Services.h"
#include "helpers/text/Elements.h"
#include "platform/text/Gbk.h"

namespace {

constexpr char c_cells[] = "//Trade/Cell";
// Also the order in which the combined lists are put together.
constexpr int c_services[] = {1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 14, 15, 16, 17, 9002, 9001, 18, 19, 20};

CString CellNumber(int serviceId) {
    // A trade service's id is c_trade plus its cell number: cell 5 is service c_trade + 5.
    // CellServices goes the other way.
    return CString(std::to_string(serviceId - service::c_trade));
}

CString ServicePath(int serviceId) {
    return "//" + service::Name(serviceId);
}

int FlagOf(const TiXmlElement* element, const char* name, int absent) {
    // TinyXML leaves the variable alone when the attribute is missing or not a number, so the
    // value set here survives.
    int value = absent;
    element->QueryIntAttribute(name, &value);
    return value;
}

const CommInfo* Selected(const CArray<CommInfo*>& sites, int serviceId) {
    for (const CommInfo* site : sites) {
        if (site->selected == 1 && site->type == serviceId)
            return site;
    }
    return nullptr;
}

}  // namespace

CQxCommunication::CQxCommunication(CConfigBase* file) : CConfigObject(file) {
    ReadServerConfigs();
    SealProxyPassword();
    if (GetAutoChooseAlways())
        SetAutoChooseBest(1);
}

void CQxCommunication::ReadServerConfigs() {
    for (const TiXmlElement* item : ChildrenOf(m_file->FindNode("//Switch"))) {
        ServerConfig config{};
        config.id = service::Id(item->Value());
        CString caption = TextOf(item, "Caption");
        // An entry without a caption of its own takes the text from the language settings.
        if (caption.IsEmpty())
            caption = ConfigText(service::CaptionText(config.id), "quote");
        text::Copy(config.caption, caption.Str());
        config.value = FlagOf(item, "value", 0);
        // For these three the attribute in the file is ignored and the speed test is off; for
        // others it is on unless the file says otherwise.
        const bool untested = config.id == 3 || config.id == 4 || config.id == 9001;
        config.testSpeed = untested ? 0 : FlagOf(item, "TestSpeed", 1);
        config.legalizeType = FlagOf(item, "LegalizeType", 0);
        m_serverConfigs.Add(config);
    }
}

const ServerConfig* CQxCommunication::FindServerConfig(int serviceId) {
    for (const ServerConfig& config : m_serverConfigs) {
        if (config.id == serviceId)
            return &config;
    }
    return nullptr;
}

void CQxCommunication::GetServerName(int serviceId, CString* out) {
    const ServerConfig* config = FindServerConfig(serviceId);
    *out = config ? CString(config->caption) : ConfigText(service::CaptionText(serviceId), "quote");
}

// Adds pointers to the sites of one service to what is already in the list given. The result is
// the whole size of that list, not the number added, or -1 for a service without a name. The
// records stay owned by the kept lists, so callers must not free them.
int CQxCommunication::AppendSites(SiteLists& lists, int serviceId, bool users, CArray<CommInfo*>* out) {
    if (service::Name(serviceId).IsEmpty())
        return -1;
    auto known = lists.find(serviceId);
    if (known == lists.end()) {
        const CString path = service::IsTrade(serviceId) ? CString(c_cells) : ServicePath(serviceId);
        const char* key = service::IsTrade(serviceId) ? "id" : "";
        const CString cell = CellNumber(serviceId);
        TiXmlElement* list =
            users ? m_file->FindNodeByAttr(path, key, cell, userLayer) : m_file->FindBuiltInNode(path, key, cell);
        // A trade cell that the shipped settings do not have gets the sites that stand directly
        // under Trade. User lists have no such fallback.
        if (!list && !users && service::IsTrade(serviceId))
            list = m_file->FindBuiltInNode("//Trade");
        // Nothing is kept for a missing list, so a later call looks in the file again. A list that
        // exists but has no sites is kept as empty.
        if (!list)
            return static_cast<int>(out->GetSize());
        known = lists.try_emplace(serviceId).first;
        for (const TiXmlElement* element : ChildrenOf(list, "site")) {
            auto site = std::make_unique<CommInfo>();
            site->type = serviceId;
            text::Copy(site->name, ShownText(TextOf(element, "name")).Str());
            text::Copy(site->ip, TextOf(element, "IP").Str());
            site->port = static_cast<uint16_t>(IntOf(element, "port"));
            site->networkType = IntOf(element, "NetworkType");
            known->second.push_back(std::move(site));
        }
    }
    for (const auto& site : known->second)
        out->Add(site.get());
    return static_cast<int>(out->GetSize());
}

int CQxCommunication::GetSiteList(int serviceId, CArray<CommInfo*>* out) {
    return AppendSites(m_systemSites, serviceId, false, out);
}

int CQxCommunication::GetUserSiteList(int serviceId, CArray<CommInfo*>* out) {
    return AppendSites(m_userSites, serviceId, true, out);
}

std::vector<int> CQxCommunication::CellServices(bool users) {
    // When the installed file has cells, they are the whole set; other layers are asked only if it
    // has none. For the user's lists his own layer alone counts.
    TiXmlElement* first = users ? nullptr : m_file->FindNode(c_cells, installedLayer);
    if (!first)
        first = m_file->FindNode(c_cells, users ? userLayer : anyLayer);
    std::vector<int> ids;
    for (; first; first = first->NextSiblingElement("Cell"))
        ids.push_back(service::c_trade + IntOf(first, "id"));
    return ids;
}

int CQxCommunication::GetAllSiteLists(CArray<CommInfo*>* out) {
    for (int id : c_services)
        GetSiteList(id, out);
    // The trade cells follow the fixed services, since their number depends on the settings.
    for (int id : CellServices(false))
        GetSiteList(id, out);
    return static_cast<int>(out->GetSize());
}

int CQxCommunication::GetAllUserSiteLists(CArray<CommInfo*>* out) {
    for (int id : c_services)
        GetUserSiteList(id, out);
    for (int id : CellServices(true))
        GetUserSiteList(id, out);
    return static_cast<int>(out->GetSize());
}

void CQxCommunication::SetUserSiteList(int serviceId, const CArray<CommInfo*>* sites) {
    if (service::Name(serviceId).IsEmpty() || !sites)
        return;
    std::vector<CommInfo> kept;  // copies: the caller may hand back our own records
    for (const CommInfo* site : *sites) {
        // The list may mix services, as the one passed by SetAllUserSiteLists does; other sites
        // are skipped here.
        if (site && site->type == serviceId)
            kept.push_back(*site);
    }
    // Frees the kept records, so pointers from GetUserSiteList for this service end here.
    m_userSites.erase(serviceId);
    TiXmlElement* list = service::IsTrade(serviceId) ? m_file->GetOrCreateUserNode(c_cells, "id", CellNumber(serviceId))
                                                     : m_file->AddUserNode(ServicePath(serviceId));
    if (!list)
        return;
    // The new list replaces the old one whole, so passing no site of this service leaves it empty.
    m_file->ClearChildren(list);
    for (const CommInfo& site : kept) {
        TiXmlElement* element = m_file->AddChild(list, "site");
        m_file->SetNodeString(element, "name", site.name);
        m_file->SetNodeString(element, "IP", site.ip);
        m_file->SetNodeInt(element, "port", site.port);
        m_file->SetNodeInt(element, "NetworkType", site.networkType);
    }
}

void CQxCommunication::SetAllUserSiteLists(const CArray<CommInfo*>* sites) {
    for (int id : c_services) {
        // A service without a server entry keeps its stored list, even if the sites given include
        // some for it.
        if (HasServerConfig(id))
            SetUserSiteList(id, sites);
    }
    // One entry, that of c_trade, decides for the trade cells together.
    if (!HasServerConfig(service::c_trade))
        return;
    for (int id : CellServices(false))
        SetUserSiteList(id, sites);
}

CString CQxCommunication::GetDefaultSiteName(int serviceId) {
    if (service::Name(serviceId).IsEmpty())
        return "";
    // The name is stored in simplified characters and returned as it is shown, so it can be
    // compared with the names in the site lists.
    return ShownText(service::IsTrade(serviceId)
                         ? m_file->GetString(c_cells, "default", "", "id", CellNumber(serviceId))
                         : m_file->GetString(ServicePath(serviceId), "default"));
}

void CQxCommunication::GetAllDefaultSiteNames(CMap<int, int, CString, const CString&>* out) {
    std::vector<int> ids(std::begin(c_services), std::end(c_services));
    for (int id : CellServices(false))
        ids.push_back(id);
    for (int id : ids) {
        const CString name = GetDefaultSiteName(id);
        // Services without a default are left out of the map instead of getting an empty name.
        if (!name.IsEmpty())
            out->SetAt(id, name);
    }
}

void CQxCommunication::SetDefaultSite(int serviceId, const CArray<CommInfo*>* systemSites,
                                      const CArray<CommInfo*>* userSites) {
    if (service::Name(serviceId).IsEmpty() || !systemSites || !userSites)
        return;
    // A selected site of the user goes before a selected one of the system.
    const CommInfo* site = Selected(*userSites, serviceId);
    if (!site)
        site = Selected(*systemSites, serviceId);
    // With nothing selected the old default stays, and an unchanged name is not written again.
    if (!site || GetDefaultSiteName(serviceId) == site->name)
        return;
    if (service::IsTrade(serviceId))
        m_file->SetString(c_cells, "default", site->name, "id", CellNumber(serviceId));
    else
        m_file->SetString(ServicePath(serviceId), "default", site->name);
}

void CQxCommunication::SetDefaultSites(const CArray<CommInfo*>* systemSites, const CArray<CommInfo*>* userSites) {
    // A set, so a service with many sites in both lists is handled once.
    std::set<int> ids;
    for (const CArray<CommInfo*>* sites : {systemSites, userSites}) {
        for (const CommInfo* site : *sites)
            ids.insert(site->type);
    }
    for (int id : ids)
        SetDefaultSite(id, systemSites, userSites);
}
