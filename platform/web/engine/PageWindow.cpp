/*
 * Holds a native child window and drives the PageWidget embedded in it, which lives on the display
 * thread. Commands cross over through OnDisplay; reports come back as closures that are posted to
 * the mailbox and run when the window gets WM_MAIL. Each load by the program has a number, so that
 * a report about an earlier one can be dropped. Two window timers repeat a request that brings no
 * page, one by itself and one for the user.
 */
#include "platform/web/engine/PageWindow.h"

#include <atomic>
#include <utility>

#include "platform/system/Thread.h"
#include "platform/user/Embed.h"
#include "platform/web/engine/Browser.h"
#include "platform/web/engine/Engine.h"
#include "platform/web/engine/PageWidget.h"

namespace {

constexpr const char* CLASS_NAME = "VelmoraWebPage";
constexpr UINT_PTR c_waitTimer = 1, c_pauseTimer = 2;
// Doubled from the first value the waits are 30, 60, 120 and 240 seconds, and 240 from then on.
constexpr int c_firstWait = 30000, c_longestWait = 240000;  // before a page is asked for again by itself
// In the same way the pauses are 2, 4 and 8 seconds, and 8 from then on.
constexpr int c_firstPause = 2000, c_longestPause = 8000;   // between two requests of the user

void RegisterPageClass(WNDPROC procedure) {
    WNDCLASS windowClass{};
    windowClass.lpfnWndProc = procedure;
    windowClass.lpszClassName = CLASS_NAME;
    RegisterClass(&windowClass);
}

}  // namespace

web::Page* CreateWebPage(HWND parent, const RECT& place, web::PageEvents& events, const web::PageSettings& settings,
                         const web::BrowserSettings& browser, const CString& folder) {
    return new PageWindow(parent, place, events, settings, browser, folder);
}

PageWindow::PageWindow(HWND parent, const RECT& place, web::PageEvents& events, const web::PageSettings& settings,
                       const web::BrowserSettings& browser, const CString& folder)
    : m_events(events), m_background(settings.background) {
    // The initializer of a static local runs once, so the class is registered by the first page
    // and later ones skip it.
    [[maybe_unused]] static const bool registered = (RegisterPageClass(Procedure), true);
    // The object travels as the last argument and is stored at WM_NCCREATE, so Procedure can find
    // it while CreateWindowEx is still running. m_window is not set until that call returns.
    m_window =
        CreateWindowEx(0, CLASS_NAME, "", WS_CHILD | WS_VISIBLE | WS_CLIPSIBLINGS | WS_TABSTOP, place.left, place.top,
                       place.right - place.left, place.bottom - place.top, parent, nullptr, nullptr, this);
    m_mailbox->SetWindow(m_window);
    // These come from the display thread; what they post runs here, as long as this object is there.
    PageWidget::Teller tell;
    tell.event = [this, box = m_mailbox](std::function<void(web::PageEvents&)> event) {
        box->Post([=, this] { event(m_events); });
    };
    tell.address = [this, box = m_mailbox](const CString& address) {
        box->Post([=, this] {
            m_address = address;
            if (!m_isMissing)
                m_askedAddress = address;  // also when the user goes back to the notice of one that has failed
            m_events.OnAddressChanged(address);
        });
    };
    tell.asked = [this, box = m_mailbox](int load, const CString& address, PageWidget::Standing standing) {
        box->Post([=, this] {
            // The report may have been posted before a newer Ask raised m_load. Taken for the
            // newer load it would stop that one's timer and overwrite the asked address.
            if (load != m_load)
                return;
            m_askedAddress = address;
            m_isMissing = standing != PageWidget::here;
            m_isPausing = false;
            // A refresh wished for in the pause stays noted only while the page is still missing;
            // once it is here or given up, the wish is dropped.
            m_isWantedAnew &= standing == PageWidget::missing;
            if (standing == PageWidget::missing)
                SetTimer(m_window, c_waitTimer, m_wait / 2, nullptr);  // no answer is under way that it could end
            else
                KillTimer(m_window, c_waitTimer);
        });
    };
    tell.call = [this, box = m_mailbox](const CString& function, const web::Values& arguments,
                                        const std::function<void(const web::Value&)>& answer) {
        box->Post([=, this] {
            const HWND window = m_window;  // the call may end the page
            const web::Value value = m_events.OnCall(function, arguments);
            CallEmbedded(window, [=](void*) { answer(value); });
        });
    };
    tell.alert = [this, box = m_mailbox](const CString& text) { box->Post([=, this] { ShowAlert(text); }); };
    // The factory copies the settings, the folder and the teller, so it does not lean on the
    // constructor's reference parameters.
    EmbedWidget(
        m_window, [=] { return new PageWidget(Browser::Get(browser, folder).Profile(), settings, tell); }, true);
}

PageWindow::~PageWindow() {
    // The order matters. The mailbox closes first, since posted closures hold this pointer.
    // Clearing the alerts ends a ShowAlert loop that may still be on the stack. With the user data
    // at zero, Procedure finds no page for the messages that DestroyWindow sends.
    m_mailbox->Close();
    m_alerts->clear();
    SetWindowLongPtr(m_window, GWLP_USERDATA, 0);
    DestroyWindow(m_window);
}

LRESULT PageWindow::Procedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_NCCREATE)
        SetWindowLongPtr(window, GWLP_USERDATA, LONG_PTR(reinterpret_cast<CREATESTRUCT*>(lParam)->lpCreateParams));
    auto* page = reinterpret_cast<PageWindow*>(GetWindowLongPtr(window, GWLP_USERDATA));
    switch (message) {
        case Mailbox::WM_MAIL:
            if (page) {
                // A delivered closure may delete the page and with it the page's own hold on the
                // mailbox; this copy keeps the box until Deliver has returned.
                const std::shared_ptr<Mailbox> box = page->m_mailbox;
                box->Deliver();
            }
            return 0;
        case WM_TIMER:
            if (page && wParam == c_waitTimer)
                page->AskAgain();
            if (page && wParam == c_pauseTimer) {
                // Window timers repeat, so this one is ended by hand. The wish is taken back
                // before Refresh runs, and it lapses if the window is hidden at that moment.
                KillTimer(window, wParam);
                page->m_isPausing = false;
                if (std::exchange(page->m_isWantedAnew, false) && IsWindowVisible(window))
                    page->Refresh();
            }
            return 0;
        case WM_ERASEBKGND: {
            RECT client;
            GetClientRect(window, &client);
            // The class has no background brush, so the window fills itself; without an object
            // attached it is black.
            const HBRUSH brush = CreateSolidBrush(page ? page->m_background : 0);
            FillRect(reinterpret_cast<HDC>(wParam), &client, brush);
            DeleteObject(brush);
            return TRUE;
        }
        case WM_KEYDOWN:
        case WM_KEYUP:
        case WM_CHAR:
            return SendMessage(GetParent(window), message, wParam, lParam);
        default:
            return DefWindowProc(window, message, wParam, lParam);
    }
}

void PageWindow::OnDisplay(std::function<void(PageWidget&)> call) {
    // The cast holds because the factory given to EmbedWidget makes a PageWidget.
    CallEmbedded(m_window, [=](void* widget) { call(*static_cast<PageWidget*>(widget)); });
}

// One after the other. The page may end under a box of its host's; then none is left.
void PageWindow::ShowAlert(const CString& text) {
    // The message being shown stays at the front, so a call that arrives meanwhile finds more than
    // one entry, leaves its text to the loop below and returns. The local hold on the queue
    // outlives the page.
    const std::shared_ptr<std::deque<CString>> alerts = m_alerts;
    if (alerts->size() <= AskingPage::c_mostWaiting)
        alerts->push_back(text);
    if (alerts->size() > 1)
        return;
    const HWND window = m_window;
    while (!alerts->empty()) {
        const CString next = alerts->front();
        if (IsWindowVisible(window) && (!m_host || !m_host->OnAlert(next)))
            CallEmbedded(window, [=](void* widget) { static_cast<PageWidget*>(widget)->ShowAlert(next); });
        // The destructor may have emptied the queue while the box was open. Popping an empty deque
        // is undefined, and the loop must then end without touching a member again.
        if (!alerts->empty())
            alerts->pop_front();
    }
}

void PageWindow::Load(const CString& address, const std::vector<CString>& headers) {
    OnDisplay([](PageWidget& page) { page.ListenAgain(); });
    Send({address, headers, {}});
}
void PageWindow::Send(const web::Request& request) {
    Ask(request, c_firstWait, c_firstPause);
}
void PageWindow::Reload() {
    OnDisplay([](PageWidget& page) { page.Do(QWebEnginePage::Reload); });
}
void PageWindow::Stop() {
    OnDisplay([](PageWidget& page) { page.Do(QWebEnginePage::Stop); });
}
void PageWindow::Back() {
    OnDisplay([](PageWidget& page) { page.Do(QWebEnginePage::Back); });
}
void PageWindow::Forward() {
    OnDisplay([](PageWidget& page) { page.Do(QWebEnginePage::Forward); });
}
void PageWindow::RequestClose() {
    OnDisplay([](PageWidget& page) { page.Do(QWebEnginePage::RequestClose); });
}
void PageWindow::CloseWhenHeard() {
    OnDisplay([](PageWidget& page) { page.CloseWhenHeard(); });
}

// --- What does not come ----------------------------------------------------------------------------------------------

// A request may be lost, so it is made again: by itself after a long wait, for the user after a short pause. Each time
// these double, or a page that is only slow would never be there.
void PageWindow::Ask(const web::Request& request, int wait, int pause) {
    m_askedAddress = request.address;
    m_isMissing = m_isPausing = true;
    m_isWantedAnew = false;
    m_wait = min(wait, c_longestWait);
    m_pause = min(pause, c_longestPause);
    SetTimer(m_window, c_waitTimer, m_wait, nullptr);
    SetTimer(m_window, c_pauseTimer, m_pause, nullptr);
    // The number is raised before the call is handed over, so reports of the load before no longer
    // match. The timers set above replace running ones of the same id.
    OnDisplay([=, load = ++m_load](PageWidget& page) { page.Load(request, load); });
}

void PageWindow::AskAgain() {
    // With a host nothing is repeated by itself. Otherwise a visible page is asked for again with
    // twice the wait and the same pause, by its address alone, without the headers of the first
    // request. A hidden one is looked at again every 2 seconds.
    if (m_host)
        KillTimer(m_window, c_waitTimer);
    else if (IsWindowVisible(m_window))
        Ask({m_askedAddress, {}, {}}, 2 * m_wait, m_pause);
    else
        SetTimer(m_window, c_waitTimer, c_firstPause, nullptr);  // soon after the user has come back to it
}

void PageWindow::Refresh() {
    if (m_host)
        return Reload();
    if (m_askedAddress.IsEmpty())
        return;
    // Within the pause the wish is only noted; the pause timer calls Refresh again when it ends,
    // so several wishes make one request.
    if (m_isMissing && m_isPausing) {
        m_isWantedAnew = true;
        return;
    }
    OnDisplay([](PageWidget& page) { page.ListenAgain(); });
    // A page that is here starts from the first values. One that is missing keeps its wait and
    // doubles its pause: 2000 becomes 4000, then 8000, where Ask caps it.
    Ask({m_askedAddress, {}, {}}, m_isMissing ? m_wait : c_firstWait, m_isMissing ? 2 * m_pause : c_firstPause);
}

void PageWindow::RunScript(const CString& script, std::function<void(const web::Value&)> then) {
    const auto answer = [box = m_mailbox, then](const web::Value& value) {
        if (then)
            box->Post([=] { then(value); });
    };
    OnDisplay([=](PageWidget& page) { page.RunScript(script, answer); });
}

void PageWindow::SetCookie(const CString& address, const web::Cookie& cookie) {
    OnDisplay([=](PageWidget& page) { page.SetCookie(address, cookie); });
}

void PageWindow::SetHost(web::PageHost& host) {
    m_host = &host;
    // The host is held by reference, so it must outlive the closures that are posted here.
    const auto tell = [&host, box = m_mailbox](std::function<void(web::PageHost&)> event) {
        box->Post([=, &host] { event(host); });
    };
    const auto menuWanted = [tell, window = m_window](POINT screen) {
        tell([=](web::PageHost& asked) {
            if (!asked.OnMenuWanted(screen))
                CallEmbedded(window, [=](void* widget) { static_cast<PageWidget*>(widget)->ShowMenu(screen); });
        });
    };
    OnDisplay([=](PageWidget& page) { page.SetHost(tell, menuWanted); });
}

void PageWindow::SetRules(const web::PageRules& rules) {
    OnDisplay([=](PageWidget& page) { page.SetRules(rules); });
}

std::optional<web::Value> PageWindow::Evaluate(const CString& script) {
    struct Answer {
        web::Value value;
        std::atomic<bool> isThere = false;
    };
    // Shared with the closure, because an answer may arrive after the ten seconds are over and
    // this call has returned. Messages are served during the wait, so afterwards nothing but this
    // local is used.
    const auto answer = std::make_shared<Answer>();
    const auto take = [answer, thread = GetCurrentThreadId()](const web::Value& value) {
        // The value is written before the atomic flag, so whoever sees the flag set also sees the
        // whole value.
        answer->value = value;
        answer->isThere = true;
        WakeWaitingThread(thread);
    };
    OnDisplay([=](PageWidget& page) { page.RunScript(script, take); });
    if (!WaitServingMessages([&] { return answer->isThere.load(); }, std::chrono::seconds(10)))
        return {};
    return answer->value;
}
