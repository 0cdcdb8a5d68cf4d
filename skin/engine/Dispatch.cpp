#include "skin/engine/Dispatch.h"

#include <algorithm>
#include <typeinfo>

#include "platform/user/BarControls.h"
#include "skin/controls/Buttons.h"
#include "skin/controls/Fields.h"
#include "skin/controls/ListBox.h"
#include "skin/controls/ListView.h"
#include "skin/controls/Slider.h"
#include "skin/controls/Static.h"
#include "skin/controls/Tabs.h"
#include "skin/controls/ToolBars.h"
#include "skin/controls/Tree.h"
#include "skin/engine/DialogEx.h"
#include "skin/engine/Manager.h"
#include "skin/engine/Menus.h"
#include "skin/theme/Resources.h"

namespace skin {
namespace {

constexpr const char* c_excluded = "FACETTE_PLAIN_FRAME";

struct Kind {
    int code;
    const char* className;  // null: not chosen by its name alone
    const char* element;
    CSkinBase* (*make)(HWND);
    const std::type_info& type;
    bool (*accepts)(HWND);
};

template <class Skin>
Kind Row(int code, const char* className, const char* element, bool (*accepts)(HWND) = nullptr) {
    return {code,         className, element, [](HWND window) -> CSkinBase* { return new Skin(window); },
            typeid(Skin), accepts};
}

bool MayBeFrame(HWND window) {
    return !GetProp(window, c_excluded);
}

bool IsNotOwnerDrawn(HWND button) {
    return (StyleOf(button) & BS_TYPEMASK) != BS_OWNERDRAW;
}

bool IsMenuWindow(HWND window) {
    return ClassOf(window) == "#32768";
}

const Kind c_kinds[] = {
    Row<CSkinWndSB>(TYPE_FRAME, "#32770", "window", MayBeFrame),
    Row<CSkinDialogEx>(TYPE_FRAME_WITHOUT_CAPTION, nullptr, "window"),
    Row<CSkinButtonSB>(1001, nullptr, "button", IsNotOwnerDrawn),
    Row<CSkinCheckBtnSB>(1002, nullptr, "radiobutton", IsNotOwnerDrawn),
    Row<CSkinCheckBtnSB>(1003, nullptr, "checkbutton", IsNotOwnerDrawn),
    Row<CSkinStaticSB>(1004, "Static", "static", CSkinStaticSB::Accepts),
    Row<CSkinEditSB>(1005, "Edit", "edit"),
    Row<CSkinComboBoxSB>(1006, "ComboBox", "combobox"),
    Row<CSkinListBoxSB>(1007, "ListBox", "listbox"),
    Row<CSkinListCtrlSB>(1008, WC_LISTVIEW, "listview"),
    Row<CSkinHeaderSB>(1009, WC_HEADER, "header"),
    Row<CSkinTreeCtrlSB>(1010, WC_TREEVIEW, "tree"),
    Row<CSkinSliderCtrlSB>(1011, TRACKBAR_CLASS, "slider"),
    Row<CSkinProgressSB>(1012, PROGRESS_CLASS, "progress"),
    Row<CSkinTabCtrlSB>(1013, WC_TABCONTROL, "tabctrl"),
    Row<CSkinEditSB>(1014, nullptr, "richedit"),
    Row<CSkinEditSB>(1015, "SysIPAddress32", "ipaddress"),
    Row<CSkinEditSB>(1016, "msctls_hotkey32", "hotkey"),
    Row<CSkinGroupBtnSB>(1017, nullptr, "groupbutton", IsNotOwnerDrawn),
    Row<CSkinDateTimeSB>(1018, DATETIMEPICK_CLASS, "datetime"),
    Row<CSkinScroller>(TYPE_CALENDAR, MONTHCAL_CLASS, "datetime"),
    Row<CSkinSpinButtonSB>(1020, UPDOWN_CLASS, "spinbutton"),
    Row<CSkinScrollBarSB>(TYPE_SCROLL_BAR, "ScrollBar", "scrollbar"),
    Row<CSkinStatusBarSB>(1019, STATUSCLASSNAME, "statusbar"),
    Row<CSkinToolBarCtrlSB>(1021, TOOLBARCLASSNAME, "toolbar"),
    Row<CSkinReBarCtrlSB>(1023, nullptr, "controlbar"),
    Row<CSkinReBarCtrlSB>(1029, REBARCLASSNAME, "rebar"),
    Row<CSkinComWnd>(1025, nullptr, "comwnd"),
    Row<CSkinMenuSB>(1026, nullptr, "menu", IsMenuWindow),
    Row<CSkinScrollCtrl<CSkinComWnd>>(1030, nullptr, "comwnd"),
    Row<CSkinScrollCtrl<CSkinGroundWnd>>(1034, nullptr, "comwnd"),
    Row<CSkinGroundWnd>(1035, nullptr, "comwnd"),
};

int CodeOfButton(HWND button) {
    constexpr int c_byStyle[16] = {1001, 1001, 1003, 1003, 1002, 1003, 1003, 1017, 0, 1002};
    return c_byStyle[StyleOf(button) & BS_TYPEMASK];
}

int CodeOf(HWND window) {
    const std::string name = ClassOf(window);
    const auto contains = [&](const char* part) { return name.find(part) != name.npos; };
    if (name == "Button")
        return CodeOfButton(window);
    for (const Kind& kind : c_kinds) {
        if (kind.className && name == kind.className)
            return kind.code;
    }
    if (contains("RichEdit") || contains("RICHEDIT"))
        return 1014;
    if (contains("AfxControlBar"))
        return 1023;
    if ((StyleOf(window) & WS_CAPTION) == WS_CAPTION)
        return TYPE_FRAME;
    return contains("AfxFrameOrView") || contains("MDIClient") ? 1025 : 0;
}

bool Subclass(HWND window, const Kind& kind, const std::string& name) {
    if (kind.accepts && !kind.accepts(window))
        return false;
    std::optional<CSkinElement> element = Resources().GetElement(kind.element, name);
    if (!element) {
        SetLastSkinError(ERROR_ELEMENT_MISSING);
        return false;
    }
    CSkinBase* skin = CSkinBase::Of(window);
    if (skin && typeid(*skin) != kind.type) {
        if (!element->layout.MovesWindow() && skin->Element().layout.isPrograms)
            element->layout = skin->Element().layout;
        skin->Leave();
        skin = nullptr;
    }
    (skin ? skin : kind.make(window))->SetElement(std::move(*element), name);
    return true;
}

}  // namespace

bool SubclassByType(HWND window, int code, const std::string& name) {
    const Kind* kind = std::ranges::find(c_kinds, code, &Kind::code);
    bool isDone = false;
    if (kind != std::end(c_kinds))
        CallOnThreadOf(window, [&] { isDone = Subclass(window, *kind, name); });
    return isDone;
}

bool SubclassByClassName(HWND window, const std::string& name) {
    if (ClassOf(window) == "ComboBoxEx32")  // it only holds a combo box
        return SubclassByClassName(GetWindow(window, GW_CHILD), name);
    const bool hasNoCaption = CSkinBase::Of<CSkinDialogEx>(window);
    return SubclassByType(window, hasNoCaption ? TYPE_FRAME_WITHOUT_CAPTION : CodeOf(window), name);
}

// In a question that button stands out which Enter presses: mostly 是, but not always.
static int LookOf(HWND window) {
    const int id = GetDlgCtrlID(window);
    if ((id != IDYES && id != IDNO) || CodeOf(window) != 1001)
        return id;
    const LRESULT byEnter = SendMessage(GetParent(window), DM_GETDEFID, 0, 0);
    return HIWORD(byEnter) != DC_HASDEFID ? id : LOWORD(byEnter) == id ? IDYES : IDNO;
}

bool SubclassById(HWND window) {
    return SubclassByClassName(window, std::to_string(LookOf(window)));
}

void SubclassChildren(HWND window) {
    for (HWND child = GetWindow(window, GW_CHILD); child; child = GetWindow(child, GW_HWNDNEXT))
        SubclassById(child);
}

void ExcludeFrame(HWND window, bool exclude) {
    if (exclude)
        SetProp(window, c_excluded, window);
    else
        RemoveProp(window, c_excluded);
}

}  // namespace skin
