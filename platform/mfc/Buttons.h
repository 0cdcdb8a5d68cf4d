#pragma once

#include "platform/mfc/CommonControls.h"

// A button that draws itself: face colour, a picture left of its text, a tip. It is put upon a "Button".
class CMFCButton : public CButton {
    DECLARE_DYNAMIC(CMFCButton)

public:
    enum FlatStyle { BUTTONSTYLE_3D, BUTTONSTYLE_FLAT, BUTTONSTYLE_SEMIFLAT, BUTTONSTYLE_NOBORDERS };

    ~CMFCButton() override;

    FlatStyle m_nFlatStyle = BUTTONSTYLE_3D;  // flat: an edge only under the pointer
    BOOL m_bTransparent = FALSE;              // the parent's brush instead of the face
    BOOL m_bDrawFocus = TRUE;

    void SetFaceColor(COLORREF color, BOOL redraw = TRUE);
    COLORREF GetFaceColor() const { return m_face; }
    void SetTextColor(COLORREF color);
    // Null: none. With autoDestroy the picture is the button's from now on.
    void SetImage(HICON icon, BOOL autoDestroy = TRUE);
    void SetImage(HBITMAP bitmap, BOOL autoDestroy = TRUE);
    void SetTooltip(LPCSTR text);
    void SetMouseCursorHand();

    void DrawItem(DRAWITEMSTRUCT* item) override;

protected:
    virtual void OnDraw(CDC* dc, const CRect& rect, UINT state);  // what stands on the face
    bool IsHighlighted() const { return m_isHot; }

    void PreSubclassWindow() override;
    BOOL PreCreateWindow(CREATESTRUCT& create) override;
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;

    COLORREF m_text = CLR_INVALID;

private:
    void DropImage();
    void FollowPointer(UINT message, WPARAM wParam, LPARAM lParam);

    COLORREF m_face = CLR_INVALID;
    HICON m_icon = nullptr;
    HBITMAP m_bitmap = nullptr;
    BOOL m_ownsImage = FALSE;
    HCURSOR m_cursor = nullptr;
    CString m_tipText;
    CToolTipCtrl m_tip;
    bool m_isHot = false;
};

// An underlined text; the parent gets BN_CLICKED.
class CMFCLinkCtrl : public CMFCButton {
    DECLARE_DYNAMIC(CMFCLinkCtrl)

public:
    CMFCLinkCtrl();

protected:
    void OnDraw(CDC* dc, const CRect& rect, UINT state) override;
};

// Shows a colour and drops a palette. The parent gets BN_CLICKED after a colour was chosen.
class CMFCColorButton : public CMFCButton {
    DECLARE_DYNAMIC(CMFCColorButton)

public:
    COLORREF GetColor() const { return m_color; }
    void SetColor(COLORREF color);
    void EnableOtherButton(LPCSTR label) { m_other = label; }  // below the palette; leads to the colour dialog

protected:
    void OnDraw(CDC* dc, const CRect& rect, UINT state) override;
    afx_msg BOOL OnClicked();
    DECLARE_MESSAGE_MAP()

private:
    COLORREF m_color = 0;
    CString m_other;
};
