#include "tools/settings/SystemSet.h"

#include "tools/settings/SystemSetColors.h"
#include "tools/settings/SystemSetGeneral.h"
#include "tools/settings/SystemSetTemplates.h"

namespace {

class CSystemSetSheet : public CPropertySheet {
public:
    using CPropertySheet::CPropertySheet;

    BOOL OnInitDialog() override {
        const BOOL result = CPropertySheet::OnInitDialog();
        Facette_Init(m_hWnd, TRUE);
        CenterWindow();
        return result;
    }
};

}  // namespace

bool RunSystemSet(int page, CWnd* parent) {
    auto* colorSettings = FindSettings(&IQXInterfaceMng::GetColor);
    auto* chartSettings = FindSettings(&IQXInterfaceMng::GetKLineTab);
    if (!colorSettings || !chartSettings)
        return false;
    CSystemSetGeneral general;
    CSystemSetColors colors(*colorSettings);
    CSystemSetTemplates chartTemplates(*chartSettings);
    CSystemSetSheet sheet("系统设置", parent, page == PAGE_COLORS ? 1 : page == PAGE_TEMPLATES ? 2 : 0);
    sheet.AddPage(&general);
    sheet.AddPage(&colors);
    sheet.AddPage(&chartTemplates);
    return sheet.DoModal() == IDOK;
}
