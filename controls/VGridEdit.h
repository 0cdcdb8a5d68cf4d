#pragma once

#include <memory>

#include "controls/VGridTypes.h"
#include "controls/Widgetra.h"
#include "platform/mfc/Controls.h"

class CVGridEdit;
class CVirtualGridCtrl;

// The button inside the editor. It leaves the focus where it is.
class WIDGETRA_API CVGridButton : public CButton {
public:
    explicit CVGridButton(CVGridEdit& edit) : m_edit(edit) {}
    void DrawItem(DRAWITEMSTRUCT* item) override;

protected:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    void SetPressed(bool pressed);

    CVGridEdit& m_edit;
    bool m_pressed = false;
};

class WIDGETRA_API CVGridListBox : public CListBox {
public:
    explicit CVGridListBox(CVGridEdit& edit) : m_edit(edit) {}

    CRect m_place{0, 0, 0, 0};  // in the grid

protected:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    CVGridEdit& m_edit;
};

// The text box over the edited cell of a virtual grid. It is made once and moved from cell to cell.
class WIDGETRA_API CVGridEdit : public CEdit {
    DECLARE_DYNCREATE(CVGridEdit)

public:
    virtual bool CanModify();
    virtual void CloseUp(bool accept);
    virtual void UpdateListBounds();
    virtual void UpdateList();
    virtual void UpdateStyle();
    virtual void ListCloseUp(bool accept);
    virtual void UpdateContents();
    virtual void UpdateBounds(bool scrollCaret);
    virtual void UpdateButton();
    virtual CVGridListBox* GetDropList();

    void Show();
    void Hide();
    void DropDown();
    void PressButton();           // does what the button stands for
    bool HasFocusWithin() const;  // its list counts

    void SetGrid(CVirtualGridCtrl* grid) { m_grid = grid; }
    void SetDropDownCount(int count) { m_dropDownCount = count; }
    CVirtualGridCtrl* GetGrid() const { return m_grid; }
    VGridEditStyle GetEditStyle() const { return m_editStyle; }
    bool GetWantReturns() const { return m_wantReturns; }
    bool GetWordWrap() const { return m_wordWrap; }
    int GetDropDownCount() const { return m_dropDownCount; }
    bool GetDroppedDown() const { return m_droppedDown; }
    CVGridListBox* GetActiveList() const { return m_activeList; }
    int GetButtonWidth() const { return m_buttonWidth; }
    int GetMaxLength() const { return m_maxLength; }
    bool GetReadOnly() const { return m_readOnly; }

protected:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    friend class CVGridListBox;

    bool TakeKey(WPARAM key);
    bool TakeKeyForList(WPARAM key);
    void LoseFocusTo(HWND window);
    void SetSelectedText(const CString& text);

    CVirtualGridCtrl* m_grid = nullptr;
    VGridEditStyle m_editStyle = VGridEditStyle::Simple;
    bool m_wantReturns = false, m_wordWrap = false;
    int m_dropDownCount = 8;
    bool m_droppedDown = false;
    CVGridListBox* m_activeList = nullptr;
    int m_buttonWidth = GetSystemMetrics(SM_CXVSCROLL);
    int m_alignment = vgrid::AlignLeft;
    int m_maxLength = 0;
    bool m_readOnly = false;
    CVGridButton m_button{*this};
    std::unique_ptr<CVGridListBox> m_list;
};
