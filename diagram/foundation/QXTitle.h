#pragma once

#include <vector>

#include "diagram/foundation/Api.h"
#include "platform/Types.h"
#include "platform/text/CString.h"

class CDC;

class ITitleNotify {
public:
    virtual void OnTitleBtnClick(int id) = 0;

protected:
    ~ITitleNotify() = default;
};

// The title row of a table: texts that share the width, and buttons.
class PLOTBASE_API CQXTitle {
public:
    static constexpr int c_height = 22;

    CQXTitle(DWORD style, ITitleNotify* notify) : m_style(style), m_notify(notify) {}
    int AddTextItem(const CString& text, DWORD style, int id, double share);  // 0: empty text or known id
    int AddBtnItem(const CString& text, DWORD style, int id, int margin);
    int ModifySItem(const CString& text, int index);
    CString GetText(int index) const;
    void RemoveAllTitleItem() { m_items.clear(); }
    void SetFocus(int index) { m_focus = index; }

    void SetRect(const CRect& rect) { m_rect = rect; }
    const CRect& GetRect() const { return m_rect; }
    bool OnPress(CPoint point);  // false outside; a button tells the owner
    void Draw(CDC* dc);

private:
    struct Item {
        CString text;
        int id;
        bool button;
        double share;
        int margin;
        CRect rect;
    };
    bool IsKnown(int id) const;
    void Arrange(CDC* dc);

    DWORD m_style;  // 3: the buttons are tabs
    ITitleNotify* m_notify;
    std::vector<Item> m_items;
    int m_focus = -1;
    CRect m_rect;
};
