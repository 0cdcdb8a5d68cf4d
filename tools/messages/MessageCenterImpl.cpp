#include "tools/messages/MessageCenterImpl.h"

#include <utility>

#include "app/Linkage.h"
#include "bars/ToolBar.h"
#include "marketdata/IMessages.h"
#include "outside/sharedon/LinkageParam.h"
#include "platform/mfc/Wnd.h"
#include "tools/Utilane.h"
#include "tools/core/Log.h"
#include "tools/core/Services.h"
#include "tools/messages/MessageActions.h"

void CMessageCenter::Start(CWnd* owner) {
    m_owner = owner ? owner->m_hWnd : nullptr;
    if (m_subscription != -1)
        return;
    IMessages* messages = IMessages::instance();
    m_subscription = messages->generateRequestID();
    if (!messages->subscribeMessage(m_subscription, common::MessageType(1), shared_from_this()).ok)
        m_subscription = -1;
}

void CMessageCenter::Stop() {
    m_owner = nullptr;
    IMessages::instance()->unsubscribeMessage(std::exchange(m_subscription, -1));
}

void CMessageCenter::OnMessage(const common::MessageItem& item) {
    const HWND owner = m_owner;
    if (!owner)
        return theLog.Debug("收到新消息:类型[%d],标题[%s],内容[%s]", item.type, item.title, item.content);
    theLog.Debug("收到消息:类型[%d],标题[%s],内容[%s]", item.type, item.title, item.content);
    {
        std::lock_guard lock(m_mutex);
        m_queue.push_back(item);
    }
    PostMessage(owner, WM_MODULE_WAKE_UP, 0, 0);
}

std::optional<common::MessageItem> CMessageCenter::TakeOldest() {
    std::lock_guard lock(m_mutex);
    if (m_queue.empty())
        return {};
    common::MessageItem item = std::move(m_queue.front());
    m_queue.pop_front();
    return item;
}

// Receivers read the number in the bag: a new trading day goes out as 1005 that carries 1014.
static void TellQuoteReset(int id) {
    CLinkageParam bag(id);
    if (IMainWnd* mainWnd = MainWnd())
        mainWnd->SendLinkageMsg(LINKAGE_SETTINGS, &bag, 0, 0);
}

static const char* ButtonOfTitleType(int titleType) {
    return titleType == 100077 ? "研报分析" : titleType == 100088 ? "主力追踪" : nullptr;
}

void CMessageCenter::handle_msg() {
    if (!m_tools)
        return;
    while (auto item = TakeOldest()) {
        if (item->type == common::MessageColumn_ForcedQuit) {
            theLog.Debug("强制退出");
            StartRestarter({"forcequit", item->content});
        } else if (item->type == common::MessageColumn_QuoteReset) {
            TellQuoteReset(item->id);
        } else {
            m_tools->PushSystemMessage(&*item);
            const char* button = ButtonOfTitleType(item->titleType);
            if (!button)
                theLog.Debug("没找到消息类型对应的名称");
            else if (auto* toolBar = FindService<IToolBar>("Navrail.ToolBar"))
                toolBar->SelectButton(button);
        }
    }
}
