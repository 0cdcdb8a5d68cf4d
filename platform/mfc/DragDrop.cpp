#include <atomic>
#include <future>
#include <memory>
#include <optional>
#include <utility>

#include "platform/display/Dragging.h"
#include "platform/mfc/DataTransfer.h"
#include "platform/text/Convert.h"
#include "platform/user/Core.h"

// A drag among our own windows is a loop that holds the mouse. When it leaves them, the desktop takes it over.
namespace {

constexpr const char* c_targetProperty = "DropTarget";
constexpr UINT c_restingTick = 50;
constexpr DROPEFFECT c_effects = DROPEFFECT_COPY | DROPEFFECT_MOVE | DROPEFFECT_LINK;

HWND TargetAt(POINT screen) {
    for (HWND window = WindowFromPoint(screen); window; window = GetParent(window)) {
        if (!IsWindowEnabled(window) || !IsWindowEnabled(GetAncestor(window, GA_ROOT)))
            return nullptr;
        if (GetProp(window, c_targetProperty))
            return window;
        if (!(GetWindowLong(window, GWL_STYLE) & WS_CHILD))
            break;
    }
    return nullptr;
}

// Data on their way over the targets: tells each when they come, move, go and fall.
class Passage {
public:
    Passage(TransferredData data, DROPEFFECT allowed) : m_data(std::move(data)), m_allowed(allowed) {}

    DROPEFFECT Move(POINT screen, DWORD keys) {
        const HWND under = TargetAt(screen);
        const bool enters = under != m_window;
        if (enters)
            Leave();
        m_window = under;
        m_effect = Ask(screen, [&](COleDropTarget& target, CWnd* window, CPoint point) {
            const DROPEFFECT scroll = target.OnDragScroll(window, keys, point);
            if (enters)
                return target.OnDragEnter(window, &m_data, keys, point);
            return scroll & DROPEFFECT_SCROLL ? scroll : target.OnDragOver(window, &m_data, keys, point);
        });
        return m_effect;
    }

    void Leave() {
        Ask({}, [](COleDropTarget& target, CWnd* window, CPoint) {
            target.OnDragLeave(window);
            return DROPEFFECT_NONE;
        });
        m_window = nullptr;
    }

    DROPEFFECT Drop(POINT screen, DWORD keys) {
        if (!Move(screen, keys)) {
            Leave();
            return DROPEFFECT_NONE;
        }
        return Ask(screen, [&](COleDropTarget& target, CWnd* window, CPoint point) {
            return target.OnDrop(window, &m_data, m_effect, point) ? m_effect : DROPEFFECT_NONE;
        });
    }

private:
    // On the target's thread. One effect, and one that the source allows.
    template <class Question>
    DROPEFFECT Ask(CPoint point, Question question) {
        DROPEFFECT effect = DROPEFFECT_NONE;
        CallOnThreadOf(m_window, [&, window = m_window] {
            ScreenToClient(window, &point);
            if (auto* target = static_cast<COleDropTarget*>(GetProp(window, c_targetProperty)))
                effect = question(*target, CWnd::FromHandle(window), point) & c_effects;
        });
        if (effect == DROPEFFECT_MOVE && !(m_allowed & DROPEFFECT_MOVE))
            effect = DROPEFFECT_COPY;
        effect &= m_allowed;
        return effect & -effect;
    }

    COleDataObject m_data;
    const DROPEFFECT m_allowed;
    HWND m_window = nullptr;
    DROPEFFECT m_effect = DROPEFFECT_NONE;
};

// --- From the desktop ------------------------------------------------------------------------------------------------

DROPEFFECT Follow(const display::DragNews& news) {
    static thread_local std::optional<Passage> t_passage;
    if (!t_passage)
        t_passage.emplace(TransferredData{{CF_TEXT, text::Utf8ToGbk(news.text) + '\0'}}, news.allowed);
    if (news.kind == display::DragNews::Over)
        return t_passage->Move(news.screen, news.keys);
    Passage ended = *std::exchange(t_passage, std::nullopt);
    if (news.kind == display::DragNews::Dropped)
        return ended.Drop(news.screen, news.keys);
    ended.Leave();
    return DROPEFFECT_NONE;
}

// A thread that is busy must not stop all windows: after a moment the answer is no.
int AnswerDesktop(const display::DragNews& news) {
    const auto effect = std::make_shared<std::promise<DROPEFFECT>>();
    auto answer = effect->get_future();
    user::ThreadQueue* queue = user::QueueOf(reinterpret_cast<HWND>(news.window));
    if (!queue || !user::CallLater(*queue, [=] { effect->set_value(Follow(news)); }))
        return 0;
    const bool inTime = answer.wait_for(std::chrono::milliseconds(100)) == std::future_status::ready;
    return inTime ? static_cast<int>(answer.get()) : 0;
}

// --- From us ---------------------------------------------------------------------------------------------------------

DWORD HeldKeys() {
    const auto held = [](int key, DWORD flag) { return GetKeyState(key) < 0 ? flag : 0; };
    return held(VK_LBUTTON, MK_LBUTTON) | held(VK_RBUTTON, MK_RBUTTON) | held(VK_SHIFT, MK_SHIFT) |
           held(VK_CONTROL, MK_CONTROL) | held(VK_MENU, MK_ALT);
}

bool IsInput(UINT message) {
    return (message >= WM_MOUSEFIRST && message <= WM_MOUSELAST) || (message >= WM_KEYFIRST && message <= WM_KEYLAST);
}

bool NextMessage(MSG& message) {
    if (GetMessage(&message, nullptr, 0, 0) > 0)
        return true;
    PostQuitMessage(static_cast<int>(message.wParam));
    return false;
}

class Drag {
public:
    Drag(const TransferredData& data, DROPEFFECT allowed)
        : m_data(data),
          m_allowed(allowed),
          m_passage(data, allowed),
          m_holder(GetCapture() ? GetCapture() : GetActiveWindow()),
          m_timer(SetTimer(nullptr, 0, c_restingTick, nullptr)) {}
    ~Drag() { KillTimer(nullptr, m_timer); }

    DROPEFFECT Run();

private:
    enum class End { Dropped, Cancelled, Outside };

    End Track(POINT& at);
    bool CanLeave(POINT at) const;
    DROPEFFECT HandToDesktop();

    const TransferredData& m_data;
    const DROPEFFECT m_allowed;
    Passage m_passage;
    const HWND m_holder;
    const UINT_PTR m_timer;
};

bool Drag::CanLeave(POINT at) const {
    const HWND under = WindowFromPoint(at);
    return display::HasDisplay() && m_data.contains(CF_TEXT) && (!under || under == GetDesktopWindow());
}

Drag::End Drag::Track(POINT& at) {
    MSG message;
    while (GetCapture() == m_holder && NextMessage(message)) {
        if (!IsInput(message.message) && !(message.message == WM_TIMER && !message.hwnd && message.wParam == m_timer)) {
            DispatchMessage(&message);
            continue;
        }
        if (message.message >= WM_MOUSEFIRST)
            at = message.pt;
        if (message.message == WM_LBUTTONUP || message.message == WM_RBUTTONUP)
            return End::Dropped;
        if (message.message == WM_KEYDOWN && message.wParam == VK_ESCAPE)
            return End::Cancelled;
        if (CanLeave(at))
            return End::Outside;
        SetCursor(LoadCursor(nullptr, m_passage.Move(at, HeldKeys()) ? IDC_ARROW : IDC_NO));
    }
    return End::Cancelled;
}

DROPEFFECT Drag::HandToDesktop() {
    const auto effect = std::make_shared<std::atomic<int>>(-1);
    const auto top = reinterpret_cast<display::WindowId>(GetAncestor(m_holder, GA_ROOT));
    if (!display::DragText(top, text::GbkToUtf8(m_data.at(CF_TEXT).c_str()), static_cast<int>(m_allowed),
                           [effect](int done) { *effect = done; }))
        return DROPEFFECT_NONE;
    MSG message;
    while (*effect < 0 && NextMessage(message)) {
        if (!IsInput(message.message))
            DispatchMessage(&message);
    }
    return static_cast<DROPEFFECT>(max(0, effect->load()));
}

DROPEFFECT Drag::Run() {
    if (!m_holder || !(HeldKeys() & (MK_LBUTTON | MK_RBUTTON)))
        return DROPEFFECT_NONE;
    if (GetCapture() != m_holder)
        SetCapture(m_holder);
    POINT at = CPoint(static_cast<LPARAM>(GetMessagePos()));
    m_passage.Move(at, HeldKeys());
    const End end = Track(at);
    // The source may end its own dragging when it loses the mouse, so the drop comes first.
    DROPEFFECT effect = DROPEFFECT_NONE;
    if (end == End::Dropped)
        effect = m_passage.Drop(at, HeldKeys());
    else
        m_passage.Leave();
    if (end == End::Outside)
        effect = HandToDesktop();
    if (GetCapture() == m_holder)
        ReleaseCapture();
    SetCursor(LoadCursor(nullptr, IDC_ARROW));
    return effect;
}

}  // namespace

DROPEFFECT COleDataSource::DoDragDrop(DWORD effects) {
    return Drag(m_data, effects).Run();
}

COleDropTarget::~COleDropTarget() {
    COleDropTarget::Revoke();
}

BOOL COleDropTarget::Register(CWnd* window) {
    if (m_hWnd && IsWindow(m_hWnd))
        return FALSE;
    if (!window || GetProp(window->m_hWnd, c_targetProperty) || !SetProp(window->m_hWnd, c_targetProperty, this))
        return FALSE;
    m_hWnd = window->m_hWnd;
    display::SetDropSink(AnswerDesktop);
    return TRUE;
}

void COleDropTarget::Revoke() {
    if (m_hWnd)
        RemoveProp(std::exchange(m_hWnd, nullptr), c_targetProperty);
}

DROPEFFECT COleDropTarget::OnDragEnter(CWnd*, COleDataObject*, DWORD, CPoint) {
    return DROPEFFECT_NONE;
}

DROPEFFECT COleDropTarget::OnDragOver(CWnd*, COleDataObject*, DWORD, CPoint) {
    return DROPEFFECT_NONE;
}

BOOL COleDropTarget::OnDrop(CWnd*, COleDataObject*, DROPEFFECT, CPoint) {
    return FALSE;
}

void COleDropTarget::OnDragLeave(CWnd*) {}

DROPEFFECT COleDropTarget::OnDragScroll(CWnd*, DWORD, CPoint) {
    return DROPEFFECT_NONE;
}
