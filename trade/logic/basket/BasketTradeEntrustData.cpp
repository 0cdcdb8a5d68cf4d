/*
 * Keeps the account of one basket run: it builds the lines from the basket's constituents, counts
 * each line and the whole run from the orders, and remembers which lines the store and the
 * listeners have yet to hear of. Counts start from zero each time instead of adding what is new,
 * so the same news told twice changes nothing. CountProgress reads the hanging amounts that
 * CountLine has set, so the changed line is counted first.
 */
#include "trade/logic/basket/BasketTradeEntrustData.h"

#include "trade/logic/basket/BasketLocalStore.h"
#include "trade/logic/portfolio/Neighbours.h"

void CBasketTradeEntrustData::BuildProcessDetails(const IBasketDetailList& constituents) {
    for (int i = 0; const IBasketDetailItem* constituent = constituents.GetAt(i); ++i)
        AddProcessDetail(*constituent);
    RenewSubscription();
}

void CBasketTradeEntrustData::AddProcessDetail(const IBasketDetailItem& constituent) {
    if (constituent.GetBasketID() != m_record.GetBasketID())
        return;
    CTradeLine& line = *m_lines.AddCopy({});
    FillLine(line, constituent, m_record);
    line.SetPieceAmount(constituent.GetEntrustAmount());
    line.SetEntrustBS(constituent.GetEntrustBS());
    SetAmount(line);
    NotifyListeners(PortfolioCode_LineAdded, &line);
}

void CBasketTradeEntrustData::CountLine(CTradeLine& line) {
    int64_t dealt = 0, open = 0;
    double value = 0;
    for (const CTradeOrder* order : m_orders) {
        if (order->GetProcessID() != line.GetProcessID())
            continue;
        dealt += order->GetBusinessAmount();
        value += order->GetBusinessBalance();
        // An order of 1000 with 350 dealt adds 350 to `dealt` and 650 to `open`. Once it has
        // finished, it adds only the 350.
        if (!order->IsFinished())
            open += std::max<int64_t>(order->GetEntrustAmount() - order->GetBusinessAmount(), 0);
    }
    line.SetBusinessAmount(dealt);
    line.SetBusinessBalance(value);
    line.SetHangAmount(open);
}

bool CBasketTradeEntrustData::IsOrdered(const CTradeLine& line) const {
    return m_orders.FindIf([&](const CTradeOrder& order) { return order.GetProcessID() == line.GetProcessID(); });
}

int CBasketTradeEntrustData::LinesToFinish() const {
    return static_cast<int>(std::ranges::count_if(
        m_lines, [&](const CTradeLine* line) { return line->GetWaitEntrustAmount() > 0 || IsOrdered(*line); }));
}

void CBasketTradeEntrustData::CountProgress() {
    double bought = 0, sold = 0;
    for (const CTradeOrder* order : m_orders)
        (order->GetEntrustBS() == EntrustSide_Sell ? sold : bought) += order->GetBusinessBalance();
    m_record.SetBusinessBalance(bought);
    m_record.SetSellBalance(sold);
    // A line is done when nothing waits, nothing hangs and it has an order. A line at 0 that was
    // never ordered does not count.
    m_record.SetValueProgress(static_cast<int>(std::ranges::count_if(m_lines, [&](const CTradeLine* line) {
        return !line->GetWaitEntrustAmount() && !line->GetHangAmount() && IsOrdered(*line);
    })));
    m_record.SetEntrustCount(std::min(m_record.GetEntrustCount(), LinesToFinish()));  // a refused one may be left out
    if (m_record.GetValueProgress() < m_record.GetEntrustCount())
        m_record.SetTradeEndTime(0);
    else if (!m_record.GetTradeEndTime())
        m_record.SetTradeEndTime(NowHms());
}

void CBasketTradeEntrustData::NoteChange(int processId) {
    // Two sets, because they are emptied at different times: this one after a commit, the other
    // when the listeners are told.
    m_changedLines.insert(processId);
    m_untoldLines.insert(processId);
}

void CBasketTradeEntrustData::RemoveOrder(const CTradeOrder& order) {
    NoteChange(order.GetProcessID());
    // SaveChanges needs the number to delete the stored row when the order is no longer in the
    // list. HasUnsavedChanges does not look at this set, so the NoteChange above is what gets the
    // deletion saved.
    m_removedOrders.insert(order.GetEntrustID());
    CPricedTradeOf::RemoveOrder(order);
}

bool CBasketTradeEntrustData::SaveChanges(CBasketLocalStore& store) {
    const auto save = [&](const auto* record) {
        return !m_changedLines.contains(record->GetProcessID()) || store.UpdateProgress(*record);
    };
    return store.UpdateProgress(m_record) && std::ranges::all_of(m_lines, save) &&
           std::ranges::all_of(m_orders, save) &&
           std::ranges::all_of(m_removedOrders, [&](int id) { return store.DeleteEntrustDetail(id); });
}

void CBasketTradeEntrustData::NoteSaved() {
    m_hasNewRule = false;
    m_changedLines.clear();
    m_removedOrders.clear();
}
