#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <variant>
#include <vector>

#include "platform/Types.h"
#include "platform/text/CString.h"

// Web pages in windows of ours. The browser is a library of its own, loaded with the first page. Texts are GBK.
namespace web {

// What a script and the program hand each other; other objects than lists are their JSON text.
class Value;
using Values = std::vector<Value>;
class Value : public std::variant<std::monostate, bool, double, CString, Values> {
public:
    using variant::variant;
    Value(int number) : variant(double(number)) {}
    Value(const char* text) : variant(CString(text)) {}

    int Int() const;       // 0 for what is no number
    CString Text() const;  // "" for a list
};

inline constexpr char c_crashed[] = "crashed";  // a reason of OnLoadFailed, also when the page's script did not end

// What happens in a page. All of it comes on the thread of its window, which may end the page at any time.
class PageEvents {
public:
    virtual void OnLoadStarted() {}
    virtual void OnLoaded() {}
    virtual void OnProgress(int /*percent*/) {}
    // The page says so itself, by a notice whose own loading is not told. The status is the server's, 0 when none
    // answered or the page crashed.
    virtual void OnLoadFailed(const CString& /*reason*/, int /*status*/) {}
    virtual void OnHistoryChanged(bool /*canGoBack*/, bool /*canGoForward*/) {}
    virtual void OnNewWindow(const CString& /*address*/) {}  // when the settings say tellNewWindows
    virtual void OnScriptError(const CString& /*message*/, int /*line*/) {}
    virtual void OnAddressChanged(const CString& /*address*/) {}
    virtual void OnTitleChanged(const CString& /*title*/) {}
    // A script called one of the functions below. It gets the answer as a promise.
    virtual Value OnCall(const CString& /*function*/, const Values& /*arguments*/) { return {}; }
    virtual void OnMayClose() {}  // after RequestClose, or when a script closes its window

protected:
    ~PageEvents() = default;
};

struct PageSettings {
    std::vector<CString> functions;  // global, or of an object: "external.ShutMyself"
    CString script;                  // runs in every page and frame before its own scripts
    COLORREF background = 0xFFFFFF;  // until the page paints
    // Only pages and frames from these hosts, encrypted or of this machine, have the functions and run the script.
    // Unset: all.
    std::optional<std::vector<CString>> trustedHosts;
    bool tellNewWindows = false;  // instead of opening them; those that a script writes open all the same
    bool contextMenu = true;      // for texts, links and pictures
    // Asked before the page goes to an address, on the display thread: it must not wait. Unset: all are allowed.
    std::function<bool(const CString& address)> mayNavigate;
};

struct Cookie {
    CString name;
    CString value;
    CString domain;
    CString path = "/";
    int expiryYear = 0;  // 0: it goes with the program
};

class Page {
public:
    // A child window that shows pages. Null when the browser is not installed.
    static std::unique_ptr<Page> Create(HWND parent, const RECT& place, PageEvents& events,
                                        const PageSettings& settings = {});
    virtual ~Page() = default;  // ends the window, too

    virtual HWND Window() const = 0;  // moved by its owner. Keys that the page does not use go to the parent.
    // http, https or a page of the installation; others fail. Headers: "name: value".
    virtual void Load(const CString& address, const std::vector<CString>& headers = {}) = 0;
    virtual void Reload() = 0;
    // The user asks for it: what was asked for last, also when it has not come or has failed.
    virtual void Refresh() = 0;
    virtual void Stop() = 0;
    virtual void Back() = 0;
    virtual void Forward() = 0;
    virtual void RequestClose() = 0;           // asks the page first
    virtual void CloseWhenHeard() = 0;         // OnMayClose comes when the user has read and answered all
    virtual CString Address() const = 0;       // of what is shown
    virtual CString AskedAddress() const = 0;  // of what was asked for last, by the program or a link: here or not
    virtual bool IsMissing() const = 0;        // that has not come, or has failed
    virtual void RunScript(const CString& script, std::function<void(const Value&)> then = nullptr) = 0;
    virtual void SetCookie(const CString& address, const Cookie& cookie) = 0;  // for all pages, from the next load on
};

// For the whole browser; said before the first page.
struct BrowserSettings {
    // Asked for each new page, on its thread: where cookies, storage and cache are kept that it shares with the other
    // pages of that folder. Empty or unset: they go with the program.
    std::function<CString()> folder;
    CString userAgent;
    int cacheBytes = 0;     // 0: the browser decides
    int debuggingPort = 0;  // of this machine only; 0: none
};
void SetBrowserSettings(const BrowserSettings& settings);
// After the last page. Waits until all that pages have stored is written: the process may end at once.
void EndBrowser();

}  // namespace web
