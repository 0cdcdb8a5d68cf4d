/*
 * Shows program-wide settings in the controls of one property page and, on Apply, writes back
 * those that differ from what is stored. Nothing typed is kept in members: the controls hold the
 * pending state, and each method looks its settings object up anew and skips its part when there
 * is none. The custom period takes the longest path, because its number belongs to the unit chosen
 * beside it. Changing the unit reloads the number, OnKillActive checks it against that unit's
 * limit, and ApplyCharts stores both together.
 */
#include "tools/settings/SystemSetGeneral.h"

#include "config/Font.h"
#include "config/KLineTab.h"
#include "config/Miscellany.h"
#include "config/QuoteSys.h"
#include "helpers/window/PlainDialog.h"
#include "platform/text/Language.h"

namespace {

using Page = CSystemSetGeneral;
constexpr int c_days = 1, c_minutes = 2, c_mostMinutes = 240, c_fewestCharts = 2;

constexpr DialogItem c_items[] = {
    item::Label("启动页面", 12, 15, 60),
    item::Combo(Page::c_startPageId, 76, 12, 130),
    item::Label("文字大小", 12, 35, 60),
    item::Combo(Page::c_textSizeId, 76, 32, 130),
    item::Label("多代码", 12, 55, 60),
    item::Combo(Page::c_chartsId, 76, 52, 130),
    item::Label("自定义周期", 12, 75, 60),
    item::Edit(Page::c_periodId, 76, 72, 62, ES_NUMBER),
    item::Combo(Page::c_periodUnitId, 144, 72, 62),
    item::Check("显示领先指标", Page::c_leadId, 12, 100, 200),
    item::Check("退出时提示确认", Page::c_exitId, 12, 116, 200),
    item::Check("发送错误报告时不再次确认", Page::c_crashId, 12, 132, 200),
};
constexpr DialogTemplate c_template{"系统参数", 0, 0, c_pageWidth, c_pageHeight, item::c_page, c_items};
const DialogResource c_resource(ThisModule(), Page::IDD, c_template);

// c_settingAbsent counts as off, just like 0; any other value is on.
bool IsOn(int setting) {
    return setting != 0 && setting != c_settingAbsent;
}

struct Period {
    int value = 1;
    // With 0 no number passes the range check in OnKillActive, only the stored one.
    int most = 0;
};

// Each unit has its own stored number and upper limit. For minutes the limit that was read is
// replaced by 240; for days it stays as the settings gave it.
Period StoredPeriod(IQxKLineTab& settings, short unit) {
    Period period;
    settings.GetMultiDayLineParam(&unit, &period.value, &period.most);
    if (unit == c_minutes)
        period.most = c_mostMinutes;
    return period;
}

}  // namespace

// A stored value that is none of the entries shows as no entry, and stays as it is.
void CSystemSetGeneral::Fill() {
    if (auto* program = FindSettings(&IQXInterfaceMng::GetQuoteSys)) {
        CheckDlgButton(c_exitId, IsOn(program->GetExitNotify()));
        CheckDlgButton(c_crashId, IsOn(program->GetSilentUpLoadDump()));
        FillCombo(*this, c_startPageId, {"行情报价", "综合屏", "自选股"}, program->GetQuoteDefaultPage());
    }
    if (auto* miscellany = FindSettings(&IQXInterfaceMng::GetMiscellany))
        CheckDlgButton(c_leadId, IsOn(miscellany->GetIsDisplayLead()));
    if (auto* fonts = FindSettings(&IQXInterfaceMng::GetFont))
        FillCombo(*this, c_textSizeId, {"标准", "中", "大"}, fonts->GetScaleMode());
    if (auto* charts = FindSettings(&IQXInterfaceMng::GetKLineTab)) {
        // The settings hold charts per side while the combo box counts entries from 0, so 2
        // selects entry 0 and 4 selects entry 2.
        FillCombo(*this, c_chartsId, {"2×2", "3×3", "4×4"}, charts->GetMultiStockPeriodBase() - c_fewestCharts);
        // Units start at 1, entries at 0: minutes, 2, select entry 1. The value read here is not
        // used, since ShowPeriod fetches the number by unit.
        int unit = c_days, value = 0;
        charts->GetCurMultiDayLine(&unit, &value);
        FillCombo(*this, c_periodUnitId, {"日", "分钟"}, unit - c_days);
        // Has to follow the filling of the unit box, because it reads the unit from there.
        ShowPeriod();
    }
}

// Overwrites the number field with what is stored for the chosen unit, so a number typed for the
// other unit is dropped.
void CSystemSetGeneral::ShowPeriod() {
    if (auto* charts = FindSettings(&IQXInterfaceMng::GetKLineTab))
        SetDlgItemInt(c_periodId, StoredPeriod(*charts, c_days + ComboChoice(*this, c_periodUnitId)).value);
}

BOOL CSystemSetGeneral::OnCommand(WPARAM wParam, LPARAM lParam) {
    const int id = LOWORD(wParam), notice = HIWORD(wParam);
    if (id == c_periodUnitId && notice == CBN_SELCHANGE)
        ShowPeriod();
    // The test relies on the ids running without a gap from c_exitId to c_periodId. A control with
    // an id outside that range does not turn Apply on.
    if (id >= c_exitId && id <= c_periodId && (notice == BN_CLICKED || notice == CBN_SELCHANGE || notice == EN_CHANGE))
        SetModified();
    return CSettingsPage::OnCommand(wParam, lParam);
}

// MFC calls this when the user leaves the page or presses OK or Apply, and FALSE keeps the page
// active. The stored number passes even when it is out of range, so that an untouched field cannot
// hold the user here. For minutes 240 passes and 241 is refused, unless 241 is what is stored. An
// empty field reads as 0.
BOOL CSystemSetGeneral::OnKillActive() {
    auto* charts = FindSettings(&IQXInterfaceMng::GetKLineTab);
    if (!charts)
        return TRUE;
    const Period stored = StoredPeriod(*charts, c_days + ComboChoice(*this, c_periodUnitId));
    const int value = static_cast<int>(GetDlgItemInt(c_periodId));
    if (value == stored.value || (value >= 1 && value <= stored.most))
        return TRUE;
    tools::Tell(text::InUsersCharacters("自定义周期请输入1至%d之间的整数！", stored.most));
    GotoDlgCtrl(GetDlgItem(c_periodId));
    return FALSE;
}

// No step reports a failure, so the answer is true; a missing settings object only skips its own
// step.
bool CSystemSetGeneral::Apply() {
    ApplyProgram();
    ApplyLead();
    ApplyCharts();
    ApplyTextSize();
    return true;
}

void CSystemSetGeneral::ApplyProgram() {
    auto* program = FindSettings(&IQXInterfaceMng::GetQuoteSys);
    if (!program)
        return;
    // Both sides are compared as on or off, so an absent setting whose box stays clear is not
    // written.
    if (const bool asks = IsDlgButtonChecked(c_exitId); asks != IsOn(program->GetExitNotify()))
        program->SetExitNotify(asks);
    if (const bool isSilent = IsDlgButtonChecked(c_crashId); isSilent != IsOn(program->GetSilentUpLoadDump()))
        program->SetSilentUpLoadDump(isSilent);
    // A negative choice means that no entry is selected, and the stored page is then kept.
    if (const int page = ComboChoice(*this, c_startPageId); page >= 0 && page != program->GetQuoteDefaultPage())
        program->SetQuoteDefaultPage(page);
    Publish(*program);
}

void CSystemSetGeneral::ApplyLead() {
    auto* miscellany = FindSettings(&IQXInterfaceMng::GetMiscellany);
    const bool isShown = IsDlgButtonChecked(c_leadId);
    if (!miscellany || isShown == IsOn(miscellany->GetIsDisplayLead()))
        return;
    miscellany->SetIsDisplayLead(isShown);
    Publish(*miscellany);
}

void CSystemSetGeneral::ApplyCharts() {
    auto* charts = FindSettings(&IQXInterfaceMng::GetKLineTab);
    if (!charts)
        return;
    int storedUnit = 0, storedValue = 0;
    charts->GetCurMultiDayLine(&storedUnit, &storedValue);
    int unit = c_days + ComboChoice(*this, c_periodUnitId), value = static_cast<int>(GetDlgItemInt(c_periodId));
    if (unit != storedUnit || value != storedValue) {
        charts->SetMultiDayLine(&unit, &value);  // saves at once ...
        charts->SetMultiSetFirst(0);             // ... so this makes the settings modified again
    }
    // Without a choice this is -1 + 2 = 1, which fails the test below and leaves the stored number
    // alone. Entry 1 gives 3.
    const int perSide = ComboChoice(*this, c_chartsId) + c_fewestCharts;
    if (perSide >= c_fewestCharts && perSide != charts->GetMultiStockPeriodBase())
        charts->SetMultiStockPeriodBase(perSide);
    Publish(*charts);
}

void CSystemSetGeneral::ApplyTextSize() {
    auto* fonts = FindSettings(&IQXInterfaceMng::GetFont);
    const int size = ComboChoice(*this, c_textSizeId);
    if (!fonts || size < 0 || size == fonts->GetScaleMode())
        return;
    // Set before the windows are told, so that one which reads the scale on hearing the message
    // finds the new one.
    fonts->SetScaleMode(size);
    // Without a layout: for the diagrams of the page that is shown.
    TellWindows(LINKAGE_OPEN_LAYOUT, {{"diagram_msg_id", std::to_string(LAYOUT_FONTS_CHANGED)}, {"active_quote", "1"}},
                Delivery::AtOnce);
    fonts->Save();
}
