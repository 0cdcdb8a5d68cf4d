// The title line of a pane: names and values of everything drawn in it.
#include <utility>

#include "charts/data/SpecialIndicators.h"
#include "charts/drawing/Marks.h"
#include "charts/panes/Graphics.h"
#include "diagram/foundation/DrawGraph.h"
#include "diagram/foundation/SkinPicture.h"

namespace {

constexpr int c_gap = 10, c_iconWidth = 23, c_helpSize = 15;

bool HasHelp(const CToptextType& item) {
    return item.pOwner && !SpecialHelpPage(item.strText).IsEmpty();
}

CString ValueOf(const CToptextType& item) {
    // A value of 0 means that the item has none, so it takes no width and is not drawn.
    return item.dValue != 0 ? CGraphics::FormatValue(item.dValue, item.nDecimals) : CString();
}

}  // namespace

// With the gap behind it.
int CGraphics::WidthOf(const CToptextType& item) {
    const CString value = ValueOf(item);
    return (item.nIcon >= 0 ? c_iconWidth : 0) + m_pDC->GetTextExtent(item.strText).cx + c_gap +
           (HasHelp(item) ? c_helpSize : 0) + (value.IsEmpty() ? 0 : m_pDC->GetTextExtent(value).cx);
}

bool CGraphics::HasRoomFor(const TitleItems& items) {
    // WidthOf measures with the font that is selected, so it must be the one DrawTitleItems uses.
    const CFontScope font(m_pDC, ChartFont(FONT_TITLE));
    int x = m_rcPlot.left + 1;
    // Starting with the owner of the first item keeps a gap from being counted before it.
    const IScaleOwner* owner = items.empty() ? nullptr : items.front().pOwner;
    for (const CToptextType& item : items)
        x += WidthOf(item) + (std::exchange(owner, item.pOwner) == item.pOwner ? 0 : c_gap);
    // The gap behind the last item needs no room.
    return x - c_gap <= TitleEnd();
}

void CGraphics::DrawTitleItems(const TitleItems& items) {
    const CFontScope font(m_pDC, ChartFont(FONT_TITLE));
    const COLORREF old = m_pDC->GetTextColor();
    // A pass of its own: drawing may stop early and never reach later owners, and clearing between
    // items would wipe out the help area of an earlier item with the same owner.
    for (const CToptextType& item : items) {
        if (item.pOwner)
            item.pOwner->SetExtraRect({});  // an earlier indicator may have had help
    }
    int x = m_rcPlot.left + 1;
    const IScaleOwner* owner = nullptr;
    for (const CToptextType& item : items) {
        const bool continues = owner == item.pOwner;
        // A short upright line stands between the items of different owners; items without an
        // owner get none behind them.
        if (owner && !continues) {
            const CPenScope pen(m_pDC, ChartColor(CHART_TREND_MIDDLE_V).color);
            const int middle = (m_rcPane.top + m_rcPlot.top) / 2;
            DrawLine(m_pDC, x, middle - 5, x, middle + 5);
            x += c_gap;
        }
        owner = item.pOwner;
        if (!DrawTitleItem(item, x, continues))
            break;
    }
    m_pDC->CDC::SetTextColor(old);
}

// False: there is no more room. What is cut off can still be clicked.
bool CGraphics::DrawTitleItem(const CToptextType& item, int& x, bool continues) {
    const int left = x, middle = (m_rcPane.top + m_rcPlot.top) / 2 + 1;
    const CSize size = m_pDC->GetTextExtent(item.strText);
    const bool hasHelp = HasHelp(item);
    // The area begins at the old x, before the icon, so left has to be taken before x moves on.
    // Its height is that of the text.
    const auto report = [&](int right) {
        if (item.pOwner)
            item.pOwner->SetTitleItemRect({left, middle - size.cy / 2, right, middle - size.cy / 2 + size.cy},
                                          continues);
    };
    const int width = size.cx + c_gap + (hasHelp ? c_helpSize : 0);
    const CString value = ValueOf(item);
    // Trailing blanks count only when a value follows them.
    const int blanks = value.IsEmpty() ? size.cx - m_pDC->GetTextExtent(CString(item.strText).TrimRight()).cx : 0;
    // A text 60 wide with 6 of blanks at its end and no value needs 54 pixels.
    if (x + WidthOf(item) - c_gap - blanks > TitleEnd()) {  // what ends a text needs no room
        report(TitleEnd());
        return false;
    }
    // Filled before the text is drawn, as it would cover it otherwise.
    if (item.nFlags & CToptextType::highlighted) {
        CBrush brush(m_pDC->FillColor(ChartColor(CHART_QUOTE_HIGHLIGHT).color));
        const CRect back(x, m_rcPane.top, x + width, m_rcPane.top + size.cy);
        m_pDC->FillRect(&back, &brush);
    }
    if (item.nIcon >= 0 && HasListImages(IMAGES_TITLE)) {
        DrawListImage(m_pDC, IMAGES_TITLE, item.nIcon, x, (m_rcPane.top + m_rcPlot.top - 16) / 2);
        x += c_iconWidth;
    }
    m_pDC->SetTextColor(item.crColor);
    DrawAnchoredText(x, middle, item.strText, DT_LEFT, DT_VCENTER);
    if (hasHelp) {
        // The picture starts 5 pixels behind the text and leaves 5 before the value: for a text 40
        // wide it takes 45 to 60, and the value starts at 65.
        CRect help(x + size.cx + 5, middle - c_helpSize / 2, x + size.cx + 5 + c_helpSize, middle + c_helpSize / 2);
        item.pOwner->SetExtraRect(help);
        const auto picture = GetSkinPicture("Diagram\\TechKLine\\ques.png");
        CDrawGraph::DrawExtrudeBitmap(m_pDC, picture.get(), help, {-1, -1, -1, -1});
    }
    x += width;
    if (!value.IsEmpty()) {
        if (item.nFlags & CToptextType::arrow) {
            const CPenScope pen(m_pDC, item.crColor);
            const CBrushScope brush(m_pDC, item.crColor);
            // The direction is read from the colour alone: the falling colour points down, every
            // other one up.
            const bool down = item.crColor == ChartColor(CHART_FALL).color;
            DrawMark(m_pDC, x + 4, middle, down ? MARK_FULL_TRIANGLE_DOWN : MARK_FULL_TRIANGLE, 6);
            x += 12;
        }
        DrawAnchoredText(x, middle, value, DT_LEFT, DT_VCENTER);
        x += m_pDC->GetTextExtent(value).cx + 4;
    }
    // Reported last, when x has passed the icon, the text and the value, so that the area covers
    // them all.
    report(x);
    return true;
}
