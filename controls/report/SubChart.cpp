#include "controls/ReportCharts.h"
#include "controls/report/ChartPicture.h"

using namespace report;

void CSubChart::SetChartSize(int width, int height) {
    if (min(width, height) > 0 && max(width, height) <= c_maxSize)
        m_nChartWidth = width, m_nChartHeight = height, ReLayout();
}

void CSubChart::SetAxisName(const char* horizontal, const char* vertical) {
    m_strHAxisName = horizontal, m_strVAxisName = vertical;
    ReLayout();
}

void CSubChart::SetAxisUnit(const char* horizontal, const char* vertical) {
    m_strHAxisUnit = horizontal, m_strVAxisUnit = vertical;
    ReLayout();
}

void CSubChart::GetAxisName(CString& horizontal, CString& vertical) const {
    horizontal = m_strHAxisName, vertical = m_strVAxisName;
}

void CSubChart::GetAxisUnit(CString& horizontal, CString& vertical) const {
    horizontal = m_strHAxisUnit, vertical = m_strVAxisUnit;
}

void CSubChart::ReLayout() {
    m_cache.m_bCacheDirty = true;
    CSubForm::ReLayout();
}

void CSubChart::CalcFormSize(HDC dc, const REPORT_GLOBALINFO& info, ReportColumns& columns, SIZE view, POINT origin,
                             int index, CVadevOvavur* report) {
    CSubForm::CalcFormSize(dc, info, columns, view, origin, index, report);
    m_rcForm = CRect(origin, CSize(m_nChartWidth, m_nTitleHeight + m_nChartHeight));
    const COLORREF back = info.b2ColorMode ? info.clr2COlorModeBg : info.clrReportBg;
    const auto wanted = std::tie(info.b2ColorMode, info.clr2ColorModeFront, back);
    auto drawn = std::tie(m_cache.m_bCache2ColorMode, m_cache.m_front, m_cache.m_back);
    if (!m_cache.m_bCacheDirty && drawn == wanted)
        return;
    drawn = wanted;
    m_cache.m_bCacheDirty = false;
    m_cache.Drop();
}

void CSubChart::DrawPicture(HDC dc) {
    const CSize size(m_nChartWidth, m_nChartHeight);
    m_cache.m_hCacheBmp = CreateCompatibleBitmap(dc, size.cx, size.cy);
    m_cache.m_size = size;
    const BitmapDC memory(dc, m_cache.m_hCacheBmp);
    Painter(memory).Fill(CRect(CPoint(0, 0), size), m_cache.m_back);
    if (m_cache.m_bCache2ColorMode)
        Enter2ColorMode(m_cache.m_front, m_cache.m_back);
    DrawCacheBmp(memory);
    Leave2ColorMode();
}

ChartPicture CSubChart::BeginPicture(HDC dc) const {
    return ChartPicture(dc, CSize(m_nChartWidth, m_nChartHeight), m_clrDefText,
                        AxisTitle(m_strVAxisName, m_strVAxisUnit), AxisTitle(m_strHAxisName, m_strHAxisUnit));
}

int CSubChart::Draw(HDC dc, const REPORT_GLOBALINFO& info, ReportColumns& columns, RECT* visible, int index) {
    if (!CSubForm::Draw(dc, info, columns, visible, index)) {
        m_cache.Drop();
        return FALSE;
    }
    if (!m_cache.m_hCacheBmp)
        DrawPicture(dc);
    const BitmapDC picture(dc, m_cache.m_hCacheBmp);
    const int top = m_rcForm.top + m_nTitleHeight;
    BitBlt(dc, m_rcForm.left, top, m_cache.m_size.cx, m_cache.m_size.cy, picture, 0, 0, SRCCOPY);
    return TRUE;
}

void CSubChart::Enter2ColorModeImp(COLORREF front, COLORREF) {
    m_savedColors.Replace(m_clrDefText, front);
}

void CFlatChart::Enter2ColorModeImp(COLORREF front, COLORREF back) {
    CSubChart::Enter2ColorModeImp(front, back);
    m_savedColors.Replace(m_clrBg, back);
    m_savedColors.Replace(m_clrBgLine, front);
}

Scale CFlatChart::HorizontalScale() const {
    return {m_lfHMinValue, m_lfHMaxValue, m_nHGridSection, m_nHPrecision};
}

Scale CFlatChart::VerticalScale() const {
    return {m_lfVMinValue, m_lfVMaxValue, m_nVGridSection, m_nVPrecision};
}
