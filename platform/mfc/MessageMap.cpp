/*
 * Turns raw messages into typed calls of handlers. An Entry's call leads through CallMember to one
 * of the shapes here, which unpacks wParam, lParam and id from the Call, runs the member function
 * on the target and reports whether the message is dealt with. How the handler's return value is
 * used depends on the second argument of SHAPE: dropped, stored as the answer, or taken as the
 * report itself.
 */
#include "platform/mfc/Controls.h"
#include "platform/mfc/Menu.h"
#include "platform/mfc/Wnd.h"

namespace message_map {

namespace {

// lParam packs x in its low half and y in its high half.
CPoint PointOf(const Call& call) {
    return CPoint(call.lParam);
}
// Takes wParam or lParam alike; they differ in signedness, hence the auto.
CWnd* WindowOf(auto handle) {
    return CWnd::FromHandle((HWND)handle);
}
// Low and High give unsigned halves: of 0x02580320 they give 800 and 600. A half that may be
// negative needs a cast to short, as in Wheel.
UINT Low(auto value) {
    return LOWORD(static_cast<DWORD_PTR>(value));
}
UINT High(auto value) {
    return HIWORD(static_cast<DWORD_PTR>(value));
}
// Null stays null through the cast, which tells the handler that a window's standard bar was
// moved.
CScrollBar* BarOf(const Call& call) {
    return static_cast<CScrollBar*>(WindowOf(call.lParam));
}

// The caller may pass no place for the answer. The plain cast lets numbers and handles alike be
// stored.
BOOL Done(const Call& call, auto result) {
    if (call.result)
        *call.result = (LRESULT)result;
    // TRUE means dealt with, whatever the answer: an OnEraseBkgnd that returns FALSE stores 0 and
    // still ends the search here.
    return TRUE;
}
BOOL Done(const Call& call) {
    return Done(call, 0);
}

}  // namespace

// Each shape once: the member function, the arguments that it takes from the message, and what it answers.
#define SHAPE(name, result, arguments)                                                                \
    BOOL name([[maybe_unused]] CCmdTarget& target, MemberOf<CCmdTarget, decltype(name)>::Type member, \
              [[maybe_unused]] const Call& call) {                                                    \
        result((target.*member) arguments);                                                           \
    }
// For handlers that return void: the answer is 0.
#define NOTHING(...) \
    __VA_ARGS__;     \
    return Done(call)
#define ANSWER(...) return Done(call, __VA_ARGS__)
// The handler's own BOOL is the report, so FALSE leaves the message open to others. Nothing is
// stored here.
#define WHETHER(...) return __VA_ARGS__
// The handler gets call.result itself and writes its answer there; the message counts as dealt
// with even if it writes nothing.
#define OWN_RESULT(...) \
    __VA_ARGS__;        \
    return TRUE

// The member's type comes from the shape's declaration in the header, so a new shape must be
// declared there first, and its arguments here must fit that declaration.
SHAPE(Plain, NOTHING, ())
SHAPE(Timer, NOTHING, (call.wParam))
SHAPE(SysCommand, NOTHING, (static_cast<UINT>(call.wParam), call.lParam))
SHAPE(Size, NOTHING,
      (static_cast<UINT>(call.wParam), static_cast<int>(Low(call.lParam)), static_cast<int>(High(call.lParam))))
SHAPE(Move, NOTHING, (GET_X_LPARAM(call.lParam), GET_Y_LPARAM(call.lParam)))
SHAPE(Mouse, NOTHING, (static_cast<UINT>(call.wParam), PointOf(call)))
SHAPE(Key, NOTHING, (static_cast<UINT>(call.wParam), Low(call.lParam), High(call.lParam)))
SHAPE(Scroll, NOTHING, (Low(call.wParam), High(call.wParam), BarOf(call)))
SHAPE(Activate, NOTHING, (Low(call.wParam), WindowOf(call.lParam), static_cast<BOOL>(High(call.wParam))))
SHAPE(MdiActivate, NOTHING,
      (static_cast<CWnd&>(target).m_hWnd == (HWND)call.lParam, WindowOf(call.lParam), WindowOf(call.wParam)))
SHAPE(Show, NOTHING, (static_cast<BOOL>(call.wParam), static_cast<UINT>(call.lParam)))
SHAPE(ActivateApp, NOTHING, (static_cast<BOOL>(call.wParam), static_cast<DWORD>(call.lParam)))
SHAPE(Flag, NOTHING, (static_cast<BOOL>(call.wParam)))
SHAPE(OtherWindow, NOTHING, (WindowOf(call.wParam)))
SHAPE(OtherWindowOfLParam, NOTHING, (WindowOf(call.lParam)))
SHAPE(ContextMenu, NOTHING, (WindowOf(call.wParam), PointOf(call)))
SHAPE(SettingChange, NOTHING, (static_cast<UINT>(call.wParam), (const char*)call.lParam))
SHAPE(InitMenu, NOTHING, (CMenu::FromHandle((HMENU)call.wParam)))
SHAPE(MenuPopup, NOTHING,
      (CMenu::FromHandle((HMENU)call.wParam), Low(call.lParam), static_cast<BOOL>(High(call.lParam))))
SHAPE(MenuSelect, NOTHING, (Low(call.wParam), High(call.wParam), (HMENU)call.lParam))
SHAPE(MinMax, NOTHING, ((MINMAXINFO*)call.lParam))
SHAPE(WindowPos, NOTHING, ((WINDOWPOS*)call.lParam))
SHAPE(NcCalcSize, NOTHING, (static_cast<BOOL>(call.wParam), (NCCALCSIZE_PARAMS*)call.lParam))
SHAPE(DrawItem, NOTHING, (static_cast<int>(call.wParam), (DRAWITEMSTRUCT*)call.lParam))
SHAPE(MeasureItem, NOTHING, (static_cast<int>(call.wParam), (MEASUREITEMSTRUCT*)call.lParam))
SHAPE(StyleChange, NOTHING, (static_cast<int>(call.wParam), (STYLESTRUCT*)call.lParam))
SHAPE(Sizing, NOTHING, (static_cast<UINT>(call.wParam), (RECT*)call.lParam))
SHAPE(Create, ANSWER, ((CREATESTRUCT*)call.lParam))
SHAPE(Question, ANSWER, ())
SHAPE(NcCreate, ANSWER, ((CREATESTRUCT*)call.lParam))
SHAPE(NcActivate, ANSWER, (static_cast<BOOL>(call.wParam)))
SHAPE(EraseBackground, ANSWER, (CDC::FromHandle((HDC)call.wParam)))
SHAPE(SetCursor, ANSWER, (WindowOf(call.wParam), Low(call.lParam), High(call.lParam)))
SHAPE(CopyData, ANSWER, (WindowOf(call.wParam), (COPYDATASTRUCT*)call.lParam))
SHAPE(DialogCode, ANSWER, ())
SHAPE(HitTest, ANSWER, (PointOf(call)))
SHAPE(MouseActivate, ANSWER, (WindowOf(call.wParam), Low(call.lParam), High(call.lParam)))
SHAPE(QueryDragIcon, ANSWER, ())
SHAPE(Any, ANSWER, (call.wParam, call.lParam))

// The kind is told by the message's own number.
SHAPE(ControlColor, ANSWER, (CDC::FromHandle((HDC)call.wParam), WindowOf(call.lParam), call.id - WM_CTLCOLORMSGBOX))

// Unused wheel turns go on to the parent, so the answer counts.
BOOL Wheel(CCmdTarget& target, MemberOf<CCmdTarget, decltype(Wheel)>::Type member, const Call& call) {
    // The cast restores the sign of the turn: 0xFF88 becomes -120. On FALSE the result stays
    // unwritten.
    if (!(target.*member)(Low(call.wParam), static_cast<short>(High(call.wParam)), PointOf(call)))
        return FALSE;
    return Done(call);
}

BOOL OwnColor(CCmdTarget& target, MemberOf<CCmdTarget, decltype(OwnColor)>::Type member, const Call& call) {
    // The id must be that of the specific colour message: WM_CTLCOLOREDIT is one above
    // WM_CTLCOLORMSGBOX and so gives CTLCOLOR_EDIT.
    const HBRUSH brush = (target.*member)(CDC::FromHandle((HDC)call.wParam), call.id - WM_CTLCOLORMSGBOX);
    // A null brush stops before Done, so no answer is stored and FALSE is returned.
    return brush && Done(call, brush);
}

// From here on id is that of the command or control, not a message number.
SHAPE(CommandOfRange, NOTHING, (call.id))
SHAPE(CommandOrNot, WHETHER, (call.id))
SHAPE(UpdateCommand, NOTHING, ((CCmdUI*)call.lParam))
SHAPE(Notify, OWN_RESULT, ((NMHDR*)call.lParam, call.result))
SHAPE(NotifyOfRange, OWN_RESULT, (call.id, (NMHDR*)call.lParam, call.result))
SHAPE(NotifyOrNot, WHETHER, (call.id, (NMHDR*)call.lParam, call.result))
SHAPE(ReflectedOrNot, WHETHER, ())
SHAPE(ReflectedNotifyOrNot, WHETHER, ((NMHDR*)call.lParam, call.result))
SHAPE(ReflectedScroll, NOTHING, (Low(call.wParam), High(call.wParam)))

}  // namespace message_map
