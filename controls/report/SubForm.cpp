#include "controls/SubForm.h"

#include "controls/VadevOvavur.h"
#include "controls/report/Painter.h"

using report::Painter;

void CSubForm::ReLayout() {
    if (m_pHostReport)
        m_pHostReport->ReLayoutGrid();
}

int CSubForm::GetColumnIndexByName(const char* name) const {
    return m_pHostReport ? m_pHostReport->GetColumnIndexByName(name) : -1;
}

int CSubForm::ContentWidth() const {
    return m_pHostReport ? m_pHostReport->m_nContentWidth : m_rcForm.Width();
}

void CSubForm::CalcFormSize(HDC dc, const REPORT_GLOBALINFO&, ReportColumns&, SIZE, POINT, int, CVadevOvavur*) {
    m_nTitleHeight = m_bTitleVisible ? 2 * Painter(dc).LineHeight() + 22 : 0;
    SetRecalc(FALSE);
}

int CSubForm::Draw(HDC dc, const REPORT_GLOBALINFO& info, ReportColumns&, RECT* visible, int) {
    if (m_rcForm.bottom <= visible->top || m_rcForm.top >= visible->bottom)
        return FALSE;
    if (!m_bTitleVisible)
        return TRUE;
    const CRect band(m_rcForm.TopLeft(), CSize(ContentWidth(), m_nTitleHeight));
    Painter painter(dc);
    painter.Fill({band.left, band.bottom - 2, band.right, band.bottom},
                 m_bEnableTitleLineColor ? m_clrTitleLine : info.clrSubFormTitleLine);
    painter.Text(m_strTitle,
                 {band.left + 30, band.top + (m_nTitleHeight - 2) / 2 + 5, band.right - 30, band.bottom - 7},
                 Painter::OneLine(ALIGN_LEFT), m_bEnableTitleFontColor ? m_clrTitleFont : info.clrSubFormTitleFont);
    return TRUE;
}

void CSubForm::Enter2ColorMode(COLORREF front, COLORREF back) {
    if (std::exchange(m_bIn2ColorMode, TRUE))
        return;
    m_savedColors.Replace(m_clrTitleFont, front);
    m_savedColors.Replace(m_clrTitleLine, front);
    Enter2ColorModeImp(front, back);
}

void CSubForm::Leave2ColorMode() {
    if (std::exchange(m_bIn2ColorMode, FALSE))
        Leave2ColorModeImp();
}
