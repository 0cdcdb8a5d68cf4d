/*
 * Lets the title button switch the shown group through a popup menu. A chosen group becomes
 * m_groupName and its rows are loaded; the two entries after the groups open dialogs of the tools,
 * after which the rows are loaded again if the group differs.
 */
#include "reports/self/MiniQuoteReportEx.h"

#include "helpers/text/MenuText.h"
#include "platform/user/User.h"
#include "reports/PopupMenu.h"
#include "tools/Utilane.h"

namespace {

constexpr int c_manageText = 4609, c_importText = 4791;

}  // namespace

void CDrawMiniQuoteReportEx::OnTitleBtnClick(int) {
    if (!IsSelfGroupPage() || !m_pRegionNode)
        return;
    const std::vector<std::string> groups = SelfGroupNames();
    // Entries count from 1, as 0 means no choice: three groups take 1 to 3, import 4 and manage 5.
    const UINT count = static_cast<UINT>(groups.size()), import = count + 1, manage = count + 2;
    CPopupMenu menu;
    for (UINT i = 0; i < count; ++i)
        menu.Add(i + 1, MenuText(groups[i]), groups[i] == m_groupName.Str() ? MF_CHECKED : 0);
    menu.AddSeparator();
    menu.Add(import, LanguageText(c_importText));
    menu.Add(manage, LanguageText(c_manageText));

    CPoint cursor;
    ::GetCursorPos(&cursor);
    const UINT command = menu.Track(HostWindow(), cursor);
    // The report may end while the menu is open, so this test comes before its members are used
    // again.
    if (command == 0 || !IsLiveDiagram(this))
        return;
    if (command <= count) {
        if (groups[command - 1] == m_groupName.Str())
            return;
        m_groupName = groups[command - 1];
        ReloadData(true);
    } else if (IUtilane* tools = Tools()) {
        command == import ? tools->ShowSelfStockInput(nullptr) : tools->ShowSelfBlockMngWnd(nullptr);
        ReloadWhenGroupDiffers();
    }
    m_pTitle->ModifySItem(m_groupName, 0);
    Redraw();
}
