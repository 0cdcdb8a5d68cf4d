/*
 * Asks for the length of a custom period and stores it through the chart that owns the dialog. The
 * check box switches between days and minutes, and ShowUnit then brings limit, number and unit
 * label into line. m_period.unit follows the box at once, while m_period.count is written only
 * when OnOK accepts the number.
 */
#include "charts/intraday/MultiDayLineDlg.h"

#include "charts/data/Texts.h"
#include "config/KLineTab.h"
#include "platform/user/Resources.h"
#include "skin/Facette.h"

namespace {

using Dlg = CMultiDayLineDlg;

constexpr DialogItem c_items[] = {
    {"Static", "周期：", -1, 13, 13, 28, 8},
    {"Edit", "", Dlg::c_countId, 13, 30, 115, 14, ES_NUMBER | ES_AUTOHSCROLL | WS_BORDER | WS_TABSTOP},
    {"Button", "多分钟线", Dlg::c_minutesId, 80, 12, 52, 10, BS_AUTOCHECKBOX | WS_TABSTOP},
    {"Static", "日", Dlg::c_unitId, 138, 33, 26, 8},
    {"Static", "说明：", -1, 13, 50, 28, 8},
    {"Edit", "", Dlg::c_helpId, 13, 60, 234, 41, ES_MULTILINE | ES_READONLY | ES_AUTOVSCROLL | WS_BORDER},
    {"Static", "提示:下次更改请到系统设置的系统参数页签更改", Dlg::c_hintId, 7, 107, 240, 8},
    item::Button("确定", IDOK, 197, 10),
    item::Button("取消", IDCANCEL, 197, 30),
};
constexpr DialogTemplate c_template{"请输入分析周期", 0, 0, 254, 129, item::c_dialog, c_items};
const DialogResource c_resource(ThisModule(), Dlg::IDD, c_template);

// Replaces the first %d that is left, so successive calls fill the placeholders from left to
// right. A text without one stays unchanged.
void FillNextNumber(CString& text, int number) {
    if (const int at = text.Find("%d"); at >= 0)
        text = text.Left(at) + std::to_string(number).c_str() + text.Mid(at + 2);
}

}  // namespace

BEGIN_MESSAGE_MAP(CMultiDayLineDlg, CPlainDialog)
ON_BN_CLICKED(c_minutesId, OnUnitClicked)
END_MESSAGE_MAP()

CMultiDayLineDlg::CMultiDayLineDlg(CManagerBase& owner, const CustomPeriod& current)
    : CPlainDialog(IDD, CWnd::FromHandle(owner.GetHWnd())), m_period(current), m_owner(owner) {}

int CMultiDayLineDlg::GetMost(int unit) const {
    return unit == CustomPeriod::minutes ? 240 : m_owner.GetMultiDayLineMax(unit);
}

// The tab writes its answer through the pointers. Without a tab, or with a count that is not
// positive, the default is 2 minutes or 10 days.
int CMultiDayLineDlg::GetStoredCount(int unit) const {
    short type = static_cast<short>(unit);
    int count = 0, most = 0;
    IQxKLineTab* tab = m_owner.GetKLineTab();
    if (tab && tab->GetMultiDayLineParam(&type, &count, &most) && count > 0)
        return count;
    return unit == CustomPeriod::minutes ? 2 : 10;
}

void CMultiDayLineDlg::Fill() {
    m_count.SetFormat(0);
    m_count.SetDecimal(0);
    m_count.SetMin(1);
    CheckDlgButton(c_minutesId, m_period.unit == CustomPeriod::minutes);
    // CheckDlgButton sends no click notification, so the unit has to be shown explicitly.
    ShowUnit(m_period.unit);
    CString help = "    " + ChartText(c_customPeriodHelpText);
    // The order matters: the first placeholder takes the limit for days and the second the one for
    // minutes.
    FillNextNumber(help, GetMost(CustomPeriod::days));
    FillNextNumber(help, GetMost(CustomPeriod::minutes));
    SetDlgItemText(c_helpId, help);
}

BOOL CMultiDayLineDlg::OnInitDialog() {
    CPlainDialog::OnInitDialog();
    Facette_SubclassWindow(GetDlgItem(c_hintId)->m_hWnd, "redstatic");
    return TRUE;
}

void CMultiDayLineDlg::OnUnitClicked() {
    ShowUnit(IsDlgButtonChecked(c_minutesId) ? CustomPeriod::minutes : CustomPeriod::days);
}

// Switching the unit replaces a typed number with the one stored for the new unit, as a count of
// minutes may exceed the limit for days.
void CMultiDayLineDlg::ShowUnit(int unit) {
    m_period.unit = unit;
    m_count.SetMax(GetMost(unit));
    SetDlgItemInt(c_countId, GetStoredCount(unit));
    SetDlgItemText(c_unitId, ChartText(unit == CustomPeriod::minutes ? c_minutesText : c_dayText));
}

void CMultiDayLineDlg::OnOK() {
    const int count = static_cast<int>(GetDlgItemInt(c_countId));
    // An empty field reads as 0 and is refused like any number out of range: the focus returns to
    // the field, the range is told and the dialog stays open.
    if (count < 1 || count > GetMost(m_period.unit)) {
        GotoDlgCtrl(&m_count);
        return m_count.TellRange();
    }
    m_period.count = count;
    m_owner.SetMultiDayLine(m_period);
    CDialog::OnOK();
}
