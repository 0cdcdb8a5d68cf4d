/*
 * Finds the handler for a command, notification or update request by walking the message maps from
 * the object's own class up to its bases. CCmdUI sends its update request along the same path, and
 * the handler answers by calling its setters. The hour-glass is kept apart, as a count and a saved
 * cursor for each thread.
 */
#include "platform/mfc/Command.h"

#include "platform/mfc/Menu.h"
#include "platform/mfc/Wnd.h"

IMPLEMENT_DYNAMIC(CCmdTarget, CObject)

const AFX_MSGMAP* CCmdTarget::GetThisMessageMap() {
    // The root of the chain: no entries and no base, so the walk in OnCmdMsg ends here.
    static const AFX_MSGMAP map{nullptr, nullptr, 0};
    return &map;
}

// A notification is told by its message in the high word; commands and controls have codes of their own there.
static bool IsNotify(int code) {
    return code != CN_UPDATE_COMMAND_UI && HIWORD(code) == WM_NOTIFY;
}

// The first fitting entry wins, so a derived class hides its base's handler for the same id and
// code. What that handler returns is the answer, and FALSE does not make the search go on.
BOOL CCmdTarget::OnCmdMsg(UINT id, int code, void* extra, AFX_CMDHANDLERINFO* info) {
    const UINT message = IsNotify(code) ? WM_NOTIFY : WM_COMMAND;
    for (const AFX_MSGMAP* map = GetMessageMap(); map; map = map->pfnGetBaseMap ? map->pfnGetBaseMap() : nullptr) {
        for (size_t i = 0; i < map->count; i++) {
            const message_map::Entry& entry = map->lpEntries[i];
            if (entry.message != message || LOWORD(entry.code) != LOWORD(code) || id < entry.firstId ||
                id > entry.lastId)
                continue;
            // Only the question who would take it; the handler is not run.
            if (info) {
                info->pTarget = this;
                return TRUE;
            }
            if (message != WM_NOTIFY)
                return entry.call(*this, entry.member, {id, 0, reinterpret_cast<LPARAM>(extra), nullptr});
            const auto* notify = static_cast<const AFX_NOTIFY*>(extra);
            return entry.call(*this, entry.member, {id, id, reinterpret_cast<LPARAM>(notify->pNMHDR), notify->pResult});
        }
    }
    return FALSE;
}

// --- The hour-glass --------------------------------------------------------------------------------------------------

static thread_local int t_waits = 0;
static thread_local HCURSOR t_cursorBefore = nullptr;

// Only the outermost call saves the cursor, since a nested one would save the hour-glass itself.
// After two calls, the first end changes nothing and the second restores.
void CCmdTarget::BeginWaitCursor() {
    const HCURSOR before = ::SetCursor(LoadCursor(nullptr, IDC_WAIT));
    if (t_waits++ == 0)
        t_cursorBefore = before;
}

void CCmdTarget::EndWaitCursor() {
    if (t_waits > 0 && --t_waits == 0)
        ::SetCursor(t_cursorBefore);
}

void CCmdTarget::RestoreWaitCursor() {
    if (t_waits > 0)
        ::SetCursor(LoadCursor(nullptr, IDC_WAIT));
}

// The wait state belongs to the thread and not to the target, so one shared object serves all
// CWaitCursor objects.
static CCmdTarget& AnyTarget() {
    static CCmdTarget target;
    return target;
}

CWaitCursor::CWaitCursor() {
    AnyTarget().BeginWaitCursor();
}
CWaitCursor::~CWaitCursor() {
    AnyTarget().EndWaitCursor();
}
void CWaitCursor::Restore() {
    AnyTarget().RestoreWaitCursor();
}

// --- How a command stands --------------------------------------------------------------------------------------------

void CCmdUI::Enable(BOOL on) {
    // Set even when there is nothing to enable, as it tells DoUpdate that a handler has decided.
    m_bEnableChanged = TRUE;
    if (m_pMenu && !m_pSubMenu)
        m_pMenu->EnableMenuItem(m_nIndex, MF_BYPOSITION | (on ? MF_ENABLED : MF_GRAYED));
    else if (m_pOther)
        m_pOther->EnableWindow(on);
}

void CCmdUI::SetCheck(int check) {
    if (m_pMenu && !m_pSubMenu)
        m_pMenu->CheckMenuItem(m_nIndex, MF_BYPOSITION | (check ? MF_CHECKED : MF_UNCHECKED));
    else if (m_pOther)
        m_pOther->SendMessage(BM_SETCHECK, check);
}

// The range is this single item, so the marks of its neighbours are left as they are.
void CCmdUI::SetRadio(BOOL on) {
    if (m_pMenu && !m_pSubMenu && on)
        m_pMenu->CheckMenuRadioItem(m_nIndex, m_nIndex, m_nIndex, MF_BYPOSITION);
    else
        SetCheck(on);
}

void CCmdUI::SetText(const char* text) {
    if (m_pMenu && !m_pSubMenu)
        m_pMenu->ModifyMenu(m_nIndex, MF_BYPOSITION | MF_STRING, m_nID, text);
    else if (m_pOther)
        m_pOther->SetWindowText(text);
}

BOOL CCmdUI::DoUpdate(CCmdTarget* target, BOOL disableIfNoHandler) {
    if (m_nID == 0 || LOWORD(m_nID) == 0xFFFF)
        return TRUE;
    m_bEnableChanged = FALSE;
    const BOOL updated = target->OnCmdMsg(m_nID, CN_UPDATE_COMMAND_UI, this, nullptr);
    // No handler has decided, so the item is enabled exactly when somebody would take the command.
    if (disableIfNoHandler && !m_bEnableChanged) {
        AFX_CMDHANDLERINFO info;
        Enable(target->OnCmdMsg(m_nID, CN_COMMAND, this, &info));
    }
    return updated;
}
