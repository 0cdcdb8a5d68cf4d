#pragma once

#include "diagram/foundation/DrawTableBase.h"
#include "helpers/quotes/WindowFeed.h"
#include "reports/Services.h"

// The strongest securities of one list above its weakest.
class CDrawQuoteGeneralSortUnit : public CDrawTableBase, private common::QuoteDataCallBacker {
public:
    CDrawQuoteGeneralSortUnit() { m_nChangeRow = 2; }

    int Create(IDrawBaseParam* param) override;
    BOOL SetRect(CRect rect) override;
    void SetVisible(BOOL visible) override;
    int MouseDBDown(UINT flags, CPoint point, qxRefMouseMsg*) override;
    int OnKey(UINT key, UINT repeat, UINT flags) override;
    int GetStockList(common::CodeProperty* current, CCodePropertyArray&) override;
    int GetRequestData(IRequestCollector*, const common::CodeProperty*, BOOL) override;
    void OnLayoutNotify(UINT id, IDrawBaseParam* param) override;
    BOOL SetActiveRow(int row) override;
    void OnTitleBtnClick(int) override;

private:
    void onRealTimeQuoteTable(int id, const common::Result&, const std::vector<common::TableQuote>& rows) override;

    int Follow(int direction);
    void RefreshRows();
    void WriteRow(int row, const common::TableQuote& quote);
    void FollowSelection(const common::CodeID& selected);
    common::CodeID SelectedCode();  // empty: none
    void OpenStock(const common::CodeID& code);
    void OpenLayoutForStock(const CString& page, const common::CodeID& code);
    void OnToolBarCommand(IDrawBaseParam& param);

    common::CodeID m_list;
    common::CodeID m_linkCode;
    bool m_byMinutes = false;
    int m_sortType = 3;
    std::vector<common::TableQuote> m_strongest, m_weakest;
    CodeList m_rowCodes;
    int m_strongestRequest = -1;
    CWindowFeed m_feed{*this, [this] { RefreshRows(); }};
};

// The keyboard command that opens the whole of such a ranking; -1 when there is none.
int TitleKeyboardCommand(const common::CodeID& linkCode, int sortType);
