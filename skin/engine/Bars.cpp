/*
 * Paints scroll bars from a single sheet of cells. A window's sheet is the one set for it by
 * SetOwnBarSheet, or else that of the nearest skinned parent. Painter picks cells by part and
 * state, and answers false without a sheet. The table of own sheets is shared, so each access
 * holds the lock.
 */
#include "skin/engine/Bars.h"

#include <map>
#include <mutex>

#include "skin/engine/SkinBase.h"

namespace skin {
namespace {

// Columns of the sheet in pixels: each part has its states 16 apart, the arrows four, thumb and
// gripper three. Row 0 is for upright bars, row 1 for level ones, row 2 for the corner.
constexpr int c_cell = 16, c_secondArrow = 64, c_thumb = 128, c_gripper = 176, c_track = 224, c_thumbEnds = 4;
constexpr int c_longestBareThumb = 24;

std::mutex g_lock;
std::map<HWND, Picture> g_ownSheets;

bool HasOwnSheet(HWND window) {
    const std::lock_guard guard(g_lock);
    return g_ownSheets.contains(window);
}

// A window without a sheet takes that of the nearest parent: so grids and editors fit into their dialog.
Picture SheetOf(HWND window) {
    {
        // Held for this block only, so that no lock is kept while parents are asked for their
        // sheets.
        const std::lock_guard guard(g_lock);
        if (const auto own = g_ownSheets.find(window); own != g_ownSheets.end())
            return own->second;
    }
    // Only child windows go on to a parent; the climb ends at the first window that is none.
    for (; window; window = StyleOf(window) & WS_CHILD ? GetParent(window) : nullptr) {
        if (const CSkinBase* skin = CSkinBase::Of(window)) {
            if (const Picture sheet = skin->BarSheet())
                return sheet;
        }
    }
    return {};
}

RECT Cell(int left, int row) {
    return {left, row * c_cell, left + c_cell, (row + 1) * c_cell};
}

class Painter : public BarPainter {
public:
    bool Paint(HWND window, HDC dc, const BarLook& bar) override {
        const Picture sheet = SheetOf(window);
        if (!sheet)
            return false;
        const int row = bar.vertical ? 0 : 1, length = bar.vertical ? HeightOf(bar.rect) : WidthOf(bar.rect);
        // Turns a stretch along the bar into a rectangle, so that the code below need not know the
        // direction.
        const auto along = [&](int from, int to) {
            const RECT& r = bar.rect;
            return bar.vertical ? RECT{r.left, r.top + from, r.right, r.top + to}
                                : RECT{r.left + from, r.top, r.left + to, r.bottom};
        };
        const auto cell = [&](int first, BarPart part, bool isEnabled) {
            // 3 is disabled, 2 pressed, 1 hot, 0 at rest. Pressed wins over hot.
            return Cell(first + c_cell * (!isEnabled ? 3 : bar.pressed == part ? 2 : bar.hot == part), row);
        };
        const auto drawCell = [&](const RECT& to, const RECT& from) {
            const SavedDC saved(dc, to);
            // Copied unscaled and centred: in a width of 20 the cell starts 2 in.
            sheet.CopyPart(dc, to.left + (WidthOf(to) - c_cell) / 2, to.top + (HeightOf(to) - c_cell) / 2, from);
        };
        sheet.DrawPart(dc, bar.rect, Cell(c_track, row));
        drawCell(along(0, bar.arrow), cell(0, BarPart::LineUp, bar.canGoBack));
        drawCell(along(length - bar.arrow, length), cell(c_secondArrow, BarPart::LineDown, bar.canGoOn));
        const RECT ends = bar.vertical ? RECT{0, c_thumbEnds, 0, c_thumbEnds} : RECT{c_thumbEnds, 0, c_thumbEnds, 0};
        const RECT thumb = along(bar.thumbStart, bar.thumbEnd);
        sheet.Draw9GridPart(dc, thumb, ends, cell(c_thumb, BarPart::Thumb, true));
        // A bar with a borrowed sheet gets no gripper, nor does a thumb of 24 or less.
        if (bar.thumbEnd - bar.thumbStart > c_longestBareThumb && HasOwnSheet(window))
            drawCell(thumb, cell(c_gripper, BarPart::Thumb, true));
        return true;
    }

    bool PaintCorner(HWND window, HDC dc, const RECT& corner) override {
        const Picture sheet = SheetOf(window);
        sheet.DrawPart(dc, corner, Cell(0, 2));
        return static_cast<bool>(sheet);
    }

    bool TakesWheel(HWND window) override { return HasOwnSheet(window); }
};

}  // namespace

BarPainter& SheetBarPainter() {
    static Painter s_painter;
    return s_painter;
}

void SetOwnBarSheet(HWND window, const Picture& sheet) {
    const std::lock_guard guard(g_lock);
    // Also drops windows that are gone, so the table does not keep them. An empty sheet thus just
    // takes the window's own one away.
    std::erase_if(g_ownSheets, [&](const auto& entry) { return entry.first == window || !IsWindow(entry.first); });
    if (sheet)
        g_ownSheets[window] = sheet;
}

void ForgetBarSheets() {
    const std::lock_guard guard(g_lock);
    g_ownSheets.clear();
}

}  // namespace skin
