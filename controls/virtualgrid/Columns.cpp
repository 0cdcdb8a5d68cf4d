/*
 * Holds the settings of the grid's columns, rows and fixed columns and passes changes on to the
 * grid. A column reports to the list that owns it and the list reports to the grid, while rows and
 * fixed columns call the grid themselves. Without an owner or a grid, a setter just stores its
 * value. The row count is limited by the row height, and the fixed count by the number of columns.
 */
#include <algorithm>

#include "controls/virtualgrid/Common.h"

using namespace vgrid;

// --- One column ---

IMPLEMENT_DYNCREATE(CVGridColumn, CObject)

void CVGridColumn::SetWidth(int width) {
    if (width == m_is.width)
        return;
    m_is.width = std::clamp(width, m_is.minWidth, m_is.maxWidth);
    Changed();
}

void CVGridColumn::SetMinWidth(int width) {
    // Together with SetMaxWidth this keeps the lower limit from passing the upper one, which
    // std::clamp needs in SetWidth. With limits of 50 and 200, asking for a minimum of 300 gives
    // 200.
    m_is.minWidth = std::clamp(width, 0, m_is.maxWidth);
}

void CVGridColumn::SetMaxWidth(int width) {
    m_is.maxWidth = std::clamp(width, m_is.minWidth, c_widest);
}

void CVGridColumn::SetReadOnly(bool readOnly) {
    m_is.readOnly = readOnly;
    if (!readOnly)
        Changed();
}

void CVGridColumn::Changed(int) {
    if (m_owner)
        m_owner->Update(this);
}

int CVGridColumn::GetIndex() const {
    for (int i = 0; m_owner && i < m_owner->GetSize(); ++i) {
        if ((*m_owner)[i] == this)
            return i;
    }
    return -1;
}

CVirtualGridCtrl* CVGridColumn::GetGrid() const {
    return m_owner ? m_owner->GetGrid() : nullptr;
}

CVGridHeaderSection* CVGridColumn::GetTitle() const {
    return GetGrid() ? GetGrid()->GetHeaderSection(GetIndex(), -1) : nullptr;
}

// --- All columns ---

CVGridColumns& CVGridColumns::operator=(const CVGridColumns& other) {
    std::vector<std::unique_ptr<CVGridColumn>> copies;
    // The copies are complete before the old columns are destroyed, so a list can be assigned to
    // itself.
    for (const auto& column : other.m_columns)
        *copies.emplace_back(std::make_unique<CVGridColumn>(this)) = *column;
    m_columns = std::move(copies);
    Update(nullptr);
    return *this;
}

void CVGridColumns::Update(CVGridColumn*) {
    if (m_grid)
        m_grid->ColumnsChange();
}

CVGridColumn* CVGridColumns::Add(const CVGridColumn& like) {
    // The model may be a column of this same list: when the vector grows, only the pointers move,
    // not the columns they point to.
    CVGridColumn* column = m_columns.emplace_back(std::make_unique<CVGridColumn>(this)).get();
    *column = like;
    Update(column);
    return column;
}

void CVGridColumns::RemoveAt(int index) {
    if (index < 0 || index >= GetSize())
        return;
    m_columns.erase(m_columns.begin() + index);
    Update(nullptr);
}

void CVGridColumns::SetColumn(int index, CVGridColumn* column) {
    // The list takes ownership, so the column must come from new and belong to nobody else.
    // Passing the column already in that place has to stop here, since reset would delete it and
    // keep the dangling pointer.
    if (index < 0 || index >= GetSize() || !column || column == (*this)[index])
        return;
    column->m_owner = this;
    m_columns[index].reset(column);
}

// --- Rows ---

int CVGridRows::GetMaxCount() const {
    constexpr int c_mostPixels = 2147483645;
    // The height of all rows together must fit in an int, with two rows to spare. At a height of
    // 20 that is 2147483645 / 20 - 2 = 107374180 rows.
    return m_height > 0 ? std::max(0, c_mostPixels / m_height - 2) : c_mostPixels;
}

void CVGridRows::SetCount(int count) {
    if (Store(m_count, std::clamp(count, 0, GetMaxCount())))
        Change();
    else if (m_grid)
        m_grid->InvalidateGrid();
}

void CVGridRows::Change() {
    if (m_grid)
        m_grid->RowsChange();
}

void CVGridRows::SetHeight(int height) {
    if (!Store(m_height, std::max(0, m_autoHeight && m_grid ? NeededHeight() : height)))
        return;
    // Taller rows can lower the greatest count. SetCount then cuts the count down and reports the
    // change itself, so the grid is told once either way.
    if (m_count > GetMaxCount())
        SetCount(m_count);
    else
        Change();
}

void CVGridRows::SetAutoHeight(bool on) {
    if (Store(m_autoHeight, on) && on)
        SetHeight(m_height);
}

int CVGridRows::NeededHeight() const {
    CVirtualGridCtrl& grid = *m_grid;
    const CImageList* images = grid.GetImageList();
    const bool hasLines = grid.GetGridLines() && grid.GetGridStyle() & HorzLines;
    return std::max({grid.GetTextTopIndent() + grid.GetFontHeight(grid.GetFont()),
                     grid.GetFontHeight(grid.GetFixed()->GetFont()),
                     grid.GetCheckBoxes() ? grid.GetCheckTopIndent() + grid.GetCheckHeight() + RoomForLines() : 0,
                     images ? grid.GetImageTopIndent() + int(ImageSize(images).cy) + RoomForLines() : 0,
                     hasLines ? 2 * grid.GetGridLineWidth() : 0});
}

int CVGridRows::RoomForLines() const {
    const CVGridFixed& fixed = *m_grid->GetFixed();
    const UINT lines = m_grid->GetGridLines() ? m_grid->GetGridStyle() : 0;
    if (fixed.GetCount() == 0)
        return lines & HorzLines ? 1 : 0;
    if (!fixed.GetFlat())
        return 3;
    return !fixed.GetGridColor() && lines ? 1 : 0;
}

// --- Fixed columns ---

void CVGridFixed::SetCount(int count) {
    if (m_grid)
        count = std::min(count, m_grid->GetColumnCount() - 1);
    if (Store(m_count, std::max(count, 0)))
        Change();
}

void CVGridFixed::Change() {
    if (m_grid)
        m_grid->FixedChange();
}

void CVGridFixed::FontChange() {
    m_gridFont = false;
    Change();
}

void CVGridFixed::GridColorChanged(COLORREF color) {
    if (!m_gridColor)
        return;
    SetColor(color);
    // SetColor drops the link to the grid's colour whenever the colour differs, so the link has to
    // be set again here.
    m_gridColor = true;
}

void CVGridFixed::SetColor(COLORREF color) {
    if (!Store(m_color, color))
        return;
    m_gridColor = false;
    Change();
}

void CVGridFixed::SetGridColor(bool on) {
    if (!Store(m_gridColor, on) || !m_grid)
        return;
    GridColorChanged(m_grid->GetGridColor());
    Change();
}

void CVGridFixed::SetGridFont(bool on) {
    if (!Store(m_gridFont, on) || !m_grid)
        return;
    GridFontChanged(m_grid->GetFont());
    Change();
}

void CVGridFixed::SetFlat(bool on) {
    if (!Store(m_flat, on))
        return;
    if (!on && m_grid)
        m_grid->GetHeader()->SetFlat(false);
    Change();
}
