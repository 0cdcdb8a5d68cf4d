#pragma once

#include "platform/user/WheelSteps.h"
#include "skin/engine/SkinBase.h"

namespace skin {

// A window that paints itself inside a line of the skin, with the skin's scroll bars.
class CSkinScroller : public CSkinBase {
public:
    using CSkinBase::CSkinBase;

protected:
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;
    void ApplySkin() override;
    void RemoveSkin() override;
    // Whatever the styles ask for, a border is this thick.
    virtual int Thickness() const { return 1; }
    virtual bool HasBorder() const { return PlainThickness(); }
    virtual void DrawBorder(HDC dc, const RECT& whole);
    void RedrawBorder();

private:
    int PlainThickness() const;
};

// The same as the first, and dialogs and labels in it get the skin's ground.
class CSkinComWnd : public CSkinScroller {
public:
    using CSkinScroller::CSkinScroller;

protected:
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;
};

// The same, and the window stands on its parent's ground.
class CSkinGroundWnd : public CSkinComWnd {
public:
    using CSkinComWnd::CSkinComWnd;

protected:
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;
};

// One of these for a window that knows nothing of the wheel: it hears of its bar, a line for each notch.
template <class Skin>
class CSkinScrollCtrl : public Skin {
public:
    using Skin::Skin;

protected:
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override {
        if (message != WM_MOUSEWHEEL || !(this->Style() & WS_VSCROLL))
            return Skin::Handle(message, wParam, lParam);
        if (const int step = m_wheel.Step(static_cast<short>(HIWORD(wParam))))
            SendMessage(this->m_window, WM_VSCROLL, step > 0 ? SB_LINEUP : SB_LINEDOWN, 0);
        return 0;
    }

private:
    CWheelSteps m_wheel;
};

// The layer's painter draws the bar; a size box is the skin's.
class CSkinScrollBarSB : public CSkinBase {
public:
    using CSkinBase::CSkinBase;

protected:
    void ApplySkin() override;
    bool Paints() const override;
    void Paint(HDC dc, const RECT& client) override;
};

}  // namespace skin
