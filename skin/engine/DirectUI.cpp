#include "skin/engine/DirectUI.h"

#include <algorithm>
#include <mutex>
#include <set>
#include <utility>

#include "platform/system/Clock.h"
#include "skin/engine/SkinBase.h"

namespace skin {
namespace {

// Ids travel in posted messages, which may outlive their item.
const char* Lasting(const std::string& id) {
    static std::mutex s_lock;
    static std::set<std::string> s_ids;
    const std::lock_guard guard(s_lock);
    return s_ids.insert(id).first->c_str();
}

TRIVERTEX Vertex(LONG x, LONG y, COLORREF color) {
    const auto wide = [](int channel) { return static_cast<uint16_t>(channel << 8); };
    return {x, y, wide(GetRValue(color)), wide(GetGValue(color)), wide(GetBValue(color)), 0};
}

}  // namespace

DirectUI_Base::DirectUI_Base(const Desc& desc)
    : m_desc(desc),
      m_children(desc.children.begin(), desc.children.end()),
      m_isVisible(desc.IsNotFalse("visible")),
      m_frame(std::max(desc.Number("beginFrame"), 1) - 1) {
    m_desc.children.clear();
    Play(desc.IsNotFalse("enablePlay"));
}

DirectUI_Base::DirectUI_Base(const std::vector<Desc>& items) : m_children(items.begin(), items.end()) {
    m_desc.kind = Desc::DRAW_ITEM;
}

void DirectUI_Base::DrawChildren(HDC dc, CSkinBase& owner, const RECT& container, unsigned state, bool withDrawItems) {
    for (DirectUI_Base& child : m_children) {
        const bool belongs = child.m_desc.kind == Desc::DRAW_ITEM
                                 ? withDrawItems
                                 : ParseState(child.m_desc.Text("state")) & (state | STATE_ALL);
        if (belongs && child.m_isVisible)
            child.Draw(dc, owner, container);
        else
            child.m_rect = {};
    }
}

void DirectUI_Base::Draw(HDC dc, CSkinBase& owner, const RECT& container) {
    m_rect = m_desc.Place().In(container);
    const SavedDC saved(dc);
    switch (m_desc.kind) {
        case Desc::TEXT:
            return DrawLabel(dc, owner);
        case Desc::IMAGE:
            return DrawImage(dc);
        case Desc::LINE:
            return DrawLine(dc);
        case Desc::RECTANGLE:
            return DrawRectangle(dc);
        case Desc::ANIMATE:
            return DrawAnimation(dc, owner);
        case Desc::EVENT_ITEM:
            return DrawChildren(dc, owner, m_rect, !m_isHot ? STATE_NORMAL : m_isPressed ? STATE_DOWN : STATE_OVER);
        case Desc::DRAW_ITEM:
            return DrawChildren(dc, owner, m_rect, ~0u);
    }
}

COLORREF DirectUI_Base::Color(const char* name) const {
    const bool shifts = m_desc.kind == Desc::TEXT ? m_desc.IsTrue("adjusthsb") : m_desc.IsNotFalse("adjusthsb");
    return shifts ? m_desc.Shade(name) : m_desc.Color(name);
}

void DirectUI_Base::DrawLabel(HDC dc, const CSkinBase& owner) const {
    const std::string &down = m_desc.Text("vertAlign"), &across = m_desc.Text("horizAlign");
    const UINT format = (down == "top"      ? 0
                         : down == "bottom" ? DT_BOTTOM
                                            : DT_VCENTER) |
                        (across == "right"    ? DT_RIGHT
                         : across == "center" ? DT_CENTER
                                              : 0) |
                        (m_desc.IsNotFalse("singleLine") ? DT_SINGLELINE : DT_WORDBREAK | DT_EDITCONTROL) |
                        (m_desc.IsTrue("ellipsis") ? DT_END_ELLIPSIS | DT_NOPREFIX : 0);
    SelectObject(dc, m_desc.Font() ? m_desc.Font() : owner.Font());
    Write(dc, m_desc.Has("string") ? m_desc.Text("string") : TextOf(owner.Window()), m_rect, format, Color("color"));
}

void DirectUI_Base::DrawImage(HDC dc) const {
    const Picture picture = m_desc.Image("picFile");
    const auto end = [&](int start, const char* size, int whole) {
        const int wanted = m_desc.Number(size);
        return wanted <= 0 || wanted >= whole ? whole : std::min(start + wanted, whole);
    };
    const int x = std::max(m_desc.Number("xSrc"), 0), y = std::max(m_desc.Number("ySrc"), 0);
    const RECT part{x, y, end(x, "srcWidth", picture.Width()), end(y, "srcHeight", picture.Height())};
    const std::string& style = m_desc.Text("drawStyle");
    const POINT ends = m_desc.Pair("partOffset", 2);
    if (style == "stretchBlt")
        picture.DrawPart(dc, m_rect, part);
    else if (style == "draw9grid")
        picture.Draw9Grid(dc, m_rect, m_desc.Rect("border9grid", 2));
    else if (style == "fill9grid")
        picture.Draw9GridPart(dc, m_rect, m_desc.Rect("border9grid", 2), part);
    else if (style == "bitStretchBlt")
        picture.DrawThreePart(dc, m_rect, ends.x, ends.y, m_desc.IsTrue("vertPaint"));
    else
        picture.CopyPart(dc, m_rect.left, m_rect.top, part);
}

void DirectUI_Base::DrawLine(HDC dc) const {
    const std::string& name = m_desc.Text("penStyle");
    const int style = name == "dash"         ? PS_DASH
                      : name == "dot"        ? PS_DOT
                      : name == "dashdot"    ? PS_DASHDOT
                      : name == "dashdotdot" ? PS_DASHDOTDOT
                                             : PS_SOLID;
    const HPEN pen = CreatePen(style, m_desc.Number("penWidth", 1), Color("color"));
    const HGDIOBJ before = SelectObject(dc, pen);
    MoveToEx(dc, m_rect.left, m_rect.top, nullptr);
    LineTo(dc, m_rect.right, m_rect.bottom);
    SelectObject(dc, before);
    DeleteObject(pen);
}

void DirectUI_Base::DrawRectangle(HDC dc) const {
    if (const std::string& style = m_desc.Text("drawStyle"); style == "horiz" || style == "vert") {
        TRIVERTEX corners[] = {Vertex(m_rect.left, m_rect.top, Color("gradientBeginColor")),
                               Vertex(m_rect.right, m_rect.bottom, Color("gradientEndColor"))};
        GRADIENT_RECT mesh{0, 1};
        GradientFill(dc, corners, 2, &mesh, 1, style == "vert" ? GRADIENT_FILL_RECT_V : GRADIENT_FILL_RECT_H);
        return;
    }
    SelectObject(dc, GetStockObject(DC_PEN));
    SelectObject(dc, GetStockObject(m_desc.Color("fillColor") ? DC_BRUSH : NULL_BRUSH));  // black means none
    SetDCPenColor(dc, Color("borderColor"));
    SetDCBrushColor(dc, Color("fillColor"));
    const POINT round = m_desc.Pair("round");
    RoundRect(dc, m_rect.left, m_rect.top, m_rect.right, m_rect.bottom, round.x, round.y);
}

// A strip of frames side by side, or a GIF. Each painting asks for the next, so a window may hold any number of them.
void DirectUI_Base::DrawAnimation(HDC dc, CSkinBase& owner) {
    const Picture picture = m_desc.Image("picFile");
    const int gifFrames = picture.Image().GetNumFrames();
    if (gifFrames && !m_isPlaying)
        return;  // it is seen only while it plays
    const int count = gifFrames ? gifFrames : std::max(m_desc.Number("frameCount"), 1);
    const DWORD delay = m_desc.Number("delayTime") > 0 ? m_desc.Number("delayTime") : 200;
    const bool cycles = gifFrames || m_desc.IsNotFalse("cycle");
    const DWORD now = GetTickCount();
    if (m_isPlaying && now - m_frameShownAt >= delay) {
        m_frameShownAt = now;
        m_frame = cycles ? (m_frame + 1) % count : m_frame + 1;
    }
    m_frame = std::min(m_frame, count - 1);
    if (m_isPlaying && count > 1 && (cycles || m_frame + 1 < count))
        owner.RepaintAfter(m_frameShownAt + delay - now);
    const int width = picture.Width() / count;
    if (gifFrames)
        picture.Image().GetFrame(m_frame)->Draw(dc, m_rect.left, m_rect.top);
    else
        picture.CopyPart(dc, m_rect.left, m_rect.top, {m_frame * width, 0, (m_frame + 1) * width, picture.Height()});
}

bool DirectUI_Base::OnMouseMove(POINT at) {
    bool changed = false;
    for (DirectUI_Base& child : m_children)
        changed |= child.OnMouseMove(at);
    if (at.x == c_nowhere.x)
        m_isPressed = false;  // it may be let go in another window, and nobody would tell
    const bool reacts = m_desc.kind == Desc::EVENT_ITEM || m_desc.kind == Desc::ANIMATE;
    if (!reacts || m_isHot == Contains(m_rect, at))
        return changed;
    m_isHot = !m_isHot;
    if (!m_isHot)
        m_frame = 0;
    return true;
}

bool DirectUI_Base::OnLButtonDown(POINT at) {
    if (m_desc.kind == Desc::EVENT_ITEM)
        return m_isHot = m_isPressed = Contains(m_rect, at);
    return std::ranges::any_of(m_children, [&](DirectUI_Base& child) { return child.OnLButtonDown(at); });
}

const char* DirectUI_Base::OnLButtonUp(POINT at) {
    if (m_desc.kind == Desc::EVENT_ITEM)
        return std::exchange(m_isPressed, false) && Contains(m_rect, at) ? Lasting(m_desc.Text("id")) : nullptr;
    const char* clicked = nullptr;
    for (DirectUI_Base& child : m_children) {
        if (const char* id = child.OnLButtonUp(at); !clicked)
            clicked = id;
    }
    return clicked;
}

const DirectUI_Base* DirectUI_Base::EventItemAt(POINT at) const {
    if (m_desc.kind == Desc::EVENT_ITEM)
        return Contains(m_rect, at) ? this : nullptr;
    for (const DirectUI_Base& child : m_children) {
        if (const DirectUI_Base* found = child.EventItemAt(at))
            return found;
    }
    return nullptr;
}

DirectUI_Base* DirectUI_Base::Find(const std::string& id, std::initializer_list<Desc::Kind> kinds) {
    for (DirectUI_Base& child : m_children) {
        if (child.m_desc.Text("id") == id && (!kinds.size() || std::ranges::count(kinds, child.m_desc.kind)))
            return &child;
    }
    return nullptr;
}

void DirectUI_Base::SetValue(const std::string& value) {
    m_desc.Set(m_desc.kind == Desc::IMAGE ? "picFile" : "string", value);
}

bool DirectUI_Base::SetVisible(bool visible) {
    return std::exchange(m_isVisible, visible) != visible;
}

void DirectUI_Base::Play(bool play) {
    m_isPlaying = play;
    m_frameShownAt = GetTickCount();
}

}  // namespace skin
