#include "platform/web/engine/Browser.h"

#include <QApplication>
#include <QFile>
#include <QFileInfo>
#include <QLoggingCategory>
#include <QOpenGLContext>
#include <QQuickWindow>
#include <QTimer>
#include <QUrlQuery>
#include <QWebEngineDownloadRequest>
#include <QWebEngineSettings>
#include <QWebEngineUrlRequestInterceptor>

#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <filesystem>
#include <map>

#include "platform/display/DisplayThread.h"
#include "platform/system/Thread.h"
#include "platform/user/Message.h"
#include "platform/web/engine/AskingPage.h"
#include "platform/web/engine/Downloads.h"
#include "platform/web/engine/Engine.h"
#include "platform/web/engine/Values.h"
#include "platform/web/engine/Words.h"

namespace {

void Prepare(const web::BrowserSettings& settings) {
    if (settings.debuggingPort)
        qputenv("QTWEBENGINE_REMOTE_DEBUGGING", "127.0.0.1:" + QByteArray::number(settings.debuggingPort));
    // The browser's own sandbox refuses to work for root.
    if (geteuid() == 0)
        qputenv("QTWEBENGINE_DISABLE_SANDBOX", "1");
    qputenv("QTWEBENGINE_CHROMIUM_FLAGS",
            qgetenv("QTWEBENGINE_CHROMIUM_FLAGS") + " --lang=zh-CN --disable-gpu --no-proxy-server");
    const bool hasGraphics = QOpenGLContext::globalShareContext() && QOpenGLContext::globalShareContext()->isValid();
    QQuickWindow::setGraphicsApi(hasGraphics ? QSGRendererInterface::OpenGL : QSGRendererInterface::Software);
    QLoggingCategory::setFilterRules("qt.webenginecontext*=false");
    QCoreApplication::installTranslator(new Words(qApp));
}

// Addresses of pages hold the user's token, and the page cache would keep them. What is asked for with "If-Range" the
// browser only passes on; a server heeds that header together with "Range" alone. Other hosts would have to permit it.
class SecretAddresses : public QWebEngineUrlRequestInterceptor {
public:
    using QWebEngineUrlRequestInterceptor::QWebEngineUrlRequestInterceptor;
    void interceptRequest(QWebEngineUrlRequestInfo& info) override {
        const QUrl address = info.requestUrl();
        const bool isPage = info.resourceType() == QWebEngineUrlRequestInfo::ResourceTypeMainFrame;
        if ((isPage || info.initiator().authority() == address.authority()) && QUrlQuery(address).hasQueryItem("token"))
            info.setHttpHeader("If-Range", "\"\"");
    }
};

std::map<QString, Browser*>& Browsers() {
    static auto& browsers = *new std::map<QString, Browser*>;  // by folder
    return browsers;
}

bool IsFileOpen(const std::string& start) {  // of its name
    std::error_code failure;
    return std::ranges::any_of(std::filesystem::directory_iterator("/proc/self/fd", failure), [&](const auto& file) {
        std::error_code isClosed;
        return std::filesystem::read_symlink(file, isClosed).string().starts_with(start);
    });
}

}  // namespace

void EndBrowser() {
    const auto isDone = std::make_shared<std::atomic<bool>>(false);
    const auto tell = [isDone, thread = GetCurrentThreadId()] {
        *isDone = true;
        WakeWaitingThread(thread);
    };
    if (display::OnDisplay([tell] { Browser::EndAll(tell); }))
        WaitServingMessages([&] { return isDone->load(); }, std::chrono::seconds(2));
}

// The browser writes cookies only every half minute, and when it ends: on a thread of its own, which then closes the
// files. Under a page that is still there it cannot end, but a new rule for cookies makes it write them.
void Browser::EndAll(std::function<void()> then) {
    const bool isInUse = AskingPage::IsAnyThere();
    std::vector<std::string> files;
    for (const auto& [folder, browser] : Browsers()) {
        const std::string kept = QFileInfo(folder).canonicalFilePath().toStdString();
        if (!kept.empty())  // or its folder could not be made, and all open files would be waited for
            files.push_back(kept + (isInUse ? "/Cookies" : "/"));
        if (isInUse)
            browser->m_profile->setPersistentCookiesPolicy(QWebEngineProfile::NoPersistentCookies);
        else
            delete browser->m_profile;
    }
    if (!isInUse)
        Browsers().clear();
    auto* look = new QTimer(qApp);
    QObject::connect(look, &QTimer::timeout, [=] {
        if (std::ranges::any_of(files, IsFileOpen))
            return;
        delete look;
        then();
    });
    look->start(5);
}

Browser& Browser::Get(const web::BrowserSettings& settings, const CString& folder) {
    [[maybe_unused]] static const bool prepared = (Prepare(settings), true);
    Browser*& browser = Browsers()[TextToQt(folder)];
    if (!browser)
        browser = new Browser(settings, TextToQt(folder));
    return *browser;
}

Browser::Browser(const web::BrowserSettings& settings, const QString& folder) {
    m_profile = folder.isEmpty() ? new QWebEngineProfile(qApp) : new QWebEngineProfile("Velmora", qApp);
    if (!folder.isEmpty()) {
        for (const char* icons : {"/Favicons", "/Favicons-journal"})
            QFile::remove(folder + icons);
        m_profile->setPersistentStoragePath(folder);
        m_profile->setCachePath(folder);
        m_profile->setHttpCacheMaximumSize(settings.cacheBytes);
    }
    if (!settings.userAgent.IsEmpty())
        m_profile->setHttpUserAgent(TextToQt(settings.userAgent));
    m_profile->setHttpAcceptLanguage("zh-CN,zh;q=0.9");
    // Pages that name no font have the client's letters, too.
    m_profile->settings()->setFontFamily(QWebEngineSettings::StandardFont,
                                         m_profile->settings()->fontFamily(QWebEngineSettings::SansSerifFont));
    m_profile->settings()->setAttribute(QWebEngineSettings::LocalContentCanAccessFileUrls, false);
    // Nobody sees a page's icon, and its store keeps the page's address with the user's token.
    m_profile->settings()->setAttribute(QWebEngineSettings::AutoLoadIconsForPage, false);
    m_profile->setUrlRequestInterceptor(new SecretAddresses(m_profile));
    QObject::connect(m_profile, &QWebEngineProfile::downloadRequested, SaveDownload);
}
