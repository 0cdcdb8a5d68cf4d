#pragma once

#include <utility>
#include <vector>

#include "common/CodeID.h"
#include "platform/text/CString.h"

// The bag of texts that a linkage message carries from window to window.
class CLinkageParam {
public:
    explicit CLinkageParam(int messageId = 0, int flag = 0);
    virtual CLinkageParam* Clone();  // with flag 1
    virtual CString GetTarget();
    virtual BOOL HasTarget();
    virtual ~CLinkageParam();

    void AddParam(const CString& key, const CString& value);  // replaces
    void addParamCodeID(const common::CodeID& code);          // under "code", as 600000.SH.stock
    CString GetString(const CString& key) const;              // "" when absent
    int GetInt(const CString& key) const;                     // 0 when absent
    common::CodeID GetCodeID() const;                         // an empty identifier when absent

    // A walk over all pairs in the order of adding.
    POSITION GetStartPosition() const;
    void GetNextAssoc(POSITION& position, CString& key, CString& value) const;

    void SetTarget(const CString& layoutKey);  // "[owner]layout"

    int m_nMsgId;
    int m_nFlag;          // 1: the receiving window frees the bag
    CString m_strSender;  // layout key of the sending window

private:
    std::vector<std::pair<CString, CString>> m_params;
    CString m_target;
};
