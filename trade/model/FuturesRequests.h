/*
 * Builds the requests of a futures account: orders, cancellations, reserved withdrawals and the
 * queries for holdings, orders, deals, contracts, bills, withdrawals and pushes. The setters write
 * named fields, and the field names differ from one request to the next even for the same thing,
 * so a value must go through the setter of its own request. Two of the queries also make the empty
 * list for their answer, which ties the request to the row type that can read the reply.
 */
#pragma once

#include "trade/model/FuturesLists.h"
#include "trade/model/Request.h"

// Orders, cancellations and queries of a futures account.

class IReqFuturesEntrust : public virtual IReqParam {
public:
    void SetFutuExchType(const CString& value) { SetString("futu_exch_type", value); }
    CString GetFutuExchType() const { return GetString("futu_exch_type"); }
    void SetFuturesAccount(const CString& value) { SetString("futures_account", value); }
    CString GetFuturesAccount() const { return GetString("futures_account"); }
    void SetContractCode(const CString& value) { SetString("contract_code", value); }
    CString GetContractCode() const { return GetString("contract_code"); }
    // The side, direction and amount are set as text but read back as numbers, so the text has to
    // be plain digits for the getters to be of use.
    void SetEntrustBs(const CString& value) { SetString("entrust_bs", value); }
    int GetEntrustBs() const { return GetInt("entrust_bs"); }
    void SetFuturesDirection(const CString& value) { SetString("futures_direction", value); }
    int GetFuturesDirection() const { return GetInt("futures_direction"); }
    void SetEntrustAmount(const CString& value) { SetString("entrust_amount", value); }
    int64_t GetEntrustAmount() const { return GetInt64("entrust_amount"); }
    // Stored as the text of PriceText, and GetFutuEntrustPrice returns that text, not a number.
    // The spring price is stored alike but read back as a double.
    void SetFutuEntrustPrice(double value) { SetString("futu_entrust_price", PriceText(value)); }
    CString GetFutuEntrustPrice() const { return GetString("futu_entrust_price"); }
    void SetHedgeType(const CString& value) { SetString("hedge_type", value); }
    CString GetHedgeType() const { return GetString("hedge_type"); }
    void SetPtEntrustProp(const CString& value) { SetString("pt_entrust_prop", value); }
    CString GetPtEntrustProp() const { return GetString("pt_entrust_prop"); }
    void SetTimeCondition(const CString& value) { SetString("time_condition", value); }
    CString GetTimeCondition() const { return GetString("time_condition"); }
    void SetVolumeCondition(const CString& value) { SetString("volume_condition", value); }
    CString GetVolumeCondition() const { return GetString("volume_condition"); }
    void SetSpringPrice(double value) { SetString("spring_price", PriceText(value)); }
    double GetSpringPrice() const { return GetDouble("spring_price"); }
    void SetFexMinVolume(int64_t value) { SetInt64("fex_min_volume", value); }
    int64_t GetFexMinVolume() const { return GetInt64("fex_min_volume"); }

    virtual IReqFuturesEntrust* Clone() const = 0;  // the caller's
};
using CReqFuturesEntrust = CCloningOrder<IReqFuturesEntrust>;

// SetEntrustNoField names the order to cancel; SetEntrustNo is for the answer.
class IReqFuturesWithDraw : public virtual IReqParam {
public:
    void SetEntrustNoField(const CString& value) { SetString("entrust_no", value); }
    void SetFutuExchType(const CString& value) { SetString("futu_exch_type", value); }
    // The two seat fields are separate: setting one leaves the other as it was.
    void SetSeatNo(const CString& value) { SetString("seat_no", value); }
    void SetEntrustSeatNo(const CString& value) { SetString("entrust_seat_no", value); }
};
using CReqFuturesWithDraw = CTyped<CReqParam, IReqFuturesWithDraw>;

// Reserves a withdrawal of cash.
class IReqFuturesPreWithdrawals : public virtual IReqParam {
public:
    void SetFundPassword(const CString& value) { SetString("fund_password", value); }
    void SetMoneyType(const CString& value) { SetString("money_type", value); }
    void SetBankNo(const CString& value) { SetString("bank_no", value); }
    void SetDrawType(const CString& value) { SetString("draw_type", value); }
    void SetPrecontDate(const CString& value) { SetString("precont_date", value); }
    void SetValidDate(const CString& value) { SetString("valid_date", value); }
    // Taken as text and passed on as given, unlike the prices of an order, which PriceText
    // formats. The caller settles the decimals.
    void SetMaxBalance(const CString& value) { SetString("max_balance", value); }
    void SetRemark(const CString& value) { SetString("remark", value); }
};
using CReqTradeFuturesPreWithdrawals = CTyped<CReqParam, IReqFuturesPreWithdrawals>;

class IReqQueryFuturesHold : public virtual ICommQuery {
public:
    void SetContractCode(const CString& value) { SetString("contract_code", value); }
    void SetEntrustBs(int value) { SetInt("entrust_bs", value); }
    void SetFutuExchType(const CString& value) { SetString("futu_exch_type", value); }
    void SetFuturesAccount(const CString& value) { SetString("futures_account", value); }
    void SetFutuPositionStr(const CString& value) { SetString("futu_position_str", value); }
    void SetPositionStr(const CString& position) override {  // this query has its own name for it
        // The qualified name matters: without it the call would come back to this override and
        // never end. The base keeps its own record of the position, and the next line copies the
        // same text to futu_position_str. As the method is virtual, this also holds for a caller
        // that knows just ICommQuery.
        ICommQuery::SetPositionStr(position);
        SetFutuPositionStr(position);
    }
    void SetQueryMode(int value) { SetInt("query_mode", value); }
    void SetQueryDirection(int value) { SetInt("query_direction", value); }
};
using CReqQueryFuturesHold = CTyped<CCommQuery, IReqQueryFuturesHold>;

// The gateway wants the names of stock orders here.
class IReqQueryFuturesEntrust : public virtual IReqQueryBase {
public:
    void SetEntrustNo(const CString& value) { SetString("entrust_no", value); }
    // Takes the contract code, and SetExchangeType the futures exchange, under stock names. The
    // rows of the answer are read by contract_code and futu_exch_type again, so the names of
    // request and answer differ.
    void SetStockCode(const CString& value) { SetString("stock_code", value); }
    void SetExchangeType(const CString& value) { SetString("exchange_type", value); }
    void SetStockAccount(const CString& value) { SetString("stock_account", value); }

    virtual IDataList* NewAnswerList() const = 0;  // the caller's
};

// Written out and not made with CTyped, because NewAnswerList needs a body of its own.
class CReqQueryFuturesEntrust : public CReqQueryBase, public IReqQueryFuturesEntrust {
public:
    // Makes a fresh list on each call and keeps no pointer to it. It is the list that clones
    // itself, with rows of IFuturesEntrustItem.
    IDataList* NewAnswerList() const override { return new CfuturesEntrustList; }
};

class IReqQueryFuturesDeal : public virtual IReqQueryBase {
public:
    void SetContractCode(const CString& value) { SetString("contract_code", value); }
    void SetFutuExchType(const CString& value) { SetString("futu_exch_type", value); }
    void SetFuturesAccount(const CString& value) { SetString("futures_account", value); }
    void SetFutuPositionStr(const CString& value) { SetString("futu_position_str", value); }
    void SetPositionStr(const CString& position) override {  // this query has its own name for it
        // As in the query for holdings, the base goes first by its qualified name and the same
        // text then goes to futu_position_str. Calling SetFutuPositionStr alone would leave the
        // base with the old position.
        ICommQuery::SetPositionStr(position);
        SetFutuPositionStr(position);
    }
};
using CReqQueryFuturesDeal = CTyped<CReqQueryBase, IReqQueryFuturesDeal>;

class IReqQueryFuturesContractInfo : public virtual ICommQuery {
public:
    void SetContractCode(const CString& value) { SetString("contract_code", value); }
    void SetFutuExchType(const CString& value) { SetString("futu_exch_type", value); }
    // This query has a stock_account field where those for holdings and deals have
    // futures_account.
    void SetStockAccount(const CString& value) { SetString("stock_account", value); }
};
using CReqQueryFuturesContractInfo = CTyped<CCommQuery, IReqQueryFuturesContractInfo>;

// The bill comes back as rows of IFuturesBillItem, whose text is read with GetCheckTabData.
class IReqQueryFuturesBill : public virtual IReqQueryBase {
public:
    void SetMoneyType(const CString& value) { SetString("money_type", value); }
    void SetTotalType(const CString& value) { SetString("total_type", value); }
};
using CReqQueryFuturesBill = CTyped<CReqQueryBase, IReqQueryFuturesBill>;

class IReqQueryFuturesPreWithDrawals : public virtual IReqQueryBase {
public:
    void SetDrawType(const CString& value) { SetString("draw_type", value); }
    void SetTreatStatus(const CString& value) { SetString("treat_status", value); }
    // The bank and currency go out as en_bank_no and en_money_type here, while the request that
    // reserves a withdrawal writes bank_no and money_type.
    void SetEnBankNo(const CString& value) { SetString("en_bank_no", value); }
    void SetEnMoneyType(const CString& value) { SetString("en_money_type", value); }
    // The number of rows is taken as text and stored without conversion.
    void SetRequestNumText(const CString& value) { SetString("request_num", value); }
};
using CReqQueryFuturesWithDrawals = CTyped<CReqQueryBase, IReqQueryFuturesPreWithDrawals>;

class CReqQueryFuturesAutoPush : public CCommQuery {
public:
    // Nothing in this class calls it, so whoever creates the query must do so before sending if
    // pack_type is to be filled.
    void InitPackType() { SetString("pack_type", "0"); }
    // Gives the caller a new, empty push list. Its packet type is 0 until the receiver sets it.
    // The method is declared here anew and does not come from IReqQueryFuturesEntrust, so the two
    // queries cannot be used through one interface for it.
    virtual IDataList* NewAnswerList() const { return new CFuturesAutoPushList; }
};
