/*
 * Declares a window that owns a list of buttons, each with a DWORD from the caller, and reports
 * clicks to its parent as a notification with the item's index. Whether the buttons are radio or
 * push buttons is settled in the constructor, for the class has no setter for it.
 */
#pragma once

#include <memory>
#include <vector>

#include "controls/Widgetra.h"
#include "platform/mfc/Controls.h"
#include "platform/user/WheelSteps.h"

enum ControlButton_Type { ControlButton_Radio = 0, ControlButton_Push = 1 };

// To the parent by WM_NOTIFY when an item is clicked.
struct ControlListNotify {
    static constexpr UINT c_clicked = 1;  // hdr.code

    // Has to stay the first member: WM_NOTIFY carries a pointer to an NMHDR, which the parent
    // casts to this struct.
    NMHDR hdr;
    int index;
};

// A scrolling column of radio or push buttons.
class WIDGETRA_API CControlListWnd : public CWnd {
public:
    explicit CControlListWnd(ControlButton_Type type = ControlButton_Radio) : m_type(type) {}
    ~CControlListWnd() override;

    void AddItem(const char* caption, DWORD value);
    void ModifyItem(int index, const char* caption);
    void RemoveItem(int index);
    void DeleteAllItems();
    void SetFont(CFont* font, int redraw = TRUE);  // copies it
    void SetFont(const char* face, int height, int style);

protected:
    CButton* GetControl(const char* caption, UINT id);
    void SendNotify(int index);
    void UpdateScroll();
    void Release();

    BOOL PreCreateWindow(CREATESTRUCT& create) override;
    BOOL OnCommand(WPARAM wParam, LPARAM lParam) override;
    afx_msg int OnCreate(CREATESTRUCT* create);
    afx_msg BOOL OnMouseWheel(UINT keys, short delta, CPoint point);
    // Windows sends the wheel to the window with the focus, so a click on the bare area takes it.
    afx_msg void OnLButtonDown(UINT, CPoint) { SetFocus(); }
    afx_msg void OnRButtonDown(UINT, CPoint) { SetFocus(); }
    afx_msg void OnVScroll(UINT code, UINT position, CScrollBar* bar);
    afx_msg BOOL OnEraseBkgnd(CDC* dc);
    afx_msg HBRUSH OnCtlColor(CDC* dc, CWnd* control, UINT kind);
    DECLARE_MESSAGE_MAP()

private:
    struct Item {
        DWORD value;
        // Held by pointer because the vector moves its items when it grows, while MFC maps a
        // window handle to the address of its CButton.
        std::unique_ptr<CButton> button;
    };

    int Count() const { return static_cast<int>(m_items.size()); }
    int PageRows() const;
    UINT FreeId() const;
    void UseFont(CFont* font, BOOL redraw);
    void ScrollTo(int row);

    ControlButton_Type m_type;
    std::unique_ptr<CFont> m_font;
    int m_topRow = 0;
    CWheelSteps m_wheel;
    std::vector<Item> m_items;
};
