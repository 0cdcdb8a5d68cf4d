#include "platform/display/Embedded.h"

#include <QApplication>
#include <QDeadlineTimer>
#include <QFocusEvent>
#include <QMap>
#include <QPainter>
#include <QTimer>
#include <QWidget>
#include <QWindow>

#include <algorithm>
#include <utility>
#include <vector>

#include "platform/display/DisplayThread.h"
#include "platform/display/NativeWindow.h"
#include "platform/display/Requests.h"

namespace display {
namespace {

QRect ToQt(const RECT& rect) {
    return {rect.left, rect.top, rect.right - rect.left, rect.bottom - rect.top};
}

class Embedded : public QObject {
public:
    // Without a display there are no native children, and a plain child costs nothing.
    Embedded(HostId host, QWidget* widget, bool isPage)
        : m_host(host), m_widget(widget), m_ownNative(isPage && HasDisplay()) {
        m_widget->hide();
        if (m_ownNative)
            m_widget->setWindowFlags(Qt::FramelessWindowHint);
        if (isPage)
            m_widget->installEventFilter(this);
        connect(qApp, &QApplication::focusChanged, this, [this](QWidget*, QWidget* now) { FocusMoved(now); });
    }
    ~Embedded() override { delete m_widget; }

    QWidget* Widget() const { return m_widget; }

    void Place(const EmbeddedPlace& place) {
        m_place = place;
        NativeWindow* window = NativeWindow::Find(place.window);
        if (!window) {
            m_widget->hide();
            return;
        }
        m_window = place.window;
        m_isEnabled = place.enabled;
        if (m_ownNative)
            Attach(*window);
        else if (m_widget->parentWidget() != window)
            m_widget->setParent(window);
        if (!m_ownNative && !window->focusWidget())
            window->setFocus();  // else Qt gives it to the first child when the window becomes active
        m_widget->setGeometry(ToQt(place.rect));
        Cut(place);
        m_widget->show();
    }

    void Focus(bool focused) {
        if (m_ownNative) {
            m_takesKeys = focused;
            QFocusEvent event(focused ? QEvent::FocusIn : QEvent::FocusOut);
            QApplication::sendEvent(KeyTarget(), &event);
            return;
        }
        m_telling = true;
        if (focused)
            m_widget->setFocus();
        else if (NativeWindow* window = NativeWindow::Find(m_window))
            window->setFocus();
        m_telling = false;
    }

    // For injected input: the part of a page at a point of the screen, which a click gives the focus.
    QWidget* PartAt(WindowId window, const QPoint& screen, bool clicked) const {
        if (!m_ownNative || m_window != window || !m_widget->isVisible())
            return nullptr;
        QWidget* part = m_widget->childAt(m_widget->mapFromGlobal(screen));
        if (part && clicked)
            TellFocus();
        return part;
    }

    // The desktop gives the keyboard to the native window around this one; it hands the keys on.
    bool TakeKeys(WindowId window, QEvent& event) {
        if (!m_takesKeys || m_window != window)
            return false;
        const bool isKey = event.type() == QEvent::KeyPress || event.type() == QEvent::KeyRelease;
        if (isKey && IsProgramsKey(static_cast<QKeyEvent&>(event)))
            return false;
        event.ignore();
        QApplication::sendEvent(KeyTarget(), &event);
        return event.isAccepted();
    }

protected:
    // Qt replaces the native window of a page after loading: it must be made a child of ours again.
    bool eventFilter(QObject* object, QEvent* event) override {
        // A page returns the keys that it did not use to the widget around it.
        if (event->type() == QEvent::KeyPress && object == m_widget && !IsForUs(static_cast<QKeyEvent&>(*event)))
            return true;
        if (!m_ownNative)
            return false;
        const bool isPress = event->type() == QEvent::MouseButtonPress || event->type() == QEvent::MouseButtonDblClick;
        if (isPress && !m_isEnabled)
            return true;
        if (event->type() == QEvent::MouseButtonPress && object == m_widget->windowHandle())
            TellFocus();
        if (event->type() == QEvent::KeyPress && object == m_widget) {
            HandBackKey(m_window, event);
            return true;
        }
        // The event also comes while the old window is being destroyed: one made then would be lost with it.
        if (event->type() == QEvent::WinIdChange && !m_attaching && m_widget->internalWinId()) {
            if (NativeWindow* window = NativeWindow::Find(m_window))
                Attach(*window);
            QTimer::singleShot(0, this, [this] {
                m_widget->hide();  // it passes for shown, though its new window is not
                Place(m_place);
            });
        }
        return QObject::eventFilter(object, event);
    }

private:
    QWidget* KeyTarget() const {
        QWidget* target = m_widget->focusWidget() ? m_widget->focusWidget() : m_widget;
        while (target->focusProxy())
            target = target->focusProxy();
        return target;
    }

    // The keyboard is in a text field of the page.
    bool IsTyping() const {
        QInputMethodQueryEvent query(Qt::ImEnabled);
        QApplication::sendEvent(KeyTarget(), &query);
        return query.value(Qt::ImEnabled).toBool();
    }

    // Escape never comes back from a page, and dialogs live on it. A text field takes a letter pressed with Alt as
    // typed.
    bool IsProgramsKey(const QKeyEvent& key) const {
        const auto held = key.modifiers() & (Qt::AltModifier | Qt::ControlModifier | Qt::GroupSwitchModifier);
        const bool isLetter = key.key() > Qt::Key_Space && key.key() <= Qt::Key_AsciiTilde;
        return IsTyping() ? isLetter && held == Qt::AltModifier : key.key() == Qt::Key_Escape;
    }

    // What is typed into a full field, or undone where nothing is left to undo, is no command for the program. Nor is
    // the key that closes a list of the page.
    bool IsForUs(const QKeyEvent& unused) const {
        if (QApplication::activePopupWidget())
            return false;
        return (unused.key() >= Qt::Key_F1 && unused.key() <= Qt::Key_F12) || !IsTyping();
    }

    void Attach(NativeWindow& window) {
        m_attaching = true;
        m_widget->winId();
        if (m_widget->windowHandle())
            m_widget->windowHandle()->installEventFilter(this);
        if (m_widget->windowHandle() && m_widget->windowHandle()->parent() != window.windowHandle())
            m_widget->windowHandle()->setParent(window.windowHandle());
        m_attaching = false;
    }

    void Cut(const EmbeddedPlace& place) {
        QRegion seen;
        for (const RECT& part : place.visible.Rects())
            seen += ToQt(part);
        seen.translate(-place.rect.left, -place.rect.top);
        if (seen == QRegion(m_widget->rect()))
            m_widget->clearMask();
        else
            m_widget->setMask(seen.isEmpty() ? QRegion(-1, -1, 1, 1) : seen);
    }

    // The user clicked into the widget: the program's focus follows.
    void FocusMoved(const QWidget* now) {
        if (!m_telling && now && (now == m_widget || m_widget->isAncestorOf(now)))
            TellFocus();
    }

    void TellFocus() const {
        Input input;
        input.kind = Input::FocusTaken;
        input.window = m_host;
        SendInput(input);
    }

    HostId m_host;
    QWidget* m_widget;
    bool m_ownNative;
    bool m_attaching = false;
    bool m_telling = false;
    bool m_takesKeys = false;
    bool m_isEnabled = true;
    WindowId m_window = 0;
    EmbeddedPlace m_place;
};

QMap<HostId, Embedded*> g_embedded;

// A page answers from its own process. Its first unused key may open the wizard, whose next keys would overtake those
// still on their way back.
constexpr int c_keyReturnTime = 150;
QDeadlineTimer g_keysBack;
std::vector<Input> g_heldKeys;

void With(HostId host, const std::function<void(Embedded&)>& call) {
    OnDisplay([=] {
        if (Embedded* embedded = g_embedded.value(host))
            call(*embedded);
    });
}

}  // namespace

void CreateEmbedded(HostId host, std::function<void*()> make, bool ownNative) {
    OnDisplay([=] { g_embedded[host] = new Embedded(host, static_cast<QWidget*>(make()), ownNative); });
}

void DestroyEmbedded(HostId host) {
    OnDisplay([=] { delete g_embedded.take(host); });
}

void PlaceEmbedded(HostId host, const EmbeddedPlace& place) {
    With(host, [=](Embedded& embedded) { embedded.Place(place); });
}

void FocusEmbedded(HostId host, bool focused) {
    With(host, [=](Embedded& embedded) { embedded.Focus(focused); });
}

bool OfferKeys(WindowId window, QEvent& event) {
    const bool taken = std::any_of(g_embedded.begin(), g_embedded.end(),
                                   [&](Embedded* embedded) { return embedded->TakeKeys(window, event); });
    if (taken)
        g_keysBack.setRemainingTime(c_keyReturnTime);
    return taken;
}

void SendKey(const Input& input) {
    if (g_heldKeys.empty() && g_keysBack.hasExpired())
        return SendInput(input);
    g_heldKeys.push_back(input);
    if (g_heldKeys.size() > 1)
        return;
    QTimer::singleShot(static_cast<int>(g_keysBack.remainingTime()), qApp, [] {
        for (const Input& held : std::exchange(g_heldKeys, {}))
            SendInput(held);
    });
}

void* PageAt(WindowId window, POINT screen, bool clicked) {
    for (const Embedded* embedded : g_embedded) {
        if (QWidget* part = embedded->PartAt(window, {screen.x, screen.y}, clicked))
            return part;
    }
    return nullptr;
}

bool CallEmbedded(HostId host, std::function<void(void* widget)> call) {
    return OnDisplay([=] {
        if (Embedded* embedded = g_embedded.value(host))
            call(embedded->Widget());
    });
}

gdi::PixelsPtr PictureOf(void* widget) {
    const QPixmap shown = static_cast<QWidget*>(widget)->grab();
    const gdi::PixelsPtr pixels =
        gdi::MakePixels(static_cast<QWidget*>(widget)->width(), static_cast<QWidget*>(widget)->height());
    QImage image(reinterpret_cast<uchar*>(pixels->Row(0)), pixels->Width(), pixels->Height(), pixels->Stride() * 4,
                 QImage::Format_RGB32);
    QPainter(&image).drawPixmap(image.rect(), shown, shown.rect());
    return pixels;
}

}  // namespace display
