/*
 * Shows a formula's parameter tip with a spin edit in place of each known placeholder and puts new
 * values into the formula at once. SetData rebuilds everything: it creates the spins, then lays
 * out the tip with a pen that records text pieces and moves the spins, and finally sets the scroll
 * range. OnPaint draws the recorded pieces, shifted by the first visible row. A spin's change
 * comes back as a message to OnValueChanged, which stores it under the store's lock and then
 * notifies. While m_formula is null, such messages change nothing.
 */
#include "formula/dialogs/ParamEditWnd.h"

#include <algorithm>
#include <utility>

#include "formula/dialogs/Texts.h"
#include "formula/model/FormulaText.h"
#include "formula/service/IndexNotify.h"
#include "helpers/text/StringTableRef.h"
#include "helpers/window/LossOfWork.h"
#include "platform/mfc/Dc.h"
#include "platform/text/Gbk.h"

namespace {

constexpr char c_placeholder[] = "Param#";

constexpr int c_place = 1037, c_params = 1038, c_restore = 1039;
constexpr DialogItem c_items[] = {
    {"Edit", "", c_place, 0, 0, 281, 142, 0, 0, true},
    item::Button("恢复缺省", c_restore, 143, 149),
    item::Button("关闭", IDOK, 217, 149),
};
constexpr DialogTemplate c_dialog{"指标参数调整", 0, 0, 281, 167, item::c_dialog, c_items};
const DialogResource c_resource(ThisModule(), 137, c_dialog);

}  // namespace

BEGIN_MESSAGE_MAP(CParamEditWnd, CWnd)
ON_WM_PAINT()
ON_WM_VSCROLL()
ON_WM_MOUSEWHEEL()
ON_WM_LBUTTONDOWN()
ON_WM_RBUTTONDOWN()
ON_MESSAGE(CSpinEditWnd::WM_VALUE_CHANGED, OnValueChanged)
ON_MESSAGE(CSpinEditWnd::WM_ENTERED, OnEntered)
END_MESSAGE_MAP()

void CParamEditWnd::CreateIn(CWnd* dialog, int place, UINT id) {
    CWnd* const item = dialog->GetDlgItem(place);
    CRect rect;
    item->GetWindowRect(&rect);
    dialog->ScreenToClient(&rect);
    m_font = dialog->GetFont();
    // Leaves room for the scroll bar even while it is hidden, so that showing it never calls for a
    // new layout.
    m_width = rect.Width() - GetSystemMetrics(SM_CXHSCROLL) - 6;
    // WS_EX_CONTROLPARENT lets the Tab key reach the spins inside this window.
    CreateEx(WS_EX_CONTROLPARENT, nullptr, nullptr, WS_CHILD | WS_VISIBLE | WS_BORDER | WS_CLIPCHILDREN, rect, dialog,
             id);
    SetWindowPos(item, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
}

void CParamEditWnd::SetData(std::shared_ptr<CIndexFormula> formula) {
    // Cleared first, so that a message sent while the old spins are destroyed finds no formula to
    // change.
    m_formula = nullptr;
    for (const auto& spin : m_spins)
        spin->DestroyWindow();
    m_spins.clear();
    m_pieces.clear();
    m_formula = formula;
    m_pen = {1, 0};
    m_firstRow = 0;

    CClientDC dc(this);
    dc.SelectObject(m_font);
    const CSize size = dc.GetTextExtent(CString(c_placeholder));
    m_spinWidth = size.cx * 3 / 2 + dc.GetTextExtent("0").cx + 2;
    // At least 1, because the row height is used as a divisor.
    m_rowHeight = std::max<int>(2 * size.cy, 1);
    std::vector<CSpinEditWnd*> unplaced;
    for (int i = 0; formula && i < formula->GetParams().GetCount(); ++i) {
        AddSpinEdit(i);
        unplaced.push_back(m_spins.back().get());
    }
    for (const CString& line : SplitString(unplaced.empty() ? CString() : formula->GetParamTip(), "\r\n"))
        LayoutLine(dc, line, unplaced);
    // Parameters that the tip does not mention get a line of their own. That line contains the
    // spin's own name, so LayoutLine places at least this spin and the loop ends.
    while (!unplaced.empty()) {
        const CIndexParam& param = *unplaced[0]->GetParam();
        CString line;
        line.Format("%s:%s(%.2f-%.2f)", param.name, unplaced[0]->GetName(), param.min, param.max);
        LayoutLine(dc, line, unplaced);
    }

    CRect client;
    GetClientRect(&client);
    m_pageRows = std::max(client.Height() / m_rowHeight, 1);
    // The range includes its last row, hence the -1. With 10 rows and a page of 4 the thumb ends
    // at position 6, the same limit that ScrollTo keeps.
    SCROLLINFO range{
        sizeof range, SIF_RANGE | SIF_PAGE | SIF_POS, 0, m_pen.y / m_rowHeight - 1, UINT(m_pageRows), 0, 0};
    SetScrollInfo(SB_VERT, &range);
    ShowScrollBar(SB_VERT, m_pen.y > client.Height());
    Invalidate();
}

// The parameter is attached last: showing the first value, rounded, must change nothing.
void CParamEditWnd::AddSpinEdit(int index) {
    CIndexParam* param = m_formula->GetParams().GetAt(index);
    auto spin = std::make_unique<CSpinEditWnd>();
    spin->Create(this, CRect(0, 0, m_spinWidth - 2, m_rowHeight * 3 / 4), index);
    spin->SetFont(m_font);
    spin->SetParam(param->min, param->max, param->value, param->step > 0 ? param->step : 1, 0);
    CString name;
    name.Format("%s%d", c_placeholder, index + 1);
    spin->SetName(name);
    spin->SetParam(param);
    // A spin's place in m_spins is its parameter's index; ParamAt and OnValueChanged rely on it.
    m_spins.push_back(std::move(spin));
}

// Cuts the line at each placeholder that has an unplaced spin: the text before it and the spin are
// placed, and the search goes on in the rest. A number without a spin, or one already placed,
// stays in the text and is skipped.
void CParamEditWnd::LayoutLine(CDC& dc, CString line, std::vector<CSpinEditWnd*>& unplaced) {
    for (int start = line.Find(c_placeholder); start >= 0;) {
        // sizeof counts the terminating zero, too. All digits are taken, so that Param#12 is not
        // read as Param#1.
        int end = start + sizeof c_placeholder - 1;
        while (end < line.GetLength() && line[end] >= '0' && line[end] <= '9')
            ++end;
        const auto spin = std::ranges::find(unplaced, line.Mid(start, end - start), &CSpinEditWnd::GetName);
        if (spin != unplaced.end()) {
            PlaceCaption(dc, line.Left(start));
            PlaceSpinEdit(**spin);
            unplaced.erase(spin);
            line = line.Mid(end);
            end = 0;
        }
        start = line.Find(c_placeholder, end);
    }
    PlaceText(dc, line);
    NewRow();
}

// What names a parameter ("第四条:") stands in the row of its field.
void CParamEditWnd::PlaceCaption(CDC& dc, const CString& text) {
    // The caption is what follows the last semicolon. Without one, ReverseFind gives -1, end is 0
    // and the whole text is the caption.
    const int end = text.ReverseFind(';') + 1;
    // Measured before anything is placed. With a width of 300, the pen at 200, a text of 50 and a
    // spin of 60, 200 + 50 + 2 + 60 is 312, so the caption starts a new row together with its
    // field.
    const bool fits = m_pen.x + dc.GetTextExtent(text).cx + 2 + m_spinWidth <= m_width;
    PlaceText(dc, text.Left(end));
    if (!fits && m_pen.x > 1)
        NewRow();
    PlaceText(dc, text.Mid(end));
}

void CParamEditWnd::PlaceText(CDC& dc, CString text) {
    while (!text.IsEmpty()) {
        int fits = 0;
        while (fits < text.GetLength()) {
            // Advances by whole characters, so that a row never ends inside a double-byte one.
            const int next = fits + static_cast<int>(text::CharBytes(text.GetString() + fits));
            // The first character of a row is taken even if it is too wide; otherwise nothing
            // would ever fit and the loop would not end.
            const bool firstOfRow = fits == 0 && m_pen.x == 1;
            if (!firstOfRow && m_pen.x + dc.GetTextExtent(text.Left(next)).cx > m_width)
                break;
            fits = next;
        }
        m_pieces.push_back({m_pen, text.Left(fits)});
        m_pen.x += dc.GetTextExtent(text.Left(fits)).cx + 2;
        text = text.Mid(fits);
        if (!text.IsEmpty())
            NewRow();
    }
}

void CParamEditWnd::PlaceSpinEdit(CSpinEditWnd& spin) {
    if (m_pen.x + m_spinWidth > m_width)
        NewRow();
    // The spin is three quarters of a row high, so an eighth above centres it: in a row of 32 it
    // takes 4 to 28. No scroll offset is needed, as SetData has reset m_firstRow to 0.
    spin.SetWindowPos(nullptr, m_pen.x, m_pen.y + m_rowHeight / 8, 0, 0, SWP_NOSIZE | SWP_NOZORDER | SWP_SHOWWINDOW);
    m_pen.x += m_spinWidth;
}

// Read anew each time: an edit of the formula in another window gives it new ones.
const CIndexParam* CParamEditWnd::ParamAt(size_t place) const {
    return m_formula ? m_formula->GetParams().GetAt(static_cast<int>(place)) : nullptr;
}

void CParamEditWnd::RestoreDefaults() {
    for (size_t i = 0; i < m_spins.size(); ++i) {
        if (const CIndexParam* param = ParamAt(i))
            m_spins[i]->SetValue(param->defaultValue);
    }
}

void CParamEditWnd::ShowValues() {
    for (size_t i = 0; i < m_spins.size(); ++i) {
        const CIndexParam* param = ParamAt(i);
        // A field that already shows the value is left alone, which spares the user's caret and
        // selection.
        if (!param || (m_spins[i]->HasValue() && m_spins[i]->GetValue() == param->value))
            continue;
        // The local pointer also keeps the formula, and with it param, alive until the value is
        // shown.
        const std::shared_ptr<CIndexFormula> formula = std::exchange(m_formula, nullptr);  // nothing is changed by it
        m_spins[i]->SetValue(param->value);
        m_formula = formula;
    }
}

LRESULT CParamEditWnd::OnValueChanged(WPARAM, LPARAM param) {
    for (size_t i = 0; m_formula && i < m_spins.size(); ++i) {
        const CSpinEditWnd& spin = *m_spins[i];
        const CIndexParam* changed = ParamAt(i);
        // The message carries the parameter's address, which identifies the spin. Unfinished input
        // and a value already in force are passed over, so neither is stored or announced.
        if (LPARAM(spin.GetParam()) != param || !spin.HasValue() || !changed || spin.GetValue() == changed->value)
            continue;
        std::vector<double> values;
        // Values go by position, so those before the changed one are sent along. They come from
        // the formula and not from the spins, whose text may be rounded or half typed.
        for (size_t before = 0; before < i; ++before)
            values.push_back(ParamAt(before)->value);
        values.push_back(spin.GetValue());
        {
            // Released before the notification, so that its receivers do not run under this lock.
            const std::lock_guard lock(m_store);
            m_formula->SetParamValues(values);
        }
        CIndexModifyParam change{m_formula.get(), m_formula->GetName(), m_formula->GetFormulaType(), CHANGE_PARAMS};
        SendIndexNotify(NOTIFY_MODIFIED, &change);
    }
    return 1;
}

BOOL CParamEditWnd::PreTranslateMessage(MSG* message) {
    if (message->message != WM_KEYDOWN || message->wParam != VK_RETURN || m_spins.empty())
        return CWnd::PreTranslateMessage(message);
    // Enter moves on to the next field and from the last to the first. Without a focused field the
    // search yields the size, which leads to the first as well.
    const size_t focused = std::ranges::find_if(m_spins, &CSpinEditWnd::HasFocus) - m_spins.begin();
    m_spins[focused + 1 < m_spins.size() ? focused + 1 : 0]->SetFocus();
    return TRUE;
}

void CParamEditWnd::OnPaint() {
    CPaintDC dc(this);
    CRect client;
    GetClientRect(&client);
    dc.FillSolidRect(&client, RGB(255, 255, 255));
    dc.SelectObject(m_font);
    dc.SetBkMode(TRANSPARENT);
    dc.SetTextColor(RGB(0, 0, 0));
    constexpr UINT c_oneLine = DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX;
    if (m_formula && m_spins.empty())
        dc.DrawText(QuoteText(c_noParametersText), &client, c_oneLine | DT_CENTER);
    for (const Piece& piece : m_pieces) {
        // Pieces keep their layout position; only drawing subtracts the scrolled rows.
        const int top = piece.place.y - m_firstRow * m_rowHeight;
        CRect rect(piece.place.x, top, client.right, top + m_rowHeight);
        dc.DrawText(piece.text, &rect, c_oneLine);
    }
}

void CParamEditWnd::ScrollTo(int row) {
    // The last page stays full: 10 rows with 4 visible allow first rows 0 to 6. Callers may
    // therefore pass any row.
    row = std::clamp<int>(row, 0, std::max<int>(m_pen.y / m_rowHeight - m_pageRows, 0));
    if (row == m_firstRow)
        return;
    // Old row minus new one: from 2 to 5 gives -3, which moves the content up by three rows.
    const int rows = std::exchange(m_firstRow, row) - row;
    SetScrollPos(SB_VERT, row);
    // Moves the child spins along; the text is drawn anew after Invalidate.
    ScrollWindow(0, rows * m_rowHeight);
    Invalidate();
}

LRESULT CParamEditWnd::OnEntered(WPARAM, LPARAM field) {
    CRect place;
    ::GetWindowRect(reinterpret_cast<HWND>(field), &place);
    ScreenToClient(&place);
    // Adding the scrolled rows turns the window position back into a layout row, also for a field
    // above the visible part.
    const int row = (place.top + m_firstRow * m_rowHeight) / m_rowHeight;
    // Scrolls no further than needed: with 4 rows visible from row 2, a field in row 9 makes row 6
    // the first, and one in row 4 moves nothing.
    ScrollTo(std::clamp(m_firstRow, row - m_pageRows + 1, row));
    return 0;
}

void CParamEditWnd::OnVScroll(UINT request, UINT position, CScrollBar* bar) {
    // A bar is passed only for a scroll bar control; the window's own bar comes as null.
    if (bar)
        return;
    if (request == SB_LINEUP || request == SB_LINEDOWN)
        ScrollTo(m_firstRow + (request == SB_LINEUP ? -1 : 1));
    else if (request == SB_PAGEUP || request == SB_PAGEDOWN)
        ScrollTo(m_firstRow + (request == SB_PAGEUP ? -m_pageRows : m_pageRows));
    else if (request == SB_TOP || request == SB_BOTTOM)
        ScrollTo(request == SB_TOP ? 0 : m_pen.y / m_rowHeight);
    else if (request == SB_THUMBTRACK)
        ScrollTo(static_cast<int>(position));
}

BOOL CParamEditWnd::OnMouseWheel(UINT, short delta, CPoint) {
    // Turning the wheel forward gives a positive delta and must lead towards the first row, hence
    // the minus.
    ScrollTo(m_firstRow - m_wheel.Step(delta));
    return TRUE;
}

BEGIN_MESSAGE_MAP(CIndexParamModifyDlg, CFormulaDialog)
ON_WM_ENABLE()
ON_BN_CLICKED(c_restore, OnRestore)
END_MESSAGE_MAP()

CIndexParamModifyDlg::CIndexParamModifyDlg(CFormulaStore& store, CIndexFormula& formula, CWnd* parent)
    : CFormulaDialog(137, parent), m_formula(formula.shared_from_this()), m_params(store) {}

BOOL CIndexParamModifyDlg::OnInitDialog() {
    CPlainDialog::OnInitDialog();
    // Must come before SetData, which measures the text with the font and width set here.
    m_params.CreateIn(this, c_place, c_params);
    m_params.SetData(m_formula);
    return TRUE;
}

// The values count at once: those that were found by trying would have to be found again.
void CIndexParamModifyDlg::OnRestore() {
    const CIndexParams& params = m_formula->GetParams();
    size_t changed = 0;
    // Each comparison adds 1 when a value differs from its default.
    for (int i = 0; i < params.GetCount(); ++i)
        changed += params.GetAt(i)->value != params.GetAt(i)->defaultValue;
    const auto question = [&] {
        return text::InUsersCharacters("确定要把%s的%d个参数恢复为缺省值吗？", m_formula->GetName(), changed);
    };
    // Asks only when more than c_quicklyDone values would be lost; the lambda keeps the question
    // from being built otherwise.
    if (changed <= c_quicklyDone || ShowHint(question(), MB_ICONQUESTION | MB_YESNO) == IDYES)
        m_params.RestoreDefaults();
}
