#include "platform/display/NativeWindow.h"

#include <QApplication>
#include <QBackingStore>
#include <QCloseEvent>
#include <QPainter>
#include <QScreen>
#include <QWindow>

#include <xcb/xcb.h>

#include <algorithm>

#include "platform/display/Dragging.h"
#include "platform/display/Keys.h"
#include "platform/display/Requests.h"
#include "platform/display/XServer.h"

namespace display {
namespace {

// Milliseconds
constexpr int c_pace = 12;           // between two pictures of a window
constexpr int c_answerTime = 250;    // from a wish to the place that the desktop gives
constexpr int c_noticeTime = 30;     // a change comes in several notices
constexpr int c_longestWait = 3000;  // for a desktop that is busy

std::vector<NativeWindow*> g_windows;

QRect g_caret;  // on the screen
bool g_hasInputMethod = true;

// From asking for the activation of a window to the report that it has it.
constexpr int c_activationWait = 150;
QElapsedTimer g_activationAsked;
WindowId g_activationWanted = 0;
bool g_hasToldLoss = false;  // the program thinks that another one is in front

bool IsActivationPending() {
    return g_activationWanted && g_activationAsked.elapsed() < 2 * c_activationWait;
}

// Qt calls tool windows active, and sends them the event, whenever any window of the program is.
bool IsInFront(const QWidget* window) {
    return QApplication::activeWindow() == window;
}

// When one window of ours gives way to the next, there is none for a moment. Only if that lasts has another program
// come to the front.
void ReportLostFront() {
    if (QApplication::activeWindow() || !HasDisplay() || IsPointerInjected())
        return;
    if (g_activationAsked.isValid() && g_activationAsked.elapsed() < 2 * c_activationWait) {
        QTimer::singleShot(c_activationWait, qApp, ReportLostFront);
        return;
    }
    g_hasToldLoss = true;
    Input input;
    input.kind = Input::Deactivated;
    SendInput(input);
}

QRect RectOf(const Front& front) {
    return {front.corner.x, front.corner.y, front.pixels->Width(), front.pixels->Height()};
}

RECT FromQt(const QRect& rect) {
    return {rect.left(), rect.top(), rect.left() + rect.width(), rect.top() + rect.height()};
}

}  // namespace

void NativeWindow::PlaceCaret(const QRect& caret) {
    g_caret = caret;
    QGuiApplication::inputMethod()->update(Qt::ImCursorRectangle);
}

void NativeWindow::EnableInputMethod(bool isEnabled) {
    if (std::exchange(g_hasInputMethod, isEnabled) != isEnabled)
        QGuiApplication::inputMethod()->update(Qt::ImEnabled);
}

std::vector<NativeWindow*> NativeWindow::All() {
    return g_windows;
}

NativeWindow* NativeWindow::Find(WindowId id) {
    const auto found =
        std::find_if(g_windows.begin(), g_windows.end(), [&](auto* window) { return window->Id() == id; });
    return found == g_windows.end() ? nullptr : *found;
}

NativeWindow::NativeWindow(WindowId id, const Look& look, FrontPtr front)
    : m_id(id), m_look(look), m_front(std::move(front)) {
    g_windows.push_back(this);
    connect(this, &QObject::destroyed, [this] { std::erase(g_windows, this); });
    setWindowFlags(FlagsOf(look));
    setWindowTitle(QString::fromStdString(look.title));
    SetLayered(look.layered);
    setAttribute(Qt::WA_NoSystemBackground);
    setAttribute(Qt::WA_InputMethodEnabled);
    setMouseTracking(true);
    setAcceptDrops(true);
    setFocusPolicy(Qt::StrongFocus);
    setMinimumSize(1, 1);
    m_pace.setSingleShot(true);
    connect(&m_pace, &QTimer::timeout, this, [this] { ShowFresh(); });
    m_check.setSingleShot(true);
    connect(&m_check, &QTimer::timeout, this, [this] { ReportPlace(); });
}

void NativeWindow::SetLayered(bool layered) {
    setAttribute(Qt::WA_TranslucentBackground, layered);
    setAttribute(Qt::WA_OpaquePaintEvent, !layered);
}

Qt::WindowFlags NativeWindow::FlagsOf(const Look& look) const {
    Qt::WindowFlags flags = Qt::FramelessWindowHint | Qt::NoDropShadowWindowHint;
    if (!look.managed)
        flags |= Qt::ToolTip | Qt::BypassWindowManagerHint | Qt::WindowDoesNotAcceptFocus;
    else if (!look.taskbar)
        flags |= Qt::Tool;
    else
        flags |= look.owner ? Qt::Dialog : Qt::Window;  // a plain window would fall behind its owner
    if (look.topmost)
        flags |= Qt::WindowStaysOnTopHint;
    return flags;
}

void NativeWindow::SetLook(const Look& look) {
    const bool flagsChanged = FlagsOf(look) != FlagsOf(m_look);
    const bool layeredChanged = look.layered != m_look.layered;
    const bool ownerChanged = look.owner != m_look.owner;
    setWindowTitle(QString::fromStdString(look.title));
    m_look = look;
    if (flagsChanged || layeredChanged) {
        const bool visible = isVisible();
        setWindowFlags(FlagsOf(look));  // hides it
        if (layeredChanged) {
            hide();
            destroy();  // the native window has another depth
            SetLayered(look.layered);
        }
        if (visible)
            ShowAs(display::ShowAs::Shown, false);
    }
    if (ownerChanged)
        JoinOwner();
}

// Desktops keep a window above its owner. Qt tells them who that is only when it shows the window.
void NativeWindow::JoinOwner() {
    const NativeWindow* owner = Find(m_look.owner);
    if (!windowHandle() || !owner || !owner->windowHandle() ||
        windowHandle()->transientParent() == owner->windowHandle())
        return;
    windowHandle()->setTransientParent(owner->windowHandle());
    if (isVisible() && HasDisplay())
        xserver::SetOwner(static_cast<uint32_t>(windowHandle()->winId()),
                          static_cast<uint32_t>(owner->windowHandle()->winId()));
}

void NativeWindow::ShowAs(display::ShowAs how, bool activate) {
    m_wanted = how == display::ShowAs::Shown;
    m_activate = activate;
    if (how == display::ShowAs::Hidden) {
        hide();
        return;
    }
    if (how == display::ShowAs::Minimized) {
        m_minimized = true;
        if (HasDisplay())
            showMinimized();
        else
            hide();
        return;
    }
    m_minimized = false;
    if (windowState() & Qt::WindowMinimized) {
        setWindowState(m_state);  // Qt has forgotten it
        AwaitAnswer();
    }
    ShowFresh();
}

void NativeWindow::Place() {
    QRect place;
    {
        std::lock_guard guard(m_front->lock);
        // Until the program has heard where the desktop put the window, its place is no wish.
        if (!m_front->pixels || m_front->report != m_report)
            return;
        place = RectOf(*m_front);
    }
    if (place != m_place)
        Ask(place);
}

void NativeWindow::AwaitAnswer() {
    m_isAnswered = false;
    m_asked.start();
    m_check.start(c_answerTime);
}

void NativeWindow::Ask(const QRect& place) {
    m_place = place;
    const Qt::WindowStates before = std::exchange(m_state, StateFor(place));
    if (m_state != before) {
        if (isVisible() && !(windowState() & Qt::WindowMinimized))
            AskState(before);
        else
            setWindowState(m_state | (windowState() & Qt::WindowMinimized));
    }
    if (!m_state || !isVisible())
        setGeometry(place);
    AwaitAnswer();  // Qt tells of a new state at once
}

// Qt takes "maximised" off for a moment with each change. Then the desktop puts the window back to where it was normal,
// which may be on another monitor.
void NativeWindow::AskState(Qt::WindowStates before) {
    const auto window = static_cast<uint32_t>(windowHandle()->winId());
    if (m_state & Qt::WindowFullScreen) {
        xserver::AskFullScreen(window, true);
        return;
    }
    if (before & Qt::WindowFullScreen) {
        xserver::AskFullScreen(window, false);
        if (m_state)
            return MaximizeAnew();
    }
    xserver::AskMaximized(window, m_state & Qt::WindowMaximized);
}

// Openbox maximises what no longer fills the screen, but on the monitor where it was normal, and forgets to say so.
void NativeWindow::MaximizeAnew() {
    const auto window = static_cast<uint32_t>(windowHandle()->winId());
    xserver::AskMaximized(window, false);
    if (Screens().size() > 1)
        PlaceInDots();
    xserver::AskMaximized(window, true);
}

// The desktop may have let it fill a monitor whose panels nobody has shown us yet: the place stays, the state does not.
void NativeWindow::Maximize() {
    if (m_state & Qt::WindowFullScreen && StateFor(m_place) == Qt::WindowMaximized)
        Ask(m_place);
}

// The desktop keeps its panels off a window only when it knows that it is maximised or fills the screen.
Qt::WindowStates NativeWindow::StateFor(const QRect& place) const {
    if (!m_look.managed || !m_look.taskbar || m_look.owner)
        return {};
    const RECT rect = FromQt(place);
    for (const Screen& screen : Screens()) {
        if (EqualRect(&rect, &screen.work) && xserver::HasManager())
            return Qt::WindowMaximized;
        if (EqualRect(&rect, &screen.full) && xserver::HasManager())
            return (m_state & Qt::WindowMaximized) | Qt::WindowFullScreen;
    }
    return {};
}

// Qt misses some moves that the desktop makes.
QRect NativeWindow::PlaceOnScreen() const {
    QRect place = geometry();
    POINT dots;
    if (xserver::CornerOf(static_cast<uint32_t>(windowHandle()->winId()), dots)) {
        const QScreen& screen = *windowHandle()->screen();
        const QPoint start = screen.geometry().topLeft();  // in dots as well
        place.moveTo(start + (QPoint(dots.x, dots.y) - start) / screen.devicePixelRatio());
    }
    return place;
}

// Qt has missed a move from one screen to another, and reckons with the scale and the corner of the first.
bool NativeWindow::HasLeftItsScreen() const {
    POINT dots;
    if (!xserver::CornerOf(static_cast<uint32_t>(windowHandle()->winId()), dots))
        return false;
    const auto holdsMiddle = [middle = QRect({dots.x, dots.y}, size() * devicePixelRatio()).center()](QScreen* screen) {
        const QRect place = screen->geometry();  // its corner is in dots
        return QRect(place.topLeft(), place.size() * screen->devicePixelRatio()).contains(middle);
    };
    const QList<QScreen*> screens = QGuiApplication::screens();
    return !holdsMiddle(windowHandle()->screen()) && std::ranges::any_of(screens, holdsMiddle);
}

void NativeWindow::PlaceInDots() {
    const QScreen& screen = *windowHandle()->screen();
    const QPoint start = screen.geometry().topLeft();  // in dots as well
    const qreal scale = screen.devicePixelRatio();
    const QRect dots(start + (m_place.topLeft() - start) * scale, m_place.size() * scale);
    xserver::PlaceInDots(static_cast<uint32_t>(windowHandle()->winId()), FromQt(dots));
}

// Qt leaves the window as many dots as it had, and believes it as large as before. The answer of the desktop, also when
// it keeps a maximised window as it is, puts Qt right.
void NativeWindow::TakeScale() {
    if (!HasDisplay() || !windowHandle())
        return;
    PlaceInDots();
    AwaitAnswer();
    if (QBackingStore* picture = backingStore())
        picture->resize(size());
    update();
}

void NativeWindow::ShowFresh() {
    // Read once: a timer that is started with less than nothing never ends, and the window would stand still for good.
    const qint64 left = m_shown.isValid() ? c_pace - m_shown.elapsed() : 0;
    if (left > 0 && isVisible()) {
        if (!m_pace.isActive())
            m_pace.start(static_cast<int>(left));
        return;
    }
    QRegion fresh;
    {
        std::lock_guard guard(m_front->lock);
        m_front->asked = false;
        if (!m_front->pixels)
            return;
        for (const RECT& part : m_front->fresh.Rects())
            fresh += QRect(part.left, part.top, part.right - part.left, part.bottom - part.top);
        m_front->fresh.Clear();
    }
    Place();
    if (m_wanted && !isVisible()) {
        setAttribute(Qt::WA_ShowWithoutActivating, !m_activate || !m_look.managed);
        winId();  // makes windowHandle()
        JoinOwner();
        show();
        for (NativeWindow* window : g_windows) {
            if (window->m_look.owner == m_id)
                window->JoinOwner();  // it was shown first
        }
        if (m_above)
            StayBelow(m_above);
        if (m_activate)
            AskActivation();
    }
    m_shown.restart();
    if (m_look.layered && !fresh.isEmpty())
        MaskByAlpha();
    if (!fresh.isEmpty() && isVisible())
        repaint(fresh);
}

// Without a compositor nothing shines through: what is mostly transparent is cut off instead of shown black.
void NativeWindow::MaskByAlpha() {
    if (!HasDisplay() || xserver::HasCompositor())
        return;
    std::vector<QRect> parts;
    {
        std::lock_guard guard(m_front->lock);
        const gdi::Pixels& pixels = *m_front->pixels;
        const auto opaque = [](uint32_t pixel) { return pixel >> 31; };
        for (int y = 0; y < pixels.Height(); ++y) {
            const uint32_t* row = pixels.Row(y);
            for (int x = 0; x < pixels.Width(); ++x) {
                const int start = x;
                while (x < pixels.Width() && opaque(row[x]))
                    ++x;
                if (x > start)
                    parts.emplace_back(start, y, x - start, 1);
            }
        }
    }
    QRegion region;
    region.setRects(parts.data(), static_cast<int>(parts.size()));
    setMask(region.isEmpty() ? QRegion(-1, -1, 1, 1) : region);  // an empty mask would be none
}

void NativeWindow::AskActivation() {
    NativeWindow* target = this;
    while (target && !target->m_look.managed)  // those never take the focus
        target = Find(target->m_look.owner);
    if (!target || !target->isVisible() || (IsInFront(target) && !IsActivationPending()))
        return;
    g_activationAsked.restart();
    g_activationWanted = target->m_id;
    if (HasDisplay())
        target->activateWindow();
    if (target->windowHandle())
        target->windowHandle()->requestActivate();
}

// When a window goes, the desktop chooses the next by itself, and may do so after it heard which one we want.
void NativeWindow::ReportActivation() {
    if (!IsInFront(this) || !HasDisplay() || !m_look.managed)
        return;
    const NativeWindow* wanted = IsActivationPending() ? Find(g_activationWanted) : nullptr;
    // A window that took long to appear may have been given up for another program's meanwhile.
    if (wanted == this && !g_hasToldLoss)
        return;
    if (wanted && wanted != this && wanted->isVisible()) {
        wanted->windowHandle()->requestActivate();
        QTimer::singleShot(2 * c_activationWait, this, [this] { ReportActivation(); });  // should the desktop refuse
        return;
    }
    g_hasToldLoss = false;
    Input input;
    input.kind = Input::Activated;
    Send(input);
}

void NativeWindow::StayBelow(WindowId above) {
    m_above = above;
    const NativeWindow* other = Find(above);
    // The widgets' own winId() may name a window that Qt has replaced since.
    if (other && HasDisplay() && windowHandle() && other->windowHandle())
        xserver::StackBelow(static_cast<uint32_t>(windowHandle()->winId()),
                            static_cast<uint32_t>(other->windowHandle()->winId()));
}

void NativeWindow::RestackBelow(NativeWindow& raised) {
    for (NativeWindow* window : g_windows) {
        if (window->m_above == raised.m_id && window->isVisible())
            window->StayBelow(raised.m_id);
    }
}

void NativeWindow::Send(Input input) const {
    input.window = m_id;
    SendInput(input);
}

void NativeWindow::paintEvent(QPaintEvent* event) {
    std::lock_guard guard(m_front->lock);
    if (!m_front->pixels)
        return;
    const gdi::Pixels& pixels = *m_front->pixels;
    const auto format = m_look.layered ? QImage::Format_ARGB32_Premultiplied : QImage::Format_RGB32;
    const QImage image(reinterpret_cast<const uchar*>(pixels.Row(0)), pixels.Width(), pixels.Height(),
                       pixels.Stride() * 4, format);
    QPainter painter(this);
    painter.setCompositionMode(QPainter::CompositionMode_Source);
    for (const QRect& part : event->region())
        painter.drawImage(part.topLeft(), image, part);
}

void NativeWindow::closeEvent(QCloseEvent* event) {
    event->ignore();
    Input input;
    input.kind = Input::CloseAsked;
    Send(input);
}

bool NativeWindow::nativeEvent(const QByteArray& type, void* message, qintptr*) {
    if (type == "xcb_generic_event_t" &&
        (static_cast<xcb_generic_event_t*>(message)->response_type & 0x7F) == XCB_CONFIGURE_NOTIFY)
        Notice();
    return false;
}

void NativeWindow::Notice() {
    m_isAnswered = true;
    if (!m_check.isActive())
        m_check.start(c_noticeTime);
}

// Notices of what we asked for come late and out of step. So the desktop is left in peace for a while after the last
// wish; then the place where the window lies counts.
void NativeWindow::ReportPlace() {
    if (!HasDisplay() || !isVisible() || !m_look.managed || m_minimized)
        return;
    const QRect place = PlaceOnScreen();
    Qt::WindowStates state = windowState() & (Qt::WindowMaximized | Qt::WindowFullScreen);
    if (state & Qt::WindowFullScreen)  // some desktops take "maximised" off meanwhile, which is nobody's wish
        state.setFlag(Qt::WindowMaximized, m_state & Qt::WindowMaximized);
    if (place == m_place && state == m_state) {
        m_isTold = false;
        return;
    }
    if (!m_isAnswered && !m_asked.hasExpired(c_longestWait))
        return m_check.start(c_answerTime);
    // The notice comes back to here; once, for Qt may see the middle of the window on the other side of the border.
    m_isTold = !m_isTold && HasLeftItsScreen() && xserver::TellPlace(static_cast<uint32_t>(windowHandle()->winId()));
    if (m_isTold)
        return;
    if (!state && m_state == (Qt::WindowMaximized | Qt::WindowFullScreen)) {
        m_state = Qt::WindowMaximized;
        MaximizeAnew();
        return AwaitAnswer();
    }
    // Filling the screen is a way of being maximised for the program: its normal place stays.
    const bool isMaximized = bool(state), wasMaximized = bool(m_state);
    Input input;
    input.kind = isMaximized == wasMaximized ? Input::Placed : isMaximized ? Input::Maximized : Input::Unmaximized;
    input.place = FromQt(place);
    input.before = FromQt(m_place);
    input.report = ++m_report;
    m_place = place;
    m_state = state;
    if (state == Qt::WindowMaximized)
        NoteWorkArea(input.place);
    Send(input);
}

void NativeWindow::changeEvent(QEvent* event) {
    if (event->type() == QEvent::WindowStateChange && HasDisplay() && isVisible()) {
        const bool minimized = windowState() & Qt::WindowMinimized;
        if (minimized == m_minimized) {
            Notice();
        } else {
            m_minimized = minimized;
            AwaitAnswer();
            Input input;
            input.kind = minimized ? Input::Minimized : Input::Restored;
            Send(input);
        }
    }
    QWidget::changeEvent(event);
}

void NativeWindow::inputMethodEvent(QInputMethodEvent* event) {
    if (OfferKeys(m_id, *event))
        return;
    Input input;
    input.kind = Input::Typing;
    if (!event->commitString().isEmpty()) {
        Send(input);  // before the word opens another field
        input.kind = Input::Text;
        input.text = GbkFrom(event->commitString());
        Send(input);
        input.kind = Input::Typing;
    }
    if (event->commitString().isEmpty() || !event->preeditString().isEmpty()) {
        input.text = GbkFrom(event->preeditString());
        Send(input);
    }
    event->accept();
}

QVariant NativeWindow::inputMethodQuery(Qt::InputMethodQuery query) const {
    if (query == Qt::ImEnabled)
        return g_hasInputMethod;
    if (query == Qt::ImCursorRectangle)
        return QRect(g_caret.topLeft() - pos(), g_caret.size());
    return QWidget::inputMethodQuery(query);
}

void NativeWindow::Mouse(QMouseEvent* event, Input::Kind kind) {
    const QPoint screen = event->globalPosition().toPoint();
    Input input;
    input.kind = kind;
    input.screen = {screen.x(), screen.y()};
    input.button = FlagsFrom(event->button(), {});
    input.buttons = FlagsFrom(event->buttons(), event->modifiers());
    NotePointer(input.screen);
    Send(input);
}

void NativeWindow::Wheel(QWheelEvent* event) {
    const QPoint screen = event->globalPosition().toPoint();
    Input input;
    input.screen = {screen.x(), screen.y()};
    input.buttons = FlagsFrom(event->buttons(), event->modifiers());
    // Alt turns the wheel sideways on its way through Qt.
    const QPoint delta = event->angleDelta();
    const bool side = delta.x() && !delta.y() && !(event->modifiers() & Qt::AltModifier);
    input.kind = side ? Input::SideWheel : Input::Wheel;
    input.delta = delta.y() ? delta.y() : delta.x();
    if (input.delta)
        Send(input);
}

bool NativeWindow::event(QEvent* event) {
    if (event->spontaneous() && IsPointerInjected() && (event->isPointerEvent() || event->type() == QEvent::Leave))
        return true;
    if (TakeDragEvent(m_id, *event))
        return true;
    switch (event->type()) {
        case QEvent::MouseMove:
            Mouse(static_cast<QMouseEvent*>(event), Input::Move);
            return true;
        case QEvent::MouseButtonPress:
        case QEvent::MouseButtonDblClick:
            Mouse(static_cast<QMouseEvent*>(event), Input::Press);
            return true;
        case QEvent::MouseButtonRelease:
            Mouse(static_cast<QMouseEvent*>(event), Input::Release);
            return true;
        case QEvent::Wheel:
            Wheel(static_cast<QWheelEvent*>(event));
            return true;
        case QEvent::Leave: {
            Input input;
            input.kind = Input::Leave;
            Send(input);
            return true;
        }
        case QEvent::ShortcutOverride:
            event->accept();
            return true;
        case QEvent::KeyPress:
        case QEvent::KeyRelease: {
            if (OfferKeys(m_id, *event))
                return true;
            const auto* key = static_cast<QKeyEvent*>(event);
            Input input = InputFromKey(*key);
            if (!input.key && !input.text.empty())
                input.kind = Input::Text;  // an input method that types by plain keys
            if (key->type() == QEvent::KeyRelease && key->isAutoRepeat())
                return true;
            input.window = m_id;
            if (input.key || !input.text.empty())
                SendKey(input);
            return true;
        }
        case QEvent::WindowActivate:
            ReportActivation();
            return QWidget::event(event);
        case QEvent::WindowDeactivate:
            QTimer::singleShot(c_activationWait, qApp, ReportLostFront);
            return QWidget::event(event);
        default:
            return QWidget::event(event);
    }
}

}  // namespace display
