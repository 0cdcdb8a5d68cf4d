/*
 * Puts up a file dialog whose dates pass through a proxy model, and whose accept() asks about
 * replacing a file without blocking: the question is a child box, and its answer comes back by
 * signal.
 */
#pragma once

#include <QFileDialog>
#include <QFileSystemModel>
#include <QIdentityProxyModel>

#include "platform/display/ComputersTime.h"
#include "platform/web/engine/TextBox.h"

// Files with the computer's own time.
class DatedFiles : public QIdentityProxyModel {
    using QIdentityProxyModel::QIdentityProxyModel;

    QVariant data(const QModelIndex& index, int role) const override {
        constexpr int c_modified = 3;
        if (index.column() != c_modified || role != Qt::DisplayRole)
            return QIdentityProxyModel::data(index, role);
        // The cast relies on QFileDialog, which makes its QFileSystemModel the source of the proxy
        // it is given.
        const auto* files = static_cast<const QFileSystemModel*>(sourceModel());
        const QDateTime modified = files->lastModified(mapToSource(index));
        return QLocale::system().toString(display::ComputersTime(modified.toSecsSinceEpoch()), QLocale::ShortFormat);
    }
};

// Qt's own dialog for files.
class FileBox : public QFileDialog {
public:
    explicit FileBox(AcceptMode mode, const QString& folder = {})
        : QFileDialog(nullptr, mode == AcceptSave ? QStringLiteral("另存为") : QStringLiteral("打开"), folder) {
        // A native dialog would ignore the proxy model.
        setOption(DontUseNativeDialog);
        setOption(DontConfirmOverwrite);
        setAcceptMode(mode);
        setProxyModel(new DatedFiles(this));
    }

protected:
    // Qt's question about a file that is there would hold the whole program.
    void accept() override {
        const QFileInfo file(selectedFiles().value(0));
        if (acceptMode() != AcceptSave || !file.isFile())
            return QFileDialog::accept();
        if (m_question)
            return m_question->raise();
        m_question = new TextBox(QStringLiteral("“%1”已经存在，要替换它吗？").arg(file.fileName()),
                                 QDialogButtonBox::Ok | QDialogButtonBox::Cancel, this);
        connect(m_question, &QDialog::finished, this, [this, asked = selectedFiles()](int answer) {
            // Emptied before accept() may run again, which would otherwise only raise the old
            // question. Deleted later, because the box is still emitting this signal.
            std::exchange(m_question, nullptr)->deleteLater();
            // Asked about a.txt, then b.txt is chosen and OK pressed: accept() starts over, and
            // asks about b.txt if that exists.
            if (answer == Accepted)  // another file may have been chosen beside the question
                selectedFiles() == asked ? QFileDialog::accept() : accept();
        });
        m_question->show();
    }

private:
    TextBox* m_question = nullptr;
};
