#pragma once

#include <gmock/gmock.h>

#include <condition_variable>
#include <cstdlib>
#include <map>
#include <mutex>

#include "login/CDoLogin.h"
#include "outside/sharedon/tests/StandIn.h"
#include "platform/system/Files.h"
#include "platform/testing/Hand.h"
#include "platform/testing/PrintGbk.h"
#include "platform/testing/TemporaryInstallation.h"

// Real settings and the real account service against a web server that answers as a test says. The settings are read
// once in a process, so all tests share the installation.
class LoginTest : public testing::Test {
protected:
    static void SetUpTestSuite() {
        if (s_installation)
            return;
        s_installation = new TemporaryInstallation;
        s_server = new StandInWebServer(Answer);
        setenv("XDG_CONFIG_HOME", s_installation->Folder().c_str(), 1);
        files::Write("system/lmrconfig/Url.xml", R"(<Url><API><Base url=")" + s_server->Address("") + R"("/>
            <LoginUrl url="{Base}/login"/><AuthCodeLoginUrl url="{Base}/codeLogin"/><AuthorityUrl url="{Base}/authority"/>
            <YZMURL url="{Base}/code"/><QRCodeURL url="{Base}/qr"/><QRCodeStateURL url="{Base}/qrState"/>
            <AnnouncePage url="{Base}/announce"/></API>
            <WEB><Base url=")" + s_server->Address("") + R"("/><FindPwdUrl url="{Base}/find"/>
            <PROTECLURL url="{Base}/privacy"/></WEB></Url>)");
    }
    void SetUp() override {
        std::lock_guard guard(s_lock);
        s_replies.clear();
        s_asked.clear();
    }

    // Paths without a reply of their own get "404 Not Found".
    static void Reply(const std::string& path, const std::string& body) { Reply(path, {body}); }
    static void Reply(const std::string& path, const StandInWebServer::Answer& answer) {
        std::lock_guard guard(s_lock);
        s_replies[path] = answer;
    }
    static std::string Asked(const std::string& path) {  // the last body
        std::lock_guard guard(s_lock);
        return s_asked[path];
    }

private:
    static StandInWebServer::Answer Answer(const WebRequest& request) {
        std::lock_guard guard(s_lock);
        s_asked[request.path] = request.body.empty() ? "-" : request.body;
        const auto found = s_replies.find(request.path);
        return found == s_replies.end() ? StandInWebServer::Answer{"", "404 Not Found"} : found->second;
    }

protected:
    inline static TemporaryInstallation* s_installation = nullptr;
    inline static StandInWebServer* s_server = nullptr;

private:
    inline static std::mutex& s_lock = *new std::mutex;
    inline static std::map<std::string, StandInWebServer::Answer>& s_replies =
        *new std::map<std::string, StandInWebServer::Answer>;
    inline static std::map<std::string, std::string>& s_asked = *new std::map<std::string, std::string>;
};
