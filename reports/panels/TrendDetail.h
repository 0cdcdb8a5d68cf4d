/*
 * A trade table that lists the trades in snaking columns and overwrites its last row when a trade
 * repeats the time before it.
 */
#pragma once

#include <optional>

#include "reports/panels/TradeTable.h"

// Every trade of the day, in as many columns as fit.
class CDrawTrendDetail : public CTradeTable {
public:
    CDrawTrendDetail();

    int GetRequestData(IRequestCollector* collector, const common::CodeProperty* security, BOOL force) override;
    int Draw(CDC* dc) override;
    CString GetTitle() const { return m_pTitle->GetText(0); }

protected:
    void Forget() override;
    void RemoveTrades() override;
    void AddTrade(const common::DealTick& trade) override;
    void ShowTaken() override;

private:
    void SetupColumn();

    // Empty until the first trade, which therefore opens a row without a minute line.
    std::optional<common::DealTick> m_last;
};
