#pragma once

#include <QElapsedTimer>
#include <QTimer>
#include <QWidget>

#include <vector>

#include "platform/display/Display.h"

namespace display {

// The native side of one top-level window: shows its front picture, turns Qt's events into input.
class NativeWindow : public QWidget {
public:
    NativeWindow(WindowId id, const Look& look, FrontPtr front);

    void SetLook(const Look& look);
    void ShowAs(display::ShowAs how, bool activate);
    void Place();      // to the corner and size of the front picture
    void Maximize();   // no longer filling the screen
    void TakeScale();  // after that of a screen has changed
    void ShowFresh();  // now, or when 12 ms have passed since the last time
    void AskActivation();
    bool IsManaged() const { return m_look.managed; }
    WindowId Id() const { return m_id; }
    WindowId Owner() const { return m_look.owner; }
    // Directly behind another one, also after that was raised; 0: nowhere special.
    void StayBelow(WindowId above);
    static void RestackBelow(NativeWindow& raised);

    static void PlaceCaret(const QRect& caret);
    static void EnableInputMethod(bool isEnabled);

    static std::vector<NativeWindow*> All();
    static NativeWindow* Find(WindowId id);

protected:
    bool event(QEvent* event) override;
    void paintEvent(QPaintEvent* event) override;
    void closeEvent(QCloseEvent* event) override;
    bool nativeEvent(const QByteArray& type, void* message, qintptr* result) override;
    void changeEvent(QEvent* event) override;
    void inputMethodEvent(QInputMethodEvent* event) override;
    QVariant inputMethodQuery(Qt::InputMethodQuery query) const override;
    bool focusNextPrevChild(bool) override { return false; }

private:
    Qt::WindowFlags FlagsOf(const Look& look) const;
    void SetLayered(bool layered);
    void JoinOwner();
    void MaskByAlpha();
    void ReportActivation();
    void Ask(const QRect& place);
    void AskState(Qt::WindowStates before);  // m_state, of a window that is seen
    void MaximizeAnew();
    void PlaceInDots();  // asks X for m_place
    void AwaitAnswer();
    Qt::WindowStates StateFor(const QRect& place) const;
    QRect PlaceOnScreen() const;
    bool HasLeftItsScreen() const;
    void Notice();
    void ReportPlace();
    void Mouse(QMouseEvent* event, Input::Kind kind);
    void Wheel(QWheelEvent* event);
    void Send(Input input) const;

    WindowId m_id;
    Look m_look;
    FrontPtr m_front;
    QTimer m_pace;
    QElapsedTimer m_shown;
    WindowId m_above = 0;
    QRect m_place;  // where the program knows it, or has been told that it lies
    Qt::WindowStates m_state;
    int m_report = 0;       // number of the newest place that the program was told
    QElapsedTimer m_asked;  // since the newest wish
    bool m_isAnswered = true;
    bool m_isTold = false;  // Qt, where the window lies
    QTimer m_check;
    bool m_wanted = false;  // to be shown as soon as there is a picture
    bool m_activate = false;
    bool m_minimized = false;
};

// To an embedded page that has the program's focus. True: it used the event.
bool OfferKeys(WindowId window, QEvent& event);
// A key that no page took. It waits for those that a page may still hand back.
void SendKey(const Input& input);

}  // namespace display
