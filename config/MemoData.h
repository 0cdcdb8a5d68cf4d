#pragma once

#include "platform/Types.h"
#include "platform/mfc/Containers.h"
#include "platform/text/CString.h"

// The user's memos on charts and the phrases offered for them. Every change is written at once.
class IQXMemoData {
public:
    virtual int Save() = 0;
    virtual int IsModified() = 0;
    virtual int GetCommentList(CStringArray* out) = 0;
    virtual BOOL ModifyComment(CString name, BOOL add) = 0;
    virtual int GetMemoIds(CStringArray* out) = 0;
    // expression_num, time, code, price, profit, memo_value, main_memo
    virtual int GetMemoItem(const CString& id, CStringArray* out) = 0;
    virtual int AddMemoItem(CStringArray* fields) = 0;  // the id, then the seven texts of GetMemoItem
    virtual int ClearMemos() = 0;
    // All at once: the seven texts of each, one memo after the other. The number of memos.
    virtual int GetMemoItems(CStringArray* out) = 0;
    virtual BOOL AreMarksShown() = 0;  // on the charts
    virtual void ShowMarks(BOOL shown) = 0;

protected:
    ~IQXMemoData() = default;
};
