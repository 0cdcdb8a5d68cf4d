#pragma once

#include "charts/light/DrawFenShi.h"
#include "helpers/quotes/WindowFeed.h"

// The minutes of an index: the one that its layout names, or else the one of the market that the page's security
// belongs to. Of several named ones on a page one is selected.
class CFenshiMgr : public CDrawFenShi, private common::QuoteDataCallBacker {
public:
    explicit CFenshiMgr(std::shared_ptr<IQuoteWrapper> quotes = IQuoteWrapper::create());

    int Create(IDrawBaseParam* param) override;
    void SetVisible(BOOL visible) override;
    void SetCodeProperty(const common::CodeProperty* code) override;
    int GetStockList(common::CodeProperty* current, CCodePropertyArray& list) override;
    void OnLayoutNotify(UINT id, IDrawBaseParam* param) override;
    int MouseDown(UINT flags, CPoint point, qxRefMouseMsg*) override;
    int MouseMove(UINT, CPoint, qxRefMouseMsg*) override { return 0; }
    int OnKey(UINT key, UINT repeat, UINT flags) override;

    void RequestData(bool again) override;
    void CancelData() override;
    TitleItems GetTitleItems() override;

private:
    bool IsFixed() const { return !m_layoutCode.code.empty(); }
    void ShowIndex(const common::CodeID& code);
    void CreatePanes(IDrawBaseParam* param) override;
    void onRealTimeQuoteTable(int, const common::Result& result, const std::vector<common::TableQuote>& rows) override;

    common::CodeID m_layoutCode;
    common::TableQuote m_row;
    CWindowFeed m_feed{*this};
};
