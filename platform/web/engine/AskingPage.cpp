#include "platform/web/engine/AskingPage.h"

#include <QCheckBox>
#include <QDeadlineTimer>
#include <QEventLoop>
#include <QGuiApplication>
#include <QLineEdit>
#include <QWebEngineView>
#include <QWindow>

#include <algorithm>
#include <csignal>
#include <utility>

#include "platform/web/engine/FileBox.h"

AskingPage::AskingPage(QWebEngineProfile* profile, QObject* parent) : QWebEnginePage(profile, parent) {
    ++s_there;
    // What was forbidden to one page is not forbidden to the next. One that only renames itself stays the same.
    // Its last words still come unless it was silenced, but offer no silence: that would be the next one's.
    connect(this, &QWebEnginePage::urlChanged, this, [this] {
        if (!isLoading())
            return;
        if (std::exchange(m_isSilenced, false))
            m_waiting.clear();
        m_asked = -static_cast<int>(m_waiting.size());
    });
    connect(this, &QWebEnginePage::renderProcessTerminated, this, [this] {
        delete wish;
        EndPrint();
    });
}

// The browser answers what is still open while it ends the page.
AskingPage::~AskingPage() {
    --s_there;
    delete wish;
    delete printing;
}

// The page's own native window is a child of it.
QWindow* AskingPage::WindowAround() const {
    const QWebEngineView* view = QWebEngineView::forPage(this);
    QWindow* window = view ? view->window()->windowHandle() : nullptr;
    while (window && window->parent())
        window = window->parent();
    return window;
}

bool AskingPage::IsHeard() {
    const QWebEngineView* view = QWebEngineView::forPage(this);
    return (!m_isSilenced && view && view->isVisible()) || Refuse();
}

bool AskingPage::Ask(QDialog& box) {
    if (!IsHeard())
        return false;
    // The main window would cover what all pages wait for.
    box.setWindowFlag(Qt::WindowStaysOnTopHint, opener);
    Introduce(box, opener ? nullptr : WindowAround());
    QEventLoop loop;
    connect(&box, &QDialog::finished, &loop, &QEventLoop::quit);
    m_open.push_back(&box);
    ++s_asking;
    box.show();
    loop.exec();
    --s_asking;
    std::erase(m_open, &box);
    EndIfLeft();
    return box.result() == QDialog::Accepted;
}

void AskingPage::Introduce(QDialog& box, QWindow* owner) {
    if (m_asked++ > 0) {
        auto* silence = new QCheckBox(QStringLiteral("不再显示此页面的提示"));
        connect(silence, &QCheckBox::toggled, this, [this](bool isSilenced) { m_isSilenced = isSilenced; });
        connect(this, &QWebEnginePage::urlChanged, silence, &QWidget::hide);  // it would silence the next page
        box.findChild<QDialogButtonBox*>()->addButton(silence, QDialogButtonBox::ResetRole);  // at the left
    }
    Join(box, owner);
}

// When a window of ours has just closed, none has the keyboard for a moment. Then the next one gets it after all.
void AskingPage::Join(QWidget& window, QWindow* owner) {
    const bool isInFront = QGuiApplication::focusWindow();
    window.setAttribute(Qt::WA_ShowWithoutActivating, !isInFront);  // heard only before the native window is made
    window.winId();
    window.windowHandle()->setTransientParent(owner);
    if (isInFront)
        return;
    const auto takeKeyboard = [&window, moment = QDeadlineTimer(1000)] {
        if (!moment.hasExpired())
            window.activateWindow();
    };
    connect(qApp, &QGuiApplication::focusWindowChanged, &window, takeKeyboard, Qt::SingleShotConnection);
}

// A script that asks on and on would never let the page go elsewhere: it ends with its process.
bool AskingPage::Refuse() {
    constexpr int c_mostInASecond = 200;
    if (!m_second.isValid() || m_second.hasExpired(1000)) {
        m_second.start();
        m_refused = 0;
    }
    if (++m_refused == c_mostInASecond)
        EndProcess();
    return false;
}

void AskingPage::EndProcess() {
    if (renderProcessPid() > 0 && !printing)
        kill(static_cast<pid_t>(renderProcessPid()), SIGKILL);
}

bool AskingPage::IsWithUser() const {
    constexpr int c_onItsWay = 1000;  // to its box, through a busy program
    return wish || printing || saving || !m_open.empty() || (told.isValid() && !told.hasExpired(c_onItsWay));
}

void AskingPage::CloseBoxes() {
    m_waiting.clear();
    m_asked = std::max(m_asked, 0);
    for (QDialog* box : std::vector(m_open))
        box->reject();
}

void AskingPage::ListenAgain() {
    CloseBoxes();
    delete wish;
    saving.clear();
    m_asked = 0;
    m_isSilenced = false;
}

void AskingPage::LeaveView() {
    if (m_open.empty() && !printing)
        return;
    setParent(nullptr);
    if (printing)
        connect(qApp, &QCoreApplication::aboutToQuit, this, [this] { delete this; });
    CloseBoxes();
}

void AskingPage::EndPrint() {
    delete printing;
    EndIfLeft();
}

void AskingPage::EndIfLeft() {
    if (!parent() && m_open.empty() && !printing)
        deleteLater();
}

void AskingPage::ShowAlert(const QString& text) {
    if (m_isSilenced || m_waiting.size() == c_mostWaiting)
        return;
    m_waiting.append(text);
    if (std::exchange(m_isAlerting, true))
        return;
    while (!m_waiting.isEmpty()) {
        TextBox box(m_waiting.takeFirst(), QDialogButtonBox::Ok);
        Ask(box);
    }
    m_isAlerting = false;
}

void AskingPage::javaScriptAlert(const QUrl&, const QString& text) {
    ShowAlert(text);
}

bool AskingPage::javaScriptConfirm(const QUrl&, const QString& text) {
    TextBox box(text, QDialogButtonBox::Ok | QDialogButtonBox::Cancel);
    return Ask(box);
}

bool AskingPage::javaScriptPrompt(const QUrl&, const QString& text, const QString& field, QString* result) {
    TextBox box(text, QDialogButtonBox::Ok | QDialogButtonBox::Cancel);
    auto* edit = new QLineEdit(field);
    static_cast<QVBoxLayout*>(box.layout())->insertWidget(1, edit);
    edit->setFocus();
    const bool isGiven = Ask(box);
    *result = edit->text();
    return isGiven;
}

QStringList AskingPage::chooseFiles(FileSelectionMode mode, const QStringList&, const QStringList&) {
    FileBox box(mode == FileSelectSave ? QFileDialog::AcceptSave : QFileDialog::AcceptOpen);
    if (mode == FileSelectUploadFolder)
        box.setFileMode(QFileDialog::Directory);
    else if (mode != FileSelectSave)
        box.setFileMode(mode == FileSelectOpen ? QFileDialog::ExistingFile : QFileDialog::ExistingFiles);
    return Ask(box) ? box.selectedFiles() : QStringList();
}
