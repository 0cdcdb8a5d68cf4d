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
    AskingPage::Join(*box, place.window);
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

// Null when the frame that asked has gone: with its page or process, or for a page of another site. page() of Qt 6.4
// follows a null pointer then, and nothing else there tells. So this looks where Qt keeps it: three places behind the
// request itself.
AskingPage* PageOf(const QWebEngineDownloadRequest& download) {
    struct Opened : QWebEngineDownloadRequest {
        using QWebEngineDownloadRequest::d_ptr;
    };
    const auto* data = reinterpret_cast<const void* const*>((download.*(&Opened::d_ptr)).get());
    const bool hasGone = data[25] == &download && !data[28];
    return hasGone ? nullptr : static_cast<AskingPage*>(download.page());
}

struct SaveBox : FileBox {
    explicit SaveBox(const QString& name)
        : FileBox(AcceptSave, QStandardPaths::writableLocation(QStandardPaths::DownloadLocation)) {
        selectFile(name);
    }
};

// Without a file: the user wants none. The box takes long to make, and a page may ask on and on.
Place AskForPlace(AskingPage& page, const QString& name) {
    if (!page.IsHeard())
        return {};
    SaveBox box(name);
    const QPointer<QWindow> window = page.WindowAround();
    return {page.Ask(box) ? QFileInfo(box.selectedFiles().value(0)) : QFileInfo(), window};
}

// Holds no page: the user may take his time.
void OfferPdf(AskingPage& page, const QString& name, const QPointer<QWindow>& owner, const QByteArray& pdf) {
    auto* box = new SaveBox(name);
    box->setAttribute(Qt::WA_DeleteOnClose);
    QObject::connect(box, &QDialog::accepted, [=] {
        const Place place{QFileInfo(box->selectedFiles().value(0)), owner};
        QSaveFile file(place.file.filePath());
        // What fails to leave its buffer only there, commit() does not tell.
        if (pdf.isEmpty() || !file.open(QFile::WriteOnly) || file.write(pdf) < pdf.size() || !file.flush() ||
            !file.commit())
            TellFailure(place, false);
    });
    page.saving = box;
    page.Introduce(*box, owner);
    // Without its owner, which may be a dialog that is closed, it would fall behind the program.
    const auto stayInSight = [box] { box->windowHandle()->setFlag(Qt::WindowStaysOnTopHint); };
    if (owner) {
        QObject::connect(owner, &QObject::destroyed, box, stayInSight);
        // Desktops minimise it with its owner. When that is a dialog, which is hidden meanwhile, they leave it so.
        QObject::connect(owner, &QWindow::visibleChanged, box, [box](bool isVisible) {
            if (isVisible)
                QTimer::singleShot(0, box, [box] { box->hide(), box->showNormal(), box->activateWindow(); });
        });
    } else {
        stayInSight();
    }
    box->show();
}

}  // namespace

void SaveDownload(QWebEngineDownloadRequest* download) {
    if (!Places().contains(download->id())) {
        auto* page = PageOf(*download);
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

// Of a page that hangs the browser makes no PDF, and the page could never be left. So its script is asked for a sign of
// life first, after a pause: one that hangs right after its wish would still give it.
void PrintToFile(AskingPage& page) {
    constexpr int c_pause = 10;
    if (page.wish || page.printing || page.saving)
        page.Refuse();  // a page could print without end
    if (page.saving) {
        page.saving->showNormal();
        page.saving->raise();
    }
    if (page.printing || page.saving)
        return;
    delete page.wish;  // its sign of life would come from inside this one
    auto* pause = new QTimer(&page);
    pause->setSingleShot(true);
    page.wish = pause;
    // A page without a title has its address for one, with the user's token.
    const QString name = page.title().section('?', 0, 0).left(80).replace('/', ' ') + ".pdf";
    const QPointer<QWindow> owner = page.opener ? page.opener->WindowAround() : page.WindowAround();
    const auto print = [=, &page] {
        page.printing = new QObject(&page);
        page.printToPdf([=, &page, printing = page.printing](const QByteArray& pdf) {
            if (!printing)
                return;
            OfferPdf(page, name, owner, pdf);
            page.EndPrint();
        });
    };
    QObject::connect(pause, &QTimer::timeout, [=, &page, wish = page.wish] {
        page.runJavaScript("0", [=, &page](const QVariant&) {
            if (!wish || page.isLoading())
                return;
            delete wish;
            if (page.IsHeard())
                print();
        });
    });
    // One that has led itself on is printed when the next has come.
    QObject::connect(&page, &QWebEnginePage::loadFinished, pause, [=] { pause->start(c_pause); });
    pause->start(c_pause);
}
