#pragma once

#include <optional>
#include <string>
#include <vector>

#include "skin/engine/DirectUI.h"
#include "skin/engine/Drawing.h"
#include "skin/theme/Element.h"

namespace skin {

constexpr POINT c_nowhere{-0x8000, -0x8000};  // where the pointer is when it has left

// Lies above the procedure of one window. The control works, the skin paints: what it shows is asked of the control at
// each painting. Made, used and ended on the window's thread.
class CSkinBase {
public:
    explicit CSkinBase(HWND window);
    CSkinBase(const CSkinBase&) = delete;

    // Null also for a window of another thread.
    static CSkinBase* Of(HWND window);
    template <class Kind>
    static Kind* Of(HWND window) {
        return dynamic_cast<Kind*>(Of(window));
    }
    static std::vector<HWND> AllWindows();  // of all threads
    // Gives the program's procedure back. The object is gone when its last message returns.
    void Leave();

    // Takes a look, the first or another one. `name` is the one that was asked for.
    void SetElement(CSkinElement element, std::string name);
    CSkinElement& Element() { return m_element; }
    const std::string& Name() const { return m_name; }
    HWND Window() const { return m_window; }
    DirectUI_Base& Items() { return m_items; }

    // What lies under the skin.
    WNDPROC& ProgramProcedure() { return m_program; }
    LRESULT Program(UINT message, WPARAM wParam, LPARAM lParam) const;

    HFONT Font() const;
    virtual void SetFont(HFONT font) { m_font = font; }
    void SetOwnCursor(HCURSOR cursor) { m_cursor = cursor; }
    void SetToolTipText(const std::string& text);
    void ApplyLayout();
    void Invalidate() const { InvalidateRect(m_window, nullptr, TRUE); }
    void RepaintAfter(UINT milliseconds);  // or sooner, if something else asked for that

    // The sheet for scroll bars.
    virtual Picture BarSheet() const { return m_element.Image("bmpScrollbar"); }
    // Sets the context up for the text of a field or label, and answers its ground; null leaves it to the parent.
    virtual HBRUSH OwnColors(HDC) const { return nullptr; }

protected:
    enum State { NORMAL, OVER, DOWN, DISABLED, FOCUSED };

    virtual ~CSkinBase() = default;
    virtual LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam);
    virtual void ApplySkin() {}   // after each new element
    virtual void RemoveSkin() {}  // when the window lives on without it
    // Whether the client area is the skin's; then Paint is called, with the font selected.
    virtual bool Paints() const { return false; }
    virtual void Paint(HDC, const RECT& /*client*/) {}
    virtual void PointerChanged() {}  // it came, moved or left
    virtual bool IsPressed() const { return m_isHot && GetCapture() == m_window; }

    LRESULT Ask(UINT message, WPARAM wParam = 0, LPARAM lParam = 0) const { return Program(message, wParam, lParam); }
    DWORD Style() const { return StyleOf(m_window); }
    bool IsEnabled() const { return IsWindowEnabled(m_window); }
    bool HasFocus() const { return GetFocus() == m_window; }
    // For what has no look of its own with the focus, but must be found by someone who walks the dialog by keys.
    bool HasKeyFocus() const { return m_cameByKey && HasFocus(); }
    bool IsHot() const { return m_isHot; }
    bool IsHot(const RECT& part) const { return m_isHot && Contains(part, m_pointer); }
    POINT Pointer() const { return m_pointer; }
    RECT Client() const;
    State CurrentState() const;
    static unsigned StateBits(State state);
    void PostClick(const char* id) const;
    // To the program, behind a WM_NCPAINT that the skin has done. It may close the window.
    void TellPainted(WPARAM wParam, LPARAM lParam) const;
    // The colour that the program chose for this window holds against the default look, not against a named one.
    COLORREF TextColor(const char* name, std::optional<COLORREF> programs) const;

    const HWND m_window;
    CSkinElement m_element;
    DirectUI_Base m_items;

private:
    static LRESULT Entry(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
    static void NextFrame(HWND window, UINT, UINT_PTR timer, DWORD);
    void Detach();
    void TellToolTip(UINT message, WPARAM wParam, LPARAM lParam) const;
    void PaintInto(HDC dc);
    void MovePointer(bool isInside, POINT at);
    bool ChooseCursor() const;

    WNDPROC m_program = nullptr;
    std::string m_name;
    std::optional<HFONT> m_font;  // set by the program
    HCURSOR m_cursor = nullptr;
    HWND m_toolTip = nullptr;
    std::optional<DWORD> m_repaintAt;
    POINT m_pointer;
    bool m_isHot = false;
    bool m_cameByKey = false;
    int m_running = 0;
    bool m_isGone = false;
};

}  // namespace skin
