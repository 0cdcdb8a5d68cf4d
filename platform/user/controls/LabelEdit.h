#pragma once

#include <functional>
#include <string>

#include "platform/user/User.h"

namespace controls {

// The edit that opens over an item to rename it. Return or leaving it takes the text, Escape drops it.
class LabelEdit {
public:
    // `done` hears the text, or null when the user gave up; by then the edit is gone.
    using Done = std::function<void(const std::string* text)>;

    ~LabelEdit() { Close(false); }
    HWND Open(HWND parent, const RECT& rect, const std::string& text, HFONT font, Done done);
    void Close(bool take);
    HWND Window() const { return m_edit; }
    // To be called with the parent's WM_COMMAND.
    void Command(WPARAM wParam, LPARAM lParam);

private:
    HWND m_edit = nullptr;
    Done m_done;
};

}  // namespace controls
