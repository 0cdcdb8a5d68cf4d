#pragma once

#include <vector>

#include "reports/panels/TradeTable.h"

// The newest trades, as many as fit.
class CTickList : public CTradeTable {
public:
    CTickList();

    int Create(IDrawBaseParam* param) override;
    BOOL SetRect(CRect rect) override;
    int MouseDown(UINT flags, CPoint point, qxRefMouseMsg*) override;

protected:
    virtual void CreateRow(int row) = 0;
    virtual void WriteRow(int row, size_t trade) = 0;

    void Forget() override;
    void RemoveTrades() override { m_trades.clear(); }
    void ShowTaken() override { ShowStoredTicks(); }
    void ShowStoredTicks();
    int RowsUsed() const;
    size_t FirstShown() const { return m_trades.size() - RowsUsed(); }

    std::vector<common::DealTick> m_trades;  // of the whole day, oldest first

private:
    int RowsThatFit() const;
    void CreateNormal();
    void SelectNewest();

    int m_newestRow = -1;  // when the rows were last written
};

// The list beside the charts: one row for each second.
class CDrawRTick : public CTickList {
public:
    CDrawRTick();

    int UpdateParam(IDrawBaseParam* param) override;
    void SetCodeProperty(const common::CodeProperty* security) override;
    BOOL DrawSelf(CDC* dc, CPoint cell, int item, CRect& rect) override;
    int OnKey(UINT, UINT, UINT) override { return 0; }  // its marked row leads nowhere: arrows are the chart's
    void OnLayoutNotify(UINT id, IDrawBaseParam* param) override;

protected:
    void AddTrade(const common::DealTick& trade) override;
    void CreateRow(int row) override;
    void WriteRow(int row, size_t trade) override;

private:
    bool m_supportTrade = false;
    bool m_isBlock = false;
};

// The list beside the trend-reversal charts. It tells the page the volumes at and after the selected row.
class CDrawRQSZZTick : public CTickList {
public:
    int MouseDBDown(UINT, CPoint, qxRefMouseMsg*) override { return 1; }
    void OnLayoutNotify(UINT id, IDrawBaseParam* param) override;
    BOOL SetActiveRow(int row) override;

protected:
    void AddTrade(const common::DealTick& trade) override;
    void CreateRow(int row) override;
    void WriteRow(int row, size_t trade) override;

    void TakeHistory(const std::vector<common::DealTick>& trades) override { m_trades = trades; }
};
