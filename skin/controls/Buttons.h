#pragma once

#include "skin/engine/SkinBase.h"

// The kinds of the class "Button".
namespace skin {

class CSkinButtonSB : public CSkinBase {
public:
    using CSkinBase::CSkinBase;
    // Locked, it keeps its pressed look.
    void SetLockState(bool isLocked);

protected:
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;
    bool Paints() const override;
    void Paint(HDC dc, const RECT& client) override;
    bool IsPressed() const override;
    void PaintPushButton(HDC dc, const RECT& client, const CSkinElement& look, State state);

private:
    RECT SpinPart() const;
    void DrawCaption(HDC dc, RECT area, COLORREF color) const;

    bool m_isLocked = false;
};

// Check boxes and radio buttons.
class CSkinCheckBtnSB : public CSkinButtonSB {
public:
    using CSkinButtonSB::CSkinButtonSB;
    // The box that `look` has for a BST_ value.
    static Picture Box(const CSkinElement& look, LRESULT check, int state = NORMAL);

protected:
    void Paint(HDC dc, const RECT& client) override;
};

class CSkinGroupBtnSB : public CSkinBase {
public:
    using CSkinBase::CSkinBase;

protected:
    bool Paints() const override { return true; }
    void Paint(HDC dc, const RECT& client) override;
};

}  // namespace skin
