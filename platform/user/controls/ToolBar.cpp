#include <algorithm>
#include <cstring>
#include <utility>
#include <vector>

#include "platform/user/BarControls.h"
#include "platform/user/controls/Control.h"

namespace controls {
namespace {

constexpr int c_padding = 4, c_separator = 8, c_arrow = 12;

struct Tool : TBBUTTON {
    std::string text;
};

class ToolBar : public Control {
public:
    using Control::Control;

protected:
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;
    void Paint(HDC dc) override;

private:
    LRESULT HandleMouse(UINT message, WPARAM wParam, LPARAM lParam);
    Tool* Find(WPARAM command);
    bool SetState(WPARAM command, BYTE state, bool on);
    LRESULT SetImages(HIMAGELIST& list, LPARAM images);
    std::string LabelOf(const Tool& tool) const;
    bool HasArrow(const Tool& tool) const;
    SIZE PictureOf(const Tool& tool) const;
    std::vector<RECT> Places() const;
    int HitTest(POINT point) const;
    void Press(POINT at);
    void Release(POINT at);
    void DrawTool(HDC dc, const Tool& tool, RECT rect, bool hot);

    std::vector<Tool> m_tools;
    HIMAGELIST m_images = nullptr, m_hotImages = nullptr, m_disabledImages = nullptr;
    DWORD m_extended = 0;
    int m_hotTool = -1;
    int m_pressed = -1;
};

LRESULT ToolBar::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
        case TB_ADDBUTTONS:
            for (WPARAM i = 0; i < wParam; ++i) {
                const TBBUTTON& button = reinterpret_cast<const TBBUTTON*>(lParam)[i];
                m_tools.push_back({button, TextOf(button.iString)});
            }
            Redraw();
            return TRUE;
        case TB_BUTTONCOUNT:
            return static_cast<LRESULT>(m_tools.size());
        case TB_GETBUTTON:
            if (wParam >= m_tools.size())
                return FALSE;
            m_tools[wParam].iString = reinterpret_cast<INT_PTR>(m_tools[wParam].text.c_str());
            *reinterpret_cast<TBBUTTON*>(lParam) = m_tools[wParam];
            return TRUE;
        case TB_GETITEMRECT:
            if (wParam >= m_tools.size() || m_tools[wParam].fsState & TBSTATE_HIDDEN)
                return FALSE;
            *reinterpret_cast<RECT*>(lParam) = Places()[wParam];
            return TRUE;
        case TB_GETBUTTONTEXT: {
            const Tool* const tool = Find(wParam);
            if (tool && lParam)
                std::strcpy(reinterpret_cast<char*>(lParam), tool->text.c_str());
            return tool ? static_cast<LRESULT>(tool->text.size()) : -1;
        }
        case TB_HITTEST:
            return HitTest(*reinterpret_cast<const POINT*>(lParam));
        case TB_ENABLEBUTTON:
            return SetState(wParam, TBSTATE_ENABLED, lParam);
        case TB_CHECKBUTTON:
            return SetState(wParam, TBSTATE_CHECKED, lParam);
        case TB_HIDEBUTTON:
            return SetState(wParam, TBSTATE_HIDDEN, lParam);
        case TB_SETIMAGELIST:
            return SetImages(m_images, lParam);
        case TB_SETHOTIMAGELIST:
            return SetImages(m_hotImages, lParam);
        case TB_SETDISABLEDIMAGELIST:
            return SetImages(m_disabledImages, lParam);
        case TB_GETIMAGELIST:
            return reinterpret_cast<LRESULT>(m_images);
        case TB_GETHOTIMAGELIST:
            return reinterpret_cast<LRESULT>(m_hotImages);
        case TB_GETDISABLEDIMAGELIST:
            return reinterpret_cast<LRESULT>(m_disabledImages);
        case TB_SETEXTENDEDSTYLE:
            Redraw();
            return std::exchange(m_extended, static_cast<DWORD>(lParam));
        case TB_GETEXTENDEDSTYLE:
            return m_extended;
        default:
            return HandleMouse(message, wParam, lParam);
    }
}

LRESULT ToolBar::HandleMouse(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
        case WM_LBUTTONDOWN:
            Press(PointOf(lParam));
            return 0;
        case WM_LBUTTONUP:
            Release(PointOf(lParam));
            return 0;
        case WM_CAPTURECHANGED:
            if (m_pressed >= 0)
                m_tools[static_cast<size_t>(std::exchange(m_pressed, -1))].fsState &= ~TBSTATE_PRESSED;
            Redraw();
            return 0;
        case WM_MOUSEMOVE:
            if (const int hot = HitTest(PointOf(lParam)); std::exchange(m_hotTool, hot) != hot)
                Redraw();
            break;
        default:
            break;
    }
    return Control::Handle(message, wParam, lParam);
}

Tool* ToolBar::Find(WPARAM command) {
    const auto found = std::ranges::find(m_tools, static_cast<int>(command), &Tool::idCommand);
    return found == m_tools.end() ? nullptr : &*found;
}

bool ToolBar::SetState(WPARAM command, BYTE state, bool on) {
    Tool* const tool = Find(command);
    if (tool)
        tool->fsState = on ? tool->fsState | state : tool->fsState & ~state;
    Redraw();
    return tool;
}

LRESULT ToolBar::SetImages(HIMAGELIST& list, LPARAM images) {
    Redraw();
    return reinterpret_cast<LRESULT>(std::exchange(list, reinterpret_cast<HIMAGELIST>(images)));
}

std::string ToolBar::LabelOf(const Tool& tool) const {
    return m_extended & TBSTYLE_EX_MIXEDBUTTONS && !(tool.fsStyle & BTNS_SHOWTEXT) ? "" : tool.text;
}

bool ToolBar::HasArrow(const Tool& tool) const {
    return tool.fsStyle & BTNS_WHOLEDROPDOWN || (tool.fsStyle & BTNS_DROPDOWN && m_extended & TBSTYLE_EX_DRAWDDARROWS);
}

SIZE ToolBar::PictureOf(const Tool& tool) const {
    int width = 0, height = 0;
    if (tool.iBitmap >= 0)
        ImageList_GetIconSize(m_images, &width, &height);
    return {width, height};
}

std::vector<RECT> ToolBar::Places() const {
    const Measure dc(*this);
    std::vector<RECT> places;
    int x = 0;
    for (const Tool& tool : m_tools) {
        const int picture = PictureOf(tool).cx, text = dc.Width(LabelOf(tool));
        const int content =
            Style() & TBSTYLE_LIST ? picture + text + (picture && text ? c_padding : 0) : max(picture, text);
        const int width =
            tool.fsStyle & BTNS_SEP ? c_separator : content + 2 * c_padding + (HasArrow(tool) ? c_arrow : 0);
        places.push_back({x, 0, tool.fsState & TBSTATE_HIDDEN ? x : x + width, Client().bottom});
        x = places.back().right;
    }
    return places;
}

int ToolBar::HitTest(POINT point) const {
    const std::vector<RECT> places = Places();
    for (size_t i = 0; i < places.size(); ++i) {
        if (PtInRect(&places[i], point) && !(m_tools[i].fsStyle & BTNS_SEP))
            return static_cast<int>(i);
    }
    return -1;
}

void ToolBar::Press(POINT at) {
    const auto index = static_cast<size_t>(HitTest(at));
    if (index >= m_tools.size() || !(m_tools[index].fsState & TBSTATE_ENABLED))
        return;
    Tool& tool = m_tools[index];
    const bool isSplit = HasArrow(tool) && !(tool.fsStyle & BTNS_WHOLEDROPDOWN);
    if (tool.fsStyle & (BTNS_DROPDOWN | BTNS_WHOLEDROPDOWN) && (!isSplit || at.x >= Places()[index].right - c_arrow)) {
        NMTOOLBAR notice{{}, tool.idCommand};
        SendNotice(TBN_DROPDOWN, notice.hdr);
        return;
    }
    SetCapture(m_window);
    m_pressed = static_cast<int>(index);
    tool.fsState |= TBSTATE_PRESSED;
    Redraw();
}

void ToolBar::Release(POINT at) {
    const int pressed = m_pressed;
    if (pressed < 0)
        return;
    ReleaseCapture();
    if (HitTest(at) != pressed)
        return;
    Tool& tool = m_tools[static_cast<size_t>(pressed)];
    if (tool.fsStyle & BTNS_CHECK)
        tool.fsState ^= TBSTATE_CHECKED;
    SendMessage(Receiver(), WM_COMMAND, MAKEWPARAM(tool.idCommand, BN_CLICKED), reinterpret_cast<LPARAM>(m_window));
}

void ToolBar::Paint(HDC dc) {
    FillColor(dc, Client(), GetSysColor(COLOR_BTNFACE));
    const std::vector<RECT> places = Places();
    for (size_t i = 0; i < places.size(); ++i) {
        const RECT& rect = places[i];
        if (m_tools[i].fsState & TBSTATE_HIDDEN)
            continue;
        if (m_tools[i].fsStyle & BTNS_SEP)
            FillColor(dc, {rect.left + c_separator / 2, 3, rect.left + c_separator / 2 + 1, rect.bottom - 3},
                      c_frameOff);
        else
            DrawTool(dc, m_tools[i], rect, IsHot() && static_cast<int>(i) == m_hotTool);
    }
}

void ToolBar::DrawTool(HDC dc, const Tool& tool, RECT rect, bool hot) {
    const bool enabled = IsEnabled() && tool.fsState & TBSTATE_ENABLED;
    const bool down = tool.fsState & (TBSTATE_CHECKED | TBSTATE_PRESSED);
    if (down || (hot && enabled) || !(Style() & TBSTYLE_FLAT))
        DrawFrameControl(dc, &rect, DFC_BUTTON,
                         DFCS_BUTTONPUSH | (down ? DFCS_PUSHED : 0) |
                             (!enabled ? DFCS_INACTIVE
                              : hot    ? DFCS_HOT
                                       : 0));
    if (HasArrow(tool)) {
        rect.right -= c_arrow;
        for (int row = 0, y = rect.bottom / 2 - 1; row < 3; ++row, ++y)
            FillColor(dc, {rect.right + 2 + row, y, rect.right + 7 - row, y + 1},
                      GetSysColor(enabled ? COLOR_BTNTEXT : COLOR_GRAYTEXT));
    }
    const std::string label = LabelOf(tool);
    const SIZE picture = PictureOf(tool);
    const bool below = !(Style() & TBSTYLE_LIST) && !label.empty() && picture.cx;
    const HIMAGELIST special = !enabled ? m_disabledImages : hot ? m_hotImages : nullptr;
    ImageList_Draw(special ? special : m_images, tool.iBitmap, dc,
                   below ? (rect.left + rect.right - picture.cx) / 2 : rect.left + c_padding,
                   below ? c_padding : (rect.bottom - picture.cy) / 2, ILD_TRANSPARENT);
    if (below)
        rect.top += picture.cy + 2;
    else if (picture.cx)
        rect.left += picture.cx + c_padding;
    DrawLabel(dc, label, rect, DT_SINGLELINE | DT_CENTER | DT_VCENTER, enabled);
}

}  // namespace
}  // namespace controls

void user::RegisterToolBar() {
    controls::Register<controls::ToolBar>(TOOLBARCLASSNAME, 0);
}
