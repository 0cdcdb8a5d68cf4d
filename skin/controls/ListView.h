#pragma once

#include "skin/controls/Items.h"

namespace skin {

class CSkinListCtrlSB : public CSkinItems {
public:
    using CSkinItems::CSkinItems;
    bool DrawsItems() const override;

protected:
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;
    void ApplySkin() override;
    void RemoveSkin() override;
    void Paint(HDC dc, const RECT& client) override;
    ItemKey ItemAt(POINT at) const override;
    LPARAM ClickData(ItemKey key) const override { return MAKELPARAM(key.item, key.column); }

private:
    HWND Header() const { return reinterpret_cast<HWND>(Ask(LVM_GETHEADER)); }
    RECT CellRect(int column, const RECT& row) const;
    void DrawRow(HDC dc, int index, const RECT& row, bool asksParent);
    void DrawCell(HDC dc, ItemKey key, RECT cell, COLORREF color);
    void DrawGrid(HDC dc, const RECT& row) const;
};

class CSkinHeaderSB : public CSkinItems {
public:
    using CSkinItems::CSkinItems;
    bool DrawsItems() const override { return true; }

protected:
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;
    void Paint(HDC dc, const RECT& client) override;
    ItemKey ItemAt(POINT at) const override;
    LPARAM ClickData(ItemKey key) const override { return MAKELPARAM(GetDlgCtrlID(m_window), key.item); }
    HWND ClickReceiver() const override { return GetParent(GetParent(m_window)); }

private:
    void DrawContent(HDC dc, int index, const RECT& rect, COLORREF color) const;
};

}  // namespace skin
