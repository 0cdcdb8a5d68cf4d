#pragma once

#include "skin/controls/Items.h"

namespace skin {

// Also the list that drops from a combo box. Selection, keys and notices stay the control's.
class CSkinListBoxSB : public CSkinItems {
public:
    using CSkinItems::CSkinItems;
    bool DrawsItems() const override;
    void SetItemHeight(int height);

protected:
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;
    void ApplySkin() override;
    void Paint(HDC dc, const RECT& client) override;
    ItemKey ItemAt(POINT at) const override;
    LPARAM ClickData(ItemKey key) const override { return MAKELPARAM(GetDlgCtrlID(m_window), key.item); }

private:
    void DrawContent(HDC dc, int index, RECT row, bool isSelected);
};

}  // namespace skin
