// The menu of a figure, and what its commands change.
#include <algorithm>
#include <ranges>
#include <utility>

#include "charts/commands/ChartMenu.h"
#include "charts/data/Texts.h"
#include "charts/drawtools/DrawToolHost.h"
#include "charts/drawtools/DrawToolMgr.h"
#include "charts/drawtools/dialogs/PropertyDialogs.h"
#include "charts/drawtools/figures/GraphBase.h"
#include "helpers/text/Dates.h"
#include "outside/sharedon/TimeHelper.h"
#include "platform/mfc/ColorDialog.h"
#include "platform/text/Language.h"

namespace {

constexpr UINT c_color = 32777, c_delete = 32778, c_properties = 32780, c_width = 32781;
constexpr MenuEntry c_menu[] = {
    {"属性", c_properties}, {"颜色", c_color}, {"删除划线", c_delete}, {"线宽设置", c_width}, {}};

// While a dialog was open, a notice may have led the chart to another security.
bool IsStillThere(const CGraphBase& figure) {
    // LoadFigures, Abandon and Delete detach what they drop, and all of them can run while a
    // dialog handles messages.
    if (!figure.IsAttached())
        ::MessageBox(::GetActiveWindow(), text::InUsersCharacters("这条画线已不在图上，修改未保存。"),
                     ChartText(c_propertiesText), MB_ICONWARNING);
    return figure.IsAttached();
}

}  // namespace

// Returns 0 when no figure lies under the point, which leaves the click to the caller. Open text
// is committed first, so the menu acts on what was typed.
int CDrawToolMgr::OnContextMenu(UINT, CPoint point, HWND) {
    const HWND window = m_pChart->GetHWnd();
    if (!window)
        return 0;
    EndEditing();
    PlaceObjects();
    const Figure figure = FigureAt(point, true);
    Select(figure);
    if (!figure)
        return 0;
    const HMENU menu = CreateMenuFromTable(c_menu, true);
    const int command = TrackChartMenu(menu, window);
    DestroyMenu(menu);
    // The menu handles messages while it is open, so the figure may be gone; the command is then
    // dropped without a word.
    if (!figure->IsAttached())
        return 1;
    if (command == c_properties)
        EditProperties(figure);
    else if (command == c_color)
        ChooseColor(figure);
    else if (command == c_width)
        ChooseWidth(figure);
    else if (command == c_delete)
        Delete({figure});
    return 1;
}

void CDrawToolMgr::EditProperties(const Figure& figure) {
    // Anchors hold prices multiplied by this unit and the dialog shows them divided: with a unit
    // of 1000, 12340 appears as 12.34.
    const double unit = figure->GetArea().priceUnit;
    CDrawToolPropertyDlg dialog(CWnd::FromHandle(m_pChart->GetHWnd()), [this, figure](const CString& label) {
        return figure->IsAttached() && IsLabelUsed(figure, label);
    });
    dialog.m_typeName = ToolName(figure->m_drawing.type);
    dialog.m_number = figure->m_drawing.id;
    dialog.m_label = figure->m_drawing.label;
    for (int i = 0; i < figure->CountAnchors(); ++i) {
        const auto& [time, price] = figure->m_drawing.anchors[i];
        // An anchor without a bar shows its stored time instead, cut from milliseconds to the
        // seconds CTime takes.
        const int bar = figure->GetBar(i);
        dialog.m_ends.push_back(
            {bar < 0 ? CTime(TimeHelper::getMillisecondTime(time) / 1000) : m_pChart->GetTimeByIndex(bar),
             price / unit});
    }
    // The date is packed as year, month, day: 20240315 splits into 2024, 3 and 15. Zero means no
    // limit is known, and m_oldest is left as it was.
    if (const long oldest = OldestDateInReach())
        dialog.m_oldest = CTime(oldest / 10000, oldest / 100 % 100, oldest % 100, 0, 0, 0);
    // Copied before the waiting dates are filled in. Those then differ from the copy, so pressing
    // OK keeps them waiting even if the user did not touch them.
    const auto placed = dialog.m_ends;
    const std::pair key(figure->m_drawing.type, figure->m_drawing.id);
    if (const auto waiting = m_typed.find(key); waiting != m_typed.end()) {
        for (const auto& [end, date] : waiting->second.dates)
            dialog.m_ends[end].time = date;
    }
    if (dialog.DoModal() != IDOK || !IsStillThere(*figure))
        return;

    // What the user left alone is not worked out anew.
    figure->m_drawing.label = dialog.m_label;
    // The copy of the drawing records the anchor times from which PlaceTypedDates later tells
    // whether the figure was moved.
    TypedDates typed{figure->m_drawing, {}};
    for (int i = 0; i < figure->CountAnchors(); ++i) {
        const auto& [time, price] = dialog.m_ends[i];
        // Comparing with the copy keeps an untouched price from picking up rounding through
        // division and multiplication.
        if (price != placed[i].price)
            figure->m_drawing.anchors[i].price = price * unit;
        if (time != placed[i].time)
            typed.dates[i] = time;
    }
    Commit(figure);
    // This replaces an older entry for the same drawing, even when no date was changed.
    m_typed.insert_or_assign(key, std::move(typed));
    PlaceTypedDates();
}

// They wait for their bars, also while the chart shows something else, until the drawing goes or is moved.
void CDrawToolMgr::PlaceTypedDates() {
    // True drops an entry. Those of another security stay; otherwise an entry ends when its
    // drawing is missing, has other anchor times or has received its dates. A new colour or price
    // does not end the wait.
    std::erase_if(m_typed, [this](const auto& entry) {
        const auto& [drawing, dates] = entry.second;
        if (drawing.code != m_code)
            return false;
        const auto found = std::ranges::find_if(m_figures, [&](const Figure& figure) {
            return std::pair(figure->m_drawing.type, figure->m_drawing.id) == entry.first;
        });
        const auto isMoved = [&](const Drawing& now) {
            return now.anchors[0].time != drawing.anchors[0].time || now.anchors[1].time != drawing.anchors[1].time;
        };
        return found == m_figures.end() || isMoved((*found)->m_drawing) || PlaceDates(*found, dates);
    });
}

// False means try again at a later painting: the figure is hidden, or bars for a date are still
// missing. HasBarsSince asks for them as a side effect.
bool CDrawToolMgr::PlaceDates(const Figure& figure, const std::map<int, CTime>& dates) {
    const auto isLoaded = [this](const CTime& date) { return HasBarsSince(date); };
    if (!figure->IsVisible() || !std::ranges::all_of(dates | std::views::values, isLoaded))
        return false;
    const Drawing unmoved = figure->m_drawing;
    for (const auto& [end, date] : dates)
        figure->SetAnchor(end, m_pChart->TimeToIndex(date), figure->m_drawing.anchors[end].price);
    // The old anchors must be back before Commit, which deletes a reversed figure. The result is
    // still true, so these dates are not tried again.
    if (figure->IsReversed()) {  // it could be neither seen nor grabbed
        figure->m_drawing = unmoved;
        figure->SyncAnchors(figure->GetArea());
    }
    Commit(figure);
    return true;
}

void CDrawToolMgr::ChooseColor(const Figure& figure) {
    CColorDialog dialog(figure->m_drawing.color, CC_RGBINIT, CWnd::FromHandle(m_pChart->GetHWnd()));
    // The order matters: a cancelled dialog returns before IsStillThere can show its warning.
    if (dialog.DoModal() != IDOK || !IsStillThere(*figure))
        return;
    figure->m_drawing.color = dialog.GetColor();
    Commit(figure);
}

void CDrawToolMgr::ChooseWidth(const Figure& figure) {
    CCHANGELINEPROPERTY dialog(CWnd::FromHandle(m_pChart->GetHWnd()), figure->m_drawing.penWidth);
    if (dialog.DoModal() != IDOK || !IsStillThere(*figure))
        return;
    figure->m_drawing.penWidth = dialog.m_width;
    Commit(figure);
}

// Empty labels may repeat. The search covers the loaded figures of this security, hidden ones
// included.
bool CDrawToolMgr::IsLabelUsed(const Figure& figure, const CString& label) const {
    return !label.IsEmpty() && std::ranges::any_of(m_figures, [&](const Figure& other) {
        return other != figure && other->m_drawing.label == label;
    });
}
