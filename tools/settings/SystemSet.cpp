/*
 * Runs the modal settings sheet with its three pages: general, colours and chart templates.
 * RunSystemSet finds the settings the pages work on, builds pages and sheet on the stack and
 * returns when the sheet closes. The sheet looks at the colour page to decide whether Cancel needs
 * a question.
 */
#include "tools/settings/SystemSet.h"

#include "helpers/window/LossOfWork.h"
#include "tools/settings/SystemSetColors.h"
#include "tools/settings/SystemSetGeneral.h"
#include "tools/settings/SystemSetTemplates.h"

namespace {

class CSystemSetSheet : public CPropertySheet {
public:
    CSystemSetSheet(const CSystemSetColors& colors, CWnd* parent, int page)
        : CPropertySheet("系统设置", parent, page), m_colors(colors) {}

    BOOL OnInitDialog() override {
        const BOOL result = CPropertySheet::OnInitDialog();
        Facette_Init(m_hWnd, TRUE);
        CenterWindow();
        return result;
    }

private:
    void OnCancel() override {
        // Cancel asks before it drops more than c_quicklyDone unsaved colours; fewer go without a
        // question.
        if (MayDiscard(*this, m_colors.CountUnsaved() > c_quicklyDone, "配色方案"))
            CPropertySheet::OnCancel();
    }

    const CSystemSetColors& m_colors;
};

}  // namespace

bool RunSystemSet(int page, CWnd* parent) {
    auto* colorSettings = FindSettings(&IQXInterfaceMng::GetColor);
    auto* chartSettings = FindSettings(&IQXInterfaceMng::GetKLineTab);
    // Two of the pages hold references to these objects, so the sheet isn't opened without them.
    if (!colorSettings || !chartSettings)
        return false;
    // The pages are declared before the sheet and so outlive it, which its reference to colors
    // needs.
    CSystemSetGeneral general;
    CSystemSetColors colors(*colorSettings);
    CSystemSetTemplates chartTemplates(*chartSettings);
    // Turns a page number into a position in the order of the AddPage calls: PAGE_TEMPLATES is 8
    // but stands at position 2.
    CSystemSetSheet sheet(colors, parent, page == PAGE_COLORS ? 1 : page == PAGE_TEMPLATES ? 2 : 0);
    sheet.AddPage(&general);
    sheet.AddPage(&colors);
    sheet.AddPage(&chartTemplates);
    return sheet.DoModal() == IDOK;
}
