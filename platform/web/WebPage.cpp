/*
 * Loads the browser's library when the first page is wanted and has its exported function create
 * each page. A graphics context is made on the display thread before that. Settings are kept here
 * and handed over with every page, and values from scripts are converted to numbers and text.
 */
#include "platform/web/WebPage.h"

#include <QCoreApplication>
#include <QOpenGLContext>

#include <atomic>

#include "platform/display/DisplayThread.h"
#include "platform/system/Module.h"
#include "platform/system/Thread.h"
#include "platform/user/Message.h"
#include "platform/web/engine/Engine.h"

void qt_gl_set_global_share_context(QOpenGLContext* context);

namespace {

constexpr char c_library[] = "PlatformWeb.dll";

web::BrowserSettings& Settings() {
    static web::BrowserSettings settings;
    return settings;
}

// All pages share one graphics context, which has to be there before the browser's library. Qt would make it at every
// start of the program.
void MakeSharedContext() {
    // Shared ownership, because the wait below may give up while the display thread has yet to
    // write the flag.
    const auto done = std::make_shared<std::atomic<bool>>(false);
    const bool asked = display::OnDisplay([done, thread = GetCurrentThreadId()] {
        auto* context = new QOpenGLContext(qApp);
        context->create();
        qt_gl_set_global_share_context(context);
        *done = true;
        WakeWaitingThread(thread);
    });
    // Serves messages while waiting, so a thread that sends to this one is not held up. After 5
    // seconds loading goes on regardless.
    if (asked)
        WaitServingMessages([&] { return done->load(); }, std::chrono::seconds(5));
}

// The library stays loaded: the browser cannot be started twice.
CreateWebPageCall* LoadBrowser() {
    MakeSharedContext();
    return GetProcAddress<CreateWebPageCall>(LoadLibrary(c_library), "CreateWebPage");
}

}  // namespace

// Cuts off the fraction: 2.9 gives 2. True gives 1, and a text such as "5" gives 0.
int web::Value::Int() const {
    const double* number = std::get_if<double>(this);
    const bool* flag = std::get_if<bool>(this);
    return number ? static_cast<int>(*number) : flag && *flag;
}

CString web::Value::Text() const {
    if (const CString* text = std::get_if<CString>(this))
        return *text;
    if (const bool* flag = std::get_if<bool>(this))
        return *flag ? "true" : "false";
    CString text;
    // Whole numbers come out without a point: 3.0 gives "3".
    if (const double* number = std::get_if<double>(this))
        text.Format("%.15g", *number);
    return text;
}

void web::SetBrowserSettings(const BrowserSettings& settings) {
    Settings() = settings;
}

void web::EndBrowser() {
    // GetModuleHandle does not load anything, so a program that showed no page does not load the
    // browser just to end it.
    if (EndBrowserCall* const end = GetProcAddress<EndBrowserCall>(GetModuleHandle(c_library), "EndBrowser"))
        end();
}

std::unique_ptr<web::Page> web::Page::Create(HWND parent, const RECT& place, PageEvents& events,
                                             const PageSettings& settings) {
    // Runs once, at the first call. A failure is remembered too: later calls return null without
    // another try.
    static CreateWebPageCall* const create = LoadBrowser();
    if (!create)
        return nullptr;
    const CString folder = Settings().folder ? Settings().folder() : CString();
    return std::unique_ptr<Page>(create(parent, place, events, settings, Settings(), folder));
}
