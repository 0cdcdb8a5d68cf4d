#include "platform/user/controls/StateImages.h"

namespace controls {

constexpr int c_side = 16, c_box = 13, c_gap = 2;

static HIMAGELIST MakeBoxes(int first) {
    constexpr COLORREF c_hole = RGB(255, 0, 255);
    const HDC dc = CreateCompatibleDC(nullptr);
    const HBITMAP strip = CreateBitmap(c_side * (first + 2), c_side, 1, 32, nullptr);
    const HGDIOBJ before = SelectObject(dc, strip);
    FillColor(dc, {0, 0, c_side * (first + 2), c_side}, c_hole);
    for (const int checked : {0, 1}) {
        const int left = (first + checked) * c_side + 2;
        RECT box{left, 1, left + c_box, 1 + c_box};
        FillColor(dc, box, GetSysColor(COLOR_WINDOW));
        DrawFrameControl(dc, &box, DFC_BUTTON, DFCS_BUTTONCHECK | (checked ? DFCS_CHECKED : 0));
    }
    SelectObject(dc, before);
    DeleteDC(dc);
    const HIMAGELIST boxes = ImageList_Create(c_side, c_side, ILC_COLOR32 | ILC_MASK, first + 2, 0);
    ImageList_AddMasked(boxes, strip, c_hole);
    DeleteObject(strip);
    return boxes;
}

HIMAGELIST StateImages::Get(bool hasChecks) {
    if (m_given || !hasChecks)
        return m_given;
    if (!m_boxes)
        m_boxes = MakeBoxes(m_first);
    return m_boxes;
}

int StateImages::Width(bool hasChecks) const {
    int width = c_side, height = 0;
    if (m_given)
        ImageList_GetIconSize(m_given, &width, &height);
    return m_given || hasChecks ? width + c_gap : 0;
}

void StateImages::Draw(HDC dc, bool hasChecks, UINT state, const RECT& room) {
    const int number = max(static_cast<int>(state >> 12 & 15), hasChecks ? 1 : 0);
    int width = 0, height = 0;
    if (number && ImageList_GetIconSize(Get(hasChecks), &width, &height))
        ImageList_Draw(Get(hasChecks), m_first + number - 1, dc, room.left, (room.top + room.bottom - height + 1) / 2,
                       ILD_TRANSPARENT);
}

}  // namespace controls
