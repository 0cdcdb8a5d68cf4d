#pragma once

#include <QTranslator>

// Qt's words for its file dialog, its fields and its buttons: its own translation need not be installed.
class Words : public QTranslator {
public:
    using QTranslator::QTranslator;
    bool isEmpty() const override { return false; }
    QString translate(const char* context, const char* text, const char* hint, int count) const override;
};
