/*
 * Declares the program's end of an embedded page. Its getters answer at once from fields that
 * reports from the display thread keep up to date, while its commands are passed on to that
 * thread. Evaluate is the exception: it waits for its answer.
 */
#pragma once

#include <deque>

#include "platform/web/HostedPage.h"
#include "platform/web/engine/Mailbox.h"

class PageWidget;

// The window around a page, on the program's side.
class PageWindow : public web::HostedPage {
public:
    PageWindow(HWND parent, const RECT& place, web::PageEvents& events, const web::PageSettings& settings,
               const web::BrowserSettings& browser, const CString& folder);
    ~PageWindow() override;

    HWND Window() const override { return m_window; }
    void Load(const CString& address, const std::vector<CString>& headers) override;
    void Reload() override;
    void Refresh() override;
    void Stop() override;
    void Back() override;
    void Forward() override;
    void RequestClose() override;
    void CloseWhenHeard() override;
    CString Address() const override { return m_address; }
    CString AskedAddress() const override { return m_askedAddress; }
    bool IsMissing() const override { return m_isMissing; }
    void RunScript(const CString& script, std::function<void(const web::Value&)> then) override;
    void SetCookie(const CString& address, const web::Cookie& cookie) override;

    void SetHost(web::PageHost& host) override;
    void SetRules(const web::PageRules& rules) override;
    void Send(const web::Request& request) override;
    std::optional<web::Value> Evaluate(const CString& script) override;

private:
    static LRESULT Procedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
    void ShowAlert(const CString& text);
    void Ask(const web::Request& request, int wait, int pause);
    void AskAgain();
    void OnDisplay(std::function<void(PageWidget&)> call);

    // Held by reference and called for posted reports, so it must outlive this object.
    web::PageEvents& m_events;
    // While this is null the page repeats its own requests and shows its own alerts.
    web::PageHost* m_host = nullptr;
    const std::shared_ptr<Mailbox> m_mailbox = std::make_shared<Mailbox>();
    HWND m_window = nullptr;
    const COLORREF m_background;
    // The address last reported, and the one last asked for; they differ while a page is missing.
    CString m_address, m_askedAddress;
    bool m_isMissing = false;
    // True from a request until its pause ends or a report on it comes.
    bool m_isPausing = false;
    bool m_isWantedAnew = false;  // the user has asked during the pause
    // The number of the last load, then the current wait and pause in milliseconds.
    int m_load = 0, m_wait = 0, m_pause = 0;
    // Messages: the one that the host shows, and those behind it.
    const std::shared_ptr<std::deque<CString>> m_alerts = std::make_shared<std::deque<CString>>();
};
