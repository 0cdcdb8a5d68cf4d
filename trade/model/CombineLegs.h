/*
 * Gives names to the fields of securities and futures legs, turns whole lists of legs into text,
 * and holds both lists for one combination order. A leg's interface and CDataItem share one set of
 * fields through the virtual base IDataItem. GetRowText makes the row of a leg, GetRowsText of the
 * list joins the rows, and the setters of the combination item put the result into its field. The
 * joined text is empty both for a list without legs and for one with a leg that has no row;
 * CanBeSent tells the two apart.
 */
#pragma once

#include "trade/model/DataList.h"

// The single orders of a combination order. They travel as rows of text inside one field of the request.

// What the legs of both order books have.
class IClobEntrustItem : public virtual IDataItem {
public:
    CString GetTradeUnit() const { return GetString("trade_unit"); }
    void SetTradeUnit(const CString& value) { SetString("trade_unit", value); }
    CString GetExchangeType() const { return GetString("exchange_type"); }
    void SetExchangeType(const CString& value) { SetString("exchange_type", value); }
    int GetEntrustBs() const { return GetInt("entrust_bs"); }
    void SetEntrustBs(int value) { SetInt("entrust_bs", value); }
    int64_t GetEntrustAmount() const { return GetInt64("entrust_amount"); }
    void SetEntrustAmount(int64_t value) { SetInt64("entrust_amount", value); }
    CString GetPtEntrustProp() const { return GetString("pt_entrust_prop"); }
    void SetPtEntrustProp(const CString& value) { SetString("pt_entrust_prop", value); }
    CString GetPtEntrustReference() const { return GetString("pt_entrust_reference"); }
    void SetPtEntrustReference(const CString& value) { SetString("pt_entrust_reference", value); }
    CString GetEntrustTime() const { return GetString("entrust_time"); }
    void SetEntrustTime(const CString& value) { SetString("entrust_time", value); }
    CString GetEntrustStatus() const { return GetString("entrust_status"); }
    void SetEntrustStatus(const CString& value) { SetString("entrust_status", value); }
    double GetBusinessAmount() const { return GetDouble("business_amount"); }
    // Four decimals, so 1234.5 is stored as 1234.5000; a finer part is rounded away.
    void SetBusinessAmount(double value) { SetString("business_amount", Formatted("%.4f", value)); }
    CString GetPtSessionNo() const { return GetString("pt_session_no"); }
    void SetPtSessionNo(const CString& value) { SetString("pt_session_no", value); }
    void SetEntrustNo(const CString& value) { SetString("entrust_no", value); }
    void SetRespErrorNo(const CString& value) { SetString("resp_error_no", value); }
    void SetErrorInfo(const CString& value) { SetString("error_info", value); }
    // Legs keep the error number in resp_error_no. The base version reads error_no and would miss
    // it for callers that know only IDataItem.
    int GetErrorNo() const override { return GetInt("resp_error_no"); }

    // One way to the code that the two kinds of legs keep in different fields; Find in the list
    // relies on it.
    virtual CString GetLegCode() const = 0;
    virtual CString GetRowText() const = 0;  // empty: a value holds a comma or a semicolon
};

class ISecuClobEntrustItem : public IClobEntrustItem {
public:
    CString GetStockCode() const { return GetString("stock_code"); }
    void SetStockCode(const CString& value) { SetString("stock_code", value); }
    double GetEntrustPrice() const { return GetDouble("entrust_price"); }
    // Rounds before the row is made: 12.3456 is stored as 12.346, and GetRowText then writes
    // 12.346000.
    void SetEntrustPrice(double value) { SetString("entrust_price", Formatted("%.3f", value)); }
    CString GetEntrustType() const { return GetString("entrust_type"); }
    void SetEntrustType(const CString& value) { SetString("entrust_type", value); }
    CString GetCashgroupProp() const { return GetString("cashgroup_prop"); }
    void SetCashgroupProp(const CString& value) { SetString("cashgroup_prop", value); }
    void SetBranchNo(const CString& value) { SetString("branch_no", value); }
};

// Not made with CTyped, since the two pure methods of IClobEntrustItem need bodies here.
class CSecuClobEntrustItem : public CDataItem, public ISecuClobEntrustItem {
public:
    CString GetLegCode() const override { return GetStockCode(); }
    CString GetRowText() const override;
};

class IFutuClobEntrustItem : public IClobEntrustItem {
public:
    CString GetFutuCode() const { return GetString("futu_code"); }
    void SetFutuCode(const CString& value) { SetString("futu_code", value); }
    int GetFuturesDirection() const { return GetInt("futures_direction"); }
    void SetFuturesDirection(int value) { SetInt("futures_direction", value); }
    int GetHedgeType() const { return GetInt("hedge_type"); }
    void SetHedgeType(int value) { SetInt("hedge_type", value); }
    double GetFutuEntrustPrice() const { return GetDouble("futu_entrust_price"); }
    void SetFutuEntrustPrice(double value) { SetString("futu_entrust_price", Formatted("%.3f", value)); }
    CString GetTimeCondition() const { return GetString("time_condition"); }
    void SetTimeCondition(const CString& value) { SetString("time_condition", value); }
    CString GetVolumeCondition() const { return GetString("volume_condition"); }
    void SetVolumeCondition(const CString& value) { SetString("volume_condition", value); }
    int64_t GetFexMinVolume() const { return GetInt64("fex_min_volume"); }
    void SetFexMinVolume(int64_t value) { SetInt64("fex_min_volume", value); }
    CString GetArbitCode() const { return GetString("arbit_code"); }
    void SetArbitCode(const CString& value) { SetString("arbit_code", value); }
    CString GetSecondCode() const { return GetString("second_code"); }
    void SetSecondCode(const CString& value) { SetString("second_code", value); }
    CString GetWeaveType() const { return GetString("weave_type"); }
    void SetWeaveType(const CString& value) { SetString("weave_type", value); }
    double GetSpringPrice() const { return GetDouble("spring_price"); }
    void SetSpringPrice(double value) { SetString("spring_price", Formatted("%.3f", value)); }
    CString GetValidDate() const { return GetString("valid_date"); }
    void SetValidDate(const CString& value) { SetString("valid_date", value); }
};

class CFutuClobEntrustItem : public CDataItem, public IFutuClobEntrustItem {
public:
    CString GetLegCode() const override { return GetFutuCode(); }
    CString GetRowText() const override;
};

// Uses only what IClobEntrustItem declares, so it serves both kinds of legs.
template <class Leg>
class IClobEntrustList : public ITypedList<Leg> {
public:
    // The first leg for which all three agree, or null; it stays the list's. Only the code ignores
    // letter case. An empty entrustNo finds a leg that has no entrust number.
    Leg* Find(const CString& code, const CString& tradeUnit, const CString& entrustNo) const {
        return this->FindIf([&](const Leg& leg) {
            return leg.GetLegCode().CompareNoCase(code) == 0 && leg.GetTradeUnit() == tradeUnit &&
                   leg.GetEntrustNo() == entrustNo;
        });
    }
    // True also for a list without legs, and FindIf passes over empty slots. Each call builds the
    // row texts anew until one comes out empty.
    bool CanBeSent() const {
        return !this->FindIf([](const Leg& leg) { return leg.GetRowText().IsEmpty(); });
    }
    // All legs or none: the rows of the answer belong to them by position.
    CString GetRowsText() const {
        // Leaving out just the bad leg would shift the others: of three legs with the second
        // dropped, the third would travel as row 2 and be given the second leg's answer.
        if (!CanBeSent())
            return {};
        CString rows;
        for (int i = 0; i < this->GetCount(); ++i) {
            if (const Leg* leg = this->GetAt(i))
                rows += leg->GetRowText();
        }
        return rows;
    }
};

class ISecuClobEntrustList : public IClobEntrustList<ISecuClobEntrustItem> {};
using CSecuClobEntrustList = CTypedList<ISecuClobEntrustList, CSecuClobEntrustItem>;

class IFutuClobEntrustList : public IClobEntrustList<IFutuClobEntrustItem> {};
using CFutuClobEntrustList = CTypedList<IFutuClobEntrustList, CFutuClobEntrustItem>;

// Holds the legs of one combination order. Its two lists are made when first asked for, and stay its own.
class ICombineEntrustItem : public virtual IDataItem {
public:
    // Lets Held own the item through this interface. Unlike a list, CCombineEntrustItem counts no
    // references: the first call ends it.
    virtual void Release() = 0;

    int GetBatchNo() const { return GetInt("batch_no"); }
    void SetBatchNo(int value) { SetInt("batch_no", value); }
    CString GetCombiNo() const { return GetString("combi_no"); }
    void SetCombiNo(const CString& value) { SetString("combi_no", value); }

    // The setters take over the caller's reference, unless the list is the holder's own; null changes nothing.
    virtual ISecuClobEntrustList* GetSecuClobList() = 0;
    // Gives no sign when a leg cannot be sent: the field is then empty, and only CanBeSent of the
    // list tells why.
    virtual void SetSecuClobList(ISecuClobEntrustList* legs) = 0;
    virtual IFutuClobEntrustList* GetFutuClobList() = 0;
    virtual void SetFutuClobList(IFutuClobEntrustList* legs) = 0;
};

class CCombineEntrustItem : public CDataItem, public ICombineEntrustItem {
public:
    // Only for an item made with new; one that is a member of another object must not be released.
    void Release() override { delete this; }
    ISecuClobEntrustList* GetSecuClobList() override;
    void SetSecuClobList(ISecuClobEntrustList* legs) override;
    IFutuClobEntrustList* GetFutuClobList() override;
    void SetFutuClobList(IFutuClobEntrustList* legs) override;

private:
    // Null until the getter or the setter first fills it. Its reference is dropped when the item
    // ends, so a caller that needs the list for longer takes its own with Share.
    Held<ISecuClobEntrustList> m_securities;
    Held<IFutuClobEntrustList> m_futures;
};
