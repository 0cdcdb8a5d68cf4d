#include "bars/menu/MenuFrame.h"

#include <fstream>
#include <iterator>
#include <string>

#include "outside/sharedon/LinkageParam.h"

namespace {

constexpr UINT c_dialogId = 1001;
constexpr DialogTemplate c_frame{"", 0, 0, 330, 40, WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN};
const DialogResource c_resource(ThisModule(), c_dialogId, c_frame);

CDlgMenuFrame* g_live = nullptr;

// Started with nomenu=true.
bool IsMenuSwitchedOff() {
    std::ifstream file("/proc/self/cmdline", std::ios::binary);
    const std::string line((std::istreambuf_iterator<char>(file)), {});
    return line.find(std::string("\0nomenu=true", 12) + '\0') != std::string::npos;
}

}  // namespace

BEGIN_MESSAGE_MAP(CDlgMenuFrame, CQXBizDialog)
ON_WM_SIZE()
END_MESSAGE_MAP()

CDlgMenuFrame::CDlgMenuFrame() : CQXBizDialog(c_dialogId), m_noMenu(IsMenuSwitchedOff()) {
    g_live = this;
}

CDlgMenuFrame::~CDlgMenuFrame() {
    g_live = nullptr;
}

CDlgMenuFrame* CDlgMenuFrame::GetLive() {
    return g_live;
}

BOOL CDlgMenuFrame::OnInitDialog() {
    CQXBizDialog::OnInitDialog();
    if (!m_noMenu)
        m_menuBar.CreateBar(this);
    return TRUE;
}

BOOL CDlgMenuFrame::OnBizInit() {
    CQXBizDialog::OnBizInit();
    for (int message : {10011, 1005, 1004})
        RegisterLinkage(message);
    return TRUE;
}

BOOL CDlgMenuFrame::OnLinkageMsg(CLinkageParam* bag) {
    return m_menuBar.GetSafeHwnd() ? m_menuBar.OnLinkage(bag) : TRUE;
}

void CDlgMenuFrame::OnSize(UINT kind, int width, int height) {
    CQXBizDialog::OnSize(kind, width, height);
    if (m_menuBar.GetSafeHwnd())
        m_menuBar.MoveWindow(0, 0, width, height < CDlgMenuBar::c_height ? 0 : CDlgMenuBar::c_height);
    ILayoutWindow* host = GetLayoutHost();
    if (m_sized || !host)
        return;
    m_sized = true;
    host->ResizeHost(width, m_noMenu ? 0 : CDlgMenuBar::c_height);
}
