#pragma once

#include "skin/engine/SkinBase.h"

struct TBBUTTON;

// Bars that hold other things. They paint their client area only; the layer's have no other.
namespace skin {

// Rebars and the control bars of a docking frame: a ground for what stands on them.
class CSkinReBarCtrlSB : public CSkinBase {
public:
    using CSkinBase::CSkinBase;

protected:
    void ApplySkin() override;
    bool Paints() const override { return true; }
    void Paint(HDC dc, const RECT& client) override;
    void PaintBackground(HDC dc, const RECT& client, const Picture& picture) const;
    std::string Way() const;  // "Horiz" or "Vert", as the names of its pictures end
};

class CSkinToolBarCtrlSB : public CSkinReBarCtrlSB {
public:
    using CSkinReBarCtrlSB::CSkinReBarCtrlSB;

protected:
    void Paint(HDC dc, const RECT& client) override;
    void PointerChanged() override { Invalidate(); }

private:
    void DrawButton(HDC dc, const TBBUTTON& button, RECT rect) const;
    Picture ImageOf(const TBBUTTON& button, bool isEnabled, bool isHot) const;
};

class CSkinStatusBarSB : public CSkinReBarCtrlSB {
public:
    using CSkinReBarCtrlSB::CSkinReBarCtrlSB;

protected:
    void Paint(HDC dc, const RECT& client) override;

private:
    void DrawPart(HDC dc, int part, RECT rect) const;
};

}  // namespace skin
