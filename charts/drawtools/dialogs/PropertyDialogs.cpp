/*
 * Builds two small dialogs from templates held in code and moves values between their fields and
 * controls. Fill puts the fields into the controls, and OnOK reads them back and ends the dialog
 * with IDOK only when the input is accepted. In the property dialog a refused value shows a
 * message and leaves the dialog open, with the focus on the control to correct where a price or
 * date is at fault.
 */
#include "charts/drawtools/dialogs/PropertyDialogs.h"

#include <cmath>
#include <cstdlib>

#include "charts/data/Texts.h"
#include "platform/text/Language.h"
#include "platform/text/Typed.h"
#include "platform/user/Resources.h"

namespace {

using Dlg = CDrawToolPropertyDlg;
constexpr DWORD c_date = DTS_LONGDATEFORMAT | DTS_RIGHTALIGN | WS_TABSTOP;
constexpr DWORD c_time = DTS_TIMEFORMAT | DTS_RIGHTALIGN | WS_TABSTOP;

// The order of the items is also the order in which Tab visits them. The second group repeats the
// first with index 1 of the id arrays, matching the index into m_ends.
constexpr DialogItem c_propertyItems[] = {
    item::Label("类型：", 14, 9, 26),
    {"Static", "", Dlg::c_typeId, 42, 9, 70, 9},
    item::Label("编号：", 124, 9, 26),
    {"Static", "", Dlg::c_numberId, 152, 9, 42, 9},
    item::Label("名称：", 14, 27, 26),
    item::Edit(Dlg::c_labelId, 42, 25, 152),
    {"Button", "端点1", -1, 7, 46, 193, 53, BS_GROUPBOX},
    item::Label("日期：", 14, 62, 26),
    {DATETIMEPICK_CLASS, "", Dlg::c_dateIds[0], 42, 59, 90, 14, c_date},
    {DATETIMEPICK_CLASS, "", Dlg::c_timeIds[0], 136, 59, 58, 14, c_time},
    item::Label("价格：", 14, 81, 26),
    item::Edit(Dlg::c_priceIds[0], 42, 79, 90),
    {"Button", "端点2", -1, 7, 105, 193, 53, BS_GROUPBOX},
    item::Label("日期：", 14, 121, 26),
    {DATETIMEPICK_CLASS, "", Dlg::c_dateIds[1], 42, 118, 90, 14, c_date},
    {DATETIMEPICK_CLASS, "", Dlg::c_timeIds[1], 136, 118, 58, 14, c_time},
    item::Label("价格：", 14, 140, 26),
    item::Edit(Dlg::c_priceIds[1], 42, 138, 90),
    item::Button("确定", IDOK, 96, 166),
    item::Button("取消", IDCANCEL, 150, 166),
};
constexpr DialogTemplate c_property{"属性", 0, 0, 207, 187, item::c_dialog, c_propertyItems};
const DialogResource c_propertyResource(ThisModule(), Dlg::IDD, c_property);

// The list is sorted as text, which agrees with the numbers only while each width is a single
// digit: "10" would come before "2" and break the step between index and width.
constexpr DialogItem c_widthItems[] = {
    item::Label("线宽调整：", 12, 28, 44),
    {"ComboBox", "", CCHANGELINEPROPERTY::c_widthId, 58, 25, 58, 80,
     CBS_DROPDOWNLIST | CBS_SORT | CBS_AUTOHSCROLL | WS_VSCROLL | WS_TABSTOP},
    item::Button("确定", IDOK, 12, 66),
    item::Button("取消", IDCANCEL, 66, 66),
};
constexpr DialogTemplate c_width{"线宽设置", 0, 0, 128, 90, item::c_dialog, c_widthItems};
const DialogResource c_widthResource(ThisModule(), CCHANGELINEPROPERTY::IDD, c_width);

CString PriceText(double price) {
    CString text;
    text.Format("%.5lf", price);
    return text;
}

}  // namespace

void CDrawToolPropertyDlg::DoDataExchange(CDataExchange* dx) {
    DDX_Text(dx, c_labelId, m_label);
    for (const int i : {0, 1}) {
        DDX_Control(dx, c_dateIds[i], m_dates[i]);
        DDX_Control(dx, c_timeIds[i], m_times[i]);
    }
}

void CDrawToolPropertyDlg::Fill() {
    SetDlgItemText(c_typeId, m_typeName);
    SetDlgItemInt(c_numberId, m_number);
    for (size_t i = 0; i < m_ends.size(); ++i) {
        m_dates[i].SetTime(&m_ends[i].time);
        m_times[i].SetTime(&m_ends[i].time);
        SetDlgItemText(c_priceIds[i], PriceText(m_ends[i].price));
    }
    // A figure with one end leaves the second group greyed out; its controls still exist because
    // the template is fixed.
    for (const int id : {c_dateIds[1], c_timeIds[1], c_priceIds[1]})
        GetDlgItem(id)->EnableWindow(m_ends.size() > 1);
}

// Nothing is stored until the price has passed, so a false return leaves the end as it was.
bool CDrawToolPropertyDlg::ReadEnd(size_t index) {
    constexpr double c_largest = 1e15;
    CString text;
    GetDlgItemText(c_priceIds[index], text);
    text = text::PlainNumber(text.Str()).c_str();
    char* rest = nullptr;
    const double price = std::strtod(text, &rest);
    // strtod also accepts "nan" and "inf". The negated comparison turns both away, since a NaN
    // fails every comparison, and *rest catches anything left after the number, as in "12x".
    if (text.IsEmpty() || *rest || !(std::fabs(price) < c_largest))
        return false;
    End& end = m_ends[index];
    // The box shows five decimals only. A price of 12.3456789 appears as 12.34568, and if that
    // text is untouched the full value stays instead of the rounded one.
    if (text != PriceText(end.price))
        end.price = price;
    SYSTEMTIME date{}, time{};
    m_dates[index].GetTime(&date);
    m_times[index].GetTime(&time);
    // The day comes from one control and the time of day from the other; the other half of each is
    // ignored.
    end.time = CTime(date.wYear, date.wMonth, date.wDay, time.wHour, time.wMinute, time.wSecond);
    return true;
}

void CDrawToolPropertyDlg::OnOK() {
    // Brings the typed name into m_label, which the check below needs.
    UpdateData();
    if (m_isLabelUsed(m_label)) {
        MessageBox(ChartText(c_nameExistsText), ChartText(c_propertiesText), MB_ICONWARNING);
        return;
    }
    for (size_t i = 0; i < m_ends.size(); ++i) {
        const CTime before = m_ends[i].time;
        if (!ReadEnd(i))
            return Refuse("请输入正确的价格！", c_priceIds[i]);
        // Only a changed time is held against the limit, so an end that was already older than
        // m_oldest does not block a change of name or price.
        if (m_ends[i].time != before && m_ends[i].time < m_oldest) {
            // Without putting the old time back, a second press of OK would find the early time
            // unchanged and let it through.
            m_ends[i].time = before;
            return Refuse("日期太早，图上没有这么早的K线！", c_dateIds[i]);
        }
    }
    EndDialog(IDOK);
}

void CDrawToolPropertyDlg::Refuse(const char* why, int id) {
    MessageBox(text::InUsersCharacters(why), ChartText(c_propertiesText), MB_ICONWARNING);
    GotoDlgCtrl(GetDlgItem(id));
}

void CCHANGELINEPROPERTY::Fill() {
    for (const char* width : {"1", "2", "3", "4", "5"})
        SendDlgItemMessage(c_widthId, CB_ADDSTRING, 0, reinterpret_cast<LPARAM>(width));
    // The index is one less than the width: 3 selects index 2. A width outside 1 to 5 leaves
    // nothing selected.
    SendDlgItemMessage(c_widthId, CB_SETCURSEL, m_width - 1);
}

void CCHANGELINEPROPERTY::OnOK() {
    // With no selection the result is CB_ERR, which is -1, and the width stays as it was given.
    if (const int chosen = static_cast<int>(SendDlgItemMessage(c_widthId, CB_GETCURSEL)); chosen >= 0)
        m_width = chosen + 1;
    EndDialog(IDOK);
}
