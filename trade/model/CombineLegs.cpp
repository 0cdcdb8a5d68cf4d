/*
 * Turns each leg into one row of text and keeps the two lists that hold the legs. Each list setter
 * of CCombineEntrustItem takes a list over and then stores its rows in the item's own field. That
 * text is a snapshot: a leg changed afterwards reaches the field only when the setter is called
 * again, which may be with the same list.
 */
#include "trade/model/CombineLegs.h"

#include "trade/model/RowText.h"

CString CSecuClobEntrustItem::GetRowText() const {
    // A value counts by its place in the row, so a missing number still fills its place: an absent
    // amount is written as 0.
    return RowText({GetBranchNo(), GetTradeUnit(), GetExchangeType(), GetStockCode(), Formatted("%d", GetEntrustBs()),
                    Formatted("%I64d", GetEntrustAmount()), Formatted("%f", GetEntrustPrice()), GetEntrustType(),
                    GetPtEntrustProp(), GetCashgroupProp(), GetPtEntrustReference()});
}

CString CFutuClobEntrustItem::GetRowText() const {
    return RowText({GetTradeUnit(), GetExchangeType(), GetFutuCode(), Formatted("%d", GetEntrustBs()),
                    Formatted("%I64d", GetEntrustAmount()), Formatted("%d", GetFuturesDirection()),
                    Formatted("%d", GetHedgeType()), Formatted("%f", GetFutuEntrustPrice()), GetPtEntrustProp(),
                    GetTimeCondition(), GetVolumeCondition(), Formatted("%I64d", GetFexMinVolume()), GetArbitCode(),
                    GetSecondCode(), GetWeaveType(), Formatted("%f", GetSpringPrice()), GetValidDate(),
                    GetPtEntrustReference()});
}

ISecuClobEntrustList* CCombineEntrustItem::GetSecuClobList() {
    if (!m_securities)
        m_securities.reset(new CSecuClobEntrustList);
    return m_securities.get();
}

void CCombineEntrustItem::SetSecuClobList(ISecuClobEntrustList* legs) {
    if (!legs)
        return;
    // Resetting the holder to the pointer it already has would release the list and leave it
    // dangling.
    if (legs != m_securities.get())
        m_securities.reset(legs);
    SetString("ptcombentrust_secu_clob", legs->GetRowsText());
}

IFutuClobEntrustList* CCombineEntrustItem::GetFutuClobList() {
    if (!m_futures)
        m_futures.reset(new CFutuClobEntrustList);
    return m_futures.get();
}

void CCombineEntrustItem::SetFutuClobList(IFutuClobEntrustList* legs) {
    if (!legs)
        return;
    if (legs != m_futures.get())
        m_futures.reset(legs);
    SetString("ptcombentrust_futu_clob", legs->GetRowsText());
}
