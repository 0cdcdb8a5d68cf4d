#pragma once

#include "trade/model/Request.h"

// Requests about the account itself: login, capital, banks, password, personal data.

class IReqLogin : public virtual ICommQuery {
public:
    void SetOpBranchNo(const CString& value) { SetString("op_branch_no", value); }
    void SetOpStation(const CString& value) { SetString("op_station", value); }
    void SetBranchNo(const CString& value) { SetString("branch_no", value); }
    void SetInputContent(const CString& value) { SetString("input_content", value); }
    void SetContentType(const CString& value) { SetString("content_type", value); }
    void SetAccountContent(const CString& value) { SetString("account_content", value); }
};
using CReqLogin = CTyped<CCommQuery, IReqLogin>;

class IReqQueryFund : public virtual IReqQueryBase {
public:
    void SetMoneyType(int value) { SetInt("money_type", value); }
};
using CReqQueryFund = CTyped<CReqQueryBase, IReqQueryFund>;

class IReqQueryBank : public virtual IReqQueryBase {
public:
    void SetMoneyType(int value) { SetInt("money_type", value); }
    void SetBankNo(const CString& value) { SetString("bank_no", value); }
};
using CReqQueryBank = CTyped<CReqQueryBase, IReqQueryBank>;

class IReqBankStockTransfer : public virtual IReqParam {
public:
    void SetMoneyType(int value) { SetInt("money_type", value); }
    void SetBankNo(const CString& value) { SetString("bank_no", value); }
    void SetBankPassword(const CString& value) { SetString("bank_password", value); }
    void SetFundPassword(const CString& value) { SetString("fund_password", value); }
    void SetTransferDirection(const CString& value) { SetString("transfer_direction", value); }
    void SetOccurBalance(double value) { SetString("occur_balance", Formatted("%.4f", value)); }
};
using CReqBankStockTransfer = CTyped<CReqParam, IReqBankStockTransfer>;

class IReqChangePassword : public virtual IReqParam {
public:
    void SetPasswordType(const CString& value) { SetString("password_type", value); }
    void SetOldPassword(const CString& value) { SetString("old_password", value); }
    void SetNewPassword(const CString& value) { SetString("new_password", value); }
};
using CReqChangePassword = CTyped<CReqParam, IReqChangePassword>;

class IReqQueryUserInfo : public virtual IReqQueryBase {};
using CReqQueryUserInfo = CTyped<CReqQueryBase, IReqQueryUserInfo>;

class IReqModifyUserInfo : public virtual IReqParam {
public:
    void SetIdKind(const CString& value) { SetString("id_kind", value); }
    void SetIdNo(const CString& value) { SetString("id_no", value); }
    void SetZipcode(const CString& value) { SetString("zipcode", value); }
    void SetAddress(const CString& value) { SetString("address", value); }
    void SetIdAddress(const CString& value) { SetString("id_address", value); }
    void SetPhonecode(const CString& value) { SetString("phonecode", value); }
    void SetMobiletelephone(const CString& value) { SetString("mobiletelephone", value); }
    void SetFax(const CString& value) { SetString("fax", value); }
    void SetEMail(const CString& value) { SetString("e_mail", value); }
    void SetSex(const CString& value) { SetString("sex", value); }
    void SetLogincheckinfo(const CString& value) { SetString("logincheckinfo", value); }
    void SetRemark(const CString& value) { SetString("remark", value); }
};
using CReqModifyUserInfo = CTyped<CReqParam, IReqModifyUserInfo>;
