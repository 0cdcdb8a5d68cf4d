#include "skin/controls/Progress.h"

#include <algorithm>
#include <cmath>

#include "platform/user/CommonControls.h"
#include "skin/engine/Ground.h"

namespace skin {
namespace {

// As thick as the picture, in the middle of the bar.
RECT Band(const RECT& rect, const Picture& picture, bool vertical) {
    const int x = rect.left + (WidthOf(rect) - picture.Width()) / 2,
              y = rect.top + (HeightOf(rect) - picture.Height()) / 2;
    return vertical ? RECT{x, rect.top, x + picture.Width(), rect.bottom}
                    : RECT{rect.left, y, rect.right, y + picture.Height()};
}

void Tile(HDC dc, const RECT& area, const Picture& picture, bool vertical) {
    const SavedDC saved(dc, area);
    for (int y = area.bottom; vertical && y > area.top; y -= picture.Height())
        picture.Draw(dc, area.left, y - picture.Height());
    for (int x = area.left; !vertical && x < area.right; x += picture.Width())
        picture.Draw(dc, x, area.top);
}

}  // namespace

void ProgressBar::Draw(HDC dc, const RECT& rect, bool vertical) const {
    const double share = high > low ? std::clamp((1.0 * position - low) / (1.0 * high - low), 0.0, 1.0) : 0;
    const Picture channel = look.Image(vertical ? "channelVertNormal" : "channelHorizNormal");
    const Picture active = look.Image(vertical ? "channelVertActive" : "channelHorizActive");
    const std::string& style = look.Text("drawStyle");
    const int inset = look.Number("activeOffset"), ends = look.Number("partOffset", 8);
    RECT filled = Inset(rect, inset, inset);
    if (vertical)
        filled.top = filled.bottom - static_cast<int>(HeightOf(filled) * share);
    else
        filled.right = filled.left + static_cast<int>(WidthOf(filled) * share);

    if (channel && active && style == "draw9grid") {
        channel.Draw9Grid(dc, rect, look.Rect("borderOffset", 5));
        active.Draw9Grid(dc, filled, look.Rect("borderOffset", 5));
    } else if (channel && active && style == "transparentBlt" && !vertical) {
        channel.Draw(dc, rect.left, Band(rect, channel, false).top);
        active.CopyPart(dc, filled.left, Band(rect, active, false).top,
                        {0, 0, static_cast<int>((active.Width() - 2 * inset) * share), active.Height()});
    } else if (channel && active) {
        channel.DrawThreePart(dc, Band(rect, channel, vertical), ends, ends, vertical);
        if (style == "bitStretchBlt" || (vertical && !style.empty() && style != "bitBltBlt"))
            active.DrawThreePart(dc, Band(filled, active, vertical), ends, ends, vertical);
        else
            Tile(dc, Band(filled, active, vertical), active, vertical);
    }
    if (vertical || !look.IsTrue("showText"))
        return;
    const SavedDC saved(dc);
    if (look.Font())
        SelectObject(dc, look.Font());
    const std::string percentage = std::to_string(std::lround(share * 100)) + "%";
    const bool fits = TextSize(dc, percentage).cx <= WidthOf(rect);
    Write(dc, percentage, rect, c_oneLine | (fits ? DT_CENTER : 0) | DT_NOCLIP, look.Color("textColor"));
}

LRESULT CSkinProgressSB::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    return message == WM_NCCALCSIZE ? 0 : CSkinBase::Handle(message, wParam, lParam);  // the channel is its frame
}

void CSkinProgressSB::Paint(HDC dc, const RECT& client) {
    PaintGround(m_window, dc, client);
    const auto number = [&](UINT message, WPARAM which) { return static_cast<int>(Ask(message, which)); };
    ProgressBar{m_element, number(PBM_GETRANGE, TRUE), number(PBM_GETRANGE, FALSE), number(PBM_GETPOS, 0)}.Draw(
        dc, client, Style() & PBS_VERTICAL);
}

}  // namespace skin
