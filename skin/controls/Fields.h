#pragma once

#include "skin/controls/Bordered.h"

// Where something is entered or chosen.
namespace skin {

// Edits, rich edits, hot keys and IP addresses: the control writes its text, the skin gives frame and colours.
class CSkinEditSB : public CSkinScroller {
public:
    using CSkinScroller::CSkinScroller;
    void SetFont(HFONT font) override;
    HBRUSH OwnColors(HDC dc) const override;

protected:
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;
    void ApplySkin() override;
    void RemoveSkin() override;
    int Thickness() const override { return 2; }
    bool HasBorder() const override { return m_element.kind == "ipaddress" || CSkinScroller::HasBorder(); }
    void DrawBorder(HDC dc, const RECT& whole) override;
    void PointerChanged() override;

private:
    COLORREF FieldColor() const;

    HFONT m_plainFont = nullptr;
    bool m_isLit = false;
};

// A field with a button at its right end; its frame lies in the client area.
class CSkinDateTimeSB : public CSkinBase {
public:
    using CSkinBase::CSkinBase;

protected:
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;
    void ApplySkin() override;
    bool Paints() const override { return true; }
    void Paint(HDC dc, const RECT& client) override;
    virtual int ButtonWidth() const;
    RECT ButtonRect() const;
    void DrawButton(HDC dc, bool isDown, COLORREF ground) const;

private:
    void DrawCheckBox(HDC dc, COLORREF ground) const;
};

class CSkinComboBoxSB : public CSkinDateTimeSB {
public:
    using CSkinDateTimeSB::CSkinDateTimeSB;
    HWND EditField() const;

protected:
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;
    void ApplySkin() override;
    void RemoveSkin() override;
    void Paint(HDC dc, const RECT& client) override;
    int ButtonWidth() const override;

private:
    void SetRowHeight() const;
    HWND List() const;
    void SkinList() const;
};

}  // namespace skin
