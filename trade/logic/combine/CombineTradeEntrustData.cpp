/*
 * Keeps the lines of one run in step with the combination's constituents while it is prepared, and
 * with the broker's figures once it is a batch. BuildProcessDetails and OnDetailChange turn
 * constituents into lines; RefreshProcess then brings the totals of the record and RefreshLines
 * the figures of the lines. Batch numbers come again on other days, so RefreshProcess has to
 * succeed before RefreshLines may be asked for the same number.
 */
#include "trade/logic/combine/CombineTradeEntrustData.h"

#include "trade/logic/combine/CombineGateway.h"
#include "trade/model/ExchangeType.h"

// Lines are appended and earlier ones stay, so a second call on a filled trade would double them.
// One renewal at the end covers all the new codes.
void CCombineTradeEntrustData::BuildProcessDetails(const ICombineDetailList& constituents) {
    for (int i = 0; const ICombineDetailItem* constituent = constituents.GetAt(i); ++i)
        AddProgressDetail(*constituent);
    RenewSubscription();
}

void CCombineTradeEntrustData::AddProgressDetail(const ICombineDetailItem& constituent) {
    if (constituent.GetCombineID() != m_record.GetCombineID())
        return;
    // Stored empty and filled in place, so that listeners get the pointer to the line that stays
    // in the list.
    ICombineProcessDetailItem& line = *m_lines.AddCopy({});
    FillLine(line, constituent, m_record);
    line.SetProcessID(m_gateway.NextProcessId());
    // RefreshLines finds a line by this text. While the market is 0 the constituent's own text has
    // to do, or the broker's row would not match and would become a second line.
    line.SetExchangeTypeText(line.GetExchangeType() ? ExchangeTypeOfMarket(line.GetExchangeType())
                                                    : constituent.GetExchangeTypeText());
    line.SetPieceAmount(constituent.GetAmount());
    line.SetEntrustBS(m_record.GetEntrustBS());
    RecomputeAmount(line);
    NotifyListeners(PortfolioCode_LineAdded, &line);
}

void CCombineTradeEntrustData::OnDetailChange(const ICombineDetailItem& constituent, DetailChange kind) {
    if (kind == DetailChange_Added) {
        AddProgressDetail(constituent);
        return RenewSubscription();
    }
    const int id = constituent.GetCombineDetailID();
    CTradeLine* line = FindProcessDetailByDetailId(id);
    if (!line)
        return;
    if (kind == DetailChange_Deleted) {
        // Told while the line still exists, so listeners can look it up by its id. `line` must not
        // be used after the removal.
        NotifyListeners(PortfolioCode_LineRemoved, id);
        m_lines.RemoveAt(m_lines.IndexOfCombineDetailId(id));
        return;
    }
    // A weight is also the amount of one copy, so each change can touch either way of counting.
    line->SetPieceAmount(constituent.GetAmount());
    line->SetRatio(constituent.GetRatio());
    line->SetAbsRatio(constituent.GetAbsRatio());
    RecomputeAmount(*line);
    // Added and deleted have returned above, and the kinds left have the values of their portfolio
    // codes, so the cast holds. Weight and share are told only for a trade counted by value.
    if (kind != DetailChange_Amount && IsByValue())
        NotifyListeners(static_cast<PortfolioCode>(kind), line);
}

// A date of 0 on either side is unknown and counts as a match. Only two known dates that differ
// make it another batch.
bool CCombineTradeEntrustData::IsBatchOf(int date) const {
    return !m_record.GetTradeDate() || !date || m_record.GetTradeDate() == date;
}

void CCombineTradeEntrustData::TakeProgress(const ICombineProcessItem& queried) {
    m_record.SetCombiNo(queried.GetCombiNo());
    m_record.SetTradeDate(queried.GetTradeDate());
    m_record.SetTradeTime(queried.GetTradeTime());
    m_record.SetEntrustCount(queried.GetEntrustCount());
    m_record.SetValueProgress(queried.GetValueProgress());
    m_record.SetBusinessBalance(queried.GetBusinessBalance());
}

bool CCombineTradeEntrustData::RefreshProcess() {
    // A prepared trade has a negative id and no batch to ask for.
    if (Id() <= 0)
        return false;
    ICombineProcessList queried;
    // The result is not needed: what counts is whether the own row is there.
    m_gateway.QueryProcess(m_record.GetCombiNo(), Id(), queried);
    const ICombineProcessItem* own = queried.GetAt(queried.IndexOfId(Id()));
    // The date is checked before anything is taken, or the figures of another day's batch would
    // overwrite these.
    if (!own || !IsBatchOf(own->GetTradeDate()))
        return false;
    TakeProgress(*own);
    return true;
}

bool CCombineTradeEntrustData::RefreshLines() {
    ICombineProcessDetailList rows;
    if (!m_gateway.QueryProcessDetails(Id(), rows))
        return false;
    bool hasNewCodes = false;
    for (const ICombineProcessDetailItem* row : rows) {
        // By the gateway's exchange: the market is 0 while the quotes do not know the code.
        ICombineProcessDetailItem* line = m_lines.FindIf([&](const ICombineProcessDetailItem& line) {
            return line.GetStockCode() == row->GetStockCode() &&
                   line.GetExchangeTypeText() == row->GetExchangeTypeText() &&
                   line.GetEntrustBS() == row->GetEntrustBS();
        });
        // A row without a line gets one, as for a batch that was only read from the broker. Rows
        // carry no ids, so the line gets a fresh one.
        if (!line) {
            line = m_lines.AddCopy({});
            line->SetProcessID(m_gateway.NextProcessId());
        }
        // Compared before TakeLine overwrites the line's market. A line with 0 and a row with 1
        // need a new subscription; a row with 0 does not.
        hasNewCodes |= row->GetExchangeType() && row->GetExchangeType() != line->GetExchangeType();
        TakeLine(*line, *row);
    }
    if (hasNewCodes)
        RenewSubscription();
    return true;
}

void CCombineTradeEntrustData::TakeLine(ICombineProcessDetailItem& line, const ICombineProcessDetailItem& queried) {
    line.SetTradeID(queried.GetTradeID());
    line.SetTradeUnit(queried.GetTradeUnit());
    line.SetStockCode(queried.GetStockCode());
    line.SetExchangeTypeText(queried.GetExchangeTypeText());
    // A row whose market is unknown must not wipe out a name and market that the line already has.
    if (queried.GetExchangeType()) {
        line.SetStockName(queried.GetStockName());
        line.SetExchangeType(queried.GetExchangeType());
    }
    line.SetEntrustBS(queried.GetEntrustBS());
    line.SetNeedEntrustAmount(queried.GetNeedEntrustAmount());
    line.SetTotalNeedEntrustAmount(queried.GetTotalNeedEntrustAmount());
    line.SetBusinessAmount(queried.GetBusinessAmount());
    line.SetBusinessBalance(queried.GetBusinessBalance());
    // An order in doubt may still be on its way: the broker counts it as short, and it is not.
    if (m_orders.FindIf(
            [&](const CTradeOrder& order) { return order.IsInDoubt() && order.GetProcessID() == line.GetProcessID(); }))
        return;
    line.SetWaitEntrustAmount(queried.GetWaitEntrustAmount());
    line.SetHangAmount(queried.GetHangAmount());
}
