#include "platform/web/engine/AskingPage.h"

#include <QCheckBox>
#include <QDialog>
#include <QDialogButtonBox>
#include <QEventLoop>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QVBoxLayout>
#include <QWebEngineView>
#include <QWindow>

#include <csignal>

#include "platform/web/engine/FileBox.h"

namespace {

class TextBox : public QDialog {
public:
    TextBox(const QString& text, QDialogButtonBox::StandardButtons choices) {
        setWindowTitle(QStringLiteral("提示"));
        setPalette(QPalette(palette().color(QPalette::Button), Qt::white));
        auto* layout = new QVBoxLayout(this);
        // A long text would push the buttons off the screen.
        auto* label = new QLabel(text.section('\n', 0, 19).left(1000));
        label->setTextFormat(Qt::PlainText);
        label->setWordWrap(true);
        label->setMinimumWidth(300);
        label->setMaximumWidth(500);
        layout->addWidget(label);
        auto* buttons = new QDialogButtonBox(choices);
        buttons->button(QDialogButtonBox::Ok)->setText(QStringLiteral("确定"));
        if (QPushButton* cancel = buttons->button(QDialogButtonBox::Cancel))
            cancel->setText(QStringLiteral("取消"));
        for (QAbstractButton* button : buttons->buttons())
            button->setIcon({});
        connect(buttons, &QDialogButtonBox::accepted, this, &QDialog::accept);
        connect(buttons, &QDialogButtonBox::rejected, this, &QDialog::reject);
        layout->addWidget(buttons);
    }
};

// The window of the program around a page: the page's own native window is a child of it.
QWindow* WindowAround(const QWidget& view) {
    QWindow* window = view.window()->windowHandle();
    while (window && window->parent())
        window = window->parent();
    return window;
}

}  // namespace

bool AskingPage::Ask(QDialog& box) {
    const QWebEngineView* view = QWebEngineView::forPage(this);
    if (m_isSilenced || !view || !view->isVisible())
        return Refuse();
    if (m_asked++ > 0) {
        auto* silence = new QCheckBox(QStringLiteral("不再显示此页面的提示"));
        connect(silence, &QCheckBox::toggled, this, [this](bool isSilenced) { m_isSilenced = isSilenced; });
        box.findChild<QDialogButtonBox*>()->addButton(silence, QDialogButtonBox::ResetRole);  // at the left
    }
    QEventLoop loop;
    connect(&box, &QDialog::finished, &loop, &QEventLoop::quit);
    box.winId();
    box.windowHandle()->setTransientParent(WindowAround(*view));
    m_open.push_back(&box);
    box.show();
    loop.exec();
    std::erase(m_open, &box);
    if (!parent() && m_open.empty())
        deleteLater();
    return box.result() == QDialog::Accepted;
}

// A script that asks on and on would never let the page go elsewhere: it ends with its process.
bool AskingPage::Refuse() {
    constexpr int c_mostInASecond = 200;
    if (!m_second.isValid() || m_second.hasExpired(1000)) {
        m_second.start();
        m_refused = 0;
    }
    if (++m_refused == c_mostInASecond && renderProcessPid() > 0)
        kill(static_cast<pid_t>(renderProcessPid()), SIGKILL);
    return false;
}

void AskingPage::CloseBoxes() {
    for (QDialog* box : std::vector(m_open))
        box->reject();
}

void AskingPage::ListenAgain() {
    CloseBoxes();
    m_asked = 0;
    m_isSilenced = false;
}

void AskingPage::LeaveView() {
    if (m_open.empty())
        return;
    setParent(nullptr);
    CloseBoxes();
}

void AskingPage::ShowAlert(const QString& text) {
    if (m_isAlerting || m_isSilenced)
        return;
    m_isAlerting = true;
    TextBox box(text, QDialogButtonBox::Ok);
    Ask(box);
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
    FileBox box(QStringLiteral("打开"), {}, QStringLiteral("打开"));
    if (mode == FileSelectSave)
        box.setAcceptMode(QFileDialog::AcceptSave);
    else if (mode == FileSelectUploadFolder)
        box.setFileMode(QFileDialog::Directory);
    else
        box.setFileMode(mode == FileSelectOpen ? QFileDialog::ExistingFile : QFileDialog::ExistingFiles);
    return Ask(box) ? box.selectedFiles() : QStringList();
}
