#include "peers/Installation.h"

#include <filesystem>
#include <fstream>
#include <sstream>

namespace peers {

static void Replace(std::string& text, const std::string& from, const std::string& to) {
    for (size_t at = 0; (at = text.find(from, at)) != text.npos; at += to.size())
        text.replace(at, from.size(), to);
}

bool WriteAddresses(const std::string& installation, const Ports& ports) {
    const Ports usual;
    const std::pair<int, int> moved[] = {{usual.quote, ports.quote},      {usual.secondQuote, ports.secondQuote},
                                         {usual.block, ports.block},      {usual.extended, ports.extended},
                                         {usual.web, ports.web},          {usual.message, ports.message},
                                         {usual.analysis, ports.analysis}};
    for (const char* name : {"ServerConfig.xml", "Url.xml"}) {
        const auto path = std::filesystem::path(installation) / "system" / "lmrconfig" / name;
        std::ifstream file(path, std::ios::binary);
        if (!file)
            return false;
        std::stringstream content;
        content << file.rdbuf();
        std::string text = content.str();
        const std::string before = text;
        for (const auto& [from, to] : moved) {
            const std::string old = std::to_string(from), now = std::to_string(to);
            Replace(text, "port=\"" + old + "\"", "port=\"" + now + "\"");
            Replace(text, "127.0.0.1:" + old, "127.0.0.1:" + now);
        }
        if (text == before)
            return false;  // the ports of an earlier run stand there
        std::ofstream out(path, std::ios::binary);
        out << text;
        if (!out.flush())
            return false;
    }
    return true;
}

}  // namespace peers
