#pragma once

#include <bit>
#include <cstddef>
#include <iterator>
#include <type_traits>

#include "platform/Types.h"
#include "platform/user/Numbers.h"

// Message maps: which member function takes which message.
//
//   class CQuoteView : public CView {
//       DECLARE_MESSAGE_MAP()
//       afx_msg void OnSize(UINT type, int cx, int cy);
//       afx_msg void OnRefresh();
//   };
//   BEGIN_MESSAGE_MAP(CQuoteView, CView)
//       ON_WM_SIZE()
//       ON_COMMAND(1001, OnRefresh)
//   END_MESSAGE_MAP()
//
// A handler of another shape than the message asks for does not compile.

class CCmdTarget;
class CCmdUI;
class CDC;
class CMenu;
class CScrollBar;
class CWnd;
struct CREATESTRUCT;
struct MINMAXINFO;
struct NCCALCSIZE_PARAMS;
struct NMHDR;
struct WINDOWPOS;
struct DRAWITEMSTRUCT;
struct MEASUREITEMSTRUCT;
struct COPYDATASTRUCT;
struct STYLESTRUCT;

// What kind of control asks for its colours: the last argument of OnCtlColor.
inline constexpr UINT CTLCOLOR_MSGBOX = 0, CTLCOLOR_EDIT = 1, CTLCOLOR_LISTBOX = 2, CTLCOLOR_BTN = 3, CTLCOLOR_DLG = 4,
                      CTLCOLOR_SCROLLBAR = 5, CTLCOLOR_STATIC = 6;

namespace message_map {

// What a handler is called with; the shapes below turn it into arguments.
struct Call {
    UINT id;  // of the command or control; of a window message its own number
    WPARAM wParam;
    LPARAM lParam;
    LRESULT* result;
};

// A pointer to a member function of any type, kept as its bytes.
struct AnyMember {
    void* words[2];
};

// A shape calls a member function with the arguments of one kind of message. TRUE: the message is dealt with.
template <class Result, class... Arguments>
using Shape = BOOL(CCmdTarget&, Result (CCmdTarget::*)(Arguments...), const Call&);

template <class Class, class Function>
struct MemberOf;
template <class Class, class Result, class... Arguments>
struct MemberOf<Class, Shape<Result, Arguments...>> {
    using Type = Result (Class::*)(Arguments...);
};

struct Entry {
    UINT message;  // WM_COMMAND and WM_NOTIFY: decided by code and ids
    UINT code;
    UINT firstId;
    UINT lastId;
    AnyMember member;
    BOOL (*call)(CCmdTarget&, AnyMember, const Call&);
};

template <auto ShapeFunction>
BOOL CallMember(CCmdTarget& target, AnyMember member, const Call& call) {
    using Function = std::remove_pointer_t<decltype(ShapeFunction)>;
    return ShapeFunction(target, std::bit_cast<typename MemberOf<CCmdTarget, Function>::Type>(member), call);
}

template <class Class, auto ShapeFunction>
Entry MakeEntry(UINT message, UINT code, UINT firstId, UINT lastId,
                typename MemberOf<Class, std::remove_pointer_t<decltype(ShapeFunction)>>::Type handler) {
    using Function = std::remove_pointer_t<decltype(ShapeFunction)>;
    const auto member = static_cast<typename MemberOf<CCmdTarget, Function>::Type>(handler);
    return {message, code, firstId, lastId, std::bit_cast<AnyMember>(member), &CallMember<ShapeFunction>};
}

// The shapes of window messages, named after the first message that has them.
Shape<void> Plain;
Shape<void, UINT_PTR> Timer;                   // (timer)
Shape<void, UINT, LPARAM> SysCommand;          // (command, point)
Shape<void, UINT, int, int> Size;              // (kind, cx, cy)
Shape<void, int, int> Move;                    // (x, y)
Shape<void, UINT, CPoint> Mouse;               // (keys, point)
Shape<void, UINT, UINT, UINT> Key;             // (key, repeat, flags)
Shape<void, UINT, UINT, CScrollBar*> Scroll;   // (code, position, bar; null: a standard one)
Shape<void, UINT, CWnd*, BOOL> Activate;       // (state, other window, minimised)
Shape<void, BOOL, CWnd*, CWnd*> MdiActivate;   // (activated, the one activated, the one left)
Shape<void, BOOL, UINT> Show;                  // (shown, status)
Shape<void, BOOL, DWORD> ActivateApp;          // (active, thread)
Shape<void, BOOL> Flag;                        // (wParam)
Shape<void, CWnd*> OtherWindow;                // (window of wParam)
Shape<void, CWnd*> OtherWindowOfLParam;        // (window of lParam)
Shape<void, CWnd*, CPoint> ContextMenu;        // (window, screen point)
Shape<void, UINT, const char*> SettingChange;  // (what, section)
Shape<void, CMenu*> InitMenu;
Shape<void, CMenu*, UINT, BOOL> MenuPopup;  // (menu, index, system menu)
Shape<void, UINT, UINT, HMENU> MenuSelect;  // (item, flags, menu)
Shape<void, MINMAXINFO*> MinMax;
Shape<void, WINDOWPOS*> WindowPos;
Shape<void, BOOL, NCCALCSIZE_PARAMS*> NcCalcSize;
Shape<void, int, DRAWITEMSTRUCT*> DrawItem;
Shape<void, int, MEASUREITEMSTRUCT*> MeasureItem;
Shape<void, int, STYLESTRUCT*> StyleChange;
Shape<void, UINT, RECT*> Sizing;   // (edge, rectangle)
Shape<int, CREATESTRUCT*> Create;  // -1 ends the creation
Shape<BOOL> Question;
Shape<BOOL, CREATESTRUCT*> NcCreate;
Shape<BOOL, BOOL> NcActivate;
Shape<BOOL, CDC*> EraseBackground;
Shape<BOOL, CWnd*, UINT, UINT> SetCursor;  // (window, hit code, message)
Shape<BOOL, CWnd*, COPYDATASTRUCT*> CopyData;
Shape<BOOL, UINT, short, CPoint> Wheel;  // (keys, delta, screen point)
Shape<UINT> DialogCode;
Shape<LRESULT, CPoint> HitTest;                 // (screen point)
Shape<int, CWnd*, UINT, UINT> MouseActivate;    // (top-level window, hit code, message)
Shape<HBRUSH, CDC*, CWnd*, UINT> ControlColor;  // (context, control, kind)
Shape<HBRUSH, CDC*, UINT> OwnColor;             // reflected: null passes it to the parent
Shape<HCURSOR> QueryDragIcon;
Shape<LRESULT, WPARAM, LPARAM> Any;

// The shapes of commands and notifications. Plain serves those without arguments.
Shape<void, UINT> CommandOfRange;
Shape<BOOL, UINT> CommandOrNot;  // FALSE: the next one may have it
Shape<void, CCmdUI*> UpdateCommand;
Shape<void, NMHDR*, LRESULT*> Notify;
Shape<void, UINT, NMHDR*, LRESULT*> NotifyOfRange;
Shape<BOOL, UINT, NMHDR*, LRESULT*> NotifyOrNot;
Shape<BOOL> ReflectedOrNot;  // FALSE: the parent gets it too
Shape<BOOL, NMHDR*, LRESULT*> ReflectedNotifyOrNot;
Shape<void, UINT, UINT> ReflectedScroll;  // (code, position)

// Messages that a parent gives back to its control carry this added to their number.
inline constexpr UINT c_reflect = 0xBC00;
inline constexpr UINT c_updateCode = 0xFFFFFFFF;

}  // namespace message_map

struct AFX_MSGMAP {
    const AFX_MSGMAP* (*pfnGetBaseMap)();  // null at the root
    const message_map::Entry* lpEntries;
    size_t count;
};

#define DECLARE_MESSAGE_MAP()                          \
protected:                                             \
    static const AFX_MSGMAP* GetThisMessageMap();      \
    const AFX_MSGMAP* GetMessageMap() const override { \
        return GetThisMessageMap();                    \
    }

// The first entry only keeps an empty map legal.
#define BEGIN_MESSAGE_MAP(class_name, base_class_name)  \
    const AFX_MSGMAP* class_name::GetThisMessageMap() { \
        using ThisClass [[maybe_unused]] = class_name;  \
        using BaseClass = base_class_name;              \
        static const message_map::Entry entries[] = { {},

#define END_MESSAGE_MAP()                                                                            \
    }                                                                                                \
    ;                                                                                                \
    static const AFX_MSGMAP map{&BaseClass::GetThisMessageMap, entries + 1, std::size(entries) - 1}; \
    return &map;                                                                                     \
    }

#define MESSAGE_MAP_ENTRY(message, code, first, last, shape, handler) \
    message_map::MakeEntry<ThisClass, &message_map::shape>(message, code, first, last, &ThisClass::handler),
#define MESSAGE_MAP_WM(message, shape, handler) MESSAGE_MAP_ENTRY(message, 0, 0, 0, shape, handler)
#define MESSAGE_MAP_REFLECT(message, code, shape, handler) \
    MESSAGE_MAP_ENTRY(message_map::c_reflect + (message), static_cast<UINT>(code), 0, 0, shape, handler)

// Any message by its number: LRESULT OnX(WPARAM, LPARAM).
#define ON_MESSAGE(message, handler) MESSAGE_MAP_WM(message, Any, handler)
#define ON_REGISTERED_MESSAGE(message, handler) ON_MESSAGE(message, handler)

// Commands of menus, tool bars and keys; `first` to `last` with the id as argument.
#define ON_COMMAND(id, handler) MESSAGE_MAP_ENTRY(WM_COMMAND, 0, id, id, Plain, handler)
#define ON_COMMAND_EX(id, handler) MESSAGE_MAP_ENTRY(WM_COMMAND, 0, id, id, CommandOrNot, handler)
#define ON_COMMAND_RANGE(first, last, handler) MESSAGE_MAP_ENTRY(WM_COMMAND, 0, first, last, CommandOfRange, handler)
#define ON_COMMAND_EX_RANGE(first, last, handler) MESSAGE_MAP_ENTRY(WM_COMMAND, 0, first, last, CommandOrNot, handler)
#define ON_UPDATE_COMMAND_UI(id, handler) ON_UPDATE_COMMAND_UI_RANGE(id, id, handler)
#define ON_UPDATE_COMMAND_UI_RANGE(first, last, handler) \
    MESSAGE_MAP_ENTRY(WM_COMMAND, message_map::c_updateCode, first, last, UpdateCommand, handler)

// Notifications of controls by WM_COMMAND.
#define ON_CONTROL(code, id, handler) ON_CONTROL_RANGE_SHAPE(code, id, id, Plain, handler)
#define ON_CONTROL_RANGE(code, first, last, handler) ON_CONTROL_RANGE_SHAPE(code, first, last, CommandOfRange, handler)
#define ON_CONTROL_RANGE_SHAPE(code, first, last, shape, handler) \
    MESSAGE_MAP_ENTRY(WM_COMMAND, static_cast<UINT>(code), first, last, shape, handler)
#define ON_BN_CLICKED(id, handler) ON_CONTROL(BN_CLICKED, id, handler)
#define ON_BN_DOUBLECLICKED(id, handler) ON_CONTROL(BN_DOUBLECLICKED, id, handler)
#define ON_STN_CLICKED(id, handler) ON_CONTROL(STN_CLICKED, id, handler)
#define ON_STN_DBLCLK(id, handler) ON_CONTROL(STN_DBLCLK, id, handler)
#define ON_EN_CHANGE(id, handler) ON_CONTROL(EN_CHANGE, id, handler)
#define ON_EN_UPDATE(id, handler) ON_CONTROL(EN_UPDATE, id, handler)
#define ON_EN_SETFOCUS(id, handler) ON_CONTROL(EN_SETFOCUS, id, handler)
#define ON_EN_KILLFOCUS(id, handler) ON_CONTROL(EN_KILLFOCUS, id, handler)
#define ON_LBN_SELCHANGE(id, handler) ON_CONTROL(LBN_SELCHANGE, id, handler)
#define ON_LBN_DBLCLK(id, handler) ON_CONTROL(LBN_DBLCLK, id, handler)
#define ON_CBN_SELCHANGE(id, handler) ON_CONTROL(CBN_SELCHANGE, id, handler)
#define ON_CBN_SELENDOK(id, handler) ON_CONTROL(CBN_SELENDOK, id, handler)
#define ON_CBN_SELENDCANCEL(id, handler) ON_CONTROL(CBN_SELENDCANCEL, id, handler)
#define ON_CBN_EDITCHANGE(id, handler) ON_CONTROL(CBN_EDITCHANGE, id, handler)
#define ON_CBN_DROPDOWN(id, handler) ON_CONTROL(CBN_DROPDOWN, id, handler)
#define ON_CBN_CLOSEUP(id, handler) ON_CONTROL(CBN_CLOSEUP, id, handler)
#define ON_CBN_SETFOCUS(id, handler) ON_CONTROL(CBN_SETFOCUS, id, handler)
#define ON_CBN_KILLFOCUS(id, handler) ON_CONTROL(CBN_KILLFOCUS, id, handler)

// Notifications by WM_NOTIFY.
#define ON_NOTIFY(code, id, handler) MESSAGE_MAP_ENTRY(WM_NOTIFY, static_cast<UINT>(code), id, id, Notify, handler)
#define ON_NOTIFY_EX(code, id, handler) \
    MESSAGE_MAP_ENTRY(WM_NOTIFY, static_cast<UINT>(code), id, id, NotifyOrNot, handler)
#define ON_NOTIFY_RANGE(code, first, last, handler) \
    MESSAGE_MAP_ENTRY(WM_NOTIFY, static_cast<UINT>(code), first, last, NotifyOfRange, handler)
#define ON_NOTIFY_EX_RANGE(code, first, last, handler) \
    MESSAGE_MAP_ENTRY(WM_NOTIFY, static_cast<UINT>(code), first, last, NotifyOrNot, handler)

// What a control sent to its parent, given back to the control's own object first.
#define ON_CONTROL_REFLECT(code, handler) MESSAGE_MAP_REFLECT(WM_COMMAND, code, Plain, handler)
#define ON_CONTROL_REFLECT_EX(code, handler) MESSAGE_MAP_REFLECT(WM_COMMAND, code, ReflectedOrNot, handler)
#define ON_NOTIFY_REFLECT(code, handler) MESSAGE_MAP_REFLECT(WM_NOTIFY, code, Notify, handler)
#define ON_NOTIFY_REFLECT_EX(code, handler) MESSAGE_MAP_REFLECT(WM_NOTIFY, code, ReflectedNotifyOrNot, handler)
#define ON_WM_CTLCOLOR_REFLECT() MESSAGE_MAP_REFLECT(WM_CTLCOLOR, 0, OwnColor, CtlColor)
#define ON_WM_HSCROLL_REFLECT() MESSAGE_MAP_REFLECT(WM_HSCROLL, 0, ReflectedScroll, HScroll)
#define ON_WM_VSCROLL_REFLECT() MESSAGE_MAP_REFLECT(WM_VSCROLL, 0, ReflectedScroll, VScroll)

// Window messages; each calls the member function of that name.
#define ON_WM_CREATE() MESSAGE_MAP_WM(WM_CREATE, Create, OnCreate)
#define ON_WM_NCCREATE() MESSAGE_MAP_WM(WM_NCCREATE, NcCreate, OnNcCreate)
#define ON_WM_DESTROY() MESSAGE_MAP_WM(WM_DESTROY, Plain, OnDestroy)
#define ON_WM_NCDESTROY() MESSAGE_MAP_WM(WM_NCDESTROY, Plain, OnNcDestroy)
#define ON_WM_CLOSE() MESSAGE_MAP_WM(WM_CLOSE, Plain, OnClose)
#define ON_WM_PAINT() MESSAGE_MAP_WM(WM_PAINT, Plain, OnPaint)
#define ON_WM_ERASEBKGND() MESSAGE_MAP_WM(WM_ERASEBKGND, EraseBackground, OnEraseBkgnd)
#define ON_WM_NCPAINT() MESSAGE_MAP_WM(WM_NCPAINT, Plain, OnNcPaint)
#define ON_WM_SIZE() MESSAGE_MAP_WM(WM_SIZE, Size, OnSize)
#define ON_WM_MOVE() MESSAGE_MAP_WM(WM_MOVE, Move, OnMove)
#define ON_WM_SIZING() MESSAGE_MAP_WM(WM_SIZING, Sizing, OnSizing)
#define ON_WM_MOVING() MESSAGE_MAP_WM(WM_MOVING, Sizing, OnMoving)
#define ON_WM_GETMINMAXINFO() MESSAGE_MAP_WM(WM_GETMINMAXINFO, MinMax, OnGetMinMaxInfo)
#define ON_WM_WINDOWPOSCHANGING() MESSAGE_MAP_WM(WM_WINDOWPOSCHANGING, WindowPos, OnWindowPosChanging)
#define ON_WM_WINDOWPOSCHANGED() MESSAGE_MAP_WM(WM_WINDOWPOSCHANGED, WindowPos, OnWindowPosChanged)
#define ON_WM_ENTERSIZEMOVE() MESSAGE_MAP_WM(WM_ENTERSIZEMOVE, Plain, OnEnterSizeMove)
#define ON_WM_EXITSIZEMOVE() MESSAGE_MAP_WM(WM_EXITSIZEMOVE, Plain, OnExitSizeMove)
#define ON_WM_NCCALCSIZE() MESSAGE_MAP_WM(WM_NCCALCSIZE, NcCalcSize, OnNcCalcSize)
#define ON_WM_NCHITTEST() MESSAGE_MAP_WM(WM_NCHITTEST, HitTest, OnNcHitTest)
#define ON_WM_NCACTIVATE() MESSAGE_MAP_WM(WM_NCACTIVATE, NcActivate, OnNcActivate)
#define ON_WM_SHOWWINDOW() MESSAGE_MAP_WM(WM_SHOWWINDOW, Show, OnShowWindow)
#define ON_WM_ENABLE() MESSAGE_MAP_WM(WM_ENABLE, Flag, OnEnable)
#define ON_WM_ACTIVATE() MESSAGE_MAP_WM(WM_ACTIVATE, Activate, OnActivate)
#define ON_WM_ACTIVATEAPP() MESSAGE_MAP_WM(WM_ACTIVATEAPP, ActivateApp, OnActivateApp)
#define ON_WM_SETFOCUS() MESSAGE_MAP_WM(WM_SETFOCUS, OtherWindow, OnSetFocus)
#define ON_WM_KILLFOCUS() MESSAGE_MAP_WM(WM_KILLFOCUS, OtherWindow, OnKillFocus)
#define ON_WM_CAPTURECHANGED() MESSAGE_MAP_WM(WM_CAPTURECHANGED, OtherWindowOfLParam, OnCaptureChanged)
#define ON_WM_CANCELMODE() MESSAGE_MAP_WM(WM_CANCELMODE, Plain, OnCancelMode)
#define ON_WM_MDIACTIVATE() MESSAGE_MAP_WM(WM_MDIACTIVATE, MdiActivate, OnMDIActivate)
#define ON_WM_CHILDACTIVATE() MESSAGE_MAP_WM(WM_CHILDACTIVATE, Plain, OnChildActivate)
#define ON_WM_STYLECHANGED() MESSAGE_MAP_WM(WM_STYLECHANGED, StyleChange, OnStyleChanged)
#define ON_WM_STYLECHANGING() MESSAGE_MAP_WM(WM_STYLECHANGING, StyleChange, OnStyleChanging)
#define ON_WM_SETTINGCHANGE() MESSAGE_MAP_WM(WM_SETTINGCHANGE, SettingChange, OnSettingChange)
#define ON_WM_SYSCOLORCHANGE() MESSAGE_MAP_WM(WM_SYSCOLORCHANGE, Plain, OnSysColorChange)
#define ON_WM_QUERYENDSESSION() MESSAGE_MAP_WM(WM_QUERYENDSESSION, Question, OnQueryEndSession)
#define ON_WM_ENDSESSION() MESSAGE_MAP_WM(WM_ENDSESSION, Flag, OnEndSession)
#define ON_WM_TIMER() MESSAGE_MAP_WM(WM_TIMER, Timer, OnTimer)
#define ON_WM_SYSCOMMAND() MESSAGE_MAP_WM(WM_SYSCOMMAND, SysCommand, OnSysCommand)
#define ON_WM_COPYDATA() MESSAGE_MAP_WM(WM_COPYDATA, CopyData, OnCopyData)
#define ON_WM_QUERYDRAGICON() MESSAGE_MAP_WM(WM_QUERYDRAGICON, QueryDragIcon, OnQueryDragIcon)
#define ON_WM_KEYDOWN() MESSAGE_MAP_WM(WM_KEYDOWN, Key, OnKeyDown)
#define ON_WM_KEYUP() MESSAGE_MAP_WM(WM_KEYUP, Key, OnKeyUp)
#define ON_WM_CHAR() MESSAGE_MAP_WM(WM_CHAR, Key, OnChar)
#define ON_WM_SYSKEYDOWN() MESSAGE_MAP_WM(WM_SYSKEYDOWN, Key, OnSysKeyDown)
#define ON_WM_SYSKEYUP() MESSAGE_MAP_WM(WM_SYSKEYUP, Key, OnSysKeyUp)
#define ON_WM_SYSCHAR() MESSAGE_MAP_WM(WM_SYSCHAR, Key, OnSysChar)
#define ON_WM_GETDLGCODE() MESSAGE_MAP_WM(WM_GETDLGCODE, DialogCode, OnGetDlgCode)
#define ON_WM_SETCURSOR() MESSAGE_MAP_WM(WM_SETCURSOR, SetCursor, OnSetCursor)
#define ON_WM_MOUSEACTIVATE() MESSAGE_MAP_WM(WM_MOUSEACTIVATE, MouseActivate, OnMouseActivate)
#define ON_WM_MOUSEMOVE() MESSAGE_MAP_WM(WM_MOUSEMOVE, Mouse, OnMouseMove)
#define ON_WM_MOUSEWHEEL() MESSAGE_MAP_WM(WM_MOUSEWHEEL, Wheel, OnMouseWheel)
#define ON_WM_MOUSEHOVER() MESSAGE_MAP_WM(WM_MOUSEHOVER, Mouse, OnMouseHover)
#define ON_WM_MOUSELEAVE() MESSAGE_MAP_WM(WM_MOUSELEAVE, Plain, OnMouseLeave)
#define ON_WM_LBUTTONDOWN() MESSAGE_MAP_WM(WM_LBUTTONDOWN, Mouse, OnLButtonDown)
#define ON_WM_LBUTTONUP() MESSAGE_MAP_WM(WM_LBUTTONUP, Mouse, OnLButtonUp)
#define ON_WM_LBUTTONDBLCLK() MESSAGE_MAP_WM(WM_LBUTTONDBLCLK, Mouse, OnLButtonDblClk)
#define ON_WM_RBUTTONDOWN() MESSAGE_MAP_WM(WM_RBUTTONDOWN, Mouse, OnRButtonDown)
#define ON_WM_RBUTTONUP() MESSAGE_MAP_WM(WM_RBUTTONUP, Mouse, OnRButtonUp)
#define ON_WM_RBUTTONDBLCLK() MESSAGE_MAP_WM(WM_RBUTTONDBLCLK, Mouse, OnRButtonDblClk)
#define ON_WM_MBUTTONDOWN() MESSAGE_MAP_WM(WM_MBUTTONDOWN, Mouse, OnMButtonDown)
#define ON_WM_MBUTTONUP() MESSAGE_MAP_WM(WM_MBUTTONUP, Mouse, OnMButtonUp)
#define ON_WM_MBUTTONDBLCLK() MESSAGE_MAP_WM(WM_MBUTTONDBLCLK, Mouse, OnMButtonDblClk)
#define ON_WM_NCMOUSEMOVE() MESSAGE_MAP_WM(WM_NCMOUSEMOVE, Mouse, OnNcMouseMove)
#define ON_WM_NCMOUSELEAVE() MESSAGE_MAP_WM(WM_NCMOUSELEAVE, Plain, OnNcMouseLeave)
#define ON_WM_NCLBUTTONDOWN() MESSAGE_MAP_WM(WM_NCLBUTTONDOWN, Mouse, OnNcLButtonDown)
#define ON_WM_NCLBUTTONUP() MESSAGE_MAP_WM(WM_NCLBUTTONUP, Mouse, OnNcLButtonUp)
#define ON_WM_NCLBUTTONDBLCLK() MESSAGE_MAP_WM(WM_NCLBUTTONDBLCLK, Mouse, OnNcLButtonDblClk)
#define ON_WM_NCRBUTTONDOWN() MESSAGE_MAP_WM(WM_NCRBUTTONDOWN, Mouse, OnNcRButtonDown)
#define ON_WM_NCRBUTTONUP() MESSAGE_MAP_WM(WM_NCRBUTTONUP, Mouse, OnNcRButtonUp)
#define ON_WM_NCRBUTTONDBLCLK() MESSAGE_MAP_WM(WM_NCRBUTTONDBLCLK, Mouse, OnNcRButtonDblClk)
#define ON_WM_HSCROLL() MESSAGE_MAP_WM(WM_HSCROLL, Scroll, OnHScroll)
#define ON_WM_VSCROLL() MESSAGE_MAP_WM(WM_VSCROLL, Scroll, OnVScroll)
#define ON_WM_CONTEXTMENU() MESSAGE_MAP_WM(WM_CONTEXTMENU, ContextMenu, OnContextMenu)
#define ON_WM_INITMENU() MESSAGE_MAP_WM(WM_INITMENU, InitMenu, OnInitMenu)
#define ON_WM_INITMENUPOPUP() MESSAGE_MAP_WM(WM_INITMENUPOPUP, MenuPopup, OnInitMenuPopup)
#define ON_WM_MENUSELECT() MESSAGE_MAP_WM(WM_MENUSELECT, MenuSelect, OnMenuSelect)
#define ON_WM_DRAWITEM() MESSAGE_MAP_WM(WM_DRAWITEM, DrawItem, OnDrawItem)
#define ON_WM_MEASUREITEM() MESSAGE_MAP_WM(WM_MEASUREITEM, MeasureItem, OnMeasureItem)
#define ON_WM_CTLCOLOR() MESSAGE_MAP_WM(WM_CTLCOLOR, ControlColor, OnCtlColor)
