#pragma once

#include "platform/user/WheelSteps.h"
#include "platform/user/controls/Control.h"
#include "platform/user/controls/EditText.h"

namespace controls {

class Edit : public Control {
public:
    explicit Edit(HWND window) : Control(window) {}

protected:
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;
    void Paint(HDC dc) override;
    void FontChanged() override { LayOut(); }
    virtual HBRUSH Ground(HDC dc);  // and the colour of the text
    virtual bool KeepsBars() const { return true; }
    virtual bool MayChange() { return true; }  // by the user
    virtual void Changed();
    virtual void Moved();
    const EditText& Content() const { return m_text; }

private:
    bool IsMulti() const { return Style() & ES_MULTILINE; }
    bool IsReadOnly() const { return Style() & ES_READONLY; }
    bool IsPassword() const { return !IsMulti() && m_password; }
    bool Wraps() const { return IsMulti() && !((Style() | m_bars) & (ES_AUTOHSCROLL | WS_HSCROLL)); }

    LRESULT HandleText(UINT message, WPARAM wParam, LPARAM lParam, bool& handled);
    LRESULT HandleView(UINT message, WPARAM wParam, LPARAM lParam, bool& handled);
    LRESULT HandleInput(UINT message, WPARAM wParam, LPARAM lParam, bool& handled);

    // What is shown of a part of the text: itself, or a sign for each character.
    std::string Shown(std::string_view part) const;
    int WidthTo(HDC dc, const EditText::Line& line, size_t place) const;
    RECT Area() const;
    int LineHeight() const { return m_lineHeight; }
    int VisibleLines() const;
    POINT PlaceOf(size_t place) const;
    size_t PlaceAt(POINT point) const;
    int LineX(HDC dc, const EditText::Line& line) const;

    void LayOut();
    void UpdateBars();
    void ScrollTo(int line, int x);
    void ShowCaretPlace();
    void PutCaret();
    void RedrawWithBorder() { RedrawWindow(m_window, nullptr, nullptr, RDW_INVALIDATE | RDW_FRAME); }
    void MarkBorder();

    void Insert(std::string_view text, bool byUser);
    void TypeByte(char byte);
    void PressKey(int key);
    void MoveLines(int lines, bool extend);
    void Copy() const;
    void Paste();
    void ShowMenu(LPARAM screen);
    void Scroll(int bar, WPARAM wParam);
    void DrawLine(HDC dc, const EditText::Line& line, int y);

    EditText m_text;
    std::string m_halfCharacter;  // a lead byte that waits for its second one
    std::string m_cue;            // shown while there is no text
    bool m_cueWithFocus = false;  // and the focus is here
    size_t m_limit = 30000;
    char m_password = 0;
    bool m_modified = false;
    bool m_selecting = false;
    bool m_silent = false;  // set by the program: no notices
    DWORD m_bars = 0;       // the styles; the layer takes them away with a bar that is not needed
    int m_lineHeight = 12;
    int m_topLine = 0;
    int m_left = 0;  // pixels scrolled away
    CWheelSteps m_wheel;
    int m_leftMargin = 2;
    int m_rightMargin = 2;
    int m_wantedX = -1;       // column of moves up and down
    RECT m_rect{0, 0, 0, 0};  // of EM_SETRECT
};

}  // namespace controls
