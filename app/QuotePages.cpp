#include "app/QuotePages.h"

#include <algorithm>
#include <cstdlib>

#include "platform/mfc/Dc.h"

namespace {

enum Rule { PreClose, Zero, Grey, Money, OutsideInside };

struct Row {
    int field;
    int id;  // of the control with the value
    const char* label;
    Rule rule;
};

constexpr Row c_rows[] = {
    {10004, 1152, "最新", PreClose},      {20079, 1153, "均价", PreClose}, {20090, 1154, "涨幅", Zero},
    {20091, 1155, "涨跌", Zero},          {20080, 1156, "总手", Grey},     {20089, 1157, "金额", Money},
    {20077, 1158, "换手", Grey},          {20081, 1176, "量比", Zero},     {10002, 1160, "最高", PreClose},
    {10003, 1161, "最低", PreClose},      {10001, 1162, "今开", PreClose}, {20093, 1163, "昨收", PreClose},
    {20087, 1164, "涨停", PreClose},      {20084, 1165, "跌停", PreClose}, {20086, 1166, "外盘", OutsideInside},
    {20083, 1167, "内盘", OutsideInside}, {20023, 1168, "净资产", Grey},   {20024, 1169, "ROE", Grey},
    {20022, 1170, "收益(二)", Grey},      {20076, 1171, "PE(动)", Grey},   {20001, 1172, "总股本", Grey},
    {20078, 1173, "总值", Grey},          {20003, 1174, "流通股", Grey},   {20088, 1175, "流值", Grey},
};
constexpr int c_rowCount = std::size(c_rows);
constexpr int c_rowsInColumn = c_rowCount / 2;
constexpr int c_outside = 1166, c_inside = 1167;

// A label and a value for each row, in two columns.
struct Items {
    DialogItem all[c_rowCount * 2];
    constexpr Items() : all() {
        for (int i = 0; i < c_rowCount; i++) {
            const int x = 3 + i / c_rowsInColumn * 84, y = 2 + i % c_rowsInColumn * 8;
            all[i * 2] = {"Static", c_rows[i].label, -1, x, y, 32, 8, SS_LEFT};
            all[i * 2 + 1] = {"Static", "--.--", c_rows[i].id, x + 32, y, 46, 8, SS_RIGHT};
        }
    }
};
constexpr Items c_items;
constexpr DialogTemplate c_board{"", 0, 0, 169, 102, WS_CHILD, c_items.all, 0, "微软雅黑", 10};
constexpr DialogTemplate c_colorPage{"", 0, 0, 297, 230, WS_CHILD};
const DialogResource c_res336(ThisModule(), 336, c_board);
const DialogResource c_res337(ThisModule(), 337, c_colorPage);
const DialogResource c_res338(ThisModule(), 338, c_colorPage);
const DialogResource c_res339(ThisModule(), 339, c_colorPage);

constexpr COLORREF HIGHER = 0x3336E8, LOWER = 0x4FB26F, EQUAL = 0x999999, MONEY = 0xF4E202;

COLORREF Compared(double value, double reference) {
    return value > reference ? HIGHER : value < reference ? LOWER : EQUAL;
}

}  // namespace

BEGIN_MESSAGE_MAP(CDlgPanKouInfo, CDialog)
ON_WM_PAINT()
ON_WM_CTLCOLOR()
END_MESSAGE_MAP()

void CDlgPanKouInfo::SetFieldText(int field, const CString& text) {
    const Row* row = std::ranges::find(c_rows, field, &Row::field);
    if (row != std::end(c_rows))
        SetDlgItemText(row->id, text);
}

double CDlgPanKouInfo::Value(int id) const {
    CString text;
    GetDlgItemText(id, text);
    return atof(text);
}

COLORREF CDlgPanKouInfo::ColorOf(int id) const {
    const Row* row = std::ranges::find(c_rows, id, &Row::id);
    if (row == std::end(c_rows))
        return EQUAL;
    switch (row->rule) {
        case PreClose:
            return Compared(Value(id), m_preClose / 1000.0);
        case Zero:
            return Compared(Value(id), 0);
        case OutsideInside:
            return Compared(Value(c_outside), Value(c_inside));
        case Money:
            return MONEY;
        default:
            return EQUAL;
    }
}

HBRUSH CDlgPanKouInfo::OnCtlColor(CDC* dc, CWnd* control, UINT kind) {
    if (kind != CTLCOLOR_STATIC)
        return CDialog::OnCtlColor(dc, control, kind);
    dc->SetBkMode(TRANSPARENT);
    dc->SetTextColor(ColorOf(control->GetDlgCtrlID()));
    return m_background;
}

static void Fill(CWnd* window, COLORREF color) {
    CPaintDC dc(window);
    CRect area;
    window->GetClientRect(&area);
    dc.FillSolidRect(&area, color);
}

void CDlgPanKouInfo::OnPaint() {
    Fill(this, RGB(18, 18, 18));
}

BEGIN_MESSAGE_MAP(CDlgColorPage, CDialog)
ON_WM_PAINT()
END_MESSAGE_MAP()

void CDlgColorPage::OnPaint() {
    Fill(this, m_color);
}
