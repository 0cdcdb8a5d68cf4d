#pragma once

#include <QAbstractButton>
#include <QDialog>
#include <QDialogButtonBox>
#include <QLabel>
#include <QVBoxLayout>

// What a page says or asks, in a box of the program's look.
class TextBox : public QDialog {
public:
    TextBox(const QString& text, QDialogButtonBox::StandardButtons choices, QWidget* parent = nullptr)
        : QDialog(parent) {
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
        for (QAbstractButton* button : buttons->buttons())
            button->setIcon({});
        connect(buttons, &QDialogButtonBox::accepted, this, &QDialog::accept);
        connect(buttons, &QDialogButtonBox::rejected, this, &QDialog::reject);
        layout->addWidget(buttons);
    }
};
