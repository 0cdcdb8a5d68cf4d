// How one tab of the market report looks.
#include "config/Color.h"
#include "config/FindSettings.h"
#include "config/Font.h"
#include "diagram/foundation/DrawGraph.h"
#include "diagram/foundation/SettingsColor.h"
#include "diagram/foundation/SkinPicture.h"
#include "platform/mfc/Dc.h"
#include "reports/market/QuoteTabCtrl.h"

namespace {

// DT_VCENTER works only together with DT_SINGLELINE. DT_NOPREFIX keeps an ampersand in a block's
// name from being taken as an underline mark.
constexpr UINT c_centered = DT_SINGLELINE | DT_VCENTER | DT_CENTER | DT_NOPREFIX;

// The state is used as an index, so the names must stay in the order of the State enum: "Item"
// with hovered (1) gives tabDownItemOver.png.
std::shared_ptr<CxImage> PictureOf(const char* part, CDrawQuoteTabEx::State state) {
    constexpr const char* states[] = {"Normal", "Over", "Down"};
    return GetSkinPicture(CString("Diagram\\QuoteReport\\tabDown") + part + states[state] + ".png");
}

// Shortens from the end and measures again with the dots each time: "ABCD" is tried as "ABC..",
// then "AB..". If nothing fits, ".." is returned even when it is wider than the space. The font
// must already be selected, as the measuring depends on it.
CString Fitted(CDC* dc, const CString& name, int width) {
    std::string kept = name.Str();
    CString shown = name;
    while (!kept.empty() && dc->GetTextExtent(shown).cx > width) {
        kept.resize(text::Cut(kept, kept.size() - 1).size());
        shown = kept + "..";
    }
    return shown;
}

}  // namespace

void CDrawQuoteTabEx::Draw(CDC* dc, State state) const {
    const int saved = dc->SaveDC();
    CRect ground = rect, arrowPlace = arrow;
    // The flat look needs both colours changed from the shipped ones; with just one changed, the
    // skin picture is still used.
    if (state == selected && !IsColorAsShipped(3) && !IsColorAsShipped(149)) {  // as CDiagramTab does
        dc->FillSolidRect(&ground, SettingsColor(3, RGB(18, 18, 18)));
        // Leaves a strip two pixels high at the bottom edge for the line picture.
        ground.top = ground.bottom - 2;
        CDrawGraph::DrawExtrudeBitmap(dc, GetSkinPicture("Diagram\\Tab\\itemLine.png").get(), ground, CRect());
    } else {
        CDrawGraph::DrawExtrudeBitmap(dc, PictureOf("Item", state).get(), ground, CRect(3, -1, 3, -1));
    }
    if (!arrow.IsRectEmpty())
        CDrawGraph::DrawExtrudeBitmap(dc, PictureOf("Arrow", state).get(), arrowPlace, CRect(-1, -1, -1, -1));
    if (CFont* font = SettingsFont(5))
        dc->SelectObject(font);
    dc->SetBkMode(TRANSPARENT);
    // Hovered shares colour number 151 with normal but has white as its fallback, like selected.
    dc->SetTextColor(
        SettingsColor(state == selected ? 152 : 151, state == normal ? RGB(133, 133, 133) : RGB(255, 255, 255)));
    CRect place = rect;
    // An empty arrow has width 0, so a tab without a menu gives its whole width to the name.
    place.right -= arrow.Width();
    dc->DrawText(Fitted(dc, GetCurPageName(), place.Width()), &place, c_centered);
    dc->RestoreDC(saved);
}

void CDrawQuoteTabEx::DrawPrint(CDC* dc, State state) const {
    IQxColor* colors = FindSettings(&IQXInterfaceMng::GetColor);
    const ColorProperty* line = colors ? colors->GetColorItem(28, "") : nullptr;
    CPen pen(line ? line->penStyle : PS_SOLID, line ? line->penWidth : 1, line ? line->color : RGB(0, 0, 0));
    CBrush brush(state == normal ? RGB(255, 255, 255) : RGB(200, 200, 200));
    // Saved before the pen and brush are selected, so that RestoreDC deselects them before their
    // destructors delete them.
    const int saved = dc->SaveDC();
    dc->SelectObject(&pen);
    dc->SelectObject(&brush);
    if (IQxFont* fonts = FindSettings(&IQXInterfaceMng::GetFont))
        dc->SelectObject(fonts->GetTabFont(FALSE));
    // The upper right corner is slanted where the arrow is: a tab 100 wide with an arrow of 16
    // goes from (84, 1) to (100, 6). Without an arrow that edge is vertical.
    const POINT outline[] = {{rect.left, rect.top + 1},
                             {rect.right - arrow.Width(), rect.top + 1},
                             {rect.right, rect.top + 6},
                             {rect.right, rect.bottom},
                             {rect.left, rect.bottom}};
    dc->Polygon(outline, static_cast<int>(std::size(outline)));
    dc->SetBkMode(TRANSPARENT);
    dc->SetTextColor(RGB(0, 0, 0));
    CRect place = rect;
    dc->DrawText(GetCurPageName(), &place, c_centered);
    if (!arrow.IsRectEmpty()) {
        place = arrow;
        place.DeflateRect(0, arrow.Width() / 2, 0, arrow.Width() / 4);
        CDrawGraph::DrawArrowEx(dc, place, RGB(0, 0, 0), 0x10008);
    }
    dc->RestoreDC(saved);
}
