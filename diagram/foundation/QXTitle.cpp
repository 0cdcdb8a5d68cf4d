/*
 * Paints a band of texts and buttons and tells the owner which button was pressed. Items stay in
 * one list in the order they were added; the owner hears of them by id but changes texts and focus
 * by index. Draw calls Arrange first, which stores a rectangle in each item, and OnPress tests
 * those rectangles, so a button cannot be hit until it has been drawn once.
 */
#include "diagram/foundation/QXTitle.h"

#include <algorithm>

#include "config/FindSettings.h"
#include "config/Font.h"
#include "diagram/foundation/DrawGraph.h"
#include "diagram/foundation/Paper.h"
#include "diagram/foundation/SettingsColor.h"
#include "diagram/foundation/SkinPicture.h"
#include "platform/mfc/Dc.h"

namespace {

CFont* DiagramTitleFont() {
    IQxFont* fonts = FindSettings(&IQXInterfaceMng::GetFont);
    return fonts ? fonts->GetDiagramTitleBoxFont(FALSE) : nullptr;
}

}  // namespace

bool CQXTitle::IsKnown(int id) const {
    for (const Item& item : m_items) {
        if (item.id == id)
            return true;
    }
    return false;
}

int CQXTitle::AddTextItem(const CString& text, DWORD, int id, double share) {
    if (text.IsEmpty() || IsKnown(id))
        return 0;
    m_items.push_back({text, id, false, share, 0, CRect()});
    return 1;
}

int CQXTitle::AddBtnItem(const CString& text, DWORD, int id, int margin) {
    if (text.IsEmpty() || IsKnown(id))
        return 0;
    m_items.push_back({text, id, true, 0, margin, CRect()});
    return 1;
}

int CQXTitle::ModifySItem(const CString& text, int index) {
    if (text.IsEmpty() || index < 0 || index >= static_cast<int>(m_items.size()))
        return 0;
    m_items[index].text = text;
    return 1;
}

CString CQXTitle::GetText(int index) const {
    return index >= 0 && index < static_cast<int>(m_items.size()) ? m_items[index].text : CString();
}

bool CQXTitle::OnPress(CPoint point) {
    if (!m_rect.PtInRect(point))
        return false;
    for (size_t i = 0; i < m_items.size(); ++i) {
        if (!m_items[i].button || !m_items[i].rect.PtInRect(point))
            continue;
        // Set before the call, so an owner that answers with SetFocus has the last word.
        if (m_style == 3)
            m_focus = static_cast<int>(i);
        m_notify->OnTitleBtnClick(m_items[i].id);  // may rebuild the title
        break;
    }
    return true;
}

// Texts from the left by their shares, buttons from the right.
void CQXTitle::Arrange(CDC* dc) {
    int right = m_rect.right;
    // Walked backwards, so the button added last stands rightmost. Two buttons 40 wide with margin
    // 10 and a right edge at 500 get 450 to 490 and 400 to 440, which leaves the texts everything
    // up to 400.
    for (auto item = m_items.rbegin(); item != m_items.rend(); ++item) {
        if (!item->button || m_style == 3)
            continue;
        const int width = dc->GetTextExtent(item->text).cx + 12;
        right -= item->margin;
        item->rect = CRect(right - width, m_rect.top, right, m_rect.bottom);
        right -= width;
    }
    int left = m_rect.left;
    // Shares are parts of the whole room, not of what is left. With 400, shares of 0.25, 0.5 and 0
    // give 100, 200 and 400, and the last is cut at the right edge to the remaining 100.
    const int room = right - m_rect.left;
    for (Item& item : m_items) {
        if (item.button && m_style != 3)
            continue;
        const int width = item.button      ? dc->GetTextExtent(item.text).cx + 16 + item.margin
                          : item.share > 0 ? static_cast<int>(room * item.share)
                                           : room;
        item.rect = CRect(left, m_rect.top, std::min(left + width, right), m_rect.bottom);
        left = item.rect.right;
    }
}

void CQXTitle::Draw(CDC* dc) {
    CRect band = m_rect;
    const auto background = GetGroundPicture("Diagram\\Title\\titlenormal_bg.png", 30);
    if (dc->IsPrinting())
        dc->FillSolidRect(&band, RGB(230, 230, 230));
    else if (background->IsValid())
        CDrawGraph::DrawExtrudeBitmap(dc, background.get(), band, CRect(2, 2, 2, 2));
    else
        dc->FillSolidRect(&band, SettingsColor(30, RGB(32, 34, 38)));
    CFont* font = DiagramTitleFont();
    CFont* oldFont = font ? dc->SelectObject(font) : nullptr;
    // Measures with the font selected above, so it must come after it.
    Arrange(dc);
    dc->SetBkMode(TRANSPARENT);
    for (size_t i = 0; i < m_items.size(); ++i) {
        const Item& item = m_items[i];
        // A focus index that points at a text marks nothing.
        const bool focused = item.button && static_cast<int>(i) == m_focus;
        if (focused && !dc->IsPrinting())
            dc->FillSolidRect(&item.rect, SettingsColor(22, RGB(60, 60, 90)));  // as a selected row
        dc->SetTextColor(InkOf(*dc, SettingsColor(27, RGB(230, 230, 230))));
        CRect place = item.rect;
        place.DeflateRect(item.button ? 0 : 6, 0);
        dc->DrawText(item.text, &place,
                     (item.button ? DT_CENTER : DT_LEFT) | DT_VCENTER | DT_SINGLELINE | DT_NOPREFIX | DT_END_ELLIPSIS);
    }
    if (oldFont)
        dc->SelectObject(oldFont);
}
