#pragma once

#include <set>

#include "platform/mfc/Containers.h"
#include "platform/script/Automation.h"
#include "platform/user/Message.h"

class COleDataObject;
class COleDropTarget;
class CWebControl;

// What the owner of a CWebControl may take over. The view only borrows these objects.
namespace web_control {

class Callback {
public:
    virtual void SetHost(CWebControl*) {}

protected:
    ~Callback() = default;
};

inline constexpr LONG CSC_NAVIGATEFORWARD = 1, CSC_NAVIGATEBACK = 2;

// The browser has no bars, modes or properties of its own to tell of, and new windows open in the view.
class IWebEvent : public Callback {
public:
    virtual void OnNavigateComplete2(LPCTSTR /*url*/) {}
    virtual void OnBeforeNavigate2(LPCTSTR /*url*/, DWORD /*flags*/, LPCTSTR /*frame*/, CByteArray& /*postData*/,
                                   LPCTSTR /*headers*/, BOOL* /*cancel*/) {}
    virtual void OnStatusTextChange(LPCTSTR /*text*/) {}
    virtual void OnProgressChange(LONG /*progress*/, LONG /*most*/) {}
    virtual void OnCommandStateChange(LONG /*command*/, BOOL /*enable*/) {}
    virtual void OnDownloadBegin() {}
    virtual void OnDownloadComplete() {}
    virtual void OnTitleChange(LPCTSTR /*title*/) {}
    virtual void OnPropertyChange(LPCTSTR /*property*/) {}
    virtual void OnNewWindow2(IDispatch** /*window*/, BOOL* /*cancel*/) {}
    virtual void OnDocumentComplete(LPCTSTR /*url*/) {}
    virtual void OnQuit() {}
    virtual void OnVisible(BOOL /*on*/) {}
    virtual void OnToolBar(BOOL /*on*/) {}
    virtual void OnMenuBar(BOOL /*on*/) {}
    virtual void OnStatusBar(BOOL /*on*/) {}
    virtual void OnFullScreen(BOOL /*on*/) {}
    virtual void OnTheaterMode(BOOL /*on*/) {}
    virtual void OnNavigateError(LPCTSTR /*url*/, LPCTSTR /*frame*/, DWORD /*status*/, BOOL* /*cancel*/) {}
};

// A negative answer leaves the matter to the view. The browser asks for the menu, the external object, keys and
// addresses.
class IWebUIHandler : public Callback {
public:
    virtual HRESULT ShowContextMenu(DWORD /*id*/, POINT* /*screen*/) { return E_NOTIMPL; }  // S_OK: no menu
    virtual HRESULT GetExternal(IDispatch** /*counted*/) { return E_NOTIMPL; }
    virtual HRESULT GetHostInfo(DWORD* /*flags*/) { return E_NOTIMPL; }
    virtual HRESULT ShowUI(DWORD /*id*/) { return E_NOTIMPL; }
    virtual HRESULT HideUI() { return E_NOTIMPL; }
    virtual HRESULT UpdateUI() { return E_NOTIMPL; }
    virtual HRESULT EnableModeless(BOOL /*enable*/) { return E_NOTIMPL; }
    virtual HRESULT OnDocWindowActivate(BOOL /*active*/) { return E_NOTIMPL; }
    virtual HRESULT OnFrameWindowActivate(BOOL /*active*/) { return E_NOTIMPL; }
    virtual HRESULT ResizeBorder(const RECT* /*border*/, BOOL /*isFrame*/) { return E_NOTIMPL; }
    virtual HRESULT TranslateAccelerator(MSG* /*message*/) { return E_NOTIMPL; }
    virtual HRESULT GetOptionKeyPath(CString* /*key*/) { return E_NOTIMPL; }
    virtual HRESULT FilterDataObject(COleDataObject* /*data*/, COleDataObject** /*replaced*/) { return E_NOTIMPL; }
    virtual HRESULT TranslateUrl(LPCTSTR /*url*/, CString* /*translated*/) { return E_NOTIMPL; }
    virtual HRESULT GetDropTarget(COleDropTarget* /*own*/, COleDropTarget** /*replaced*/) { return E_NOTIMPL; }
};

// S_OK: dealt with.
class IWebShowUI : public Callback {
public:
    virtual HRESULT ShowMessage(HWND owner, LPCTSTR text, LPCTSTR caption, DWORD type, LRESULT* pressed) = 0;
    virtual HRESULT ShowHelp(HWND /*owner*/, LPCTSTR /*file*/, UINT /*command*/, DWORD /*data*/, POINT) {
        return S_FALSE;
    }
};

class IWebSafeMon : public Callback {
public:
    virtual void OnNavigateError(LPCTSTR url, LPCTSTR frame, DWORD status, BOOL* cancel) = 0;
};

class IWebControlConfig {
public:
    virtual BOOL AllowMessageBox() = 0;
    virtual BOOL AllowContextMenu() = 0;
    virtual BOOL UseControlSite() = 0;  // without, the page asks the view nothing: no menus, boxes or external object
    virtual std::set<UINT> GetBlockedKeys() = 0;
    virtual std::set<UINT> GetBlockedCtrlKeys() = 0;

protected:
    ~IWebControlConfig() = default;
};

}  // namespace web_control

// Headers are lines of "name: value".
class IWebHeaderProvider {
public:
    virtual CString GetHeaders(CString url) = 0;
    virtual BOOL CheckHeaders(CString headers, CString url) = 0;
    virtual void OnNavigate(CString url) = 0;

protected:
    ~IWebHeaderProvider() = default;
};
