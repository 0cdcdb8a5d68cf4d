#pragma once

#include <QLabel>
#include <QTimer>
#include <QWebEngineView>

#include "platform/web/engine/AskingPage.h"
#include "platform/web/engine/Hosting.h"

class QWebEngineNewWindowRequest;

// A page on the display thread.
class PageWidget : public QWidget {
public:
    // Of what was asked for last. A page that is missing may yet come; one that was given up comes only if the user
    // asks again.
    enum Standing { here, missing, givenUp };

    // Each call goes to the program's side and returns at once.
    struct Teller {
        std::function<void(std::function<void(web::PageEvents&)>)> event;
        std::function<void(const CString& address)> address;
        // What was asked for last, by a link or by the program's load of that number.
        std::function<void(int load, const CString& address, Standing standing)> asked;
        // The answer is given on the display thread.
        std::function<void(const CString& function, const web::Values& arguments,
                           std::function<void(const web::Value&)> answer)>
            call;
        std::function<void(const CString& text)> alert;  // unset: the page shows it itself
    };

    PageWidget(QWebEngineProfile* profile, const web::PageSettings& settings, Teller tell);
    ~PageWidget() override;

    void Load(const web::Request& request, int load);
    void ListenAgain() {  // the program leads it elsewhere
        m_closing.stop();
        m_page->ListenAgain();
    }
    void CloseWhenHeard();
    void ShowAlert(const CString& text);
    void SetHost(Hosting::Tell tell, std::function<void(POINT screen)> menuWanted);
    void SetRules(const web::PageRules& rules);
    void ShowMenu(POINT screen);
    void Do(QWebEnginePage::WebAction action);
    void RunScript(const CString& script, std::function<void(const web::Value&)> answer);
    void SetCookie(const CString& address, const web::Cookie& cookie);

private:
    void showEvent(QShowEvent* event) override;
    void hideEvent(QHideEvent* event) override;
    void AddScripts();
    void Connect();
    void OpenWindow(QWebEngineNewWindowRequest& request);
    void CloseWhenDone();
    void TellHistory();
    void NoteStart(const QUrl& address);
    void TellAsked(const QUrl& address, Standing standing);
    void TellLoading(std::function<void(web::PageEvents&)> event);
    void ShowFailure(const QUrl& address, const QString& reason, int status);
    void CoverUntilPainted();
    void AwaitPaint();
    void NotePaint(int load);
    void UncoverAfter(int milliseconds);
    void Refuse(const CString& address);
    void LeaveThen(std::function<void()> go);
    void Renew();
    void GoOn();
    void EndIfHanging(int tries);
    std::shared_ptr<bool> AskForLife(std::function<void()> then = nullptr);  // true once the page's script answers

    const web::PageSettings m_settings;
    const Teller m_tell;
    QWebEngineView* const m_view;
    AskingPage* const m_page;
    QLabel* const m_cover;       // until something of another address is seen
    PageWidget* m_first = this;  // opened by the program; the others came from it and end with it
    Hosting* m_hosting = nullptr;
    std::function<void()> m_next;                                    // waits until the page before has stopped
    std::function<void()> m_coming;                                  // asks again for what has not come yet
    std::shared_ptr<bool> m_isAlive = std::make_shared<bool>(true);  // the page before
    QTimer m_patience;
    QTimer m_closing;                           // looks whether it may be closed by now
    bool m_isNotice = false;                    // what loads
    QUrl m_started;                             // the page that began to load last
    int m_load = 0;                             // the program's last one
    bool m_isStarting = false, m_isOwn = true;  // by the program, not by a link
};
