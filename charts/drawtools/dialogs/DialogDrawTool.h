/*
 * Declares a palette window that paints its own cells and takes clicks and hovering from the mouse
 * messages directly. The manager is held by reference, so it has to outlive the palette.
 */
#pragma once

#include "charts/drawtools/DrawToolMgr.h"
#include "platform/mfc/CommonControls.h"
#include "platform/mfc/Dialog.h"

// The palette: a cell for each tool, numbered as ToolType, and three more. Closing only hides it.
class CDialogDrawTool : public CDialog {
public:
    enum { IDD = 4005 };
    // The extra cells start at TOOL_END, so they follow the tool numbers without a gap. 0 is kept
    // for no cell, so a tool numbered 0 could not be told from it.
    enum Cell { noCell = 0, plainCursor = TOOL_END, deleteCell, saveCell };

    explicit CDialogDrawTool(CDrawToolMgr& manager) : m_manager(manager) {}
    ~CDialogDrawTool() override;

    static CRect CellRect(int cell);
    void Open(HWND chart, CPoint corner);
    void FollowChart(bool visible);
    void RefreshCells(const CDrawToolMgr::PaletteState& state);
    BOOL PreTranslateMessage(MSG* message) override;

private:
    BOOL OnInitDialog() override;
    // Empty on purpose: the inherited handler would end the dialog when Enter is pressed.
    void OnOK() override {}
    void OnCancel() override;
    void LoadImages();
    void FitToCells();
    bool IsOn(int cell) const;
    void Hover(int cell);

    afx_msg BOOL OnEraseBkgnd(CDC*) { return TRUE; }
    afx_msg void OnPaint();
    afx_msg void OnLButtonDown(UINT flags, CPoint point);
    afx_msg void OnLButtonDblClk(UINT flags, CPoint point);
    afx_msg void OnMouseMove(UINT flags, CPoint point);
    afx_msg void OnMouseLeave() { Hover(noCell); }
    DECLARE_MESSAGE_MAP()

    CDrawToolMgr& m_manager;
    HWND m_chart = nullptr;
    CDrawToolMgr::PaletteState m_state;
    bool m_bShown = false;  // the user wants it
    int m_nHovered = noCell;
    CImageList m_icons, m_frame;
    CToolTipCtrl m_tips;
};
