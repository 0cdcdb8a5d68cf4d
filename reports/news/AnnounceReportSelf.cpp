#include "reports/news/AnnounceReportSelf.h"

#include "helpers/window/OwnPages.h"
#include "marketdata/INews.h"
#include "outside/identra/LoginAccount.h"
#include "outside/sharedon/TimeHelper.h"
#include "outside/sharedon/VersionDefine.h"
#include "reports/analysis/TextFitting.h"

constexpr size_t c_dateLength = 10, c_yearLength = 4;
constexpr int c_look = 1000;  // at what the service holds already, and at the date

std::string FormatNewsTime(const std::string& time, const std::string& today) {
    if (time.size() <= c_dateLength)
        return "";
    const std::string date = time.substr(0, c_dateLength);
    if (date == today)
        return time.substr(time.size() - 8, 5);
    if (date > today)
        return date;
    return date.compare(0, c_yearLength, today, 0, c_yearLength) == 0 ? date.substr(5) : date.substr(2, 5);
}

std::string AddressWithToken(const std::string& address, const std::string& token) {
    if (!IsOwnSafeAddress(address))
        return address;
    CUrl url(address);
    url.setQuery("token", token);
    return url.toString();
}

int CAnnounceReportSelf::Create(IDrawBaseParam* param) {
    if (!param || param->GetInt("NotTitle", 0) != 0)
        return 1;
    m_captions = {param->GetString("hotinformation", ""), param->GetString("shortmessage", ""),
                  param->GetString("title", "")};
    CQXTitle* title = CreateTitle(3);
    for (const List list : {Hotspots, Briefs, OwnStocks})
        title->AddBtnItem(m_captions[list], 16, list, 1);
    title->SetFocus(Hotspots);
    return 1;
}

void CAnnounceReportSelf::SetVisible(BOOL visible) {
    CNewsTable::SetVisible(visible);
    if (visible)
        QueryNews();
    else
        m_refresher.Stop();
}

int CAnnounceReportSelf::GetRequestData(IRequestCollector*, const common::CodeProperty*, BOOL) {
    QueryNews();
    return 1;
}

void CAnnounceReportSelf::OnTitleBtnClick(int index) {
    if (index == m_selected || index < Hotspots || index > OwnStocks)
        return;
    m_selected = index;
    IScrollNotify_SetPosition(0, 1, 1);
    QueryNews();
}

void CAnnounceReportSelf::QueryNews() {
    INews& service = *INews::instance();
    std::vector<common::NewsItem> items;
    common::Result result;
    if (m_selected == Hotspots)
        result = service.getHotspotInformation(items);
    else if (m_selected == OwnStocks)
        result = service.getSelfGroupNews(items);
    else if (IVersionDefine::instance()->GetEdition() == 5)
        result = service.getSelfStockNews(items);
    else
        result = service.getBriefNews(items);
    m_refresher.Start(c_look, c_look);
    if (!result.ok)
        return AwaitNews();

    const std::string today = TimeHelper::getFormatServerDateTime().Str().substr(0, c_dateLength);
    std::vector<NewsRow> news;
    for (const common::NewsItem& item : items)
        news.push_back({item.informationTitle, FormatNewsTime(item.releaseTime, today), "", item.sourceAddress});
    ShowNews(std::move(news));
}

void CAnnounceReportSelf::FillItems(const NewsRow& row, const TextWidth& widthOf, CRowItems& items) {
    constexpr double titleShare = 0.79;
    constexpr int indent = 10;
    const int limit = static_cast<int>(GetTableRect().Width() * titleShare) - indent;
    items.AddText(TruncateTextToWidth(row.title, limit, widthOf), c_color, c_font, c_titleFlags, titleShare);
    items.AddText(row.date, c_color, c_font, c_dateFlags, 1 - titleShare);
}

std::string CAnnounceReportSelf::PageAddress(const NewsRow& row) {
    LoginAccountInfo account;
    ILoginAccount::instance()->GetAccountInfo(account);
    return AddressWithToken(row.url, account.token.Str());
}
