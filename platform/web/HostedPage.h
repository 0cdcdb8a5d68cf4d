#pragma once

#include <set>
#include <string>

#include "platform/web/WebPage.h"

// A page whose owner has a say in what a browser otherwise decides alone.
namespace web {

inline constexpr char c_localFiles[] = "file:";  // among the trusted hosts: the installation's own pages

struct Request {
    CString address;
    std::vector<CString> headers;     // "name: value"
    std::optional<std::string> form;  // posted
};

// All of it comes on the thread of the page's window.
class PageHost {
public:
    // The page wants to go somewhere and was held back: it goes when the request is sent.
    virtual void OnHeldBack(const Request& request) = 0;
    // It is on its way, because it could not be repeated: history, reloading, forms with files.
    virtual void OnLeaving(const CString& address) = 0;
    virtual bool OnAlert(const CString& text) = 0;  // true: the page need not show it
    virtual bool OnMenuWanted(POINT screen) = 0;    // true: the page need not show its own
    virtual void OnLinkPointedAt(const CString& address) = 0;
    virtual void OnUncaughtError(const CString& message, int line, const CString& address) = 0;

protected:
    ~PageHost() = default;
};

struct PageRules {
    std::set<UINT> blockedKeys, blockedCtrlKeys;
    bool mayAsk = true;  // else a script's questions are answered with no
};

class HostedPage : public Page {
public:
    static HostedPage* Of(Page* page) { return static_cast<HostedPage*>(page); }  // each page can be one

    virtual void SetHost(PageHost& host) = 0;  // once, before the first load
    virtual void SetRules(const PageRules& rules) = 0;
    virtual void Send(const Request& request) = 0;
    // Waits for the result, serving sent messages. Unset: the page did not answer.
    virtual std::optional<Value> Evaluate(const CString& script) = 0;
};

}  // namespace web
