/*
 * Lets the user look through the memos, by day with a calendar or by security with a list, and
 * add, edit or delete them. ShowAll refills the controls from m_store. ShowMemos fills m_shown
 * with places in the store, one for each row of the memo list, and colours, selection and editing
 * find a row's memo through it. Such places hold only until the store changes, so each change here
 * is followed by ShowAll. Follow and Select then bring back the scroll position and the selected
 * row.
 */
#include "charts/analysis/memo/DialogBrowseMemo.h"

#include <algorithm>
#include <cmath>

#include "charts/analysis/Resources.h"
#include "charts/analysis/memo/MemoMarks.h"
#include "charts/data/ManagerBase.h"
#include "charts/data/Texts.h"
#include "platform/user/Resources.h"
#include "skin/Facette.h"

namespace {

using Dlg = CDialogBrowseMemo;
// LVS_SHAREIMAGELISTS leaves the image lists to the dialog's members; without it the controls
// would destroy them too. LVS_SINGLESEL lets the handlers ask for just one selected row.
constexpr DWORD c_list =
    LVS_REPORT | LVS_SINGLESEL | LVS_SHOWSELALWAYS | LVS_SHAREIMAGELISTS | LVS_NOSORTHEADER | WS_BORDER | WS_TABSTOP;
constexpr DWORD c_mode = BS_AUTORADIOBUTTON | BS_PUSHLIKE | BS_MULTILINE;
constexpr int c_textColumn = 3;

// WS_GROUP on the first mode button and on the list after the second bounds the radio group.
constexpr DialogItem c_items[] = {
    {"Button", "时\n间\n模\n式", Dlg::c_byDayId, 7, 7, 20, 55, c_mode | WS_GROUP},
    {"Button", "代\n码\n模\n式", Dlg::c_byCodeId, 7, 64, 20, 55, c_mode | WS_TABSTOP},
    {WC_LISTVIEW, "", Dlg::c_securitiesId, 31, 7, 245, 112, c_list | WS_GROUP},
    {MONTHCAL_CLASS, "", Dlg::c_calendarId, 31, 7, 245, 112, MCS_DAYSTATE | MCS_NOTODAYCIRCLE | WS_TABSTOP, 0, true},
    item::Button("新增", Dlg::c_addId, 283, 7),
    item::Button("修改", Dlg::c_editId, 283, 25),
    item::Button("删除", Dlg::c_deleteId, 283, 43),
    {"Static", "", Dlg::c_statusId, 7, 124, 326, 9},
    {WC_LISTVIEW, "", Dlg::c_memosId, 7, 136, 326, 117, c_list},
};
constexpr DialogTemplate c_template{"浏览备忘录", 0, 0, 340, 260, item::c_dialog, c_items};
const DialogResource c_resource(ThisModule(), Dlg::IDD, c_template);

void AddLine(CListCtrl& list, int image, std::initializer_list<CString> cells) {
    const int row = list.InsertItem(list.GetItemCount(), "", image);
    int column = 0;
    for (const CString& cell : cells)
        list.SetItemText(row, column++, cell);
}

double ShownProfit(const CMemoData& memo) {
    // -0.0004 rounds to -0.0, and adding 0.0 makes it 0.0, so it is shown as +0.000. Text and
    // colour both use this value and cannot disagree.
    return std::round(memo.profit * 1000) / 1000 + 0.0;  // never a negative zero
}

}  // namespace

BEGIN_MESSAGE_MAP(CDialogBrowseMemo, CPlainDialog)
ON_COMMAND_RANGE(c_byDayId, c_byCodeId, OnModeChanged)
ON_NOTIFY(LVN_ITEMCHANGED, c_securitiesId, OnSecurityChanged)
ON_NOTIFY(MCN_SELCHANGE, c_calendarId, OnDayChanged)
ON_NOTIFY(MCN_GETDAYSTATE, c_calendarId, OnGetDayState)
ON_NOTIFY(NM_CUSTOMDRAW, c_memosId, OnCustomDraw)
ON_NOTIFY(NM_DBLCLK, c_memosId, OnDoubleClick)
ON_BN_CLICKED(c_addId, OnAdd)
ON_BN_CLICKED(c_editId, OnEdit)
ON_BN_CLICKED(c_deleteId, OnDelete)
END_MESSAGE_MAP()

void CDialogBrowseMemo::DoDataExchange(CDataExchange* dx) {
    // The controls must be attached before Fill can use them.
    DDX_Control(dx, c_securitiesId, m_securityList);
    DDX_Control(dx, c_memosId, m_memoList);
    DDX_Control(dx, c_calendarId, m_calendar);
}

void CDialogBrowseMemo::Fill() {
    LoadImageStrip(m_securityIcons, 3036, {16, 16}, 0xFF00FF);
    LoadMemoIcons(m_memoIcons);
    m_securityList.SetImageList(&m_securityIcons, LVSIL_SMALL);
    m_memoList.SetImageList(&m_memoIcons, LVSIL_SMALL);
    for (CListCtrl* list : {&m_securityList, &m_memoList})
        list->SetExtendedStyle(LVS_EX_FULLROWSELECT | LVS_EX_GRIDLINES);
    const CString code = ChartText(c_codeText), memo = ChartText(c_memoText);
    m_securityList.InsertColumn(0, code + ChartText(c_nameText), LVCFMT_LEFT, 120);
    m_securityList.InsertColumn(1, memo + ChartText(c_countText), LVCFMT_LEFT, 200);
    m_memoList.InsertColumn(0, ChartText(c_timeText), LVCFMT_LEFT, 136);
    m_memoList.InsertColumn(1, code, LVCFMT_LEFT, 70);
    m_memoList.InsertColumn(2, ChartText(c_priceOrGainText), LVCFMT_LEFT, 126);
    m_memoList.InsertColumn(3, memo, LVCFMT_LEFT, 100);
    m_memoList.InsertColumn(4, ChartText(c_chiefText), LVCFMT_LEFT, 30);
    // The server's day, as the clock of the PC may differ.
    m_calendar.SetToday(CurrentServerTime());
    m_calendar.SetCurSel(CurrentServerTime());
    // The mode has to be chosen before ShowAll, which shows the calendar or the list by it.
    CheckRadioButton(c_byDayId, c_byCodeId, c_byCodeId);
    ShowAll();
}

BOOL CDialogBrowseMemo::OnInitDialog() {
    CPlainDialog::OnInitDialog();
    Facette_UnsubclassWindow(*GetDlgItem(c_byDayId));
    Facette_UnsubclassWindow(*GetDlgItem(c_byCodeId));
    m_securityList.SetFocus();
    // FALSE, since the focus was set here; TRUE would let the system move it to the first control.
    return FALSE;
}

CTime CDialogBrowseMemo::ChosenDay() const {
    SYSTEMTIME day = {};
    m_calendar.GetCurSel(&day);
    const CTime now = CurrentServerTime();
    // The calendar gives only a day, so a memo added there takes the present time of day.
    return {day.wYear, day.wMonth, day.wDay, now.GetHour(), now.GetMinute(), now.GetSecond()};
}

void CDialogBrowseMemo::ShowAll() {
    m_calendar.ShowWindow(IsByDay() ? SW_SHOW : SW_HIDE);
    m_securityList.ShowWindow(IsByDay() ? SW_HIDE : SW_SHOW);
    // Emptied first: after a removal, old places could lie beyond the end of the store while the
    // list still has its old rows and may be drawn.
    m_shown.clear();
    ShowBoldDays();
    ShowSecurities();
    ShowMemos();
}

void CDialogBrowseMemo::ShowSecurities() {
    // A copy, because selecting a row calls OnSecurityChanged, which overwrites m_security.
    const std::optional<common::CodeID> chosen = m_security;
    m_securityList.DeleteAllItems();
    m_securities.clear();
    AddLine(m_securityList, 0, {ChartText(c_allText) + ChartText(c_codeText), std::to_string(m_store.All().size())});
    // Row 0 stands for all securities. It is also chosen when the former security has no memo
    // left.
    int chosenRow = 0;
    for (const std::vector<size_t>& memos : m_store.BySecurity()) {
        const CMemoData& first = m_store.All()[memos.front()];
        m_securities.push_back(first.Code());
        if (first.Code() == chosen)
            chosenRow = m_securityList.GetItemCount();
        AddLine(m_securityList, 1, {first.Name(), std::to_string(memos.size())});
    }
    m_securityList.SetItemState(chosenRow, LVIS_SELECTED | LVIS_FOCUSED, LVIS_SELECTED | LVIS_FOCUSED);
    m_securityList.EnsureVisible(chosenRow, FALSE);
}

void CDialogBrowseMemo::OnSecurityChanged(NMHDR*, LRESULT*) {
    const int row = m_securityList.GetNextItem(-1, LVNI_SELECTED);
    // A change is also reported when a row loses its selection. With none selected the choice must
    // stay, and row - 1 would be no valid index.
    if (row < 0)
        return;
    // Row 0 is the line for all, so row 1 belongs to m_securities[0].
    m_security = row == 0 ? std::optional<common::CodeID>() : m_securities.at(row - 1);
    ShowMemos();
}

void CDialogBrowseMemo::ShowMemos() {
    CString status;
    m_memoList.DeleteAllItems();
    if (IsByDay()) {
        const CTime day = ChosenDay();
        status.Format("%s  %04d/%02d/%02d               %s", ChartText(c_dateText), day.GetYear(), day.GetMonth(),
                      day.GetDay(), ChartText(c_boldDaysText));
        m_shown = m_store.OfDay(std::atoi(day.Format("%Y%m%d")));
    } else if (m_security) {
        m_shown = m_store.OfSecurity(*m_security);
    } else {
        m_shown.clear();
        // Grouped by security, in the same order as the list above.
        for (const std::vector<size_t>& memos : m_store.BySecurity())
            m_shown.insert(m_shown.end(), memos.begin(), memos.end());
    }
    SetDlgItemText(c_statusId, status);
    for (const size_t place : m_shown) {
        const CMemoData& memo = m_store.All()[place];
        CString figures, text = memo.text;
        figures.Format("%.3lf / %+.3lf", memo.price, ShownProfit(memo));
        // A row has one line, so the breaks are replaced, in the copy only.
        text.Replace("\r\n", " ");
        AddLine(m_memoList, memo.icon,
                {memo.time.Format("%Y/%m/%d %H:%M"), memo.Name(), figures, text, memo.isMain ? "V" : ""});
    }
}

void CDialogBrowseMemo::FillDayStates(const SYSTEMTIME& first, int months, MONTHDAYSTATE* states) {
    std::fill_n(states, months, 0);
    for (const CMemoData& memo : CMemoStore::Get().All()) {
        // Counted from the first month asked for: from November to the next January it is 1 * 12 +
        // 1 - 11 = 2, the third entry.
        const int month = (memo.time.GetYear() - first.wYear) * 12 + memo.time.GetMonth() - first.wMonth;
        if (month >= 0 && month < months)
            states[month] |= 1u << (memo.time.GetDay() - 1);
    }
}

void CDialogBrowseMemo::OnGetDayState(NMHDR* header, LRESULT*) {
    auto& asked = *reinterpret_cast<NMDAYSTATE*>(header);
    // A member, since the calendar reads the array after this handler has returned.
    m_dayStates.resize(asked.cDayState);
    FillDayStates(asked.stStart, asked.cDayState, m_dayStates.data());
    asked.prgDayState = m_dayStates.data();
}

void CDialogBrowseMemo::ShowBoldDays() {
    SYSTEMTIME first = {}, last = {};
    // GMR_DAYSTATE counts the partly shown months at both ends too, and SetDayState needs an entry
    // for each of them. The calendar does not notice changes in the store, so the days are set
    // here anew.
    const int months = m_calendar.GetMonthRange(&first, &last, GMR_DAYSTATE);
    std::vector<MONTHDAYSTATE> states(months);
    FillDayStates(first, months, states.data());
    m_calendar.SetDayState(months, states.data());
}

void CDialogBrowseMemo::OnCustomDraw(NMHDR* header, LRESULT* result) {
    auto& draw = *reinterpret_cast<NMLVCUSTOMDRAW*>(header);
    *result = draw.nmcd.dwDrawStage == CDDS_PREPAINT ? CDRF_NOTIFYITEMDRAW : CDRF_DODEFAULT;
    // The item stage comes only because the first stage asked for it. A row without an entry in
    // m_shown, as during a refill, keeps the default colours.
    if (draw.nmcd.dwDrawStage != CDDS_ITEMPREPAINT || draw.nmcd.dwItemSpec >= m_shown.size())
        return;
    const double profit = ShownProfit(m_store.All().at(m_shown[draw.nmcd.dwItemSpec]));
    draw.clrText = profit > 0 ? RGB(255, 0, 0) : profit < 0 ? RGB(0, 139, 0) : RGB(0, 0, 0);
}

std::optional<size_t> CDialogBrowseMemo::SelectedMemo() const {
    // With nothing selected, -1 becomes the largest size_t and fails the test below.
    const size_t row = m_memoList.GetNextItem(-1, LVNI_SELECTED);
    return row < m_shown.size() ? m_shown[row] : std::optional<size_t>();
}

// In a list that was filled anew and whose topmost line was `top`.
void CDialogBrowseMemo::Select(ptrdiff_t row, int top) {
    // With 50 rows, 10 in sight, top 20 and row 25: row 49 scrolls to the end, row 20 then comes
    // in as the uppermost, and row 25 is in sight already, so nothing moves. Were top asked for
    // from above, it would end up as the lowest line.
    for (const ptrdiff_t each : {std::ssize(m_shown) - 1, ptrdiff_t(top), row})  // from below: top is the topmost then
        m_memoList.EnsureVisible(static_cast<int>(each), FALSE);
    m_memoList.SetItemState(static_cast<int>(row), LVIS_SELECTED | LVIS_FOCUSED, LVIS_SELECTED | LVIS_FOCUSED);
}

// A memo that was just written stays in sight.
void CDialogBrowseMemo::Follow(size_t place) {
    // Read before ShowAll, which empties the list and loses the position.
    const int top = m_memoList.GetTopIndex();
    if (IsByDay())
        m_calendar.SetCurSel(m_store.All()[place].time);
    ShowAll();
    Select(std::ranges::find(m_shown, place) - m_shown.begin(), top);
}

void CDialogBrowseMemo::OnAdd() {
    // While all securities are chosen, the new memo is offered for the chart's.
    if (!CDialogMemo::AddMemo(m_security.value_or(m_chart.code), IsByDay() ? ChosenDay() : CurrentServerTime(), m_chart,
                              this))
        return;
    // Chooses the new memo's security, so that Follow finds it among the shown ones. The store has
    // it as its last.
    m_security = m_store.All().back().Code();
    Follow(m_store.All().size() - 1);
}

void CDialogBrowseMemo::OnDoubleClick(NMHDR* header, LRESULT*) {
    // Only the text column and the one after it open the editor.
    if (reinterpret_cast<NMITEMACTIVATE*>(header)->iSubItem >= c_textColumn)
        OnEdit();
}

void CDialogBrowseMemo::OnEdit() {
    const std::optional<size_t> place = SelectedMemo();
    if (!place)
        return;
    CDialogMemo dialog(m_store.All()[*place], false, m_chart, this);
    // On cancel the store, the chart and the list stay as they were.
    if (dialog.DoModal() != IDOK)
        return;
    m_store.Replace(*place, dialog.GetMemo());
    m_chart.redraw();
    Follow(*place);
}

void CDialogBrowseMemo::OnDelete() {
    const std::optional<size_t> place = SelectedMemo();
    if (!place)
        return;
    // A reference into the store, not to be used after Remove; the question is therefore put
    // together before.
    const CMemoData& memo = m_store.All()[*place];
    const CString question =
        ChartText(c_deleteMemoText) + "\n" + memo.Name() + "  " + memo.time.Format("%Y/%m/%d %H:%M");
    if (MessageBox(question, ChartText(c_memoText), MB_YESNO | MB_ICONQUESTION) != IDYES)
        return;
    // Both are taken from m_shown before ShowAll replaces it.
    const ptrdiff_t row = std::ranges::find(m_shown, *place) - m_shown.begin(), left = std::ssize(m_shown) - 1;
    const int top = m_memoList.GetTopIndex();
    m_store.Remove(*place);
    m_chart.redraw();
    ShowAll();
    // The row that moves up into the gap gets selected: of 5 rows, deleting row 1 selects row 1
    // again, while deleting row 4 selects min(4, 3) = 3, the new last one.
    if (left > 0)  // otherwise it shows other memos, or none
        Select(std::min(row, left - 1), top);
}
