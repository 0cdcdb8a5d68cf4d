#include "platform/mfc/CommonControls.h"
#include "platform/mfc/Wnd.h"

// Tips for parts of a window that it names itself.

namespace {

// One tip window for each thread; it knows the part under the mouse.
struct Tips {
    CToolTipCtrl control;
    HWND window = nullptr;
    INT_PTR part = -1;
};
thread_local Tips t_tips;

void Forget(Tips& tips) {
    if (tips.part != -1 && tips.control.m_hWnd)
        tips.control.DelTool(CWnd::FromHandle(tips.window), static_cast<UINT_PTR>(tips.part));
    tips.part = -1;
}

}  // namespace

BOOL CWnd::EnableToolTips(BOOL enable) {
    m_hasToolTips = enable;
    if (!enable && t_tips.window == m_hWnd)
        Forget(t_tips);
    return TRUE;
}

void CWnd::CancelToolTips() {
    if (t_tips.control.m_hWnd)
        t_tips.control.Pop();
}

// Without an answer of its own a window has a tip for each of its controls.
INT_PTR CWnd::OnToolHitTest(CPoint point, TOOLINFO* info) const {
    const HWND child = ::ChildWindowFromPoint(m_hWnd, point);
    if (!child || child == m_hWnd)
        return -1;
    if (info) {
        info->hwnd = m_hWnd;
        info->uId = reinterpret_cast<UINT_PTR>(child);
        info->uFlags |= TTF_IDISHWND;
        info->lpszText = LPSTR_TEXTCALLBACK;
    }
    return ::GetDlgCtrlID(child);
}

void CWnd::RelayToTips(MSG* message) {
    CPoint point(message->lParam);
    ::MapWindowPoints(message->hwnd, m_hWnd, &point, 1);

    TOOLINFO info{sizeof(TOOLINFO), 0, m_hWnd, 0, {}, nullptr, nullptr, 0};
    const INT_PTR part = OnToolHitTest(point, &info);
    Tips& tips = t_tips;
    if (part != tips.part || m_hWnd != tips.window) {
        Forget(tips);
        if (part != -1) {
            if (!tips.control.m_hWnd && !tips.control.Create(GetTopLevelParent(), TTS_ALWAYSTIP | TTS_NOPREFIX))
                return;
            tips.window = m_hWnd;
            tips.part = part;
            info.uId = static_cast<UINT_PTR>(part);
            info.uFlags &= ~TTF_IDISHWND;
            if (IsRectEmpty(&info.rect))
                GetClientRect(&info.rect);
            tips.control.SendMessage(TTM_ADDTOOL, 0, reinterpret_cast<LPARAM>(&info));
        }
    }
    if (tips.control.m_hWnd)
        tips.control.RelayEvent(message);
}
