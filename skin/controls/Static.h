#pragma once

#include "skin/engine/SkinBase.h"

namespace skin {

class CSkinStaticSB : public CSkinBase {
public:
    using CSkinBase::CSkinBase;
    // Texts and icons from a dialog's template; lines, frames, bitmaps and what its owner draws stay the control's.
    static bool Accepts(HWND window);
    void SetTextColor(COLORREF color) { m_color = color; }

protected:
    void ApplySkin() override;
    bool Paints() const override;
    void Paint(HDC dc, const RECT& client) override;

private:
    std::optional<COLORREF> m_color;
};

}  // namespace skin
