// The security in the user's own groups.
#include "app/MainWnd.h"
#include "outside/hostora/FindService.h"
#include "charts/kline/TechKLineMgr.h"
#include "outside/identra/UserLog.h"
#include "outside/sharedon/LinkageParam.h"
#include "tools/Utilane.h"

void CTechKLineMgr::AddToSelfBlock(const common::CodeProperty& code) {
    if (code.code.code.empty())
        return;
    IUserLog::instance()->LogAction("添加自选", {code.name, code.code.toString()}, 1, "");
    ISelfBlockManager::instance()->addStockToGroup("", code.code);
    // The group is changed first, then the diagram's own items, and the message goes out last, so
    // those who receive it find the new state.
    UpdateSelfBlockItems();
    SendMessageFrom();
}

void CTechKLineMgr::AddToSelfBlockWithDialog() {
    auto* tools = FindService<IUtilane>("Utilane.MainInterface");
    if (!tools || m_codeProperty.code.code.empty())
        return;
    IUtilane::CodeArray codes;
    codes.Add(m_codeProperty);
    // The dialog may outlast the diagram. The copy lets the action be logged before the check
    // whether the diagram is still there; members are used only after it.
    const common::CodeProperty code = m_codeProperty;
    // If the dialog returns false, nothing is logged, updated or announced.
    if (!tools->ShowSelfBlockMng(codes, 0, 1))
        return;
    IUserLog::instance()->LogAction("添加自选", {code.code.toString(), code.name}, 1, "");
    if (!IsLiveDiagram(this))
        return;
    UpdateSelfBlockItems();
    SendMessageFrom();
}

void CTechKLineMgr::RemoveFromSelfBlock() {
    if (m_codeProperty.code.code.empty())
        return;
    ISelfBlockManager::instance()->deleteStockFromGroup("", m_codeProperty.code);
    UpdateSelfBlockItems();
    SendMessageFrom();
}

void CTechKLineMgr::SendMessageFrom() {
    constexpr int c_groupsChanged = 10011;
    CLinkageParam bag(c_groupsChanged);
    CString sender;
    // The diagram's id travels along, so a receiver can tell who sent the message.
    sender.Format("%d", GetDiagramId());
    bag.AddParam("message_from", sender);
    if (auto* main = FindService<IMainWnd>("IMainWnd"))
        main->SendLinkageMsg(c_groupsChanged, &bag, 0, 1);
}

// On the manager's thread: the next picture has the right items.
void CTechKLineMgr::onSelfBlockChanged() {
    // Only a flag and a repaint here; the items themselves are not touched in this callback.
    m_bSelfBlocksChanged = true;
    InvalidateRect({});
}
