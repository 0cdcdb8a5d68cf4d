#pragma once

#include <map>

#include "platform/mfc/Containers.h"
#include "tools/core/RowList.h"
#include "tools/settings/SettingsPage.h"

class IQxColor;

// The colour schemes. Making, deleting and resetting a scheme happen at once; colours wait for Apply.
class CSystemSetColors : public CSettingsPage {
public:
    enum { IDD = 7111, c_schemeId = 101, c_listId, c_changeId, c_saveAsId, c_deleteId, c_resetId };

    explicit CSystemSetColors(IQxColor& colors) : CSettingsPage(IDD), m_colors(colors) {}
    size_t CountUnsaved() const;

private:
    void Fill() override;
    bool Apply() override;
    void ShowSchemes(const CString& chosen);
    void ShowItems();
    CString Scheme() const;
    COLORREF ShownColor(int id);

    afx_msg void OnSchemeChanged();
    afx_msg void OnDoubleClick(NMHDR*, LRESULT*) { OnChange(); }
    afx_msg void OnChange();
    afx_msg void OnSaveAs();
    afx_msg void OnDelete();
    afx_msg void OnResetScheme();
    DECLARE_MESSAGE_MAP()

    IQxColor& m_colors;
    std::vector<CString> m_schemes;
    CUIntArray m_ids;                                     // of the rows
    std::map<CString, std::map<int, COLORREF>> m_chosen;  // by scheme and item, not applied yet
    CImageList m_swatches;
    CRowList m_list;
};
