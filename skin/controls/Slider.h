#pragma once

#include "skin/engine/SkinBase.h"

namespace skin {

class CSkinSliderCtrlSB : public CSkinBase {
public:
    using CSkinBase::CSkinBase;

protected:
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;
    bool Paints() const override { return true; }
    void Paint(HDC dc, const RECT& client) override;
    void PointerChanged() override { Invalidate(); }

private:
    RECT PartRect(UINT question) const;
    void JumpTo(int x) const;
};

class CSkinSpinButtonSB : public CSkinBase {
public:
    using CSkinBase::CSkinBase;

protected:
    bool Paints() const override { return true; }
    void Paint(HDC dc, const RECT& client) override;
    void PointerChanged() override { Invalidate(); }

private:
    void DrawArrow(HDC dc, const RECT& rect, const std::string& direction) const;
};

}  // namespace skin
