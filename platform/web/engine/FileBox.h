#pragma once

#include <QFileDialog>

#include "platform/web/engine/TextBox.h"

// Qt's own dialog for files.
class FileBox : public QFileDialog {
public:
    explicit FileBox(AcceptMode mode, const QString& folder = {})
        : QFileDialog(nullptr, mode == AcceptSave ? QStringLiteral("另存为") : QStringLiteral("打开"), folder) {
        setOption(DontUseNativeDialog);
        setOption(DontConfirmOverwrite);
        setAcceptMode(mode);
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
            std::exchange(m_question, nullptr)->deleteLater();
            if (answer == Accepted)  // another file may have been chosen beside the question
                selectedFiles() == asked ? QFileDialog::accept() : accept();
        });
        m_question->show();
    }

private:
    TextBox* m_question = nullptr;
};
