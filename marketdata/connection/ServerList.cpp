/*
 * Reads the server sites from an XML file into one flat list, section by section, giving each site
 * its label and its id.
 */
#include "marketdata/connection/ServerList.h"

#include "outside/sharedon/FilePath.h"
#include "outside/sharedon/XmlHelper.h"

// Missing numbers get defaults: port 80, heartbeat 3000, and 0 for the rest. Type 0 makes
// createSession build a QuoteServer.
static common::QuoteServerInfo readSite(XmlHelper& xml, TiXmlElement* site) {
    common::QuoteServerInfo info;
    info.name = xml.GetNodeAttrString(site, "name");
    info.ip = xml.GetNodeAttrString(site, "IP");
    info.port = xml.GetNodeAttrInt(site, "port", 80);
    info.heartBeat = xml.GetNodeAttrInt(site, "HeartBeat", 3000);
    info.defaultConnect = xml.GetNodeAttrInt(site, "DefaultConnect", 0) != 0;
    info.type = xml.GetNodeAttrInt(site, "Type", 0);
    info.dataType = xml.GetNodeAttrInt(site, "DataType", 0);
    return info;
}

common::Result readServerList(std::vector<ServerSite>& sites) {
    const CString path = IFilePath::instance()->GetFolderString(1) + "\\system\\lmrconfig\\ServerConfig.xml";
    XmlHelper xml;
    if (!xml.LoadFromFile(path, false) && !xml.LoadFromFile(path, true))
        return {false, "加载Server.xml失败！"};
    // The order of the sections decides the ids, so moving one renumbers the sites.
    constexpr struct {
        const char* name;
        common::ServerLabel label;
    } sections[] = {{"Quote", common::ServerLabel_Quote},
                    {"Message", common::ServerLabel_Message},
                    {"MarketAnalysis", common::ServerLabel_MarketAnalysis}};
    for (const auto& section : sections) {
        TiXmlElement* node = xml.GetNode(section.name);
        // A missing section is no error, so a success can leave the list empty.
        if (!node)
            continue;
        for (TiXmlElement* site : xml.GetChildNode(node)) {
            if (site->ValueStr() != "site")
                continue;
            sites.push_back({section.label, readSite(xml, site)});
            // The id is the position in the whole list: after two Quote sites with 0 and 1, the
            // first Message site gets 2.
            sites.back().info.serverId = static_cast<int32_t>(sites.size()) - 1;
        }
    }
    return {};
}
