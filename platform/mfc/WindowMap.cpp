#include "platform/mfc/WindowMap.h"

#include <memory>
#include <mutex>
#include <shared_mutex>
#include <string_view>
#include <unordered_map>

#include "platform/mfc/ComboBoxEx.h"
#include "platform/mfc/CommonControls.h"
#include "platform/mfc/Dialog.h"
#include "platform/mfc/RichEdit.h"

namespace window_map {

namespace {

// Never freed: objects that are static may end later than this file's.
struct Objects {
    std::shared_mutex lock;
    std::unordered_map<HWND, CWnd*> byWindow;
};
Objects& All() {
    static Objects& objects = *new Objects;
    return objects;
}

thread_local std::unordered_map<HWND, std::unique_ptr<CWnd>> t_standIns;
thread_local size_t t_limit = 64;

template <class Control>
CWnd* Make() {
    return new Control;
}

struct Kind {
    std::string_view className;
    CWnd* (*make)();
};
constexpr Kind c_kinds[] = {
    {"Button", Make<CButton>},
    {"Static", Make<CStatic>},
    {"Edit", Make<CEdit>},
    {"ComboBox", Make<CComboBox>},
    {"ListBox", Make<CListBox>},
    {"ScrollBar", Make<CScrollBar>},
    {"SysListView32", Make<CListCtrl>},
    {"SysTreeView32", Make<CTreeCtrl>},
    {"SysHeader32", Make<CHeaderCtrl>},
    {"SysTabControl32", Make<CTabCtrl>},
    {"tooltips_class32", Make<CToolTipCtrl>},
    {"msctls_progress32", Make<CProgressCtrl>},
    {"msctls_trackbar32", Make<CSliderCtrl>},
    {"msctls_updown32", Make<CSpinButtonCtrl>},
    {"SysDateTimePick32", Make<CDateTimeCtrl>},
    {"SysMonthCal32", Make<CMonthCalCtrl>},
    {"RichEdit20A", Make<CRichEditCtrl>},
    {"ComboBoxEx32", Make<CComboBoxEx>},
    {"#32770", Make<CDialog>},
};

// Callers turn what GetDlgItem answers into the class of the control, so it must be one.
CWnd* MakeStandIn(HWND window) {
    char name[64] = "";
    GetClassName(window, name, sizeof(name));
    for (const Kind& kind : c_kinds) {
        // The comparison minds upper and lower case. A class that is not listed gets a plain CWnd.
        if (kind.className == name)
            return kind.make();
    }
    return new CWnd;
}

}  // namespace

CWnd* Find(HWND window) {
    Objects& all = All();
    std::shared_lock guard(all.lock);
    const auto found = all.byWindow.find(window);
    return found == all.byWindow.end() ? nullptr : found->second;
}

void Add(CWnd* object) {
    Objects& all = All();
    std::unique_lock guard(all.lock);
    // The key is m_hWnd, so it must be set before the call; an earlier entry for the window is
    // replaced.
    all.byWindow[object->m_hWnd] = object;
}

void Remove(const CWnd* object) {
    Objects& all = All();
    std::unique_lock guard(all.lock);
    // Needs m_hWnd still set. An entry that names another object stays.
    const auto found = all.byWindow.find(object->m_hWnd);
    if (found != all.byWindow.end() && found->second == object)
        all.byWindow.erase(found);
}

CWnd* StandIn(HWND window) {
    const auto found = t_standIns.find(window);
    if (found != t_standIns.end())
        return found->second.get();
    // Those of dead windows go whenever their number could have doubled.
    if (t_standIns.size() >= t_limit) {
        std::erase_if(t_standIns, [](const auto& entry) { return !IsWindow(entry.first); });
        // If 40 windows are left, the next sweep comes at 144 entries.
        t_limit = t_standIns.size() * 2 + 64;
    }
    const auto& made = t_standIns.emplace(window, MakeStandIn(window)).first->second;
    made->m_hWnd = window;
    return made.get();
}

}  // namespace window_map
