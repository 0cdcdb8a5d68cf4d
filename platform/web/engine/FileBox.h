#pragma once

#include <QFileDialog>

// Qt's own dialog for files, with this program's words.
class FileBox : public QFileDialog {
public:
    FileBox(const QString& title, const QString& folder, const QString& choice) : QFileDialog(nullptr, title, folder) {
        setOption(DontUseNativeDialog);
        setLabelText(Accept, choice);
        setLabelText(Reject, QStringLiteral("取消"));
        setLabelText(FileName, QStringLiteral("文件名："));
        setLabelText(FileType, QStringLiteral("文件类型："));
        setLabelText(LookIn, QStringLiteral("位置："));
    }
};
