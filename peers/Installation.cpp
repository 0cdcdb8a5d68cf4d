#include "peers/Installation.h"

#include <filesystem>
#include <fstream>
#include <sstream>

#include "peers/gateway/Certificate.h"

namespace peers {

using std::filesystem::path;

static void Replace(std::string& text, const std::string& from, const std::string& to) {
    for (size_t at = 0; (at = text.find(from, at)) != text.npos; at += to.size())
        text.replace(at, from.size(), to);
}

static std::string Read(const path& file) {
    std::stringstream content;
    content << std::ifstream(file, std::ios::binary).rdbuf();
    return content.str();
}

static bool Write(const path& file, const std::string& text) {
    std::ofstream out(file, std::ios::binary);
    return static_cast<bool>(out << text << std::flush);
}

static bool MovePorts(const path& file, const Ports& ports) {
    const Ports usual;
    const std::pair<int, int> moved[] = {{usual.quote, ports.quote},      {usual.secondQuote, ports.secondQuote},
                                         {usual.block, ports.block},      {usual.extended, ports.extended},
                                         {usual.web, ports.web},          {usual.message, ports.message},
                                         {usual.analysis, ports.analysis}};
    const std::string before = Read(file);
    std::string text = before;
    for (const auto& [from, to] : moved) {
        const std::string old = std::to_string(from), now = std::to_string(to);
        Replace(text, "port=\"" + old + "\"", "port=\"" + now + "\"");
        Replace(text, "127.0.0.1:" + old, "127.0.0.1:" + now);
    }
    // No change: the ports of an earlier run stand there.
    return text != before && Write(file, text);
}

static std::string Service(const std::string& element, const std::string& site, int port, const std::string& id = "") {
    return "    <" + element + (id.empty() ? "" : " id=\"" + id + "\"") + " default=\"" + site + "\"><site name=\"" +
           site + "\" IP=\"127.0.0.1\" port=\"" + std::to_string(port) + "\" NetworkType=\"0\" /></" + element + ">\n";
}

// Sites are named as in the default document, where it has them.
static std::string Sites(const Ports& ports) {
    std::string text = "    <Trade>\n";
    for (int cell = 1; cell <= 9; ++cell)
        text += Service("Cell", cell == 2 ? u8"期货1" : u8"交易1", ports.gateway, std::to_string(cell));
    text += "    </Trade>\n" + Service("Info", u8"资讯1", ports.gateway) +
            Service("Center", u8"中心端", ports.gateway) + Service("PrependOrder", u8"埋单1", ports.gateway) +
            Service("Quote", u8"行情1", ports.packets) + Service("STARMarket", u8"科创板", ports.packets) +
            Service("Level2", "Level2DDE", ports.packets) + Service("Futures", u8"期货1", ports.packets);
    for (const char* name : {"HK", "WP", "Commodities", "CAE", "CAE_HN", "CAE_HEB", "CAE_HXBJ", "Option", "US", "T2",
                             "HKLevel2", "AutoPushInfo"})
        text += Service(name, name, ports.packets);
    return text;
}

// They come first, since a service is found by the first element of its name, and replace those of an earlier run.
static bool WriteSites(const path& file, const Ports& ports) {
    const std::string root = "<root>", begin = "\n    <!-- Played servers -->\n", end = "    <!-- End of them -->";
    std::string text = Read(file);
    if (text.find(root) == text.npos)
        return false;
    const size_t at = text.find(root) + root.size(), oldEnd = text.find(end);
    text.replace(at, oldEnd == text.npos ? 0 : oldEnd + end.size() - at, begin + Sites(ports) + end);
    return Write(file, text);
}

bool WriteAddresses(const std::string& installation, const Ports& ports) {
    const path settings = path(installation) / "system" / "lmrconfig";
    const path credentials = path(installation) / "public" / "credentials";
    if (!MovePorts(settings / "ServerConfig.xml", ports) || !MovePorts(settings / "Url.xml", ports))
        return false;
    MovePorts(path(installation) / "system" / "lmrsetting" / "TradeDownList.xml", ports);  // it may have none
    std::error_code ignored;                                                               // the writing tells
    std::filesystem::create_directories(credentials, ignored);
    return WriteSites(settings / "Server.xml", ports) &&
           Write(credentials / "servers.pem", Certificate::OfThisRun().Pem());
}

}  // namespace peers
