/*
 * Lays out, draws and hit-tests a strip of tabs along one edge of a region. The low four bits of
 * the style name the edge and the next four the way tab lengths are found; at the left and right
 * edges tabs are stacked and captions run downwards. ReCalTabItemSize gives each tab the rectangle
 * that both drawing and clicking read, so it has to run after the items, strip rectangle, style or
 * settings button change. A click first moves the active index and then tells the notify object.
 */
#include "diagram/foundation/DiagramTab.h"

#include <algorithm>

#include "diagram/foundation/DrawGraph.h"
#include "diagram/foundation/SettingsColor.h"
#include "diagram/foundation/SkinPicture.h"
#include "platform/mfc/Dc.h"
#include "platform/text/Gbk.h"

namespace {

constexpr int c_thickness = 24;
constexpr int c_settingSize = 20;

// At the sides a caption runs downwards, one character a line.
std::vector<CString> Characters(const CString& caption) {
    std::vector<CString> characters;
    for (int at = 0; at < caption.GetLength();) {
        // Steps by whole characters, since cutting byte by byte would split a multi-byte one.
        const int length = static_cast<int>(text::CharBytes(caption.GetString() + at));
        characters.push_back(caption.Mid(at, length));
        at += length;
    }
    return characters;
}

}  // namespace

UINT CDiagramTab::AddTabItem(const CString& caption, int index, const CString& text, DWORD style) {
    // Held by shared pointer so that a click can keep an item alive while its callback clears the
    // strip.
    auto item = std::make_shared<CDiagramTabItem>();
    item->m_strCaption = caption;
    item->m_nIndex = index;
    item->m_strText = text;
    item->m_dwStyle = style;
    m_items.push_back(std::move(item));
    // The new count, not a position: the first tab returns 1, while the active index counts from
    // 0.
    return static_cast<UINT>(m_items.size());
}

void CDiagramTab::RemoveTabItem(int position) {
    if (position >= 0 && position < static_cast<int>(m_items.size()))
        m_items.erase(m_items.begin() + position);
}

void CDiagramTab::RemoveAllTabItem() {
    m_items.clear();
}

void CDiagramTab::SetActiveItem(const CString& caption) {
    for (size_t i = 0; i < m_items.size(); ++i) {
        // The first tab with this caption wins. Without a match the active tab stays, and in
        // neither case is the notify object called, unlike after a click.
        if (m_items[i]->m_strCaption == caption) {
            m_nActive = static_cast<int>(i);
            return;
        }
    }
}

void CDiagramTab::SetIsSetting(bool setting, int margin) {
    m_bSetting = setting;
    m_nSettingMargin = margin;
}

int CDiagramTab::GetRegionSize() const {
    if ((m_dwStyle & 15) == 0)
        return 0;
    const auto background =
        GetSkinPicture(IsVertical() ? "Diagram\\Tab\\verBackground.png" : "Diagram\\Tab\\horBackground.png");
    const int size = IsVertical() ? background->GetWidth() : background->GetHeight();
    // The background picture sets the thickness; the constant steps in when the picture has no
    // size.
    return size > 0 ? size : c_thickness;
}

CRect CDiagramTab::SettingRect() const {
    if (!m_bSetting)
        return CRect();
    // Sits at the far end of the strip and takes its full thickness: with a right edge at 500 and
    // a margin of 6 it runs from 474 to 494.
    CRect rect = m_rect;
    if (IsVertical()) {
        rect.bottom -= m_nSettingMargin;
        rect.top = rect.bottom - c_settingSize;
    } else {
        rect.right -= m_nSettingMargin;
        rect.left = rect.right - c_settingSize;
    }
    return rect;
}

int CDiagramTab::WantedLength(const CDiagramTabItem& item) const {
    // Any other length mode, the default one included, gets a fixed 80 pixels whatever the
    // caption.
    const DWORD mode = m_dwStyle & 0xF0;
    if (mode != TAB_ADAPTIVE_LENGTH && mode != TAB_COMPACT_LENGTH && mode != TAB_MINIMUM_LENGTH)
        return 80;
    CDC dc;
    dc.CreateCompatibleDC(nullptr);
    // These are the fonts DrawItem uses for the active tab, so a tab has room for its caption when
    // active and keeps its length when the active tab changes.
    CFont* font = SettingsFont(IsVertical() ? 4 : 21);
    if (font)
        dc.SelectObject(font);
    int length = 0;
    if (IsVertical())
        length = dc.GetTextExtent("高").cy * static_cast<int>(Characters(item.m_strCaption).size());
    else
        length = dc.GetTextExtent(item.m_strCaption).cx;
    // The extra is the room around the caption: one 40 pixels long makes a tab of 64, 52 or 44.
    return length + (mode == TAB_ADAPTIVE_LENGTH ? 24 : mode == TAB_COMPACT_LENGTH ? 12 : 4);
}

void CDiagramTab::ReCalTabItemSize() {
    std::vector<int> lengths;
    int sum = 0;
    for (const auto& item : m_items)
        sum += lengths.emplace_back(WantedLength(*item));
    // What the tabs may use, with the settings button and its margin taken off.
    const int room =
        (IsVertical() ? m_rect.Height() : m_rect.Width()) - (m_bSetting ? c_settingSize + m_nSettingMargin : 0);
    int at = IsVertical() ? m_rect.top : m_rect.left;
    for (size_t i = 0; i < m_items.size(); ++i) {
        // When the tabs don't fit, they all shrink in proportion: 100, 200 and 100 in a room of
        // 300 become 75, 150 and 75. Multiplying before dividing keeps the ratio, and rounding
        // down keeps the sum within the room. A negative room gives length 0.
        const int length = sum > room ? std::max(0, lengths[i] * room / sum) : lengths[i];
        m_items[i]->m_rect = IsVertical() ? CRect(m_rect.left, at, m_rect.right, at + length)
                                          : CRect(at, m_rect.top, at + length, m_rect.bottom);
        at += length;
    }
}

// The ground of its page, and a line at the strip's outer edge.
void CDiagramTab::DrawActive(CDC* dc, const CRect& tab) const {
    constexpr int c_line = 2;
    CRect ground = tab, line = tab;
    switch (m_dwStyle & 15) {
        case TAB_TOP:
            line.bottom = line.top + c_line;
            break;
        case TAB_LEFT:
            line.right = line.left + c_line;
            break;
        case TAB_RIGHT:
            line.left = line.right - c_line;
            break;
        default:
            line.top = line.bottom - c_line;
    }
    // On a strip as shipped the captions are, too: white, as on a page that only had its ground made light.
    const auto picture = GetGroundPicture("Diagram\\Tab\\itemDown.png", IsColorAsShipped(149) ? 149 : 3);
    if (picture->IsValid())
        CDrawGraph::DrawExtrudeBitmap(dc, picture.get(), ground, CRect(2, 2, 2, 2));
    else
        dc->FillSolidRect(&ground, SettingsColor(3, RGB(18, 18, 18)));
    CDrawGraph::DrawExtrudeBitmap(dc, GetSkinPicture("Diagram\\Tab\\itemLine.png").get(), line, CRect(0, 0, 0, 0));
}

void CDiagramTab::DrawItem(CDC* dc, const CDiagramTabItem& item, bool active, bool printing) {
    constexpr int c_separator = 12;
    // Tabs squeezed to nothing by the layout end up here.
    if (item.m_rect.IsRectEmpty())
        return;
    // On paper both grounds are left out and the caption is black; the active tab still differs by
    // its font.
    if (!printing && active) {
        DrawActive(dc, item.m_rect);
    } else if (!printing) {
        CRect dest = item.m_rect;
        CDrawGraph::DrawExtrudeBitmap(dc, GetSkinPicture("Diagram\\Tab\\itemNormal.png").get(), dest,
                                      CRect(2, 2, 2, 2));
        if (IsVertical())  // captions that run downwards would read as one
            dc->FillSolidRect((dest.left + dest.right - c_separator) / 2, dest.bottom - 1, c_separator, 1,
                              SettingsColor(150, RGB(60, 64, 72)));
    }
    CFont* font = SettingsFont(IsVertical() ? (active ? 4 : 3) : (active ? 21 : 20));
    CFont* oldFont = font ? dc->SelectObject(font) : nullptr;
    dc->SetTextColor(printing ? RGB(0, 0, 0) : SettingsColor(active ? 21 : 20, RGB(220, 220, 220)));
    CRect line = item.m_rect;
    if (IsVertical()) {
        const std::vector<CString> characters = Characters(item.m_strCaption);
        const int height = dc->GetTextExtent("高").cy;
        // Centres the column: three characters of 16 in a tab of 100 start 26 down. A column that
        // is too long starts at the top, and the loop stops before the first character that
        // wouldn't fit whole.
        line.top += std::max<int>(0, (line.Height() - height * static_cast<int>(characters.size())) / 2);
        for (const CString& character : characters) {
            line.bottom = line.top + height;
            if (line.bottom > item.m_rect.bottom)
                break;
            // DT_NOPREFIX draws an ampersand as it is instead of underlining the next character.
            dc->DrawText(character, &line, DT_CENTER | DT_VCENTER | DT_SINGLELINE | DT_NOPREFIX);
            line.top = line.bottom;
        }
    } else {
        dc->DrawText(item.m_strCaption, &line, DT_CENTER | DT_VCENTER | DT_SINGLELINE | DT_NOPREFIX | DT_END_ELLIPSIS);
    }
    if (oldFont)
        dc->SelectObject(oldFont);
}

void CDiagramTab::Draw(CDC* dc) {
    if (!dc || m_rect.IsRectEmpty())
        return;
    const int saved = dc->SaveDC();
    const auto background =
        GetGroundPicture(IsVertical() ? "Diagram\\Tab\\verBackground.png" : "Diagram\\Tab\\horBackground.png", 149);
    CRect strip = m_rect;
    if (background->IsValid())
        CDrawGraph::DrawExtrudeBitmap(dc, background.get(), strip, CRect(0, 0, 0, 0));
    else
        dc->FillSolidRect(&strip, SettingsColor(149, RGB(28, 30, 34)));
    dc->SetBkMode(TRANSPARENT);
    for (size_t i = 0; i < m_items.size(); ++i)
        DrawItem(dc, *m_items[i], static_cast<int>(i) == m_nActive, false);
    if (m_bSetting) {
        CRect setting = SettingRect();
        const auto picture = GetSkinPicture("Diagram\\Tab\\setting.png");
        if (picture->IsValid()) {
            // Centres the picture at its own size: 16 wide in 20 moves it by 2, while 30 wide
            // moves it by -5 and lets it stand out on both sides.
            setting.OffsetRect((setting.Width() - picture->GetWidth()) / 2,
                               (setting.Height() - picture->GetHeight()) / 2);
            picture->Draw(*dc, setting.left, setting.top);
        } else {
            CDrawGraph::DrawArrowEx(dc, setting, SettingsColor(20, RGB(220, 220, 220)), 0x10008);
        }
    }
    dc->RestoreDC(saved);
}

void CDiagramTab::DrawPrint(CDC* dc) {
    if (!dc || m_rect.IsRectEmpty())
        return;
    const int saved = dc->SaveDC();
    dc->SetBkMode(TRANSPARENT);
    for (size_t i = 0; i < m_items.size(); ++i)
        DrawItem(dc, *m_items[i], static_cast<int>(i) == m_nActive, true);
    dc->RestoreDC(saved);
}

int CDiagramTab::OnLButtonDown(UINT, CPoint point) {
    if (!m_rect.PtInRect(point))
        return 0;
    // Asked before the tabs, so the button wins where they overlap. The click counts as handled
    // even without a notify object.
    if (m_bSetting && SettingRect().PtInRect(point)) {
        if (m_pNotify)
            m_pNotify->OnTabSettingClick(m_nActive, point);
        return 1;
    }
    for (size_t i = 0; i < m_items.size(); ++i) {
        if (!m_items[i]->m_rect.PtInRect(point))
            continue;
        // A click on the active tab is taken but not reported, as nothing changes.
        if (static_cast<int>(i) == m_nActive)
            return 1;
        // The callback may empty or fill the strip anew: keep both items, touch nothing afterwards.
        const std::shared_ptr<CDiagramTabItem> item = m_items[i];
        // The index can be -1 or stand for a tab removed since, so it is checked before use;
        // previous is null then.
        const bool hadActive = m_nActive >= 0 && m_nActive < static_cast<int>(m_items.size());
        const std::shared_ptr<CDiagramTabItem> previous = hadActive ? m_items[m_nActive] : nullptr;
        // Set before the callback, so that GetActiveIndex already names the new tab there.
        m_nActive = static_cast<int>(i);
        if (m_pNotify)
            m_pNotify->OnActiveTabChange(item.get(), previous.get());
        return 1;
    }
    // The bare part of the strip takes the click too; 0 is kept for points outside it.
    return 1;
}
