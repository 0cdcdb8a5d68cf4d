#pragma once

#include <QTimer>
#include <QWebEngineView>

#include "platform/web/engine/AskingPage.h"
#include "platform/web/engine/Hosting.h"

class Browser;

// A page on the display thread.
class PageWidget : public QWidget {
public:
    // Each call goes to the program's side and returns at once.
    struct Teller {
        std::function<void(std::function<void(web::PageEvents&)>)> event;
        std::function<void(const CString& address)> address;
        std::function<void(int id, const CString& function, const web::Values& arguments)> call;
        std::function<void(const CString& text)> alert;
    };

    PageWidget(Browser& browser, const web::PageSettings& settings, Teller tell);
    ~PageWidget() override;

    void Load(const web::Request& request);
    void ListenAgain() { m_page->ListenAgain(); }  // the program leads it elsewhere
    void ShowAlert(const CString& text);
    void SetHost(Hosting::Tell tell, std::function<void(POINT screen)> menuWanted);
    void SetRules(const web::PageRules& rules);
    void ShowMenu(POINT screen);
    void Do(QWebEnginePage::WebAction action);
    void RunScript(const CString& script, std::function<void(const web::Value&)> answer);
    void SetCookie(const CString& address, const web::Cookie& cookie);
    void Answer(int id, const web::Value& answer);  // to a call

private:
    void hideEvent(QHideEvent* event) override;
    void AddScripts(const web::PageSettings& settings);
    void Connect(const web::PageSettings& settings);
    void TellHistory();
    void ShowFailure(const QUrl& address, const QString& reason, int status);
    void LeaveThen(std::function<void()> go);

    const Teller m_tell;
    QWebEngineView* const m_view;
    AskingPage* const m_page;
    Hosting* m_hosting = nullptr;
    std::function<void()> m_next;  // waits until the page before has stopped
    QTimer m_patience;
    bool m_isNotice = false;  // what loads
};
