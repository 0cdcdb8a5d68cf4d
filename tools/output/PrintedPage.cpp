/*
 * Renders a view once into an off-screen page at 200 dots an inch and later turns that page into a
 * picture or sends it to a printer. The constructor does all the drawing: the view scaled into the
 * middle, then the title above and the time below. Picture and Print read the finished m_dc and
 * don't call the view again.
 */
#include "tools/output/PrintedPage.h"

#include "config/Font.h"
#include "outside/sharedon/TimeHelper.h"
#include "outside/sharedon/VersionDefine.h"
#include "platform/gdi/Printing.h"
#include "platform/gdi/Surface.h"
#include "platform/mfc/PrintDialog.h"
#include "tools/core/Services.h"
#include "tools/output/Pictures.h"

namespace {

constexpr int c_dotsAnInch = 200, c_screenDotsAnInch = 96;
// In dots: A4 is 297 by 210 mm, and 297 / 25.4 * 200 gives 2339. With margins, title and footer
// taken off, the view gets 2179 by 1344 dots.
constexpr int c_width = 2339, c_height = 1654, c_margin = 80, c_titleHeight = 90, c_footerHeight = 60;
constexpr int c_titleFont = 2032, c_footerFont = 2033;

CString TitleOf(IPrintFrameNotify& view) {
    const CString title = view.GetPrintTitle();
    return title.IsEmpty() ? IVersionDefine::instance()->GetAppName() : title;
}

// Draws one line in the configured font, or in the context's current font if there is none,
// enlarged from screen to page resolution.
void DrawLine(CDC& dc, const CString& line, int fontId, CRect place, UINT alignment) {
    auto* fonts = FindSettings(&IQXInterfaceMng::GetFont);
    const FontProperty* chosen = fonts ? fonts->GetFontItem(fontId) : nullptr;
    LOGFONT shape = {};
    (chosen && chosen->font ? chosen->font : dc.GetCurrentFont())->GetLogFont(&shape);
    // A height of -12 becomes -12 * 200 / 96 = -25. The width is set to 0 so that GDI picks the
    // one that suits the new height.
    shape.lfHeight = shape.lfHeight * c_dotsAnInch / c_screenDotsAnInch;
    shape.lfWidth = 0;
    CFont font;
    font.CreateFontIndirect(&shape);
    CFont* old = dc.SelectObject(&font);
    dc.SetBkMode(TRANSPARENT);
    dc.SetTextColor(RGB(0, 0, 0));
    dc.DrawText(line, &place, alignment | DT_VCENTER | DT_SINGLELINE | DT_NOPREFIX);
    dc.SelectObject(old);
}

void DrawView(CDC& dc, IPrintFrameNotify& view, const CRect& room) {
    const CSize size = view.GetPrintSize();
    const CRect place = FitInto(size, room);
    // A view without a size leaves the middle of the sheet blank; title and footer are still
    // drawn.
    if (place.IsRectEmpty())
        return;
    // The saved state brings back clipping, mapping and whatever the view selected, so title and
    // footer are drawn in plain page dots again.
    const int saved = dc.SaveDC();
    dc.IntersectClipRect(&place);
    // The view draws in its own units: if it is 1000 wide and its place 2000 dots wide, one unit
    // covers two dots.
    dc.SetMapMode(MM_ANISOTROPIC);
    dc.SetWindowExt(size);
    dc.SetViewportExt(place.Size());
    dc.SetViewportOrg(place.TopLeft());
    view.OnPrintDraw(&dc);
    dc.RestoreDC(saved);
}

}  // namespace

CPrintedPage::CPrintedPage(IPrintFrameNotify& view) : m_title(TitleOf(view)) {
    m_dc.Attach(gdi::OpenPage({c_width, c_height}));
    // Makes IsPrinting() true for the view, although this is not a printer's context.
    m_dc.m_bPrinting = TRUE;
    const int left = c_margin, right = c_width - c_margin;
    const int top = c_margin + c_titleHeight, bottom = c_height - c_margin - c_footerHeight;
    DrawView(m_dc, view, {left, top, right, bottom});
    DrawLine(m_dc, m_title, c_titleFont, {left, c_margin, right, top}, DT_CENTER);
    DrawLine(m_dc, TimeHelper::getFormatServerDateTime(), c_footerFont, {left, bottom, right, c_height - c_margin},
             DT_RIGHT);
}

CxImage CPrintedPage::Picture() const {
    return CxImage::FromPixels(gdi::ContextPixels(m_dc.m_hDC), false);
}

void CPrintedPage::Print(CWnd* parent) {
    CPrintDialog ask(FALSE, PD_ALLPAGES | PD_NOSELECTION | PD_NOPAGENUMS, parent);
    ask.m_choice.landscape = true;
    if (ask.DoModal() != IDOK)
        return;
    CDC printer;
    if (!ask.GetPrinterDC() || !printer.Attach(ask.GetPrinterDC()))
        return tools::Tell("没有可用的打印机！");
    // The steps depend on each other, so the first failure skips the rest. StartDoc and EndDoc
    // report success by a positive number.
    const bool isPrinted =
        printer.StartDoc(m_title) > 0 && gdi::PrintPage(printer.m_hDC, m_dc.m_hDC) && printer.EndDoc() > 0;
    if (!isPrinted)
        tools::Tell("打印失败！");
}
