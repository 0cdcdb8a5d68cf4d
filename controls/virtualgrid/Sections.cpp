/*
 * Keeps the header as a tree: a section owns a collection of further sections, and one without any
 * stands for a grid column. UpdateColumnIndex numbers the tree from left to right, and these
 * numbers link a section to its column, so they must be right before FollowColumns, DropBeyond and
 * LayOut use them. LayOut stores rectangles without the scroll position, which GetBoundsRect adds
 * on request. A group gets its width from the sections under it.
 */
#include <algorithm>
#include <ranges>

#include "controls/virtualgrid/Common.h"

using namespace vgrid;

// --- The sections under one parent ---

CVGridHeaderSections::CVGridHeaderSections(CVGridHeader* header, CVGridHeaderSection* parent)
    : m_header(header), m_parent(parent) {}

// The copy takes over the sections, but not the header or the parent of the other one.
CVGridHeaderSections::CVGridHeaderSections(const CVGridHeaderSections& other) : CVGridHeaderSections() {
    *this = other;
}

CVGridHeaderSections::~CVGridHeaderSections() = default;

// The other one may be a part of this tree.
CVGridHeaderSections& CVGridHeaderSections::operator=(const CVGridHeaderSections& other) {
    // Copied in full before the old sections go, since these may own what is being read. Assigning
    // a section leads back here for the level below it.
    std::vector<std::unique_ptr<CVGridHeaderSection>> copies;
    for (const auto& section : other.m_sections)
        *copies.emplace_back(std::make_unique<CVGridHeaderSection>(this)) = *section;
    m_sections = std::move(copies);
    return *this;
}

CVGridHeader* CVGridHeaderSections::GetOwner() const {
    // m_header counts only where there is no parent; further down the way leads up through the
    // parent section.
    return m_parent ? m_parent->GetHeader() : m_header;
}

void CVGridHeaderSections::Update(CVGridHeaderSection*) {
    if (CVGridHeader* header = GetOwner())
        header->Change();
}

CVGridHeaderSection& CVGridHeaderSections::Append() {
    return *m_sections.emplace_back(std::make_unique<CVGridHeaderSection>(this));
}

CVGridHeaderSection* CVGridHeaderSections::Add() {
    CVGridHeaderSection* section = &Append();
    Update(section);
    return section;
}

void CVGridHeaderSections::SetSection(int index, CVGridHeaderSection* section) {
    if (GetSection(index) == section || !section)
        return;
    // The collection takes ownership, and the section that stood at this index is destroyed with
    // all below it. The index must exist, and nothing else may still own the new section.
    section->m_parentSections = this;
    m_sections[index].reset(section);
}

// Searches depth first for a section numbered col or higher; level -1 asks for one without
// children. A group bears the number of its last column, so one over columns 2 to 4 has 4 and is
// found for column 3 as well.
CVGridHeaderSection* CVGridHeaderSections::GetSection(int col, int level) const {
    for (const auto& section : m_sections) {
        const bool isOnLevel = level == -1 ? !section->IsSectionsStored() : section->GetLevel() == level;
        if (isOnLevel && section->m_columnIndex >= col)
            return section.get();
        if (CVGridHeaderSection* below = section->m_sections.GetSection(col, level))
            return below;
    }
    return nullptr;
}

int CVGridHeaderSections::GetMaxLevel() const {
    int level = 0;
    for (const auto& section : m_sections)
        level = std::max({level, section->GetLevel(), section->m_sections.GetMaxLevel()});
    return level;
}

int CVGridHeaderSections::GetMaxColumn() const {
    return m_sections.empty() ? 0 : m_sections.back()->m_columnIndex;
}

int CVGridHeaderSections::GetWidth() const {
    int width = 0;
    for (const auto& section : m_sections)
        width += section->GetWidth();
    return width;
}

CVGridHeaderSection* CVGridHeaderSections::FindSection(int x, int y) const {
    for (const auto& section : m_sections) {
        // The rectangle of a group covers its own level only, so a point further down is left to
        // its children.
        if (section->GetVisible() && section->GetBoundsRect().PtInRect({x, y}))
            return section.get();
        if (CVGridHeaderSection* below = section->m_sections.FindSection(x, y))
            return below;
    }
    return nullptr;
}

CVGridHeaderSection* CVGridHeaderSections::FindResizeSection(int x, int y) const {
    // From right to left, because edges can coincide: a section shrunk to nothing shares its edge
    // with the one before it, and has to be found first to be widened again.
    for (const auto& section : std::views::reverse(m_sections)) {
        if (!section->GetVisible())
            continue;
        if (section->ResizeZone().PtInRect({x, y})) {
            const CVGridColumn* column = section->Column(section->GetResizeColumnIndex());
            const bool isRigid = !section->Grid()->GetColumnsSizing() || (column && column->GetFixedSize());
            // An edge that cannot be dragged ends the search, so that no neighbour is resized in
            // its place.
            return isRigid ? nullptr : section.get();
        }
        if (CVGridHeaderSection* below = section->m_sections.FindResizeSection(x, y))
            return below;
    }
    return nullptr;
}

void CVGridHeaderSections::UpdateColumnIndex(int& next) {
    for (const auto& section : m_sections) {
        if (section->IsSectionsStored())
            section->m_sections.UpdateColumnIndex(next);
        else
            ++next;
        // Counted from 0, a single section, a group of two and another single one get 0, then 1
        // and 2 with 2 for the group itself, then 3.
        section->m_columnIndex = next - 1;
    }
}

void CVGridHeaderSections::LayOut(const CRect& rect, int levelHeight) {
    int x = rect.left;
    for (const auto& section : m_sections) {
        const int right = x + section->GetWidth(), below = rect.top + levelHeight;
        // A section without children reaches the bottom: in a header 40 high with levels of 20 it
        // fills 0 to 40, while a group takes 0 to 20 and leaves 20 to 40 to its children.
        section->m_bounds = CRect(x, rect.top, right, section->IsSectionsStored() ? below : rect.bottom);
        section->m_sections.LayOut(CRect(x, below, right, rect.bottom), levelHeight);
        x = right;
    }
}

void CVGridHeaderSections::DropBeyond(int lastColumn) {
    // Children first: a group that loses them all then counts as a plain section, and its old
    // number, being too high, removes it too. A group that keeps some holds its old number until
    // UpdateColumnIndex runs again.
    for (const auto& section : m_sections)
        section->m_sections.DropBeyond(lastColumn);
    std::erase_if(m_sections,
                  [&](const auto& one) { return !one->IsSectionsStored() && one->m_columnIndex > lastColumn; });
}

void CVGridHeaderSections::FollowColumns(bool withCaptions) {
    for (const auto& section : m_sections) {
        section->m_sections.FollowColumns(withCaptions);
        const CVGridColumn* column = section->Column(section->m_columnIndex);
        if (section->IsSectionsStored() || !column)
            continue;
        section->m_width = column->GetWidth();
        if (withCaptions) {
            // Written straight to the fields, since the setters would call Changed for each
            // section.
            section->m_caption = column->GetCaption();
            section->m_alignment = column->GetAlignment();
        }
    }
}

// --- One section ---

CVGridHeaderSection& CVGridHeaderSection::operator=(const CVGridHeaderSection& other) {
    // The number, the rectangle and the place in the tree are not copied, as they depend on where
    // this section stands.
    m_caption = other.m_caption;
    m_width = other.m_width;
    m_alignment = other.m_alignment;
    m_wordWrap = other.m_wordWrap;
    m_sections = other.m_sections;
    return *this;
}

CVirtualGridCtrl* CVGridHeaderSection::Grid() const {
    return GetHeader() ? GetHeader()->GetGrid() : nullptr;
}

CVGridColumn* CVGridHeaderSection::Column(int index) const {
    return Grid() ? Grid()->GetColumn(index) : nullptr;
}

CVGridHeaderSection* CVGridHeaderSection::Add() {
    return m_sections.Add();
}

void CVGridHeaderSection::SetCaption(const CString& caption) {
    if (Store(m_caption, caption))
        Changed();
}

void CVGridHeaderSection::SetAlignment(int alignment) {
    if (Store(m_alignment, alignment))
        Changed();
}

void CVGridHeaderSection::SetWordWrap(bool on) {
    if (Store(m_wordWrap, on))
        Changed();
}

void CVGridHeaderSection::SetWidth(int width) {
    if (width < 0 || width == m_width)
        return;
    if (!Grid() || Column(m_columnIndex) || !IsSectionsStored()) {
        m_width = width;
        return;
    }
    CVGridHeaderSection* last = m_sections.GetSection(m_sections.GetUpperBound());
    last->SetWidth(width + last->m_width - m_width);
}

int CVGridHeaderSection::GetWidth() const {
    if (IsSectionsStored())
        return m_sections.GetWidth();
    const CVGridColumn* column = Column(m_columnIndex);
    return column ? column->GetWidth() : m_width;
}

int CVGridHeaderSection::GetFirstColumnIndex() const {
    return IsSectionsStored() ? m_sections.GetSection(0)->GetFirstColumnIndex() : m_columnIndex;
}

int CVGridHeaderSection::GetResizeColumnIndex() const {
    // Dragging the right edge of a group resizes the last of its columns that is in sight.
    for (int i = m_sections.GetUpperBound(); i >= 0; --i) {
        if (m_sections.GetSection(i)->GetVisible())
            return m_sections.GetSection(i)->GetResizeColumnIndex();
    }
    return m_columnIndex;
}

bool CVGridHeaderSection::GetFixedColumn() const {
    return Grid() && GetFirstColumnIndex() < Grid()->GetFixedCount();
}

bool CVGridHeaderSection::GetVisible() const {
    for (int i = 0; i < m_sections.GetSize(); ++i) {
        if (m_sections.GetSection(i)->GetVisible())
            return true;
    }
    const CVGridColumn* column = Column(m_columnIndex);
    // A section with no column behind it counts as visible.
    return !column || column->GetVisible();
}

bool CVGridHeaderSection::GetAllowClick() const {
    const CVGridColumn* column = Column(m_columnIndex);
    return column && column->GetAllowClick();
}

CRect CVGridHeaderSection::GetBoundsRect() const {
    if (!Grid())
        return {0, 0, 0, 0};
    CRect bounds = m_bounds;
    if (!GetFixedColumn())
        bounds.OffsetRect(Grid()->GetGridOrigin().x, 0);
    return bounds;
}

// Around the right edge; narrow sections keep something of themselves to be clicked.
CRect CVGridHeaderSection::ResizeZone() const {
    const auto reach = [](int width, int most) { return width < 10 ? 1 : width < 20 ? 3 : most; };
    CRect zone = GetBoundsRect();
    if (!Grid() || (!GetFixedColumn() && zone.right < Grid()->GetFixedWidth()))  // scrolled under the fixed columns
        return {0, 0, 0, 0};
    const CVGridColumn* next = Column(GetResizeColumnIndex() + 1);
    if (zone.Width() > 0)
        zone.left = zone.right - reach(zone.Width(), 7);
    // The zone also reaches into the next column, by that column's width: with an edge at 200, a
    // section 100 wide and a next column of 15, it runs from 193 to 203. A section without width
    // has only this outer part.
    zone.right += next ? reach(next->GetStoredWidth(), 5) : 5;
    return zone;
}
