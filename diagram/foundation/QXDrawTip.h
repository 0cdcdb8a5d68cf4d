#pragma once

#include <vector>

#include "diagram/foundation/Api.h"
#include "platform/Types.h"
#include "platform/mfc/Containers.h"
#include "platform/text/CString.h"

class CDC;

// The owner of drawn tips.
class IDrawTipNotify {
public:
    virtual void IDrawTipNotify_Invalidate(CRect rect) = 0;  // empty: all
    virtual void IDrawTipNotify_MouseDown(int /*item*/, int /*data*/) {}
    virtual HWND IDrawTipNotify_GetHandle() = 0;

protected:
    ~IDrawTipNotify() = default;
};

// One line of a tip.
class CDrawTipData {
public:
    void SetParam(int /*kind*/, CString text) { m_strText = text; }
    const CString& GetText() const { return m_strText; }

private:
    CString m_strText;
};

using CDrawTipDataArray = CArray<CDrawTipData, const CDrawTipData&>;

// Tips drawn into the owner's picture while the pointer rests on their rectangles.
class PLOTBASE_API CQXDrawTip {
public:
    enum Style : DWORD { BELOW = 8, ABOVE = 16 };

    explicit CQXDrawTip(IDrawTipNotify* notify);
    ~CQXDrawTip();
    CQXDrawTip(const CQXDrawTip&) = delete;
    CQXDrawTip& operator=(const CQXDrawTip&) = delete;

    void AddData(int id, CRect rect, const CDrawTipDataArray& lines, DWORD add = 0, DWORD remove = 0,
                 CString title = "");
    // These two never invalidate: owners call them at every move of the mouse.
    void ModifyData(int id, const char* title, const CDrawTipDataArray& lines);
    void ModifyRect(int id, CRect rect);  // an empty one hides the item
    void RemoveAll();
    BOOL MouseMove(UINT flags, CPoint point);  // 1 when what is shown changes
    void Renew(CPoint pointer);                // of what is shown, the text or the place may be new
    BOOL MouseDown(UINT flags, CPoint point);  // 1 inside the shown box
    void Draw(CDC* dc);
    void SetMarginRect(CRect rect) { m_margin = rect; }
    void SetDelayShowTime(int milliseconds) { m_delay = milliseconds; }
    void SetSpecialExplanationTip(int special) { m_special = special != 0; }
    void EnableAutoCheckTip(bool enable) { m_autoCheck = enable; }

private:
    struct Item {
        int id = -1;
        CRect rect;
        std::vector<CString> lines;
        CString title;
        DWORD style = BELOW;
        bool operator==(const Item&) const = default;
    };
    const Item* Find(int id) const;
    Item* Find(int id);
    const Item* Hit(CPoint point) const;
    void Show(const Item* item);  // null: nothing
    CRect BoxOf(const Item& item) const;
    void StartTimer(int milliseconds);
    void StopTimer();
    static void OnTimer(HWND window, UINT message, UINT_PTR id, DWORD time);

    IDrawTipNotify* m_notify;
    std::vector<Item> m_items;
    CRect m_margin;
    int m_delay = 0;
    bool m_special = false;
    bool m_autoCheck = false;
    Item m_shown;        // as it was put on the screen; without: id -1
    int m_waiting = -1;  // id of the item whose delay runs
    CRect m_box;
    UINT_PTR m_timer = 0;
    HWND m_timerWindow = nullptr;
};
