#pragma once

#include <memory>
#include <vector>

#include "controls/VGridTypes.h"
#include "controls/Widgetra.h"

class CVGridColumn;
class CVGridHeader;
class CVirtualGridCtrl;

// The titles of one level under one parent. The leaves of the whole tree belong to the columns, in their order.
class WIDGETRA_API CVGridHeaderSections : public CObject {
public:
    explicit CVGridHeaderSections(CVGridHeader* header = nullptr, CVGridHeaderSection* parent = nullptr);
    CVGridHeaderSections(const CVGridHeaderSections& other);
    CVGridHeaderSections& operator=(const CVGridHeaderSections& other);
    ~CVGridHeaderSections() override;

    virtual void Update(CVGridHeaderSection* section);
    virtual CVGridHeader* GetOwner() const;

    CVGridHeaderSection* Add();
    void SetSection(int index, CVGridHeaderSection* section);  // takes it over
    CVGridHeaderSection* GetSection(int index) const { return m_sections.at(index).get(); }
    CVGridHeaderSection* GetSection(int col, int level) const;  // level -1: the leaf
    CVGridHeaderSection* GetParent() const { return m_parent; }
    int GetSize() const { return static_cast<int>(m_sections.size()); }
    int GetUpperBound() const { return GetSize() - 1; }
    int GetMaxLevel() const;
    int GetMaxColumn() const;
    int GetWidth() const;

    CVGridHeaderSection* FindSection(int x, int y) const;
    CVGridHeaderSection* FindResizeSection(int x, int y) const;

private:
    friend class CVGridHeader;

    CVGridHeaderSection& Append();
    void UpdateColumnIndex(int& next);
    void LayOut(const CRect& rect, int levelHeight);
    void DropBeyond(int lastColumn);
    void FollowColumns(bool withCaptions);

    CVGridHeader* m_header;
    CVGridHeaderSection* m_parent;
    std::vector<std::unique_ptr<CVGridHeaderSection>> m_sections;
};

class WIDGETRA_API CVGridHeaderSection : public CObject {
public:
    explicit CVGridHeaderSection(CVGridHeaderSections* parentSections = nullptr) : m_parentSections(parentSections) {}
    CVGridHeaderSection(const CVGridHeaderSection& other) : CVGridHeaderSection() { *this = other; }
    CVGridHeaderSection& operator=(const CVGridHeaderSection& other);

    virtual void Changed(int /*allItems*/ = 0) {}

    CVGridHeaderSection* Add();
    void SetSections(const CVGridHeaderSections& sections) { m_sections = sections; }
    void SetCaption(const CString& caption);
    void SetAlignment(int alignment);
    void SetWordWrap(bool on);
    void SetWidth(int width);

    CVGridHeaderSections* GetSections() { return &m_sections; }
    CVGridHeaderSections* GetParentSections() const { return m_parentSections; }
    CVGridHeaderSection* GetParent() const { return m_parentSections ? m_parentSections->GetParent() : nullptr; }
    CVGridHeader* GetHeader() const { return m_parentSections ? m_parentSections->GetOwner() : nullptr; }
    const CString& GetCaption() const { return m_caption; }
    int GetAlignment() const { return m_alignment; }
    bool GetWordWrap() const { return m_wordWrap; }
    int GetWidth() const;
    int GetLevel() const { return GetParent() ? GetParent()->GetLevel() + 1 : 0; }
    int GetColumnIndex() const { return m_columnIndex; }  // of its last leaf
    int GetFirstColumnIndex() const;
    int GetResizeColumnIndex() const;
    bool GetFixedColumn() const;
    bool GetVisible() const;
    bool GetAllowClick() const;
    CRect GetBoundsRect() const;  // as scrolled
    bool IsSectionsStored() const { return m_sections.GetSize() > 0; }
    bool IsWidthStored() const { return !IsSectionsStored() && m_width != c_defaultWidth; }

private:
    friend class CVGridHeader;
    friend class CVGridHeaderSections;
    static constexpr int c_defaultWidth = 64;

    CVirtualGridCtrl* Grid() const;
    CVGridColumn* Column(int index) const;
    CRect ResizeZone() const;

    CVGridHeaderSections m_sections{nullptr, this};
    CVGridHeaderSections* m_parentSections;
    CString m_caption;
    int m_width = c_defaultWidth;
    int m_alignment = vgrid::AlignLeft;
    bool m_wordWrap = false;
    CRect m_bounds{0, 0, 0, 0};  // before scrolling
    int m_columnIndex = 0;
};

class WIDGETRA_API CVGridHeader : public CObject {
public:
    explicit CVGridHeader(CVirtualGridCtrl* grid = nullptr) : m_grid(grid) {}
    CVGridHeader(const CVGridHeader&) = delete;
    CVGridHeader& operator=(const CVGridHeader&) = delete;

    virtual void UpdateSections();
    virtual void GridFontChanged(CFont*) {}
    virtual void GridColorChanged(COLORREF) {}
    virtual void Change();
    void SynchronizeSections();

    // A synchronised header drops the leaves that have no column: make the columns first.
    void SetSections(const CVGridHeaderSections& sections);
    void SetSectionHeight(int height);
    void SetAutoHeight(bool on);
    void SetSynchronized(bool on);
    void SetAutoSynchronize(bool on);
    void SetFullSynchronizing(bool on);  // the leaves take caption and alignment of their columns, too
    void SetColor(COLORREF color);
    void SetGridColor(bool on);
    void SetFont(CFont* font);
    void SetGridFont(bool on);
    void SetImageList(CImageList* images);
    void SetFlat(bool on);

    CVirtualGridCtrl* GetGrid() const { return m_grid; }
    CVGridHeaderSections* GetSections() { return &m_sections; }
    int GetSectionHeight() const { return m_sectionHeight; }
    bool GetAutoHeight() const { return m_autoHeight; }
    bool GetSynchronized() const { return m_synchronized; }
    bool GetAutoSynchronize() const { return m_autoSynchronize; }
    bool GetFullSynchronizing() const { return m_fullSynchronizing; }
    COLORREF GetColor() const { return m_color; }
    bool GetGridColor() const { return m_gridColor; }
    CFont* GetFont() const { return m_font; }
    bool GetGridFont() const { return m_gridFont; }
    CImageList* GetImageList() const { return m_images; }
    bool GetFlat() const { return m_flat; }
    int GetHeight() const { return (GetMaxLevel() + 1) * m_sectionHeight; }
    int GetWidth() const { return m_sections.GetWidth(); }
    int GetMaxLevel() const { return m_sections.GetMaxLevel(); }
    int GetMaxColumn() const { return m_sections.GetMaxColumn(); }
    bool IsColorStored() const { return !m_gridColor; }
    bool IsFontStored() const { return !m_gridFont; }
    bool IsSectionsStored() const { return GetMaxLevel() > 0 || !m_fullSynchronizing || !m_synchronized; }

private:
    void SynchronizeAgain();

    CVirtualGridCtrl* m_grid;
    CVGridHeaderSections m_sections{this};
    int m_sectionHeight = 17;
    bool m_autoHeight = false;
    bool m_synchronized = true, m_autoSynchronize = true, m_fullSynchronizing = false;
    COLORREF m_color = GetSysColor(COLOR_BTNFACE);
    bool m_gridColor = false;
    CFont* m_font = nullptr;
    bool m_gridFont = true;
    CImageList* m_images = nullptr;
    bool m_flat = true;
};
