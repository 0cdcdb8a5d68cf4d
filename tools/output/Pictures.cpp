/*
 * Paints into bitmaps off the screen, writes pictures to files and fits sizes into a given space.
 */
#include "tools/output/Pictures.h"

#include <algorithm>
#include <cmath>

#include "platform/system/Files.h"

CxImage PaintPicture(CSize size, const std::function<void(CDC&)>& paint) {
    CClientDC screen(nullptr);
    CBitmap bitmap;
    CDC dc;
    CxImage picture;
    if (!bitmap.CreateCompatibleBitmap(&screen, size.cx, size.cy) || !dc.CreateCompatibleDC(&screen))
        return picture;
    CBitmap* old = dc.SelectObject(&bitmap);
    paint(dc);
    // The bitmap leaves the DC before it is read, as GDI asks for.
    dc.SelectObject(old);
    picture.CreateFromHBITMAP(bitmap);
    return picture;
}

bool WriteBitmap(const std::string& path, const CxImage& picture) {
    std::string content;
    return picture.Encode(content, CXIMAGE_FORMAT_BMP) && files::Write(path, content);
}

CRect FitInto(CSize size, const CRect& room) {
    if (size.cx <= 0 || size.cy <= 0)
        return {};
    // The tighter side decides: 200 by 100 in a room of 100 by 100 gives 0.5, so 100 by 50, placed
    // 25 below the top.
    const double scale = std::min<double>(1.0 * room.Width() / size.cx, 1.0 * room.Height() / size.cy);
    const CSize fitted(static_cast<int>(std::lround(size.cx * scale)), static_cast<int>(std::lround(size.cy * scale)));
    return {CPoint(room.left + (room.Width() - fitted.cx) / 2, room.top + (room.Height() - fitted.cy) / 2), fitted};
}
