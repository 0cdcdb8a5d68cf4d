#pragma once

#include "controls/Widgetra.h"
#include "platform/mfc/DataTransfer.h"

class CGridCtrl;

// Shows the whole text of a cell that is too narrow for it, and hands all input on to what lies below.
class WIDGETRA_API CTitleTip : public CWnd {
public:
    void SetParentWnd(CWnd* parent) { m_parent = parent; }
    BOOL Create(CWnd* parent);
    void Show(CRect title, const char* text, int xOffset = 0, const RECT* hover = nullptr,
              const LOGFONT* font = nullptr, COLORREF textColor = CLR_DEFAULT, COLORREF backColor = CLR_DEFAULT);
    void Hide();

protected:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    void Paint();
    void SelectFont(CDC& dc);
    CWnd* WindowBelow(CPoint screen);
    void HandOn(UINT message, WPARAM keys, CPoint screen);

    static constexpr UINT_PTR c_watchTimer = 1;

    CWnd* m_parent = nullptr;
    CRect m_hover;  // on the screen
    CString m_text;
    CFont m_font;
    COLORREF m_textColor = 0, m_backColor = 0;
    DWORD m_lastPress = 0;
};

class WIDGETRA_API CGridDropTarget : public COleDropTarget {
public:
    BOOL Register(CWnd* window);

    DROPEFFECT OnDragEnter(CWnd* window, COleDataObject* data, DWORD keys, CPoint point) override;
    DROPEFFECT OnDragOver(CWnd* window, COleDataObject* data, DWORD keys, CPoint point) override;
    BOOL OnDrop(CWnd* window, COleDataObject* data, DROPEFFECT effect, CPoint point) override;
    void OnDragLeave(CWnd* window) override;
    DROPEFFECT OnDragScroll(CWnd* window, DWORD keys, CPoint point) override;

private:
    CGridCtrl* GridOf(CWnd* window) const;
};

// The header cell under the pointer while its row or column is moved. Keeps the pointer on that cell's line.
class CGridDragWnd : public CWnd {
public:
    ~CGridDragWnd() override { ClipCursor(nullptr); }
    BOOL Create(const CRect& rect, const CRect& bounds, CGridCtrl* grid, int row, int col, bool isRowDrag);

protected:
    void OnDraw(CDC* dc);
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    CGridCtrl* m_grid = nullptr;
    int m_row = 0, m_col = 0;
};

void RegisterGridClass(const char* name, UINT style, int systemColor);
inline DROPEFFECT DropEffectOfKeys(DWORD keys) {
    return keys & MK_CONTROL ? DROPEFFECT_COPY : DROPEFFECT_MOVE;
}
