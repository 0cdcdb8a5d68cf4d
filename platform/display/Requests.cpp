#include "platform/display/Requests.h"

#include <QApplication>
#include <QBitmap>
#include <QCursor>
#include <QPainter>
#include <QScreen>
#include <QThread>
#include <QWindow>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <condition_variable>
#include <deque>
#include <future>

#include "platform/display/Activation.h"
#include "platform/display/Application.h"
#include "platform/display/DisplayThread.h"
#include "platform/display/Embedded.h"
#include "platform/display/Keys.h"
#include "platform/display/NativeWindow.h"
#include "platform/display/XServer.h"

// The queue of requests from the program's threads, and what each of them does on the display thread.
namespace display {
namespace {

std::mutex g_lock;
std::deque<std::function<void()>> g_requests;
std::vector<Screen> g_screens{{{0, 0, 1920, 1080}, {0, 0, 1920, 1080}, true}};
std::atomic<InputSink> g_sink{nullptr};
std::atomic<bool> g_hasDisplay{false};
std::atomic<uint64_t> g_pointer{0};
std::atomic<bool> g_injected{false};  // by a made-up hand; the real pointer is elsewhere
thread_local DWORD t_injectedTime = 0;
std::atomic<int> g_activationsOnTheirWay{0};
std::atomic<DWORD> g_activationPassedOn{0};  // when the newest one went to the desktop
std::atomic<DWORD> g_lastInput{0};

DWORD Now() {
    using namespace std::chrono;
    return static_cast<DWORD>(duration_cast<milliseconds>(steady_clock::now().time_since_epoch()).count());
}

class Receiver : public QObject {
protected:
    // One request an event: a request that runs a loop of its own (a print dialog) must not stop those behind it.
    bool event(QEvent* event) override {
        if (event->type() != QEvent::User)
            return QObject::event(event);
        std::function<void()> request;
        {
            std::lock_guard guard(g_lock);
            if (g_requests.empty())
                return true;
            request = std::move(g_requests.front());
            g_requests.pop_front();
            if (!g_requests.empty())
                QCoreApplication::postEvent(this, new QEvent(QEvent::User));
        }
        request();
        return true;
    }
};
Receiver* g_receiver = nullptr;

class InputWatch : public QObject {
public:
    using QObject::QObject;

private:
    bool eventFilter(QObject*, QEvent* event) override {
        switch (event->type()) {
            case QEvent::KeyPress:
            case QEvent::InputMethod:
            case QEvent::MouseButtonPress:
            case QEvent::MouseMove:
            case QEvent::Wheel:
            case QEvent::TouchBegin:
                g_lastInput = Now();
                break;
            default:
                break;
        }
        return false;
    }
};

template <typename Call>
void WithWindow(WindowId id, Call&& call) {
    OnDisplay([id, call = std::forward<Call>(call)] {
        if (NativeWindow* window = NativeWindow::Find(id))
            call(*window);
    });
}

QImage ImageOf(const gdi::Pixels& pixels) {
    QImage image(pixels.Width(), pixels.Height(), QImage::Format_ARGB32_Premultiplied);
    for (int y = 0; y < pixels.Height(); ++y)
        std::copy_n(pixels.Row(y), pixels.Width(), reinterpret_cast<uint32_t*>(image.scanLine(y)));
    return image;
}

QCursor SystemCursor(int number) {
    switch (number) {
        case 0:
            return Qt::BlankCursor;
        case 32513:
            return Qt::IBeamCursor;
        case 32514:
            return Qt::WaitCursor;
        case 32515:
            return Qt::CrossCursor;
        case 32516:
            return Qt::UpArrowCursor;
        case 32642:
            return Qt::SizeFDiagCursor;
        case 32643:
            return Qt::SizeBDiagCursor;
        case 32644:
            return Qt::SizeHorCursor;
        case 32645:
            return Qt::SizeVerCursor;
        case 32646:
            return Qt::SizeAllCursor;
        case 32648:
            return Qt::ForbiddenCursor;
        case 32649:
            return Qt::PointingHandCursor;
        case 32650:
            return Qt::BusyCursor;
        case 32651:
            return Qt::WhatsThisCursor;
        default:
            return Qt::ArrowCursor;
    }
}

uint64_t Pack(POINT point) {
    return static_cast<uint64_t>(static_cast<uint32_t>(point.x)) << 32 | static_cast<uint32_t>(point.y);
}
POINT Unpack(uint64_t packed) {
    return {static_cast<LONG>(packed >> 32), static_cast<LONG>(packed)};
}

// A scaled screen keeps its corner.
POINT FromDots(POINT dots) {
    for (const Screen& screen : Screens()) {
        const RECT& full = screen.full;
        const POINT point{full.left + (dots.x - full.left) / screen.scale,
                          full.top + (dots.y - full.top) / screen.scale};
        if (PtInRect(&full, point))
            return point;
    }
    return dots;
}

gdi::PixelsPtr GrabNow(const RECT& area) {
    const gdi::PixelsPtr pixels = gdi::MakePixels(area.right - area.left, area.bottom - area.top);
    pixels->Fill(0xFF000000);
    QImage image(reinterpret_cast<uchar*>(pixels->Row(0)), pixels->Width(), pixels->Height(), QImage::Format_RGB32);
    QPainter painter(&image);
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    for (QScreen* screen : QGuiApplication::screens())
        painter.drawPixmap(screen->geometry().translated(-area.left, -area.top), screen->grabWindow(0));
    return pixels;
}

void InjectMouse(const Input& input, NativeWindow& window) {
    const QPointF screen(input.screen.x, input.screen.y);
    QWidget* target = window.childAt(window.mapFromGlobal(screen).toPoint());  // an embedded one
    if (!target)
        target = static_cast<QWidget*>(PageAt(window.Id(), input.screen, input.kind == Input::Press));
    if (!target)
        target = &window;
    else if (input.kind == Input::Press)
        target->setFocus();
    const QPointF local = target->mapFromGlobal(screen);
    const auto modifiers = ModifiersFrom(input.buttons, input.alt);
    if (input.kind == Input::Wheel || input.kind == Input::SideWheel) {
        const QPoint delta = input.kind == Input::Wheel ? QPoint(0, input.delta) : QPoint(input.delta, 0);
        QWheelEvent event(local, screen, {}, delta, ButtonsFrom(input.buttons), modifiers, Qt::NoScrollPhase, false);
        QApplication::sendEvent(target, &event);
        return;
    }
    const QEvent::Type type = input.kind == Input::Move    ? QEvent::MouseMove
                              : input.kind == Input::Press ? QEvent::MouseButtonPress
                                                           : QEvent::MouseButtonRelease;
    QMouseEvent event(type, local, screen, ButtonFrom(input.button), ButtonsFrom(input.buttons), modifiers);
    QApplication::sendEvent(target, &event);
}

// An embedded widget with the focus gets the keys, as it does from Qt.
QWidget* KeyTarget(NativeWindow& window) {
    return window.focusWidget() ? window.focusWidget() : &window;
}

void InjectNow(const Input& input) {
    NativeWindow* window = NativeWindow::Find(input.window);
    if (!window)
        return;
    t_injectedTime = input.time;
    switch (input.kind) {
        case Input::KeyDown:
        case Input::KeyUp: {
            const auto type = input.kind == Input::KeyDown ? QEvent::KeyPress : QEvent::KeyRelease;
            auto modifiers = ModifiersFrom(input.buttons, input.alt);
            modifiers.setFlag(Qt::KeypadModifier, input.key >= 0x60 && input.key <= 0x6F);
            QKeyEvent event(type, QtKeyFrom(input.key), modifiers, TextFrom(input.text), input.repeated);
            QApplication::sendEvent(KeyTarget(*window), &event);
            break;
        }
        case Input::Text:
        case Input::Typing: {
            const QString text = TextFrom(input.text);
            QInputMethodEvent event(input.kind == Input::Typing ? text : QString(), {});
            if (input.kind == Input::Text)
                event.setCommitString(text);
            QApplication::sendEvent(KeyTarget(*window), &event);
            break;
        }
        default:
            g_injected = true;
            InjectMouse(input, *window);
            break;
    }
    t_injectedTime = 0;
}

}  // namespace

bool OnDisplay(std::function<void()> call) {
    std::lock_guard guard(g_lock);
    if (!g_receiver)
        return false;
    g_requests.push_back(std::move(call));
    if (g_requests.size() == 1)
        QCoreApplication::postEvent(g_receiver, new QEvent(QEvent::User));
    return true;
}

bool IsDisplayThread() {
    return g_receiver && QThread::currentThread() == g_receiver->thread();
}

void* NativeWidget(WindowId window) {
    return NativeWindow::Find(window);
}

void HandBackKey(WindowId window, void* keyEvent) {
    Input input = InputFromKey(*static_cast<QKeyEvent*>(keyEvent));
    input.window = window;
    SendInput(input);
}

void StartRequests() {
    g_hasDisplay = QGuiApplication::platformName() == "xcb";
    ReadScreens();
    const auto watch = [](QScreen* screen) {
        QObject::connect(screen, &QScreen::availableGeometryChanged, [] { ReadScreens(); });
        QObject::connect(screen, &QScreen::geometryChanged, [] { ReadScreens(); });
    };
    for (QScreen* screen : QGuiApplication::screens())
        watch(screen);
    QObject::connect(qApp, &QGuiApplication::screenAdded, [watch](QScreen* screen) {
        watch(screen);
        ReadScreens();
    });
    QObject::connect(qApp, &QGuiApplication::screenRemoved, [] { ReadScreens(); });
    qApp->installEventFilter(new InputWatch(qApp));
    std::lock_guard guard(g_lock);
    g_receiver = new Receiver;
}

void StopRequests() {
    Receiver* receiver = nullptr;
    {
        std::lock_guard guard(g_lock);
        std::swap(receiver, g_receiver);
        g_requests.clear();
    }
    delete receiver;
    for (NativeWindow* window : NativeWindow::All())
        delete window;
}

void ReadScreens() {
    std::vector<Screen> screens;
    const auto toRect = [](const QRect& r) { return RECT{r.x(), r.y(), r.x() + r.width(), r.y() + r.height()}; };
    for (const QScreen* screen : QGuiApplication::screens())
        screens.push_back({toRect(screen->geometry()), toRect(screen->availableGeometry()),
                           screen == QGuiApplication::primaryScreen(), max(1, qRound(screen->devicePixelRatio()))});
    if (!screens.empty())
        TakeScreens(screens);
}

void TakeScreens(std::vector<Screen> screens) {
    bool isSame, isScaled;
    {
        std::lock_guard guard(g_lock);
        isSame = std::equal(screens.begin(), screens.end(), g_screens.begin(), g_screens.end(),
                            [](const Screen& a, const Screen& b) { return EqualRect(&a.full, &b.full); });
        isScaled = screens.front().scale != g_screens.front().scale;  // by the desktop's density, one for all
        // Of several screens Qt does not know where their panels are; a maximised window has shown it.
        for (Screen& screen : screens) {
            for (const Screen& known : g_screens) {
                if (screens.size() > 1 && EqualRect(&screen.full, &known.full))
                    screen.work = known.work;
            }
        }
        g_screens = screens;
    }
    if (isScaled) {
        for (NativeWindow* window : NativeWindow::All())
            window->TakeScale();
    }
    if (isSame)  // only a panel
        return;
    for (const NativeWindow* window : NativeWindow::All()) {
        Input input;
        input.kind = Input::ScreensChanged;
        input.window = window->Id();
        SendInput(input);
        break;
    }
}

void NoteWorkArea(const RECT& area) {
    std::lock_guard guard(g_lock);
    for (Screen& screen : g_screens) {
        if (PtInRect(&screen.full, {area.left, area.top}))
            screen.work = area;
    }
}

std::vector<Screen> Screens() {
    std::lock_guard guard(g_lock);
    return g_screens;
}

gdi::PixelsPtr GrabScreens(const RECT& area) {
    const auto picture = std::make_shared<std::promise<gdi::PixelsPtr>>();
    auto grabbed = picture->get_future();
    if (!g_hasDisplay || !OnDisplay([=] { picture->set_value(GrabNow(area)); }))
        return nullptr;
    return grabbed.wait_for(std::chrono::seconds(5)) == std::future_status::ready ? grabbed.get() : nullptr;
}

bool HasDisplay() {
    return g_hasDisplay;
}

void SetInputSink(InputSink sink) {
    g_sink = sink;
}

unsigned LastInputTime() {
    return g_lastInput;
}

void SendInput(Input input) {
    input.time = t_injectedTime ? t_injectedTime : Now();
    if (const InputSink sink = g_sink)
        sink(input);
}

void NotePointer(POINT screen) {
    g_pointer = Pack(screen);
}

bool IsPointerInjected() {
    return g_injected;
}

POINT PointerPosition() {
    // The pointer moves outside our windows too, where no event tells of it.
    POINT asked;
    return g_hasDisplay && !g_injected && xserver::QueryPointer(asked) ? FromDots(asked) : Unpack(g_pointer);
}

void CreateNative(WindowId id, const Look& look, FrontPtr front) {
    OnDisplay([=] { new NativeWindow(id, look, front); });
}

void DestroyNative(WindowId id) {
    WithWindow(id, [](NativeWindow& window) { delete &window; });
}

void ChangeLook(WindowId id, const Look& look) {
    WithWindow(id, [look](NativeWindow& window) { window.SetLook(look); });
}

void ShowNative(WindowId id, ShowAs how, bool activate) {
    WithWindow(id, [=](NativeWindow& window) { window.ShowAs(how, activate); });
}

void MoveNative(WindowId id) {
    WithWindow(id, [](NativeWindow& window) { window.Place(); });
}

void MaximizeNative(WindowId id) {
    WithWindow(id, [](NativeWindow& window) { window.Maximize(); });
}

void ShapeNative(WindowId id, bool shaped, const gdi::Region& shape) {
    WithWindow(id, [=](NativeWindow& window) {
        if (!shaped) {
            window.clearMask();
            return;
        }
        std::vector<QRect> rects;
        rects.reserve(shape.Rects().size());
        for (const RECT& part : shape.Rects())
            rects.emplace_back(part.left, part.top, part.right - part.left, part.bottom - part.top);
        QRegion region;
        region.setRects(rects.data(), static_cast<int>(rects.size()));
        window.setMask(region);
    });
}

void FadeNative(WindowId id, int alpha) {
    WithWindow(id, [=](NativeWindow& window) { window.setWindowOpacity(alpha / 255.0); });
}

void IconNative(WindowId id, gdi::PixelsPtr icon) {
    WithWindow(id, [=](NativeWindow& window) {
        window.setWindowIcon(icon ? QIcon(QPixmap::fromImage(ImageOf(*icon))) : QIcon());
    });
}

void RaiseNative(WindowId id, bool withOwner) {
    WithWindow(id, [withOwner](NativeWindow& window) {
        if (!g_hasDisplay)  // no order there
            return;
        // Desktops keep it above its owner by themselves. Some activate what a program raises.
        if (!withOwner || !window.IsManaged() || !xserver::HasManager())
            window.raise();
        NativeWindow::RestackBelow(window);
    });
}

void LowerNative(WindowId id, WindowId above) {
    WithWindow(id, [above](NativeWindow& window) {
        window.StayBelow(above);
        if (!above)
            window.lower();
    });
}

void ActivateNative(WindowId id) {
    ++g_activationsOnTheirWay;
    OnDisplay([id] {
        if (NativeWindow* window = NativeWindow::Find(id))
            window->AskActivation();
        g_activationPassedOn = Now();
        --g_activationsOnTheirWay;
    });
}

bool IsOvertaken(const Input& told) {
    constexpr DWORD c_longestDelay = 3600000;  // what seems to be older came weeks later: times begin anew
    if (told.time == 0)                        // not from the desktop
        return false;
    const DWORD before = g_activationPassedOn - told.time;
    return g_activationsOnTheirWay > 0 || (g_activationPassedOn != 0 && before != 0 && before < c_longestDelay);
}

void FlashNative(WindowId id) {
    WithWindow(id, [](NativeWindow& window) { QApplication::alert(&window); });
}

void Present(WindowId id) {
    WithWindow(id, [](NativeWindow& window) { window.ShowFresh(); });
}

void GrabPointer(WindowId id) {
    OnDisplay([id] {
        if (QWidget* grabber = QWidget::mouseGrabber())
            grabber->releaseMouse();
        if (!g_hasDisplay || !id)
            return;
        // A window that is hardly shown cannot take the pointer; its owner can, and the target is found by point.
        NativeWindow* window = NativeWindow::Find(id);
        while (window && !(window->windowHandle() && window->windowHandle()->isExposed()))
            window = NativeWindow::Find(window->Owner());
        if (window)
            window->grabMouse();
    });
}

void MovePointer(POINT screen) {
    g_pointer = Pack(screen);
    OnDisplay([=] { QCursor::setPos(screen.x, screen.y); });
}

void ShowPointer(int systemCursor, gdi::PixelsPtr picture, POINT hotSpot) {
    OnDisplay([=] {
        static QCursor s_shown(Qt::ArrowCursor);
        s_shown =
            picture ? QCursor(QPixmap::fromImage(ImageOf(*picture)), hotSpot.x, hotSpot.y) : SystemCursor(systemCursor);
        for (NativeWindow* window : NativeWindow::All())
            window->setCursor(s_shown);
    });
}

void PlaceInputMethod(const RECT& caret) {
    OnDisplay([=] {
        NativeWindow::PlaceCaret({caret.left, caret.top, caret.right - caret.left, caret.bottom - caret.top});
    });
}

void EnableInputMethod(bool isEnabled) {
    OnDisplay([=] { NativeWindow::EnableInputMethod(isEnabled); });
}

void Beep() {
    OnDisplay([] { QApplication::beep(); });
}

void Inject(const Input& input) {
    OnDisplay([input] { InjectNow(input); });
}

void WaitForDisplay() {
    if (IsDisplayThread())
        return;
    struct Done {
        std::mutex lock;
        std::condition_variable wake;
        bool done = false;
    };
    const auto state = std::make_shared<Done>();
    const bool asked = OnDisplay([state] {
        std::lock_guard guard(state->lock);
        state->done = true;
        state->wake.notify_all();
    });
    if (!asked)
        return;
    std::unique_lock lock(state->lock);
    state->wake.wait_for(lock, std::chrono::seconds(5), [&] { return state->done; });
}

}  // namespace display
