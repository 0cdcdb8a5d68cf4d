#include "outside/helpers/faultcap/FaultReport.h"

#include <random>

#include "outside/sharedon/HttpTransfer.h"
#include "platform/system/Files.h"
#include "platform/system/Paths.h"
#include "platform/text/Convert.h"
#include "platform/text/Gbk.h"

FaultReport FaultReport::FromArguments(const std::vector<std::string>& arguments) {
    std::map<std::string, std::string> values;
    for (const std::string& argument : arguments) {
        const size_t equals = argument.find('=');
        if (equals != std::string::npos)
            values[argument.substr(0, equals)] = argument.substr(equals + 1);
    }
    FaultReport report;
    std::vector<std::string> paths = text::Split(values["strDumpPath"], "$");
    paths.resize(2);
    for (const auto& [part, path] :
         {std::pair("dump", paths[0]), {"log", paths[1]}, {"extra", values["strExtraPath"]}}) {
        if (!path.empty() && files::Exists(path))
            report.files[part] = path;
    }
    report.address = values["strPostUrl"];
    report.version = values["strVersion"];
    report.ask = values["strShowDlg"] == "1";
    return report;
}

std::string FaultReport::Question() const {
    std::string question = "程序异常退出。是否发送以下文件，帮助我们改进？\n";
    for (const auto& [part, path] : files)
        question += "\n" + paths::FileName(path);
    return question;
}

bool FaultReport::Send() const {
    if (address.empty() || files.empty())
        return false;
    std::random_device random;
    const std::string boundary = "----Velmora" + std::to_string(random()) + std::to_string(random());
    HttpExchange exchange;
    exchange.address = address;
    exchange.post = true;
    exchange.contentType = "multipart/form-data; boundary=" + boundary;
    exchange.body = "--" + boundary + "\r\nContent-Disposition: form-data; name=\"version\"\r\n\r\n" +
                    text::GbkToUtf8(version) + "\r\n";
    for (const auto& [part, path] : files) {
        exchange.body += "--" + boundary + "\r\nContent-Disposition: form-data; name=\"" + part + "\"; filename=\"" +
                         text::GbkToUtf8(paths::FileName(path)) +
                         "\"\r\nContent-Type: application/octet-stream\r\n\r\n" + ::files::Read(path) + "\r\n";
    }
    exchange.body += "--" + boundary + "--\r\n";
    const HttpReply reply = Transfer(std::move(exchange));
    return reply.complete && reply.status / 100 == 2;
}
