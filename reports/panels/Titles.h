/*
 * Two title panels for the current security. The first takes quote rows for the security and its
 * industry through onRealTimeQuoteTable, keeps them and paints from them. The second is a table
 * that draws one line of text, in a plain form or, once a layout notice names a past day, with
 * that day.
 */
#pragma once

#include <memory>

#include "diagram/foundation/DrawTableBase.h"
#include "platform/mfc/GdiObjects.h"
#include "reports/panels/LivePanel.h"

// Code and name, the latest price in large type, and a band with the security's industry.
class CDrawRTitle : public CLivePanel<CDrawBase> {
public:
    CDrawRTitle() { CreateFonts(); }

    int GetRequestData(IRequestCollector* collector, const common::CodeProperty* security, BOOL force) override;
    int Draw(CDC* dc) override;
    // Paper takes the same path as the screen, so a change to Draw alters both.
    int DrawPrint(CDC* dc) override { return Draw(dc); }
    int MouseDBDown(UINT flags, CPoint point, qxRefMouseMsg*) override;

protected:
    void Forget() override;
    void subscribeData() override;
    void onRealTimeQuoteTable(int id, const common::Result& result,
                              const std::vector<common::TableQuote>& rows) override;

private:
    void CreateFonts();
    int Subscribe(const char* logName, const common::CodeID& code);
    void DrawName(CDC& dc, const common::CodeProperty& security);
    void DrawPrice(CDC& dc, const common::CodeProperty& security);
    void DrawBlock(CDC& dc);

    common::CodeID m_held, m_block;
    common::TableQuote m_quote, m_blockQuote;
    int m_quoteRequestId = -1;
    // Made in the constructor, so they are there before the first Draw.
    CFont m_nameFont, m_blockFont, m_priceFont, m_reducedPriceFont, m_reducedChangeFont;
};

// One line: code, name and the user's mark; or, above a past day, the name and that day.
class CDrawRStockTitle : public CDrawTableBase {
public:
    CDrawRStockTitle();

    int Create(IDrawBaseParam* param) override;
    int GetRequestData(IRequestCollector* collector, const common::CodeProperty* security, BOOL force) override;
    void OnLayoutNotify(UINT id, IDrawBaseParam* param) override;
    BOOL DrawSelf(CDC* dc, CPoint cell, int item, CRect& rect) override;
    int DrawPrint(CDC* dc) override;
    CString GetTipText(CPoint cell, int item) override;

    // For 20240305 and the name 名称KSV002 this is "名称KSV002 2024/3/5", with no leading zeros in the
    // month and day.
    CString HistoryText() const;
    bool IsInFirstGroup() const;

private:
    std::string Name() const;
    void DrawHistory(CDC& dc, CRect place, COLORREF color);
    void DrawNameAndMark(CDC& dc, CRect place, COLORREF color);

    bool m_historyMode = false;
    CString m_dateText;
    std::shared_ptr<CImageList> m_marks;
};
