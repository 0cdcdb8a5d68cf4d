#pragma once

#include <memory>

#include "controls/WebCallbacks.h"
#include "controls/Widgetra.h"
#include "platform/web/HostedPage.h"
#include "platform/web/HtmlView.h"

// A page inside a window, whose owner follows and steers what it does and calls its functions.
// To pages the view is the object `external`; a derived class gives it members. Their results come as promises.
class WIDGETRA_API CWebControl : public CHtmlView, public IDispatch, private web::PageHost {
    DECLARE_DYNCREATE(CWebControl)

public:
    using IWebEvent = web_control::IWebEvent;
    using IWebUIHandler = web_control::IWebUIHandler;
    using IWebShowUI = web_control::IWebShowUI;
    using IWebSafeMon = web_control::IWebSafeMon;
    using IWebControlConfig = web_control::IWebControlConfig;
    static constexpr DWORD WebFlagExternalDispatch = 8;

    CWebControl();
    ~CWebControl() override;

    // Only pages of these hosts get the external object; web::c_localFiles may be one. Said before CreateBrowser.
    void SetTrustedHosts(const std::vector<CString>& hosts) { m_pageSettings.trustedHosts = hosts; }
    BOOL CreateBrowser(DWORD style, const CRect& rect, CWnd* parent, UINT id, CCreateContext* context = nullptr);
    void SetCallBack(IWebEvent* callback) { (m_event = callback)->SetHost(this); }
    void SetCallBack(IWebSafeMon* callback) { (m_safeMon = callback)->SetHost(this); }
    void SetCallBack(IWebShowUI* callback) { (m_showUI = callback)->SetHost(this); }
    void SetCallBack(IWebUIHandler* callback) { (m_uiHandler = callback)->SetHost(this); }
    void SetConfig(IWebControlConfig* config);
    void ModifyFlag(DWORD add, DWORD remove) { m_flags = add | (m_flags & ~remove); }
    CString GetLastError() const { return m_lastError; }

    void Navigate(const CString& url) { Go({url, {}, {}}, 0, ""); }
    virtual HRESULT ShowMessage(HWND owner, LPCTSTR text, LPCTSTR caption, DWORD type, LRESULT* pressed);
    virtual HRESULT ShowHelp(HWND owner, LPCTSTR file, UINT command, DWORD data, POINT point);
    // With the provider's headers. A length of 0: the data is a text.
    virtual void NavigateEx(const char* url, DWORD flags = 0, const char* frame = nullptr,
                            const void* postData = nullptr, DWORD postLength = 0);

    // Waits for the result; lists and objects come as text.
    template <class... Texts>
    BOOL CallJScript(const CString& function, CComVariant* result, UINT count, const Texts&... texts) {
        CStringArray arguments;
        (arguments.Add(CString(texts)), ...);
        arguments.SetSize(std::min<size_t>(count, sizeof...(texts)));
        return CallJScript(function, arguments, result);
    }
    BOOL GetJScript(CComPtr<IDispatch>& script);  // its methods are the page's functions
    BOOL GetJScripts(CStringArray& texts);        // of the page's script elements
    static CString ScanJScript(CString& code, CStringArray& params);
    static CString GetNextToken(CString& source, const CString& delimiters, bool trim = false, bool anyOf = true);

    ULONG AddRef() override { return 1; }  // the view lives as long as its owner wants
    ULONG Release() override { return 1; }
    HRESULT GetIDOfName(const std::u16string&, DISPID&) override { return DISP_E_UNKNOWNNAME; }
    HRESULT Invoke(DISPID, WORD, const DISPPARAMS&, VARIANT&) override { return DISP_E_MEMBERNOTFOUND; }

    BOOL PreTranslateMessage(MSG* message) override;

    // What the browser tells
    virtual void OnNavigateComplete2(LPCTSTR url) { Tell(&IWebEvent::OnNavigateComplete2, url); }
    virtual void OnBeforeNavigate2(LPCTSTR url, DWORD flags, LPCTSTR frame, CByteArray& postData, LPCTSTR headers,
                                   BOOL* cancel) {
        Tell(&IWebEvent::OnBeforeNavigate2, url, flags, frame, postData, headers, cancel);
    }
    virtual void OnStatusTextChange(LPCTSTR text) { Tell(&IWebEvent::OnStatusTextChange, text); }
    virtual void OnProgressChange(LONG progress, LONG most) { Tell(&IWebEvent::OnProgressChange, progress, most); }
    virtual void OnCommandStateChange(LONG command, BOOL enable) {
        Tell(&IWebEvent::OnCommandStateChange, command, enable);
    }
    virtual void OnDownloadBegin() { Tell(&IWebEvent::OnDownloadBegin); }
    virtual void OnDownloadComplete() { Tell(&IWebEvent::OnDownloadComplete); }
    virtual void OnTitleChange(LPCTSTR title) { Tell(&IWebEvent::OnTitleChange, title); }
    virtual void OnPropertyChange(LPCTSTR property) { Tell(&IWebEvent::OnPropertyChange, property); }
    virtual void OnNewWindow2(IDispatch**, BOOL*) {}
    virtual void OnDocumentComplete(LPCTSTR url) { Tell(&IWebEvent::OnDocumentComplete, url); }
    virtual void OnQuit() { Tell(&IWebEvent::OnQuit); }
    virtual void OnVisible(BOOL on) { Tell(&IWebEvent::OnVisible, on); }
    virtual void OnToolBar(BOOL on) { Tell(&IWebEvent::OnToolBar, on); }
    virtual void OnMenuBar(BOOL on) { Tell(&IWebEvent::OnMenuBar, on); }
    virtual void OnStatusBar(BOOL on) { Tell(&IWebEvent::OnStatusBar, on); }
    virtual void OnFullScreen(BOOL on) { Tell(&IWebEvent::OnFullScreen, on); }
    virtual void OnTheaterMode(BOOL on) { Tell(&IWebEvent::OnTheaterMode, on); }
    virtual void OnNavigateError(LPCTSTR url, LPCTSTR frame, DWORD status, BOOL* cancel);

    // What it asks
    virtual HRESULT OnShowContextMenu(DWORD id, POINT* screen);
    virtual HRESULT OnGetExternal(IDispatch** counted);
    virtual HRESULT OnGetHostInfo(DWORD* flags) { return Ask(&IWebUIHandler::GetHostInfo, flags); }
    virtual HRESULT OnShowUI(DWORD id) { return Ask(&IWebUIHandler::ShowUI, id); }
    virtual HRESULT OnHideUI() { return Ask(&IWebUIHandler::HideUI); }
    virtual HRESULT OnUpdateUI() { return Ask(&IWebUIHandler::UpdateUI); }
    virtual HRESULT OnEnableModeless(BOOL enable) { return Ask(&IWebUIHandler::EnableModeless, enable); }
    virtual HRESULT OnDocWindowActivate(BOOL active) { return Ask(&IWebUIHandler::OnDocWindowActivate, active); }
    virtual HRESULT OnFrameWindowActivate(BOOL active) { return Ask(&IWebUIHandler::OnFrameWindowActivate, active); }
    virtual HRESULT OnResizeBorder(const RECT* border, BOOL isFrame) {
        return Ask(&IWebUIHandler::ResizeBorder, border, isFrame);
    }
    virtual HRESULT OnTranslateAccelerator(MSG* message) { return Ask(&IWebUIHandler::TranslateAccelerator, message); }
    virtual HRESULT OnGetOptionKeyPath(CString* key) { return Ask(&IWebUIHandler::GetOptionKeyPath, key); }
    virtual HRESULT OnFilterDataObject(COleDataObject* data, COleDataObject** replaced) {
        return Ask(&IWebUIHandler::FilterDataObject, data, replaced);
    }
    virtual HRESULT OnTranslateUrl(LPCTSTR url, CString* translated) {
        return Ask(&IWebUIHandler::TranslateUrl, url, translated);
    }
    virtual HRESULT OnGetDropTarget(COleDropTarget* own, COleDropTarget** replaced) {
        return Ask(&IWebUIHandler::GetDropTarget, own, replaced);
    }

protected:
    BOOL CallJScript(const CString& function, const CStringArray& arguments, CComVariant* result);
    virtual BOOL CreateControlSite();
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;

    IWebHeaderProvider* m_headerProvider = nullptr;

private:
    class CWebControlSite;

    template <class Event, class... Arguments>
    void Tell(Event event, Arguments&&... arguments) {
        if (m_event)
            (m_event->*event)(arguments...);
    }
    template <class Question, class... Arguments>
    HRESULT Ask(Question question, Arguments... arguments) {
        const HRESULT answer = m_uiHandler ? (m_uiHandler->*question)(arguments...) : E_NOTIMPL;
        return SUCCEEDED(answer) ? answer : S_FALSE;
    }

    web::HostedPage* Page() const { return web::HostedPage::Of(GetPage()); }
    void ApplyConfig();
    void Go(web::Request request, DWORD flags, LPCTSTR frame);
    bool BeforeNavigate2(const web::Request& request, DWORD flags, LPCTSTR frame);
    BOOL Fail(const CString& cause);

    void OnLoadStarted() override { OnDownloadBegin(); }
    void OnLoaded() override;
    void OnLoadFailed(const CString& reason, int status) override;
    void OnProgress(int percent) override { OnProgressChange(percent, 100); }
    void OnHistoryChanged(bool canGoBack, bool canGoForward) override;
    void OnNewWindow(const CString& address) override { Navigate(address); }
    void OnTitleChanged(const CString& title) override { OnTitleChange(title); }
    void OnMayClose() override { OnQuit(); }
    web::Value OnCall(const CString& function, const web::Values& arguments) override;
    void OnHeldBack(const web::Request& request) override { Go(request, 0, ""); }
    void OnLeaving(const CString& address) override;
    bool OnAlert(const CString& text) override;
    bool OnMenuWanted(POINT screen) override;
    void OnLinkPointedAt(const CString& address) override { OnStatusTextChange(address); }
    void OnUncaughtError(const CString& message, int line, const CString& address) override;

    DWORD m_flags = 0;
    IWebEvent* m_event = nullptr;
    IWebShowUI* m_showUI = nullptr;
    IWebUIHandler* m_uiHandler = nullptr;
    IWebControlConfig* m_config = nullptr;
    IWebSafeMon* m_safeMon = nullptr;
    CString m_lastError;
    std::shared_ptr<CWebControlSite> m_site;
    CString m_wanted;  // the address of the latest navigation
    bool m_isAddingHeaders = false;
};
