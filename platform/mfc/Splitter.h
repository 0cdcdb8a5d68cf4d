#pragma once

#include <vector>

#include "platform/mfc/View.h"

// Divides its area into rows and columns of panes, with bars between them that can be dragged.
class CSplitterWnd : public CWnd {
    DECLARE_DYNAMIC(CSplitterWnd)

public:
    // The window ends before the members that its messages use.
    ~CSplitterWnd() override { CSplitterWnd::DestroyWindow(); }

    struct CRowColInfo {
        int nMinSize = 0;    // smaller ones are hidden
        int nIdealSize = 0;  // what was asked for
        int nCurSize = -1;   // what it got; -1: not laid out yet
    };
    enum ESplitType { splitBox, splitBar, splitIntersection, splitBorder };  // painted: bars and the border

    BOOL CreateStatic(CWnd* parent, int rows, int columns, DWORD style = WS_CHILD | WS_VISIBLE,
                      UINT id = AFX_IDW_PANE_FIRST);
    virtual BOOL CreateView(int row, int column, const CRuntimeClass* view, SIZE size, CCreateContext* context);

    int GetRowCount() const { return m_nRows; }
    int GetColumnCount() const { return m_nCols; }
    void GetRowInfo(int row, int& current, int& minimum) const;
    void SetRowInfo(int row, int ideal, int minimum);
    void GetColumnInfo(int column, int& current, int& minimum) const;
    void SetColumnInfo(int column, int ideal, int minimum);
    CWnd* GetPane(int row, int column) const;
    int IdFromRowCol(int row, int column) const { return static_cast<int>(AFX_IDW_PANE_FIRST) + row * 16 + column; }
    BOOL IsChildPane(CWnd* window, int* row, int* column) const;
    virtual CWnd* GetActivePane(int* row = nullptr, int* column = nullptr);
    virtual void SetActivePane(int row, int column, CWnd* window = nullptr);
    virtual void RecalcLayout();

protected:
    // Parts under the mouse: the bars below rows and those right of columns, counted on.
    enum HitTestValue { noHit = 0, vSplitterBar1 = 101, hSplitterBar1 = 201 };

    virtual void OnDrawSplitter(CDC* dc, ESplitType type, const CRect& rect);  // no context: only invalidate
    virtual void OnInvertTracker(const CRect& rect);                           // the line that follows the mouse
    virtual int HitTest(CPoint point) const;
    virtual void GetHitRect(int hit, CRect& rect);
    virtual void SetSplitCursor(int hit);
    virtual void StartTracking(int hit);
    virtual void StopTracking(BOOL accept);
    virtual void TrackRowSize(int y, int row);
    virtual void TrackColumnSize(int x, int column);
    void GetInsideRect(CRect& rect) const;

    BOOL OnCommand(WPARAM wParam, LPARAM lParam) override;
    BOOL OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* result) override;
    afx_msg void OnPaint();
    afx_msg BOOL OnEraseBkgnd(CDC*) { return TRUE; }
    afx_msg void OnSize(UINT type, int cx, int cy);
    afx_msg void OnMouseMove(UINT keys, CPoint point);
    afx_msg void OnLButtonDown(UINT keys, CPoint point);
    afx_msg void OnLButtonUp(UINT keys, CPoint point);
    afx_msg void OnKeyDown(UINT key, UINT repeat, UINT flags);
    afx_msg void OnCaptureChanged(CWnd* window);
    afx_msg BOOL OnSetCursor(CWnd* window, UINT hitTest, UINT message);
    DECLARE_MESSAGE_MAP()

    int m_nRows = 0, m_nCols = 0;
    int m_nMaxRows = 0, m_nMaxCols = 0;
    int m_cxSplitter = 7, m_cySplitter = 7;        // what the mouse can take
    int m_cxSplitterGap = 7, m_cySplitterGap = 7;  // between panes
    int m_cxBorder = 2, m_cyBorder = 2;
    int m_cxBorderShare = 0, m_cyBorderShare = 0;
    // One slot more than there are rows or columns: a hidden one keeps its size behind the visible ones.
    std::vector<CRowColInfo> m_pRowInfo, m_pColInfo;

    BOOL m_bTracking = FALSE;
    CRect m_rectTracker, m_rectLimit;
    int m_htTrack = noHit;
};
