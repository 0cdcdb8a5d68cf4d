#pragma once

#include <vector>

#include "reports/panels/LivePanel.h"
#include "reports/panels/PanelTable.h"

// The main indices with their value and change, whatever security the page shows.
class CDrawIndex : public CLivePanel<CPanelTable> {
public:
    CDrawIndex();

protected:
    void Forget() override;
    void subscribeData() override;
    void onRealTimeQuoteTable(int id, const common::Result& result,
                              const std::vector<common::TableQuote>& rows) override;

private:
    void ShowQuote(int row, const common::TableQuote& quote);

    CCodePropertyArray m_shown;
};
