#pragma once

#include "skin/engine/SkinBase.h"

namespace skin {

// A progress bar without a window: that of a control, or one inside an item of a list.
struct ProgressBar {
    CSkinElement look;
    int low = 0, high = 100, position = 0;

    void Draw(HDC dc, const RECT& rect, bool vertical) const;
};

class CSkinProgressSB : public CSkinBase {
public:
    using CSkinBase::CSkinBase;

protected:
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;
    void ApplySkin() override { FrameChanged(m_window); }
    void RemoveSkin() override { FrameChanged(m_window); }
    bool Paints() const override { return true; }
    void Paint(HDC dc, const RECT& client) override;
};

}  // namespace skin
