#pragma once

#include "helpers/window/PlainDialog.h"
#include "tools/core/RowList.h"

// What the dialogs of the user's groups have in common.
namespace groups {

tools::Securities Members(const CString& group);
bool AreLoaded();  // tells the user when they are not

// Name and fill of each group, the default one first. Answers the names.
std::vector<CString> ShowAll(CRowList& list);

// Asks for a name and has the server make the group; the button is off meanwhile. A refused name can be mended.
void AskForNew(CPlainDialog& dialog, int buttonId, std::function<void(const CString& name)> made,
               const CString& proposal = "");

// Some changes in a row. Their refusals are told together, and the pages hear of them once.
class CChanges {
public:
    void Add(const CString& group, const tools::Securities& securities);
    void Move(const CString& from, const CString& to, const tools::Securities& securities);  // all or none
    void Remove(const CString& group, const tools::Securities& securities);
    void Reorder(const CString& group, const tools::Securities& securities);
    void Finish();
    bool IsRefused() const { return !m_unfit.empty() || !m_refusal.IsEmpty(); }

private:
    void Note(const common::Result& result);

    tools::Securities m_unfit;
    CString m_refusal;
    bool m_isChanged = false;
};

}  // namespace groups
