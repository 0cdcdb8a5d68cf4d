#pragma once

#include "platform/user/ControlNumbers.h"
#include "platform/user/Message.h"

struct COMBOBOXINFO {
    DWORD cbSize;
    RECT rcItem;
    RECT rcButton;
    DWORD stateButton;  // STATE_SYSTEM_PRESSED while the list is open, STATE_SYSTEM_INVISIBLE without a button
    HWND hwndCombo;
    HWND hwndItem;  // the edit; the box itself when it has none
    HWND hwndList;
};

inline BOOL GetComboBoxInfo(HWND combo, COMBOBOXINFO* info) {
    return static_cast<BOOL>(SendMessage(combo, CB_GETCOMBOBOXINFO, 0, reinterpret_cast<LPARAM>(info)));
}
