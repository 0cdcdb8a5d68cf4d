/*
 * Thin helpers through which the diagrams reach the services of other modules. They look a service
 * up anew on each call and keep nothing themselves.
 */
#include "reports/Services.h"

#include "config/Color.h"
#include "diagram/foundation/DrawTool.h"
#include "marketdata/ISelfBlockManager.h"
#include "outside/sharedon/VersionDefine.h"
#include "platform/user/User.h"
#include "tools/Utilane.h"

HWND MainWindow() {
    IMainWnd* main = MainWnd();
    return main ? main->GetMainHwnd() : nullptr;
}

IUtilane* Tools() {
    return FindService<IUtilane>("Utilane.MainInterface");
}

CCodePropertyArray PropertiesOf(const CodeList& codes) {
    CCodePropertyArray properties;
    for (const common::CodeID& code : codes) {
        // Unknown codes are skipped, so the result can be shorter than the list and positions need
        // not correspond.
        if (const auto property = PropertyOf(code))
            properties.Add(*property);
    }
    return properties;
}

std::vector<std::string> SelfGroupNames() {
    std::vector<std::string> names;
    // The call's result is dropped here: an empty list may also mean that the groups are not known
    // yet, which AreSelfGroupsKnown tells apart.
    ISelfBlockManager::instance()->getGroupNames(names);
    return names;
}

bool AreSelfGroupsKnown() {
    std::vector<std::string> names;
    return ISelfBlockManager::instance()->getGroupNames(names).ok;
}

CodeList SelfGroupStocks(const CString& group) {
    CodeList codes;
    ISelfBlockManager::instance()->getGroupStocks(group, codes);
    return codes;
}

bool IsSelfGroup(const CString& name) {
    return !name.IsEmpty() && ISelfBlockManager::instance()->isGroupExist(name);
}

bool TellFailure(const common::Result& result, HWND owner) {
    if (!result.ok)
        ::MessageBox(owner, result.message.c_str(), IVersionDefine::instance()->GetAppName(), MB_OK | MB_ICONERROR);
    return result.ok;
}

void AnnounceSelection(CDrawBase& diagram) {
    CDrawBaseParam param;
    param.SetInt("this_addr", diagram.GetDiagramId());
    // A diagram without a region node has nobody to tell, and the call does nothing.
    if (IRegionNode* node = diagram.GetRegionNode())
        node->SendLayoutNotify(LAYOUT_SELECTION_TAKEN, &param);
}

bool RenewColors() {
    IQxColor* colors = FindSettings(&IQXInterfaceMng::GetColor);
    if (!colors || !colors->IsModified())
        return false;
    // The cache is emptied before the answer, so a caller that redraws on true does not pick up
    // the old drawing tools.
    DrawTool::EmptyCache();
    return true;
}
