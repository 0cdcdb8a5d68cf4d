#pragma once

#include <memory>
#include <vector>

#include "diagram/foundation/Api.h"
#include "platform/Types.h"
#include "platform/gdi/Picture.h"
#include "platform/mfc/Containers.h"
#include "platform/text/CString.h"

class CDC;
class CDrawToolBarItem;

enum MenuEntryFlag : WORD {
    ENTRY_SEPARATOR = 1,  // after it
    ENTRY_CHOOSABLE = 4,  // becomes the item's current entry and its text
    ENTRY_TICKED = 8,
    ENTRY_GREYED = 0x10,
};

// An entry of a drawn tool bar's item.
struct PLOTBASE_API MenuListStruct {
    int nGroup = 0;  // index of the item that owns it, within its side
    int nID = 0;
    char szText[512] = "";
    int nParam1 = 0;
    int nParam2 = 0;
    WORD wFlags = ENTRY_CHOOSABLE;
    std::vector<MenuListStruct> vecChildren;  // a sub-menu when not empty

    void Set(int group, int id, const char* text, int param1, int param2, WORD flags);
};

using CMenuListArray = CArray<MenuListStruct, const MenuListStruct&>;

class IToolBarNotify {
public:
    virtual void OnItemClick(MenuListStruct* entry, CDrawToolBarItem* previous, CDrawToolBarItem* item) = 0;
    virtual int OnHideChanged(int hidden) = 0;

protected:
    ~IToolBarNotify() = default;
};

class PLOTBASE_API CDrawToolBarItem {
public:
    BOOL GetMenuItem(MenuListStruct& out) const;  // the chosen entry; FALSE without entries
    void SetSelfDrawImage(const CString& normal, const CString& over, const CString& down);

private:
    friend class CQXToolBar;
    enum Style : DWORD { menu = 0x20, usual = 0x80, staysPressed = 0x400, ownPictures = 0x4000 };

    DWORD style = usual;
    std::vector<MenuListStruct> entries;
    int current = 0;  // id of the chosen entry
    MenuListStruct chosen;
    CString caption;
    bool visible = true;
    bool masked = false;  // out of sight for a while, whatever `visible` says
    bool selected = false;
    CString imageNames[3];
    CRect rect;
};

// The drawn tool bar on top of a chart. Items are addressed by their side (1 left, 0 right) and their index within it,
// in the order of adding, hidden ones included.
class PLOTBASE_API CQXToolBar {
public:
    CQXToolBar();
    virtual ~CQXToolBar();
    CQXToolBar(const CQXToolBar&) = delete;
    CQXToolBar& operator=(const CQXToolBar&) = delete;

    int GetHeight() const;
    void SetToolBarNotify(IToolBarNotify* notify) { m_notify = notify; }
    void SetParentWnd(HWND window);
    BOOL SetRect(const CRect& rect);  // a height of 0 collapses the bar
    int Add(DWORD styleAdd, DWORD styleRemove, const CMenuListArray& entries, int side, const CString& caption,
            int visible);
    int Add(DWORD styleAdd, DWORD styleRemove, const MenuListStruct* entry, int side, const CString& caption,
            int visible);
    CDrawToolBarItem* GetToolBarItem(int index, int side);
    void SetSelectedItem(int index, int id, int side);
    void SetSelectedToolBarItem(int index, int selected, int side);
    void SetToolBarItemVisible(int index, BOOL visible, int side);
    void SetToolBarItemVisible(const CString& caption, BOOL visible);
    void ModifyItemStyle(int index, int id, WORD add, WORD remove, int side);
    void ModifyItemText(int index, int id, const CString& text, int side);
    void ReSetToolBarItem(int index, const CMenuListArray& entries, int side);
    void setKSV(int ksv, int kline, int auction, int stock, int stockDay);
    void Draw(CDC* dc);
    void DrawTop(CDC* dc);
    BOOL MouseDown(UINT flags, CPoint point);
    BOOL MouseDBDown(UINT flags, CPoint point);
    BOOL MouseUp(UINT flags, CPoint point);
    BOOL MouseMove(UINT flags, CPoint point);
    BOOL RButtonDown(UINT flags, CPoint point);
    BOOL RButtonUp(UINT flags, CPoint point);

private:
    struct Tip;
    using Item = CDrawToolBarItem;

    int AddItem(DWORD styleAdd, DWORD styleRemove, std::vector<MenuListStruct> entries, int side,
                const CString& caption, int visible);
    static void Fill(Item& item, int index, std::vector<MenuListStruct> entries);
    static const MenuListStruct* FindEntry(const std::vector<MenuListStruct>& entries, int id);
    MenuListStruct* Entry(int index, int id, int side);
    static CString TextOf(const Item& item);
    int WidthOf(const Item& item) const;
    void Arrange();
    void Changed();
    Item* Hit(CPoint point);
    CRect CollapseRect() const;
    CRect HandleRect() const;
    bool OnBar(CPoint point) const;
    void DrawItem(CDC* dc, const Item& item);
    const MenuListStruct* ChooseEntry(const Item& item);
    void Fire(Item* item);

    std::vector<std::unique_ptr<Item>> m_sides[2];
    IToolBarNotify* m_notify = nullptr;
    HWND m_window = nullptr;
    CRect m_rect;
    bool m_collapsed = false;
    Item* m_over = nullptr;
    Item* m_pressed = nullptr;
    Item* m_lastClicked = nullptr;
    std::unique_ptr<Tip> m_tip;
    std::shared_ptr<int> m_life = std::make_shared<int>();
};
