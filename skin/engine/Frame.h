#pragma once

#include <vector>

#include "skin/engine/FrameMenuBar.h"
#include "skin/engine/FrameShadow.h"
#include "skin/engine/SkinBase.h"

namespace skin {

// Dialogs and other windows with a caption: the frame with its buttons, and the ground for the controls inside.
// Moving, sizing and the system menu stay the layer's. Rectangles count from the window's corner.
class CSkinWndSB : public CSkinBase {
public:
    explicit CSkinWndSB(HWND window) : CSkinBase(window), m_menuBar(window), m_shadow(window) {}

    bool HasPicture() const { return static_cast<bool>(FramePicture()); }
    bool HasCaption() const { return (Style() & WS_CAPTION) == WS_CAPTION; }
    FrameShadow& Shadow() { return m_shadow; }
    void SetTitleText(const std::string& text);  // shown whatever the window is called; empty: the window's own text
    void LayoutChildren() const;

protected:
    struct Button {
        int hit;
        const char* name;  // of its child in the element
        RECT rect;
        bool isEnabled;
    };

    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;
    void ApplySkin() override;
    void RemoveSkin() override;
    virtual RECT Borders() const;  // without the caption
    virtual int HitTest(POINT at);
    virtual bool IsMaximized() const { return IsZoomed(m_window); }
    virtual bool HasButtonsInClient() const { return false; }
    virtual void DrawOverClient(HDC) {}
    virtual void RedrawButtons() { DrawFrame(); }

    std::vector<Button> Buttons() const;
    void DrawButtons(HDC dc) const;
    int HitEdges(POINT at) const;

private:
    static constexpr RECT c_iconPlace{5, 8, 21, 24};

    // Frame.cpp
    RECT Corners() const;
    int CaptionHeight() const;
    RECT TitleRect() const;
    bool HasMenuInCaption() const;
    RECT ClientFrom(const RECT& whole);
    Picture FramePicture() const;
    HICON Icon() const;
    void DrawFrame();
    void ApplyWindowRegion();
    void ApplyLayeredPng();
    void KeepClientSize(const RECT& client) const;

    // FrameInput.cpp
    std::optional<LRESULT> HandleInput(UINT message, WPARAM wParam, LPARAM lParam);
    POINT FromScreen(LPARAM screen) const;
    POINT FromClient(LPARAM client) const;
    void Hover(int hit, POINT at);
    void PressMenuBar(int item);
    void ReleaseButton();
    void LimitSize(MINMAXINFO& info) const;

    // FrameClient.cpp
    std::optional<LRESULT> HandleClient(UINT message, WPARAM wParam, LPARAM lParam);
    bool HasClientPicture() const;
    void PaintClientBackground(HDC dc);
    LRESULT AnswerColors(UINT message, HDC dc, HWND control) const;

    CSkinMenuBarSB m_menuBar;
    FrameShadow m_shadow;
    std::string m_title;
    bool m_isActive = false;
    bool m_isShaped = false;
    bool m_isLayered = false;
    int m_hot = HTNOWHERE, m_pressed = HTNOWHERE;
};

using MessageCallback = LRESULT (*)(HWND, UINT, WPARAM, LPARAM);
void SetMessageCallback(MessageCallback callback);

}  // namespace skin
