#pragma once

#include <memory>
#include <vector>

#include "controls/VGridTypes.h"
#include "controls/Widgetra.h"

class CVGridColumns;
class CVirtualGridCtrl;

class WIDGETRA_API CVGridColumn : public CObject {
    DECLARE_DYNCREATE(CVGridColumn)

public:
    static constexpr int c_widest = 10000;

    explicit CVGridColumn(CVGridColumns* owner = nullptr) : m_owner(owner) {}
    CVGridColumn(const CVGridColumn&) = default;
    CVGridColumn& operator=(const CVGridColumn& other) { return m_is = other.m_is, *this; }

    virtual void SetWidth(int width);
    virtual void SetVisible(bool visible) { Set(m_is.visible, visible); }
    virtual void SetReadOnly(bool readOnly);
    virtual void SetMaxLength(int length) { Set(m_is.maxLength, length); }
    virtual void SetEditStyle(VGridEditStyle style) { Set(m_is.editStyle, style); }
    virtual void SetEditMask(const CString& mask) { Set(m_is.editMask, mask); }
    virtual void SetCaption(const CString& caption) { Set(m_is.caption, caption); }
    virtual void Changed(int allItems = 0);

    // A width outside the new bounds stays until it is set again.
    void SetMinWidth(int width);
    void SetMaxWidth(int width);
    void SetAlignment(int alignment) { Set(m_is.alignment, alignment); }
    void SetAlignEdit(bool on) { Set(m_is.alignEdit, on); }
    void SetWantReturns(bool on) { Set(m_is.wantReturns, on); }
    void SetWordWrap(bool on) { Set(m_is.wordWrap, on); }
    void SetCheckKind(GridCheckKind kind) { Set(m_is.checkKind, kind); }
    void SetTabStop(bool on) { Set(m_is.tabStop, on); }
    void SetFixedSize(bool on) { m_is.fixedSize = on; }
    void SetAllowClick(bool on) { m_is.allowClick = on; }
    void SetPickList(const CStringArray& list) { m_is.pickList = list; }

    const CString& GetCaption() const { return m_is.caption; }
    int GetWidth() const { return m_is.visible ? m_is.width : 0; }
    int GetStoredWidth() const { return m_is.width; }  // also while it is invisible
    int GetMinWidth() const { return m_is.minWidth; }
    int GetMaxWidth() const { return m_is.maxWidth; }
    bool GetFixedSize() const { return m_is.fixedSize; }
    int GetMaxLength() const { return m_is.maxLength; }
    int GetAlignment() const { return m_is.alignment; }
    bool GetAlignEdit() const { return m_is.alignEdit; }
    int GetEditAlignment() const { return m_is.alignEdit ? m_is.alignment : 0; }
    bool GetReadOnly() const { return m_is.readOnly; }
    bool GetWantReturns() const { return m_is.wantReturns; }
    bool GetWordWrap() const { return m_is.wordWrap; }
    VGridEditStyle GetEditStyle() const { return m_is.editStyle; }
    const CString& GetEditMask() const { return m_is.editMask; }
    GridCheckKind GetCheckKind() const { return m_is.checkKind; }
    bool GetTabStop() const { return m_is.tabStop; }
    bool GetVisible() const { return m_is.visible; }
    bool GetAllowClick() const { return m_is.allowClick; }
    void GetPickList(CStringArray& list) const { list = m_is.pickList; }
    int GetPickListCount() const { return static_cast<int>(m_is.pickList.GetSize()); }
    bool IsPickListStored() const { return GetPickListCount() > 0; }

    int GetIndex() const;  // -1: in no collection
    CVirtualGridCtrl* GetGrid() const;
    CVGridHeaderSection* GetTitle() const;

private:
    friend class CVGridColumns;

    template <class T>
    void Set(T& property, const T& value) {
        if (property == value)
            return;
        property = value;
        Changed();
    }

    CVGridColumns* m_owner;
    struct Properties {
        CString caption;
        int width = 64, minWidth = 0, maxWidth = c_widest;
        bool fixedSize = false;
        int maxLength = 0;
        int alignment = vgrid::AlignLeft;
        bool readOnly = false, wantReturns = false, wordWrap = false;
        VGridEditStyle editStyle = VGridEditStyle::Simple;
        CString editMask;
        GridCheckKind checkKind = GridCheckKind::None;
        bool tabStop = true, visible = true;
        CStringArray pickList;
        bool allowClick = true, alignEdit = false;
    } m_is;
};

class WIDGETRA_API CVGridColumns : public CObject {
public:
    explicit CVGridColumns(CVirtualGridCtrl* grid = nullptr) : m_grid(grid) {}
    CVGridColumns(const CVGridColumns& other) : CVGridColumns() { *this = other; }
    CVGridColumns& operator=(const CVGridColumns& other);

    virtual void Update(CVGridColumn* column);

    CVGridColumn* Add(const CVGridColumn& like = CVGridColumn());
    void RemoveAt(int index);
    void SetColumn(int index, CVGridColumn* column);  // takes it over, unless there is no such index
    CVGridColumn* operator[](int index) const { return m_columns.at(index).get(); }
    int GetSize() const { return static_cast<int>(m_columns.size()); }
    int GetUpperBound() const { return GetSize() - 1; }
    CVirtualGridCtrl* GetGrid() const { return m_grid; }

private:
    CVirtualGridCtrl* m_grid;
    std::vector<std::unique_ptr<CVGridColumn>> m_columns;
};

class WIDGETRA_API CVGridRows : public CObject {
public:
    explicit CVGridRows(CVirtualGridCtrl* grid = nullptr) : m_grid(grid) {}

    virtual void SetCount(int count);
    virtual void Change();
    void SetHeight(int height);
    void SetAutoHeight(bool on);

    int GetCount() const { return m_count; }
    int GetMaxCount() const;  // so that all rows together have a height that can be counted
    int GetHeight() const { return m_height; }
    bool GetAutoHeight() const { return m_autoHeight; }

private:
    int NeededHeight() const;
    int RoomForLines() const;

    CVirtualGridCtrl* m_grid;
    int m_count = 0;
    int m_height = 17;
    bool m_autoHeight = false;
};

// The leading columns, which do not scroll.
class WIDGETRA_API CVGridFixed : public CObject {
public:
    explicit CVGridFixed(CVirtualGridCtrl* grid = nullptr) : m_grid(grid) {}

    virtual void SetCount(int count);
    virtual void GridFontChanged(CFont*) {}
    virtual void GridColorChanged(COLORREF color);
    virtual void Change();
    void FontChange();
    void SetColor(COLORREF color);
    void SetGridColor(bool on);
    void SetGridFont(bool on);
    void SetFlat(bool on);
    void SetFont(CFont* font) { m_font = font; }

    int GetCount() const { return m_count; }
    COLORREF GetColor() const { return m_color; }
    bool GetGridColor() const { return m_gridColor; }
    CFont* GetFont() const { return m_font; }
    bool GetGridFont() const { return m_gridFont; }
    bool GetFlat() const { return m_flat; }
    bool IsColorStored() const { return !m_gridColor; }
    bool IsFontStored() const { return !m_gridFont; }

private:
    CVirtualGridCtrl* m_grid;
    int m_count = 0;
    COLORREF m_color = GetSysColor(COLOR_BTNFACE);
    bool m_gridColor = false;
    CFont* m_font = nullptr;
    bool m_gridFont = true;
    bool m_flat = true;
};
