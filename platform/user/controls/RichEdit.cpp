#include "platform/user/RichEdit.h"

#include <utility>

#include "platform/system/Machine.h"
#include "platform/text/Gbk.h"
#include "platform/user/controls/Edit.h"

namespace controls {
namespace {

class RichEdit : public Edit {
public:
    using Edit::Edit;
    ~RichEdit() override {
        DeleteObject(m_ownFont);
        DeleteObject(m_ground);
    }

protected:
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;
    HBRUSH Ground(HDC dc) override;
    bool KeepsBars() const override { return false; }
    bool MayChange() override;
    void Changed() override;
    void Moved() override;

private:
    CHARRANGE Selection() const {
        return {static_cast<LONG>(Content().SelectionStart()), static_cast<LONG>(Content().SelectionEnd())};
    }
    void SetFormat(const CHARFORMAT& format);
    void TellSelection();

    CHARFORMAT m_format{sizeof(CHARFORMAT), 0, 0, 180, RGB(0, 0, 0), "宋体"};
    CHARRANGE m_told{0, 0};
    DWORD m_events = 0;
    HFONT m_ownFont = nullptr;
    HBRUSH m_ground = nullptr;
};

LRESULT RichEdit::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
        case WM_SETFONT:
            return m_ownFont ? 0 : Edit::Handle(message, wParam, lParam);
        case WM_GETDLGCODE:
            return Edit::Handle(message, wParam, lParam) & ~DLGC_HASSETSEL;
        case EM_SETCHARFORMAT:
            SetFormat(*reinterpret_cast<const CHARFORMAT*>(lParam));
            return TRUE;
        case EM_GETCHARFORMAT:
            *reinterpret_cast<CHARFORMAT*>(lParam) = m_format;
            return m_format.dwMask;
        case EM_GETEVENTMASK:
            return m_events;
        case EM_SETEVENTMASK:
            return std::exchange(m_events, static_cast<DWORD>(lParam));
        case EM_SETBKGNDCOLOR:
            DeleteObject(std::exchange(m_ground, wParam ? nullptr : CreateSolidBrush(static_cast<COLORREF>(lParam))));
            Redraw();
            return 0;
        case EM_EXGETSEL:
            *reinterpret_cast<CHARRANGE*>(lParam) = Selection();
            return 0;
        case EM_EXSETSEL: {
            const auto& range = *reinterpret_cast<const CHARRANGE*>(lParam);
            return Edit::Handle(EM_SETSEL, static_cast<WPARAM>(range.cpMin), range.cpMax);
        }
        default:
            return Edit::Handle(message, wParam, lParam);
    }
}

void RichEdit::SetFormat(const CHARFORMAT& format) {
    const DWORD effects = format.dwMask & (CFM_BOLD | CFM_PROTECTED);
    m_format.dwMask |= format.dwMask;
    m_format.dwEffects = (m_format.dwEffects & ~effects) | (format.dwEffects & effects);
    if (format.dwMask & CFM_SIZE)
        m_format.yHeight = format.yHeight;
    if (format.dwMask & CFM_COLOR)
        m_format.crTextColor = format.crTextColor;
    if (format.dwMask & CFM_FACE)
        text::Copy(m_format.szFaceName, format.szFaceName);
    const HFONT font =
        CreateFont(-MulDiv(m_format.yHeight, 96, 1440), 0, 0, 0, m_format.dwEffects & CFE_BOLD ? FW_BOLD : FW_NORMAL, 0,
                   0, 0, GB2312_CHARSET, 0, 0, 0, 0, m_format.szFaceName);
    Edit::Handle(WM_SETFONT, reinterpret_cast<WPARAM>(font), TRUE);
    DeleteObject(std::exchange(m_ownFont, font));
}

// The parent is not asked, and text that can only be read stands on white too.
HBRUSH RichEdit::Ground(HDC dc) {
    SetTextColor(dc, m_format.crTextColor);
    return m_ground ? m_ground : GetSysColorBrush(IsEnabled() ? COLOR_WINDOW : COLOR_BTNFACE);
}

bool RichEdit::MayChange() {
    SELCHANGE notice{{}, Selection()};
    const bool asks = m_format.dwEffects & CFE_PROTECTED && m_events & ENM_PROTECTED;
    return !asks || !SendNotice(EN_PROTECTED, notice.nmhdr);
}

void RichEdit::Changed() {
    TellSelection();
    if (m_events & ENM_CHANGE)
        SendCommand(EN_CHANGE);
}

void RichEdit::Moved() {
    Edit::Moved();
    TellSelection();
}

void RichEdit::TellSelection() {
    SELCHANGE notice{{}, Selection()};
    const CHARRANGE before = std::exchange(m_told, notice.chrg);
    if (m_events & ENM_SELCHANGE && (before.cpMin != m_told.cpMin || before.cpMax != m_told.cpMax))
        SendNotice(EN_SELCHANGE, notice.nmhdr);
}

}  // namespace
}  // namespace controls

void user::RegisterRichEdit() {
    controls::Register<controls::RichEdit>(RICHEDIT_CLASS, CS_DBLCLKS, IDC_IBEAM);
}
