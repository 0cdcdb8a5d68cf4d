#include <algorithm>

#include "controls/virtualgrid/Common.h"

using namespace vgrid;

void CVGridHeader::UpdateSections() {
    if (!m_grid)
        return;
    int next = 0;
    m_sections.UpdateColumnIndex(next);
    m_sections.LayOut(CRect(0, 0, GetWidth(), GetHeight()), m_sectionHeight);
}

void CVGridHeader::Change() {
    UpdateSections();
    if (m_grid)
        m_grid->HeaderChange();
}

void CVGridHeader::SynchronizeSections() {
    UpdateSections();
    if (!m_grid)
        return;
    for (int col = m_sections.GetSize() == 0 ? 0 : GetMaxColumn() + 1; col < m_grid->GetColumnCount(); ++col) {
        CVGridHeaderSection& section = m_sections.Append();
        section.m_columnIndex = col;
        section.m_caption = m_grid->GetColumn(col)->GetCaption();
        section.m_alignment = m_grid->GetColumn(col)->GetAlignment();
    }
    m_sections.DropBeyond(m_grid->GetColumnCount() - 1);
    m_sections.FollowColumns(m_fullSynchronizing);
    UpdateSections();
}

// A header that does not follow by itself counts as made by hand from here on.
void CVGridHeader::SynchronizeAgain() {
    if (!m_synchronized)
        return;
    m_synchronized = m_autoSynchronize && m_grid;
    if (m_synchronized)
        SynchronizeSections();
}

void CVGridHeader::SetSections(const CVGridHeaderSections& sections) {
    m_sections = sections;
    SynchronizeAgain();
    Change();
}

void CVGridHeader::SetSynchronized(bool on) {
    if (!Store(m_synchronized, on) || !m_grid || !(on || m_autoSynchronize))
        return;
    m_synchronized = true;
    SynchronizeSections();
}

void CVGridHeader::SetAutoSynchronize(bool on) {
    if (Store(m_autoSynchronize, on) && on)
        SetSynchronized(true);
}

void CVGridHeader::SetFullSynchronizing(bool on) {
    if (Store(m_fullSynchronizing, on) && on)
        SynchronizeAgain();
}

void CVGridHeader::SetSectionHeight(int height) {
    if (m_autoHeight && m_grid) {
        const int forImage = m_images ? ImageSize(m_images).cy + (m_gridColor ? 2 : 3) + (m_flat ? 0 : 1) : 0;
        height = std::max(m_grid->GetFontHeight(m_font) + 4, forImage);
    }
    if (Store(m_sectionHeight, std::max(height, 0)))
        Change();
}

void CVGridHeader::SetAutoHeight(bool on) {
    if (Store(m_autoHeight, on) && on)
        SetSectionHeight(m_sectionHeight);
}

void CVGridHeader::SetFlat(bool on) {
    if (!Store(m_flat, on))
        return;
    if (on && m_grid)
        m_grid->GetFixed()->SetFlat(true);
    SetSectionHeight(m_sectionHeight);
    Change();
}

void CVGridHeader::SetColor(COLORREF color) {
    if (!Store(m_color, color))
        return;
    m_gridColor = false;
    Change();
}

void CVGridHeader::SetGridColor(bool on) {
    if (!Store(m_gridColor, on) || !m_grid)
        return;
    GridColorChanged(m_grid->GetGridColor());
    SetSectionHeight(m_sectionHeight);
    Change();
}

void CVGridHeader::SetGridFont(bool on) {
    if (!Store(m_gridFont, on) || !m_grid)
        return;
    GridFontChanged(m_grid->GetFont());
    Change();
}

void CVGridHeader::SetFont(CFont* font) {
    m_font = font;
    Change();
}

void CVGridHeader::SetImageList(CImageList* images) {
    if (!Store(m_images, images))
        return;
    SetSectionHeight(m_sectionHeight);
    Change();
}
