/*
 * Wraps the extended combo box: Create makes a window of the WC_COMBOBOXEX class, which is the one
 * that understands the CBEM messages sent by the other two methods.
 */
#pragma once

#include "platform/mfc/Controls.h"
#include "platform/user/FieldControls.h"

// A drop-down list whose items have pictures.
class CComboBoxEx : public CComboBox {
public:
    using CWnd::Create;
    BOOL Create(DWORD style, const RECT& rect, CWnd* parent, UINT id) override {
        return CWnd::Create(WC_COMBOBOXEX, nullptr, style, rect, parent, id);
    }
    int InsertItem(const COMBOBOXEXITEM* item) {
        return static_cast<int>(SendMessage(CBEM_INSERTITEM, 0, LPARAM(item)));
    }
    void SetImageList(CImageList* images) {
        SendMessage(CBEM_SETIMAGELIST, 0, LPARAM(images ? images->m_hImageList : nullptr));
    }
};
