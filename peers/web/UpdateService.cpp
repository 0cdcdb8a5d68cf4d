#include "peers/web/UpdateService.h"

#include <filesystem>
#include <fstream>
#include <iterator>

namespace peers {

static std::string Content(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

static std::string Attribute(const std::string& xml, const std::string& name) {
    const std::string mark = " " + name + "=\"";
    const size_t found = xml.find(mark), begin = found + mark.size();
    return found == xml.npos ? "" : xml.substr(begin, xml.find('"', begin) - begin);
}

void AddUpdateService(WebServer& server, const std::string& folder) {
    server.Add("/update/", [folder](const WebRequest& request) -> WebReply {
        const std::string path = folder + request.path.substr(request.path.find('/', 1));
        std::error_code unknown;
        if (request.path.find("/../") != std::string::npos || !std::filesystem::is_regular_file(path, unknown))
            return {"Not Found", "text/plain", 404};
        return {Content(path), "application/octet-stream"};
    });
    server.Add("/bussuser/version/getVersionInfoNew", [folder, port = server.Port()](const WebRequest&) {
        const std::string flag = Content(folder + "/update_flag.xml");
        Json::Value data;
        data["announcement"] = u8"修正了若干问题。";
        data["downloadUrl"] = "http://127.0.0.1:" + std::to_string(port) + "/update";
        data["versionName"] = Attribute(flag, "version");
        data["isGrayOpen"] = 0;
        data["releaseState"] = flag.empty() ? 0 : 1;
        data["updateType"] = Attribute(flag, "update_type") == "3" ? 1 : 0;
        return Success(data);
    });
}

}  // namespace peers
