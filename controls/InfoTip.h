#pragma once

#include "controls/Widgetra.h"
#include "platform/mfc/Buttons.h"
#include "platform/mfc/Menu.h"

class IQxColor;
class IQxFont;

class IGetTipInfo {
public:
    virtual void GetTipInfo(CString& title, CString& text, int param) = 0;

protected:
    ~IGetTipInfo() = default;
};

// A pop-up with a title band over a body, in the colours and tip fonts of the quote settings.
class WIDGETRA_API CTipWnd : public CWnd {
protected:
    static constexpr UINT_PTR c_showTimer = 100, c_watchTimer = 101;

    BOOL CreateTip(CWnd* parent);
    bool TakeCursorPoint();  // false: the cursor rests where it was last time
    BOOL GetWindowSize(CDC* dc, CSize* size);
    void PlaceWithin(CPoint corner, CSize size, const CRect& bounds);
    void Draw(CDC& dc, bool selected);
    CRect ScreenRect() const;  // of the monitor under the cursor

    afx_msg int OnMouseActivate(CWnd*, UINT, UINT) { return MA_NOACTIVATE; }
    DECLARE_MESSAGE_MAP()

    HWND m_owner = nullptr;
    CPoint m_point;
    CString m_title;
    CString m_text;
    CRect m_titleRect;
    CRect m_textRect;

private:
    IQxFont* m_fonts = nullptr;
    IQxColor* m_colors = nullptr;
};

// Appears when the cursor has rested. Its owner calls Show on every mouse move, and Hide.
class WIDGETRA_API CInfoTip : public CTipWnd {
public:
    static constexpr DWORD c_above = 1, c_corner = 2;  // centred above the cursor; top left corner at it

    BOOL Create(CWnd* parent, DWORD placement, int xOffset, int yOffset);
    void Show(const CString& title, const CString& text);
    void Show(IGetTipInfo* source, int param);                              // asked when the tip appears
    void ShowAt(CPoint screen, const CString& title, const CString& text);  // at once, for a key
    void Hide();

protected:
    void Appear();
    void SetPosition(CSize size);
    afx_msg void OnPaint();
    afx_msg void OnTimer(UINT_PTR timer);
    DECLARE_MESSAGE_MAP()

private:
    CSize m_offset;
    DWORD m_placement = 0;
    IGetTipInfo* m_source = nullptr;
    int m_param = 0;
};

// A tip that can be pinned, dragged and copied; it goes when the cursor leaves it.
class WIDGETRA_API CXInfoTip : public CTipWnd {
public:
    ~CXInfoTip() override;

    BOOL Create(CWnd* parent) { return CreateTip(parent); }
    void Show(const CString& title, const CString& text);
    void ShowAt(CPoint screen, const CString& title, const CString& text);  // at once and pinned, for a key
    void Hide();
    // The tip never has the focus, so its owner hands keys on: Escape closes it, the menu key opens its menu.
    bool TakeKey(const MSG& message);

protected:
    void SetPosition(CSize size);
    void SetShowDelay(int milliseconds) { m_showDelay = milliseconds; }
    void SetButtonInfo(int pinned);

    afx_msg void OnBtnTopMostClicked();
    afx_msg void OnBtnCloseClicked();
    afx_msg void OnCallBack();
    afx_msg void OnSelect();
    afx_msg void OnCopy();
    afx_msg void OnDestroy();
    afx_msg void OnMouseMove(UINT keys, CPoint point);
    afx_msg LRESULT OnNcHitTest(CPoint point);
    afx_msg void OnPaint();
    afx_msg void OnRButtonDown(UINT keys, CPoint point);
    afx_msg void OnTimer(UINT_PTR timer);
    DECLARE_MESSAGE_MAP()

private:
    void CreateButtons();
    void Appear();
    bool Covers(CPoint client) const { return m_titleRect.PtInRect(client) || m_textRect.PtInRect(client); }

    int m_showDelay = 50;
    CMFCButton m_close;
    CMFCButton m_pin;
    CMenu m_menu;
    bool m_isPinned = false;
    bool m_isSelected = false;
};
