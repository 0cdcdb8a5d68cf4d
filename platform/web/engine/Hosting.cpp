/*
 * Ties a page to its host: passes on links pointed at, navigations and uncaught errors, and
 * swallows the keys that the rules block. Before a form is sent, an injected script describes it
 * in a prompt; TakeForm() keeps that text, and the next MayNavigate() uses it up when it chooses
 * whether the host repeats the request or the browser goes on. Redirections are counted until a
 * page has loaded.
 */
#include "platform/web/engine/Hosting.h"

#include <QApplication>
#include <QKeyEvent>
#include <QWebEngineScript>
#include <QWebEngineScriptCollection>
#include <QWidget>

#include <utility>

#include "platform/display/Keys.h"
#include "platform/web/engine/Values.h"

namespace {

// The browser does not show what a form posts, so the page says it beforehand: "get", "post " with the fields, or
// nothing when they cannot be written as the browser would.
constexpr char c_formQuestion[] = "velmora:form";
// The first listener runs in the capture phase and clears what was noted; the second runs after
// the form's own handlers and describes the form unless they cancelled it. A scripted submit()
// fires no such event, so it is wrapped. A field a holding "x y" gives "post a=x+y".
constexpr char c_formWatch[] = R"((() => {
    const ask = window.prompt.bind(window), submit = HTMLFormElement.prototype.submit;
    const describe = (form, button) => {
        const setting = name => (button?.getAttribute('form' + name) ?? form.getAttribute(name) ?? '').toLowerCase();
        if (setting('method') != 'post')
            return 'get';
        const fields = new URLSearchParams(new FormData(form));
        if (button?.name)
            fields.append(button.name, button.value);
        const text = fields.toString().replace(/(%0D)?%0A/g, '%0D%0A');
        const isUtf8 = (setting('accept-charset') || document.characterSet.toLowerCase()) == 'utf-8';
        const isPlain = !/multipart|plain/.test(setting('enctype')) && button?.type != 'image';
        return isPlain && (isUtf8 || !/%[89A-F]/.test(text)) ? 'post ' + text : '';
    };
    addEventListener('submit', () => ask('velmora:form', ''), true);
    addEventListener('submit', event => event.defaultPrevented || ask('velmora:form', describe(event.target, event.submitter)));
    HTMLFormElement.prototype.submit = function () {
        ask('velmora:form', describe(this));
        submit.call(this);
    };
})();)";

constexpr int c_mostRedirections = 20;

}  // namespace

Hosting::Hosting(QWidget& view, QWebEnginePage& page, Tell tell)
    : QObject(&page), m_view(view), m_tell(std::move(tell)) {
    QWebEngineScript script;
    // This early, and in the page's own world, the script binds prompt and wraps submit() before
    // the page's scripts can use or replace them.
    script.setInjectionPoint(QWebEngineScript::DocumentCreation);
    script.setWorldId(QWebEngineScript::MainWorld);
    script.setSourceCode(QString::fromLatin1(c_formWatch));
    page.scripts().insert(script);
    connect(&page, &QWebEnginePage::linkHovered, this, [this](const QString& link) {
        m_tell([address = TextFromQt(link)](web::PageHost& host) { host.OnLinkPointedAt(address); });
    });
    connect(&page, &QWebEnginePage::loadFinished, this, [this](bool isLoaded) {
        if (isLoaded)
            m_isPosting = false, m_redirections = 0;
    });
    qApp->installEventFilter(this);  // the widget that takes a page's keys is replaced again and again
}

// The browser wants its answer at once and the display never waits: so the answer is no, and the host asks anew.
bool Hosting::MayNavigate(const QUrl& url, QWebEnginePage::NavigationType type) {
    // Taken whatever the kind of navigation, so that an old description does not serve a later
    // form.
    const QString form = std::exchange(m_form, {});
    if (type == QWebEnginePage::NavigationTypeTyped)  // the host's own
        return true;
    web::Request request;
    request.address = TextFromQt(url.toEncoded());
    bool canRepeat = type == QWebEnginePage::NavigationTypeLinkClicked || type == QWebEnginePage::NavigationTypeOther;
    if (type == QWebEnginePage::NavigationTypeRedirect) {
        // The 20th redirection in a row is still held back, the 21st goes on in the browser, as
        // does one that follows a post.
        canRepeat = !m_isPosting && ++m_redirections <= c_mostRedirections;
    } else if (type == QWebEnginePage::NavigationTypeFormSubmitted) {
        // With "post a=1" the host gets a=1 to send again; an empty text leaves the sending to the
        // browser.
        canRepeat = !form.isEmpty();
        m_isPosting = form != "get";
        if (form.startsWith("post "))
            request.form = form.mid(5).toStdString();
    }
    m_tell([=](web::PageHost& host) { canRepeat ? host.OnHeldBack(request) : host.OnLeaving(request.address); });
    return !canRepeat;
}

bool Hosting::TakeForm(const QString& question, const QString& text) {
    if (question != QLatin1String(c_formQuestion))
        return false;
    m_form = text;
    return true;
}

void Hosting::TellError(const QString& message, int line, const QString& source) {
    if (!message.startsWith("Uncaught "))
        return;
    m_tell([text = TextFromQt(message), line, address = TextFromQt(source)](web::PageHost& host) {
        host.OnUncaughtError(text, line, address);
    });
}

bool Hosting::eventFilter(QObject* object, QEvent* event) {
    if (event->type() != QEvent::KeyPress || !object->isWidgetType() ||
        !m_view.isAncestorOf(static_cast<QWidget*>(object)))
        return false;
    const auto& key = *static_cast<QKeyEvent*>(event);
    // Ctrl together with other modifiers, such as Shift, looks in the Ctrl set as well.
    const auto& blocked = key.modifiers() & Qt::ControlModifier ? m_rules.blockedCtrlKeys : m_rules.blockedKeys;
    if (!blocked.contains(display::InputFromKey(key).key))
        return false;
    // Were it left ignored, Qt would still offer the key to the parent widget, although the filter
    // returns true.
    event->accept();
    return true;
}
