/*
 * Builds the settings box from a template in code and edits the dialog's own copy of the settings.
 * Fill puts the values in, DoDataExchange moves the two numbers both ways, and the day lists are
 * changed directly by OnAdd and OnDelete. ShowDays rebuilds the list for the tab that is chosen.
 * OnOK checks the numbers before it closes the box.
 */
#include "charts/analysis/cost/DialogCostSet.h"

#include <climits>

#include "charts/data/Texts.h"
#include "charts/drawing/ChartColors.h"
#include "platform/user/Resources.h"
#include "skin/Facette.h"

namespace {

using Dlg = CDialogCostSet;
// Holds for each mode by itself: ten for flame and ten for activity.
constexpr size_t c_mostDays = 10;

// The order matters: WS_GROUP on the first radio button and on the label after the second bounds
// the pair within which one choice clears the other.
constexpr DialogItem c_items[] = {
    {"Button", "当日成本算法", -1, 7, 7, 196, 30, BS_GROUPBOX},
    {"Button", "平均分布", Dlg::c_evenId, 18, 20, 70, 11, BS_AUTORADIOBUTTON | WS_GROUP | WS_TABSTOP},
    {"Button", "三角形分布", Dlg::c_triangleId, 100, 20, 70, 11, BS_AUTORADIOBUTTON},
    {"Static", "历史换手衰减系数", -1, 7, 46, 78, 9, WS_GROUP},
    item::Edit(Dlg::c_decayId, 88, 44, 40),
    item::Label("90%成本集中度小于", 7, 63, 78),
    item::Edit(Dlg::c_thresholdId, 88, 61, 40),
    item::Label("则线条加粗显示", 132, 63, 71),
    {WC_TABCONTROL, "", Dlg::c_tabsId, 7, 81, 196, 16, WS_TABSTOP},
    {"ListBox", "", Dlg::c_listId, 7, 99, 139, 116,
     LBS_OWNERDRAWVARIABLE | LBS_HASSTRINGS | LBS_NOTIFY | LBS_NOINTEGRALHEIGHT | WS_VSCROLL | WS_BORDER | WS_TABSTOP},
    item::Edit(Dlg::c_daysId, 153, 99, 50, ES_NUMBER),
    item::Button("加入", Dlg::c_addId, 153, 116),
    item::Button("删除", Dlg::c_deleteId, 153, 134),
    item::Button("确定", IDOK, 99, 222),
    item::Button("取消", IDCANCEL, 153, 222),
};
constexpr DialogTemplate c_template{"成本分布设置", 0, 0, 210, 243, item::c_dialog, c_items};
const DialogResource c_resource(ThisModule(), Dlg::IDD, c_template);

CString ModeName(CostMode mode) {
    return mode == COST_FLAME ? ChartText(c_flameText) : ChartText(c_activityText);
}

}  // namespace

BEGIN_MESSAGE_MAP(CDialogCostSet, CPlainDialog)
ON_NOTIFY(TCN_SELCHANGE, c_tabsId, OnTabChanged)
ON_BN_CLICKED(c_addId, OnAdd)
ON_BN_CLICKED(c_deleteId, OnDelete)
END_MESSAGE_MAP()

void CDialogCostSet::DoDataExchange(CDataExchange* dx) {
    DDX_Control(dx, c_tabsId, m_tabs);
    DDX_Control(dx, c_listId, m_list);
    DDX_Control(dx, c_daysId, m_days);
    DDX_Text(dx, c_decayId, m_settings.decay);
    DDX_Text(dx, c_thresholdId, m_settings.threshold);
}

// The order of the tabs is the one ShownMode relies on: index 1 is activity, and any other
// selection, none included, counts as flame.
void CDialogCostSet::Fill() {
    CheckRadioButton(c_evenId, c_triangleId, m_settings.isTriangular ? c_triangleId : c_evenId);
    m_days.SetFormat(0);
    m_days.SetDecimal(0);
    m_days.SetMin(1);
    m_days.SetMax(INT_MAX);
    m_days.SetValue(1);
    m_tabs.InsertItem(0, ModeName(COST_FLAME));
    m_tabs.InsertItem(1, ModeName(COST_ACTIVITY));
    m_list.m_clrWarm = ChartColor(CHART_FLAME).color;
    m_list.m_clrCool = ChartColor(CHART_INDICATOR_MARK).color;
    ShowDays();
}

BOOL CDialogCostSet::OnInitDialog() {
    CPlainDialog::OnInitDialog();
    Facette_UnsubclassWindow(m_list);
    return TRUE;
}

// Rows are added in the order of the set, so row i is its i-th element; OnDelete counts on that,
// and the list must not sort by itself.
void CDialogCostSet::ShowDays() {
    m_list.m_nScale = ShownMode() == COST_FLAME ? CQXListBox::warm : CQXListBox::cool;
    m_list.ResetContent();
    for (const int days : m_settings.DaysOf(ShownMode()))
        m_list.AddString(CostSettings::DaysText(ShownMode(), days) + ChartText(c_distributionText));
}

// The set sorts and drops duplicates: 10 added to {5, 20} gives {5, 10, 20}, and adding 10 again
// changes nothing.
void CDialogCostSet::OnAdd() {
    std::set<int>& days = m_settings.DaysOf(ShownMode());
    if (m_days.GetInt() <= 0)
        return;
    if (days.size() >= c_mostDays) {
        MessageBox(ChartText(c_atMostTenText), ModeName(ShownMode()) + ChartText(c_distributionText), MB_ICONWARNING);
        return;
    }
    days.insert(m_days.GetInt());
    ShowDays();
}

void CDialogCostSet::OnDelete() {
    std::set<int>& days = m_settings.DaysOf(ShownMode());
    if (m_list.GetCurSel() < 0)
        return;
    // The row is the position in the set: row 1 of {5, 10, 20} removes 10.
    days.erase(std::next(days.begin(), m_list.GetCurSel()));
    ShowDays();
}

void CDialogCostSet::OnOK() {
    // Brings the edit fields into m_settings; on a text that is no number it fails and the box
    // stays open.
    if (!UpdateData())
        return;
    // Put as a negated range so that NaN, for which both comparisons are false, is refused as
    // well.
    if (!(m_settings.decay >= 0.1 && m_settings.decay <= 10)) {
        MessageBox(ChartText(c_decayRangeText), ChartText(c_costDistributionText) + ChartText(c_settingsText),
                   MB_ICONWARNING);
        return;
    }
    m_settings.isTriangular = IsDlgButtonChecked(c_triangleId);
    EndDialog(IDOK);
}
