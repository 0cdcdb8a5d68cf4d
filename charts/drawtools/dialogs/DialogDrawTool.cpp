/*
 * Shows the drawing tools as a grid of cells and hands clicks to the manager, which selects a
 * tool, deletes or saves. RefreshCells brings the manager's state in, and painting and clicking
 * both ask IsOn about that copy. Open creates the window if there is none; closing only hides it,
 * so place and pictures are kept. Most keys are passed on to the chart.
 */
#include "charts/drawtools/dialogs/DialogDrawTool.h"

#include <utility>

#include "charts/data/Texts.h"
#include "helpers/window/Monitor.h"
#include "lang/Lexicana.h"
#include "platform/mfc/Dc.h"
#include "platform/user/Resources.h"
#include "skin/Facette.h"

namespace {

constexpr DialogTemplate c_template{"画线", 0, 0, 90, 151, WS_POPUP | WS_CAPTION | WS_SYSMENU};
const DialogResource c_resource(ThisModule(), CDialogDrawTool::IDD, c_template);

// 25 cells in 4 columns make 7 rows, so the grid takes 128 by 252 pixels.
constexpr int c_cellCount = 25, c_columns = 4, c_cellWidth = 32, c_cellHeight = 36;
constexpr COLORREF c_white = RGB(255, 255, 255), c_clear = RGB(255, 0, 255);  // what the pictures leave out
constexpr COLORREF c_ground = RGB(28, 30, 34), c_disabled = RGB(94, 99, 109);

// From cell 1 on. The grey icons follow the coloured ones.
constexpr struct {
    // The rows must follow ToolType, because a cell's number is cast to it. The last three are the
    // pointer, deleting and saving.
    UINT tip;
    int icon;
} c_cells[c_cellCount] = {{c_horizontalLineText, 23},
                          {c_speedLinesText, 1},
                          {c_gannLinesText, 2},
                          {c_segmentText, 3},
                          {c_trendLineText, 4},
                          {c_parallelLinesText, 5},
                          {c_goldenSectionText, 6},
                          {c_bandLinesText, 7},
                          {c_percentLinesText, 8},
                          {c_regressionText, 9},
                          {c_regressionBandText, 10},
                          {c_regressionChannelText, 11},
                          {c_cycleLinesText, 12},
                          {c_fibonacciLinesText, 13},
                          {c_textToolText, 14},
                          {c_rectangleText, 15},
                          {c_arcText, 16},
                          {c_arcText, 17},
                          {c_circleText, 18},
                          {c_upArrowText, 20},
                          {c_downArrowText, 21},
                          {c_arrowText, 19},
                          {c_pointerText, 0},
                          {c_deleteDrawingText, 22},
                          {c_saveText, 24}};

int CellAt(CPoint point) {
    for (int cell = 1; cell <= c_cellCount; ++cell) {
        // PtInRect leaves out the right and bottom edges, so a point on a border belongs to one
        // cell only. The places after the last cell give noCell.
        if (CDialogDrawTool::CellRect(cell).PtInRect(point))
            return cell;
    }
    return CDialogDrawTool::noCell;
}

void MakeSilhouette(CBitmap& strip) {
    BITMAP size{};
    strip.GetBitmap(&size);
    CDC dc;
    dc.CreateCompatibleDC(nullptr);
    CBitmap* const old = dc.SelectObject(&strip);
    for (int y = 0; y < size.bmHeight; ++y) {
        for (int x = 0; x < size.bmWidth; ++x) {
            // The clear colour is left alone, since the image list makes its mask from it.
            if (dc.GetPixel(x, y) != c_clear)
                dc.SetPixel(x, y, c_disabled);
        }
    }
    // A bitmap can be in only one device context at a time, so it has to be released before the
    // image list reads it.
    dc.SelectObject(old);
}

}  // namespace

BEGIN_MESSAGE_MAP(CDialogDrawTool, CDialog)
ON_WM_ERASEBKGND()
ON_WM_PAINT()
ON_WM_LBUTTONDOWN()
ON_WM_LBUTTONDBLCLK()
ON_WM_MOUSEMOVE()
ON_WM_MOUSELEAVE()
END_MESSAGE_MAP()

CDialogDrawTool::~CDialogDrawTool() {
    if (m_tips.GetSafeHwnd())
        m_tips.DestroyWindow();
    if (GetSafeHwnd())
        DestroyWindow();
}

CRect CDialogDrawTool::CellRect(int cell) {
    // Cell 6 is in the second column of the second row, with its corner at (32, 36).
    return {CPoint((cell - 1) % c_columns * c_cellWidth, (cell - 1) / c_columns * c_cellHeight),
            CSize(c_cellWidth, c_cellHeight)};
}

// All of it is to be seen, though the chart may reach over the edge of the screen.
void CDialogDrawTool::Open(HWND chart, CPoint corner) {
    if (!GetSafeHwnd() && !Create(IDD, CWnd::FromHandle(chart)))
        return;
    m_chart = chart;
    CRect place;
    GetWindowRect(&place);
    // A palette that is already open stays where the user put it; the given corner counts only
    // when it appears.
    if (IsWindowVisible())
        corner = place.TopLeft();
    const CRect room(MonitorAt(corner).rcWork);
    // The left and top limits are applied last, so they win if the palette is larger than the
    // screen. With room up to 1920 and a width of 140, a corner at 1900 moves to 1780.
    corner.x = max(min(corner.x, room.right - place.Width()), room.left);
    corner.y = max(min(corner.y, room.bottom - place.Height()), room.top);
    SetWindowPos(nullptr, corner.x, corner.y, 0, 0, SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
    // Remembers that the user wants the palette. FollowChart hides the window without touching
    // this, and so can bring it back.
    m_bShown = true;
    ShowWindow(SW_SHOW);
}

void CDialogDrawTool::FollowChart(bool visible) {
    // SW_SHOWNA shows the window without activating it, so the keyboard stays where it was.
    if (GetSafeHwnd())
        ShowWindow(visible && m_bShown ? SW_SHOWNA : SW_HIDE);
}

void CDialogDrawTool::RefreshCells(const CDrawToolMgr::PaletteState& state) {
    // The state is stored even without a window, and a repaint follows only if something changed.
    if (std::exchange(m_state, state) != state && GetSafeHwnd())
        Invalidate(FALSE);
}

BOOL CDialogDrawTool::OnInitDialog() {
    CDialog::OnInitDialog();
    Facette_Init(m_hWnd, TRUE);
    // Comes after the skin, whose frame is part of what is measured.
    FitToCells();
    LoadImages();
    m_tips.Create(this, TTS_ALWAYSTIP | TTS_BALLOON);
    m_tips.Activate(TRUE);
    for (int cell = 1; cell <= c_cellCount; ++cell) {
        const CRect rect = CellRect(cell);
        m_tips.AddTool(this, ChartText(c_cells[cell - 1].tip), &rect, cell);
    }
    return TRUE;
}

// Cells are in pixels; the template and the skin's frame are not.
void CDialogDrawTool::FitToCells() {
    CRect window, client;
    GetWindowRect(&window);
    GetClientRect(&client);
    // Window less client is the frame, which is added to the grid: with 146 and 130 the frame is
    // 16, and the new width 144.
    SetWindowPos(nullptr, 0, 0, window.Width() - client.Width() + c_columns * c_cellWidth,
                 window.Height() - client.Height() + CellRect(c_cellCount).bottom,
                 SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
}

void CDialogDrawTool::LoadImages() {
    const auto add = [](CImageList& list, UINT id, COLORREF mask, bool grey) {
        // The bitmap is deleted at the end of the call; the image list keeps its own copy of the
        // pixels.
        CBitmap strip;
        if (!strip.Attach(LanguagePicture(id)))
            return;
        if (grey)
            MakeSilhouette(strip);
        list.Add(&strip, mask);
    };
    m_icons.DeleteImageList();
    m_icons.Create(19, 17, ILC_COLOR24 | ILC_MASK, 24, 24);
    // The strip has to hold exactly c_cellCount pictures, as the grey copy is expected to start at
    // that index. Coloured must therefore be added before grey.
    add(m_icons, 3050, c_clear, false);
    add(m_icons, 3050, c_clear, true);
    m_frame.DeleteImageList();
    m_frame.Create(c_cellWidth, c_cellHeight, ILC_COLOR24 | ILC_MASK, 1, 1);
    add(m_frame, 3056, c_white, false);
}

BOOL CDialogDrawTool::PreTranslateMessage(MSG* message) {
    // The tips learn of the mouse only through messages relayed to them.
    if (m_tips.GetSafeHwnd())
        m_tips.RelayEvent(message);
    // Only Escape and the keys of each window, as Alt+F4, are meant for the palette: the user looks at the chart.
    const WPARAM key = message->wParam;
    // Counts only for WM_SYSKEYDOWN: in a WM_CHAR the same number is a character, and VK_F4 equals
    // the letter s.
    const bool isOfWindow = key == VK_MENU || key == VK_F4 || key == VK_SPACE;
    const bool isKey = message->message == WM_KEYDOWN || message->message == WM_CHAR ||
                       (message->message == WM_SYSKEYDOWN && !isOfWindow);
    // While a dialog keeps the chart's window disabled, keys stay here and the focus is not moved.
    if (!isKey || key == VK_ESCAPE || !::IsWindowEnabled(::GetWindow(m_hWnd, GW_OWNER)))
        return CDialog::PreTranslateMessage(message);
    ::SetFocus(m_chart);
    MSG passed = *message;
    // The chart may have given the focus to a window of its own, so the message goes to whichever
    // has it now.
    passed.hwnd = ::GetFocus();
    // If the focus is still in the palette, passing the key on would lead straight back here. The
    // target's own shortcuts are tried before the key is dispatched.
    if (passed.hwnd && ::GetAncestor(passed.hwnd, GA_ROOT) != m_hWnd && !AfxPreTranslateMessage(&passed)) {
        TranslateMessage(&passed);
        DispatchMessage(&passed);
    }
    // The original message is used up, or the key would arrive twice.
    return TRUE;
}

void CDialogDrawTool::OnCancel() {
    // Cleared so that FollowChart does not reopen a palette that the user closed. The tool is
    // dropped with it, and the window remains for the next Open.
    m_bShown = false;
    m_manager.SelectTool(TOOL_NONE);
    ShowWindow(SW_HIDE);
}

bool CDialogDrawTool::IsOn(int cell) const {
    if (cell == TOOL_PARALLEL)
        return m_state.hasParallelSource;
    // noCell is never on, so a click beside the cells does nothing.
    return cell == deleteCell || cell == saveCell ? m_state.hasFigures : cell != noCell;
}

void CDialogDrawTool::OnPaint() {
    CPaintDC dc(this);
    CRect client;
    GetClientRect(&client);
    dc.FillSolidRect(&client, c_ground);
    // Without a tool the pointer cell is framed as the selected one.
    const int selected = m_state.tool == TOOL_NONE ? int(plainCursor) : int(m_state.tool);
    for (int cell = 1; cell <= c_cellCount; ++cell) {
        const CPoint corner = CellRect(cell).TopLeft();
        // A grey cell gets no frame under the mouse, except the one for saving.
        if (cell == selected || (cell == m_nHovered && (IsOn(cell) || cell == saveCell)))
            m_frame.Draw(&dc, 0, corner, ILD_TRANSPARENT);
        // The offset centres an icon of 19 by 17 in a cell of 32 by 36. Grey pictures lie
        // c_cellCount further on.
        m_icons.Draw(&dc, c_cells[cell - 1].icon + (IsOn(cell) ? 0 : c_cellCount), corner + CSize(6, 9),
                     ILD_TRANSPARENT);
    }
}

void CDialogDrawTool::OnLButtonDown(UINT, CPoint point) {
    const int cell = CellAt(point);
    if (!IsOn(cell) || !::IsWindowEnabled(::GetWindow(m_hWnd, GW_OWNER)))
        return;  // disabled: a question of the chart waits for its answer
    if (cell == deleteCell)
        m_manager.DeleteDrawings();
    else if (cell == saveCell)
        m_manager.SaveDrawings();
    else
        m_manager.SelectTool(cell == plainCursor ? TOOL_NONE : static_cast<ToolType>(cell));
}

// After the selected figure is deleted, a second click would ask about all others.
void CDialogDrawTool::OnLButtonDblClk(UINT flags, CPoint point) {
    // Windows reports the second of two quick clicks as a double click and not as another
    // button-down, so the other cells treat it as a plain click.
    if (CellAt(point) != deleteCell)
        OnLButtonDown(flags, point);
}

void CDialogDrawTool::OnMouseMove(UINT, CPoint point) {
    TRACKMOUSEEVENT track{sizeof(track), TME_LEAVE, m_hWnd, 0};
    // One request yields a single WM_MOUSELEAVE, so it is renewed with each move.
    TrackMouseEvent(&track);
    Hover(CellAt(point));
}

void CDialogDrawTool::Hover(int cell) {
    // Moves within one cell cause no repaint.
    if (std::exchange(m_nHovered, cell) != cell)
        Invalidate(FALSE);
}
