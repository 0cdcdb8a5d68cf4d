#pragma once

#include "config/MemoData.h"
#include "config/core/ConfigObject.h"

class CQXMemoData final : public CConfigObject<IQXMemoData> {
public:
    using CConfigObject::CConfigObject;

    int GetCommentList(CStringArray* out) override;
    BOOL ModifyComment(CString name, BOOL add) override;
    int GetMemoIds(CStringArray* out) override;
    int GetMemoItem(const CString& id, CStringArray* out) override;
    int AddMemoItem(CStringArray* fields) override;
    int ClearMemos() override;
    int GetMemoItems(CStringArray* out) override;
    BOOL AreMarksShown() override;
    void ShowMarks(BOOL shown) override;

private:
    TiXmlElement* OwnComments();
    TiXmlElement* Memos();
};
