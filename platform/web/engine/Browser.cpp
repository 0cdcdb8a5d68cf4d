#include "platform/web/engine/Browser.h"

#include <QApplication>
#include <QFileDialog>
#include <QLoggingCategory>
#include <QOpenGLContext>
#include <QQuickWindow>
#include <QStandardPaths>
#include <QWebEngineDownloadRequest>
#include <QWebEnginePage>

#include <unistd.h>

#include "platform/web/engine/Values.h"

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
}

}  // namespace

Browser& Browser::Get(const web::BrowserSettings& settings) {
    static Browser& browser = *new Browser(settings);
    return browser;
}

Browser::Browser(const web::BrowserSettings& settings) {
    Prepare(settings);
    m_profile = settings.folder.IsEmpty() ? new QWebEngineProfile(qApp) : new QWebEngineProfile("Velmora", qApp);
    if (!settings.folder.IsEmpty()) {
        m_profile->setPersistentStoragePath(TextToQt(settings.folder));
        m_profile->setCachePath(TextToQt(settings.folder));
        m_profile->setHttpCacheMaximumSize(settings.cacheBytes);
    }
    if (!settings.userAgent.IsEmpty())
        m_profile->setHttpUserAgent(TextToQt(settings.userAgent));
    m_profile->setHttpAcceptLanguage("zh-CN,zh;q=0.9");
    QObject::connect(m_profile, &QWebEngineProfile::downloadRequested, Save);
}

// The browser wants its answer at once, so the dialog runs a loop of its own.
void Browser::Save(QWebEngineDownloadRequest* download) {
    if (!download->page() || !download->page()->property(c_mayDownload).toBool())
        return;
    const QString folder = QStandardPaths::writableLocation(QStandardPaths::DownloadLocation);
    QFileDialog dialog(nullptr, QStringLiteral("另存为"), folder);
    dialog.setOption(QFileDialog::DontUseNativeDialog);
    dialog.setAcceptMode(QFileDialog::AcceptSave);
    dialog.selectFile(download->suggestedFileName());
    dialog.setLabelText(QFileDialog::Accept, QStringLiteral("保存"));
    dialog.setLabelText(QFileDialog::Reject, QStringLiteral("取消"));
    dialog.setLabelText(QFileDialog::FileName, QStringLiteral("文件名："));
    dialog.setLabelText(QFileDialog::FileType, QStringLiteral("文件类型："));
    dialog.setLabelText(QFileDialog::LookIn, QStringLiteral("位置："));
    if (dialog.exec() != QDialog::Accepted || dialog.selectedFiles().isEmpty())
        return;
    const QFileInfo file(dialog.selectedFiles().constFirst());
    download->setDownloadDirectory(file.absolutePath());
    download->setDownloadFileName(file.fileName());
    download->accept();
}
