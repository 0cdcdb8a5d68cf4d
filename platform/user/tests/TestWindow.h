/*
 * Makes a real window that records the messages reaching its procedure, then offers each to an
 * optional callback before DefWindowProc gets it. The object's address travels as the creation
 * parameter into the window's user data, where the static procedure finds it again. Tests read the
 * log through filters on the message number. The log has no lock, so it belongs to the thread that
 * owns the window.
 */
#pragma once

#include <algorithm>
#include <functional>
#include <vector>

#include "platform/testing/Hand.h"

// A window whose messages a test sees and may answer itself. Destroyed with the object, if it still stands.
class TestWindow {
public:
    // An answer ends the message; without, the default procedure gets it.
    using Answer = std::function<bool(UINT message, WPARAM wParam, LPARAM lParam, LRESULT& result)>;

    explicit TestWindow(DWORD style = WS_POPUP, RECT place = {100, 100, 400, 300}, HWND parent = nullptr,
                        DWORD exStyle = 0, Answer answer = {})
        : answer(std::move(answer)) {
        Register();
        // The default place {100, 100, 400, 300} gives a window of 300 by 200. The procedure
        // already runs inside this call, so the answer must be in place before it and also sees
        // creation messages.
        handle = CreateWindowEx(exStyle, "TestWindow", "", style, place.left, place.top, place.right - place.left,
                                place.bottom - place.top, parent, nullptr, nullptr, this);
    }
    ~TestWindow() {
        // A test may have destroyed the window itself. Otherwise its last messages still pass
        // through log and answer, which exist until this body ends.
        if (IsWindow(handle))
            DestroyWindow(handle);
    }
    // The window holds this object's address, and a copy would destroy the same window a second
    // time.
    TestWindow(const TestWindow&) = delete;

    operator HWND() const { return handle; }

    // The messages among `wanted`, in the order they came.
    std::vector<UINT> Only(std::vector<UINT> wanted) const {
        std::vector<UINT> found;
        for (const MSG& message : log) {
            if (std::find(wanted.begin(), wanted.end(), message.message) != wanted.end())
                found.push_back(message.message);
        }
        return found;
    }
    int Count(UINT message) const { return static_cast<int>(Only({message}).size()); }
    std::vector<WPARAM> Parameters(UINT message) const {
        std::vector<WPARAM> found;
        for (const MSG& one : log) {
            if (one.message == message)
                found.push_back(one.wParam);
        }
        return found;
    }

    HWND handle = nullptr;
    std::vector<MSG> log;
    Answer answer;

private:
    static void Register() {
        WNDCLASS windowClass{};
        windowClass.style = CS_DBLCLKS;
        windowClass.lpfnWndProc = Procedure;
        windowClass.lpszClassName = "TestWindow";
        windowClass.hbrBackground = reinterpret_cast<HBRUSH>(COLOR_WINDOW + 1);
        RegisterClass(&windowClass);
    }

    static LRESULT Procedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
        if (message == WM_NCCREATE) {
            auto* object = static_cast<TestWindow*>(reinterpret_cast<CREATESTRUCT*>(lParam)->lpCreateParams);
            // Set here because CreateWindowEx has not returned yet, and an answer may need the
            // handle during creation.
            if (object)  // without, it is a plain window
                object->handle = window;
            SetWindowLong(window, GWL_USERDATA, reinterpret_cast<LONG_PTR>(object));
        }
        auto* object = reinterpret_cast<TestWindow*>(GetWindowLong(window, GWL_USERDATA));
        if (!object)
            return DefWindowProc(window, message, wParam, lParam);
        // Logged before the answer runs, so messages that the answer causes come after this one.
        // Time and point are left at zero.
        object->log.push_back({window, message, wParam, lParam, 0, {0, 0}});
        LRESULT result = 0;
        if (object->answer && object->answer(message, wParam, lParam, result))
            return result;
        return DefWindowProc(window, message, wParam, lParam);
    }
};
