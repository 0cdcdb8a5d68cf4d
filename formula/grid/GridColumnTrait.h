#pragma once

#include "platform/mfc/CommonControls.h"
#include "platform/mfc/Dc.h"

class CGridListCtrlEx;

inline const CPoint c_byKeyboard(-1, -1);  // the point of an edit that no click began
constexpr COLORREF c_unsetColor = static_cast<COLORREF>(-1);

enum ClickAnswer { c_noEdit, c_editCell, c_editKeepingSelection };

struct ColumnState {
    bool shown = true;
    int savedWidth = 0;  // these two: before it was hidden
    int savedPosition = -1;
    bool pinnedHidden = false;
    bool pinnedShown = false;
    bool sortable = true;
    bool editable = true;
    bool resizable = true;
    int minWidth = -1;  // -1: no limit
    int maxWidth = -1;
};

// A font that is in a device context from one stage of the drawing to a later one.
class CBorrowedFont {
public:
    void Select(HDC dc, const CFont& font);
    void Select(HDC dc, const LOGFONT& description);
    void Restore(HDC dc);

private:
    CFont m_created;
    HGDIOBJ m_replaced = nullptr;
};

// How the cells of a column are drawn, compared and edited. This one does none of it.
class CGridColumnTrait {
public:
    virtual ~CGridColumnTrait() = default;

    ColumnState& GetColumnState() { return m_state; }

    virtual void OnColumnInserted(CGridListCtrlEx&, int /*col*/) {}
    virtual void PaintCell(CGridListCtrlEx&, NMLVCUSTOMDRAW*, LRESULT& /*result*/) {}
    virtual int ClickOpensEditor(CGridListCtrlEx&, int /*row*/, int /*col*/, CPoint, bool /*doubleClick*/) {
        return c_noEdit;
    }
    virtual CWnd* BeginEditAt(CGridListCtrlEx& grid, int row, int col, CPoint) { return BeginEdit(grid, row, col); }
    virtual CWnd* BeginEdit(CGridListCtrlEx&, int /*row*/, int /*col*/) { return nullptr; }
    virtual void OnEditEnded() {}
    virtual int CompareTexts(const char*, const char*, bool /*ascending*/) { return 0; }
    virtual int CompareItems(const LVITEM& a, const LVITEM& b, bool ascending) {
        return CompareTexts(a.pszText, b.pszText, ascending);
    }
    virtual bool IsCellReadOnly(CGridListCtrlEx&, int /*row*/, int /*col*/, CPoint) { return !m_state.editable; }

private:
    ColumnState m_state;
};

// Texts with colours and a font of their own, which can be sorted.
class CGridColumnTraitText : public CGridColumnTrait {
public:
    void SetColors(COLORREF text, COLORREF back);
    void SetNumericSort(bool numeric) { m_numericSort = numeric; }

    void PaintCell(CGridListCtrlEx& grid, NMLVCUSTOMDRAW* draw, LRESULT& result) override;
    int CompareTexts(const char* a, const char* b, bool ascending) override;

    virtual bool GetCellFont(NMLVCUSTOMDRAW*, LOGFONT&) { return false; }
    virtual bool GetCellTextColor(NMLVCUSTOMDRAW*, COLORREF& color) { return TakeColor(m_textColor, color); }
    virtual bool GetCellBackColor(NMLVCUSTOMDRAW*, COLORREF& color) { return TakeColor(m_backColor, color); }
    virtual int GetEditHeight(CGridListCtrlEx& grid);
    virtual CRect GetEditRect(CGridListCtrlEx& grid, int row, int col);

    static bool TakeColor(COLORREF from, COLORREF& to);  // false: it is unset

private:
    bool DressCell(CGridListCtrlEx& grid, NMLVCUSTOMDRAW* draw);

    COLORREF m_textColor = c_unsetColor;
    COLORREF m_backColor = c_unsetColor;
    bool m_numericSort = false;

    CBorrowedFont m_font;  // these three: while a cell is drawn
    COLORREF m_replacedTextColor = c_unsetColor;
    COLORREF m_replacedBackColor = c_unsetColor;
};
