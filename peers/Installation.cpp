#include "peers/Installation.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <regex>
#include <sstream>
#include <vector>

#include "peers/gateway/Certificate.h"

namespace peers {

using std::filesystem::path;

static std::string Read(const path& file) {
    std::stringstream content;
    content << std::ifstream(file, std::ios::binary).rdbuf();
    return content.str();
}

static bool Write(const path& file, const std::string& text) {
    std::ofstream out(file, std::ios::binary);
    return static_cast<bool>(out << text << std::flush);
}

// The last line of a file with moved ports names them, so that the next run finds them.
constexpr char c_playedAt[] = "<!-- Played at";

static std::vector<int> InOrder(const Ports& ports) {
    return {ports.quote, ports.secondQuote, ports.block, ports.extended, ports.web, ports.message, ports.analysis};
}

static std::vector<int> PortsIn(const std::string& text, size_t note) {
    if (note == text.npos)
        return InOrder(Ports());
    std::istringstream words(text.substr(note + sizeof(c_playedAt) - 1));
    std::vector<int> ports;
    for (int port; words >> port;)
        ports.push_back(port);
    return ports;
}

static bool MovePorts(const path& file, const Ports& ports) {
    std::string text = Read(file);
    const size_t note = text.rfind(c_playedAt);
    const std::vector<int> from = PortsIn(text, note), to = InOrder(ports);
    if (note != text.npos)
        text.erase(note);

    static const std::regex address("(port=\"|127\\.0\\.0\\.1:)([0-9]+)");
    std::string moved;
    bool found = false;
    auto rest = text.cbegin();
    for (std::sregex_iterator it(text.cbegin(), text.cend(), address), end; it != end; ++it) {
        const auto port = (*it)[2];
        const size_t at = std::find(from.begin(), from.end(), std::atoi(port.str().c_str())) - from.begin();
        if (at >= std::min(from.size(), to.size()))
            continue;
        moved.append(rest, port.first) += std::to_string(to[at]);
        rest = port.second;
        found = true;
    }
    moved.append(rest, text.cend()) += c_playedAt;
    for (const int port : to)
        moved += ' ' + std::to_string(port);
    return found && Write(file, moved + " -->\n");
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
