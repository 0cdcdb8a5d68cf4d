#pragma once

#include <QWebEnginePage>

#include "platform/web/HostedPage.h"

// What a page does differently once it has a host. Display thread only.
class Hosting : public QObject {
public:
    using Tell = std::function<void(std::function<void(web::PageHost&)>)>;

    Hosting(QWidget& view, QWebEnginePage& page, Tell tell);

    void SetRules(const web::PageRules& rules) { m_rules = rules; }
    bool MayAsk() const { return m_rules.mayAsk; }
    void SetPosting(bool isPosting) { m_isPosting = isPosting; }
    bool MayNavigate(const QUrl& url, QWebEnginePage::NavigationType type);  // of the main frame
    bool TakeForm(const QString& question, const QString& text);             // false: an ordinary question
    void TellError(const QString& message, int line, const QString& source);

protected:
    bool eventFilter(QObject* object, QEvent* event) override;

private:
    QWidget& m_view;
    const Tell m_tell;
    web::PageRules m_rules;
    QString m_form;  // what the page's script said of the form that is being submitted
    bool m_isPosting = false;
    int m_redirections = 0;
};
