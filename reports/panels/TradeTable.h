#pragma once

#include <initializer_list>
#include <memory>

#include "reports/panels/LivePanel.h"
#include "reports/panels/PanelTable.h"

// A table with one trade of the current security in each cell.
class CTradeTable : public CLivePanel<CPanelTable> {
public:
    enum Item : int { TIME, PRICE, VOLUME, COUNT };

    int Draw(CDC* dc) override;

protected:
    struct ItemStyle {
        double share;
        WORD color, font;
        DWORD flags;
    };

    virtual void RemoveTrades() = 0;
    virtual void AddTrade(const common::DealTick& trade) = 0;
    virtual void TakeHistory(const std::vector<common::DealTick>& trades);

    void Forget() override;
    void subscribeData() override;
    void onHistoryDealTick(int id, const common::Result& result, std::vector<common::DealTick>& trades) override;
    void onRealTimeDealTick(int id, const common::Result& result, const common::DealTick& trade) override;

    void CreateTradeCell(std::initializer_list<ItemStyle> styles, bool withCount, DWORD cellFlags, int row);
    void WriteFigures(int row, const common::DealTick& trade);  // all but its time
    void Write(int row, Item item, const std::string& text, WORD color = 0, DWORD add = 0, DWORD remove = 0);
    const common::CodeProperty& Security() const { return m_shared ? *m_shared : m_codeProperty; }

    static std::string TimeText(const common::DealTick& trade);
    static uint64_t MinuteOf(const common::DealTick& trade) { return trade.time / 100000; }

    int m_date = 0;  // 0: today, whichever day that is when the trades are asked for

private:
    std::shared_ptr<common::CodeProperty> m_shared;  // its previous close moves on with the days
    bool m_hasTrades = false;
    bool m_isAnswered = false;  // or refused
};
