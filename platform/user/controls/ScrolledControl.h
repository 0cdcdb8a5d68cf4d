#pragma once

#include <optional>

#include "platform/user/WheelSteps.h"
#include "platform/user/controls/Control.h"

namespace controls {

// Where WM_VSCROLL or WM_HSCROLL leads from `position`; not kept within any range.
int PositionAfterScroll(HWND window, int bar, WPARAM wParam, int position, int line, int page);

// Rows of which some are seen: bars, wheel, the keys that walk through them, and typing the start of one.
class ScrolledControl : public Control {
public:
    using Control::Control;

protected:
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;

    virtual int RowCount() = 0;
    // The first row that is seen when this one is the last whole one.
    virtual int TopFor(int lastRow) = 0;
    virtual int VisibleRows() const = 0;  // whole ones, at least 1
    virtual bool HasBar(int bar) = 0;
    virtual bool KeepsBars() const { return false; }  // disabled instead of hidden
    virtual void Scrolled() {}
    // The next row after `row`, all around, that begins so; -1.
    virtual int RowStartingWith(const std::string& start, int row) = 0;

    void FitView();  // after the rows, m_width or the window have changed
    void ScrollTo(int top, int left);
    void ScrollTo(int top) { ScrollTo(top, m_left); }
    void ShowRow(int row);
    // None for other keys, and without rows.
    std::optional<int> RowAfterKey(int key, int row);
    std::optional<int> RowAfterTyping(char byte, int row);

    int m_top = 0;
    int m_left = 0;   // pixels scrolled away
    int m_width = 0;  // of the rows

private:
    int LastTop() { return RowCount() ? TopFor(RowCount() - 1) : 0; }
    int LastLeft() const { return max<int>(0, m_width - Client().right); }
    void SetBar(int bar);

    CWheelSteps m_wheel;
    std::string m_typed;
    DWORD m_typedAt = 0;
};

}  // namespace controls
