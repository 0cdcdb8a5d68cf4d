/*
 * Gives the control tests a parent window that is shown and put in front, a way to add children to
 * it and read the commands they send, and short forms for sending messages and reading text.
 */
#pragma once

#include <gtest/gtest.h>

#include <string>

#include "platform/user/Controls.h"
#include "platform/user/tests/TestWindow.h"

// A shown window that holds the controls of a test and hears their notices.
class ControlHost : public TestWindow {
public:
    explicit ControlHost(Answer answer = {})
        : TestWindow(WS_POPUP, {100, 100, 500, 400}, nullptr, 0, std::move(answer)) {
        ShowWindow(handle, SW_SHOW);
        SetForegroundWindow(handle);
    }

    // place is given by its edges, not by width and height. For a child window the menu parameter
    // carries the id, which comes back in the low word of WM_COMMAND.
    HWND Add(const char* className, const char* text, const RECT& place, DWORD style = 0, int id = 1) {
        const HWND control = CreateWindowEx(0, className, text, WS_CHILD | WS_VISIBLE | style, place.left, place.top,
                                            place.right - place.left, place.bottom - place.top, handle,
                                            reinterpret_cast<HMENU>(static_cast<intptr_t>(id)), nullptr, nullptr);
        hand::Settle();
        return control;
    }
    // Codes of WM_COMMAND since the last call, only those asked for.
    std::vector<UINT> Commands(std::vector<UINT> wanted) {
        std::vector<UINT> codes;
        for (const WPARAM parameter : Parameters(WM_COMMAND)) {
            const UINT code = HIWORD(parameter);
            if (std::find(wanted.begin(), wanted.end(), code) != wanted.end())
                codes.push_back(code);
        }
        // Forgets the codes not asked for as well, so ask in one call for all that matter.
        log.clear();
        return codes;
    }
};

inline std::string TextOf(HWND window) {
    // Longer text is cut to 511 bytes.
    char text[512] = "";
    GetWindowText(window, text, sizeof(text));
    return text;
}

inline LRESULT Tell(HWND window, UINT message, WPARAM wParam = 0, LPARAM lParam = 0) {
    return SendMessage(window, message, wParam, lParam);
}
inline LPARAM Address(const void* data) {
    return reinterpret_cast<LPARAM>(data);
}
