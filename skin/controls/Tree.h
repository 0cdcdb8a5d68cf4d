/*
 * Declares a skinned tree view that knows its rows by the handles of their nodes.
 */
#pragma once

#include "skin/controls/Items.h"

namespace skin {

class CSkinTreeCtrlSB : public CSkinItems {
public:
    using CSkinItems::CSkinItems;
    bool DrawsItems() const override;

protected:
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;
    void ApplySkin() override;
    void Paint(HDC dc, const RECT& client) override;
    // The key's item is the handle of the node, or -1 where the point hits none.
    ItemKey ItemAt(POINT at) const override;
    LPARAM ClickData(ItemKey key) const override { return key.item; }

private:
    LRESULT Press(UINT message, WPARAM wParam, LPARAM lParam);
    void DrawRow(HDC dc, intptr_t node, const RECT& label, bool asksParent);
};

}  // namespace skin
