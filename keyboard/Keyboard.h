#pragma once

#include <cstdint>

#include "platform/Types.h"
#include "platform/text/CString.h"
#include "platform/user/Message.h"

// How a window takes part in the keyboard wizard. Filled by the window, in this order.
struct KeyboardAttachInfo {
    HWND owner = nullptr;      // gets WM_KEYBOARD_NOTIFY
    HWND focusBack = nullptr;  // gets the focus back after a choice; null: the owner
    int32_t x = 0;             // anchor, screen pixels
    int32_t y = 0;
    // 1: x is the wizard's left edge, 4: its right one; 2: y is its top, 8: its bottom; 0: at the owner's corner
    uint16_t placeFlags = 0;
    uint16_t searchFlags = 0;  // what is searched: 1 shortcut commands, 2 blocks, 4 indicators, 8 securities
    int32_t shortcutMode = 3;  // which shortcut commands
    uint16_t spare1 = 0;
    int32_t spare2 = 0;
};

// Sent to the owner: wParam says what was chosen, lParam is good during the call only.
inline constexpr UINT WM_KEYBOARD_NOTIFY = 2026;

inline constexpr WPARAM KN_STOCK = 4096;            // const common::CodeProperty*
inline constexpr WPARAM KN_INDICATOR = 4098;        // const IndicatorEntry*
inline constexpr WPARAM KN_COMMAND = 4114;          // number of the shortcut command
inline constexpr WPARAM KN_STOCK_WITH_CTRL = 4115;  // const common::CodeProperty*
inline constexpr WPARAM KN_EMPTY = 4116;            // the input became empty, or Escape
inline constexpr WPARAM KN_STOCK_SELECTED = 4117;   // const common::CodeProperty*, not chosen yet
inline constexpr WPARAM KN_HIDDEN = 1;              // closed without a selected row

// The keyboard wizard, service "KeyBoard.KeyBoard". Windows hand it every key before they use it themselves.
class IKeyboard {
public:
    virtual BOOL PreTranslateKey(const MSG* message, int mode) = 0;  // TRUE: the wizard took the key
    virtual BOOL Attach(const KeyboardAttachInfo* info) = 0;
    virtual void ShowWithText(CString text) = 0;
    virtual void ShowWithMode(int mode) = 0;  // 0 hides the icons that add to and remove from a group
    virtual void Hide() = 0;
    virtual void SetPosRect(int left, int top, int right, int bottom) = 0;  // clicks in it keep the wizard open
    virtual void Create() = 0;
    virtual void ClearInput() = 0;
    virtual void Destroy() = 0;

protected:
    ~IKeyboard() = default;
};
