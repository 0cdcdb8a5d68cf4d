#include "tools/messages/MsgBox.h"

#include <algorithm>

#include "platform/mfc/Dc.h"
#include "platform/text/Gbk.h"
#include "platform/user/Resources.h"
#include "skin/Facette.h"

namespace {

constexpr int c_templateId = 10001;
constexpr int c_widthLimit = 500, c_leastWidth = 300, c_margin = 30, c_gap = 10, c_lineSpacing = 5;

enum Button { c_ok = 1009, c_yes, c_no, c_abort, c_retry, c_ignore, c_cancel, c_tryAgain, c_continue };
constexpr int c_results[] = {IDOK, IDYES, IDNO, IDABORT, IDRETRY, IDIGNORE, IDCANCEL, IDTRYAGAIN, IDCONTINUE};

constexpr DialogItem HiddenButton(const char* text, int id) {
    return {"Button", text, id, 0, 0, 50, 14, BS_PUSHBUTTON | WS_TABSTOP, 0, true};
}

constexpr DialogItem c_items[] = {
    HiddenButton("确定", c_ok),        HiddenButton("是(&Y)", c_yes),        HiddenButton("否(&N)", c_no),
    HiddenButton("中止(&A)", c_abort), HiddenButton("重试(&R)", c_retry),    HiddenButton("忽略(&I)", c_ignore),
    HiddenButton("取消", c_cancel),    HiddenButton("重试(&T)", c_tryAgain), HiddenButton("继续(&C)", c_continue)};
constexpr DialogTemplate c_box{
    "对话框", 0, 0, 200, 80, WS_POPUP | WS_CAPTION | WS_SYSMENU | WS_CLIPCHILDREN | DS_MODALFRAME, c_items};
const DialogResource c_resource(ThisModule(), c_templateId, c_box);

std::vector<int> ButtonsOf(UINT style) {
    static const std::vector<int> sets[] = {
        {c_ok},        {c_cancel, c_ok},    {c_ignore, c_retry, c_abort},      {c_cancel, c_no, c_yes},
        {c_no, c_yes}, {c_cancel, c_retry}, {c_continue, c_tryAgain, c_cancel}};
    const UINT set = style & 0x0F;
    return sets[set < std::size(sets) ? set : 0];
}

HICON IconOf(UINT style) {
    switch (style & 0xF0) {
        case MB_ICONHAND:
            return LoadIcon(nullptr, IDI_ERROR);
        case MB_ICONQUESTION:
            return LoadIcon(nullptr, IDI_QUESTION);
        case MB_ICONEXCLAMATION:
            return LoadIcon(nullptr, IDI_WARNING);
        case MB_ICONASTERISK:
            return LoadIcon(nullptr, IDI_INFORMATION);
        default:
            return nullptr;
    }
}

CSize SizeOfIcon(HICON icon) {
    ICONINFO info{};
    BITMAP bitmap{};
    if (!icon || !GetIconInfo(icon, &info))
        return {0, 0};
    GetObject(info.hbmColor, sizeof bitmap, &bitmap);
    DeleteObject(info.hbmColor);
    DeleteObject(info.hbmMask);
    return {bitmap.bmWidth, bitmap.bmHeight};
}

CSize SizeOfLine(CDC& dc, const CString& line) {
    CRect rect(0, 0, 0, 0);
    dc.DrawText(line, &rect, DT_CALCRECT | DT_NOPREFIX | DT_SINGLELINE);
    return rect.Size();
}

}  // namespace

BEGIN_MESSAGE_MAP(CMsgBox, CDialog)
ON_WM_ERASEBKGND()
END_MESSAGE_MAP()

CMsgBox::CMsgBox(const CString& text, const CString& caption, UINT style, CWnd* owner)
    : CDialog(c_templateId, owner),
      m_text(text),
      m_caption(caption),
      m_buttons(ButtonsOf(style)),
      m_icon(IconOf(style)),
      m_iconSize(SizeOfIcon(m_icon)) {
    m_text.Replace("\r", "");
    if (m_iconSize.cx == 0)
        m_icon = nullptr;
}

BOOL CMsgBox::OnInitDialog() {
    CDialog::OnInitDialog();
    for (const int id : m_buttons)
        GetDlgItem(id)->ShowWindow(SW_SHOW);
    SetWindowText(m_caption);
    LayoutControls();
    Facette_Init(m_hWnd, TRUE);
    CenterWindow();
    GetDlgItem(m_buttons.back())->SetFocus();
    return FALSE;
}

// Else Enter would press the button that has the focus.
BOOL CMsgBox::PreTranslateMessage(MSG* message) {
    return (message->message == WM_KEYDOWN && message->wParam == VK_RETURN) || CDialog::PreTranslateMessage(message);
}

BOOL CMsgBox::OnCommand(WPARAM wParam, LPARAM lParam) {
    const int id = LOWORD(wParam);
    if (HIWORD(wParam) != BN_CLICKED || std::ranges::find(m_buttons, id) == m_buttons.end())
        return CDialog::OnCommand(wParam, lParam);
    EndDialog(c_results[id - c_ok]);
    return TRUE;
}

int CMsgBox::TextLeft() const {
    return c_margin + (m_icon ? m_iconSize.cx + c_gap : 0);
}

void CMsgBox::LayoutControls() {
    CClientDC dc(this);
    const int saved = dc.SaveDC();
    dc.SelectStockObject(DEFAULT_GUI_FONT);
    const int sideRoom = TextLeft() + c_margin;
    const CSize block = SplitTextLines(dc, c_widthLimit - sideRoom);
    dc.RestoreDC(saved);
    m_textTop = c_margin + std::max(0, m_iconSize.cy / 2 - block.cy / 2);

    CRect button;
    GetDlgItem(m_buttons.front())->GetWindowRect(&button);
    m_buttonHeight = button.Height();
    const int step = button.Width() + c_gap;
    const int width =
        std::max({sideRoom + block.cx, c_margin + static_cast<int>(m_buttons.size()) * step, c_leastWidth});
    const int height = std::max(m_iconSize.cy, block.cy) + 2 * c_margin + 2 * c_gap + m_buttonHeight;
    CRect window(0, 0, width, height);
    AdjustWindowRectEx(&window, GetStyle(), FALSE, GetExStyle());
    SetWindowPos(nullptr, 0, 0, window.Width(), window.Height(), SWP_NOMOVE | SWP_NOZORDER);

    int left = width;
    for (const int id : m_buttons)
        GetDlgItem(id)->MoveWindow(left -= step, height - c_gap - m_buttonHeight, button.Width(), m_buttonHeight);
}

CSize CMsgBox::SplitTextLines(CDC& dc, int widthLimit) {
    m_lineHeight = c_lineSpacing + SizeOfLine(dc, m_text).cy;
    m_lines.clear();
    CString line;
    const char* const end = m_text.GetString() + m_text.GetLength();
    for (const char* at = m_text.GetString(); at < end;) {
        const CString character(at, static_cast<int>(text::CharBytes(at, end)));
        at += character.GetLength();
        const bool isBreak = character == "\n";
        if (isBreak || (!line.IsEmpty() && SizeOfLine(dc, line + character).cx > widthLimit)) {
            m_lines.push_back(line);
            line.Empty();
        }
        if (!isBreak)
            line += character;
    }
    if (!line.IsEmpty())
        m_lines.push_back(line);
    CSize block(0, static_cast<int>(m_lines.size()) * m_lineHeight);
    for (const CString& one : m_lines)
        block.cx = std::max(block.cx, SizeOfLine(dc, one).cx);
    return block;
}

BOOL CMsgBox::OnEraseBkgnd(CDC* target) {
    CRect client;
    GetClientRect(&client);
    CMemDC dc(target);
    dc.FillSolidRect(&client, GetSysColor(COLOR_MENU));
    dc.FillSolidRect(0, 0, client.Width(), client.Height() - 2 * c_gap - m_buttonHeight, RGB(255, 255, 255));
    if (m_icon)
        dc.DrawIcon(c_margin, c_margin, m_icon);
    dc.SelectStockObject(DEFAULT_GUI_FONT);
    dc.SetBkMode(TRANSPARENT);
    dc.SetTextColor(RGB(0, 0, 0));
    for (size_t i = 0; i < m_lines.size(); ++i)
        dc.TextOut(TextLeft(), m_textTop + static_cast<int>(i) * m_lineHeight, m_lines[i]);
    return TRUE;
}
