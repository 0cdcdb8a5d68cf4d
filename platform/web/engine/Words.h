#pragma once

#include <QTranslator>

// Qt's words for its file dialog, its fields and its buttons: its own translation need not be installed.
class Words : public QTranslator {
public:
    static constexpr char c_mayLeave[] =
        "Are you sure you want to leave this page? Changes that you made may not be saved.";

    using QTranslator::QTranslator;
    bool isEmpty() const override { return false; }
    QString translate(const char* context, const char* text, const char* hint, int count) const override;
};
