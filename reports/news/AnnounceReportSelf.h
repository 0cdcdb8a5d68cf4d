#pragma once

#include <array>

#include "helpers/window/Refresher.h"
#include "reports/news/NewsTable.h"

// "09:30" today, "05-13" earlier this year, "23-12" before; `today` as 2024-06-19.
std::string FormatNewsTime(const std::string& time, const std::string& today);
// Only the service's own pages get the token.
std::string AddressWithToken(const std::string& address, const std::string& token);

// Hot topics, brief news or the news of the user's default group, as the data center keeps them.
class CAnnounceReportSelf : public CNewsTable {
public:
    int Create(IDrawBaseParam* param) override;
    void SetVisible(BOOL visible) override;
    int GetRequestData(IRequestCollector*, const common::CodeProperty*, BOOL) override;
    void OnTitleBtnClick(int index) override;

private:
    enum List { Hotspots, Briefs, OwnStocks };

    void QueryNews();
    void FillItems(const NewsRow& row, const TextWidth& widthOf, CRowItems& items) override;
    CString PageCaption() override { return m_captions[m_selected]; }
    std::string PageAddress(const NewsRow& row) override;

    std::array<CString, 3> m_captions;
    int m_selected = Hotspots;
    CRefresher m_refresher{[this] { QueryNews(); }};
};
