#pragma once

#include <optional>

#include "reports/analysis/SecurityPage.h"
#include "reports/news/NewsTable.h"

// The news, the announcements or the research reports of the current stock: the diagram's caption tells which.
class CAnnounceReport : public CSecurityPage<CNewsTable> {
public:
    enum Kind { None, StockNews, Announcements, Reports };

    CAnnounceReport() : CSecurityPage(60000, 100) {}

    // Nothing for a failure, and for the news of another security.
    static std::optional<std::vector<NewsRow>> parseStockNews(const CString& reply, const common::CodeID& code,
                                                              Kind kind);
    int GetRequestData(IRequestCollector* collector, const common::CodeProperty* code, BOOL force) override;

private:
    Kind KindOfName();
    CRefresher::Load MakeLoad() override;
    void Forget() override { AwaitNews(); }
    void FillItems(const NewsRow& row, const TextWidth& widthOf, CRowItems& items) override;
    CString PageCaption() override;

    int m_widestMedia = 0;
};
