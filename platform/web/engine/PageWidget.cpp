#include "platform/web/engine/PageWidget.h"

#include <QContextMenuEvent>
#include <QDir>
#include <QElapsedTimer>
#include <QGridLayout>
#include <QGuiApplication>
#include <QJsonArray>
#include <QJsonDocument>
#include <QMenu>
#include <QNetworkCookie>
#include <QPointer>
#include <QWebEngineContextMenuRequest>
#include <QWebEngineCookieStore>
#include <QWebEngineHistory>
#include <QWebEngineHttpRequest>
#include <QWebEngineLoadingInfo>
#include <QWebEngineNewWindowRequest>
#include <QWebEngineProfile>
#include <QWebEngineScript>
#include <QWebEngineScriptCollection>
#include <QWebEngineSettings>

#include <algorithm>
#include <utility>

#include "platform/system/Paths.h"
#include "platform/web/engine/Downloads.h"
#include "platform/web/engine/Values.h"
#include "platform/web/engine/Words.h"

namespace {

// Scripts reach the program by a question that is answered with nothing, at once; what it returns comes later.
constexpr char CALL[] = "velmora:call";
constexpr char c_bridge[] = R"((() => {
    const ask = window.prompt.bind(window), root = window.top;
    let waiting;
    try {
        waiting = root.velmoraCalls ??= new Map();
    } catch {
        return;  // a frame of another site
    }
    for (const name of %1) {
        const path = name.split('.'), last = path.pop();
        let owner = window;
        for (const part of path)
            owner = owner[part] ??= {};
        owner[last] = (...values) => new Promise(done => {
            const id = (waiting.last ?? 0) + 1;
            waiting.last = id;
            waiting.set(id, done);
            ask('velmora:call', JSON.stringify([id, name, ...values]));
        });
    }
})();)";
constexpr char c_answer[] = "velmoraCalls.get(%1)?.(%2[0]); velmoraCalls.delete(%1);";

// The browser lets pages write to the clipboard by this function at any time, or never. So it takes the older way,
// which is open for a moment after the user has pressed something.
constexpr char c_copying[] = R"(
if (navigator.clipboard)
    navigator.clipboard.writeText = async text => {
        const give = event => {
            event.clipboardData.setData('text/plain', text);
            event.preventDefault();
            event.stopImmediatePropagation();
        };
        addEventListener('copy', give, true);
        const isCopied = document.execCommand('copy');
        removeEventListener('copy', give, true);
        if (!isCopied)
            throw new DOMException('Write permission denied.', 'NotAllowedError');
    };)";

// The browser holds the picture of the page before until the new one has painted, whatever it says of the loading.
constexpr char c_painted[] = "velmora:painted";
constexpr char c_tellPainted[] = R"({
    const tell = () => console.debug('%1%2');
    new PerformanceObserver((entries, observer) => {
        observer.disconnect();
        tell();
    }).observe({type: 'paint', buffered: true});
    if (window.length)
        setTimeout(tell, %3);  // what stands in frames is no paint of the page
})";

constexpr char c_failure[] =
    R"(<body style="background:#121212;color:#b0b0b0;font:15px sans-serif;text-align:center;padding-top:120px">)"
    R"(<p style="font-size:20px;color:#ddd">%1</p><p>%2</p><p><a href="%3" style="color:#5b8fe0">%4</a></p></body>)";

constexpr int c_patience = 2000;    // with a script that does not answer
constexpr int c_longestHeld = 600;  // the picture of the page before, after the new one has come

QString Json(const QJsonArray& values) {
    return QString::fromUtf8(QJsonDocument(values).toJson(QJsonDocument::Compact));
}

bool IsWebAddress(const QUrl& url) {
    return url.scheme() == "http" || url.scheme() == "https";
}

bool IsInstalledPage(const QUrl& url) {
    const QString folder = TextToQt(paths::InstallationFolder()), file = QDir::cleanPath(url.toLocalFile());
    return file.startsWith(folder) && (file.endsWith(".html") || file.endsWith(".htm"));
}

// Addresses come from servers and from pages, too. Others would run a script in the page that is shown, show the user's
// files or end the browser.
bool MayOpen(const QUrl& url) {
    return url.isLocalFile() ? IsInstalledPage(url) : IsWebAddress(url) || url == QUrl("about:blank");
}

// Nobody on the way can have written the page.
bool IsSafe(const QUrl& url) {
    return url.scheme() == "https" ||
           (url.scheme() == "http" && (url.host() == "127.0.0.1" || url.host() == "::1" || url.host() == "localhost"));
}
constexpr char c_isTrusted[] =
    R"(%1.some(host => host == location.protocol || (host == location.hostname.replace(/[[\]]/g, '') &&
    (location.protocol == 'https:' || host == '127.0.0.1' || host == '::1' || host == 'localhost'))))";

// No page starts another program by a link.
void RefuseForeignProtocols(QWebEnginePage& page) {
    page.settings()->setUnknownUrlSchemePolicy(QWebEngineSettings::DisallowUnknownUrlSchemes);
}

class ScriptPage : public AskingPage {
public:
    ScriptPage(QWebEngineProfile* profile, QObject* parent, const web::PageSettings& settings,
               const PageWidget::Teller& tell)
        : AskingPage(profile, parent), m_settings(settings), m_tell(tell) {}

    Hosting* hosting = nullptr;
    std::function<void(int load)> painted;
    bool isRenewed = false;  // its history is a copy

    void triggerAction(WebAction action, bool isChecked) override {
        m_ownStep = -1;  // it may be stopped, or led elsewhere
        AskingPage::triggerAction(action, isChecked);
    }

    void Answer(int id, const web::Value& answer) {
        const QString values = Json({ValueToQt(answer)});
        runJavaScript(QString::fromLatin1(c_answer).replace("%1", QString::number(id)).replace("%2", values));
    }

private:
    // What a page says beyond that in one second is dropped: the program has other things to do.
    bool MaySpeak() {
        constexpr int c_mostInASecond = 100;
        if (!m_second.isValid() || m_second.hasExpired(1000)) {
            m_second.start();
            m_said = 0;
        }
        return ++m_said <= c_mostInASecond;
    }

    // When a page leads back to a notice in a copied history, the browser ends, and the program with it. The program
    // itself may, but the request does not tell who asks: so the program takes each such step anew, a moment later.
    bool MayStepTo(const QUrl& notice, int ownStep) {
        int index = history()->currentItemIndex();  // the notice's, unless the page has just gone to a place in itself
        while (index >= 0 && history()->itemAt(index).url() != notice)
            --index;
        if (index >= 0 && index != ownStep)
            QTimer::singleShot(0, this, [this, index, before = requestedUrl()] {
                if (requestedUrl() != before)
                    return;  // the program loads another page
                m_ownStep = index;
                history()->goToItem(history()->itemAt(index));
            });
        return index >= 0 && index == ownStep;
    }

protected:
    bool acceptNavigationRequest(const QUrl& url, NavigationType type, bool isMainFrame) override {
        const bool isOwnText = url.scheme() == "data";
        const int ownStep = isMainFrame ? std::exchange(m_ownStep, -1) : -1;
        if (signalsBlocked())  // a page that is renewed loads by itself, and would post its form again
            return false;
        if (url.isLocalFile() && !IsInstalledPage(url))
            return false;
        if (isRenewed && isOwnText && isMainFrame && type == NavigationTypeBackForward)
            return MayStepTo(url, ownStep);
        if (!isOwnText && m_settings.mayNavigate && !m_settings.mayNavigate(TextFromQt(url.toEncoded())))
            return false;
        return isOwnText || !hosting || !isMainFrame || hosting->MayNavigate(url, type);
    }
    bool javaScriptPrompt(const QUrl& origin, const QString& message, const QString& text, QString* result) override {
        if (hosting && hosting->TakeForm(message, text))
            return false;
        if (message != QLatin1String(CALL))
            return MayAsk() && AskingPage::javaScriptPrompt(origin, message, text, result);
        if (!IsTrusted(origin) || !MaySpeak())
            return false;
        const QJsonArray call = QJsonDocument::fromJson(text.toUtf8()).array();
        const CString function = TextFromQt(call.at(1).toString());
        if (std::ranges::count(m_settings.functions, function) == 0)
            return false;
        web::Values arguments = ListFromQt(call);
        arguments.erase(arguments.begin(), arguments.begin() + 2);
        m_tell.call(function, arguments, [page = QPointer(this), id = call.at(0).toInt()](const web::Value& answer) {
            if (page)
                page->Answer(id, answer);
        });
        return false;
    }
    // The program is asked first, and the script goes on: waiting here would stop every other page.
    void javaScriptAlert(const QUrl&, const QString& message) override {
        if (IsSilenced())
            return void(Refuse());
        told.start();
        if (MaySpeak() && m_tell.alert)
            m_tell.alert(TextFromQt(message));
        else if (!m_tell.alert)
            QTimer::singleShot(0, this, [=, this] { ShowAlert(message); });
    }
    bool javaScriptConfirm(const QUrl& origin, const QString& message) override {
        if (m_ownStep >= 0 && message == QCoreApplication::translate("QWebEnginePage", Words::c_mayLeave))
            return true;  // the user has said so before the step was refused
        return MayAsk() && AskingPage::javaScriptConfirm(origin, message);
    }
    void javaScriptConsoleMessage(JavaScriptConsoleMessageLevel level, const QString& message, int line,
                                  const QString& source) override {
        if (message.startsWith(QLatin1String(c_painted)))
            return painted(message.mid(static_cast<int>(std::size(c_painted)) - 1).toInt());
        if (level != ErrorMessageLevel || !MaySpeak())
            return;
        m_tell.event([text = TextFromQt(message), line](web::PageEvents& e) { e.OnScriptError(text, line); });
        if (hosting)
            hosting->TellError(message, line, source);
    }

private:
    bool MayAsk() const { return !hosting || hosting->MayAsk(); }
    bool IsTrusted(const QUrl& origin) const {
        const auto& hosts = m_settings.trustedHosts;
        if (hosts && origin.isLocalFile())
            return std::ranges::count(*hosts, CString(web::c_localFiles)) > 0;
        return !hosts || (IsSafe(origin) && std::ranges::count(*hosts, TextFromQt(origin.host())) > 0);
    }

    const web::PageSettings m_settings;
    const PageWidget::Teller m_tell;  // it may outlive its widget
    QElapsedTimer m_second;
    int m_said = 0;
    int m_ownStep = -1;  // the item to which the program is on its way
};

// Text and links have a menu, the page itself has none.
class View : public QWebEngineView {
public:
    ~View() override { static_cast<AskingPage*>(page())->LeaveView(); }

    std::function<void(POINT screen)> menuWanted;  // set: somebody else decides

    void ShowMenu(const QPoint& screen) {
        const QWebEngineContextMenuRequest* request = m_request;
        if (!request)
            return;
        auto* menu = new QMenu(this);
        menu->setAttribute(Qt::WA_DeleteOnClose);
        connect(request, &QObject::destroyed, menu, &QWidget::close);
        const auto add = [&](bool useful, const QString& text, QWebEnginePage::WebAction action) {
            if (useful)
                connect(menu->addAction(text), &QAction::triggered, this, [=, this] { triggerPageAction(action); });
        };
        const bool hasText = !request->selectedText().isEmpty(), isField = request->isContentEditable();
        add(isField && hasText, QStringLiteral("剪切"), QWebEnginePage::Cut);
        add(hasText, QStringLiteral("复制"), QWebEnginePage::Copy);
        add(isField, QStringLiteral("粘贴"), QWebEnginePage::Paste);
        add(isField, QStringLiteral("全选"), QWebEnginePage::SelectAll);
        add(!request->linkUrl().isEmpty(), QStringLiteral("复制链接地址"), QWebEnginePage::CopyLinkToClipboard);
        add(request->mediaType() == QWebEngineContextMenuRequest::MediaTypeImage, QStringLiteral("复制图片"),
            QWebEnginePage::CopyImageToClipboard);
        if (menu->isEmpty())
            delete menu;
        else
            menu->popup(screen);
    }

protected:
    void contextMenuEvent(QContextMenuEvent* event) override {
        m_request = lastContextMenuRequest();
        if (menuWanted)
            menuWanted({event->globalX(), event->globalY()});
        else
            ShowMenu(event->globalPos());
    }

private:
    QPointer<QWebEngineContextMenuRequest> m_request;  // ends when the page is renewed
};

int StatusOf(const QWebEngineLoadingInfo& loading) {
    return loading.errorCode() >= 100 ? loading.errorCode() : 0;  // the browser's own codes are negative
}

}  // namespace

PageWidget::PageWidget(QWebEngineProfile* profile, const web::PageSettings& settings, Teller tell)
    : m_settings(settings),
      m_tell(std::move(tell)),
      m_view(new View),
      m_page(new ScriptPage(profile, m_view, settings, m_tell)),
      m_cover(new QLabel) {
    auto* layout = new QGridLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(m_view, 0, 0);
    layout->addWidget(m_cover, 0, 0);
    m_cover->hide();
    setFocusProxy(m_view);
    const COLORREF color = settings.background;
    const QColor background(GetRValue(color), GetGValue(color), GetBValue(color));
    m_page->setBackgroundColor(background);
    m_cover->setAlignment(Qt::AlignCenter);
    m_cover->setStyleSheet(QStringLiteral("background:%1;color:#808080;font-size:15px").arg(background.name()));
    m_page->settings()->setAttribute(QWebEngineSettings::ErrorPageEnabled, false);
    RefuseForeignProtocols(*m_page);
    if (!settings.contextMenu)
        m_view->setContextMenuPolicy(Qt::PreventContextMenu);
    static_cast<ScriptPage*>(m_page)->painted = [self = QPointer(this)](int load) {
        if (self)
            self->NotePaint(load);
    };
    AddScripts();
    Connect();
    m_view->setPage(m_page);
}

// The page ends before anything it tells.
PageWidget::~PageWidget() {
    m_next = nullptr;
    delete std::exchange(static_cast<ScriptPage*>(m_page)->hosting, nullptr);  // it knows the view
    delete m_view;
}

// A page below another one has nothing to paint. When its window comes back, Qt would look at the picture that it
// showed last, which may have gone with the page's process.
void PageWidget::showEvent(QShowEvent*) {
    update();
}

// A question left behind would hold all other pages. A page that only gets another native window is shown again at
// once.
void PageWidget::hideEvent(QHideEvent*) {
    QTimer::singleShot(0, this, [this] {
        if (isVisible())
            return;
        m_page->CloseBoxes();
        EndIfHanging(2);
    });
}

// A script without end would keep the page black, and a processor busy, for as long as the program runs.
void PageWidget::EndIfHanging(int tries) {
    const std::shared_ptr<bool> isAnswered = AskForLife();
    QTimer::singleShot(c_patience, this, [=, this] {
        if (*isAnswered || AskingPage::IsAnyAsking())
            return;
        if (m_page->printing)  // a long page answers nothing
            EndIfHanging(2);
        else
            tries > 1 ? EndIfHanging(tries - 1) : m_page->EndProcess();  // the first may have gone to the page before
    });
}

std::shared_ptr<bool> PageWidget::AskForLife(std::function<void()> then) {
    const auto isAnswered = std::make_shared<bool>(m_page->renderProcessPid() == 0);
    if (!*isAnswered)
        m_page->runJavaScript("0", [isAnswered, then](const QVariant&) {
            *isAnswered = true;
            if (then)
                then();
        });
    return isAnswered;
}

void PageWidget::AddScripts() {
    QJsonArray names;
    for (const CString& name : m_settings.functions)
        names.append(TextToQt(name));
    QWebEngineScript script;
    script.setInjectionPoint(QWebEngineScript::DocumentCreation);
    script.setWorldId(QWebEngineScript::MainWorld);
    script.setRunsOnSubFrames(true);
    QString source = QString::fromLatin1(c_bridge).replace("%1", Json(names)) + TextToQt(m_settings.script);
    if (m_settings.trustedHosts) {
        QJsonArray hosts;
        for (const CString& host : *m_settings.trustedHosts)
            hosts.append(TextToQt(host));
        source = "if (" + QString::fromLatin1(c_isTrusted).replace("%1", Json(hosts)) + ") {\n" + source + "\n}";
    }
    script.setSourceCode(c_copying + source);
    m_page->scripts().insert(script);
}

void PageWidget::Connect() {
    m_closing.setSingleShot(true);
    connect(&m_closing, &QTimer::timeout, this, &PageWidget::CloseWhenDone);
    m_patience.setSingleShot(true);
    connect(&m_patience, &QTimer::timeout, this, [this] {
        if (m_page->printing || m_page->signalsBlocked())
            return m_patience.start(100);
        if (m_next && !*m_isAlive && !AskingPage::IsAnyAsking()) {
            *m_isAlive = true;  // asked once
            m_patience.start(c_patience);
            return m_page->EndProcess();
        }
        if (const auto next = std::exchange(m_next, nullptr))
            next();
    });
    connect(m_page, &QWebEnginePage::loadingChanged, this, [this](const QWebEngineLoadingInfo& loading) {
        if (loading.status() != QWebEngineLoadingInfo::LoadStartedStatus) {
            m_coming = nullptr;
            if (m_next)
                return GoOn();
            UncoverAfter(c_longestHeld);  // nothing may be painted
        }
        switch (loading.status()) {
            case QWebEngineLoadingInfo::LoadStartedStatus:
                NoteStart(loading.url());
                TellLoading([](web::PageEvents& events) { events.OnLoadStarted(); });
                break;
            case QWebEngineLoadingInfo::LoadSucceededStatus:
                m_page->setBackgroundColor(Qt::white);  // pages that set none are written for that
                TellAsked(m_page->url(), here);
                TellLoading([](web::PageEvents& events) { events.OnLoaded(); });
                break;
            case QWebEngineLoadingInfo::LoadFailedStatus:
                if (IsWebAddress(loading.url()) || loading.url().isLocalFile())
                    ShowFailure(loading.url(), loading.errorString(), StatusOf(loading));
                break;
            case QWebEngineLoadingInfo::LoadStoppedStatus:
                TellAsked(m_page->url(), here);
                break;
            default:
                break;
        }
        TellHistory();
    });
    connect(m_page, &QWebEnginePage::loadProgress, this, [this](int percent) {
        if (percent > 0 && !m_next)
            m_cover->isHidden() ? TellAsked(m_started, here) : AwaitPaint();
        TellLoading([=](web::PageEvents& events) { events.OnProgress(percent); });
    });
    connect(m_page, &QWebEnginePage::urlChanged, this, &PageWidget::TellHistory);
    connect(m_page, &QWebEnginePage::renderProcessTerminated, this, [this] {
        const bool hasKeyboard = hasFocus();
        m_page->CloseBoxes();
        m_page->blockSignals(true);  // until it is renewed
        // Not from inside the signal: the browser is still clearing up.
        QTimer::singleShot(0, this, [=, this] {
            if (!AskingPage::IsAnyAsking())  // else a script may still wait in the old frame
                Renew();
            if (hasKeyboard)
                setFocus();
            // Behind what the browser tells of that.
            QTimer::singleShot(0, this, [this] {
                m_page->blockSignals(false);
                const auto coming = std::exchange(m_coming, nullptr);  // it was the process of the page before
                m_next ? GoOn() : coming ? coming() : ShowFailure(m_page->url(), web::c_crashed, 0);
            });
        });
    });
    connect(m_page, &QWebEnginePage::urlChanged, this, [this](const QUrl& url) {
        m_tell.address(TextFromQt(QString::fromLatin1(url.toEncoded())));
        if (m_cover->isHidden())  // else the browser may name one of which nothing has come
            TellAsked(url, here);
    });
    connect(m_page, &QWebEnginePage::titleChanged, this, [this](const QString& title) {
        m_tell.event([text = TextFromQt(title)](web::PageEvents& events) { events.OnTitleChanged(text); });
    });
    // As camera, place and notices. Without an answer the page would wait for ever.
    connect(m_page, &QWebEnginePage::featurePermissionRequested, m_page,
            [page = m_page](const QUrl& origin, QWebEnginePage::Feature feature) {
                page->setFeaturePermission(origin, feature, QWebEnginePage::PermissionDeniedByUser);
            });
    connect(m_view, &QWebEngineView::printRequested, m_page, [page = m_page] { PrintToFile(*page); });
    connect(m_page, &QWebEnginePage::windowCloseRequested, this, &PageWidget::CloseWhenDone);
    connect(m_page, &QWebEnginePage::newWindowRequested, this, [this](QWebEngineNewWindowRequest& request) {
        const CString address = TextFromQt(request.requestedUrl().toEncoded());
        if (!request.isUserInitiated())  // a page could open windows without end
            return;
        if (!m_settings.tellNewWindows || request.requestedUrl().scheme() == "about")  // a script writes that one
            OpenWindow(request);
        else if (IsWebAddress(request.requestedUrl()))
            m_tell.event([=](web::PageEvents& events) { events.OnNewWindow(address); });
    });
}

// A window of its own, with all that this one has. What it calls goes to the same owner, who hears nothing else of it.
void PageWidget::OpenWindow(QWebEngineNewWindowRequest& request) {
    Teller tell;
    tell.event = [](const auto&) {};
    tell.address = [](const CString&) {};
    tell.asked = [](int, const CString&, Standing) {};
    tell.call = m_tell.call;
    web::PageSettings settings = m_settings;
    settings.background = 0xFFFFFF;   // a page of any site, made for that
    settings.tellNewWindows = false;  // nobody would hear it
    auto* window = new PageWidget(m_page->profile(), settings, tell);
    window->m_first = m_first;
    window->m_page->opener = m_first->m_page;
    connect(m_first, &QObject::destroyed, window, [window] { delete window; });
    window->setAttribute(Qt::WA_DeleteOnClose);
    window->resize(request.requestedGeometry().isEmpty() ? QSize(1000, 700) : request.requestedGeometry().size());
    connect(window->m_page, &QWebEnginePage::titleChanged, window, &QWidget::setWindowTitle);
    // For a window that only a script writes the browser makes no settings, and crashes when it paints that.
    window->m_page->runJavaScript("0");
    request.openIn(window->m_page);
    QWebEngineSettings& own = *window->m_page->settings();
    own.setAttribute(QWebEngineSettings::ErrorPageEnabled, own.testAttribute(QWebEngineSettings::ErrorPageEnabled));
    // A link that only runs a script asks for such a window, too, but the browser leads that one: nobody can write it.
    QTimer::singleShot(0, window, [window, mustBeWritten = m_settings.tellNewWindows] {
        if (mustBeWritten && window->m_page->requestedUrl() != window->m_page->url())
            return void(window->close());
        AskingPage::Join(*window, nullptr);
        window->show();
    });
}

// Pages tell something, or print, and close themselves in one go. What the program shows in their place would take the
// keyboard from another program that is in front.
void PageWidget::CloseWhenDone() {
    if (m_page->IsWithUser() || (m_first == this && !QGuiApplication::focusWindow()))
        m_closing.start(100);
    else if (m_first != this)
        close();
    else
        m_tell.event([](web::PageEvents& events) { events.OnMayClose(); });
}

// By a call of its own. One that has told nothing goes at once, also when another program is in front.
void PageWidget::CloseWhenHeard() {
    m_page->IsWithUser() ? CloseWhenDone() : m_tell.event([](web::PageEvents& events) { events.OnMayClose(); });
}

void PageWidget::TellHistory() {
    const bool back = m_page->history()->canGoBack(), forward = m_page->history()->canGoForward();
    m_tell.event([=](web::PageEvents& events) { events.OnHistoryChanged(back, forward); });
}

// A link leads elsewhere, and the page that is read stays until that has come. But the one in our notice asks again for
// what has failed.
void PageWidget::NoteStart(const QUrl& address) {
    const bool wasNotice = std::exchange(m_isNotice, address.scheme() == "data");
    if (m_isNotice)
        return;
    m_isOwn = std::exchange(m_isStarting, false) || (wasNotice && m_isOwn && address == m_started);
    m_started = address;
    if (!m_isOwn)
        TellAsked(address, givenUp);
}

// While the page before is being left, what it does is no answer to what was asked for last.
void PageWidget::TellAsked(const QUrl& address, Standing standing) {
    if (!m_next && !m_isNotice)
        m_tell.asked(m_load, TextFromQt(QString::fromLatin1(address.toEncoded())), standing);
}

void PageWidget::TellLoading(std::function<void(web::PageEvents&)> event) {
    if (!m_isNotice)
        m_tell.event(std::move(event));
}

void PageWidget::ShowFailure(const QUrl& address, const QString& reason, int status) {
    delete m_page->wish;  // the notice is not what was to be printed
    const QString text = QString::fromLatin1(c_failure).arg(
        QStringLiteral("页面打不开"), QStringLiteral("请检查网络后重试"),
        QString::fromLatin1(address.toEncoded()).toHtmlEscaped(), QStringLiteral("重新加载"));
    const bool mayComeYet = m_isOwn && reason != web::c_crashed && (status == 0 || status >= 500);
    TellAsked(address, mayComeYet ? missing : givenUp);
    m_page->setHtml(text, address);
    m_tell.event([text = TextFromQt(reason), status](web::PageEvents& events) { events.OnLoadFailed(text, status); });
}

void PageWidget::SetHost(Hosting::Tell tell, std::function<void(POINT screen)> menuWanted) {
    m_hosting = new Hosting(*m_view, *m_page, std::move(tell));
    static_cast<ScriptPage*>(m_page)->hosting = m_hosting;
    static_cast<View*>(m_view)->menuWanted = std::move(menuWanted);
}

void PageWidget::SetRules(const web::PageRules& rules) {
    if (m_hosting)
        m_hosting->SetRules(rules);
}

void PageWidget::ShowMenu(POINT screen) {
    static_cast<View*>(m_view)->ShowMenu({screen.x, screen.y});
}

// Of two pages that load at once the browser tells one end only. When that is the first one's, nobody hears that the
// second has come, or has not. So the first is stopped and awaited, unless its script hangs. Our own notice has no
// script, but after a crash it waits for a new process.
void PageWidget::LeaveThen(std::function<void()> go) {
    const bool isLoading = m_page->isLoading();
    m_next = std::move(go);
    if (m_page->signalsBlocked())
        return;  // it goes on by itself once it is renewed
    m_isAlive = AskForLife([this, self = QPointer(this)] {
        if (self && m_next && !m_page->isLoading())
            GoOn();
    });
    if (*m_isAlive && !isLoading)
        return std::exchange(m_next, nullptr)();
    m_patience.start(m_isNotice && isLoading ? 20000 : c_patience);
    if (isLoading && !m_page->printing)
        m_page->triggerAction(QWebEnginePage::Stop);
}

// Soon: not from inside a signal of the browser.
void PageWidget::GoOn() {
    *m_isAlive = true;
    m_patience.start(0);
}

// The browser keeps its line to a frame, by which our functions get there, under the frame's place in memory until the
// process ends. If something is loaded into that frame afterwards, the dead line is kept again, for ever, and the next
// frame at this place gets it.
void PageWidget::Renew() {
    const bool isVisible = m_page->isVisible();
    m_page->setVisible(false);  // else it may not be discarded
    m_page->setLifecycleState(QWebEnginePage::LifecycleState::Discarded);
    m_page->setLifecycleState(QWebEnginePage::LifecycleState::Active);
    m_page->setVisible(isVisible);
    static_cast<ScriptPage*>(m_page)->isRenewed = true;
    m_page->triggerAction(QWebEnginePage::Stop);
}

// What stood here before would be taken for what was asked for. A page that comes at once needs no words.
void PageWidget::CoverUntilPainted() {
    constexpr int c_soon = 300;
    m_cover->clear();
    m_cover->show();
    QTimer::singleShot(c_soon, m_cover, [this] { m_cover->setText(QStringLiteral("正在加载")); });
}

void PageWidget::AwaitPaint() {
    const QString script = QString::fromLatin1(c_tellPainted).arg(c_painted).arg(m_load).arg(c_longestHeld);
    m_page->runJavaScript(script, QWebEngineScript::ApplicationWorld);
}

void PageWidget::NotePaint(int load) {
    constexpr int c_onItsWay = 100;  // to the screen
    if (load != m_load || m_next || m_cover->isHidden())
        return;
    TellAsked(m_page->url(), here);
    UncoverAfter(c_onItsWay);
}

void PageWidget::UncoverAfter(int milliseconds) {
    QTimer::singleShot(milliseconds, this, [this, load = m_load] {
        if (load == m_load)
            m_cover->hide();
    });
}

void PageWidget::Refuse(const CString& address) {
    m_tell.asked(m_load, address, givenUp);
    m_tell.event([](web::PageEvents& events) { events.OnLoadFailed("refused", 0); });
}

void PageWidget::Load(const web::Request& wanted, int load) {
    const QUrl address = QUrl::fromUserInput(TextToQt(wanted.address));
    m_load = load;
    if (!MayOpen(address))
        return Refuse(wanted.address);
    // Another place in the page that is here comes without a load.
    const auto isHere = [=, this] { return address.matches(m_page->url(), QUrl::RemoveFragment); };
    if (!isHere())
        CoverUntilPainted();
    QWebEngineHttpRequest request(address);
    if (wanted.form) {
        request.setMethod(QWebEngineHttpRequest::Post);
        request.setPostData(QByteArray::fromStdString(*wanted.form));
        request.setHeader("Content-Type", "application/x-www-form-urlencoded");
    }
    for (const CString& header : wanted.headers) {
        const QString line = TextToQt(header);
        request.setHeader(line.section(':', 0, 0).trimmed().toUtf8(), line.section(':', 1).trimmed().toUtf8());
    }
    LeaveThen([=, this, isPosting = wanted.form.has_value()] {
        if (m_hosting)
            m_hosting->SetPosting(isPosting);
        if (isHere())
            m_cover->hide();
        if (!isPosting)
            m_coming = [=, this] { m_isStarting = true, m_page->load(request); };
        m_started = address;  // said again when it begins; but over a page that hangs the browser does not tell that
        m_isStarting = true;
        m_page->load(request);
    });
}

void PageWidget::Do(QWebEnginePage::WebAction action) {
    ListenAgain();
    if (m_next && action == QWebEnginePage::Reload)
        return;  // what is about to come is new
    if (action == QWebEnginePage::Stop) {
        m_next = nullptr;
        if (m_page->printing)
            return;
    }
    const bool leaves = action != QWebEnginePage::Stop && action != QWebEnginePage::RequestClose;
    // A page that has not come yet would be forgotten by stopping, and another one reloaded.
    const bool isShown = m_page->url() == m_page->requestedUrl();
    const auto act = [=, this] { m_page->triggerAction(action); };
    leaves && (isShown || m_page->printing) ? LeaveThen(act) : act();
}

void PageWidget::ShowAlert(const CString& text) {
    m_page->ShowAlert(TextToQt(text));
}

void PageWidget::RunScript(const CString& script, std::function<void(const web::Value&)> answer) {
    m_page->runJavaScript(TextToQt(script), QWebEngineScript::MainWorld,
                          [answer](const QVariant& result) { answer(ValueFromQt(QJsonValue::fromVariant(result))); });
}

void PageWidget::SetCookie(const CString& address, const web::Cookie& cookie) {
    QNetworkCookie made(TextToQt(cookie.name).toUtf8(), TextToQt(cookie.value).toUtf8());
    made.setDomain(TextToQt(cookie.domain));
    made.setPath(TextToQt(cookie.path));
    if (cookie.expiryYear)
        made.setExpirationDate(QDateTime(QDate(cookie.expiryYear, 1, 1), QTime(0, 0)));
    m_page->profile()->cookieStore()->setCookie(made, QUrl(TextToQt(address)));
}
