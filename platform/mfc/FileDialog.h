#pragma once

#include "platform/mfc/Dialog.h"

constexpr DWORD OFN_OVERWRITEPROMPT = 0x2, OFN_HIDEREADONLY = 0x4, OFN_NOCHANGEDIR = 0x8, OFN_PATHMUSTEXIST = 0x800,
                OFN_FILEMUSTEXIST = 0x1000;

struct OPENFILENAME {
    DWORD Flags = 0;
    DWORD nFilterIndex = 1;            // counted from 1; afterwards the one chosen
    LPCSTR lpstrInitialDir = nullptr;  // without: where the user chose a file last
    LPCSTR lpstrTitle = nullptr;
};

// Asks for a file. One to open exists, one to save has a folder that exists.
class CFileDialog {
public:
    // For tests: type a name or a whole path into the first, press IDOK.
    static constexpr int c_nameId = 1152, c_filterId = 1136, c_listId = 1120, c_folderId = 1137, c_upId = 1138;

    // The filter is "Tables (*.xls)|*.xls;*.csv|All|*.*||". With a default extension, a name without one gets that
    // of the chosen filter, else the default.
    explicit CFileDialog(BOOL open, LPCSTR defaultExtension = nullptr, LPCSTR fileName = nullptr,
                         DWORD flags = OFN_HIDEREADONLY | OFN_OVERWRITEPROMPT, LPCSTR filter = nullptr,
                         CWnd* parent = nullptr);

    OPENFILENAME m_ofn;

    INT_PTR DoModal();
    CString GetPathName() const { return m_path; }
    CString GetFileName() const;
    CString GetFileTitle() const;  // without the extension
    CString GetFileExt() const;    // without the point

private:
    class Window;

    BOOL m_isOpen;
    CString m_extension;
    CString m_path;
    CString m_filter;
    CWnd* m_parent;
};
