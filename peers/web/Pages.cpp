#include "peers/web/Pages.h"

namespace peers {

void AddPages(WebServer& server, const std::string& base) {
    server.Add(base, [base](const WebRequest& request) {
        static const std::map<std::string, const char*> titles{{"findPassword", u8"修改密码"},
                                                               {"findAccount", u8"修改账号"},
                                                               {"correctAccount", u8"修改账号"},
                                                               {"register", u8"账号注册"},
                                                               {"privacy", u8"隐私协议"},
                                                               {"userCenter", u8"用户中心"},
                                                               {"live", u8"直播"},
                                                               {"news7And24", u8"7×24小时快讯"},
                                                               {"guide", u8"新手引导"},
                                                               {"market", u8"大盘分析"},
                                                               {"newsInfo", u8"资讯"},
                                                               {"service", u8"在线客服"},
                                                               {"smartAnalysis", u8"智能解盘"},
                                                               {"contest", u8"炒股大赛"},
                                                               {"contestTrade", u8"大赛交易"}};
        const auto title = titles.find(request.path.substr(base.size()));
        if (title == titles.end())
            return WebReply{"<!doctype html><title>404</title>404", "text/html; charset=utf-8", 404};
        return WebReply{std::string("<!doctype html><html><head><meta charset=\"utf-8\"><title>") + title->second +
                            "</title></head><body><h2>" + title->second +
                            u8"</h2><p>演示页面，正式内容由服务商提供。</p></body></html>",
                        "text/html; charset=utf-8"};
    });
}

}  // namespace peers
