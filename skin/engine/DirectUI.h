#pragma once

#include <initializer_list>
#include <string>
#include <vector>

#include "skin/theme/Element.h"

namespace skin {

class CSkinBase;

// A drawn element without a window, with the elements inside it. Points are in the client area of its owner.
class DirectUI_Base {
public:
    using Desc = DirectUI_ItemDesc;

    explicit DirectUI_Base(const Desc& desc);
    // The container of a window's own items.
    explicit DirectUI_Base(const std::vector<Desc>& items = {});

    bool IsEmpty() const { return m_children.empty(); }
    // Shows the children that belong to a state (StateBit).
    void DrawChildren(HDC dc, CSkinBase& owner, const RECT& container, unsigned state, bool withDrawItems = true);
    void Draw(HDC dc, CSkinBase& owner, const RECT& container);

    bool OnMouseMove(POINT at);  // true: it looks different now
    bool OnLButtonDown(POINT at);
    const char* OnLButtonUp(POINT at);  // the id of the event item that was clicked; the text stays for ever
    const DirectUI_Base* EventItemAt(POINT at) const;
    HCURSOR Cursor() const { return m_desc.Cursor(); }

    // The first child of that id and one of these kinds; of any kind without.
    DirectUI_Base* Find(const std::string& id, std::initializer_list<Desc::Kind> kinds = {});
    void SetValue(const std::string& value);  // a picture's name, or the text
    bool SetVisible(bool visible);            // false: it was so already
    void Play(bool play);

private:
    void DrawLabel(HDC dc, const CSkinBase& owner) const;
    void DrawImage(HDC dc) const;
    void DrawLine(HDC dc) const;
    void DrawRectangle(HDC dc) const;
    void DrawAnimation(HDC dc, CSkinBase& owner);
    COLORREF Color(const char* name) const;

    Desc m_desc;
    std::vector<DirectUI_Base> m_children;
    RECT m_rect{};  // as last drawn
    bool m_isVisible = true;
    bool m_isHot = false, m_isPressed = false;
    bool m_isPlaying = false;
    int m_frame = 0;
    DWORD m_frameShownAt = 0;
};

}  // namespace skin
