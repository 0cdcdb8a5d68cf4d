#include "platform/user/Controls.h"

void user::RegisterControls() {
    RegisterButton();
    RegisterStatic();
    RegisterEdit();
    RegisterListBox();
    RegisterComboBox();
    RegisterScrollBar();
    RegisterProgressBar();
    RegisterUpDown();
    RegisterTrackBar();
    RegisterToolTips();
    RegisterTabs();
    RegisterHeader();
    RegisterListView();
    RegisterTreeView();
    RegisterMonthCalendar();
    RegisterDatePicker();
    RegisterRichEdit();
    RegisterComboBoxEx();
    RegisterIpAddress();
    RegisterHotKey();
    RegisterLink();
    RegisterToolBar();
    RegisterRebar();
    RegisterStatusBar();
}
