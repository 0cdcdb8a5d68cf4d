#pragma once

#include "platform/gdi/Printing.h"
#include "platform/mfc/Wnd.h"

// All pages are printed, whatever these say. A PDF file is offered as one of the printers.
constexpr DWORD PD_ALLPAGES = 0, PD_NOSELECTION = 0x4, PD_NOPAGENUMS = 0x8, PD_USEDEVMODECOPIES = 0x40000,
                PD_HIDEPRINTTOFILE = 0x100000;

struct PRINTDLG {
    HDC hDC = nullptr;
    WORD nMinPage = 1;
    WORD nMaxPage = 0xFFFF;
};

// Asks for printer, direction of the paper and copies. After OK the context is the caller's, who deletes it.
class CPrintDialog {
public:
    static constexpr int c_printerId = 1139, c_portraitId = 1056, c_landscapeId = 1057, c_copiesId = 1154;

    explicit CPrintDialog(BOOL = FALSE, DWORD = PD_ALLPAGES, CWnd* parent = nullptr) : m_parent(parent) {}

    PRINTDLG m_pd;
    gdi::PrinterChoice m_choice;  // what the dialog begins with; afterwards what was chosen

    INT_PTR DoModal();
    BOOL GetDefaults();  // without asking: the context for m_choice as it stands. FALSE: no such printer
    HDC GetPrinterDC() const { return m_pd.hDC; }  // null also after OK when the printer cannot be opened

private:
    CWnd* m_parent;
};

// Where a printing stands.
struct CPrintInfo {
    CPrintInfo() = default;
    CPrintInfo(const CPrintInfo&) = delete;

    void SetMinPage(UINT page) { m_pPD->m_pd.nMinPage = static_cast<WORD>(page); }
    void SetMaxPage(UINT page) { m_pPD->m_pd.nMaxPage = static_cast<WORD>(min(page, 0xFFFFu)); }
    UINT GetMinPage() const { return m_pPD->m_pd.nMinPage; }
    UINT GetMaxPage() const { return m_pPD->m_pd.nMaxPage; }

    CPrintDialog m_dialog;
    CPrintDialog* m_pPD = &m_dialog;
    UINT m_nCurPage = 1;
    CRect m_rectDraw;
    BOOL m_bPreview = FALSE;
};
