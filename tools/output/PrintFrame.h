/*
 * Lets the user look at a rendered sheet, enlarge it and send it to a printer. The dialog shares
 * ownership of the rendered page and hosts a child view, which has its own copy of the picture and
 * its own zoom and scroll state. Printing goes to the shared page, not to the picture on the
 * screen.
 */
#pragma once

#include <memory>

#include "helpers/window/PlainDialog.h"
#include "platform/user/WheelSteps.h"
#include "tools/output/PrintedPage.h"

// Shows a page on a grey ground: whole, or enlarged with scroll bars.
class CPageView : public CWnd {
public:
    void SetPage(CxImage page);
    void SetZoom(int steps);  // 0: the whole page
    int Zoom() const { return m_zoom; }

private:
    CSize Extent() const;  // of the page with its margins
    void Arrange();
    void Scroll(int bar, UINT how);

    afx_msg void OnPaint();
    afx_msg void OnSize(UINT, int, int) { Arrange(); }
    afx_msg void OnHScroll(UINT how, UINT, CScrollBar*) { Scroll(SB_HORZ, how); }
    afx_msg void OnVScroll(UINT how, UINT, CScrollBar*) { Scroll(SB_VERT, how); }
    afx_msg BOOL OnMouseWheel(UINT, short delta, CPoint);
    DECLARE_MESSAGE_MAP()

    CxImage m_page;
    int m_zoom = 0;
    CWheelSteps m_wheel;
};

// The print preview.
class CPrintFrame : public CPlainDialog {
public:
    enum { IDD = 7107, c_printId = 101, c_largerId, c_smallerId, c_fitId, c_viewId };

    CPrintFrame() : CPlainDialog(IDD) {}
    // Destroys the window while m_view and m_page still exist: members are destroyed after this
    // body has run.
    ~CPrintFrame() override { DestroyWindow(); }

    void Show(std::shared_ptr<CPrintedPage> page, CWnd* owner);

private:
    void Fill() override;
    // IDOK, which Enter sends by default, leads to printing instead of the base class's handling,
    // which would end the dialog.
    void OnOK() override { OnPrint(); }
    void OnCancel() override;
    afx_msg void OnPrint();
    afx_msg void OnZoom(UINT id);
    afx_msg void OnSize(UINT, int, int) { PlaceView(); }
    void PlaceView();
    DECLARE_MESSAGE_MAP()

    std::shared_ptr<CPrintedPage> m_page;
    CPageView m_view;
};
