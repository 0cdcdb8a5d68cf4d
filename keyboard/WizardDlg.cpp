/*
 * Runs the pop-up from typed text to chosen row. A change of the input line reaches
 * OnInputChanged, which gives the cleaned text to the search thread; the thread posts back, and
 * OnSearchDone puts the result into the list. Keys for the list come from the input line through
 * OnListKey. The window hides when it loses activation, so giving the focus back also closes it.
 * CreateWizard has to run before Attach, since it makes the search thread that Attach sets up.
 */
#include "keyboard/WizardDlg.h"

#include "diagram/foundation/DrawGraph.h"
#include "diagram/foundation/SettingsColor.h"
#include "diagram/foundation/SkinPicture.h"
#include "helpers/text/Paths.h"
#include "keyboard/KeyboardWizardImpl.h"
#include "platform/text/Gbk.h"
#include "platform/text/Typed.h"
#include "platform/user/Typing.h"

namespace {

constexpr UINT c_inputChanged = 1034, c_searchDone = 1035;
constexpr UINT c_inputId = 101, c_closeId = 3000, c_dialogId = 3004;
constexpr size_t c_longestInput = 16;
constexpr int c_longestSearch = 1000, c_nextLook = 500;  // milliseconds
constexpr COLORREF c_inputColor = 1712014, c_closeColor = 4343776;
constexpr CRect c_closePlace(246, 10, 262, 26);
constexpr CSize c_size(270, 260);

constexpr DialogTemplate c_wizard{"", 0, 0, 194, 133, WS_POPUP};
const DialogResource c_resource(ThisModule(), c_dialogId, c_wizard);

// A code may be pasted with a blank before it, or written in wide digits by an input method.
CString Meant(const CString& typed) {
    // PlainSigns goes first, so Trim and Upper work on its result. Text of blanks alone comes out
    // empty, a case OnInputChanged treats apart from an empty line.
    return text::Upper(text::Trim(text::PlainSigns(typed.Str()))).c_str();
}

bool HasSecurities() {
    ICodePropertyMng::List stocks;
    return ICodePropertyMng::instance()->getStockCodeProperty(stocks).ok && !stocks.empty();
}

}  // namespace

BEGIN_MESSAGE_MAP(CInputEditCtrl, CEdit)
ON_CONTROL_REFLECT_EX(EN_CHANGE, OnChange)
ON_WM_KEYDOWN()
ON_WM_CHAR()
ON_WM_CONTEXTMENU()
ON_WM_GETDLGCODE()
END_MESSAGE_MAP()

BOOL CInputEditCtrl::OnChange() {
    // SendMessage returns after the dialog has handled the change, so setting the text from code
    // has already led to OnInputChanged when SetWindowText returns.
    GetParent()->SendMessage(c_inputChanged);
    return TRUE;
}

void CInputEditCtrl::OnKeyDown(UINT key, UINT repeat, UINT flags) {
    auto* wizard = static_cast<CKeyboardWizardDlg*>(GetParent());
    if (!wizard->IsWindowVisible() || !wizard->OnListKey(key, repeat, flags))
        CEdit::OnKeyDown(key, repeat, flags);
}

void CInputEditCtrl::OnChar(UINT character, UINT repeat, UINT flags) {
    if (character != ';')  // separates the groups of the pinyin initials
        CEdit::OnChar(character, repeat, flags);
}

void CWizardCloseButton::DrawItem(DRAWITEMSTRUCT* draw) {
    static const auto icon = static_cast<HICON>(
        LoadImage(nullptr, GetModulePath() + "skin\\Icon\\btn_close.ico", IMAGE_ICON, 0, 0, LR_LOADFROMFILE));
    CDC* dc = CDC::FromHandle(draw->hDC);
    dc->FillSolidRect(&draw->rcItem, c_closeColor);
    dc->DrawIcon(draw->rcItem.left, draw->rcItem.top, icon);
}

BEGIN_MESSAGE_MAP(CKeyboardWizardDlg, CDialog)
ON_BN_CLICKED(c_closeId, OnCancel)
ON_WM_CREATE()
ON_WM_SIZE()
ON_WM_PAINT()
ON_WM_ERASEBKGND()
ON_WM_CTLCOLOR()
ON_WM_ACTIVATE()
ON_WM_SHOWWINDOW()
ON_WM_LBUTTONDOWN()
ON_WM_LBUTTONDBLCLK()
ON_WM_MOUSEMOVE()
ON_WM_MOUSEWHEEL()
ON_MESSAGE(c_inputChanged, OnInputChanged)
ON_MESSAGE(c_searchDone, OnSearchDone)
ON_MESSAGE(c_showCaught, OnShowCaught)
END_MESSAGE_MAP()

CKeyboardWizardDlg::CKeyboardWizardDlg(CKeyboardWizardImpl* service)
    : CDialog(c_dialogId), m_service(service), m_inputBrush(c_inputColor) {}

CKeyboardWizardDlg::~CKeyboardWizardDlg() {
    // The search goes while the window it posts to still exists. Destroying the window here, not
    // in the base class, lets its last messages reach this class's handlers.
    m_search.reset();
    m_list.SetRegionNode(nullptr);
    DestroyWindow();
}

BOOL CKeyboardWizardDlg::CreateWizard() {
    if (!Create(c_dialogId, nullptr))
        return FALSE;
    ModifyStyleEx(0, WS_EX_TOOLWINDOW);  // so the input method stays as it is while the wizard opens
    // The callback gets a copy of the handle, so it does not reach into the dialog; posting brings
    // the news to the window's own thread without waiting for it.
    const HWND window = m_hWnd;
    m_search =
        std::make_unique<CSearchThread>(m_list.Securities(), [window] { ::PostMessage(window, c_searchDone, 0, 0); });
    SetWindowPos(&wndTopMost, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
    ShowWindow(SW_HIDE);
    return TRUE;
}

int CKeyboardWizardDlg::OnCreate(CREATESTRUCT* create) {
    if (CDialog::OnCreate(create) == -1)
        return -1;
    m_input.Create(WS_CHILD | WS_VISIBLE | WS_GROUP | WS_TABSTOP | ES_WANTRETURN | ES_UPPERCASE | ES_AUTOHSCROLL,
                   CRect(), this, c_inputId);
    m_close.Create("", WS_CHILD | WS_VISIBLE | BS_OWNERDRAW, c_closePlace, this, c_closeId);
    m_list.InitTable();
    m_list.SetRegionNode(this);
    // Comes after the children exist, because the resize runs OnSize, which gives the input line
    // its place; it was created with an empty rectangle.
    MoveWindow(0, 0, c_size.cx, c_size.cy);
    return 0;
}

BOOL CKeyboardWizardDlg::OnInitDialog() {
    CDialog::OnInitDialog();
    MoveWindow(0, 0, c_size.cx, c_size.cy);
    if (CFont* font = SettingsFont(2038))
        m_input.SetFont(font);
    return TRUE;
}

void CKeyboardWizardDlg::OnSize(UINT kind, int width, int height) {
    CDialog::OnSize(kind, width, height);
    // A size message can arrive before OnCreate has made the input line. At width 270 the line
    // ends at 235, 11 pixels short of the close button.
    if (m_input.GetSafeHwnd())
        m_input.MoveWindow(15, 11, width - 50, 15);
    m_list.SetRect(CRect(2, 37, width - 2, height - 2));
}

void CKeyboardWizardDlg::OnPaint() {
    CPaintDC screen(this);
    CMemDC dc(&screen);
    CRect client;
    GetClientRect(&client);
    const auto background = GetSkinPicture("KeyboardWizard\\backgroundBorder.png");
    if (background->IsValid()) {
        CDrawGraph::DrawExtrudeBitmapAngle(&dc, background.get(), client, CRect(2, 2, 2, 2));
    } else {
        dc.FillSolidRect(&client, RGB(255, 255, 255));
        dc.Draw3dRect(&client, c_inputColor, c_inputColor);
    }
    CRect head(1, 1, client.right - 1, 37);
    const auto input = GetSkinPicture("KeyboardWizard\\editBackground.png");
    if (input->IsValid())
        input->Draw(dc, head);
    else
        dc.FillSolidRect(&head, c_inputColor);

    m_list.Draw(&dc);
    m_list.DrawOverlay(&dc);
}

HBRUSH CKeyboardWizardDlg::OnCtlColor(CDC* dc, CWnd* control, UINT kind) {
    if (control && control->GetDlgCtrlID() == static_cast<int>(c_inputId)) {
        dc->SetTextColor(RGB(255, 255, 255));
        dc->SetBkColor(c_inputColor);
        // Windows paints with the brush after this returns, so it has to be a member. Its colour
        // equals the text background set above.
        return m_inputBrush;
    }
    return CDialog::OnCtlColor(dc, control, kind);
}

void CKeyboardWizardDlg::Tell(WPARAM what) {
    if (m_owner)
        ::SendMessage(m_owner, WM_KEYBOARD_NOTIFY, what, 0);
}

void CKeyboardWizardDlg::GiveFocusBack() {
    if (m_focusBack)
        ::SetFocus(m_focusBack);
}

void CKeyboardWizardDlg::EmptyList() {
    // There is no search thread before CreateWizard has made it nor once the destructor has
    // released it, yet window messages can lead here at both times.
    if (m_search)
        m_search->Forget();
    m_list.Clear();
}

void CKeyboardWizardDlg::OnActivate(UINT state, CWnd* other, BOOL minimized) {
    CDialog::OnActivate(state, other, minimized);
    if (state != WA_INACTIVE)
        return;
    EmptyList();
    CPoint cursor;
    GetCursorPos(&cursor);
    if (m_owner)
        ::ScreenToClient(m_owner, &cursor);
    // The rectangle is in the owner's client coordinates, hence the conversion. While it is empty
    // it contains no point, and each loss of activation hides the wizard.
    if (!m_keepOpen.PtInRect(cursor))
        ShowWindow(SW_HIDE);
}

void CKeyboardWizardDlg::OnShowWindow(BOOL show, UINT status) {
    CDialog::OnShowWindow(show, status);
    if (!show && !m_list.HasSelection())
        Tell(KN_HIDDEN);
}

BOOL CKeyboardWizardDlg::OnListKey(UINT key, UINT repeat, UINT flags) {
    switch (key) {
        case VK_RETURN:
        case VK_PRIOR:
        case VK_NEXT:
        case VK_UP:
        case VK_DOWN:
            // Typed faster than searched: the list still shows what an earlier text found.
            if (!m_search->Finish(c_longestSearch))
                return TRUE;
            // Called directly because the posted c_searchDone may still wait in the queue. A
            // search that outlasts the limit swallows the key instead of acting on old rows.
            OnSearchDone(0, 0);
            m_list.OnKey(key, repeat, flags);
            return TRUE;
        case VK_ESCAPE:
            Tell(KN_EMPTY);
            GiveFocusBack();
            return TRUE;
        default:
            return FALSE;
    }
}

void CKeyboardWizardDlg::OnLButtonDown(UINT flags, CPoint point) {
    if (m_list.GetRect().PtInRect(point))
        m_list.MouseDown(flags, point, nullptr);
    else
        CDialog::OnLButtonDown(flags, point);
}

void CKeyboardWizardDlg::OnLButtonDblClk(UINT flags, CPoint point) {
    if (m_list.GetRect().PtInRect(point))
        m_list.MouseDBDown(flags, point, nullptr);
    else
        CDialog::OnLButtonDblClk(flags, point);
}

void CKeyboardWizardDlg::OnMouseMove(UINT flags, CPoint point) {
    CDialog::OnMouseMove(flags, point);
    if (m_list.GetRect().PtInRect(point))
        m_list.MouseMove(flags, point, nullptr);
}

BOOL CKeyboardWizardDlg::OnMouseWheel(UINT flags, short delta, CPoint point) {
    return m_list.OnMouseWheel(flags, delta, point);
}

BOOL CKeyboardWizardDlg::Invalidate(const RECT* rect, BOOL) {
    ::InvalidateRect(m_hWnd, rect, FALSE);
    return TRUE;
}

void CKeyboardWizardDlg::SetWindowCapture(ICaptureSink* sink) {
    if (!sink)
        return;
    m_capture = sink;
    SetCapture();
}

void CKeyboardWizardDlg::ReleaseWindowCapture() {
    ICaptureSink* sink = m_capture;
    if (!sink)
        return;
    // Cleared before the sink is told, so a sink that calls ReleaseWindowCapture again finds
    // nothing to do.
    m_capture = nullptr;
    sink->OnCaptureReleased();
    if (::GetCapture() == m_hWnd)
        ReleaseCapture();
}

LRESULT CKeyboardWizardDlg::OnInputChanged(WPARAM, LPARAM) {
    CString text;
    m_input.GetWindowText(text);
    if (text.IsEmpty()) {
        EmptyList();
        Tell(KN_EMPTY);
        GiveFocusBack();
    } else if (const CString meant = Meant(text); meant.IsEmpty()) {
        // Blanks alone empty the list but leave the wizard open with its focus.
        EmptyList();
    } else {
        m_search->Search(meant);
    }
    return 0;
}

LRESULT CKeyboardWizardDlg::OnSearchDone(WPARAM, LPARAM) {
    SearchResult result;
    if (!m_search->Take(result))
        return 0;
    // Nothing found may just mean that the table has not come; then the ticker repeats the search
    // later. With a table present the empty result stands.
    if (result.securities.empty() && !HasSecurities())
        m_waiting.Start(c_nextLook);
    m_list.Show(std::move(result));
    return 0;
}

void CKeyboardWizardDlg::SearchAgain() {
    // The ticker keeps running while the wizard shows and the table is missing. A hidden wizard
    // stops it without a search.
    if (IsWindowVisible() && !HasSecurities())
        return;
    m_waiting.Stop();
    CString text;
    m_input.GetWindowText(text);
    if (!IsWindowVisible() || text.IsEmpty())
        return;
    m_search->Forget();
    m_search->Search(Meant(text));
}

LRESULT CKeyboardWizardDlg::OnShowCaught(WPARAM, LPARAM) {
    const CString text = StripPunctuation(m_caught);
    m_caught = "";
    if (!text.IsEmpty())
        ShowInput(text);
    m_service->ClearInput();
    return 0;
}

void CKeyboardWizardDlg::ShowInput(const CString& text) {
    ShowWindow(SW_SHOWNORMAL);
    m_input.SetFocus();
    // Sixteen bytes are eight Chinese characters in GBK. Setting the text also starts its search,
    // by way of OnInputChanged.
    m_input.SetWindowText(std::string(text::Cut(text.Str(), c_longestInput)).c_str());
    const int end = m_input.GetWindowTextLength();
    m_input.SetSel(end, end);
}

void CKeyboardWizardDlg::ShowEmpty(int mode) {
    m_list.SetMode(mode);
    // Clearing runs OnInputChanged, which tells KN_EMPTY and hands the focus back; done after
    // SetFocus it would close the wizard again.
    if (m_input.GetWindowTextLength() > 0)
        m_input.SetWindowText("");
    ShowWindow(SW_SHOWNORMAL);
    m_input.SetFocus();
}

void CKeyboardWizardDlg::Attach(const KeyboardAttachInfo& info) {
    constexpr int c_leastMove = 30;
    m_owner = info.owner;
    m_focusBack = info.focusBack ? info.focusBack : info.owner;
    m_list.SetTarget(m_owner, m_focusBack);
    m_search->SetTables(info.searchFlags, info.shortcutMode);

    CRect now, owner;
    GetWindowRect(&now);
    ::GetWindowRect(m_owner, &owner);
    CPoint at = now.TopLeft();
    if (info.placeFlags == 0) {
        // The lower right corner of the owner: with right 900 and bottom 600 a wizard of 270 by
        // 260 goes to 630, 340.
        at = CPoint(owner.right - now.Width(), owner.bottom - now.Height());
    } else {
        // Bits 1 and 4 put the left or right edge at x, bits 2 and 8 the top or bottom edge at y;
        // 1 wins over 4 and 2 over 8. An axis without a bit keeps its place.
        if (info.placeFlags & 1)
            at.x = info.x;
        else if (info.placeFlags & 4)
            at.x = info.x - now.Width();
        if (info.placeFlags & 2)
            at.y = info.y;
        else if (info.placeFlags & 8)
            at.y = info.y - now.Height();
    }
    // Kept from going above the screen's zero line, unless the caller named the top edge itself.
    if (at.y < 0 && !(info.placeFlags & 2))
        at.y = 0;
    // A shift of up to 30 pixels on both axes is ignored, so attaching again and again does not
    // make the window jitter.
    if (std::abs(at.x - now.left) > c_leastMove || std::abs(at.y - now.top) > c_leastMove)
        SetWindowPos(nullptr, at.x, at.y, 0, 0, SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
    SetTypingField(m_input);
}
