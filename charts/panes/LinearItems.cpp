// What formulas draw at single bars: icons, texts, pieces of lines, sticks; and bands behind bars.
#include <algorithm>
#include <cmath>

#include "charts/drawing/Marks.h"
#include "charts/panes/LinearClip.h"
#include "diagram/foundation/Paper.h"
#include "diagram/foundation/SkinPicture.h"

namespace {

constexpr int c_pictureG = 15, c_pictureS = 16;  // these two icons are files of the skin

// Where the line through both points stands at x.
int YAt(CPoint from, CPoint to, int x) {
    // The points must differ in x, because their distance is the divisor. Any x is accepted, also
    // outside the two: from (10,100) to (20,110), x 40 gives 100 + 10 * 30 / 10 = 130.
    return from.y + static_cast<int>(std::lround(double(to.y - from.y) * (x - from.x) / (to.x - from.x)));
}

}  // namespace

// The index i counts slots from the first bar seen, so it starts negative when earlier values
// exist. Only segments and vertices are handled outside 0 to count - 1, since their lines may
// cross the bars that are seen. Vertices collect in path until flush draws them as one polyline.
void CQXLinear::DrawItems(const VisibleBars& place, const CTechLineData& line, int count) {
    const CPenScope pen(m_pDC, line.pen);
    const CBrushScope brush(m_pDC, line.pen.color);
    Polyline path;
    const auto flush = [&] {
        if (path.size() > 1)
            m_pDC->Polyline(path.data(), static_cast<int>(path.size()));
        path.clear();
    };
    // ITEM_KLINE values are only noted in the loop; DrawItemBars then handles the line as a whole,
    // over the other items.
    bool hasBars = false;
    // Lines run on beyond the bars that are seen.
    for (int i = -place.first; i < static_cast<int>(line.values.size()) - place.first; ++i) {
        const QXDrawData& data = line.values[place.first + i];
        if (!data.item || data.value == INVALID_VALUE)
            continue;
        const BYTE kind = data.item->kind;
        if ((i < 0 || i >= count) && kind != ITEM_SEGMENT && kind != ITEM_VERTEX)
            continue;
        const CPoint at(place.XOf(i), PlotY(data.value));
        switch (kind) {
            case ITEM_ICON:
                DrawIcon(at, data.item->byte1);
                break;
            case ITEM_SEGMENT:
                DrawSegment(place, *data.item, at, i);
                break;
            case ITEM_TEXT:
                DrawItemText(at, data.item->text, line.pen.color);
                break;
            case ITEM_VERTEX:
                // Left of the seen bars each vertex discards the one before it, so that just the
                // nearest remains as the start of the line coming in. A nonzero byte1 starts a new
                // line anywhere.
                if (i < 0 || data.item->byte1)
                    flush();
                path.push_back(at);
                // The first vertex right of the seen bars ends the line. Later ones stand alone in
                // path, and flush drops a single point without drawing.
                if (i >= count)
                    flush();
                break;
            case ITEM_STICK:
                DrawStick(place, *data.item, at);
                break;
            case ITEM_KLINE:
                hasBars = true;
                break;
            default:
                break;
        }
    }
    // A path whose last vertex is on a seen bar has not been drawn yet.
    flush();
    if (hasBars)
        DrawItemBars(place, line, count);
}

void CQXLinear::DrawIcon(CPoint at, int icon) {
    if (icon == c_pictureG || icon == c_pictureS) {
        const auto picture =
            GetSkinPicture(icon == c_pictureG ? "Diagram\\TechKLine\\icon_G.png" : "Diagram\\TechKLine\\icon_S.png");
        // The picture is centred on the bar by its own width and hangs down from at.y.
        picture->Draw(m_pDC->m_hDC, at.x - picture->GetWidth() / 2, at.y);
    } else {
        DrawListImage(m_pDC, IMAGES_ITEMS, icon, at.x - 8, at.y);
    }
}

void CQXLinear::DrawSegment(const VisibleBars& place, const DrawingItem& item, CPoint from, int slot) {
    if (item.value == INVALID_VALUE)
        return;
    // The end lies Distance() bars from the item's own slot: slot 5 with distance 3 ends at slot
    // 8.
    CPoint to(place.XOf(slot + item.Distance()), PlotY(item.value));
    DrawMark(m_pDC, from.x, from.y, MARK_SQUARE, 2);
    DrawMark(m_pDC, to.x, to.y, MARK_SQUARE, 2);
    // YAt would divide by zero for a vertical segment, so the extension bits have no effect on it.
    if (from.x != to.x) {
        // Both extensions are computed from the original points, as to may already be replaced
        // when from is extended. The squares, drawn earlier, stay at the original points.
        const CPoint first = from, last = to;
        if (item.byte3 & 1)
            to = {m_rcPlot.right, YAt(first, last, m_rcPlot.right)};
        if (item.byte3 & 2)
            from = {m_rcPlot.left, YAt(first, last, m_rcPlot.left)};
    }
    DrawLine(m_pDC, from.x, from.y, to.x, to.y);
}

void CQXLinear::DrawStick(const VisibleBars& place, const DrawingItem& item, CPoint at) {
    if (item.value == INVALID_VALUE)
        return;
    // Integer division makes thin sticks plain lines: byte1 1 with a body of 5 gives 0. With byte1
    // 3 and a body of 8, half is 4 and the box is 9 pixels wide, because Rectangle leaves out its
    // right and bottom edges.
    const int other = PlotY(item.value), half = item.byte1 * place.bodyWidth / 6;
    const int top = min<int>(at.y, other), bottom = max<int>(at.y, other);
    if (half == 0) {
        DrawLine(m_pDC, at.x, top, at.x, bottom + 1);
        return;
    }
    // A nonzero byte2 leaves the box hollow. The line's brush is put back afterwards for the items
    // that follow.
    const HGDIOBJ fill = item.byte2 ? m_pDC->SelectObject(GetStockObject(NULL_BRUSH)) : nullptr;
    m_pDC->Rectangle(at.x - half, top, at.x + half + 1, bottom + 1);
    if (fill)
        m_pDC->SelectObject(fill);
}

// Beside the bar, whole inside the plot.
void CQXLinear::DrawItemText(CPoint at, const CString& text, COLORREF color) {
    const CFontScope font(m_pDC, ChartFont(FONT_PANE_TEXT));
    const CSize size = m_pDC->GetTextExtent(text);
    const int half = size.cy / 2;
    // With a plot top of 0 and a text height of 14, a bar at y 3 gets its text centred at 8. The
    // outer min lets the bottom limit win when the plot is too low for both.
    const int y = min<int>(max<int>(at.y, m_rcPlot.top + half + 1), m_rcPlot.bottom - half - 1);
    const int x = min<int>(at.x + 5, m_rcPlot.right - size.cx);
    if (ChartOptionFlags & OPTION_LABEL_BOXES) {
        CBrush back(m_pDC->FillColor(ChartColor(CHART_QUOTE_HIGHLIGHT).color));
        const CRect box(x, y - half, x + size.cx, y - half + size.cy);
        m_pDC->FillRect(&box, &back);
    }
    const COLORREF old = m_pDC->SetTextColor(color);
    DrawAnchoredText(x, y, text, DT_LEFT, DT_VCENTER);
    // The qualified call sets the saved colour back exactly as it was returned, bypassing the
    // derived class.
    m_pDC->CDC::SetTextColor(old);
}

// The bands are painted on a picture of their own; what was drawn before is laid over it, all but the background.
void CQXLinear::DrawBackgroundBands(const VisibleBars& place, const CTechLineData& line) {
    const int count = CountOf(place, line.values.size());
    if (!(line.flags & TECHLINE_BAND) || count < 1 || m_rcPlot.IsRectEmpty())
        return;
    // This colour fills the new picture and is also the transparent key below. Both must equal the
    // background already on the paper, or the old drawing would hide the bands.
    const COLORREF background = PaperOf(*m_pDC, ChartColor(CHART_BACKGROUND).color);
    const int width = m_rcPlot.Width(), height = m_rcPlot.Height();
    CDC memory;
    CBitmap bitmap;
    if (!memory.CreateCompatibleDC(m_pDC) || !bitmap.CreateCompatibleBitmap(m_pDC, width, height))
        return;
    CBitmap* old = memory.SelectObject(&bitmap);
    memory.FillSolidRect(0, 0, width, height, background);
    // Half the distance between two slots: at 8 pixels it is 4, and a band of 9 pixels touches its
    // neighbour without a gap. A single slot has no distance to measure and gets 1.
    const int half = place.slots.size() > 1 ? static_cast<int>(place.slots[1].x - place.slots[0].x + 1) / 2 : 1;
    for (int i = 0; i < count; ++i) {
        const auto& item = line.values[place.first + i].item;
        if (!item || item->kind != ITEM_BACKGROUND)
            continue;
        const int x = SlotX(place, i) - m_rcPlot.left;
        const auto corner = [](int cornerX, int cornerY, COLORREF color) {
            // TRIVERTEX wants 16 bits per channel, so 255 becomes 65280.
            return TRIVERTEX{
                cornerX, cornerY, WORD(GetRValue(color) << 8), WORD(GetGValue(color) << 8), WORD(GetBValue(color) << 8),
                0};
        };
        // Without a mode both corners have the same colour and the band is plain; otherwise it
        // runs from the first colour at the top to the second at the bottom.
        TRIVERTEX corners[] = {corner(x - half, 0, line.band.first),
                               corner(x + half + 1, height, line.band.mode ? line.band.second : line.band.first)};
        GRADIENT_RECT area{0, 1};
        memory.GradientFill(corners, 2, &area, 1, GRADIENT_FILL_RECT_V);
    }
    // The old drawing must be copied over the bands before the result goes back, since the BitBlt
    // replaces the whole plot.
    memory.TransparentBlt(0, 0, width, height, m_pDC, m_rcPlot.left, m_rcPlot.top, width, height, background);
    m_pDC->BitBlt(m_rcPlot.left, m_rcPlot.top, width, height, &memory, 0, 0, SRCCOPY);
    // A bitmap can't be deleted while it is selected in a device context, so the old one returns
    // before the destructors run.
    memory.SelectObject(old);
}
