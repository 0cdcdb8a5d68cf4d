/*
 * Declares a property page that fills its controls from the stored settings and writes them back
 * in one step for each settings object.
 */
#pragma once

#include "tools/settings/SettingsPage.h"

// The switches of the program as a whole.
class CSystemSetGeneral : public CSettingsPage {
public:
    // OnCommand tests the range c_exitId to c_periodId, so these two must stay first and last.
    enum {
        IDD = 7110,
        c_exitId = 101,
        c_leadId,
        c_crashId,
        c_startPageId,
        c_textSizeId,
        c_chartsId,
        c_periodUnitId,
        c_periodId
    };

    CSystemSetGeneral() : CSettingsPage(IDD) {}

private:
    void Fill() override;
    void ShowPeriod();
    bool Apply() override;
    void ApplyProgram();
    void ApplyLead();
    void ApplyCharts();
    void ApplyTextSize();

    BOOL OnKillActive() override;
    BOOL OnCommand(WPARAM wParam, LPARAM lParam) override;
};
