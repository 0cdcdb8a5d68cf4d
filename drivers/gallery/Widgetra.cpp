#include "drivers/gallery/Widgetra.h"

#include <map>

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
constexpr UINT c_print = 100, c_keyboard = 101, c_sheet = 102, c_menu = 103, c_tip = 104;
constexpr DialogTemplate c_emptyPage{"", 0, 0, 160, 100, WS_CHILD};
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

// Texts are computed; only what the user wrote is kept.
class CLongGrid : public CGridCtrl {
public:
    CLongGrid() {
        SetVirtualMode(TRUE);
        SetEditable(TRUE), SetHeaderSort(TRUE), AllowReorderColumn();
        SetColumnCount(6), SetRowCount(100001), SetFixedRowCount(1);
        SetCallbackFunc([](tagGV_DISPINFO* request,
                           LPARAM) { return request->item.text = TextAt(request->item.row, request->item.col), 1; },
                        0);
        SetVirtualCompare([](int a, int b) {
            return std::atoi(TextAt(a, m_This->GetSortedDataColumn())) <
                   std::atoi(TextAt(b, m_This->GetSortedDataColumn()));
        });
    }
    BOOL SetItemText(int row, int col, const char* text) override {
        const CCellID cell = GetDataCell(row, col);
        return s_written[{cell.row, cell.col}] = text, TRUE;
    }

private:
    static CString TextAt(int row, int col) {
        const auto written = s_written.find({row, col});
        return written != s_written.end()
                   ? written->second
                   : CString(row ? std::to_string(row * (col * 977 + 1) % 100003) : "列" + std::to_string(col));
    }
    static inline std::map<std::pair<int, int>, CString> s_written;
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
        const char* texts[] = {"文字", "复选", "列表", "日期", "数字", "http://localhost"};
        CStringArray options;
        options.Add("买入"), options.Add("卖出");
        for (int row = 0; row < m_table.GetRowCount(); ++row) {
            m_table.SetRowHeight(row, 22);
            for (int col = 0; col < m_table.GetColumnCount(); ++col) {
                m_table.SetCellType(row, col, kinds[row ? col : 0]);
                m_table.SetItemText(row, col, texts[col]);
            }
            if (auto* combo = DYNAMIC_DOWNCAST(CGridCellCombo, m_table.GetCell(row, 2)))
                combo->SetOptions(options);
        }
        AddButton(m_print, "打印", 5, 330, c_print);
    }

private:
    BOOL OnCommand(WPARAM id, LPARAM) override { return id == c_print && (m_table.Print(), TRUE); }

    CLongGrid m_long;
    CQXGridTable m_table{8, 6, 1, 1};
    CQXButton m_print;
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
        for (const char* text : {"软键盘", "树形属性页", "菜单", "提示"}) {
            AddButton(m_buttons[index], text, 10 + 100 * index, 140, c_keyboard + index);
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
        constexpr int c_steps[] = {-1, 1, -10, 10};
        info.nPos = code <= SB_PAGEDOWN ? info.nPos + c_steps[code] : code <= SB_THUMBTRACK ? position : info.nPos;
        m_bar.SetScrollInfo(&info);
    }

    void ShowSheet() {
        CPropertyPage general(1, "常规"), colours(1, "显示::颜色");
        TreePropSheet::CTreePropSheet sheet("设置", this);
        sheet.SetTreeViewMode(TRUE, TRUE), sheet.SetEmptyPageText("请选择 %s 下的一页");
        sheet.AddPage(&general), sheet.AddPage(&colours);
        sheet.DoModal();
    }

    void ShowMenu() {
        CMenuEvent menu;
        menu.CreatePopupMenu();
        menu.AppendMenu(MF_STRING, 1, "均线"), menu.AppendMenu(MF_STRING, 2, "成交量");
        menu.AddCheckMenuID(1), menu.AddCheckMenuID(2), menu.SetCheckNotify(this);
        CRect button;
        GetDlgItem(c_menu)->GetWindowRect(&button);
        menu.TrackPopupMenuEvent(0, button.left, button.bottom, this);
    }

    BOOL OnCheckMenu(CMenuEvent* menu, UINT id) override {
        menu->CheckMenuItem(id, ~menu->GetMenuState(id, MF_BYCOMMAND) & MF_CHECKED);
        return TRUE;
    }

    BOOL OnCommand(WPARAM id, LPARAM control) override {
        if (id == c_keyboard && (m_keyboard.m_hWnd || m_keyboard.Create(this)))
            m_keyboard.SetWnd(&m_password), m_keyboard.CenterWindow(), m_keyboard.ShowWindow(SW_SHOW);
        else if (id == c_sheet)
            ShowSheet();
        else if (id == c_menu)
            ShowMenu();
        else if (id == c_tip)
            m_pinnedTip.Show("提示", "可以锁定、拖动和复制的提示");
        return CPage::OnCommand(id, control);
    }

    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override {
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
    CQXButton m_buttons[4];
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
