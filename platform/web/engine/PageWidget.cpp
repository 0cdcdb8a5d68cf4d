#include "platform/web/engine/PageWidget.h"

#include <QContextMenuEvent>
#include <QJsonArray>
#include <QJsonDocument>
#include <QMenu>
#include <QMessageBox>
#include <QPushButton>
#include <QNetworkCookie>
#include <QVBoxLayout>
#include <QWebEngineContextMenuRequest>
#include <QWebEngineCookieStore>
#include <QWebEngineLoadingInfo>
#include <QWebEngineNewWindowRequest>
#include <QWebEngineScript>
#include <QWebEngineScriptCollection>
#include <QWebEngineSettings>

#include "platform/web/engine/Browser.h"
#include "platform/web/engine/Values.h"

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

constexpr char c_failure[] =
    R"(<body style="background:#fff;color:#555;font:15px sans-serif;text-align:center;padding-top:120px">)"
    R"(<p style="font-size:20px;color:#333">%1</p><p>%2</p><p><a href="%3" style="color:#ff7836">%4</a></p></body>)";

QString Json(const QJsonArray& values) {
    return QString::fromUtf8(QJsonDocument(values).toJson(QJsonDocument::Compact));
}

class ScriptPage : public QWebEnginePage {
public:
    ScriptPage(QWebEngineProfile* profile, QObject* parent, const PageWidget::Teller& tell)
        : QWebEnginePage(profile, parent), m_tell(tell) {}

protected:
    bool javaScriptPrompt(const QUrl& origin, const QString& message, const QString& text, QString* result) override {
        if (message != QLatin1String(CALL))
            return QWebEnginePage::javaScriptPrompt(origin, message, text, result);
        const QJsonArray call = QJsonDocument::fromJson(text.toUtf8()).array();
        web::Values arguments = ListFromQt(call);
        arguments.erase(arguments.begin(), arguments.begin() + min(2, static_cast<int>(arguments.size())));
        m_tell.call(call.at(0).toInt(), TextFromQt(call.at(1).toString()), arguments);
        return false;
    }
    void javaScriptAlert(const QUrl&, const QString& message) override { Show(message, QMessageBox::Ok); }
    bool javaScriptConfirm(const QUrl&, const QString& message) override {
        return Show(message, QMessageBox::Ok | QMessageBox::Cancel) == QMessageBox::Ok;
    }
    void javaScriptConsoleMessage(JavaScriptConsoleMessageLevel, const QString&, int, const QString&) override {}

private:
    static int Show(const QString& message, QMessageBox::StandardButtons buttons) {
        QMessageBox box(QMessageBox::NoIcon, QStringLiteral("提示"), message, buttons);
        box.setTextFormat(Qt::PlainText);
        box.button(QMessageBox::Ok)->setText(QStringLiteral("确定"));
        if (QAbstractButton* cancel = box.button(QMessageBox::Cancel))
            cancel->setText(QStringLiteral("取消"));
        return box.exec();
    }

    const PageWidget::Teller& m_tell;
};

// Text and links have a menu, the page itself has none.
class View : public QWebEngineView {
protected:
    void contextMenuEvent(QContextMenuEvent* event) override {
        const QWebEngineContextMenuRequest* request = lastContextMenuRequest();
        if (!request)
            return;
        auto* menu = new QMenu(this);
        menu->setAttribute(Qt::WA_DeleteOnClose);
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
            menu->popup(event->globalPos());
    }
};

// What a page opens beside itself is a plain window of the browser.
void OpenWindow(QWebEngineNewWindowRequest& request, QWidget* owner) {
    auto* window = new View;
    QObject::connect(owner, &QObject::destroyed, window, [window] { delete window; });
    window->setAttribute(Qt::WA_DeleteOnClose);
    window->setPage(new QWebEnginePage(owner->findChild<QWebEngineView*>()->page()->profile(), window));
    window->resize(request.requestedGeometry().isEmpty() ? QSize(1000, 700) : request.requestedGeometry().size());
    QObject::connect(window, &QWebEngineView::titleChanged, window, &QWidget::setWindowTitle);
    QObject::connect(window->page(), &QWebEnginePage::windowCloseRequested, window, &QWidget::close);
    request.openIn(window->page());
    window->show();
}

}  // namespace

PageWidget::PageWidget(Browser& browser, const web::PageSettings& settings, Teller tell)
    : m_tell(std::move(tell)), m_view(new View), m_page(new ScriptPage(browser.Profile(), m_view, m_tell)) {
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(m_view);
    setFocusProxy(m_view);
    const COLORREF color = settings.background;
    m_page->setBackgroundColor(QColor(GetRValue(color), GetGValue(color), GetBValue(color)));
    m_page->settings()->setAttribute(QWebEngineSettings::ErrorPageEnabled, false);
    AddScripts(settings);
    Connect();
    m_view->setPage(m_page);
}

// The page ends before anything it tells.
PageWidget::~PageWidget() {
    delete m_view;
}

void PageWidget::AddScripts(const web::PageSettings& settings) {
    QJsonArray names;
    for (const CString& name : settings.functions)
        names.append(TextToQt(name));
    QWebEngineScript script;
    script.setInjectionPoint(QWebEngineScript::DocumentCreation);
    script.setWorldId(QWebEngineScript::MainWorld);
    script.setRunsOnSubFrames(true);
    script.setSourceCode(QString::fromLatin1(c_bridge).replace("%1", Json(names)) + TextToQt(settings.script));
    m_page->scripts().insert(script);
}

void PageWidget::Connect() {
    connect(m_page, &QWebEnginePage::loadingChanged, this, [this](const QWebEngineLoadingInfo& loading) {
        switch (loading.status()) {
            case QWebEngineLoadingInfo::LoadStartedStatus:
                m_tell.event([](web::PageEvents& events) { events.OnLoadStarted(); });
                break;
            case QWebEngineLoadingInfo::LoadSucceededStatus:
                m_tell.event([](web::PageEvents& events) { events.OnLoaded(); });
                break;
            case QWebEngineLoadingInfo::LoadFailedStatus:
                ShowFailure(loading.url(), loading.errorString());
                break;
            default:
                break;
        }
    });
    connect(m_page, &QWebEnginePage::urlChanged, this,
            [this](const QUrl& url) { m_tell.address(TextFromQt(QString::fromLatin1(url.toEncoded()))); });
    connect(m_page, &QWebEnginePage::titleChanged, this, [this](const QString& title) {
        m_tell.event([text = TextFromQt(title)](web::PageEvents& events) { events.OnTitleChanged(text); });
    });
    connect(m_page, &QWebEnginePage::windowCloseRequested, this,
            [this] { m_tell.event([](web::PageEvents& events) { events.OnMayClose(); }); });
    connect(m_page, &QWebEnginePage::newWindowRequested, this,
            [this](QWebEngineNewWindowRequest& request) { OpenWindow(request, this); });
}

void PageWidget::ShowFailure(const QUrl& address, const QString& reason) {
    const QString text = QString::fromLatin1(c_failure).arg(
        QStringLiteral("页面打不开"), QStringLiteral("请检查网络后重试"),
        QString::fromLatin1(address.toEncoded()).toHtmlEscaped(), QStringLiteral("重新加载"));
    m_page->setHtml(text, address);
    m_tell.event([text = TextFromQt(reason)](web::PageEvents& events) { events.OnLoadFailed(text); });
}

void PageWidget::Load(const CString& address) {
    m_page->load(QUrl::fromUserInput(TextToQt(address)));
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

void PageWidget::Answer(int id, const web::Value& answer) {
    const QString values = Json({ValueToQt(answer)});
    m_page->runJavaScript(QString::fromLatin1(c_answer).replace("%1", QString::number(id)).replace("%2", values));
}
