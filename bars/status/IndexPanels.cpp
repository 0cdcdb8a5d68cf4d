/*
 * Keeps index figures as ready texts and draws them, either as boxes with columns or as a narrow
 * title strip. LoadLists decides which panels and columns exist, so it comes before the drawing;
 * UpdateIndexPanel stores one set of texts per code as quotes arrive. Both drawings look their
 * texts up through Current. StepFade moves m_rotation on and sets the level by which Faded blends
 * the colours of panels with several codes.
 */
#include "bars/status/IndexPanels.h"

#include <algorithm>
#include <cmath>

#include "config/ScrollNews.h"
#include "diagram/foundation/DrawGraph.h"
#include "diagram/foundation/SettingsColor.h"
#include "diagram/foundation/SkinPicture.h"
#include "helpers/text/Drawing.h"
#include "helpers/text/ValueFormat.h"
#include "marketdata/ICodePropertyMng.h"

namespace {

constexpr int c_nameFont = 10, c_numberFont = 11;
constexpr int c_gap = 2, c_margin = 5, c_separatorHeight = 10, c_fadeLevels = 10;
constexpr UINT c_line = DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX;

CString Formatted(double value, double unit, int decimals, unsigned flags) {
    char text[64] = "";
    // The unit is rounded, not cut, so 99.9999 gives a divisor of 100.
    CValueFormatter formatter{
        .value = value, .divisor = std::llround(unit), .decimals = decimals, .flags = flags, .out = text};
    formatter.Format();
    return CString(text).Trim();
}

CString Shown(const StatuBarPanel& panel, CString StatuBarPanel::*text) {
    // The change is stored without a sign and gets it here from the direction: with two decimals a
    // fall of 1.5 is stored as "1.50" and shown as "-1.50". Other texts, and a change of zero,
    // pass unaltered.
    const bool isSigned = text == &StatuBarPanel::change && panel.direction != 0;
    return isSigned ? (panel.direction > 0 ? "+" : "-") + panel.change : panel.*text;
}

void SelectFont(CDC& dc, int item) {
    if (CFont* font = SettingsFont(item))
        dc.SelectObject(font);
}

void DrawArrow(CDC& dc, int x, const CRect& strip, int direction, COLORREF color) {
    // The shaft is the column x + 2, and the two head rows are 3 and 5 pixels wide, so the arrow
    // fills x to x + 4. In a strip from 0 to 24 top is 3 and height 19; the head rows are 4 and 5
    // when rising, 20 and 19 when falling.
    const int top = strip.top + strip.Height() / 8, height = strip.bottom - 2 - top;
    dc.FillSolidRect(x + 2, top, 1, height, color);
    for (int i = 1; i <= 2; ++i)
        dc.FillSolidRect(x + 2 - i, direction > 0 ? top + i : top + height - 1 - i, 2 * i + 1, 1, color);
}

}  // namespace

StatusColors StatusColors::Load() {
    // The values are assigned by position, so their order must be that of the fields.
    return {SettingsColor(1010, RGB(30, 31, 32)), SettingsColor(1011, RGB(153, 153, 153)),
            SettingsColor(1012, RGB(39, 43, 43)), SettingsColor(1013, RGB(10, 9, 9)),
            SettingsColor(1014, RGB(10, 9, 9)),   SettingsColor(10, RGB(255, 0, 0)),
            SettingsColor(12, RGB(0, 0, 255)),    SettingsColor(11, RGB(122, 122, 122)),
            SettingsColor(8, RGB(255, 255, 255)), SettingsColor(13, RGB(241, 200, 29))};
}

// --- Lists and figures -----------------------------------------------------------------------------------------------

void CIndexPanels::LoadLists(IQxScrollNews& settings) {
    const struct {
        int isShown;
        int (IQxScrollNews::*read)(CStringArray*);
    } lists[] = {{1, &IQxScrollNews::GetFirstListCodes},
                 {settings.GetShowTwoIndex(), &IQxScrollNews::GetSecondListCodes},
                 {settings.GetShowThirdIndex(), &IQxScrollNews::GetThirdListCodes},
                 {settings.GetShowFourthIndex(), &IQxScrollNews::GetFourthListCodes}};
    m_lists.clear();
    for (const auto& list : lists) {
        CStringArray texts;
        // GetShowIndex switches all lists off, also the first, whose own flag is fixed.
        if (list.isShown && settings.GetShowIndex())
            (settings.*list.read)(&texts);
        std::vector<common::CodeID> codes;
        for (const CString& text : texts) {
            if (common::CodeID code; code.fromString(text.Str()))
                codes.push_back(code);
        }
        // Empty lists are left out, so a panel number is not a list number: if just the first and
        // third list have codes, they are panels 0 and 1.
        if (!codes.empty())
            m_lists.push_back(codes);
    }

    StatusNumber amount, volume;
    settings.GetTotal(&amount);
    settings.GetTotalCount(&volume);
    // The order matters, because MeasureColumns drops columns from the end when room is short.
    const std::pair<bool, Text> columns[] = {{settings.GetShowNewPrice() == 1, &StatuBarPanel::price},
                                             {settings.GetUpDown() == 1, &StatuBarPanel::change},
                                             {settings.GetUpDownRate() == 1, &StatuBarPanel::changeRate},
                                             {volume.value != 0, &StatuBarPanel::volume},
                                             {amount.value != 0, &StatuBarPanel::amount}};
    m_columns.clear();
    for (const auto& [isShown, text] : columns) {
        if (isShown)
            m_columns.push_back(text);
    }
}

std::vector<common::CodeID> CIndexPanels::GetCodes() const {
    std::vector<common::CodeID> codes;
    // The filter looks at what has been added so far, so duplicates go within a list as well as
    // between lists: A, B and B, C give A, B, C.
    for (const auto& list : m_lists)
        std::ranges::copy_if(list, std::back_inserter(codes),
                             [&](auto& code) { return !std::ranges::count(codes, code); });
    return codes;
}

bool CIndexPanels::Rolls() const {
    return std::ranges::any_of(m_lists, [](const auto& list) { return list.size() > 1; });
}

void CIndexPanels::UpdateIndexPanel(const common::TableQuote& quote) {
    const auto property = PropertyOf(quote.code);
    // Without a property there is no unit to format with, and the earlier texts stay.
    if (!property)
        return;
    m_texts[quote.code] = {property->name,
                           Formatted(quote.latest, property->priceUnit, property->decimals, VF_ZERO_DASH),
                           Formatted(std::abs(quote.change), property->priceUnit, property->decimals, VF_ZERO_DECIMALS),
                           Formatted(quote.changeRate, 1, 2, VF_PERCENT),
                           Formatted(quote.amount, 1, 2, VF_AUTO_UNIT | VF_ZERO_DASH),
                           Formatted(static_cast<double>(quote.volume), 1, 2, VF_AUTO_UNIT | VF_ZERO_DASH),
                           (quote.change > 0) - (quote.change < 0)};
}

const StatuBarPanel& CIndexPanels::Current(int panel) const {
    static const StatuBarPanel& unknown = *new StatuBarPanel;
    const auto found = m_texts.find(CurrentCode(panel));
    return found == m_texts.end() ? unknown : found->second;
}

bool CIndexPanels::StepFade() {
    // From level 0 with step 1, ten calls reach 10, where m_rotation moves on and the step turns.
    // Ten more return to 0, where the step turns again and the result is false, so one change
    // takes twenty calls.
    m_fadeLevel += m_fadeStep;
    if (m_fadeLevel == c_fadeLevels)
        ++m_rotation;
    if (m_fadeLevel == c_fadeLevels || m_fadeLevel == 0)
        m_fadeStep = -m_fadeStep;
    return m_fadeLevel > 0;
}

// --- Drawing ---------------------------------------------------------------------------------------------------------

CRect CIndexPanels::PlaceOf(int panel, const CRect& area) const {
    // The gap is added once before dividing because the last panel needs none after it: 400 pixels
    // for three panels give 402 / 3 - 2 = 132 each, at 0, 134 and 268. There must be at least one
    // panel, or this divides by zero.
    const int width = (area.Width() + c_gap) / GetCount() - c_gap;
    return {CPoint(area.left + panel * (width + c_gap), area.top), CSize(width, area.Height())};
}

const common::CodeID* CIndexPanels::CodeAt(const CRect& area, CPoint point) const {
    for (int panel = 0; panel < GetCount(); ++panel) {
        if (PlaceOf(panel, area).PtInRect(point))
            return &CurrentCode(panel);
    }
    return nullptr;
}

COLORREF CIndexPanels::Faded(COLORREF color, int panel) const {
    // A list of one code has nothing to change to and keeps its full colour.
    return m_lists[panel].size() > 1 ? BlendColor(color, m_colors.background, m_fadeLevel * 10) : color;
}

// As many columns as fit, the same in every panel; all as wide as each other where there is room for that.
std::vector<CIndexPanels::Column> CIndexPanels::MeasureColumns(CDC& dc, int room) const {
    std::vector<Column> columns;
    int used = 0, widest = 0;
    for (const Text text : m_columns) {
        int width = 0;
        for (int panel = 0; panel < GetCount(); ++panel)
            width = std::max<int>(width, dc.GetTextExtent(Shown(Current(panel), text)).cx + 2 * c_gap + 1);
        // Stops at the first column that does not fit, even if a later one would.
        if (used + width > room)
            break;
        columns.push_back({text, width});
        used += width;
        widest = std::max(widest, width);
    }
    const int count = static_cast<int>(columns.size());
    // Widths 50, 60 and 70 use 180. In a room of 240 each gets 80; in 200 three times 70 is too
    // much, so each grows by 20 / 3 = 6. With no column the loop does not run, so there is no
    // division by a count of zero.
    for (Column& column : columns)
        column.width = widest * count <= room ? room / count : column.width + (room - used) / count;
    return columns;
}

void CIndexPanels::DrawValues(CDC& dc, int panel, const CRect& box, const std::vector<Column>& columns) const {
    const StatuBarPanel& texts = Current(panel);
    CRect cell = box;
    for (const Column& column : columns) {
        cell.right = cell.left + column.width;
        if (cell.left > box.left)
            dc.FillSolidRect(cell.left, cell.CenterPoint().y - c_separatorHeight / 2, 1, c_separatorHeight,
                             m_colors.grey);
        const bool isSum = column.text == &StatuBarPanel::amount || column.text == &StatuBarPanel::volume;
        dc.SetTextColor(Faded(isSum ? m_colors.volume : m_colors.Of(texts.direction), panel));
        dc.DrawText(Shown(texts, column.text), &cell, c_line | DT_CENTER);
        cell.left = cell.right;
    }
}

void CIndexPanels::DrawIndexPanels(CDC& dc, const CRect& area, CxImage& box) const {
    if (area.IsRectEmpty() || m_lists.empty())
        return;
    const int saved = dc.SaveDC();
    dc.SetBkMode(TRANSPARENT);
    dc.FillSolidRect(area.left, area.top, area.Width(), 1, m_colors.border);
    SelectFont(dc, c_nameFont);
    int nameWidth = 0;
    for (int panel = 0; panel < GetCount(); ++panel) {
        CRect name = PlaceOf(panel, area);
        name.left += c_margin;
        dc.SetTextColor(Faded(m_colors.name, panel));
        dc.DrawText(Current(panel).name, &name, c_line);
        nameWidth = std::max<int>(nameWidth, dc.GetTextExtent(Current(panel).name).cx);
    }
    SelectFont(dc, c_numberFont);
    // Used as margins, not as a rectangle. The widest name sets the left one for all panels, so
    // the boxes line up. An area 24 high and a box of 20 give 2 at top and bottom, a taller box
    // gives 0.
    const CRect inside(nameWidth + 2 * c_margin, std::max(area.Height() - static_cast<int>(box.GetHeight()), 0) / 2, 3,
                       0);
    const std::vector<Column> columns = MeasureColumns(dc, PlaceOf(0, area).Width() - inside.left - inside.right);
    for (int panel = 0; panel < GetCount() && !columns.empty(); ++panel) {
        CRect values = PlaceOf(panel, area);
        values.DeflateRect(inside.left, inside.top, inside.right, inside.top);
        if (IsColorAsShipped(1010))  // else the bar's own colour shows through
            CDrawGraph::DrawExtrudeBitmap(&dc, &box, values, CRect(2, 2, 2, 2));
        DrawValues(dc, panel, values, columns);
    }
    dc.RestoreDC(saved);
}

void CIndexPanels::DrawTitleStrip(CDC& dc, const CRect& area) const {
    const int saved = dc.SaveDC();
    // The loop below looks at the room once per panel, so the clipping cuts off what the last one
    // writes beyond the edge.
    dc.IntersectClipRect(&area);
    dc.FillSolidRect(&area, m_colors.background);
    dc.SetBkMode(TRANSPARENT);
    SelectFont(dc, c_nameFont);
    const int gap = dc.GetTextExtent("A").cx / 2 + 1;
    CRect rest = area;
    const auto write = [&](const CString& text, COLORREF color) {
        dc.SetTextColor(color);
        dc.DrawText(text, &rest, c_line);
        rest.left += dc.GetTextExtent(text).cx + gap;
    };
    const auto shows = [&](Text text) { return std::ranges::count(m_columns, text) > 0; };
    for (int panel = 0; panel < GetCount() && rest.left < area.right; ++panel) {
        const StatuBarPanel& texts = Current(panel);
        const COLORREF color = m_colors.Of(texts.direction);
        write(texts.name, m_colors.name);
        if (shows(&StatuBarPanel::price))
            write(texts.price, color);
        if (shows(&StatuBarPanel::change)) {
            if (texts.direction != 0)
                DrawArrow(dc, rest.left, area, texts.direction, color);
            // Five pixels are the arrow's width, left free for an unchanged figure too. The arrow
            // replaces the sign, so the change is written as stored.
            rest.left += 5 + gap;
            write(texts.change, color);
            write(texts.changeRate, color);
        }
        write(texts.amount, m_colors.name);
        dc.FillSolidRect(rest.left, area.top + 3, 1, area.Height() - 6, RGB(85, 85, 85));
        rest.left += 2 + gap;
    }
    dc.RestoreDC(saved);
}
