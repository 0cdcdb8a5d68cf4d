#pragma once

#include "charts/composition/ComposeMgr.h"
#include "platform/user/WheelSteps.h"

// The same chart of 4, 9 or 16 securities that follow each other in the view's list.
class CMultiStockComposeMgr : public CComposeMgr {
public:
    explicit CMultiStockComposeMgr(QuoteSource quotes) : CComposeMgr(std::move(quotes)) {}

    int Create(IDrawBaseParam* param) override;
    void SetCodeProperty(const common::CodeProperty* code) override;  // the first cell's; asks for nothing
    int OnKey(UINT key, UINT repeat, UINT flags) override;
    int OnMouseWheel(UINT flags, short delta, CPoint point) override;
    int OnMessage(UINT message, LPARAM value) override;
    void OnLayoutNotify(UINT id, IDrawBaseParam* param) override;

    Cells GetShownCells() const override { return CellsOf(m_nKind); }
    void SetKind(short kind, short period) override;
    short GetKind() const override { return m_nKind; }
    short GetPeriod() const override { return m_nPeriod; }
    void TurnPage(bool forward);   // asks for nothing
    void ApplyGridSize(int size);  // cells in a row: 2, 3 or 4; anything else counts as 2
    int GetGridSize() const { return m_nSize; }
    bool GetActiveCode(common::CodeProperty& out) const;

private:
    Cells CellsOf(short kind) const;
    Cells GetAllCells() const override;
    CRect GetCellRect(int index) const override;
    void GetSeparators(std::vector<int>& xs, std::vector<int>& ys) const override;
    void ResizeGrid(IDrawBaseParam* param);
    void FillFromList(size_t firstCell = 0);

    std::vector<std::unique_ptr<CDrawFenShi>> m_minuteCells;
    std::vector<std::unique_ptr<CDrawTechKLine>> m_barCells;
    short m_nKind = CHART_FENSHI;
    short m_nPeriod = PERIOD_DAY;
    int m_nSize = 2;
    std::vector<common::CodeProperty> m_stocks;
    int m_nFirst = 0;  // of the list, in the first cell
    CWheelSteps m_wheel;
};
