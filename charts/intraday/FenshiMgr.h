#pragma once

#include "charts/light/DrawFenShi.h"
#include "charts/series/Mailbox.h"

// The minutes of an index: the one that its layout names, or else the one of the market that the page's security
// belongs to. Of several named ones on a page one is selected.
class CFenshiMgr : public CDrawFenShi, private IQuoteWrapperCallBacker {
public:
    explicit CFenshiMgr(std::shared_ptr<IQuoteWrapper> quotes = IQuoteWrapper::create());
    ~CFenshiMgr() override;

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
    void onQuoteRTableQuoteEx(int id, const common::Result& result, const std::vector<TableQuoteEx>& rows) override;

    const std::shared_ptr<IQuoteWrapper> m_quotes;
    const std::shared_ptr<QuoteTableRelay> m_rowRelay;
    common::CodeID m_layoutCode;
    std::atomic<int> m_rowRequest = -1;
    CNewestValue<common::TableQuote> m_row;
};
