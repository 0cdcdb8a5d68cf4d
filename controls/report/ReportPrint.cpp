// The report on paper: laid out for the width of the page, the header on every page, without the selection.
#include "controls/VadevOvavur.h"
#include "controls/report/Painter.h"
#include "controls/small/Common.h"
#include "platform/mfc/PrintDialog.h"

namespace {

constexpr int c_margin = 32;  // in pixels of the screen, as all of the page

}  // namespace

BOOL CVadevOvavur::Print(CPrintDialog* dialog) {
    CPrintDialog own(FALSE, PD_ALLPAGES, this);
    if (!m_hWnd || (!dialog && own.DoModal() != IDOK))
        return FALSE;
    const HDC printer = (dialog ? dialog : &own)->GetPrinterDC();
    if (!printer)
        return FALSE;
    const CString title = controls::TextOf(*GetTopLevelParent());
    const DOCINFO document{sizeof document, title};
    bool printed = StartDoc(printer, &document) > 0;
    if (printed) {
        const int selectedRow = std::exchange(m_nSelRow, -1);
        SetRecalcForEveryGrid();
        printed = PrintPages(printer) && EndDoc(printer) > 0;
        if (!printed)
            AbortDoc(printer);
        m_nSelRow = selectedRow;
        SetRecalcForEveryGrid();
        ReLayoutGridImp();
    }
    if (!dialog)
        DeleteDC(printer);
    return printed;
}

bool CVadevOvavur::PrintPages(HDC printer) {
    const CClientDC screen(this);
    const CSize device(GetDeviceCaps(printer, HORZRES), GetDeviceCaps(printer, VERTRES));
    const int naturalWidth = device.cx * screen.GetDeviceCaps(LOGPIXELSX) / GetDeviceCaps(printer, LOGPIXELSX);
    MeasureContent(screen, CSize(naturalWidth - 2 * c_margin, 0));

    // What is wider than the page is made smaller.
    const int width = m_nContentWidth + 2 * c_margin;
    const CSize paper(width, static_cast<int>(int64_t{width} * device.cy / device.cx));
    const std::vector<int> starts = PageStarts(max<int>(paper.cy - 2 * c_margin - m_nHeaderHeight, c_margin));
    for (size_t page = 0; page + 1 < starts.size(); ++page) {
        if (StartPage(printer) <= 0)
            return false;
        PrintPage(printer, paper, starts[page], starts[page + 1]);
        if (EndPage(printer) <= 0)
            return false;
    }
    return true;
}

// Pages end below a row or a chart; only what is higher than a page is cut. The last entry is the end of the content.
std::vector<int> CVadevOvavur::PageStarts(int room) {
    std::vector<int> starts{0};
    int filled = 0;
    const auto add = [&](int bottom) {
        while (bottom - starts.back() > room)
            starts.push_back(filled > starts.back() ? filled : starts.back() + room);
        filled = bottom;
    };
    for (int sub = c_mainGrid; sub < GetSubFormCount(); ++sub) {
        for (int row = 0; row < GetRowCount(sub); ++row)
            add(GetRow(row, sub)->m_rcRow.bottom);
        add(FormAt(sub)->m_rcForm.bottom);
    }
    starts.push_back(filled);
    return starts;
}

void CVadevOvavur::PrintPage(HDC printer, CSize paper, int top, int bottom) {
    Enter2ColorMode();
    report::Painter painter(printer);
    SetMapMode(printer, MM_ANISOTROPIC);
    SetWindowExtEx(printer, paper.cx, paper.cy, nullptr);
    SetViewportExtEx(printer, GetDeviceCaps(printer, HORZRES), GetDeviceCaps(printer, VERTRES), nullptr);
    SetWindowOrgEx(printer, -c_margin, -c_margin, nullptr);
    if (m_nHeaderHeight > 0)
        DrawHeader(printer);

    const CRect visible(0, top, m_nContentWidth, bottom);
    SetWindowOrgEx(printer, -c_margin, top - c_margin - m_nHeaderHeight, nullptr);
    {
        report::Painter clipped(printer);
        clipped.ClipTo(visible);
        DrawContent(printer, visible);
    }
    painter.UsePen(m_globalInfo.clrGridLine);
    painter.Outline({0, top - m_nHeaderHeight, visible.right, bottom});
    Leave2ColorMode();
}
