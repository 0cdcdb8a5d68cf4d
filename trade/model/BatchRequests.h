#pragma once

#include "trade/model/Request.h"

// Many stock orders, or many cancellations, in one request.

// One order of a batch. The answer is written back into it.
class IStockBatchEntrustItem : public virtual IDataItem {
public:
    CString GetExchangeType() const { return GetString("exchange_type"); }
    void SetExchangeType(const CString& value) { SetString("exchange_type", value); }
    CString GetStockAccount() const { return GetString("stock_account"); }
    void SetStockAccount(const CString& value) { SetString("stock_account", value); }
    CString GetStockCode() const { return GetString("stock_code"); }
    void SetStockCode(const CString& value) { SetString("stock_code", value); }
    CString GetStockName() const { return GetString("stock_name"); }
    void SetStockName(const CString& value) { SetString("stock_name", value); }
    double GetEntrustPrice() const { return GetDouble("entrust_price"); }
    void SetEntrustPrice(double value) { SetString("entrust_price", Formatted("%.3f", value)); }
    int64_t GetEntrustAmount() const { return GetInt64("entrust_amount"); }
    void SetEntrustAmount(int64_t value) { SetInt64("entrust_amount", value); }
    int GetEntrustBs() const { return GetInt("entrust_bs"); }
    void SetEntrustBs(int value) { SetInt("entrust_bs", value); }
    CString GetEntrustProp() const { return GetString("entrust_prop"); }
    void SetEntrustProp(const CString& value) { SetString("entrust_prop", value); }
    CString GetEntrustType() const { return GetString("entrust_type"); }
    void SetEntrustType(const CString& value) { SetString("entrust_type", value); }
    CString GetEntrustTime() const { return GetString("entrust_time"); }
    void SetEntrustTime(const CString& value) { SetString("entrust_time", value); }
    CString GetSeatNo() const { return GetString("seat_no"); }
    void SetSeatNo(const CString& value) { SetString("seat_no", value); }
    CString GetReportNo() const { return GetString("report_no"); }
    void SetReportNo(const CString& value) { SetString("report_no", value); }
    CString GetEntrustStatus() const { return GetString("entrust_status"); }
    void SetEntrustStatus(const CString& value) { SetString("entrust_status", value); }
    double GetBusinessAmount() const { return GetDouble("business_amount"); }
    void SetBusinessAmount(double value) { SetString("business_amount", Formatted("%.4f", value)); }
    CString GetRemark() const { return GetString("Remark"); }
    void SetRemark(const CString& value) { SetString("Remark", value); }
    CString GetBatchNo() const { return GetString("batch_no"); }
    void SetBatchNo(const CString& value) { SetString("batch_no", value); }
    void SetEntrustNo(const CString& value) { SetString("entrust_no", value); }
    void SetErrorNo(const CString& value) { SetString("error_no", value); }
    void SetErrorInfo(const CString& value) { SetString("error_info", value); }

    virtual CString GetRowText() const = 0;  // its part of "commbatchentrustinfo"; empty: the row cannot be sent
};

class CStockBatchEntrustItem : public CDataItem, public IStockBatchEntrustItem {
public:
    CString GetRowText() const override;
};

class IStockBatchEntrustList : public ITypedList<IStockBatchEntrustItem> {
public:
    virtual IStockBatchEntrustItem* FindByCodeAmount(const CString& code, int64_t amount) const = 0;
    virtual IStockBatchEntrustItem* FindByCodeAmountNo(const CString& code, int64_t amount,
                                                       const CString& entrustNo) const = 0;
    virtual void SortByExchangeType() = 0;  // drops empty slots; rows of one exchange keep their order
};

class CStockBatchEntrustList : public CTypedList<IStockBatchEntrustList, CStockBatchEntrustItem> {
public:
    IStockBatchEntrustItem* FindByCodeAmount(const CString& code, int64_t amount) const override;
    IStockBatchEntrustItem* FindByCodeAmountNo(const CString& code, int64_t amount,
                                               const CString& entrustNo) const override;
    void SortByExchangeType() override;
};

// How the rows of a request with many orders are treated. Seperate: rows that are too large are split.
// ChangeNotify: after a split nothing is sent, so that the caller can show the new rows first.
class IReqManyEntrusts : public virtual IReqParam {
public:
    int GetSeperate() const { return GetInt("seperate"); }
    void SetSeperate(int value) { SetInt("seperate", value); }
    int GetChangeNotify() const { return GetInt("change_notify"); }
    void SetChangeNotify(int value) { SetInt("change_notify", value); }
    int GetSuccessNum() const { return GetInt("success_num"); }
    void SetSuccessNum(int value) { SetInt("success_num", value); }
};

class IReqStockBatchEntrust : public IReqManyEntrusts {
public:
    virtual IStockBatchEntrustList* GetEntrustList() const = 0;  // stays the request's
};

class CReqStockBatchEntrust : public CReqParam, public IReqStockBatchEntrust {
public:
    CReqStockBatchEntrust();
    IStockBatchEntrustList* GetEntrustList() const override { return m_rows.get(); }

private:
    Held<IStockBatchEntrustList> m_rows;
};

// One chunk of a batch on its way to the gateway.
class IReqBatchEntrust1731 : public virtual ICommQuery {
public:
    void SetCommBatchEntrustInfo(const CString& value) { SetString("commbatchentrustinfo", value); }
};
using CReqBatchEntrust1731 = CTyped<CCommQuery, IReqBatchEntrust1731>;

class IStockBatchWithDrawItem : public virtual IDataItem {
public:
    CString GetFundAccount() const override { return GetString("account"); }
    void SetAccount(const CString& value) { SetString("account", value); }
    void SetEntrustNo(const CString& value) { SetString("entrust_no", value); }
    CString GetExchangeType() const { return GetString("exchange_type"); }
    void SetExchangeType(const CString& value) { SetString("exchange_type", value); }
    CString GetWithdrawNo() const { return GetString("withdraw_no"); }
    void SetWithdrawNo(const CString& value) { SetString("withdraw_no", value); }
    CString GetEntrustResult() const { return GetString("entrust_result"); }
    void SetEntrustResult(const CString& value) { SetString("entrust_result", value); }
};
using CStockBatchWithDrawItem = CTyped<CDataItem, IStockBatchWithDrawItem>;

class IStockBatchWithDrawList : public ITypedList<IStockBatchWithDrawItem> {};
using CStockBatchWithDrawList = CTypedList<IStockBatchWithDrawList, CStockBatchWithDrawItem>;

// Only BuildBatchInfo brings the rows into the request: it is called after the last of them.
class IReqStockBatchWithDraw : public virtual ICommQuery {
public:
    virtual IStockBatchWithDrawList* GetList() const = 0;  // stays the request's
    // Both refuse a row, with null, when a value holds a comma or a semicolon.
    virtual IStockBatchWithDrawItem* AddOrderRow(const CString& exchangeType, const CString& code, const CString& price,
                                                 const CString& amount, const CString& type,
                                                 const CString& entrustNo) = 0;
    virtual IStockBatchWithDrawItem* AddWithdrawRow(const CString& exchangeType, const CString& account,
                                                    const CString& entrustNo) = 0;
    virtual CString BuildBatchInfo() = 0;
};

class CReqStockBatchWithDraw : public CCommQuery, public IReqStockBatchWithDraw {
public:
    CReqStockBatchWithDraw();
    IStockBatchWithDrawList* GetList() const override { return m_rows.get(); }
    IStockBatchWithDrawItem* AddOrderRow(const CString& exchangeType, const CString& code, const CString& price,
                                         const CString& amount, const CString& type, const CString& entrustNo) override;
    IStockBatchWithDrawItem* AddWithdrawRow(const CString& exchangeType, const CString& account,
                                            const CString& entrustNo) override;
    CString BuildBatchInfo() override;

private:
    IStockBatchWithDrawItem* AddRow(std::initializer_list<CNVData> fields, const CString& rowText);

    Held<IStockBatchWithDrawList> m_rows;
};
