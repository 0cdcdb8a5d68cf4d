#pragma once

#include <vector>

#include "reports/analysis/SecurityPage.h"
#include "reports/panels/LivePanel.h"
#include "reports/panels/PanelTable.h"

// A scrolled list that a service fills for the current security; the window never waits for it.
class CFetchedList : public CSecurityPage<CPanelTable> {
public:
    CFetchedList();
    int GetRequestData(IRequestCollector* collector, const common::CodeProperty* security, BOOL force) override;
};

// Thirty figures of the last report.
class CDrawRFinance : public CFetchedList {
public:
    CDrawRFinance() { BuildFinanceCells(); }

protected:
    CRefresher::Load MakeLoad() override;
    void Forget() override { ShowFigures(nullptr); }

private:
    void BuildFinanceCells();
    void ShowFigures(const common::FinanceData* figures);
};

// Bonus shares, rights issues and dividends, newest first.
class CDrawExitRight : public CFetchedList {
protected:
    CRefresher::Load MakeLoad() override;
    void Forget() override { ShowEvents({}); }

private:
    void ShowEvents(const std::vector<common::ExcludeRightInfo>& events);
};

CString ExitRightText(const common::ExcludeRightInfo& event);

// Limits, valuation and averages, as far as the quote row holds them.
class CDrawRValue : public CLivePanel<CPanelTable> {
public:
    CDrawRValue();

protected:
    void Forget() override { ShowQuote({}); }
    void subscribeData() override { m_feed.SubscribeQuote(Code()); }
    void onRealTimeQuoteTable(int id, const common::Result& result,
                              const std::vector<common::TableQuote>& rows) override;

private:
    void BuildValueCells();
    void ShowQuote(const common::TableQuote& quote);
};
