#pragma once

#include "diagram/foundation/DrawTableBase.h"
#include "reports/Services.h"
#include "reports/ranking/RankingFeed.h"

// The strongest securities of one list above its weakest.
class CDrawQuoteGeneralSortUnit : public CDrawTableBase {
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
    void RefreshRows();
    void WriteRow(int row, const common::TableQuote& quote);
    common::CodeID SelectedCode();  // empty: none
    void OpenStock(const common::CodeID& code);
    void OpenLayoutForStock(const CString& page, const common::CodeID& code);
    void OnToolBarCommand(IDrawBaseParam& param);

    common::CodeID m_list;
    common::CodeID m_linkCode;
    bool m_byMinutes = false;
    int m_sortType = 3;
    CRankingFeed::Rows m_strongest, m_weakest;
    CodeList m_rowCodes;
    CRankingFeed m_feed;
};

// The keyboard command that opens the whole of such a ranking; -1 when there is none.
int TitleKeyboardCommand(const common::CodeID& linkCode, int sortType);
