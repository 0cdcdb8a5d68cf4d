#pragma once

#include "formula/dialogs/NumEdit.h"

struct CIndexParam;

// Steps the number beside it.
class CNumSpin : public CSpinButtonCtrl {
protected:
    DECLARE_MESSAGE_MAP()

private:
    BOOL OnDeltaPos(NMHDR* notice, LRESULT* result);
};

// The value of one formula parameter: a number with an up-down button beside it.
class CSpinEditWnd : public CWnd {
public:
    // To the parent whenever the text changes; wParam: the name as const CString*, lParam: the parameter.
    static constexpr UINT WM_VALUE_CHANGED = 1124;
    // To the parent when the keys lead here; lParam: this window.
    static constexpr UINT WM_ENTERED = 1125;

    BOOL Create(CWnd* parent, const RECT& rect, UINT id);

    void SetParam(double min, double max, double value, double step, int wrap);
    void SetValue(double value) { m_edit.SetValue(value); }
    double GetValue() const { return m_edit.GetValue(); }
    bool HasValue() const { return m_edit.HasValue(); }
    void SetTextColor(COLORREF color);
    void SetFont(CFont* font, BOOL redraw = TRUE) { m_edit.SetFont(font, redraw); }
    bool HasFocus() const { return ::GetFocus() == m_edit.GetSafeHwnd(); }

    const CString& GetName() const { return m_name; }  // "Param#1"
    void SetName(const CString& name) { m_name = name; }
    CIndexParam* GetParam() const { return m_param; }
    void SetParam(CIndexParam* param) { m_param = param; }

protected:
    DECLARE_MESSAGE_MAP()

private:
    void OnSize(UINT type, int width, int height);
    void OnSetFocus(CWnd* before);
    HBRUSH OnCtlColor(CDC* dc, CWnd* control, UINT kind);
    void OnEditUpdate();

    CNumSpin m_spin;
    CNumEdit m_edit;
    COLORREF m_textColor = RGB(255, 0, 0);
    CIndexParam* m_param = nullptr;
    CString m_name;
};
