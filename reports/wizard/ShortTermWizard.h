#pragma once

#include <array>
#include <optional>
#include <set>
#include <vector>

#include "diagram/foundation/DrawTableBase.h"
#include "helpers/quotes/WindowFeed.h"

// The short-term events of the whole market as they happen, the newest at the bottom.
class CDrawShortTermWizard : public CDrawTableBase, private common::QuoteDataCallBacker {
public:
    CDrawShortTermWizard();

    int Create(IDrawBaseParam* param) override;
    void SetVisible(BOOL visible) override;
    int MouseDBDown(UINT flags, CPoint point, qxRefMouseMsg* mouse) override;
    int OnKey(UINT key, UINT repeat, UINT flags) override;
    int GetStockList(common::CodeProperty* current, CCodePropertyArray& list) override;
    int GetRequestData(IRequestCollector*, const common::CodeProperty*, BOOL) override;
    void OnLayoutNotify(UINT id, IDrawBaseParam* param) override;
    BOOL SetActiveRow(int row) override;
    void OnTitleBtnClick(int) override;

protected:
    virtual void RequestShortTerm();
    void CancelShortTerm() { m_feed.Cancel(); }
    virtual std::set<int> KindsSwitchedOff();

    std::array<double, 3> m_shares{0.15, 0.25, 0.25};  // of time, name and event
    WORD m_valueFont = 2;
    DWORD m_valueFlags = ITEM_LEFT;

private:
    void onHistoryShortTerm(int, const common::Result& result, std::vector<common::ShortTermItem>& events) override;
    void onRealTimeShortTerm(int, const common::Result& result, const common::ShortTermItem& event) override;
    void BuildRows();
    void AppendRow(const common::ShortTermItem& event);
    void FinishRows();
    std::optional<common::CodeID> GetSelectedCode();
    bool OpenSelected(const CString& page);
    void OnToolBarCommand(const CString& id);

    CWindowFeed m_feed{*this};
    std::vector<common::ShortTermItem> m_events;
    std::vector<common::CodeID> m_rowCodes;
    std::set<int> m_switchedOff;
};

// The same for the narrow column beside a chart. It shows every kind.
class CDrawShortTermWizardMini : public CDrawShortTermWizard {
public:
    CDrawShortTermWizardMini();

    BOOL SetRect(CRect rect) override;
    int GetRequestData(IRequestCollector* collector, const common::CodeProperty* code, BOOL force) override;
    void OnLayoutNotify(UINT id, IDrawBaseParam* param) override;

private:
    void RequestShortTerm() override;
    std::set<int> KindsSwitchedOff() override { return {}; }

    std::optional<uint64_t> m_askedAt;
};
