/*
 * Fills a dialog with a web page and turns clicks on its elements into OnElementClick. The script
 * added at initialization calls a function that arrives in OnCall with the element's id. The page
 * follows the dialog's size and ends before the dialog does.
 */
#include "platform/web/HtmlDialog.h"

namespace {

constexpr const char* CLICKED = "velmoraClicked";
// Listens in the capture phase, before handlers on the elements can stop the event. It walks
// outwards and reports each element that has an id.
constexpr const char* TELL_CLICKS = R"(
document.addEventListener('click', event => {
    for (let element = event.target; element; element = element.parentElement) {
        if (element.id)
            velmoraClicked(element.id);
    }
}, true);)";

}  // namespace

IMPLEMENT_DYNAMIC(CDHtmlDialog, CDialog)

BEGIN_MESSAGE_MAP(CDHtmlDialog, CDialog)
ON_WM_SIZE()
ON_WM_DESTROY()
END_MESSAGE_MAP()

BOOL CDHtmlDialog::OnInitDialog() {
    const BOOL result = CDialog::OnInitDialog();
    // Works on a copy and appends, so the derived class's own functions and script stay.
    web::PageSettings settings = m_pageSettings;
    settings.functions.push_back(CLICKED);
    settings.script += TELL_CLICKS;
    CRect client;
    GetClientRect(&client);
    m_page = web::Page::Create(m_hWnd, client, *this, settings);
    return result;
}

void CDHtmlDialog::OnSize(UINT type, int cx, int cy) {
    CDialog::OnSize(type, cx, cy);
    // Sizes can arrive before the page exists, and a minimized dialog would shrink it to nothing.
    if (m_page && type != SIZE_MINIMIZED)
        ::MoveWindow(m_page->Window(), 0, 0, cx, cy, TRUE);
}

void CDHtmlDialog::OnDestroy() {
    m_page.reset();
    CDialog::OnDestroy();
}

void CDHtmlDialog::Navigate(const CString& address) {
    if (!m_page)
        return;
    m_page->Load(address);
    ::SetFocus(m_page->Window());
}

web::Value CDHtmlDialog::OnCall(const CString& function, const web::Values& arguments) {
    if (function == CLICKED && !arguments.empty())
        OnElementClick(arguments[0].Text());
    return {};
}
