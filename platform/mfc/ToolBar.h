/*
 * Declares a tool bar that holds its buttons as objects and leaves measuring, drawing and moving
 * to virtual methods of each button. Plain buttons are drawn by OnDraw, while a combo box button
 * holds a child control and leaves that method empty. The bar takes buttons by const reference and
 * owns the copies, so later changes must go through GetButton and not through the object that was
 * passed in.
 */
#pragma once

#include <memory>
#include <vector>

#include "platform/mfc/Controls.h"
#include "platform/mfc/Pane.h"

class CMFCToolBar;

// The low values tell the kind and the high bits the state, so both fit into one m_nStyle: a
// ticked check box is TBBS_CHECKBOX | TBBS_CHECKED, 0x0001'0002. TBBS_BUTTON is 0 and cannot be
// tested with &.
inline constexpr UINT TBBS_BUTTON = 0, TBBS_SEPARATOR = 1, TBBS_CHECKBOX = 2, TBBS_PRESSED = 0x0002'0000,
                      TBBS_CHECKED = 0x0001'0000, TBBS_DISABLED = 0x0004'0000;

// One button of a tool bar: a command with a picture, a text or both.
class CMFCToolBarButton : public CObject {
    DECLARE_DYNCREATE(CMFCToolBarButton)

public:
    CMFCToolBarButton() = default;
    CMFCToolBarButton(UINT id, int image, LPCSTR text = nullptr) : m_nID(id), m_image(image), m_strText(text) {}

    UINT m_nID = 0;
    UINT m_nStyle = TBBS_BUTTON;
    int m_image = -1;
    CString m_strText;

    const CRect& Rect() const { return m_rect; }
    // Virtual, so that copying through a base reference keeps the real type. A derived button that
    // does not override it is cut down to a plain one.
    virtual std::unique_ptr<CMFCToolBarButton> Clone() const { return std::make_unique<CMFCToolBarButton>(*this); }
    virtual SIZE OnCalculateSize(CDC* dc, const CSize& defaultSize, BOOL horizontal);
    virtual void OnDraw(CDC* dc, const CRect& rect, HIMAGELIST images, BOOL highlighted);
    virtual void OnMove() {}
    virtual void OnChangeParentWnd(CWnd* parent) { m_parent = parent; }
    virtual HWND GetHwnd() const { return nullptr; }

protected:
    friend class CMFCToolBar;

    CRect m_rect;
    // Not owned; the button never deletes it.
    CWnd* m_parent = nullptr;
};

// A combo box in a tool bar. The bar's owner gets CBN_SELCHANGE and then the command.
class CMFCToolBarComboBoxButton : public CMFCToolBarButton {
    DECLARE_DYNCREATE(CMFCToolBarComboBoxButton)

public:
    CMFCToolBarComboBoxButton() = default;
    CMFCToolBarComboBoxButton(UINT id, int image, DWORD style = CBS_DROPDOWNLIST, int width = 0)
        : CMFCToolBarButton(id, image), m_comboStyle(style), m_width(width) {}
    // Written out because m_combo is a unique_ptr and rules out the implicit copy; Clone depends
    // on this constructor.
    CMFCToolBarComboBoxButton(const CMFCToolBarComboBoxButton& other);

    INT_PTR AddItem(LPCSTR text, DWORD_PTR data = 0);
    BOOL SelectItem(int index, BOOL notify = TRUE);
    void RemoveAllItems();
    int GetCurSel() const { return m_selected; }
    // Counts the button's own list and not the control's, so the answer does not depend on a
    // window being there.
    INT_PTR GetCount() const { return static_cast<INT_PTR>(m_items.size()); }
    LPCSTR GetItem(int index = -1) const;  // -1: the selected one; null: none
    CComboBox* GetComboBox() { return m_combo.get(); }
    void SetCenterVert(BOOL center = TRUE) { m_center = center; }

    std::unique_ptr<CMFCToolBarButton> Clone() const override {
        return std::make_unique<CMFCToolBarComboBoxButton>(*this);
    }
    SIZE OnCalculateSize(CDC* dc, const CSize& defaultSize, BOOL horizontal) override;
    void OnDraw(CDC*, const CRect&, HIMAGELIST, BOOL) override {}
    void OnMove() override;
    void OnChangeParentWnd(CWnd* parent) override;
    // Null as long as there is no control.
    HWND GetHwnd() const override { return m_combo ? m_combo->m_hWnd : nullptr; }

private:
    friend class CMFCToolBar;

    struct Item {
        CString text;
        DWORD_PTR data;
    };
    std::vector<Item> m_items;
    std::unique_ptr<CComboBox> m_combo;
    DWORD m_comboStyle = CBS_DROPDOWNLIST;
    int m_width = 0;
    int m_selected = -1;
    BOOL m_center = FALSE;
};

class CMFCToolBar : public CBasePane {
    DECLARE_DYNCREATE(CMFCToolBar)

public:
    // The window ends before the members that its messages use.
    ~CMFCToolBar() override { CMFCToolBar::DestroyWindow(); }

    using CWnd::Create;
    // Declaring this overload hides those of CWnd, hence the using line before it.
    virtual BOOL Create(CWnd* parent, DWORD style = WS_CHILD | WS_VISIBLE | CBRS_TOP, UINT id = 0xE800);

    // The bar keeps a copy. -1: at the end.
    virtual int InsertButton(const CMFCToolBarButton& button, INT_PTR at = -1);
    virtual int InsertSeparator(INT_PTR at = -1);
    void RemoveAllButtons();
    int GetCount() const { return static_cast<int>(m_buttons.size()); }
    CMFCToolBarButton* GetButton(int index) const;
    int CommandToIndex(UINT id) const;
    // Only stores the handle: the list it replaces is not destroyed, and nothing is laid out or
    // repainted.
    void SetImages(HIMAGELIST images) { m_images = images; }
    // A locked bar cannot be changed by the user.
    void SetLocked(BOOL locked = TRUE) { m_isLocked = locked; }
    BOOL IsLocked() const { return m_isLocked; }

    void AdjustLayout() override;
    CSize CalcFixedLayout(BOOL stretch, BOOL horizontal) override;
    void OnUpdateCmdUI(CFrameWnd* target, BOOL disableIfNoHandler) override;

protected:
    // The index goes on unchecked, so GetButton has to accept whatever HitTest answers for a miss.
    CMFCToolBarButton* ButtonAt(CPoint point) const { return GetButton(HitTest(point)); }
    BOOL OnCommand(WPARAM wParam, LPARAM lParam) override;
    afx_msg void OnPaint();
    // TRUE tells Windows that the background is done, which avoids flicker but leaves OnPaint to
    // cover the whole client area.
    afx_msg BOOL OnEraseBkgnd(CDC*) { return TRUE; }
    afx_msg void OnSize(UINT type, int cx, int cy);
    afx_msg void OnMouseMove(UINT keys, CPoint point);
    afx_msg void OnMouseLeave();
    afx_msg void OnLButtonDown(UINT keys, CPoint point);
    afx_msg void OnLButtonUp(UINT keys, CPoint point);
    afx_msg void OnDestroy();
    DECLARE_MESSAGE_MAP()

private:
    int HitTest(CPoint point) const;
    void SetHot(int index);
    CSize Arrange(BOOL horizontal, BOOL apply);

    // Held by pointer, so a button keeps its address when the vector grows.
    std::vector<std::unique_ptr<CMFCToolBarButton>> m_buttons;
    HIMAGELIST m_images = nullptr;
    // -1 matches no index of m_buttons, so a new bar starts with nothing hot or pressed.
    int m_hot = -1;
    int m_pressed = -1;
    BOOL m_isLocked = FALSE;
};
