/*
 * Fills, lays out and draws a strip of tabs for indicators and templates, and turns clicks into
 * calls to the chart manager. ReLoadCfg copies the settings' records, and ShowGroup makes tabs
 * from them behind the fixed group tabs. LayoutItems then gives each tab a rectangle, and an empty
 * one means that it is neither drawn nor hit. A click runs from OnLButtonDown to
 * OnActiveTabChange, which reads the item's index, its caption and the present group. New records
 * must be followed by ShowGroup, or the tabs show the old ones.
 */
#include "charts/kline/TechKLineTab.h"

#include <algorithm>

#include "charts/kline/TechKLineMgr.h"
#include "diagram/foundation/DrawGraph.h"
#include "diagram/foundation/SettingsColor.h"
#include "diagram/foundation/SkinPicture.h"
#include "outside/hostora/FindService.h"
#include "platform/text/Language.h"
#include "tools/Utilane.h"

namespace {

constexpr const char* c_save = "保存模板";
constexpr const char* c_more = "更多指标";
constexpr int c_thickness = 24;  // without a picture

std::shared_ptr<CxImage> Picture(const char* name) {
    return GetSkinPicture(CString("Diagram\\TechKLine\\") + name);
}

// The settings come in the user's characters.
bool Is(const CString& caption, const char* written) {
    return caption == text::InUsersCharacters(written);
}

bool IsSpecial(const CString& caption) {
    return Is(caption, c_save) || Is(caption, c_more);
}

template <class Record, class Array>
std::vector<Record> CopyOf(const Array& records) {
    // Null records are skipped, so the copies may be fewer than the records.
    std::vector<Record> copies;
    for (int i = 0; i < records.GetSize(); ++i) {
        if (records[i])
            copies.push_back(*records[i]);
    }
    return copies;
}

}  // namespace

CTechKLineTab::CTechKLineTab(CTechKLineMgr* owner) : m_pMgr(owner) {
    SetNotify(this);
    SetStyle(TAB_BOTTOM | TAB_ADAPTIVE_LENGTH);
    // Last, as it needs the manager and fills the strip at once.
    ReLoadCfg();
}

// An empty strip takes no room; otherwise the background picture sets the height, with a fixed one
// if there is none.
int CTechKLineTab::GetHeight() const {
    if (m_items.empty())
        return 0;
    const auto background = Picture("bar_bg.png");
    return background->IsValid() ? background->GetHeight() : c_thickness;
}

// The records belong to the settings and go when these are saved, so the strip keeps copies.
void CTechKLineTab::ReLoadCfg() {
    IQxKLineTab* tab = m_pMgr->GetKLineTab();
    if (!tab)
        return;
    const int kind = m_pMgr->GetChartType();
    CArray<TechIndex*> indexes;
    tab->GetIndexInfo(0, kind, &indexes);
    m_ayTechIndex = CopyOf<TechIndex>(indexes);
    CArray<TechTemplete*> arrangements;
    tab->GetTemplete(0, kind, &arrangements);
    m_ayTemplete = CopyOf<TechTemplete>(arrangements);

    // Remembered across the reload, so the user stays in the same group; a value below the
    // indicators is raised to them.
    const int group = std::max(m_nGroup, int(indicators));
    CString name;
    RemoveAllTabItem();
    tab->GetIndexName(&name, 0, CHART_KLINE);
    AddTabItem(name, indicators, "", 0);
    tab->GetTempleteName(&name, 0);
    AddTabItem(name, templetes, "", 0);
    // ShowGroup returns at once if its group is already shown, so without this reset the new
    // records would get no tabs.
    m_nGroup = noGroup;
    ShowGroup(group);
}

// Ignores case. The pointer leads into m_ayTemplete and holds only until the next ReLoadCfg.
const TechTemplete* CTechKLineTab::FindTemplete(const CString& name) const {
    for (const TechTemplete& templete : m_ayTemplete) {
        if (name.CompareNoCase(templete.m_szName) == 0)
            return &templete;
    }
    return nullptr;
}

// The tab for more indicators needs the formulas, the one for saving needs the service that
// provides it. Without these the tab isn't added at all.
bool CTechKLineTab::LeadsNowhere(const CString& caption) const {
    return (Is(caption, c_more) && !m_pMgr->GetFormulaMng()) ||
           (Is(caption, c_save) && !FindService<IUtilane>("Utilane.MainInterface"));
}

void CTechKLineTab::ShowGroup(int group) {
    if (group == m_nGroup)
        return;
    // Cuts the strip back to the group tabs. The new tabs are numbered from c_groups upwards, and
    // OnActiveTabChange tells groups from entries by that number.
    m_items.resize(std::min<size_t>(m_items.size(), c_groups));
    int index = c_groups;
    if (group == indicators) {
        for (const TechIndex& entry : m_ayTechIndex) {
            if (!LeadsNowhere(entry.m_szShowName))
                AddTabItem(entry.m_szShowName, index++, entry.m_szName, 0);
        }
    } else {
        for (const TechTemplete& templete : m_ayTemplete)
            AddTabItem(templete.m_szName, index++, "", 0);
    }
    m_nGroup = group;
    LayoutItems();
}

// Tabs without room are left out, but those at the end that lead on to more always have theirs.
void CTechKLineTab::LayoutItems() {
    constexpr int c_padding = 24;
    const auto background = Picture("bar_bg.png"), normal = Picture("bar_Item_normal.png");
    // Centres the tabs in the background: heights of 30 and 24 leave 3 pixels above and below. A
    // taller tab gives 0.
    const int margin = background->IsValid() ? std::max<int>(background->GetHeight() - normal->GetHeight(), 0) / 2 : 2;
    CDC dc;
    dc.CreateCompatibleDC(nullptr);
    const CFontScope font(&dc, SettingsFont(20));
    const auto widthOf = [&dc](const CDiagramTabItem& item) {
        return int(dc.GetTextExtent(item.m_strCaption).cx) + c_padding;
    };
    // Added up beforehand, because the ordinary tabs placed first have to leave this room free.
    int reserved = 0;
    for (size_t i = c_groups; i < m_items.size(); ++i)
        reserved += IsSpecial(m_items[i]->m_strCaption) ? widthOf(*m_items[i]) : 0;

    int x = m_rect.left + 1;
    for (const auto& item : m_items) {
        const int width = widthOf(*item);
        const bool special = IsSpecial(item->m_strCaption);
        item->m_rect = {};
        // With the right edge at 300 and 80 reserved, a tab of 50 at 200 would need 330 and is
        // left out. A narrower one after it may still fit, as x hasn't moved.
        if (x + width + (special ? 0 : reserved) > m_rect.right)
            continue;
        item->m_rect = {x, m_rect.top + margin, x + width, m_rect.bottom - margin};
        // Neighbours share one pixel, so their borders fall together.
        x += width - 1;
    }
}

// Names of the visible indicator panes. Templates are highlighted by the manager's template name
// instead, so their group needs no names.
std::set<CString> CTechKLineTab::ShownNames() const {
    std::set<CString> names;
    if (m_nGroup == templetes)
        return names;
    for (const PanePtr& pane : m_pMgr->Panes().GetEvery()) {
        if (pane->IsVisible() && pane->IsIndicatorPane())
            names.insert(pane->GetIndicatorName());
    }
    return names;
}

// The first positions are the groups and compare their index. After them a template compares its
// caption, an indicator its internal name, which may differ from the caption.
bool CTechKLineTab::IsHighlighted(size_t position, const std::set<CString>& shown) const {
    const CDiagramTabItem& item = *m_items[position];
    if (position < c_groups)
        return item.m_nIndex == m_nGroup;
    return m_nGroup == templetes ? item.m_strCaption == m_pMgr->GetTemplateName() : shown.count(item.m_strText) != 0;
}

void CTechKLineTab::DrawTabs(CDC* dc) {
    if (m_rect.IsRectEmpty())
        return;
    if (dc->IsPrinting())
        return DrawPrint(dc);
    CRect strip = m_rect;
    const auto background = GetGroundPicture("Diagram\\TechKLine\\bar_bg.png", 149);
    if (background->IsValid())
        CDrawGraph::DrawExtrudeBitmap(dc, background.get(), strip, {1, 1, 1, 1});
    else
        dc->FillSolidRect(&strip, SettingsColor(149, RGB(28, 30, 34)));
    // The text mode and colour are put back at the end, as the device context belongs to the
    // caller.
    const int mode = dc->SetBkMode(TRANSPARENT);
    const COLORREF oldColor = dc->GetTextColor();
    const std::set<CString> shown = ShownNames();
    for (size_t i = 0; i < m_items.size(); ++i) {
        CRect rect = m_items[i]->m_rect;
        if (rect.IsRectEmpty())
            continue;
        const bool highlighted = IsHighlighted(i, shown);
        const auto picture = Picture(highlighted ? "bar_Item_down.png" : "bar_Item_normal.png");
        // An active group tab has a drawing of its own; the pictures serve the other tabs, and
        // without a picture only the text is drawn.
        if (highlighted && i < c_groups)
            DrawActive(dc, rect);
        else if (picture->IsValid())
            CDrawGraph::DrawExtrudeBitmap(dc, picture.get(), rect, {4, 3, 4, 3});
        const CFontScope font(dc, SettingsFont(highlighted ? 21 : 20));
        dc->SetTextColor(highlighted ? SettingsColor(21, RGB(255, 255, 255)) : SettingsColor(20, RGB(190, 190, 190)));
        dc->DrawText(m_items[i]->m_strCaption, &rect, DT_CENTER | DT_VCENTER | DT_SINGLELINE | DT_NOPREFIX);
    }
    dc->SetTextColor(oldColor);
    dc->SetBkMode(mode);
}

// A click anywhere in the strip is used up, even between the tabs; 0 is returned only outside it.
int CTechKLineTab::OnLButtonDown(UINT, CPoint point) {
    if (!m_rect.PtInRect(point))
        return 0;
    const auto hit = std::find_if(m_items.begin(), m_items.end(),
                                  [point](const auto& item) { return item->m_rect.PtInRect(point); });
    if (hit == m_items.end())
        return 1;
    const std::shared_ptr<CDiagramTabItem> item = *hit;  // the strip may be filled anew meanwhile
    // Passing the same item twice is how a second click is told from a first one.
    const bool highlighted = IsHighlighted(hit - m_items.begin(), ShownNames());
    OnActiveTabChange(item.get(), highlighted ? item.get() : nullptr);
    return 1;
}

// Records of type 0 are passed over, so a tab made from one finds no entry and its click ends
// without effect.
const TechIndex* CTechKLineTab::FindTechIndex(const CString& caption) const {
    for (const TechIndex& entry : m_ayTechIndex) {
        if (entry.m_nIndexType != 0 && caption.CompareNoCase(entry.m_szShowName) == 0)
            return &entry;
    }
    return nullptr;
}

// The same item twice: it is highlighted already. An indicator over the prices then goes, and a template brings back
// the panes that were changed since.
void CTechKLineTab::OnActiveTabChange(CDiagramTabItem* item, CDiagramTabItem* previous) {
    constexpr int c_anyIndicator = 369;
    if (!item)
        return;
    const CString caption = item->m_strCaption;
    if (item->m_nIndex < c_groups)
        return ShowGroup(item->m_nIndex);
    // Asked before the two special captions, so in this group those words, too, can only mean a
    // template.
    if (m_nGroup == templetes)
        return m_pMgr->ChooseTemplate(caption);
    if (Is(caption, c_save))
        return m_pMgr->SaveTemplate();
    if (Is(caption, c_more)) {
        m_pMgr->SelectIndicator(c_anyIndicator);
        return;
    }
    const TechIndex* entry = FindTechIndex(caption);
    ICalcoraMng* formulas = m_pMgr->GetFormulaMng();
    if (!entry || !formulas)
        return;
    ExpPropery index = formulas->GetIndexProperty(entry->m_szName, entry->m_nIndexType);
    // Name and type come from the record, whatever the lookup returned, so the manager gets the
    // indicator the tab stands for.
    index.name = entry->m_szName;
    index.indexType = static_cast<BYTE>(entry->m_nIndexType);
    // A second click on an indicator with its own pane does nothing; one with PROPERTY_MAIN_CHART
    // is switched again, which takes it away.
    if (item != previous || index.flags & PROPERTY_MAIN_CHART)
        m_pMgr->SwitchIndicator(index, true);
}
