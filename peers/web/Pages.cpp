#include "peers/web/Pages.h"

namespace peers {
namespace {

struct Page {
    const char* title;
    const char* body = "";
    bool isDark = false;  // it stands among the diagrams
};

constexpr char c_links[] =
    u8R"html(<p>
<a href="javascript:void openCode_msg('600519.SH.stock', '600519.SH.stock,600036.SH.stock,000001.SZ.stock', 0)">贵州茅台</a>
<a href="javascript:void changeCode_msg('600036', 4353)">招商银行</a>
<a href="javascript:void ChangeCodeEx_msg('399001', 2, 1)">深证成指</a></p><p>
<a href="javascript:void goToSelfStock_msg()">我的自选</a>
<a href="javascript:void showhtml_msg(location.origin + '/page/newsInfo')">查看详情</a>
<a href="javascript:void OpenZhiBoDlg_msg('股市直播', location.origin + '/page/live?courseId=1')">观看直播</a></p>)html";

constexpr char c_company[] =
    u8R"html(<p>证券代码 <b id="code"></b></p>
<script>code.textContent = new URLSearchParams(location.search).get('code');</script>)html";

constexpr char c_form[] =
    u8R"html(<p><label>您的投资年限 <input></label></p>
<p><button onclick="CloseCefDlg_msg()">提交</button></p>)html";

constexpr char c_watch[] =
    u8R"html(<p id="code"></p><p><button onclick="CloseCefDlg_msg()">完成</button></p>
<script>code.textContent = new URLSearchParams(location.search).get('stockCode');</script>)html";

constexpr char c_topics[] =
    u8R"html(<p><a href="guide" target="_blank">新手引导</a></p>
<p><a href="newsInfo" target="_blank">资讯</a></p>
<script>function getIndex() { return location.origin + '/page/guide'; }</script>)html";

const std::map<std::string, Page>& Pages() {
    static const std::map<std::string, Page> pages{
        {"findPassword", {u8"修改密码"}},
        {"findAccount", {u8"修改账号"}},
        {"correctAccount", {u8"修改账号"}},
        {"register", {u8"账号注册"}},
        {"privacy", {u8"隐私协议"}},
        {"guide", {u8"新手引导"}},
        {"newsInfo", {u8"资讯"}},
        {"service", {u8"在线客服"}},
        {"live", {u8"直播", "", true}},
        {"assistant", {u8"助手", c_topics}},
        {"questionnaire", {u8"问卷", c_form}},
        {"watch", {u8"盯盘预警设置", c_watch}},
        {"f10", {u8"基本资料", c_company, true}},
        {"product", {u8"产品介绍", c_company}},
        {"lmrhomePage3", {u8"首页", c_links, true}},
        {"userCenter", {u8"用户中心", "", true}},
        {"usercenter", {u8"个人中心", "", true}},
        {"news7And24", {u8"7×24小时快讯", c_links, true}},
        {"market", {u8"大盘分析", c_links, true}},
        {"reportAnalyze", {u8"研报分析", c_links, true}},
        {"hlzz", {u8"主力追踪", c_links, true}},
        {"smartAnalysis", {u8"智能解盘", c_links, true}},
        {"smartAnalysis/stockDetails", {u8"个股解盘", c_links, true}},
        {"smartAnalysis/znzgDetails", {u8"智能诊股", c_links, true}},
        {"pcnote", {u8"股票笔记"}},
        {"contest", {u8"炒股大赛", "", true}},
        {"contestTrade", {u8"大赛交易", "", true}},
        // What the servers' indicators mean.
        {"capital-wind", {u8"资金风向", u8"<p>红柱为资金流入，绿柱为资金流出，两条线是短期和长期平均。</p>"}},
        {"volume-steps", {u8"量能阶梯", u8"<p>量能线升上新台阶，说明参与的人增多。</p>"}},
        {"swing-beacon", {u8"波段灯塔", u8"<p>箭头标出价格穿过波段线的地方。</p>"}},
        {"large-orders", {u8"大单脚印", u8"<p>柱线是近期大单买入与卖出的差额。</p>"}},
        {"trend-ribbon", {u8"趋势彩带", u8"<p>K线在上升趋势中为红色，在下降趋势中为蓝色。</p>"}},
        {"cost-heat", {u8"筹码温度", u8"<p>数值越高，近期买入的人越多处于盈利。</p>"}},
        {"strength-scales", {u8"强弱天平", u8"<p>50表示多空平衡，80以上为强，20以下为弱。</p>"}},
        {"momentum", {u8"涨跌动能", u8"<p>现价与前些时候的价格相差的百分比。</p>"}},
        {"turning-points", {u8"拐点观察", u8"<p>标出快线与慢线相交的地方。</p>"}},
        {"daily-beat", {u8"日线节拍", u8"<p>柱线表示近几天涨跌的方向和力度。</p>"}},
        {"pullback", {u8"回踩提示", u8"<p>标出盘中跌破支撑线而收盘回到线上的日子。</p>"}},
        {"levels", {u8"压力支撑", u8"<p>水平线是当前的阻力位、支撑位和中间位置。</p>"}},
        {"capital-plus", {u8"资金进阶", u8"<p>资金净流入和它的趋势。</p>"}},
        {"long-short", {u8"长短势", u8"<p>现价偏离短期和长期均线的百分比。</p>"}},
        {"strength-plus", {u8"强弱进阶", u8"<p>多空力量和它的平均线。</p>"}},
    };
    return pages;
}

std::string Html(const Page& page) {
    const char* colours = page.isDark ? "body{background:#121212;color:#ddd}a{color:#5b8fe0}"
                                      : "body{background:#fff;color:#1f2329}a{color:#2b62b5}";
    return std::string("<!doctype html><html><head><meta charset=\"utf-8\"><title>") + page.title +
           "</title><style>body{font:14px sans-serif;margin:16px}h2{font-size:18px}a{margin-right:12px}" + colours +
           "</style></head><body><h2>" + page.title + u8"</h2><p>演示页面，正式内容由服务商提供。</p>" + page.body +
           "</body></html>";
}

}  // namespace

void AddPages(WebServer& server, const std::string& base) {
    server.Add(base, [base](const WebRequest& request) {
        const auto page = Pages().find(request.path.substr(base.size()));
        if (page == Pages().end())
            return WebReply{"<!doctype html><title>404</title>404", "text/html; charset=utf-8", 404};
        return WebReply{Html(page->second), "text/html; charset=utf-8"};
    });
}

}  // namespace peers
