#pragma once

#include "skin/controls/Items.h"

namespace skin {

// Also the list that drops from a combo box. Selection, keys and notices stay the control's.
class CSkinListBoxSB : public CSkinItems {
public:
    using CSkinItems::CSkinItems;
    bool DrawsItems() const override;
    void ResetItemHeights();  // all rows as high as the look says

protected:
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;
    void ApplySkin() override;
    void RemoveSkin() override;
    void Paint(HDC dc, const RECT& client) override;
    ItemKey ItemAt(POINT at) const override;
    bool MarksHotRow() const override;
    LPARAM ClickData(ItemKey key) const override { return MAKELPARAM(GetDlgCtrlID(m_window), key.item); }

private:
    bool IsOfCombo() const { return ClassOf(m_window) == "ComboLBox"; }
    void ApplyItemHeight();
    void ForgetRowHeights();
    void DrawContent(HDC dc, int index, RECT row, bool isSelected);
};

}  // namespace skin
