#pragma once

#include <vector>

#include "charts/light/DrawFenShi.h"
#include "charts/light/DrawTechKLine.h"
#include "helpers/window/Mailbox.h"

using QuoteSource = std::function<std::shared_ptr<IQuoteWrapper>()>;  // one for each cell

// Small charts in a grid. One of them is active: it is highlighted and gets the keys. Cells that are not shown keep
// their look, and ask for their data anew when they come back.
class CComposeMgr : public CDrawBase {
public:
    using Cells = std::vector<CLightChart*>;

    virtual Cells GetShownCells() const = 0;
    CLightChart* GetActiveCell() const;  // null before Create
    // What the period menu chooses.
    virtual void SetKind(short kind, short period) = 0;
    virtual short GetKind() const = 0;
    virtual short GetPeriod() const = 0;  // of the bars
    void RequestAllData(bool again);

    void SetRegionNode(IRegionNode* node) override;
    BOOL SetRect(CRect rect) override;
    void SetVisible(BOOL visible) override;
    int GetRequestData(IRequestCollector* collector, const common::CodeProperty* code, BOOL force) override;
    void OnLayoutNotify(UINT id, IDrawBaseParam* param) override;
    int MouseDown(UINT flags, CPoint point, qxRefMouseMsg*) override;
    int MouseDBDown(UINT flags, CPoint point, qxRefMouseMsg*) override;
    int MouseMove(UINT flags, CPoint point, qxRefMouseMsg*) override;
    int OnKey(UINT key, UINT repeat, UINT flags) override;
    int Draw(CDC* dc) override;
    int DrawPrint(CDC* dc) override { return Draw(dc); }

protected:
    explicit CComposeMgr(QuoteSource quotes) : m_quotes(std::move(quotes)) {}

    virtual Cells GetAllCells() const = 0;
    virtual CRect GetCellRect(int index) const = 0;
    virtual void GetSeparators(std::vector<int>& xs, std::vector<int>& ys) const = 0;

    template <class Chart>
    std::unique_ptr<Chart> MakeCell(IDrawBaseParam* param) {
        auto made = std::make_unique<Chart>(CLightChart::cell, m_quotes());
        made->SetVisible(FALSE);
        made->SetParentDiagram(GetParentDiagram());
        made->SetRegionNode(m_pRegionNode);
        made->Create(param);
        return made;
    }
    void Arrange();  // after other cells came to be shown: their places, the highlight, and who has data
    void Activate(int index);
    static void SwitchIndicator(CDrawTechKLine& cell, LPARAM entry);

    int m_nActive = 0;

private:
    void ShowCells();

    const QuoteSource m_quotes;
    CMailbox m_mailbox;
};
