/*
 * Describes for each stored record type its table, its number in TradeMaxNo, whether the store
 * adds the fund account, and its columns with their accessors. The templates of the basket store
 * pick a description by the pointer's type; the pointer is not read, so null will do. The id must
 * stay the first column, because loading sorts by it and the last id is computed from it.
 */
#include "trade/logic/basket/BasketTables.h"

// One name serves the column and both accessors: COLUMN(Remark) gives "Remark", GetRemark and
// SetRemark. It needs an alias Record in the function that uses it.
#define COLUMN(Name) Column<Record>(#Name, &Record::Get##Name, &Record::Set##Name)

const Table<IBasketItem>& TableOf(const IBasketItem*) {
    using Record = IBasketItem;
    // Built at the first call and kept, so the returned reference stays valid.
    static const Table<Record> table{
        "BasketMain",
        1001,
        false,
        {COLUMN(BasketID), COLUMN(FundAccount), COLUMN(CreateDate), COLUMN(BasketName), COLUMN(Remark)}};
    return table;
}

const Table<IBasketDetailItem>& TableOf(const IBasketDetailItem*) {
    using Record = IBasketDetailItem;
    static const Table<Record> table{
        "BasketDetail",
        1002,
        false,
        {COLUMN(BasketDetailID), COLUMN(BasketID), COLUMN(StockCode), COLUMN(StockName), COLUMN(ExchangeType),
         COLUMN(EntrustAmount), COLUMN(Ratio), COLUMN(EntrustBS), COLUMN(AbsRatio)}};
    return table;
}

const Table<IBasketProcessItem>& TableOf(const IBasketProcessItem*) {
    using Record = IBasketProcessItem;
    // False, although the table has a FundAccount: it is a column of the record itself, and adding
    // it would name it twice in the INSERT.
    static const Table<Record> table{
        "BasketProcessMain",
        1003,
        false,
        {COLUMN(TradeID), COLUMN(BasketName), COLUMN(TradeDate), COLUMN(TradeTime), COLUMN(TradeEndTime),
         COLUMN(FundAccount), COLUMN(ValueProgress), COLUMN(EntrustPercent), COLUMN(TradeUnit), COLUMN(PriceType),
         COLUMN(PricePYUnit), COLUMN(PricePY), COLUMN(TradeType), COLUMN(EntrustPiece), COLUMN(EntrustBS),
         COLUMN(EntrustCount), COLUMN(BusinessBalance), COLUMN(SellBalance)}};
    return table;
}

const Table<IBasketProcessDetailItem>& TableOf(const IBasketProcessDetailItem*) {
    using Record = IBasketProcessDetailItem;
    // True: the record has no column for the fund account, so Insert supplies that of the store,
    // and loading does not read it back.
    static const Table<Record> table{
        "BasketProcessDetail",
        1004,
        true,
        {COLUMN(ProcessID), COLUMN(TradeID), COLUMN(TradeDate), COLUMN(BasketDetailID), COLUMN(StockCode),
         COLUMN(StockName), COLUMN(ExchangeType), COLUMN(Ratio), COLUMN(AbsRatio), COLUMN(PieceAmount),
         COLUMN(NeedEntrustAmount), COLUMN(BusinessAmount), COLUMN(BusinessBalance), COLUMN(WaitEntrustAmount),
         COLUMN(UseHold), COLUMN(SelectFlag), COLUMN(TotalNeedEntrustAmount), COLUMN(EntrustBS)}};
    return table;
}

const Table<IBasketEntrustDetailItem>& TableOf(const IBasketEntrustDetailItem*) {
    using Record = IBasketEntrustDetailItem;
    // EntrustNo is written out because its accessors are GetDatedNo and SetDatedNo, which COLUMN
    // could not derive from the column's name.
    static const Table<Record> table{
        "BasketEntrustDetail",
        1005,
        true,
        {COLUMN(EntrustID), COLUMN(TradeID), COLUMN(TradeDate), COLUMN(ProcessID), COLUMN(TradeUnit),
         Column<Record>("EntrustNo", &Record::GetDatedNo, &Record::SetDatedNo), COLUMN(StockCode), COLUMN(StockName),
         COLUMN(ExchangeType), COLUMN(EntrustBS), COLUMN(EntrustPrice), COLUMN(EntrustAmount), COLUMN(CancelAmount),
         COLUMN(BusinessPrice), COLUMN(BusinessAmount), COLUMN(BusinessBalance), COLUMN(EntrustStatus),
         COLUMN(EntrustProp)}};
    return table;
}
