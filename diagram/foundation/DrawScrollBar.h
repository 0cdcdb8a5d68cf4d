#pragma once

#include "diagram/foundation/Api.h"
#include "platform/Types.h"

class CDC;

class IScrollNotify {
public:
    virtual BOOL IScrollNotify_SetPosition(int position, int vertical, int redraw) = 0;

protected:
    ~IScrollNotify() = default;
};

class IArrowScrollNotify {
public:
    virtual BOOL IArrowScrollNotify_SetPosition(int position, int redraw) = 0;

protected:
    ~IArrowScrollNotify() = default;
};

// The drawn vertical bar of a table. It only shows a position; the table moves itself.
class PLOTBASE_API CDrawScrollBar {
public:
    enum Style : DWORD { AT_END = 0x200 };  // stays at the end while rows are added
    static constexpr int c_width = 12;

    explicit CDrawScrollBar(DWORD style) : m_style(style), m_followsEnd((style & AT_END) != 0) {}
    void SetPos(int position);
    void Scroll(int delta) { SetPos(m_position + delta); }
    void ModifyStyle(DWORD add, DWORD remove);
    DWORD GetStyle() const { return m_style; }
    // A reader who scrolled away is not pulled back by rows that come in, until he is at the end again.
    void ReaderWentTo(int position);
    int GetPos() const { return m_position; }
    int GetRange() const { return m_range; }

    void SetRect(const CRect& rect) { m_rect = rect; }
    const CRect& GetRect() const { return m_rect; }
    void SetRange(int range, int page);  // greatest position, rows on screen
    CRect ThumbRect() const;
    int PositionAt(int thumbTop) const;  // for a dragged thumb
    void Draw(CDC* dc) const;

private:
    DWORD m_style;
    bool m_followsEnd;  // the owner wants AT_END, whatever the reader does for the moment
    int m_position = 0;
    int m_range = 0;
    int m_page = 1;
    CRect m_rect;
};

// Two arrow buttons that scroll the columns.
class PLOTBASE_API CDrawArrowScroll {
public:
    static constexpr int c_buttonWidth = 16;

    explicit CDrawArrowScroll(IArrowScrollNotify* notify) : m_notify(notify) {}
    void SetPos(int position) { m_notify->IArrowScrollNotify_SetPosition(position, 1); }  // moves the table too
    void ShowPos(int position) { m_position = position; }
    int GetPos() const { return m_position; }
    void SetRange(int range) { m_range = range; }
    void SetRect(const CRect& rect) { m_rect = rect; }
    const CRect& GetRect() const { return m_rect; }
    bool OnPress(CPoint point);  // false outside both buttons
    void Draw(CDC* dc) const;

private:
    IArrowScrollNotify* m_notify;
    int m_position = 0;
    int m_range = 0;
    CRect m_rect;
};
