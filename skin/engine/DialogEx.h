#pragma once

#include <optional>

#include "skin/engine/Frame.h"

namespace skin {

// A window whose whole surface is client area: the buttons lie in it, any free place drags it and its rim sizes it.
class CSkinDialogEx : public CSkinWndSB {
public:
    using CSkinWndSB::CSkinWndSB;

protected:
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;
    void ApplySkin() override;
    RECT Borders() const override { return {}; }
    int HitTest(POINT at) override;
    bool IsMaximized() const override { return m_restored.has_value(); }
    bool HasButtonsInClient() const override { return true; }
    void DrawOverClient(HDC dc) override { DrawButtons(dc); }
    void RedrawButtons() override { Invalidate(); }

private:
    void ToggleMaximized();

    std::optional<RECT> m_restored;  // where it was before it filled the work area
};

}  // namespace skin
