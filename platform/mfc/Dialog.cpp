#include "platform/mfc/Dialog.h"

#include "platform/mfc/CreationHook.h"

IMPLEMENT_DYNAMIC(CDialog, CWnd)

BEGIN_MESSAGE_MAP(CDialog, CWnd)
ON_MESSAGE(WM_INITDIALOG, HandleInitDialog)
ON_COMMAND(IDOK, OnOKCommand)
ON_COMMAND(IDCANCEL, OnCancelCommand)
END_MESSAGE_MAP()

// The object answers everything itself; this only has to exist.
static INT_PTR NoAnswer(HWND, UINT, WPARAM, LPARAM) {
    return FALSE;
}

HWND CDialog::CreateFrom(const DialogTemplate& dialog, HWND owner, HINSTANCE module) {
    if (m_hWnd)
        return nullptr;
    m_wantsCenter = !dialog.x && !dialog.y && !(dialog.style & (WS_CHILD | WS_VISIBLE | DS_ABSALIGN | DS_CENTER));
    CreationHook hook(this);
    return CreateDialogIndirectParam(module, &dialog, owner, NoAnswer, 0);
}

static HWND OwnerFor(const CWnd* parent) {
    if (!parent)
        parent = AfxGetMainWnd();
    return parent ? parent->m_hWnd : nullptr;
}

BOOL CDialog::Create(UINT id, CWnd* parent, HINSTANCE module) {
    const DialogTemplate* dialog = FindDialogTemplate(module, static_cast<int>(id));
    m_nIDHelp = id;
    return dialog && CreateIndirect(dialog, parent, module);
}

BOOL CDialog::CreateIndirect(const DialogTemplate* dialog, CWnd* parent, HINSTANCE module) {
    m_module = module;
    return CreateFrom(*dialog, OwnerFor(parent), module) != nullptr;
}

INT_PTR CDialog::DoModal() {
    const DialogTemplate* dialog = FindDialogTemplate(m_module, static_cast<int>(m_nIDHelp));
    return dialog ? DoModalFrom(*dialog) : -1;
}

INT_PTR CDialog::DoModalFrom(const DialogTemplate& dialog) {
    const HWND owner =
        m_pParentWnd && m_pParentWnd->m_hWnd ? ::GetDialogOwner(m_pParentWnd->m_hWnd) : AfxGetDialogOwner();
    if (!CreateFrom(dialog, owner, m_module))
        return -1;
    const INT_PTR result = RunModalDialog(m_hWnd, owner, [](MSG* message) { return AfxPreTranslateMessage(message); });
    DestroyWindow();
    return result;
}

void CDialog::EndDialog(int result) {
    ::EndDialog(m_hWnd, result);
}

// A dialog whose template names no place, and that took none itself, opens in the middle of its owner.
LRESULT CDialog::HandleInitDialog(WPARAM, LPARAM) {
    CRect before, after;
    GetWindowRect(&before);
    const LRESULT answer = OnInitDialog();
    if (m_hWnd && m_wantsCenter && !IsWindowVisible()) {
        GetWindowRect(&after);
        if (before == after)
            CenterWindow();
    }
    return answer;
}

BOOL CDialog::OnInitDialog() {
    UpdateData(FALSE);
    return TRUE;
}

void CDialog::OnOK() {
    if (UpdateData(TRUE))
        EndDialog(IDOK);
}

void CDialog::OnCancel() {
    EndDialog(IDCANCEL);
}

BOOL CDialog::PreTranslateMessage(MSG* message) {
    if (CWnd::PreTranslateMessage(message))
        return TRUE;
    const UINT kind = message->message;
    const bool isInput = (kind >= WM_KEYFIRST && kind <= WM_KEYLAST) || (kind >= WM_MOUSEFIRST && kind <= WM_MOUSELAST);
    return isInput && IsDialogMessage(m_hWnd, message);
}

void CDialog::NextDlgCtrl() const {
    SendMessage(WM_NEXTDLGCTL, 0, FALSE);
}
void CDialog::PrevDlgCtrl() const {
    SendMessage(WM_NEXTDLGCTL, 1, FALSE);
}
void CDialog::GotoDlgCtrl(CWnd* control) {
    SendMessage(WM_NEXTDLGCTL, reinterpret_cast<WPARAM>(control->m_hWnd), TRUE);
}

// --- A background of its own -----------------------------------------------------------------------------------------

IMPLEMENT_DYNAMIC(CDialogEx, CDialog)

BEGIN_MESSAGE_MAP(CDialogEx, CDialog)
ON_WM_ERASEBKGND()
ON_WM_CTLCOLOR()
END_MESSAGE_MAP()

void CDialogEx::SetBackgroundColor(COLORREF color, BOOL repaint) {
    m_brush.DeleteObject();
    if (color != 0xFFFFFFFF)
        m_brush.CreateSolidBrush(color);
    if (repaint && m_hWnd)
        Invalidate();
}

void CDialogEx::SetBackgroundImage(HBITMAP bitmap, BOOL repaint) {
    m_image = bitmap;
    if (repaint && m_hWnd)
        Invalidate();
}

BOOL CDialogEx::OnEraseBkgnd(CDC* dc) {
    if (!m_brush.m_hObject && !m_image)
        return CDialog::OnEraseBkgnd(dc);
    CRect area;
    GetClientRect(&area);
    if (m_brush.m_hObject)
        dc->FillRect(&area, &m_brush);
    else
        CDialog::OnEraseBkgnd(dc);
    if (m_image) {
        BITMAP size{};
        ::GetObject(m_image, sizeof(size), &size);
        CDC source;
        source.CreateCompatibleDC(dc);
        const HGDIOBJ before = ::SelectObject(source.m_hDC, m_image);
        dc->BitBlt(0, 0, size.bmWidth, size.bmHeight, &source, 0, 0, SRCCOPY);
        ::SelectObject(source.m_hDC, before);
    }
    return TRUE;
}

HBRUSH CDialogEx::OnCtlColor(CDC* dc, CWnd* control, UINT kind) {
    const bool showsThrough = kind == CTLCOLOR_STATIC || kind == CTLCOLOR_BTN || kind == CTLCOLOR_DLG;
    if ((!m_brush.m_hObject && !m_image) || !showsThrough)
        return CDialog::OnCtlColor(dc, control, kind);
    dc->SetBkMode(TRANSPARENT);
    return m_brush.m_hObject ? static_cast<HBRUSH>(m_brush) : static_cast<HBRUSH>(GetStockObject(NULL_BRUSH));
}
