/*
 * Owns the floating quote window and decides whether it may appear. Until Create() succeeds, the
 * calls that move, show or fill the window do nothing, while the flags that Show() consults are
 * kept.
 */
#include "app/FiveQuote.h"

bool CFiveQuote::Create(CWnd* frame) {
    if (m_window)
        return true;
    auto window = std::make_unique<CDlgNewFiveQuote>();
    if (!window->Create(335, frame))
        return false;
    // Stored only once created, so a failed attempt leaves m_window null and can be repeated.
    m_window = std::move(window);
    return true;
}

void CFiveQuote::OpenAt(int x, int y) {
    // Lifts the user's closing but shows nothing by itself; Show() has to follow.
    m_isClosedByUser = false;
    SetPos(x, y);
    SetSize(297, 254);
}

void CFiveQuote::SetSize(int cx, int cy) {
    if (m_window)
        m_window->SetWindowPos(nullptr, 0, 0, cx, cy, SWP_NOMOVE | SWP_NOACTIVATE);
}

void CFiveQuote::SetPos(int x, int y) {
    if (m_window)
        m_window->SetWindowPos(nullptr, x, y, 0, 0, SWP_NOSIZE | SWP_NOACTIVATE);
}

void CFiveQuote::SetViewFlag(const CString& view, int flag) {
    const auto found = m_viewFlags.find(view.Str());
    // A view that the map does not list is ignored, not added.
    if (found != m_viewFlags.end())
        found->second = flag;
}

void CFiveQuote::Show() {
    const auto found = m_viewFlags.find(m_view.Str());
    // This never hides: when the view's flag is 0, a visible window stays until Hide() is called.
    if (m_window && !m_isClosedByUser && found != m_viewFlags.end() && found->second == 1)
        m_window->ShowWindow(SW_SHOWNORMAL);
}

void CFiveQuote::Hide() {
    if (m_window)
        m_window->ShowWindow(SW_HIDE);
}

void CFiveQuote::Close() {
    m_isClosedByUser = true;
    Hide();
}

void CFiveQuote::SetPreClose(int price) {
    if (m_window)
        m_window->GetBoard().SetPreClose(price);
}

void CFiveQuote::SetFieldText(int field, const CString& text) {
    if (m_window)
        m_window->GetBoard().SetFieldText(field, text);
}
