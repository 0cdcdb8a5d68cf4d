#pragma once

#include "platform/text/CString.h"
#include "platform/user/Window.h"

class CWnd;

// Values on their way between controls and members, in either direction:
//   void CAskDlg::DoDataExchange(CDataExchange* dx) {
//       CDialog::DoDataExchange(dx);
//       DDX_Control(dx, 1001, m_name);
//       DDX_Text(dx, 1002, m_count);
//       DDV_MinMaxInt(dx, m_count, 1, 100);  // directly after the value it checks
//   }
class CDataExchange {
public:
    struct Refused {};  // thrown by Fail, caught by UpdateData

    CDataExchange(CWnd* dialog, BOOL saveAndValidate) : m_bSaveAndValidate(saveAndValidate), m_pDlgWnd(dialog) {}

    const BOOL m_bSaveAndValidate;  // TRUE: from the controls into the members
    CWnd* const m_pDlgWnd;
    int m_idLastControl = 0;

    HWND PrepareCtrl(int id);      // the control; null when the dialog has none: its value stays
    HWND PrepareEditCtrl(int id);  // the same; a refused text is selected
    [[noreturn]] void Fail();      // after the message: the focus goes to the control, UpdateData answers FALSE

private:
    BOOL m_isEdit = FALSE;
};

void DDX_Control(CDataExchange* dx, int id, CWnd& control);  // puts the object under the control, once

void DDX_Text(CDataExchange* dx, int id, CString& value);
void DDX_Text(CDataExchange* dx, int id, int& value);
void DDX_Text(CDataExchange* dx, int id, UINT& value);
void DDX_Text(CDataExchange* dx, int id, double& value);
void DDX_Check(CDataExchange* dx, int id, int& value);
void DDX_Radio(CDataExchange* dx, int id, int& value);  // id of the group's first button; -1: none is on
void DDX_CBIndex(CDataExchange* dx, int id, int& index);
void DDX_CBString(CDataExchange* dx, int id, CString& value);
void DDX_LBIndex(CDataExchange* dx, int id, int& index);
void DDX_LBString(CDataExchange* dx, int id, CString& value);
void DDX_Slider(CDataExchange* dx, int id, int& value);

void DDV_MaxChars(CDataExchange* dx, const CString& value, int bytes);
void DDV_MinMaxInt(CDataExchange* dx, int value, int minimum, int maximum);
void DDV_MinMaxUInt(CDataExchange* dx, UINT value, UINT minimum, UINT maximum);
void DDV_MinMaxDouble(CDataExchange* dx, double value, double minimum, double maximum);
