/*
 * Fetches news, announcements or research reports for the current stock and shows them in three
 * columns. The caption decides the kind. MakeLoad prepares the request and returns a function that
 * posts it and parses the reply; that one returns a second function, which measures the rows and
 * shows them. The request works on copies of the code and kind, so a change of stock in between
 * does not alter it.
 */
#include "reports/news/AnnounceReport.h"

#include <algorithm>

#include "outside/identra/UserLog.h"
#include "outside/sharedon/HttpHelper.h"
#include "outside/sharedon/JsonReader.h"
#include "reports/analysis/ServiceReplies.h"
#include "reports/analysis/TextFitting.h"

CAnnounceReport::Kind CAnnounceReport::KindOfName() {
    const std::string name = GetName().Str();
    if (name.starts_with("个股新闻"))
        return StockNews;
    return name.starts_with("个股公告") ? Announcements : name.starts_with("个股研报") ? Reports : None;
}

// Keeps what stands before the last colon: "ab:c" gives "ab". Without a colon ReverseFind gives -1
// and the caption is empty.
CString CAnnounceReport::PageCaption() {
    return GetName().Left(std::max(0, GetName().ReverseFind(':')));
}

int CAnnounceReport::GetRequestData(IRequestCollector* collector, const common::CodeProperty* code, BOOL force) {
    if (code && !m_rect.IsRectEmpty())
        IUserLog::instance()->LogAction("个股详情页个股所属板块点击", {code->code.toString()}, 1, "");
    return CSecurityPage::GetRequestData(collector, code, force);
}

std::optional<std::vector<NewsRow>> CAnnounceReport::parseStockNews(const CString& reply, const common::CodeID& code,
                                                                    Kind kind) {
    Json::Value root;
    if (!checkJsonResponse(reply, root).ok)
        return {};
    g_logger.Info("收到 个股公告 的应答\r\n");
    if (!JsonMember(root, "stockCode").isString()) {
        g_logger.Error("服务器返回的内容没有stockCode字段");
        return {};
    }
    const std::string named = JsonText(root, "stockCode");  // its market may be missing
    // Accepts the code with or without its market; a reply for another stock gives nothing, which
    // differs from an empty list.
    if (named != code.toString() && named != code.code)
        return {};
    std::vector<NewsRow> news;
    for (const Json::Value& item : JsonMember(root, "result")) {
        const std::string media = JsonMember(item, "media").isString() ? "[" + JsonText(item, "media") + "]" : "";
        // Ten bytes hold a date written as yyyy-mm-dd and drop a time behind it.
        news.push_back({TextMember(item, "title"), std::string(text::Cut(TextMember(item, "info_publ_date"), 10)),
                        kind == StockNews ? "·" : media, TextMember(item, "url")});
    }
    return news;
}

CRefresher::Load CAnnounceReport::MakeLoad() {
    const Kind kind = KindOfName();
    if (kind == None)
        return {};
    if (!IsOfShanghaiOrShenzhen(Code())) {
        g_logger.Error("错误的股票代码类型，发送个股新闻请求失败\r\n");
        ShowNews({});
        return {};
    }
    Json::Value body;
    body["stockCode"] = JsonFromGbk(Code().toString());
    body["pageIndex"] = "1";
    body["pageSize"] = "50";
    // Sends the enum's value, 1 for StockNews to 3 for Reports, so reordering Kind would change
    // the request.
    body["type"] = std::to_string(kind);
    const std::string address = ServiceBase(&IQxQuoteSys::GetStockNewsUrl) + "/stockNewsNoticeReport/list";
    return [this, address, body, kind, code = Code()]() -> CRefresher::Show {
        CString reply;
        if (!HttpHelper::getInstance()->post(address, WriteJson(body), reply)) {
            g_logger.Error("发送个股新闻请求失败\r\n");
            return {};
        }
        return [this, news = parseStockNews(reply, code, kind)] {
            // A reply that could not be used leaves the table as it is.
            if (!news)
                return;
            const TextWidth widthOf = TableTextWidth();
            // Measured anew before ShowNews, because FillItems derives the column widths from it.
            m_widestMedia = 0;
            for (const NewsRow& row : *news)
                m_widestMedia = std::max(m_widestMedia, widthOf(row.media));
            ShowNews(*news);
        };
    };
}

void CAnnounceReport::FillItems(const NewsRow& row, const TextWidth& widthOf, CRowItems& items) {
    constexpr double dateShare = 0.15;
    constexpr int indent = 10;
    const double width = std::max(1, GetTableRect().Width());
    // With the widest medium at 90 and a table of 500 this is 100 / 500 + 0.01 = 0.21, which
    // leaves 0.64 for the title. The cap of 0.4 keeps at least 0.45 for it.
    const double mediaShare = KindOfName() == StockNews ? 0.05 : std::min(0.4, (m_widestMedia + indent) / width + 0.01);
    const double titleShare = 1 - dateShare - mediaShare;
    items.AddText(row.media, c_color, c_font, ITEM_CLIPPED | ITEM_LEFT, mediaShare);
    items.AddText(TruncateTextToWidth(row.title, static_cast<int>(width * titleShare) - indent, widthOf), c_color,
                  c_font, c_titleFlags, titleShare);
    items.AddText(row.date, c_color, c_font, c_dateFlags, dateShare);
}
