/*
 * Prints the grid over as many sheets as its rows and columns need. Print gets a printer DC and
 * runs the job: OnBeginPrinting measures font and paper and fixes the page breaks in m_printing,
 * then OnPrint draws one page at a time from them. Layout is done in screen-sized units that the
 * mapping mode stretches to the printer. Each page repeats the fixed rows and columns around its
 * own block of cells, between a header and a footer. The drawing methods rely on m_printing and on
 * the window origin OnPrint sets, so they can't be called before it.
 */
#include "controls/GridCtrl.h"
#include "controls/small/Common.h"
#include "platform/mfc/App.h"
#include "platform/mfc/PrintProgress.h"
#include "platform/system/Clock.h"
#include "platform/text/Language.h"
#include "platform/user/CommonControls.h"

using namespace controls;

// Starts at the parent, so the grid's own text is not used, and climbs until a window has a
// caption; the result is empty if none has.
static CString CaptionAbove(const CWnd& window) {
    for (const CWnd* above = window.GetParent(); above; above = above->GetParent()) {
        if (above->GetWindowTextLength() > 0)
            return TextOf(*above);
    }
    return {};
}

static CString ApplicationTitle() {
    const CWinApp* program = AfxFindApp(nullptr);
    return program ? program->m_pszAppName : "";
}

void CGridCtrl::SetPrintMarginInfo(int header, int footer, int left, int right, int top, int bottom, int gap) {
    // A negative value keeps the old margin, while 0 is a real setting. OnBeginPrinting counts
    // left and right in letter widths, and header, footer and gap in text heights.
    const auto pick = [](int wanted, int old) { return wanted < 0 ? old : wanted; };
    const PrintMargins old = m_margins;
    m_margins = {pick(header, old.header), pick(footer, old.footer), pick(left, old.left), pick(right, old.right),
                 pick(top, old.top),       pick(bottom, old.bottom), pick(gap, old.gap)};
}

void CGridCtrl::GetPrintMarginInfo(int& header, int& footer, int& left, int& right, int& top, int& bottom,
                                   int& gap) const {
    header = m_margins.header, footer = m_margins.footer, gap = m_margins.gap;
    left = m_margins.left, right = m_margins.right, top = m_margins.top, bottom = m_margins.bottom;
}

void CGridCtrl::Print(CPrintDialog* dialog) {
    CPrintDialog own(FALSE, PD_ALLPAGES | PD_USEDEVMODECOPIES | PD_NOPAGENUMS | PD_HIDEPRINTTOFILE | PD_NOSELECTION,
                     this);
    CDC dc;
    // A dialog passed in is not shown again; its printer DC is used as it is, so the caller must
    // have obtained one already.
    if ((!dialog && own.DoModal() != IDOK) || !dc.Attach((dialog ? dialog : &own)->GetPrinterDC()))
        return;
    dc.m_bPrinting = TRUE;
    if (dc.StartDoc(ApplicationTitle().IsEmpty() ? CaptionAbove(*this) : ApplicationTitle()) > 0) {
        CPrintInfo info;
        info.m_rectDraw = CRect(0, 0, dc.GetDeviceCaps(HORZRES), dc.GetDeviceCaps(VERTRES));
        // Keeps a copy of the handle, so the question can still be asked once the grid is
        // destroyed. A grid that never had a window doesn't count as gone.
        OnBeginPrinting(&dc, &info);
        // During a long job the program goes on, and may close the grid.
        const auto isGone = [window = m_hWnd] { return window && !::IsWindow(window); };
        const bool isWell = PrintWithProgress(this, info.GetMinPage(), info.GetMaxPage(), [&](UINT page) {
            if (isGone())
                return false;
            info.m_nCurPage = page;
            dc.StartPage();
            OnPrint(&dc, &info);
            return dc.EndPage() > 0;
        });
        if (!isGone())
            OnEndPrinting(&dc, &info);
        if (!isWell)
            dc.AbortDoc();
        else if (dc.EndDoc() <= 0 && !isGone())
            MessageBox(text::InUsersCharacters("打印失败！"), nullptr, MB_ICONWARNING);
    }
    // The DC belongs to the caller's dialog, so it is let go here; otherwise the destructor of dc
    // deletes it.
    if (dialog)
        dc.Detach();
}

// Gives the first line of each page and, at the end, the line count, so page i holds starts[i] to
// starts[i + 1] - 1. With one fixed line, five more of size 20 and room for 50, the result is 1,
// 3, 5, 6: three pages. Without lines to print there is still one page, for the headings.
std::vector<int> CGridCtrl::PageStarts(Axis axis, int room) const {
    std::vector<int> starts{m_fixed[axis]};
    for (int line = m_fixed[axis], used = 0; line < Count(axis); used += SizeOf(axis, line++)) {
        // A line larger than the room gets a page to itself, since a page breaks only once
        // something is on it. Hidden lines of size 0 start no page.
        if (used > 0 && SizeOf(axis, line) > 0 && used + SizeOf(axis, line) > room) {
            starts.push_back(line);
            used = 0;
        }
    }
    starts.push_back(Count(axis));
    return starts;
}

void CGridCtrl::OnBeginPrinting(CDC* dc, CPrintInfo* info) {
    if (!dc || !info)
        return;
    m_printing = std::make_unique<Printing>();
    Printing& job = *m_printing;
    job.font.CreateFont(-10, 0, 0, 0, FW_NORMAL, 0, 0, 0, DEFAULT_CHARSET, 0, 0, DEFAULT_QUALITY, 0, "Arial");
    CClientDC screen(this);
    const SavedDC saved(screen);
    screen.SelectObject(&job.font);
    job.character = screen.GetTextExtent("abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSATUVWXYZ");
    job.character.cx /= 52;
    job.device = CSize(dc->GetDeviceCaps(HORZRES), dc->GetDeviceCaps(VERTRES));
    const int sides = (m_margins.left + m_margins.right) * job.character.cx;
    // Turns printer pixels into screen pixels of the same length, then takes three quarters, which
    // prints the grid a third larger: 4800 pixels at 600 dpi are 768 on a 96 dpi screen and give
    // 576.
    const auto asShown = [&](int size, int resolution) {
        return size * screen.GetDeviceCaps(resolution) / dc->GetDeviceCaps(resolution) * 3 / 4;
    };
    // Otherwise the paper is made as wide as the grid with its margins, and the height follows the
    // sheet's shape: 850 units on a device of 2550 x 3300 give 1100.
    job.paper.cx = m_printsAsShown ? asShown(job.device.cx, LOGPIXELSX) : max(GetVirtualWidth() + sides, 1);
    job.paper.cy = m_printsAsShown ? asShown(job.device.cy, LOGPIXELSY) : job.paper.cx * job.device.cy / job.device.cx;
    const int bands = (m_margins.header + m_margins.footer + 2 * m_margins.gap) * job.character.cy;
    job.rowStarts = PageStarts(Rows, job.paper.cy - bands - FixedExtent(Rows));
    job.colStarts = PageStarts(Cols, job.paper.cx - sides - FixedExtent(Cols));
    info->SetMaxPage(static_cast<UINT>((job.rowStarts.size() - 1) * (job.colStarts.size() - 1)));
    info->m_nCurPage = 1;
}

void CGridCtrl::OnPrint(CDC* dc, CPrintInfo* info) {
    if (!dc || !info || !m_printing || info->m_nCurPage < 1 || info->m_nCurPage > info->GetMaxPage())
        return;
    Printing& job = *m_printing;
    // Pages run across first, then down: with two sheets across, page 5 is band 2, sheet 0,
    // counted from 0.
    const size_t across = job.colStarts.size() - 1, band = (info->m_nCurPage - 1) / across,
                 sheet = (info->m_nCurPage - 1) % across;
    job.page = {job.rowStarts[band], job.colStarts[sheet], min(job.rowStarts[band + 1], Count(Rows)) - 1,
                min(job.colStarts[sheet + 1], Count(Cols)) - 1};  // the grid may have shrunk since the job began
    const SavedDC saved(*dc);
    dc->SelectObject(&job.font);
    // Must come before the extents, which are ignored in the default mapping mode.
    dc->SetMapMode(MM_ANISOTROPIC);
    dc->SetWindowExt(job.paper);
    dc->SetViewportExt(job.device);
    const int left = m_margins.left * job.character.cx,
              width = job.paper.cx - left - m_margins.right * job.character.cx;

    dc->SetWindowOrg(-left, 0);
    info->m_rectDraw = CRect(0, 0, width, m_margins.header * job.character.cy);
    PrintHeader(dc, info);

    dc->SetWindowOrg(-left, -(m_margins.header + m_margins.gap) * job.character.cy);
    SendCacheHintToParent(job.page);
    PrintRowButtons(dc, info);
    PrintColumnHeadings(dc, info);
    PrintBlock(*dc, job.page, {FixedExtent(Cols), FixedExtent(Rows)});
    SendCacheHintToParent({});

    info->m_rectDraw.bottom = m_margins.footer * job.character.cy;
    // Puts the lower edge of the footer on the lower edge of the paper: with a height of 1100 and
    // a footer of 26, the origin is -1074 and y = 26 falls on 1100.
    dc->SetWindowOrg(-left, info->m_rectDraw.bottom - job.paper.cy);
    PrintFooter(dc, info);
}

void CGridCtrl::PrintBlock(CDC& dc, const CCellRange& range, CPoint corner) {
    int top = corner.y;
    for (const int row : ShownBetween(Rows, range.minRow, range.maxRow)) {
        int left = corner.x;
        for (const int col : ShownBetween(Cols, range.minCol, range.maxCol)) {
            const CRect rect(left, top, left + GetColumnWidth(col) - 1, top + GetRowHeight(row) - 1);
            GetCell(row, col)->PrintCell(&dc, row, col, rect);
            // Neighbours share a line: a cell at 0 of height 20 has its lower line at 19, and the
            // next one, at 20, its upper line at 19 too. Drawing both sides gives the outer cells
            // their left and top edges.
            for (const int y : {rect.top - 1, rect.bottom}) {
                if (m_lines & GVL_HORZ)
                    dc.MoveTo(rect.left - 1, y), dc.LineTo(rect.right, y);
            }
            for (const int x : {rect.left - 1, rect.right}) {
                if (m_lines & GVL_VERT)
                    dc.MoveTo(x, rect.top - 1), dc.LineTo(x, rect.bottom);
            }
            left = rect.right + 1;
        }
        top += GetRowHeight(row);
    }
}

void CGridCtrl::PrintRowButtons(CDC* dc, CPrintInfo*) {
    PrintBlock(*dc, {m_printing->page.minRow, 0, m_printing->page.maxRow, m_fixed[Cols] - 1}, {0, FixedExtent(Rows)});
}

void CGridCtrl::PrintColumnHeadings(CDC* dc, CPrintInfo*) {
    // The corner first, where fixed rows and columns cross, then the headings of this page's
    // columns to the right of it.
    PrintFixedRowCells(dc, 0, m_fixed[Cols] - 1, 0);
    PrintFixedRowCells(dc, m_printing->page.minCol, m_printing->page.maxCol, FixedExtent(Cols));
}

void CGridCtrl::PrintFixedRowCells(CDC* dc, int firstCol, int lastCol, int left) {
    PrintBlock(*dc, {0, firstCol, m_fixed[Rows] - 1, lastCol}, {left, 0});
}

void CGridCtrl::PrintBand(CDC& dc, const CRect& rect, const CString& first, UINT firstPlace, const CString& right,
                          int lineY) {
    LOGFONT record{};
    m_printing->font.GetLogFont(&record);
    record.lfWeight = FW_BOLD;
    CFont bold;
    bold.CreateFontIndirect(&record);
    // Declared after the font, so it is destroyed first, while the font still exists.
    const SavedDC saved(dc);
    dc.SelectObject(&bold);
    dc.SelectStockObject(BLACK_PEN);
    dc.SetBkMode(TRANSPARENT);
    dc.SetTextColor(0);
    constexpr UINT c_format = DT_VCENTER | DT_SINGLELINE | DT_NOPREFIX;
    dc.DrawText(first, CRect(rect), firstPlace | c_format);
    dc.DrawText(right, CRect(rect), DT_RIGHT | c_format);
    dc.MoveTo(rect.left, lineY);
    dc.LineTo(rect.right, lineY);
}

void CGridCtrl::PrintHeader(CDC* dc, CPrintInfo* info) {
    PrintBand(*dc, info->m_rectDraw, CaptionAbove(*this), DT_CENTER, ApplicationTitle(), info->m_rectDraw.bottom);
}

void CGridCtrl::PrintFooter(CDC* dc, CPrintInfo* info) {
    CString page;
    page.Format("Page %d of %d", info->m_nCurPage, info->GetMaxPage());
    PrintBand(*dc, info->m_rectDraw, page, DT_LEFT, CTime::GetCurrentTime().Format("%m/%d/%y %H:%M:%S"),
              info->m_rectDraw.top);
}
