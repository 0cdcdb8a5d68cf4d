#pragma once

#include <QElapsedTimer>
#include <QPointer>
#include <QWebEnginePage>

#include <vector>

class QDialog;
class QWindow;

// A page that may ask the user. Its boxes hold nobody else: the program's windows stay usable, and can be closed.
// Display thread only.
class AskingPage : public QWebEnginePage {
public:
    static constexpr int c_mostWaiting = 10;  // of its messages, behind the one that is open

    AskingPage(QWebEngineProfile* profile, QObject* parent);
    ~AskingPage() override;

    // False: the page is not seen, or was told to ask no more. Counts what it asks all the same.
    bool IsHeard();
    bool Ask(QDialog& box);               // waits for the answer; false as well when the page is not heard
    void ShowAlert(const QString& text);  // one after the other
    void ListenAgain();                   // the program leads it elsewhere: what was open or forbidden is over
    void CloseBoxes();                    // with no for an answer, and tells no more of what waits
    void EndProcess();                    // of a script that does not end
    bool Refuse();                        // an answer without a box; always false
    void EndPrint();                      // the PDF is there, or will never be
    bool IsWithUser() const;              // he has not heard or answered all yet
    QWindow* WindowAround() const;        // of the program; null without a view
    // Before a box is shown. From the second on, the user can silence the page there.
    void Introduce(QDialog& box, QWindow* owner);
    // Before any window of a page is shown: it takes the keyboard from no other program.
    static void Join(QWidget& window, QWindow* owner);
    // Some page waits for an answer, and the browser with it: no page hears anything.
    static bool IsAnyAsking() { return s_asking > 0; }
    static bool IsAnyThere() { return s_there > 0; }
    // Before its view ends: a page that asks lives on until its script has the answer, one that is printed until then.
    void LeaveView();
    void EndIfLeft();  // when nothing holds it any more

    QPointer<AskingPage> opener;  // set: a page in a window of its own, that came from this one of the program
    QPointer<QObject> wish;       // to be printed, until it has come and its script has given a sign of life
    // There while its PDF is made. The browser crashes, and the program with it, when such a page is stopped or ended,
    // or its process is; led elsewhere, it may lose the PDF.
    QPointer<QObject> printing;
    QPointer<QDialog> saving;  // asks for the PDF's place, and outlives the page

protected:
    QElapsedTimer told;  // since the last thing that the program was to tell the user

    bool IsSilenced() const { return m_isSilenced; }
    void javaScriptAlert(const QUrl& origin, const QString& text) override;
    bool javaScriptConfirm(const QUrl& origin, const QString& text) override;
    bool javaScriptPrompt(const QUrl& origin, const QString& text, const QString& field, QString* result) override;
    QStringList chooseFiles(FileSelectionMode mode, const QStringList& before, const QStringList& types) override;

private:
    static inline int s_asking = 0, s_there = 0;

    std::vector<QDialog*> m_open;
    QStringList m_waiting;  // messages
    int m_asked = 0;
    bool m_isSilenced = false;
    bool m_isAlerting = false;
    QElapsedTimer m_second;
    int m_refused = 0;  // in it
};
