/*
 * Builds two pages of controls. The first holds a long grid, whose texts are computed on request,
 * above a small one that stores its cells; both can be printed. The second gathers single
 * controls: button clicks arrive in OnCommand, scrolling and mouse moves in WindowProc, and keys
 * in PreTranslateMessage. Both pages attach themselves to a window that already exists and are
 * deleted when it is destroyed, so they must be created with new.
 */
#include "drivers/gallery/Widgetra.h"

#include <cstdio>
#include <map>
#include <memory>
#include <vector>

#include "controls/ControlListWnd.h"
#include "controls/GridCells.h"
#include "controls/InfoTip.h"
#include "controls/KeyboardDlg.h"
#include "controls/MenuEvent.h"
#include "controls/QXButton.h"
#include "controls/QXGridTable.h"
#include "controls/QXNumEdit.h"
#include "controls/QXStatic.h"
#include "controls/SecureEdit.h"
#include "controls/SkinScrollBar.h"
#include "controls/TreePropSheet.h"

namespace {

constexpr DWORD c_child = WS_CHILD | WS_VISIBLE | WS_TABSTOP;
// The numbers from c_keyboard to c_hide follow the order of the button texts in
// CSmallControlsPage, which adds the index to c_keyboard. The two print commands belong to the
// other page.
constexpr UINT c_print = 100, c_keyboard = 101, c_sheet = 102, c_menu = 103, c_tip = 104, c_tabs = 105,
               c_accountKeys = 106, c_hide = 107, c_printLong = 108;
// The order is that of CLongGrid::Column and of the cell kinds in both grids.
constexpr const char* c_titles[] = {"文字", "复选", "列表", "日期", "数字", "链接"};
constexpr DialogTemplate c_emptyPage{"", 0, 0, 160, 100, WS_CHILD};
// ShowSheet makes its pages from template number 1, the number given here.
const DialogResource c_emptyPageResource(ThisModule(), 1, c_emptyPage);

// Lives as long as the page that it is put upon.
class CPage : public CWnd {
protected:
    void PostNcDestroy() override { delete this; }
    void AddButton(CButton& button, const char* text, int x, int y, UINT id) {
        button.Create(text, c_child, CRect(x, y, x + 90, y + 24), this, id);
        button.SetFont(Font());
    }
    static CFont* Font() { return CFont::FromHandle(static_cast<HFONT>(GetStockObject(DEFAULT_GUI_FONT))); }
};

CStringArray Sides() {
    CStringArray sides;
    sides.Add("买入"), sides.Add("卖出");
    return sides;
}

// Texts are computed; only what the user wrote is kept.
class CLongGrid : public CGridCtrl {
public:
    CLongGrid() {
        SetVirtualMode(TRUE);
        SetEditable(TRUE), SetHeaderSort(TRUE), AllowReorderColumn();
        // One title row and 100000 rows of data; m_checked is sized to match.
        SetColumnCount(std::size(c_titles)), SetRowCount(100001), SetFixedRowCount(1);
        m_combo.SetOptions(Sides());
        // The callback is a plain function, so the grid's own address travels along as the extra
        // parameter.
        SetCallbackFunc([](tagGV_DISPINFO* request,
                           LPARAM grid) { return reinterpret_cast<CLongGrid*>(grid)->Answer(*request), 1; },
                        reinterpret_cast<LPARAM>(this));
        // This lambda cannot capture anything and reaches the keys through the static m_This.
        // Shorter keys come first and equal lengths go by their characters, so "9" precedes "10"
        // and dates of the same form sort by time.
        SetVirtualCompare([](int a, int b) {
            const std::vector<std::string>& keys = static_cast<CLongGrid*>(m_This)->m_sortKeys;
            return keys[a].size() != keys[b].size() ? keys[a].size() < keys[b].size() : keys[a] < keys[b];
        });
    }
    BOOL SetItemText(int row, int col, const char* text) override {
        // Sorting and moving columns change where a cell is shown. GetDataCell turns the shown
        // place into the data place, under which texts and checks are kept.
        const CCellID cell = GetDataCell(row, col);
        return m_written[{cell.row, cell.col}] = text, TRUE;
    }
    void StoreVirtualCheck(int row, int col, bool checked) override { m_checked[GetDataCell(row, col).row] = checked; }

private:
    enum Column { Text, Check, Combo, Date, Number, Link };

    // The keys must be ready before the base class handles the click, as the comparison reads
    // them. Building them once saves composing texts again in every comparison. The title row is
    // included, so that a row number is directly an index into the keys.
    void OnFixedRowClick(CCellID cell) override {
        m_sortKeys.clear();
        for (int row = 0; row < GetRowCount(); ++row)
            m_sortKeys.push_back(TextAt(row, GetDataCell(0, cell.col).col).Str());
        CGridCtrl::OnFixedRowClick(cell);
    }

    void Answer(tagGV_DISPINFO& request) {
        _GV_ITEM& item = request.item;
        item.text = TextAt(item.row, item.col);
        if (item.row == 0)
            return;
        // One cell object serves a whole column. It has no memory of single rows, so what differs
        // between them, the check and the date, is set again at each request.
        const CGridCellBase* kinds[] = {nullptr, &m_check, &m_combo, &m_date, &m_number, &m_link};
        request.kind = kinds[item.col];
        if (item.col == Check && m_checked[item.row])
            item.state |= GVIS_CHECKED;
        // %*c skips one character of whatever kind, so "2024-06-06" and "2024/6/6" both give three
        // numbers. The date is set only if all three were read.
        if (int year, month, day; item.col == Date && std::sscanf(item.text, "%d%*c%d%*c%d", &year, &month, &day) == 3)
            m_date.SetTime(CTime(year, month, day, 0, 0, 0));
    }

    // The title row comes first, so a written text cannot replace a title. Row 5 gets the date
    // 2024-06-06, and days stop at 28 to be valid in every month. As 100003 is a prime, row * 977
    // % 100003 gives a different number in each data row.
    CString TextAt(int row, int col) const {
        if (row == 0)
            return c_titles[col];
        if (const auto written = m_written.find({row, col}); written != m_written.end())
            return written->second;
        CString text;
        if (col == Combo)
            text = row % 3 ? "买入" : "卖出";
        else if (col == Date)
            text.Format("2024-%02d-%02d", row % 12 + 1, row % 28 + 1);
        else if (col == Link)
            text.Format("http://localhost/%d", row);
        else
            text.Format(col == Text ? "第%d行" : "%d", col == Number ? row * 977 % 100003 : row);
        return text;
    }

    std::map<std::pair<int, int>, CString> m_written;
    std::vector<std::string> m_sortKeys;
    std::vector<bool> m_checked = std::vector<bool>(100001);
    CGridCellCheck m_check;
    CGridCellCombo m_combo;
    CGridCellDateTime m_date;
    CGridCellNumeric m_number;
    CGridURLCell m_link;
};

class CGridsPage : public CPage {
public:
    explicit CGridsPage(HWND page) {
        SubclassWindow(page);
        m_long.Create(CRect(5, 5, 555, 165), this, 1);
        m_table.Create(CRect(5, 170, 555, 325), this, 2);
        m_long.EnableDragAndDrop(TRUE), m_table.EnableDragAndDrop(TRUE), m_table.SetHeaderSort(TRUE);
        const CRuntimeClass* kinds[] = {RUNTIME_CLASS(CGridCell),        RUNTIME_CLASS(CGridCellCheck),
                                        RUNTIME_CLASS(CGridCellCombo),   RUNTIME_CLASS(CGridCellDateTime),
                                        RUNTIME_CLASS(CGridCellNumeric), RUNTIME_CLASS(CGridURLCell)};
        for (int row = 0; row < m_table.GetRowCount(); ++row) {
            m_table.SetRowHeight(row, 22);
            for (int col = 0; col < m_table.GetColumnCount(); ++col) {
                // The title row has plain cells whatever the column.
                m_table.SetCellType(row, col, kinds[row ? col : 0]);
                // Row 1 gives 37, row 2 gives 24 and row 3 gives 11, so the rows do not start out
                // sorted. Rows 3 and 6 show " -" in the number column instead.
                const CString number = std::to_string(row * 37 % 50).c_str();
                const CString texts[] = {"第" + number + "号", number, "买入", "", row % 3 ? number : CString(" -"),
                                         "http://localhost"};
                m_table.SetItemText(row, col, row ? texts[col] : CString(c_titles[col]));
            }
            // In the title row the cell is not a combo, so the cast gives null and the options are
            // skipped.
            if (auto* combo = DYNAMIC_DOWNCAST(CGridCellCombo, m_table.GetCell(row, 2)))
                combo->SetOptions(Sides());
        }
        LOGFONT upright = *m_table.GetItemFont(0, 0);
        // Angles are in tenths of a degree: 900 turns the text by 90 degrees, to run upwards. The
        // taller title row makes space for it and replaces the height set in the loop.
        upright.lfEscapement = upright.lfOrientation = 900;
        m_table.SetRowHeight(0, 44);
        m_table.SetItemFont(0, 0, &upright);
        AddButton(m_printLong, "打印上表", 5, 330, c_printLong);
        AddButton(m_print, "打印下表", 105, 330, c_print);
    }

private:
    BOOL OnCommand(WPARAM id, LPARAM) override {
        if (id == c_print || id == c_printLong)
            id == c_print ? m_table.Print() : m_long.Print();
        return TRUE;
    }

    CLongGrid m_long;
    CQXGridTable m_table{8, 6, 1, 1};
    CQXButton m_printLong, m_print;
};

class CSmallControlsPage : public CPage, ICheckNotify {
public:
    explicit CSmallControlsPage(HWND page) {
        SubclassWindow(page);
        m_label.Create("数字、密码、账号", WS_CHILD | WS_VISIBLE, CRect(10, 10, 200, 28), this);
        m_label.SetFontStyle(14, "宋体", 2, TRUE);
        m_number.Create(c_child | WS_BORDER, CRect(10, 35, 160, 57), this, 1);
        m_password.Create(c_child | WS_BORDER, CRect(10, 65, 160, 87), this, 2);
        m_password.SetCharFilter(3);
        m_accounts.Create(c_child | CBS_DROPDOWN, CRect(10, 95, 160, 200), this, 3);
        m_accounts.AddString("A-12345678"), m_accounts.AddString("B-87654321");
        m_accounts.SetHide(TRUE), m_accounts.SetCurSel(0);
        m_list.Create(nullptr, "", WS_CHILD | WS_VISIBLE | WS_BORDER, CRect(180, 35, 330, 120), this, 4);
        for (const char* site : {"上海", "深圳", "北京", "广州", "成都", "武汉"})
            m_list.AddItem(site, 0);
        AddScrollBar();
        int index = 0;
        for (const char* text : {"软键盘", "树形属性页", "菜单", "提示", "属性页", "账号软键盘", "隐藏账号"}) {
            // Four buttons go in a row. Index 5 lands at x 110, y 210 with identifier 106, which
            // is c_accountKeys. The 70 between the rows leaves space for the scroll bar at y 180.
            AddButton(m_buttons[index], text, 10 + 100 * (index % 4), 140 + 70 * (index / 4), c_keyboard + index);
            ++index;
        }
        m_tip.Create(this, CInfoTip::c_corner, 14, 14), m_pinnedTip.Create(this);
    }

private:
    void AddScrollBar() {
        CClientDC window(this);
        CDC dc;
        dc.CreateCompatibleDC(&window);
        m_picture.CreateCompatibleBitmap(&window, 144, 48);
        CBitmap* old = dc.SelectObject(&m_picture);
        // The picture is 9 by 3 cells of 16 pixels. Columns 3 and 7 are light grey, and the others
        // turn bluer from row to row: 140, 190, 240.
        for (int cell = 0; cell < 27; ++cell)
            dc.FillSolidRect(cell % 9 * 16, cell / 9 * 16, 16, 16,
                             cell % 9 % 4 == 3 ? RGB(220, 220, 220) : RGB(120, 120, 140 + cell / 9 * 50));
        dc.SelectObject(old);
        m_bar.Create(c_child | SBS_HORZ, CRect(10, 180, 330, 196), this, 5);
        m_bar.MoveWindow(m_bar.SetBitmap(m_picture));
        SCROLLINFO info{sizeof info, SIF_ALL, 0, 100, 10, 20};
        m_bar.SetScrollInfo(&info);
    }

    void Scroll(UINT code, int position) {
        SCROLLINFO info{sizeof info};
        m_bar.GetScrollInfo(&info);
        const int at = info.nPos;
        // The index is the scroll code, from SB_LINELEFT as 0 to SB_RIGHT as 7; both thumb codes
        // take the position of the message. From 20, SB_PAGERIGHT goes to 30. SB_ENDSCROLL is 8,
        // beyond the table, and leaves the bar where it is.
        const int targets[] = {at - 1, at + 1, at - 10, at + 10, position, position, info.nMin, info.nMax};
        info.nPos = code < std::size(targets) ? targets[code] : at;
        m_bar.SetScrollInfo(&info);
    }

    void ShowSheet(bool isTree) {
        // The sheet gets bare pointers to the pages. Declared before it, the vector is destroyed
        // after it, so the pages outlive the sheet.
        std::vector<std::unique_ptr<CPropertyPage>> pages;
        TreePropSheet::CTreePropSheet sheet("设置", this);
        sheet.SetTreeViewMode(isTree, TRUE), sheet.SetEmptyPageText("请选择 %s 下的一页");
        for (const char* title : {"常规", "显示::颜色", "显示::字体", "显示::线条", "交易", "网络", "声音", "快捷键"})
            sheet.AddPage(pages.emplace_back(std::make_unique<CPropertyPage>(1, title)).get());
        sheet.DoModal();
    }

    void ShowMenu() {
        // The menu is made anew at each click, so ticks from the last time are gone.
        CMenuEvent menu;
        menu.CreatePopupMenu();
        menu.AppendMenu(MF_STRING, 1, "均线"), menu.AppendMenu(MF_STRING, 2, "成交量");
        menu.AddCheckMenuID(1), menu.AddCheckMenuID(2), menu.SetCheckNotify(this);
        CRect button;
        GetDlgItem(c_menu)->GetWindowRect(&button);
        menu.TrackPopupMenuEvent(0, button.left, button.bottom, this);
    }

    BOOL OnCheckMenu(CMenuEvent* menu, UINT id) override {
        // Flips the tick: an unchecked item yields MF_CHECKED, a checked one yields 0.
        menu->CheckMenuItem(id, ~menu->GetMenuState(id, MF_BYCOMMAND) & MF_CHECKED);
        return TRUE;
    }

    BOOL OnCommand(WPARAM id, LPARAM control) override {
        // The keyboard is created at the first use and shared by both buttons afterwards; SetWnd
        // points it at the right field before it is shown. If it cannot be created, nothing is
        // shown.
        if ((id == c_keyboard || id == c_accountKeys) && (m_keyboard.m_hWnd || m_keyboard.Create(this))) {
            m_keyboard.SetWnd(id == c_keyboard ? static_cast<CWnd*>(&m_password) : &m_accounts);
            m_keyboard.CenterWindow(), m_keyboard.ShowWindow(SW_SHOW);
        } else if (id == c_sheet || id == c_tabs)
            ShowSheet(id == c_sheet);
        else if (id == c_hide)
            m_accounts.SetHide(m_isHidden = !m_isHidden);
        else if (id == c_menu)
            ShowMenu();
        else if (id == c_tip)
            ShowPinnedTip();
        return CPage::OnCommand(id, control);
    }

    static CRect ScreenRectOf(const CWnd* window) {
        CRect rect;
        window->GetWindowRect(&rect);
        return rect;
    }

    // If the button was pressed with the mouse, the tip comes up by Show, which is given no place.
    // If the cursor is elsewhere, as after a key press, the tip is placed at the button's corner.
    void ShowPinnedTip() {
        const CRect button = ScreenRectOf(GetDlgItem(c_tip));
        CPoint cursor;
        GetCursorPos(&cursor);
        if (button.PtInRect(cursor))
            m_pinnedTip.Show("提示", "可以锁定、拖动和复制的提示");
        else
            m_pinnedTip.ShowAt(button.TopLeft(), "提示", "可以锁定、拖动和复制的提示");
    }

    BOOL PreTranslateMessage(MSG* message) override {
        // F1 puts the tip at the middle of the control that has the focus, and any other key hides
        // it. The pinned tip sees each message afterwards, and its answer decides whether the
        // message goes on.
        if (message->message == WM_KEYDOWN && message->wParam == VK_F1)
            m_tip.ShowAt(ScreenRectOf(GetFocus()).CenterPoint(), "提示", "按 F1 出现的提示");
        else if (message->message == WM_KEYDOWN)
            m_tip.Hide();
        return m_pinnedTip.TakeKey(*message);
    }

    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override {
        // A scroll bar control reports to its parent, so its moves arrive here. Both messages
        // still go on to the base class.
        if (message == WM_HSCROLL)
            Scroll(LOWORD(wParam), HIWORD(wParam));
        else if (message == WM_MOUSEMOVE)
            m_tip.Hide(), m_tip.Show("提示", "停留后出现的提示");
        return CPage::WindowProc(message, wParam, lParam);
    }

    CQXStatic m_label;
    CQXNumEdit m_number;
    CSecureEdit m_password;
    CSecretComBox m_accounts;
    CControlListWnd m_list;
    CBitmap m_picture;
    CSkinScrollBar m_bar;
    CQXButton m_buttons[7];
    // Must agree with the SetHide(TRUE) in the constructor, or the first click would change
    // nothing.
    bool m_isHidden = true;
    CKeyboardDlg m_keyboard;
    CInfoTip m_tip;
    CXInfoTip m_pinnedTip;
};

}  // namespace

void GridsPage(HWND page) {
    new CGridsPage(page);
}

void SmallControlsPage(HWND page) {
    new CSmallControlsPage(page);
}
