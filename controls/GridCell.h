/*
 * Gives a grid its cells in three layers. The base class holds the state word and the drawing, and
 * leaves the storage of the other attributes open. CGridCell stores them, with markers such as
 * CLR_DEFAULT for what was not set, and such gaps are filled from the default cell.
 * CGridDefaultCell ends that search by having no default cell of its own. Editing opens a window
 * through Edit, and OnEndEdit drops its handle again.
 */
#pragma once

#include <memory>

#include "controls/GridTypes.h"
#include "controls/Widgetra.h"

class CGridCtrl;

// A cell draws, measures, prints and edits itself; the grid tells it where. Its rectangles include their right and
// bottom edge.
class WIDGETRA_API CGridCellBase : public CObject {
    DECLARE_DYNAMIC(CGridCellBase)

public:
    CGridCellBase() = default;
    // Cells are copied by the virtual assignment below instead, which takes any kind of cell as
    // its source.
    CGridCellBase(const CGridCellBase&) = delete;
    virtual void operator=(const CGridCellBase& source);
    virtual void Reset() { m_state = 0; }

    virtual void SetText(const char* text) = 0;
    virtual void SetImage(int image) = 0;
    virtual void SetImageEx(int image) = 0;  // at the right
    virtual void SetData(LPARAM data) = 0;
    // Replaces the whole word; to change one flag, combine it with what GetState answers.
    virtual void SetState(DWORD state) { m_state = state; }
    virtual void SetFormat(DWORD format) = 0;
    virtual void SetTextClr(COLORREF color) = 0;
    virtual void SetBackClr(COLORREF color) = 0;
    virtual void SetSelectColor(COLORREF color) = 0;
    virtual void SetFont(const LOGFONT* font) = 0;
    virtual void SetMargin(UINT margin) = 0;
    virtual void SetGrid(CGridCtrl* grid) = 0;
    virtual void SetCoords(int row, int col) = 0;

    virtual const char* GetText() const = 0;
    virtual const char* GetTipText() const { return GetText(); }
    virtual int GetImage() const = 0;
    virtual int GetImageEx() const = 0;
    virtual LPARAM GetData() const = 0;
    virtual DWORD GetState() const { return m_state; }
    virtual DWORD GetFormat() const = 0;
    virtual COLORREF GetTextClr() const = 0;  // CLR_DEFAULT: ask the default cell
    virtual COLORREF GetBackClr() const = 0;
    virtual COLORREF GetSelectClr() const = 0;
    virtual const LOGFONT* GetFont() const = 0;
    virtual CFont* GetFontObject() const = 0;
    virtual CGridCtrl* GetGrid() const = 0;
    virtual CWnd* GetEditWnd() const = 0;
    virtual UINT GetMargin() const = 0;
    // May answer null, as a default cell does, so test the result before using it.
    virtual CGridCellBase* GetDefaultCell() const;
    COLORREF ShownTextClr() const;
    COLORREF ShownBackClr() const;
    CSize ImageSize(int image) const;  // empty when the grid has no such image

    virtual BOOL IsDefaultFont() const = 0;
    virtual BOOL IsEditing() const = 0;
    // This and the tests below answer the masked bits, not 1: compare them with zero, never with
    // TRUE. They ask the virtual GetState, so a class with a fixed state answers them correctly
    // too.
    BOOL IsFocused() const { return GetState() & GVIS_FOCUSED; }
    BOOL IsFixed() const { return GetState() & GVIS_FIXED; }
    BOOL IsFixedCol() const { return GetState() & GVIS_FIXEDCOL; }
    BOOL IsFixedRow() const { return GetState() & GVIS_FIXEDROW; }
    BOOL IsSelected() const { return GetState() & GVIS_SELECTED; }
    BOOL IsReadOnly() const { return GetState() & GVIS_READONLY; }
    BOOL IsModified() const { return GetState() & GVIS_MODIFIED; }
    BOOL IsDropHighlighted() const { return GetState() & GVIS_DROPHILITED; }

    virtual BOOL Draw(CDC* dc, int row, int col, CRect rect, BOOL erase = TRUE);
    virtual BOOL PrintCell(CDC* dc, int row, int col, CRect rect);
    virtual BOOL GetTextRect(RECT* rect);
    virtual BOOL GetTipTextRect(RECT* rect) { return GetTextRect(rect); }
    virtual CSize GetTextExtent(const char* text, CDC* dc = nullptr);
    virtual CSize GetCellExtent(CDC* dc);

    // A kind of cell that does not override this cannot be edited.
    virtual BOOL Edit(int /*row*/, int /*col*/, CRect, CPoint, UINT /*id*/, UINT /*key*/) { return FALSE; }
    virtual BOOL ValidateEdit(const char*) { return TRUE; }
    // EndEdit asks for the end of editing; OnEndEdit is told that it has ended.
    virtual void EndEdit() {}
    virtual void OnEndEdit() {}

    // Points count from the cell's corner.
    virtual void OnMouseEnter() {}
    virtual void OnMouseOver() {}
    virtual void OnMouseLeave() {}
    virtual void OnClick(CPoint) {}
    virtual void OnClickDown(CPoint) {}
    virtual void OnRClick(CPoint) {}
    virtual void OnDblClick(CPoint) {}
    virtual BOOL OnSetCursor();

private:
    COLORREF DrawBackground(CDC& dc, const CRect& rect, bool erase);
    void DrawSortArrow(CDC& dc, CRect& rect);
    void DrawImage(CDC& dc, int image, CPoint at);

    // Private, so derived cells reach it only through GetState, SetState and Reset.
    DWORD m_state = 0;
};

// The text cell, and the base of the other kinds.
class WIDGETRA_API CGridCell : public CGridCellBase {
    DECLARE_DYNCREATE(CGridCell)

public:
    // Marks a format or margin as not set. 0 could not serve, since it is a valid margin.
    static constexpr DWORD c_default = 0xFFFFFFFF;  // format and margin: the default cell's

    static const CRuntimeClass* GetThisClass() { return RUNTIME_CLASS(CGridCell); }
    CGridCell() = default;
    ~CGridCell() override;
    void operator=(const CGridCellBase& source) override { CGridCellBase::operator=(source); }
    // Needed beside the operator above, which is no copy assignment. The implicit one would be
    // deleted, because m_font cannot be copied, and would still be chosen for a CGridCell source.
    void operator=(const CGridCell& source) { CGridCellBase::operator=(source); }
    void Reset() override;

    void SetText(const char* text) override { m_own.text = text; }
    void SetImage(int image) override { m_own.image = image; }
    void SetImageEx(int image) override { m_own.extraImage = image; }
    void SetData(LPARAM data) override { m_own.data = data; }
    void SetFormat(DWORD format) override { m_own.format = format; }
    void SetTextClr(COLORREF color) override { m_own.textColor = color; }
    void SetBackClr(COLORREF color) override { m_own.backColor = color; }
    void SetSelectColor(COLORREF color) override { m_own.selectColor = color; }
    void SetFont(const LOGFONT* font) override;
    void SetMargin(UINT margin) override { m_own.margin = margin; }
    void SetGrid(CGridCtrl* grid) override { m_own.grid = grid; }
    // Ignored, since a text cell has no need of its place; kinds that do need it override this.
    void SetCoords(int, int) override {}

    // Points into the cell's own string, so it is good only until the text changes or the cell
    // goes.
    const char* GetText() const override { return m_own.text; }
    int GetImage() const override { return m_own.image; }
    int GetImageEx() const override { return m_own.extraImage; }
    LPARAM GetData() const override { return m_own.data; }
    DWORD GetFormat() const override;
    COLORREF GetTextClr() const override { return m_own.textColor; }
    COLORREF GetBackClr() const override { return m_own.backColor; }
    COLORREF GetSelectClr() const override { return m_own.selectColor; }
    const LOGFONT* GetFont() const override;
    CFont* GetFontObject() const override;
    CGridCtrl* GetGrid() const override { return m_own.grid; }
    // Finds only window objects that MFC already knows and makes no temporary one; without an
    // editor the answer is null.
    CWnd* GetEditWnd() const override { return CWnd::FromHandlePermanent(m_editor); }
    UINT GetMargin() const override;
    BOOL IsDefaultFont() const override { return !m_font; }
    // Asks Windows instead of trusting the handle: a null handle or one of a destroyed window
    // counts as not editing.
    BOOL IsEditing() const override { return ::IsWindow(m_editor); }

    BOOL Edit(int row, int col, CRect rect, CPoint point, UINT id, UINT key) override;
    void EndEdit() override;
    // The editor frees itself, so only the handle is dropped. Kept longer, it could come to name
    // another window, as Windows uses handles again.
    void OnEndEdit() override { m_editor = nullptr; }

protected:
    // The place for a derived cell to bring its own kind of editor while it keeps Edit as it is.
    virtual CWnd* CreateEditor(int row, int col, const CRect& rect, UINT id, UINT key);

    HWND m_editor = nullptr;  // deletes itself

private:
    struct Attributes {
        CString text;
        LPARAM data = 0;
        int image = -1, extraImage = -1;
        DWORD format = c_default, margin = c_default;
        COLORREF textColor = CLR_DEFAULT, backColor = CLR_DEFAULT, selectColor = CLR_DEFAULT;
        CGridCtrl* grid = nullptr;
    };
    // The record is plain data, while a font object takes a GDI handle. Making it late keeps cells
    // that are never drawn from using one up.
    struct OwnFont {
        LOGFONT record;
        CFont object;  // made when first asked for
    };

    Attributes m_own;
    // Null means that the cell uses the default cell's font, which is what IsDefaultFont tests.
    std::unique_ptr<OwnFont> m_font;
};

// Holds what the cells of one kind of position leave open.
class WIDGETRA_API CGridDefaultCell : public CGridCell {
    DECLARE_DYNCREATE(CGridDefaultCell)

public:
    CGridDefaultCell();

    // One default cell serves many places, so its state is constant and the setters for state and
    // data below do nothing.
    DWORD GetState() const override { return GVIS_READONLY; }
    void SetState(DWORD) override {}
    void SetData(LPARAM) override {}
    void SetFont(const LOGFONT* font) override;  // margin, width and height follow it
    // Ends the search for an attribute; a default cell that named itself here would send it round
    // in a circle.
    CGridCellBase* GetDefaultCell() const override { return nullptr; }

    int GetWidth() const { return m_width; }
    int GetHeight() const { return m_height; }
    void SetWidth(int width) { m_width = width; }
    void SetHeight(int height) { m_height = height; }

private:
    int m_width = 40;
    int m_height = 20;
};
