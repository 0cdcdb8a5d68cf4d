#include "platform/web/engine/Downloads.h"

#include <QCoreApplication>
#include <QPointer>
#include <QSaveFile>
#include <QStandardPaths>
#include <QTimer>
#include <QWebEngineDownloadRequest>
#include <QWindow>

#include <map>
#include <utility>

#include "platform/web/engine/AskingPage.h"
#include "platform/web/engine/FileBox.h"

namespace {

struct Place {
    QFileInfo file;
    QPointer<QWindow> window;  // of the page
};

// Of the downloads that are on their way. The browser begins a broken one anew five times, and asks each time.
std::map<quint32, Place>& Places() {
    static std::map<quint32, Place> places;
    return places;
}

void TellFailure(const Place& place, bool isNetwork) {
    const QString text = isNetwork ? QStringLiteral("“%1”下载失败，请检查网络后重试。")
                                   : QStringLiteral("“%1”无法保存，请检查文件夹权限和磁盘空间。");
    auto* box = new TextBox(text.arg(place.file.fileName()), QDialogButtonBox::Ok);
    box->setAttribute(Qt::WA_DeleteOnClose);
    box->winId();
    box->windowHandle()->setTransientParent(place.window);
    box->show();
}

void OnStateChanged(const QWebEngineDownloadRequest& download) {
    const auto state = download.state();
    const auto place = Places().find(download.id());
    if (place == Places().end() || state == QWebEngineDownloadRequest::DownloadRequested ||
        state == QWebEngineDownloadRequest::DownloadInProgress)
        return;
    const Place ended = place->second;
    Places().erase(place);
    const auto reason = download.interruptReason();
    if (state != QWebEngineDownloadRequest::DownloadCompleted && !QCoreApplication::closingDown())
        TellFailure(ended, reason >= QWebEngineDownloadRequest::NetworkFailed &&
                               reason < QWebEngineDownloadRequest::UserCanceled);
}

// There until the file is.
class Print : public QObject {
public:
    explicit Print(AskingPage& page) : m_page(&page) {
        connect(&page, &QWebEnginePage::renderProcessTerminated, this, &QObject::deleteLater);
        connect(&page, &QObject::destroyed, this, &QObject::deleteLater);
    }
    ~Print() override {
        if (m_page) {
            m_page->printing.clear();
            m_page->EndIfLeft();
        }
        if (!place.file.filePath().isEmpty() && !isSaved)
            TellFailure(place, false);
    }

    Place place;
    bool isSaved = false;

private:
    const QPointer<AskingPage> m_page;
};

// Without a file: the user wants none. The box takes long to make, and a page may ask on and on.
Place AskForPlace(AskingPage& page, const QString& name) {
    if (!page.IsHeard())
        return {};
    FileBox box(QFileDialog::AcceptSave, QStandardPaths::writableLocation(QStandardPaths::DownloadLocation));
    box.selectFile(name);
    const QPointer<QWindow> window = page.WindowAround();
    return {page.Ask(box) ? QFileInfo(box.selectedFiles().value(0)) : QFileInfo(), window};
}

}  // namespace

void SaveDownload(QWebEngineDownloadRequest* download) {
    if (!Places().contains(download->id())) {
        auto* page = static_cast<AskingPage*>(download->page());
        const Place place = page ? AskForPlace(*page, download->suggestedFileName()) : Place();
        if (place.file.filePath().isEmpty())
            return;
        Places()[download->id()] = place;
    }
    const QFileInfo file = Places()[download->id()].file;
    download->setDownloadDirectory(file.absolutePath());
    download->setDownloadFileName(file.fileName());
    QObject::connect(download, &QWebEngineDownloadRequest::stateChanged, download,
                     [download] { OnStateChanged(*download); });
    download->accept();
}

void PrintToFile(AskingPage& page) {
    if (page.printing)
        return;  // a page could print without end
    const QPointer<Print> print(new Print(page));
    page.printing = print;
    QTimer::singleShot(0, &page, [&page, print] {  // not from inside a signal of the browser
        // A page without a title has its address for one, with the user's token.
        const QString name = page.title().section('?', 0, 0).left(80).replace('/', ' ');
        const Place place = AskForPlace(page, name + ".pdf");
        if (!print)
            return;
        if (place.file.filePath().isEmpty())
            return delete print;
        print->place = place;
        page.printToPdf([print](const QByteArray& pdf) {
            if (!print)
                return;
            QSaveFile file(print->place.file.filePath());
            print->isSaved = !pdf.isEmpty() && file.open(QFile::WriteOnly) && file.write(pdf) >= 0 && file.commit();
            delete print;
        });
    });
}
