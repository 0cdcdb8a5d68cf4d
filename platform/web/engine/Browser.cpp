#include "platform/web/engine/Browser.h"

#include <QApplication>
#include <QFile>
#include <QLoggingCategory>
#include <QOpenGLContext>
#include <QQuickWindow>
#include <QUrlQuery>
#include <QWebEngineDownloadRequest>
#include <QWebEngineSettings>
#include <QWebEngineUrlRequestInterceptor>

#include <unistd.h>

#include <map>

#include "platform/web/engine/Downloads.h"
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

}  // namespace

Browser& Browser::Get(const web::BrowserSettings& settings, const CString& folder) {
    [[maybe_unused]] static const bool prepared = (Prepare(settings), true);
    static auto& browsers = *new std::map<QString, Browser*>;
    Browser*& browser = browsers[TextToQt(folder)];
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
