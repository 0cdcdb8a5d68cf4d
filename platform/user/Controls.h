#pragma once

#include "platform/user/CommonControls.h"
#include "platform/user/ControlNumbers.h"
#include "platform/user/Menu.h"

// The standard controls as window classes. Records of notices and their numbers stand in CommonControls.h, those of
// owner-drawn parts in Menu.h. Controls paint, scroll and answer only through the replaceable calls of Answers.h.
namespace user {

// All of them; the window layer calls it once, before the first window. Below one by one, by their class names.
void RegisterControls();

void RegisterButton();         // "Button": push, check, radio, group box, owner-drawn
void RegisterStatic();         // "Static"
void RegisterEdit();           // "Edit"
void RegisterListBox();        // "ListBox", "ComboLBox"
void RegisterComboBox();       // "ComboBox"
void RegisterScrollBar();      // "ScrollBar"
void RegisterToolTips();       // "tooltips_class32"
void RegisterProgressBar();    // "msctls_progress32"
void RegisterUpDown();         // "msctls_updown32"
void RegisterTrackBar();       // "msctls_trackbar32"
void RegisterTabs();           // "SysTabControl32"
void RegisterHeader();         // "SysHeader32"
void RegisterListView();       // "SysListView32"
void RegisterTreeView();       // "SysTreeView32"
void RegisterDatePicker();     // "SysDateTimePick32"
void RegisterMonthCalendar();  // "SysMonthCal32"
void RegisterRichEdit();       // "RichEdit20A"
void RegisterComboBoxEx();     // "ComboBoxEx32"
void RegisterIpAddress();      // "SysIPAddress32"
void RegisterHotKey();         // "msctls_hotkey32"
void RegisterLink();           // "SysLink"
void RegisterToolBar();        // "ToolbarWindow32"
void RegisterRebar();          // "ReBarWindow32"
void RegisterStatusBar();      // "msctls_statusbar32"

}  // namespace user
