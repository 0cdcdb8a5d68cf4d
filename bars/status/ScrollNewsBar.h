#pragma once

#include <functional>

#include "bars/status/IndexPanels.h"
#include "bars/status/NewsTrack.h"
#include "platform/mfc/Dialog.h"

class IQxScrollNews;

// The news that run through the status bar, or through a floating frame: along one line, or as a column of lines.
// What the user changes goes into the settings at once.
class CScrollNewsBar : public CDialog {
public:
    // `formChanged`: it was docked or set afloat, or changed between line and column.
    CScrollNewsBar(const CIndexPanels& indices, std::function<void()> formChanged);
    BOOL Create(CWnd* parent) { return CDialog::Create(104, parent); }

    bool IsFixed() const { return m_isFixed; }
    bool IsMultiLine() const { return m_isMultiLine; }
    void LoadLook();
    void RedrawTitleStrip();

private:
    struct Item {
        CString text, address;
    };
    struct Areas {
        CRect grip, scroll, menu;
    };
    struct Placed {
        int item;
        CRect rect;
    };

    void LoadItems();
    void MeasureItems();
    Areas LayoutAreas() const;
    std::vector<Placed> PlaceItems() const;
    const Item* HitItem(CPoint point) const;
    void Step();
    bool IsLineCentred() const;
    void Open(CPoint point);
    void ShowMenu(CPoint point);
    void ChangeForm(bool isFixed, bool isMultiLine);
    void EditLook();
    void DrawHandles(CDC& dc, const Areas& areas) const;

    BOOL OnInitDialog() override;
    void OnOK() override {}
    void OnCancel() override {}
    afx_msg void OnPaint();
    afx_msg BOOL OnEraseBkgnd(CDC*) { return TRUE; }
    afx_msg void OnSize(UINT, int, int) { Invalidate(FALSE); }
    afx_msg void OnTimer(UINT_PTR id);
    afx_msg BOOL OnSetCursor(CWnd* window, UINT hit, UINT message);
    afx_msg void OnMouseMove(UINT flags, CPoint point);
    afx_msg void OnLButtonDown(UINT flags, CPoint point);
    afx_msg void OnLButtonUp(UINT flags, CPoint point);
    afx_msg void OnLButtonDblClk(UINT flags, CPoint point);
    afx_msg void OnRButtonUp(UINT, CPoint point) { ShowMenu(point); }
    DECLARE_MESSAGE_MAP()

    const CIndexPanels& m_indices;
    const std::function<void()> m_formChanged;
    IQxScrollNews* m_settings = nullptr;
    bool m_isFixed = true, m_isMultiLine = false;
    COLORREF m_background = 0, m_textColor = 0;
    std::vector<Item> m_items;
    CNewsTrack m_track;
    uint64_t m_restsUntil = 0;
    CPoint m_dragPoint;  // while it has the mouse
    bool m_wasDragged = false;
};
