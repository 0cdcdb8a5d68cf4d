#include "controls/WebControl.h"

#include "controls/small/Common.h"
#include "platform/text/Gbk.h"

using namespace controls;

namespace {

constexpr char c_externalCall[] = "velmoraExternal";
constexpr char c_external[] = R"(window.external = new Proxy({}, {
    get: (_, name) => typeof name == 'string' && name != 'then' ? (...values) => velmoraExternal(name, ...values) : undefined
});)";

CString JoinHeaders(const std::vector<CString>& headers) {
    CString lines;
    for (const CString& header : headers)
        lines += header + "\r\n";
    return lines;
}

std::vector<CString> SplitHeaders(const CString& lines) {
    std::vector<CString> headers;
    for (const std::string& line : text::Split(lines.Str(), "\n")) {
        if (CString header(line); !header.Trim().IsEmpty())
            headers.push_back(header);
    }
    return headers;
}

}  // namespace

// Only with a site does the page ask the view anything. It may outlive the view under its box.
class CWebControl::CWebControlSite {
public:
    // One at a time: a page may fail on every tick of a timer. The browser knows no column and no code.
    void ShowScriptError(HWND owner, const CString& message, int line, const CString& url) {
        if (m_showsError)
            return;
        const Raised showing(m_showsError);
        CString text;
        text.Format("JS脚本错误 行[%d] \r\nChar[%d] \r\n错误[%s] \r\n代码[%d] \r\nURL[%s]", line, 0, message.Left(1000),
                    0, url.Left(500));
        ::MessageBox(owner, text, "提示", MB_OK);
    }

private:
    bool m_showsError = false;
};

IMPLEMENT_DYNCREATE(CWebControl, CHtmlView)

CWebControl::CWebControl() {
    m_pageSettings.functions = {c_externalCall};
    m_pageSettings.script = c_external;
    m_pageSettings.trustedHosts.emplace();
    m_pageSettings.tellNewWindows = true;
}

CWebControl::~CWebControl() {
    if (m_hWnd)
        DestroyWindow();
}

BOOL CWebControl::CreateBrowser(DWORD style, const CRect& rect, CWnd* parent, UINT id, CCreateContext* context) {
    return Create(nullptr, nullptr, style, rect, parent, id, context);
}

BOOL CWebControl::CreateControlSite() {
    m_site = m_config && m_config->UseControlSite() ? std::make_shared<CWebControlSite>() : nullptr;
    return TRUE;
}

LRESULT CWebControl::WindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_ERASEBKGND)
        return TRUE;
    if (message == WM_SETFOCUS && Page()) {
        ::SetFocus(Page()->Window());
        return 0;
    }
    const LRESULT result = CHtmlView::WindowProc(message, wParam, lParam);
    if (message == WM_CREATE && Page()) {
        Page()->SetHost(*this);
        CreateControlSite();
        ApplyConfig();
    }
    return result;
}

// --- Policies ---

void CWebControl::SetConfig(IWebControlConfig* config) {
    m_config = config;
    ApplyConfig();
}

// The page gets its keys before the view does, so it is told beforehand; again with each navigation.
void CWebControl::ApplyConfig() {
    if (!Page())
        return;
    web::PageRules rules;
    if (m_config)
        rules = {m_config->GetBlockedKeys(), m_config->GetBlockedCtrlKeys(), !m_site || m_config->AllowMessageBox()};
    Page()->SetRules(rules);
}

BOOL CWebControl::PreTranslateMessage(MSG* message) {
    if (message->message == WM_KEYDOWN) {
        const auto key = static_cast<UINT>(message->wParam);
        if (m_config &&
            (IsDown(VK_CONTROL) ? m_config->GetBlockedCtrlKeys() : m_config->GetBlockedKeys()).contains(key))
            return TRUE;
        if (m_site && OnTranslateAccelerator(message) == S_OK)
            return TRUE;
    }
    return CHtmlView::PreTranslateMessage(message);
}

HRESULT CWebControl::OnShowContextMenu(DWORD id, POINT* screen) {
    if (m_uiHandler)
        return m_uiHandler->ShowContextMenu(id, screen);
    if (!m_config)
        return S_FALSE;
    return m_config->AllowContextMenu() ? E_FAIL : S_OK;
}

HRESULT CWebControl::OnGetExternal(IDispatch** counted) {
    if (const HRESULT answer = m_uiHandler ? m_uiHandler->GetExternal(counted) : E_NOTIMPL; SUCCEEDED(answer))
        return answer;
    *counted = m_flags & WebFlagExternalDispatch ? CComPtr<IDispatch>(this).Detach() : nullptr;
    return *counted ? S_OK : S_FALSE;
}

HRESULT CWebControl::ShowMessage(HWND owner, LPCTSTR text, LPCTSTR caption, DWORD type, LRESULT* pressed) {
    if (m_showUI)
        return m_showUI->ShowMessage(owner, text, caption, type, pressed);
    return m_config && !m_config->AllowMessageBox() ? S_OK : S_FALSE;
}

HRESULT CWebControl::ShowHelp(HWND owner, LPCTSTR file, UINT command, DWORD data, POINT point) {
    return m_showUI ? m_showUI->ShowHelp(owner, file, command, data, point) : S_FALSE;
}

bool CWebControl::OnAlert(const CString& text) {
    LRESULT pressed = IDOK;
    return m_site && ShowMessage(m_hWnd, text, "提示", MB_OK, &pressed) == S_OK;
}

bool CWebControl::OnMenuWanted(POINT screen) {
    return m_site && OnShowContextMenu(0, &screen) == S_OK;
}

void CWebControl::OnUncaughtError(const CString& message, int line, const CString& address) {
    if (const std::shared_ptr<CWebControlSite> site = m_site)
        site->ShowScriptError(GetAncestor(m_hWnd, GA_ROOT), message, line, address);
}

// --- Navigation ---

void CWebControl::NavigateEx(const char* url, DWORD flags, const char* frame, const void* postData, DWORD postLength) {
    web::Request request{url, {}, {}};
    if (const auto* bytes = static_cast<const char*>(postData))
        request.form = postLength ? std::string(bytes, postLength) : std::string(bytes);
    if (m_headerProvider) {
        m_headerProvider->OnNavigate(url);
        request.headers = SplitHeaders(m_headerProvider->GetHeaders(url));
    }
    Go(request, flags, frame ? frame : "");
}

// False: the owner does not want it, or has closed the view over it.
bool CWebControl::BeforeNavigate2(const web::Request& request, DWORD flags, LPCTSTR frame) {
    CByteArray postData;
    for (const char byte : request.form.value_or(""))
        postData.Add(static_cast<BYTE>(byte));
    const HWND window = m_hWnd;
    BOOL cancel = FALSE;
    OnBeforeNavigate2(request.address, flags, frame, postData, JoinHeaders(request.headers), &cancel);
    return !cancel && ::IsWindow(window);
}

// A provider that misses its headers gets one more try, with the same data.
void CWebControl::Go(web::Request request, DWORD flags, LPCTSTR frame) {
    const bool isSecondTry = std::exchange(m_isAddingHeaders, false);
    if (CString other; m_site && !isSecondTry && OnTranslateUrl(request.address, &other) == S_OK && !other.IsEmpty())
        request.address = other;
    if (!Page() || !BeforeNavigate2(request, flags, frame))
        return;
    if (m_headerProvider && !isSecondTry &&
        !m_headerProvider->CheckHeaders(JoinHeaders(request.headers), request.address)) {
        m_isAddingHeaders = true;
        const std::string data = request.form.value_or("");
        return NavigateEx(request.address, flags, frame, request.form ? data.c_str() : nullptr, DWORD(data.size()));
    }
    m_wanted = request.address;
    ApplyConfig();
    Page()->Send(request);
}

// Too late to hold back: all that is left for an owner who objects is to stop it.
void CWebControl::OnLeaving(const CString& address) {
    m_wanted = address;
    const HWND window = m_hWnd;
    if (!BeforeNavigate2({address, {}, {}}, 0, "") && ::IsWindow(window))
        Page()->Stop();
}

void CWebControl::OnLoaded() {
    const HWND window = m_hWnd;
    const CString url = Page()->Address();
    OnNavigateComplete2(url);
    if (::IsWindow(window))
        OnDownloadComplete();
    if (::IsWindow(window))
        OnDocumentComplete(url);
}

void CWebControl::OnLoadFailed(const CString&, int status) {
    constexpr DWORD c_notReached = 0x800C0005;
    const HWND window = m_hWnd;
    BOOL cancel = FALSE;
    OnNavigateError(CString(m_wanted), "", status ? status : c_notReached, &cancel);
    if (::IsWindow(window))
        OnDownloadComplete();
}

void CWebControl::OnNavigateError(LPCTSTR url, LPCTSTR frame, DWORD status, BOOL* cancel) {
    if (m_safeMon)
        m_safeMon->OnNavigateError(url, frame, status, cancel);
    else
        Tell(&IWebEvent::OnNavigateError, url, frame, status, cancel);
}

void CWebControl::OnHistoryChanged(bool canGoBack, bool canGoForward) {
    OnCommandStateChange(web_control::CSC_NAVIGATEBACK, canGoBack);
    OnCommandStateChange(web_control::CSC_NAVIGATEFORWARD, canGoForward);
}
